import type { Point, Rect } from "../../base/rect";
import type { Label, TextStyle } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import type { PlotRect } from "../layout/renderModel";
import { DEFAULT_FONT_SIZE, lineHeightPx } from "../textDefaults";
import type { LabelDatum, Offset, TextAnchor, VerticalAnchor } from "./labelDatum";

const LABEL_PAD_X = 6;
const LABEL_PAD_Y = 1;
/** Beside the text of a box that ends at it. */
export const TIGHT_PAD_X = 2;
/** Above and below the letters of a line, most of which have no descender. */
const LINE_AIR_EM = 0.1;
/** A shorter leader line is not drawn. */
export const MIN_LEADER_PX = 2;

export interface LineSegment {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

type LabelShape = Omit<LabelDatum, "key" | "x" | "y">;

/** The padded box of a label, relative to its anchor point. */
export function labelBox({ text, style, textAnchor, verticalAnchor }: LabelShape): Rect {
  const fontSize = labelFontSize(style);
  const textWidth = estimateTextWidth(text, fontSize);
  const textHeight = lineHeightPx(fontSize) * textLines(text).length;
  const angle = ((style?.rotation ?? 0) * Math.PI) / 180;
  const cos = Math.abs(Math.cos(angle));
  const sin = Math.abs(Math.sin(angle));
  const width = textWidth * cos + textHeight * sin;
  const height = textWidth * sin + textHeight * cos;
  return {
    x: -anchorShare(textAnchor) * width - LABEL_PAD_X,
    y: -anchorShare(verticalAnchor) * height - LABEL_PAD_Y,
    width: width + 2 * LABEL_PAD_X,
    height: height + 2 * LABEL_PAD_Y,
  };
}

/** The padded box of a label in chart coordinates. */
export function labelRect(label: LabelShape & Point): Rect {
  const box = labelBox(label);
  return { ...box, x: label.x + box.x, y: label.y + box.y };
}

/** The box of a label's text alone. */
export function unpaddedRect(label: LabelShape & Point): Rect {
  const { x, y, width, height } = labelRect(label);
  return {
    x: x + LABEL_PAD_X,
    y: y + LABEL_PAD_Y,
    width: width - 2 * LABEL_PAD_X,
    height: height - 2 * LABEL_PAD_Y,
  };
}

/** A label's box without most of the margin beside its text; upright texts also leave some of their line free. */
export function tightBox(box: Rect, rotation = 0): Rect {
  const margin = Math.abs(rotation) === 90 ? LABEL_PAD_X + TIGHT_PAD_X : LABEL_PAD_X - TIGHT_PAD_X;
  return { ...box, x: box.x + margin, width: box.width - 2 * margin };
}

/** The box of a label's letters: without the air above and below them, it covers little around a thin segment. */
export function letterBox(box: Rect, style: TextStyle | undefined): Rect {
  const tight = tightBox(box, style?.rotation);
  if (style?.rotation) return tight;
  const air = LABEL_PAD_Y + LINE_AIR_EM * labelFontSize(style);
  return { ...tight, y: tight.y + air, height: tight.height - 2 * air };
}

/** Vertical centre of a label's box, relative to its anchor point. */
export function labelMidY(label: LabelShape): number {
  const box = labelBox(label);
  return box.y + box.height / 2;
}

/** A box of padded size, placed where a label with this anchor would have its box. */
export function anchoredLabelRect(
  x: number,
  y: number,
  width: number,
  height: number,
  textAnchor: TextAnchor | undefined,
  verticalAnchor: VerticalAnchor | undefined,
): Rect {
  const across = anchorShare(textAnchor);
  const down = anchorShare(verticalAnchor);
  return {
    x: x - across * width + (2 * across - 1) * LABEL_PAD_X,
    y: y - down * height + (2 * down - 1) * LABEL_PAD_Y,
    width,
    height,
  };
}

/** The line from the edge of a box to a point outside it; nothing when the point lies inside or too near. */
export function leaderLineToPoint(rect: Rect, point: Offset): LineSegment | undefined {
  const centreX = rect.x + rect.width / 2;
  const centreY = rect.y + rect.height / 2;
  const dx = point.dx - centreX;
  const dy = point.dy - centreY;
  if (!Number.isFinite(dx) || !Number.isFinite(dy)) return undefined;
  const share = Math.min(
    dx === 0 ? Number.POSITIVE_INFINITY : rect.width / 2 / Math.abs(dx),
    dy === 0 ? Number.POSITIVE_INFINITY : rect.height / 2 / Math.abs(dy),
  );
  if (share >= 1 || Math.hypot(dx, dy) * (1 - share) < MIN_LEADER_PX) return undefined;
  return { x1: centreX + share * dx, y1: centreY + share * dy, x2: point.dx, y2: point.dy };
}

/** Vector from a label that was moved by `offset` back to its original place. */
export function leaderVector(label: Label, offset: Offset): Offset | undefined {
  if (label.leaderLine === false || (offset.dx === 0 && offset.dy === 0)) return undefined;
  return { dx: -offset.dx, dy: -offset.dy };
}

/** How far the user dragged a label from its computed place. */
export const labelOffset = (label: Label): Offset => ({
  dx: label.offset?.dxPx || 0,
  dy: label.offset?.dyPx || 0,
});

/**
 * A label's offset from its anchor: the user's offset added to the painter's `fallback`. An offset that would take the
 * label out of the bounds is ignored.
 */
export function applyLabelOffset(
  label: Label,
  anchor: Point,
  datum: LabelShape,
  bounds: PlotRect,
  fallback: Offset = { dx: 0, dy: 0 },
): Offset & { leader?: Offset } {
  const offset = labelOffset(label);
  if (offset.dx === 0 && offset.dy === 0) return fallback;
  const dx = offset.dx + fallback.dx;
  const dy = offset.dy + fallback.dy;
  const rect = labelRect({ ...datum, x: anchor.x + dx, y: anchor.y + dy });
  const fits =
    rect.x >= bounds.left &&
    rect.x + rect.width <= bounds.right &&
    rect.y >= bounds.top &&
    rect.y + rect.height <= bounds.bottom;
  if (!fits) return fallback;
  const leader = leaderVector(label, offset);
  return leader ? { dx, dy, leader } : { dx, dy };
}

export const labelFontSize = (style: TextStyle | undefined) => style?.fontSize ?? DEFAULT_FONT_SIZE;

/** A length that is right for text of default size, at another size. */
export const scaleByFontSize = (fontSize: number, length: number) => (length * fontSize) / DEFAULT_FONT_SIZE;

/** Gap for a label beside its anchor that looks the same as `gap` above or below it. */
export const sideLabelGap = (fontSize: number, gap: number) =>
  scaleByFontSize(fontSize, gap) + LABEL_PAD_X - LABEL_PAD_Y;

const LINE_BREAK = /\r\n|\r|\n/;

export const textLines = (text: string) => (LINE_BREAK.test(text) ? text.split(LINE_BREAK) : [text]);

/** Share of a text's extent that lies before its anchor. */
function anchorShare(anchor: TextAnchor | VerticalAnchor | undefined): number {
  if (anchor === "start" || anchor === "top") return 0;
  return anchor === "end" || anchor === "bottom" ? 1 : 0.5;
}
