// The content of the panes and header strips, as plain records.
import { colName } from "../formulas/references";
import type { CellPos, CellRect, CellStyle } from "../gridTypes";
import { displayedText, rectHolds, type SheetCell } from "../model/cellStore";
import type { SheetModel } from "../model/sheetModel";
import { type GridGeometry, HEADER_HEIGHT, ROW_HEADER_WIDTH } from "./geometry";
import type { Tile } from "./tilePane";

export interface TileSource {
  model: SheetModel;
  geometry: GridGeometry;
  selected?: CellRect;
  active?: CellPos;
  getCellStyle?(r: number, c: number): CellStyle | undefined;
}

const RESIZER_PX = 6;

export function cellTiles(source: TileSource, rows: readonly number[], cols: readonly number[]): Tile[] {
  const { model, geometry, selected, active, getCellStyle } = source;
  const columns = cols.map((c) => ({ c, x: model.cols.offset(c), width: model.cols.size(c) }));
  return rows.flatMap((r) => {
    const [y, height] = [model.rows.offset(r), model.rows.size(r)];
    return columns.map(({ c, x, width }) => {
      const cell = model.getCell(r, c);
      const text = tileText(cell);
      const style = mergedStyle(getCellStyle?.(r, c), cell?.style);
      const isActive = r === active?.r && c === active.c;
      const className = classes("cell", {
        "cell-multiline": text.includes("\n"),
        "cell-diagonal": style?.diagonal && text === "",
        "freeze-edge-row": r === geometry.y.frozen - 1,
        "freeze-edge-col": c === geometry.x.frozen - 1,
        "cell-active": isActive,
        "cell-selected": !isActive && selected && rectHolds(selected, r, c),
      });
      return { key: `${r},${c}`, className, text, style, x, y, width, height };
    });
  });
}

export function colHeaderTiles(
  { model, geometry, selected, active }: TileSource,
  cols: readonly number[],
): Tile[] {
  return cols.flatMap((c) => {
    const box = { x: model.cols.offset(c), y: 0, width: model.cols.size(c), height: HEADER_HEIGHT };
    const className = classes("header-cell", {
      "freeze-edge-col": c === geometry.x.frozen - 1,
      ...headerState(selected && c >= selected.c0 && c <= selected.c1, c === active?.c),
    });
    const resizer = { ...box, x: box.x + box.width - RESIZER_PX / 2, width: RESIZER_PX };
    return [
      { ...box, key: `${c}`, className, text: colName(c) },
      { ...resizer, key: `${c}|`, className: "pv-sheetgrid-col-resizer", text: "", line: c },
    ];
  });
}

export function rowHeaderTiles(
  { model, geometry, selected, active }: TileSource,
  rows: readonly number[],
): Tile[] {
  return rows.flatMap((r) => {
    const box = { x: 0, y: model.rows.offset(r), width: ROW_HEADER_WIDTH, height: model.rows.size(r) };
    const className = classes("header-cell", {
      "freeze-edge-row": r === geometry.y.frozen - 1,
      ...headerState(selected && r >= selected.r0 && r <= selected.r1, r === active?.r),
    });
    const resizer = { ...box, y: box.y + box.height - RESIZER_PX / 2, height: RESIZER_PX };
    return [
      { ...box, key: `${r}`, className, text: String(r + 1) },
      { ...resizer, key: `${r}|`, className: "pv-sheetgrid-row-resizer", text: "", line: r },
    ];
  });
}

/** A result is drawn with 15 digits, which hides the noise in 440.00000000000006. */
function tileText(cell: SheetCell | undefined): string {
  const result = Number(cell?.computed);
  return Number.isFinite(result) ? String(Number(result.toPrecision(15))) : displayedText(cell);
}

function mergedStyle(base: CellStyle | undefined, own: CellStyle | undefined): CellStyle | undefined {
  if (!base || !own) return own ?? base;
  const { bg = base.bg, color = base.color, fontWeight = base.fontWeight, diagonal = base.diagonal } = own;
  return { bg, color, fontWeight, diagonal };
}

const headerState = (isSelected: boolean | undefined, isActive: boolean) => ({
  "header-active": isSelected && isActive,
  "header-selected": isSelected && !isActive,
});

function classes(base: string, states: Record<string, boolean | undefined>): string {
  let className = `pv-sheetgrid-${base}`;
  for (const name in states) if (states[name]) className += ` pv-sheetgrid-${name}`;
  return className;
}
