import type { GanttScaleKind, GanttSpec, Table } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { dateToX, type Timeline } from "../../models/gantt/ganttCalendar";
import {
  chooseGanttScales,
  type GanttScaleCell,
  ganttScaleCells,
  ganttScaleLabel,
  shorterScaleFormats,
} from "../../models/gantt/ganttScales";
import { COLUMN_GAP, GANTT_PADDING, type GanttFonts, type GanttHeaderRow } from "./ganttLayoutTypes";

/** Between the corner text and the label of a scale in the same row. */
const CORNER_LABEL_GAP = 4;

interface HeaderFrame {
  labelWidth: number;
  timelineWidth: number;
  weekStartsOn: number;
  fonts: GanttFonts;
}

/** The scales whose labels fit, each in the longest format that does. */
export function layoutGanttHeader(
  { corner }: Table,
  { calendar }: GanttSpec,
  timeline: Timeline,
  { labelWidth, timelineWidth, weekStartsOn, fonts }: HeaderFrame,
): GanttHeaderRow[] {
  const height = 1.35 * fonts.scales;
  const rows: GanttHeaderRow[] = chooseGanttScales(
    timeline.calendar,
    timelineWidth,
    fonts.scales,
    calendar?.scales,
    timeline.hideWeekends,
  )
    .flatMap(({ kind, format }) => {
      const cells = ganttScaleCells(kind, timeline.calendar, weekStartsOn);
      const fitting = fittingScaleFormat(kind, format, cells, timeline, fonts.scales);
      return fitting ? [{ kind, format: fitting }] : [];
    })
    .map((scale, index) => ({
      ...scale,
      top: GANTT_PADDING + index * height,
      height,
      label: calendar?.scales?.[scale.kind]?.label?.trim() || undefined,
    }));

  // The corner text stands on the last row, and a label there only beside it.
  const last = rows.at(-1);
  const widthOf = (text: string) => estimateTextWidth(text, fonts.scales);
  const cornerWidth = widthOf(corner?.trim() ?? "");
  if (
    last?.label &&
    cornerWidth > 0 &&
    cornerWidth + widthOf(last.label) + CORNER_LABEL_GAP > labelWidth - COLUMN_GAP
  ) {
    last.label = undefined;
  }
  return rows;
}

/** Free between the labels of a scale. */
export const SCALE_LABEL_GAP = 3;
/** A period narrower than this share of the widest one is cut off by the calendar, and may be without a label. */
const WHOLE_CELL_SHARE = 0.85;

/** The format itself, or the first shorter one whose labels have room in all whole periods. */
export function fittingScaleFormat(
  kind: GanttScaleKind,
  format: string,
  cells: readonly GanttScaleCell[],
  timeline: Timeline,
  fontSize: number,
): string | undefined {
  const widths = cells.map(({ start, end }) => dateToX(timeline, end) - dateToX(timeline, start));
  const wide = Math.max(...widths) * WHOLE_CELL_SHARE;
  const whole = cells.map((cell, i) => ({ cell, width: widths[i] })).filter(({ width }) => width >= wide);
  if (whole.length === 0) return undefined;
  return [format, ...shorterScaleFormats(format)].find((each) =>
    whole.every(
      ({ cell, width }) =>
        estimateTextWidth(ganttScaleLabel(kind, each, cell), fontSize) <= width - SCALE_LABEL_GAP,
    ),
  );
}
