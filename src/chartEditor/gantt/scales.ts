// Edits of the calendar and its scales, for the format bar.

import { ganttScaleFormatFits } from "../../chart/gantt/ganttHit";
import { type GraphicId, graphicId } from "../../chart/graphicId";
import type { FocusedAction } from "../../chartToolbar/host";
import { ganttScaleOfPart } from "../../chartToolbar/items/selectionKinds";
import type { GanttScaleKind } from "../../kernel/model/chartModel";
import { fitGanttCalendar } from "../../kernel/values/ganttItems";
import { GANTT_SCALE_NAMES } from "../../models/gantt/ganttScales";
import { iconSvg } from "../../ui/icons";
import type { EditorCore } from "../core/editorCore";
import { commitCaptionText } from "../text/captionTexts";
import { commitGanttModel, ganttPartOf } from "./editGantt";

/**
 * A scale without a set format passes undefined on to the check against the drawn chart.
 */
export function ganttScaleFits({ stage, document }: EditorCore, kind: GanttScaleKind): boolean {
  const format = document.drawn.spec.gantt?.calendar?.scales?.[kind]?.format;
  return ganttScaleFormatFits(stage.chart.view.svg, kind, format);
}

export function buildGanttCalendarActions(core: EditorCore): FocusedAction[] {
  // The calendar is replaced as a whole by one computed from the table and settings at the time of
  // the click; the other Gantt settings are kept.
  const fit = () =>
    commitGanttModel(core, ({ table, gantt }) => ({
      gantt: { ...gantt, calendar: fitGanttCalendar(table, gantt) },
    }));
  return [{ id: "fitCalendar", label: "Fit to data", icon: iconSvg("ganttFit"), run: fit }];
}

export function buildGanttScaleActions(
  core: EditorCore,
  makeAutomatic: () => void,
  onLabelAdded: (id: GraphicId, endStep: () => void) => void,
): FocusedAction[] {
  const addLabel = () => {
    // The scale is looked up when the action runs, so it follows the selection of that moment.
    // Without a scale nothing is changed and no step is opened.
    const kind = ganttScaleOfPart(ganttPartOf(core.selection.focused[0]?.id));
    if (!kind) return;
    const id = graphicId.gantt("scaleLabel", kind);
    // The step isn't closed here. onLabelAdded receives its commit, so the default text and
    // whatever the caller does before ending the step are undone together. The caller must call
    // it.
    const step = core.document.beginStep();
    commitCaptionText(core, id, GANTT_SCALE_NAMES[kind]);
    onLabelAdded(id, step.commit);
  };
  return [
    { id: "makeScaleAutomatic", label: "Automatic", icon: iconSvg("ganttAuto"), run: makeAutomatic },
    { id: "addScaleLabel", label: "Add scale label", run: addLabel },
  ];
}
