import { type Rect, rectsOverlap } from "../rect";

const CELL_PX = 48;

/** Boxes by the squares of the chart that they touch, so that a label meets only those near it. */
export class BoxGrid<Box extends Rect = Rect> {
  private readonly cells = new Map<string, Entry<Box>[]>();
  private search = 0;

  constructor(boxes: readonly Box[] = []) {
    for (const box of boxes) this.add(box);
  }

  add(box: Box) {
    const entry: Entry<Box> = { box, foundIn: 0 };
    eachCell(box, (cell) => {
      const entries = this.cells.get(cell);
      if (entries) entries.push(entry);
      else this.cells.set(cell, [entry]);
    });
  }

  /** The boxes that a rectangle overlaps. */
  meeting(rect: Rect): Box[] {
    this.search += 1;
    const met: Box[] = [];
    eachCell(rect, (cell) => {
      for (const entry of this.cells.get(cell) ?? []) {
        if (entry.foundIn === this.search) continue;
        entry.foundIn = this.search;
        if (rectsOverlap(entry.box, rect)) met.push(entry.box);
      }
    });
    return met;
  }
}

interface Entry<Box> {
  box: Box;
  /** The last search that came upon it. */
  foundIn: number;
}

function eachCell({ x, y, width, height }: Rect, visit: (cell: string) => void) {
  const lastColumn = Math.floor((x + width) / CELL_PX);
  const lastRow = Math.floor((y + height) / CELL_PX);
  for (let column = Math.floor(x / CELL_PX); column <= lastColumn; column++) {
    for (let row = Math.floor(y / CELL_PX); row <= lastRow; row++) visit(`${column},${row}`);
  }
}
