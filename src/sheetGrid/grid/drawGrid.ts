import { extentOf, rectOf as rectOfExtent } from "../../base/rect";
import { placeBox } from "../../ui/placeBox";
import type { CellRect } from "../gridTypes";
import { type AxisView, cellScreenRect, type GridGeometry, rectScreenRect } from "./geometry";
import type { GridElements } from "./gridElements";
import type { GridState } from "./gridState";
import { rectBetween, rectOf } from "./selection";
import { TilePane } from "./tilePane";
import { cellTiles, colHeaderTiles, rowHeaderTiles, type TileSource } from "./tiles";

/** A stretch of the host along one axis, and the lines of the sheet that show in it. */
interface Band {
  /** Distances from the host's two edges, as CSS. */
  near: string;
  far: string;
  /** The sheet position at its start. */
  offset: number;
  lines: number[];
}

/** Returns the function that draws the grid as its state has it. */
export function createGridPainter(elements: GridElements): (grid: GridState) => void {
  const cellPanes = [
    [elements.cornerPane, elements.topPane],
    [elements.leftPane, elements.mainPane],
  ].map((row) => row.map((pane) => new TilePane(pane)));
  const colHeaders = [elements.frozenColHeaders, elements.colHeaders].map((pane) => new TilePane(pane));
  const rowHeaders = [elements.frozenRowHeaders, elements.rowHeaders].map((pane) => new TilePane(pane));

  return (grid) => {
    const { model, selection, options } = grid;
    const geometry = grid.geometry();
    const selected = selection && rectOf(selection, model);
    const { getCellStyle } = options;
    const source: TileSource = { model, geometry, selected, active: selection?.active, getCellStyle };
    const [left, ...colBands] = bandsOf(geometry.x);
    const [top, ...rowBands] = bandsOf(geometry.y);

    for (const [i, rows] of rowBands.entries()) {
      rowHeaders[i].draw(insetOf(rows, left), { x: 0, y: rows.offset }, rowHeaderTiles(source, rows.lines));
      for (const [j, cols] of colBands.entries()) {
        const corner = { x: cols.offset, y: rows.offset };
        cellPanes[i][j].draw(insetOf(rows, cols), corner, cellTiles(source, rows.lines, cols.lines));
      }
    }
    for (const [j, cols] of colBands.entries()) {
      colHeaders[j].draw(insetOf(top, cols), { x: cols.offset, y: 0 }, colHeaderTiles(source, cols.lines));
    }
    elements.scroll.style.inset = insetOf(rowBands[1], colBands[1]);
    elements.spacer.style.width = `${scrollLength(geometry.x)}px`;
    elements.spacer.style.height = `${scrollLength(geometry.y)}px`;

    placeEditor(grid, geometry);
    placeFillHandle(grid, geometry, selected);
    placeOutline(elements.clipMark, geometry, grid.clipMark?.rect);
    elements.clipMark.classList.toggle("pv-sheetgrid-clipmark-cut", grid.clipMark?.cut === true);
    placeOutline(elements.fillGhost, geometry, grid.fillGhost);
    placeOutline(
      elements.pointRef,
      geometry,
      grid.pointed && rectBetween(grid.pointed.anchor, grid.pointed.active),
    );
  };
}

function bandsOf(axis: AxisView): [header: Band, frozen: Band, scrolled: Band] {
  const band = (from: number, to: number | undefined, offset: number, lines: number[]) => ({
    near: `${from}px`,
    far: to === undefined ? "0px" : `calc(100% - ${to}px)`,
    offset,
    lines,
  });
  return [
    band(0, axis.headerPx, 0, []),
    band(axis.headerPx, axis.paneStart, 0, axis.frozenLines()),
    band(axis.paneStart, undefined, axis.frozenPx + axis.scrollPx, axis.scrolledLines()),
  ];
}

const insetOf = (rows: Band, cols: Band) => `${rows.near} ${cols.far} ${rows.far} ${cols.near}`;

const scrollLength = ({ sizes, count, frozenPx }: AxisView) => Math.max(0, sizes.offset(count) - frozenPx);

function placeEditor({ elements: { editor }, editing }: GridState, geometry: GridGeometry): void {
  editor.hidden = !editing;
  if (!editing) return;
  const rect = cellScreenRect(geometry, editing);
  // Out of view it is only invisible: hiding it would take the focus away and so end the edit.
  editor.classList.toggle("pv-sheetgrid-editor-away", !rect);
  if (!rect) return;
  placeBox(editor, rect);
  const top = geometry.y.visibleFrom(editing.r) - rect.y;
  const left = geometry.x.visibleFrom(editing.c) - rect.x;
  editor.style.clipPath = `inset(${Math.max(0, top)}px 0 0 ${Math.max(0, left)}px)`;
}

function placeFillHandle(grid: GridState, geometry: GridGeometry, selected: CellRect | undefined): void {
  const { fillHandle } = grid.elements;
  const isOffered = grid.selection?.mode === "cells" && !grid.fillGhost && !grid.editing;
  const cell = isOffered && selected && cellScreenRect(geometry, { r: selected.r1, c: selected.c1 });
  fillHandle.hidden = !cell;
  if (!cell) return;
  fillHandle.style.left = `${cell.x + cell.width}px`;
  fillHandle.style.top = `${cell.y + cell.height}px`;
}

/** The outline ends at the headers and frozen lines that cover its cells, and just beyond the view. */
function placeOutline(outline: HTMLElement, geometry: GridGeometry, cells: CellRect | undefined): void {
  const { x, y } = geometry;
  const extent = cells && extentOf(rectScreenRect(geometry, cells));
  const rect =
    extent &&
    rectOfExtent({
      minX: Math.max(extent.minX, x.visibleFrom(cells.c0)),
      minY: Math.max(extent.minY, y.visibleFrom(cells.r0)),
      maxX: Math.min(extent.maxX, x.paneEnd + BEYOND_VIEW_PX),
      maxY: Math.min(extent.maxY, y.paneEnd + BEYOND_VIEW_PX),
    });
  outline.hidden = !rect || rect.width <= 0 || rect.height <= 0;
  if (rect) placeBox(outline, rect);
}

/** More than a scroll bar's width. */
const BEYOND_VIEW_PX = 32;
