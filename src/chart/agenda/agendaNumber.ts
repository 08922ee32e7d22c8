import { clamp } from "../../base/clamp";
import type { Point, Rect } from "../../base/rect";
import { graphicId } from "../graphicId";
import type { TextAnchor } from "../labels/labelDatum";
import type { AgendaShape, AgendaTextLine } from "./agendaLayoutTypes";
import type { AgendaMetrics } from "./agendaMetrics";
import type { AgendaPlan, AgendaRowPlan } from "./agendaPlan";
import type { AgendaTextStyle } from "./agendaText";

export interface NumberLayout {
  shapes: AgendaShape[];
  lines: AgendaTextLine[];
}

/**
 * A chapter's number at a point. In a marker it is centred there, as far as the marker stays inside `box`; a
 * plain one is anchored as asked.
 */
export function placeAgendaNumber(
  plan: AgendaPlan,
  { markerWidth, markerHeight, markerNumber }: AgendaMetrics,
  row: AgendaRowPlan,
  at: Point,
  style: AgendaTextStyle,
  box: Rect,
  anchor: TextAnchor = "middle",
): NumberLayout {
  const { number, marker } = row;
  const id = graphicId.agendaNumber(row.id);
  const line = (point: Point, lineAnchor: TextAnchor, lineStyle: AgendaTextStyle): AgendaTextLine[] =>
    number
      ? [{ role: "number", text: number, ...point, anchor: lineAnchor, style: lineStyle, graphicId: id }]
      : [];
  if (!marker) return { shapes: [], lines: line(at, anchor, { ...style, ...row.numberStyle }) };
  if (!marker.isDrawn) return { shapes: [], lines: [] };
  const width = Math.min(markerWidth, box.width);
  const height = Math.min(markerHeight, box.height);
  const x = clamp(at.x - width / 2, box.x, box.x + box.width - width);
  const y = clamp(at.y - height / 2, box.y, box.y + box.height - height);
  // The middle of a line is that of its small letters, and digits are taller.
  const middle = { x: x + width / 2, y: y + height / 2 + 0.1 * markerNumber.size };
  return {
    shapes: [{ kind: plan.markerShape, x, y, width, height, fill: marker.fill, graphicId: id }],
    lines: line(middle, "middle", { ...markerNumber, color: marker.textColor }),
  };
}
