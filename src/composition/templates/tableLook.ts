import { maxBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import type { TableCell, TableElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";

/** The table that the company's own slides show most; undefined where none has a look of its own. */
export function companyTable({ slideTemplates }: Style): TableElement | undefined {
  const tables = slideTemplates.flatMap(({ slide, referenceIds }) =>
    elementsOfKind(slide.elements, "table").map((table) => ({ table, uses: referenceIds.length })),
  );
  return maxBy(
    tables.filter(({ table }) => table.cells),
    ({ uses }) => uses,
  )?.table;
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
      if (look) result[`${row},${column}`] = plainCopy({ ...look, span: undefined });
    }
  }
  return result;
}
