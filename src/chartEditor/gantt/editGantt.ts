// Editing a Gantt chart. Each module of this folder changes one kind of part through `commitGanttModel`;
// `input/gantt.ts` has the clicks and keys. Bars, milestones, shades and brackets are dragged by the chart view itself.

import { type GanttGraphicPart, type GraphicId, parseGraphicId } from "../../chart/graphicId";
import type { Table } from "../../kernel/model/chartModel";
import { type CellSources, movePointSettings } from "../../models/gantt/cellSources";
import type { GanttEdit } from "../../models/gantt/ganttEdits";
import type { EditorCore, Selection } from "../core/editorCore";
import { onlySelected, setFocused } from "../core/selectedParts";

/** The records that an edit replaces. With `sources`, colours and labels move with their cells. */
type GanttChange = Partial<GanttEdit> & { sources?: CellSources };

/** One undo step. `change` gets a copy, and may also change that in place. Nothing happens on other charts. */
export function commitGanttModel(
  { document }: Pick<EditorCore, "document">,
  change: (chart: GanttEdit) => GanttChange,
) {
  document.edit((draft) => {
    if (!draft.spec.gantt) return;
    const chart = { table: draft.table, gantt: draft.spec.gantt };
    const { table = chart.table, gantt = chart.gantt, sources } = change(chart);
    draft.table = table;
    draft.spec.gantt = gantt;
    if (sources) movePointSettings(draft.spec, sources);
  });
}

/** Draws the edits that wait, and selects a part of that drawing. */
export function selectAfterEdit(core: EditorCore, id: GraphicId) {
  core.flush();
  setFocused(core.selection, [id]);
}

export function ganttPartOf(id: GraphicId | undefined): GanttGraphicPart | undefined {
  const part = id === undefined ? undefined : parseGraphicId(id);
  return part?.kind === "gantt" ? part : undefined;
}

export const onlySelectedGanttPart = (selection: Selection) => ganttPartOf(onlySelected(selection)?.id);

/** -1 for a row that the table doesn't have. */
export const rowIndexOf = ({ series }: Table, rowId: string) => series.findIndex(({ id }) => id === rowId);
