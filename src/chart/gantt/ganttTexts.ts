import type { Point, Rect } from "../../base/rect";
import type {
  GanttBracket,
  GanttFooterMilestone,
  GanttShade,
  GanttSpec,
  Label,
  LabelPosition,
} from "../../kernel/model/chartModel";
import { ellipsize, fitsEllipsis, wrapWithEllipsis } from "../../kernel/text/ellipsis";
import { wrapText } from "../../kernel/text/textMeasure";
import { hasInclusiveEnds } from "../../kernel/values/ganttItems";
import { toInclusiveEnd } from "../../models/gantt/gantt";
import type { DateRange } from "../../models/gantt/ganttCalendar";
import { formatDuration, formatGanttDate } from "../../models/gantt/ganttDates";
import { dateTokenTexts } from "../labels/dateTokens";
import type { TextAnchor } from "../labels/labelDatum";
import { labelText } from "../labels/labelText";

/** Distance between an item and its label. */
const LABEL_GAP = 4;
/** Free on both sides of a text inside a box. */
export const TEXT_INSET = 4;

export function ganttLabelText(gantt: GanttSpec, label: Label, { start, end }: DateRange): string {
  const dates = dateTokenTexts({
    start,
    end,
    // A milestone ends where it starts, even if bars include their last day.
    inclusiveEnd: hasInclusiveEnds(gantt) && end > start,
    writeDate: (date) => formatGanttDate(date, gantt.dateFormat),
    writeDuration: formatDuration,
  });
  return labelText(label, { value: 0, dates });
}

/** The label of a shade or bracket: its dates where it has no text of its own. */
export function rangeLabelText(gantt: GanttSpec, item: GanttShade | GanttBracket, range: DateRange): string {
  const own = item.label && ganttLabelText(gantt, item.label, range);
  if (own) return own;
  const write = (date: Date) => formatGanttDate(date, gantt.dateFormat);
  return `${write(range.start)} - ${write(toInclusiveEnd(gantt, range.end))}`;
}

export function footerMilestoneLabelText(gantt: GanttSpec, { label }: GanttFooterMilestone, date: Date) {
  return label
    ? ganttLabelText(gantt, label, { start: date, end: date })
    : formatGanttDate(date, gantt.dateFormat);
}

/** The text in at most two lines; nothing where too little of it could be read. */
export function fitGanttLabelLines(text: string, widthPx: number, fontSize: number): string[] | undefined {
  const room = widthPx - 2 * TEXT_INSET;
  if (!fitsEllipsis(room, fontSize)) return undefined;
  const lines = wrapText(text, room, fontSize)
    .slice(0, 2)
    .map((line) => ellipsize(line, room, fontSize));
  return lines.some((line) => line.endsWith("…") && line.length < 5) ? undefined : lines;
}

/** As many lines as fit the height; none when not even one character fits the width. */
export function cellLines(
  content: string,
  width: number,
  height: number,
  maxLines: number,
  fontSize: number,
): string[] {
  if (!content.trim() || !fitsEllipsis(width, fontSize)) return [];
  const room = Math.max(1, Math.floor(height / (1.2 * fontSize)));
  return wrapWithEllipsis(content, width, fontSize, Math.min(maxLines, room));
}

/** Where the label of a bar or milestone can stand. */
export const GANTT_LABEL_POSITIONS = ["middle", "right", "left", "above", "below"] as const;

/** The anchor point of a label; one in the "middle" starts inside the left end of its bar. */
export function ganttLabelSlot(box: Rect, centerY: number, position: LabelPosition, fontSize: number): Point {
  const right = box.x + box.width;
  const midX = box.x + box.width / 2;
  switch (position) {
    case "right":
      return { x: right + LABEL_GAP, y: centerY };
    case "left":
      return { x: box.x - LABEL_GAP, y: centerY };
    case "above":
      return { x: midX, y: box.y - LABEL_GAP - fontSize / 2 };
    case "below":
      return { x: midX, y: box.y + box.height + LABEL_GAP + fontSize / 2 };
    default:
      return { x: box.x + TEXT_INSET, y: centerY };
  }
}

export function textAnchorForPosition(position: LabelPosition): TextAnchor {
  if (position === "left") return "end";
  return position === "above" || position === "below" ? "middle" : "start";
}
