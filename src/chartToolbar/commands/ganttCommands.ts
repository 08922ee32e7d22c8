import type { GanttScaleKind } from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import {
  GANTT_SCALE_KINDS,
  GANTT_SCALE_NAMES,
  ganttScaleLabelsOnly,
  visibleGanttScaleKinds,
} from "../../models/gantt/ganttScales";
import type { ChartAccess } from "./chartAccess";
import { hasTodayLine } from "./ganttInserts";
import type { PlacementController } from "./placementController";

export interface GanttCallbacks {
  /** Inserts an empty row after the selected one, or at the end, and starts renaming it. */
  onAddGanttRow?(): void;
  /** Adds the today line, or removes it. */
  onAddGanttTodayLine?(): void;
  onOpenGanttCalendar?(anchor: HTMLElement): void;
  /** Whether the scale's labels fit its cells, as the chart was last drawn. */
  ganttScaleFits?(kind: GanttScaleKind): boolean;
  /** The scales that are drawn. If undefined, they are estimated for a chart of the usual width. */
  drawnGanttScales?(): ReadonlySet<GanttScaleKind> | undefined;
}

const INSERT_LABELS = {
  row: "Row",
  bar: "Bar",
  milestone: "Milestone",
  shade: "Shade",
  dateline: "Date line",
  today: "Today line",
} as const;

export type GanttInsertKind = keyof typeof INSERT_LABELS;

export interface GanttScaleRow {
  kind: GanttScaleKind;
  label: string;
  on: boolean;
  disabled: boolean;
}

export function createGanttCommands(host: ChartAccess & GanttCallbacks, placement: PlacementController) {
  const shownScales = () => host.drawnGanttScales?.() ?? visibleGanttScaleKinds(host.getSpec());
  return {
    ganttInsert(kind: GanttInsertKind) {
      if (kind === "row") host.onAddGanttRow?.();
      else if (kind === "today") host.onAddGanttTodayLine?.();
      else placement.arm(`gantt-${kind}`);
    },
    ganttInsertLabel: (kind: GanttInsertKind): string =>
      kind === "today" && hasTodayLine(host.getSpec().gantt) ? "Remove today line" : INSERT_LABELS[kind],
    ganttScaleRows(): GanttScaleRow[] {
      const visible = shownScales();
      return GANTT_SCALE_KINDS.map((kind) => {
        const fits = host.ganttScaleFits?.(kind) ?? true;
        return { kind, label: GANTT_SCALE_NAMES[kind], on: fits && visible.has(kind), disabled: !fits };
      });
    },
    toggleGanttScale(kind: GanttScaleKind) {
      host.updateSpec((spec) => {
        const calendar = spec.gantt?.calendar;
        if (!calendar) return;
        const show = !shownScales().has(kind);
        calendar.scales = { ...calendar.scales, [kind]: { ...calendar.scales?.[kind], show } };
      });
    },
    ganttScalesAutomatic() {
      host.updateSpec(({ gantt }) => {
        if (gantt?.calendar)
          setOrRemove(gantt.calendar, "scales", ganttScaleLabelsOnly(gantt.calendar.scales));
      });
    },
    openGanttCalendar: (anchor: HTMLElement) => host.onOpenGanttCalendar?.(anchor),
  };
}
