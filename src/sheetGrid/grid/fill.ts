import { trackDrag } from "../../ui/trackDrag";
import { shiftRefs } from "../formulas/references";
import type { CellPos, CellRect } from "../gridTypes";
import { cellCount, rectHolds } from "../model/cellStore";
import { rawText, selectedRect, writeCell } from "./edits";
import { cellAt } from "./geometry";
import { hostPoint } from "./gridElements";
import type { GridState } from "./gridState";
import { boundIfVast } from "./selection";

/** Repeats the selected block over the area that the handle is dragged across. */
export function dragFillHandle(grid: GridState, press: PointerEvent): void {
  press.preventDefault();
  const source = selectedRect(grid);
  const showGhost = (ghost: CellRect | undefined) => {
    grid.fillGhost = ghost;
    grid.redraw();
  };
  showGhost(source);
  trackDrag(press, {
    everyMove: true,
    signal: grid.signal,
    onMove: (event) =>
      showGhost(computeFillGhostRect(source, cellAt(grid.geometry(), hostPoint(grid.elements, event)))),
    onEnd({ cancelled }) {
      const target = grid.fillGhost ?? source;
      showGhost(undefined);
      grid.elements.host.focus({ preventScroll: true });
      if (cancelled || cellCount(target) === cellCount(source)) return;
      commitFill(grid, source, target);
      const { r0, c0, r1, c1 } = target;
      grid.selection = { anchor: { r: r0, c: c0 }, active: { r: r1, c: c1 }, mode: "cells" };
      grid.changed();
    },
  });
}

/** The source, extended to the cell along the axis on which that lies further out. */
function computeFillGhostRect(source: CellRect, { r, c }: CellPos): CellRect {
  const rowTravel = Math.max(0, source.r0 - r, r - source.r1);
  const colTravel = Math.max(0, source.c0 - c, c - source.c1);
  return rowTravel >= colTravel
    ? { ...source, r0: Math.min(source.r0, r), r1: Math.max(source.r1, r) }
    : { ...source, c0: Math.min(source.c0, c), c1: Math.max(source.c1, c) };
}

function commitFill(grid: GridState, source: CellRect, target: CellRect): void {
  const { r0, c0, r1, c1 } = boundIfVast(target, grid.model.dataBounds());
  grid.model.batch(() => {
    for (let r = r0; r <= r1; r++) {
      for (let c = c0; c <= c1; c++) {
        if (rectHolds(source, r, c)) continue;
        const [fromR, fromC] = [wrap(r, source.r0, source.r1), wrap(c, source.c0, source.c1)];
        writeCell(grid, r, c, shiftRefs(rawText(grid, fromR, fromC), r - fromR, c - fromC));
      }
    }
  });
}

function wrap(index: number, first: number, last: number): number {
  const length = last - first + 1;
  return first + ((((index - first) % length) + length) % length);
}
