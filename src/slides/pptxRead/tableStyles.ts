// Finds the settings of single cells in a presentation's table styles.

import type { TableBorder } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { type XmlNode, xmlAttr, xmlChild, xmlChildren, xmlNumAttr } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { builtInTableStyle } from "./builtInTableStyles";
import { resolveOoxmlColor } from "./colors";
import { firstFill, readLine, referredFill } from "./fills";
import { xmlFlag } from "./frames";
import type { ImportContext } from "./importContext";

/**
 * An unset field means that the style says nothing about it. For a border, null is different: it
 * means that there is expressly no line.
 */
export interface TableCellStyle {
  fill?: string;
  color?: string;
  bold?: boolean;
  borders: Partial<Record<Side, TableBorder>>;
}

/** The looks that a table's style gives to its parts, each overriding those before it. */
export type TableStyle = readonly StyledArea[];

type Side = "l" | "r" | "t" | "b";

/**
 * One part of a table style together with the cells it applies to. Sides at an edge take the outer
 * borders l, r, t and b, the others insideH or insideV.
 */
interface StyledArea extends Omit<TableCellStyle, "borders"> {
  covers(row: number, column: number): boolean;
  /** Which sides of a cell lie at the edge of the area; the others are inside it. */
  edges(row: number, column: number): Record<Side, boolean>;
  borders: Partial<Record<Side | "insideH" | "insideV", TableBorder>>;
}

/**
 * If an id occurs twice, the last style with it counts.
 */
export function readTableStyles(root: XmlNode): Map<string, XmlElement> {
  return new Map(xmlChildren(root, "tblStyle").map((style) => [xmlAttr(style, "styleId") ?? "", style]));
}

export function tableStyleOf(
  table: XmlElement,
  { rows, columns }: { rows: number; columns: number },
  context: ImportContext,
): TableStyle {
  const properties = xmlChild(table, "tblPr");
  const id = xmlChild(properties, "tableStyleId")?.textContent?.trim() ?? "";
  // Styles in the file come before the built-in ones of the same id. An unknown id gives an empty
  // list, with which cellStyle returns no look and no borders.
  const style = context.tableStyles.get(id) ?? builtInTableStyle(id);
  if (!style) return [];
  const has = (name: string) => xmlFlag(properties, name);
  // The body runs from top up to but not including bottom, and likewise from left to right. With 5
  // rows, a first row and a last row, top is 1 and bottom 4, so rows 1 to 3 are the body.
  const [top, bottom] = [has("firstRow") ? 1 : 0, has("lastRow") ? rows - 1 : rows];
  const [left, right] = [has("firstCol") ? 1 : 0, has("lastCol") ? columns - 1 : columns];
  const isBody = (row: number, column: number) =>
    row >= top && row < bottom && column >= left && column < right;
  const isRow = (only: number) => (row: number) => row === only;
  const isColumn = (only: number) => (_: number, column: number) => column === only;
  const isOdd = (index: number) => index % 2 === 1;

  // The order decides which part wins, as cellStyle lets later ones override: bands over the whole
  // table, columns over bands, rows over columns. The top left cell thus looks like firstRow where
  // firstCol disagrees. Bands count from the start of the body: below a first row, row 1 belongs
  // to band1H and row 2 to band2H.
  const areas: [name: string, isOn: boolean, covers: StyledArea["covers"], stripes?: "rows" | "columns"][] = [
    ["wholeTbl", true, () => true],
    ["band1H", has("bandRow"), (row, column) => isBody(row, column) && !isOdd(row - top), "rows"],
    ["band2H", has("bandRow"), (row, column) => isBody(row, column) && isOdd(row - top), "rows"],
    ["band1V", has("bandCol"), (row, column) => isBody(row, column) && !isOdd(column - left), "columns"],
    ["band2V", has("bandCol"), (row, column) => isBody(row, column) && isOdd(column - left), "columns"],
    ["lastCol", has("lastCol"), isColumn(columns - 1), "columns"],
    ["firstCol", has("firstCol"), isColumn(0), "columns"],
    ["lastRow", has("lastRow"), isRow(rows - 1), "rows"],
    ["firstRow", has("firstRow"), isRow(0), "rows"],
  ];
  // Parts that the table switches off or the style lacks drop out here.
  return areas.flatMap(([name, isOn, covers, stripes]) => {
    const part = isOn && xmlChild(style, name);
    if (!part) return [];
    // A striped part is one row or column thick, so both its long sides are edges in every cell. A
    // middle cell of firstRow takes t and b from the outer borders, but l and r from insideV.
    const edges: StyledArea["edges"] = (row, column) => ({
      l: stripes === "columns" || column === 0,
      r: stripes === "columns" || column === columns - 1,
      t: stripes === "rows" || row === 0,
      b: stripes === "rows" || row === rows - 1,
    });
    return [{ ...readTableStylePart(part, context), covers, edges }];
  });
}

