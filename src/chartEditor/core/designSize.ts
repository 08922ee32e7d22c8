// A chart is laid out at its design size and shown in its layout rectangle, scaled evenly. The frame lies around
// the content bounds: what is drawn, which may reach beyond the viewport or fall short of it.

import type { Rect, Size } from "../../base/rect";

/** Without a reference size every chart is laid out this wide: 62 % of a slide. */
export const DEFAULT_DESIGN_WIDTH = 595.2;
/** A layout is at most this many times as large as its frame. */
const MAX_LAYOUT_RATIO = 4;

export interface DesignSize extends Size {
  /** Mount pixels for one chart unit. */
  scale: number;
}

/** In a rectangle of another shape than the reference, the design size is longer in one direction. */
export function designSizeFor(rect: Size, reference?: Size): DesignSize {
  const width = Math.max(1, rect.width);
  const height = Math.max(1, rect.height);
  const scale = isUsableSize(reference)
    ? Math.min(width / reference.width, height / reference.height)
    : width / DEFAULT_DESIGN_WIDTH;
  return { width: width / scale, height: height / scale, scale };
}

export const isUsableSize = (size: Size | undefined): size is Size =>
  size !== undefined && [size.width, size.height].every((side) => Number.isFinite(side) && side > 0);

/** The position of the content bounds in the mount. */
export const contentRectFromLayoutRect = (layout: Rect, bounds: Rect, scale: number): Rect => ({
  x: layout.x + bounds.x * scale,
  y: layout.y + bounds.y * scale,
  width: bounds.width * scale,
  height: bounds.height * scale,
});

/** The size of the layout in a resized frame: it keeps its ratio to the content. */
export function layoutSizeForFrame(frame: Size, design: Size, bounds: Size, min: Size): Size {
  const side = (name: keyof Size) =>
    Math.max(min[name], frame[name] * Math.min(design[name] / bounds[name], MAX_LAYOUT_RATIO));
  return { width: side("width"), height: side("height") };
}

/** The layout and scale that show the content as a slide does: as large as fits into the frame, and centred. */
export function centredIn(frame: Rect, design: Size, bounds: Rect): { layout: Rect; scale: number } {
  const scale = Math.min(frame.width / bounds.width, frame.height / bounds.height);
  const layout = {
    x: frame.x + frame.width / 2 - (bounds.x + bounds.width / 2) * scale,
    y: frame.y + frame.height / 2 - (bounds.y + bounds.height / 2) * scale,
    width: design.width * scale,
    height: design.height * scale,
  };
  return { layout, scale };
}
