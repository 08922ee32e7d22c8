import { type Rect, rectsOverlap } from "../../base/rect";

const CELL_PX = 48;
/** More than any chart has, so that each square has a number of its own. */
const MAX_ROWS = 65_536;

/** Boxes by the squares of the chart that they touch, so that a label meets only those near it. */
export class BoxGrid<Box extends Rect = Rect> {
  private readonly cells = new Map<number, Entry<Box>[]>();
  private search = 0;

  constructor(boxes: readonly Box[] = []) {
    for (const box of boxes) this.add(box);
  }

  add(box: Box) {
    const entry: Entry<Box> = { box, foundIn: 0 };
    const { firstColumn, lastColumn, firstRow, lastRow } = cellsUnder(box);
    for (let column = firstColumn; column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        const cell = column * MAX_ROWS + row;
        const entries = this.cells.get(cell);
        if (entries) entries.push(entry);
        else this.cells.set(cell, [entry]);
      }
    }
  }

  /** For a search in which more boxes are in the way. */
  with(boxes: readonly Box[]): Pick<BoxGrid<Box>, "meeting"> {
    return { meeting: (rect) => [...this.meeting(rect), ...boxes.filter((box) => rectsOverlap(box, rect))] };
  }

  /** The boxes that a rectangle overlaps. */
  meeting(rect: Rect): Box[] {
    const met: Box[] = [];
    this.search += 1;
    const { firstColumn, lastColumn, firstRow, lastRow } = cellsUnder(rect);
    for (let column = firstColumn; column <= lastColumn; column++) {
      for (let row = firstRow; row <= lastRow; row++) {
        const entries = this.cells.get(column * MAX_ROWS + row);
        if (!entries) continue;
        for (const entry of entries) {
          if (entry.foundIn === this.search || !rectsOverlap(entry.box, rect)) continue;
          entry.foundIn = this.search;
          met.push(entry.box);
        }
      }
    }
    return met;
  }
}

interface Entry<Box> {
  box: Box;
  /** The last search that found it, so that a box in several cells is returned once. */
  foundIn: number;
}

const cellsUnder = ({ x, y, width, height }: Rect) => ({
  firstColumn: Math.floor(x / CELL_PX),
  lastColumn: Math.floor((x + width) / CELL_PX),
  firstRow: Math.floor(y / CELL_PX),
  lastRow: Math.floor((y + height) / CELL_PX),
});
