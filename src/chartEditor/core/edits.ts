// The usual ways to change a chart, each a few lines over the document.

import { rememberChartColor } from "../../chartToolbar/colors/chartRecentColors";
import type { SpecChange } from "../../chartToolbar/commands/chartAccess";
import type { ChartSpec, Table } from "../../kernel/model/chartModel";
import type { EditorCore } from "./editorCore";

export function updateSpec({ document }: Pick<EditorCore, "document">, change: SpecChange) {
  document.edit(({ spec, table }) => change(spec, table));
}

/** Ends a drag: when this returns, the dropped part is drawn at its new place. */
export function commitDragDrop({ document }: Pick<EditorCore, "document">, change: SpecChange) {
  document.edit(({ spec, table }) => change(spec, table), { atOnce: true });
}

/** Takes a table and a spec in sheet order. A spec of the same type is laid over the present one, key by key. */
export function rerenderFromSheet(
  core: Pick<EditorCore, "document" | "flush">,
  table?: Table,
  spec?: ChartSpec,
) {
  core.flush();
  const present = core.document.sheet;
  const merged = spec?.type === present.spec.type ? { ...present.spec, ...spec } : spec;
  core.document.replace(
    { table: table ?? present.table, spec: merged ?? present.spec },
    { isUserEdit: false },
  );
}

/** Remembers a picked colour with the chart, unless the colour menus offer it anyway. */
export function recordSpecRecentColor(
  { document, stage }: Pick<EditorCore, "document" | "stage">,
  text: string,
) {
  document.edit(({ spec }) => rememberChartColor(spec, text, stage.palette), { isUserEdit: false });
}
