// The small elements on and around a frame.

import type { Rect, Size } from "../../../base/rect";
import type { ResizeHandle } from "../../../base/resizeRect";
import { rotatedResizeCursor } from "../../../ui/cursors";
import { element } from "../../../ui/element";
import { iconSvg } from "../../../ui/icons/render";
import { placeBox } from "../../../ui/placeBox";
import { normalizeAngle } from "./frameGeometry";

/** The direction in which each handle of an upright frame pulls, in degrees from the vertical. */
const HANDLE_ANGLES: Record<ResizeHandle, number> = {
  nw: -45,
  ne: 45,
  se: -45,
  sw: 45,
  n: 0,
  s: 0,
  e: 90,
  w: 90,
};
const CURSORS_BY_EIGHTH = ["ns-resize", "nesw-resize", "ew-resize", "nwse-resize", "ns-resize"];

export const createGripStrips = () =>
  ["n", "s", "e", "w"].map((side) => {
    const grip = element("div", "pv-frame-grip");
    grip.dataset.side = side;
    return grip;
  });

export function createResizeHandle(handle: ResizeHandle): HTMLElement {
  const dot = element("div", "pv-frame-handle");
  dot.dataset.handle = handle;
  dot.title = "Drag to change alignment";
  return dot;
}

export function handleCursor(handle: ResizeHandle, rotation: number): string {
  const angle = HANDLE_ANGLES[handle] + rotation;
  return rotatedResizeCursor(angle, CURSORS_BY_EIGHTH[Math.round((normalizeAngle(angle) % 180) / 45)]);
}

export function createRotateHandle(): HTMLElement {
  const handle = element("div", "pv-rotate-handle");
  handle.dataset.handle = "rotate";
  handle.title = "Drag to rotate (Shift: 15° steps)";
  handle.innerHTML = iconSvg("rotateHandle");
  return handle;
}

export function createDragFrame(rect: Rect, mode: "move" | "resize"): HTMLElement {
  const outline = element("div", `pv-drag-frame pv-drag-frame--${mode}`);
  placeBox(outline, rect);
  return outline;
}

/** Lays the guide along the diagonal that the handle pulls. */
export function placeAspectGuide(guide: HTMLElement, { width, height }: Size, handle: ResizeHandle) {
  const slope = (Math.atan2(height, width) * 180) / Math.PI;
  const startsRight = handle === "ne" || handle === "sw";
  guide.style.left = `${startsRight ? width : 0}px`;
  guide.style.width = `${Math.hypot(width, height)}px`;
  guide.style.transform = `rotate(${startsRight ? 180 - slope : slope}deg)`;
}

/** The line under the frame; `show` writes its text. */
export function createMetaRow(accessory?: HTMLElement): { row: HTMLElement; show(text: string): void } {
  const plain = new Text();
  const resolution = element("span", "pv-meta-resolution");
  resolution.title = "Click to change export resolution";
  resolution.dataset.qdNoDrag = "true";
  const line = element("div", "pv-frame-meta-text", plain);
  const row = element("div", "pv-frame-meta", ...(accessory ? [accessory] : []), line);
  // Inline, where the format bar looks for it to move the row out of its way.
  Object.assign(row.style, { top: "100%", right: "0px" });
  return {
    row,
    show(text) {
      const suffix = /@\d+×$/.exec(text)?.[0] ?? "";
      plain.data = text.slice(0, text.length - suffix.length);
      resolution.textContent = suffix;
      if (!suffix) resolution.remove();
      else if (!resolution.parentNode) line.append(resolution);
    },
  };
}
