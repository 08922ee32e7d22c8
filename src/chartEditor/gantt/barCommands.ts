// What the format bar's items do to a Gantt chart.
import { ganttHitTest, ganttScaleFormatFits } from "../../chart/gantt/ganttHit";
import { graphicId, parseGraphicId } from "../../chart/graphicId";
import {
  addGanttDateLine,
  addGanttShade,
  addTodayLine,
  hasTodayLine,
  insertGanttBar,
  insertGanttMilestone,
  removeTodayLine,
} from "../../chartToolbar/commands/ganttInserts";
import type { GanttPlacementTool } from "../../chartToolbar/commands/placementTools";
import type { FocusedAction } from "../../chartToolbar/host";
import { ganttScaleOfPart } from "../../chartToolbar/items/selectionKinds";
import type { GanttScaleKind } from "../../kernel/model/chartModel";
import { parseDateOrToday } from "../../kernel/values/dates";
import { fitGanttCalendar } from "../../kernel/values/ganttItems";
import { ganttCalendarRange } from "../../models/gantt/ganttCalendar";
import { type GanttEdit, insertGanttRow } from "../../models/gantt/ganttEdits";
import { GANTT_SCALE_NAMES } from "../../models/gantt/ganttScales";
import { iconSvg } from "../../ui/icons";
import type { EditorCore } from "../core/editorCore";
import { setFocused } from "../core/selectedParts";

/** One undo step. `change` returns what it replaces; nothing happens on other charts. */
export function editGantt(
  { document }: Pick<EditorCore, "document">,
  change: (chart: GanttEdit) => Partial<GanttEdit>,
) {
  document.edit((draft) => {
    if (!draft.spec.gantt) return;
    const { table = draft.table, gantt = draft.spec.gantt } = change({
      table: draft.table,
      gantt: draft.spec.gantt,
    });
    draft.table = table;
    draft.spec.gantt = gantt;
  });
}

/** Bars and milestones need a row under the point; all need the timeline. */
export function placeGantt(core: EditorCore, tool: GanttPlacementTool, clientX: number, clientY: number) {
  const hit = ganttHitTest(core.stage.chart.view.svg, clientX, clientY);
  if (hit?.region !== "body") return;
  const { seriesIndex: row, date } = hit;
  if (tool === "gantt-shade" || tool === "gantt-dateline") {
    const add = tool === "gantt-shade" ? addGanttShade : addGanttDateLine;
    editGantt(core, ({ gantt }) => ({ gantt: add(gantt, date) }));
  } else if (row !== null) {
    const insert = tool === "gantt-bar" ? insertGanttBar : insertGanttMilestone;
    editGantt(core, ({ table, gantt }) => insert(table, gantt, row, date));
  }
}

/** Adds the today line, or removes it. `notify` tells the user when a new one can't be seen. */
export function addGanttTodayLine(core: EditorCore, notify: (message: string) => void) {
  const { gantt: before } = core.document.drawn.spec;
  const adds = !hasTodayLine(before);
  editGantt(core, ({ gantt }) => ({ gantt: adds ? addTodayLine(gantt) : removeTodayLine(gantt) }));
  const { start, end } = ganttCalendarRange(before);
  const today = parseDateOrToday("today") ?? start;
  if (adds && (today < start || today >= end)) notify("Today is outside the timeline — extend the calendar");
}

/** Below the row with this index, else below the selected one, else at the end. The new row is selected. */
export function ganttInsertRow(core: EditorCore, index = core.selection.primary?.context.seriesIndex) {
  const { table, spec } = core.document.drawn;
  if (!spec.gantt) return;
  const inserted = insertGanttRow(table, spec.gantt, index === undefined ? table.series.length : index + 1);
  editGantt(core, () => inserted);
  core.flush();
  setFocused(core.selection, [graphicId.gantt("row", inserted.seriesId)]);
}

export function ganttScaleFits({ stage, document }: EditorCore, kind: GanttScaleKind): boolean {
  const format = document.drawn.spec.gantt?.calendar?.scales?.[kind]?.format;
  return ganttScaleFormatFits(stage.chart.view.svg, kind, format);
}

export function buildGanttCalendarActions(core: EditorCore): FocusedAction[] {
  const fit = () =>
    editGantt(core, ({ table, gantt }) => ({
      gantt: { ...gantt, calendar: fitGanttCalendar(table, gantt) },
    }));
  return [{ label: "Fit to data", icon: iconSvg("ganttFit"), run: fit }];
}

export function buildGanttScaleActions(core: EditorCore, makeAutomatic: () => void): FocusedAction[] {
  return [
    { label: "Automatic", icon: iconSvg("ganttAuto"), run: makeAutomatic },
    { label: "Add scale label", run: () => addScaleLabel(core) },
  ];
}

function addScaleLabel({ document, selection }: EditorCore) {
  const kind = ganttScaleOfPart(parseGraphicId(selection.focused[0]?.id ?? ""));
  if (!kind) return;
  document.edit(({ spec }) => {
    const calendar = spec.gantt?.calendar;
    if (!calendar) return;
    calendar.scales = {
      ...calendar.scales,
      [kind]: { ...calendar.scales?.[kind], label: GANTT_SCALE_NAMES[kind] },
    };
  });
}