/** Everything that applies to one cell, the later parts of the style over the earlier. */
export function cellStyle(style: TableStyle, row: number, column: number): TableCellStyle {
  const result: TableCellStyle = { borders: {} };
  for (const { covers, edges, borders, ...look } of style) {
    if (!covers(row, column)) continue;
    const { l, r, t, b } = edges(row, column);
    const sides = {
      l: l ? borders.l : borders.insideV,
      r: r ? borders.r : borders.insideV,
      t: t ? borders.t : borders.insideH,
      b: b ? borders.b : borders.insideH,
    };
    // Only undefined is dropped. A null stays and removes the line that an earlier part gave to
    // this side.
    const set = Object.entries(sides).filter(([, border]) => border !== undefined);
    // Object.assign would also copy undefined fields over earlier values, so look must hold only
    // what its part sets. Borders are merged side by side, as a plain assignment would lose those
    // of earlier parts.
    Object.assign(result, look, { borders: { ...result.borders, ...Object.fromEntries(set) } });
  }
  return result;
}

function readTableStylePart(part: XmlElement, context: ImportContext): Omit<StyledArea, "covers" | "edges"> {
  const cell = xmlChild(part, "tcStyle");
  // A colour in the text style itself goes before the one in its fontRef.
  const text = xmlChild(part, "tcTxStyle");
  const borders = xmlChild(cell, "tcBdr");
  const border = (name: string): TableBorder | undefined => {
    const side = xmlChild(borders, name);
    const line = xmlChild(side, "ln");
    // noFill says that there is no line, which must override earlier parts; a missing side returns
    // undefined and leaves them in force.
    if (xmlChild(line, "noFill")) return null;
    const found = side && readLine(line, xmlChild(side, "lnRef"), context);
    return found
      ? withoutUnset({ color: found.stroke, width: roundTo(found.strokeWidth, 2), dash: found.dash })
      : undefined;
  };
  // Only "on" means bold, and other values switch it off. Without the attribute, the earlier parts
  // decide.
  const bold = xmlAttr(text, "b");
  return {
    ...withoutUnset({
      fill: areaFill(cell, context),
      color:
        resolveOoxmlColor(text, context.palette) ??
        resolveOoxmlColor(xmlChild(text, "fontRef"), context.palette),
      bold: bold === undefined ? undefined : bold === "on",
    }),
    borders: {
      l: border("left"),
      r: border("right"),
      t: border("top"),
      b: border("bottom"),
      insideH: border("insideH"),
      insideV: border("insideV"),
    },
  };
}

function areaFill(cell: XmlElement | null, context: ImportContext): string | undefined {
  const reference = xmlChild(cell, "fillRef");
  const index = xmlNumAttr(reference, "idx") ?? 0;
  // A fill written out wins over a reference to one. An idx of 0, or none, refers to nothing.
  const fill =
    firstFill(xmlChild(cell, "fill"), context.palette) ??
    (index > 0 ? referredFill(index, reference, context) : undefined);
  // A cell's fill is a single colour, so a gradient is reduced to its first stop.
  return fill?.gradient?.stops[0].color ?? fill?.fill;
}
