import { mixColor, readableInk } from "../../base/color";
import { maxBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import type { TableCell, TableElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { NUMERIC_CELL_PATTERN } from "../../slides/render/tableElement";

/** The table that the company's own slides show most, or a plain one in its type; undefined before a style is learned. */
export function companyTable(style: Style): TableElement | undefined {
  const { slideTemplates } = style;
  const tables = slideTemplates.flatMap(({ slide, referenceIds }) =>
    elementsOfKind(slide.elements, "table").map((table) => ({ table, uses: referenceIds.length })),
  );
  const own = maxBy(
    tables.filter(({ table }) => table.cells),
    ({ uses }) => uses,
  );
  return own?.table ?? (slideTemplates.length > 0 ? plainTable(style) : undefined);
}

function plainTable({ theme, elements }: Style): TableElement {
  const { fontSize } = elements.table;
  const { text: color, accent, background } = theme.colors;
  const margin = Math.round(0.4 * fontSize);
  const cell: TableCell = { fontSize, color, valign: "middle", inset: [margin, margin, margin, margin] };
  const { headerFill } = elements.table;
  const filled = headerFill !== "transparent" && {
    fill: headerFill,
    color: readableInk(headerFill, ["#ffffff", color]),
  };
  const ruled = (line: string, width: number): TableCell => ({
    ...cell,
    borders: { b: { color: line, width } },
  });
  return {
    ...{ kind: "table", id: "plain", x: 0, y: 0, w: 1, h: 1, header: true, rows: [[""], [""]] },
    style: { raw: true, fontSize, color },
    cells: {
      "0,0": { ...ruled(accent, 1.5), bold: true, ...filled },
      "1,0": ruled(mixColor(color, background, 0.65), 1),
    },
  };
}

/**
 * The look of a template's table for new rows, however many: its first row for theirs, its next two in turn for the
 * others, and its last column for further ones. An imported table has all its look in its cells.
 */
export function cellLooksFor(
  rows: readonly (readonly unknown[])[],
  sample: TableElement,
): TableElement["cells"] {
  const { cells } = sample;
  if (!cells) return undefined;
  const looks = sample.rows.map((texts, row) => texts.map((_, column) => cells[`${row},${column}`]));
  // A row that is one merged cell is a caption.
  const [head, ...body] = looks.filter(
    (row) => !(row.length > 1 && row.slice(1).every((look) => look?.covered)),
  );
  // The last row may be a total.
  const bands = body.slice(0, body.length > 2 ? 2 : 1);
  const result: Record<string, TableCell> = {};
  for (const [row, texts] of rows.entries()) {
    const model = (row === 0 ? head : bands[(row - 1) % bands.length]) ?? [];
    for (const column of texts.keys()) {
      const look = model.slice(0, column + 1).findLast((cell) => !cell?.covered);
      if (look) result[`${row},${column}`] = plainCopy({ ...look, span: undefined, vertical: undefined });
    }
  }
  return result;
}

/** As `cellLooksFor`, for a table that is new: its figures stand on the right unless the company has them elsewhere. */
export function newCellLooks(rows: readonly (readonly unknown[])[], sample: TableElement) {
  const [, ...body] = rows;
  const isFigure = (cell: unknown) => NUMERIC_CELL_PATTERN.test(String(cell));
  const holdsFigures = (column: number) =>
    body.some((row) => isFigure(row[column])) && body.every((row) => !row[column] || isFigure(row[column]));
  const looks = Object.entries(cellLooksFor(rows, sample) ?? {}).map(([key, look]) => {
    const align = look.align ?? (holdsFigures(Number(key.split(",")[1])) ? "right" : undefined);
    return [key, align ? { ...look, align } : look];
  });
  return Object.fromEntries(looks);
}
