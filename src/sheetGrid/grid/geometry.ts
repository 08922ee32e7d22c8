// The positions of cells, in px from the top left corner of the grid's host.
import type { Point, Rect } from "../../base/rect";
import type { CellPos, CellRect } from "../gridTypes";
import type { SizeAxis } from "../model/sizeAxis";

export const HEADER_HEIGHT = 24;
export const ROW_HEADER_WIDTH = 44;
export const MIN_COL_WIDTH = 24;
export const MIN_ROW_HEIGHT = 18;
export const OVERSCAN = 3;

export type GridRegion = "corner" | "colHeader" | "rowHeader" | "cell";

interface AxisViewOptions {
  sizes: SizeAxis;
  /** Lines of the sheet. */
  count: number;
  frozen: number;
  headerPx: number;
  scrollPx: number;
  /** The host's length, less the scroll bar. */
  hostPx: number;
  /** Lines drawn beyond the visible ones, on each side. */
  overscan: number;
}

/** The rows or the columns as they stand on screen: a header, the frozen lines, then the scrolling pane. */
export class AxisView {
  readonly sizes: SizeAxis;
  readonly count: number;
  readonly frozen: number;
  readonly headerPx: number;
  readonly scrollPx: number;
  readonly frozenPx: number;
  readonly paneStart: number;
  readonly paneEnd: number;
  readonly #overscan: number;

  constructor({ sizes, count, frozen, headerPx, scrollPx, hostPx, overscan }: AxisViewOptions) {
    this.sizes = sizes;
    this.count = count;
    this.frozen = Math.min(frozen, count);
    this.headerPx = headerPx;
    this.scrollPx = scrollPx;
    this.frozenPx = sizes.offset(this.frozen);
    this.paneStart = headerPx + this.frozenPx;
    this.paneEnd = Math.max(this.paneStart, hostPx);
    this.#overscan = overscan;
  }

  start(index: number): number {
    return this.headerPx + this.sizes.offset(index) - (index < this.frozen ? 0 : this.scrollPx);
  }

  end(index: number): number {
    return this.start(index) + this.sizes.size(index);
  }

  /** The start of the pane that shows a line; everything before it is covered. */
  visibleFrom(index: number): number {
    return index < this.frozen ? this.headerPx : this.paneStart;
  }

  shows(index: number): boolean {
    return index < this.frozen || (this.end(index) > this.paneStart && this.start(index) < this.paneEnd);
  }

  /** Over the header, the first line. */
  indexAt(px: number): number {
    return this.sizes.at(px - this.headerPx + (px < this.paneStart ? 0 : this.scrollPx), this.count);
  }

  frozenLines(): number[] {
    return lines(0, this.frozen - 1);
  }

  /** The lines to draw in the scrolling pane. */
  scrolledLines(): number[] {
    const first = Math.max(this.frozen, this.indexAt(this.paneStart) - this.#overscan);
    return lines(first, Math.min(this.count - 1, this.indexAt(this.paneEnd) + this.#overscan));
  }

  /** How far to scroll to bring a line into view. */
  scrollNeeded(index: number): number {
    if (index < this.frozen) return 0;
    return Math.min(this.start(index) - this.paneStart, Math.max(0, this.end(index) - this.paneEnd));
  }
}

export interface GridGeometry {
  readonly x: AxisView;
  readonly y: AxisView;
}

export const cellAt = ({ x, y }: GridGeometry, point: Point): CellPos => ({
  r: y.indexAt(point.y),
  c: x.indexAt(point.x),
});

export function classify({ x, y }: Point): GridRegion | undefined {
  if (x < 0 || y < 0) return undefined;
  if (y < HEADER_HEIGHT) return x < ROW_HEADER_WIDTH ? "corner" : "colHeader";
  return x < ROW_HEADER_WIDTH ? "rowHeader" : "cell";
}

/** Nothing for a cell that is scrolled out of view. */
export function cellScreenRect(geometry: GridGeometry, { r, c }: CellPos): Rect | undefined {
  const isShown = geometry.x.shows(c) && geometry.y.shows(r);
  return isShown ? rectScreenRect(geometry, { r0: r, c0: c, r1: r, c1: c }) : undefined;
}

/** May reach outside the view. A range that starts in frozen lines covers at least those. */
export function rectScreenRect({ x, y }: GridGeometry, { r0, c0, r1, c1 }: CellRect): Rect {
  const [left, top] = [x.start(c0), y.start(r0)];
  const right = Math.max(x.end(c1), x.visibleFrom(c1));
  const bottom = Math.max(y.end(r1), y.visibleFrom(r1));
  return { x: left, y: top, width: right - left, height: bottom - top };
}

const lines = (first: number, last: number) =>
  Array.from({ length: Math.max(0, last - first + 1) }, (_, i) => first + i);
