import type { Extent, Rect } from "../../base/rect";
import type { ChartCaptionSpec, ChartSpec } from "../../kernel/model/chartModel";
import { minHyphenWidth, widestLineWidth, wrapText } from "../../kernel/text/textMeasure";
import { type CaptionKind, graphicId } from "../graphicId";
import type { LabelDatum, TextAnchor } from "../labels/labelDatum";
import { labelRect } from "../labels/labelGeometry";
import { lineHeightPx, TEXT_BLACK, TEXT_MUTED } from "../textDefaults";

export type CaptionAlign = NonNullable<ChartCaptionSpec["align"]>;

/** The frame that captions are aligned with. */
export interface CaptionFrame {
  /** Drawn elements: the caption block stands above those that lie under it. */
  boxes: readonly Extent[];
  plot: Extent | null;
  frame: Extent;
}

export interface PlacedCaption {
  kind: CaptionKind;
  align: CaptionAlign;
  lines: readonly string[];
  fontSize: number;
  lineHeight: number;
  /** Anchor point of the text: left end, centre or right end, by `align`. */
  x: number;
  /** Top of the text block. */
  y: number;
  width: number;
  height: number;
  frameX: number;
  frameWidth: number;
}

export type PlacedCaptions = Partial<Record<CaptionKind, PlacedCaption>>;

/** One of the places that a dragged caption can snap to. */
export interface CaptionAlignTarget {
  align: CaptionAlign;
  x: number;
  y: number;
  /** The box of the caption drawn there. */
  box: Rect;
  /** The positions of all captions that move together with it. */
  block: readonly { kind: CaptionKind; x: number; y: number }[];
}

interface CaptionLook {
  fontSize: number;
  color: string;
  fontWeight: "bold" | "normal";
  /** Captions run wider than estimated: bold ones more so. */
  measureFactor: number;
}

const LOOKS: Record<CaptionKind, CaptionLook> = {
  title: { fontSize: 16, color: TEXT_BLACK, fontWeight: "bold", measureFactor: 1.13 },
  subtitle: { fontSize: 12, color: TEXT_MUTED, fontWeight: "normal", measureFactor: 1.05 },
  footnote: { fontSize: 9, color: TEXT_MUTED, fontWeight: "normal", measureFactor: 1.05 },
};

export const CAPTION_FONT_SIZES: Readonly<Record<CaptionKind, number>> = {
  title: LOOKS.title.fontSize,
  subtitle: LOOKS.subtitle.fontSize,
  footnote: LOOKS.footnote.fontSize,
};

const TITLE_GAP_PX = 4;
const CONTENT_GAP_PX = 4;
const FOOTNOTE_GAP_PX = 10;

/** Room above the chart for title and subtitle; 0 without them. */
export function captionBlockHeight(spec: ChartSpec, width: number): number {
  const height = titleBlockHeight(captionBlock(spec, "title", width), captionBlock(spec, "subtitle", width));
  return height > 0 ? height + CONTENT_GAP_PX : 0;
}

export function footnoteBlockHeight(spec: ChartSpec, width: number): number {
  const block = captionBlock(spec, "footnote", width);
  return block ? FOOTNOTE_GAP_PX + block.height : 0;
}

/** The frame in use before anything is measured: captions at the very top and bottom of the chart. */
export function defaultCaptionFrame(spec: ChartSpec, width: number, height: number): CaptionFrame {
  const top = captionBlockHeight(spec, width);
  const rect = {
    minX: 0,
    minY: top,
    maxX: width,
    maxY: Math.max(top, height - footnoteBlockHeight(spec, width)),
  };
  return { boxes: [], plot: rect, frame: rect };
}

/** Places the captions that have a text. `aligns` overrides the stored alignment, by kind. */
export function layoutCaptions(
  spec: ChartSpec,
  { boxes, plot, frame }: CaptionFrame,
  aligns: Partial<Record<CaptionKind, CaptionAlign>> = {},
): PlacedCaptions {
  const frameWidth = frame.maxX - frame.minX;
  const measure = (kind: CaptionKind) => {
    const block = captionBlock(spec, kind, frameWidth);
    return block && { block, align: aligns[kind] ?? spec[kind]?.align ?? "left" };
  };
  const title = measure("title");
  const subtitle = measure("subtitle");
  const footnote = measure("footnote");

  const place = ({ block, align }: NonNullable<typeof title>, y: number): PlacedCaption => ({
    ...block,
    align,
    x: frame.minX + SHARES[align] * frameWidth,
    y,
    frameX: frame.minX,
    frameWidth,
  });

  const captions: PlacedCaptions = {};
  const spans = [title, subtitle].flatMap((part) =>
    part ? [captionSpan(part.block, part.align, frame)] : [],
  );
  if (spans.length > 0) {
    const start = Math.min(...spans.map((span) => span.start)) - CONTENT_GAP_PX;
    const end = Math.max(...spans.map((span) => span.end)) + CONTENT_GAP_PX;
    let top = plot?.minY ?? Number.POSITIVE_INFINITY;
    for (const box of boxes) if (box.maxX > start && box.minX < end) top = Math.min(top, box.minY);
    const y =
      (Number.isFinite(top) ? top : frame.minY) -
      CONTENT_GAP_PX -
      titleBlockHeight(title?.block, subtitle?.block);
    if (title) captions.title = place(title, y);
    if (subtitle) captions.subtitle = place(subtitle, title ? y + title.block.height + TITLE_GAP_PX : y);
  }
  if (footnote) captions.footnote = place(footnote, frame.maxY + FOOTNOTE_GAP_PX);
  return captions;
}

export function captionLabel(spec: ChartSpec, caption: PlacedCaption): LabelDatum {
  const { kind } = caption;
  const look = LOOKS[kind];
  return {
    key: kind,
    graphicId: graphicId.caption(kind),
    text: caption.lines.join("\n"),
    x: caption.x,
    y: caption.y,
    textAnchor: textAnchorForAlign(caption.align),
    verticalAnchor: "top",
    color: spec[kind]?.color || look.color,
    style: { fontSize: caption.fontSize, fontWeight: look.fontWeight, fontFamily: spec.text?.family },
  };
}

function textAnchorForAlign(align: CaptionAlign): TextAnchor {
  if (align === "left") return "start";
  return align === "right" ? "end" : "middle";
}

/** Where a dragged caption would stand with each alignment; nothing for a caption without a text. */
export function captionAlignTargets(
  spec: ChartSpec,
  kind: CaptionKind,
  frame: CaptionFrame,
): CaptionAlignTarget[] {
  const moving: CaptionKind[] = kind === "footnote" ? ["footnote"] : ["title", "subtitle"];
  return (["left", "center", "right"] as const).flatMap((align) => {
    const captions = layoutCaptions(spec, frame, { [kind]: align });
    const caption = captions[kind];
    if (!caption) return [];
    const block = moving.flatMap((each) => {
      const placed = captions[each];
      return placed ? [{ kind: each, x: placed.x, y: placed.y }] : [];
    });
    return [{ align, x: caption.x, y: caption.y, box: labelRect(captionLabel(spec, caption)), block }];
  });
}

interface CaptionBlock {
  kind: CaptionKind;
  lines: readonly string[];
  fontSize: number;
  lineHeight: number;
  width: number;
  height: number;
}

function captionBlock(spec: ChartSpec, kind: CaptionKind, width: number): CaptionBlock | undefined {
  const text = spec[kind]?.text?.trim();
  if (!text) return undefined;
  const fontSize = spec[kind]?.fontSize ?? LOOKS[kind].fontSize;
  const measureSize = fontSize * LOOKS[kind].measureFactor;
  const lines = wrapText(text, Math.max(width, minHyphenWidth(measureSize)), measureSize, true);
  const lineHeight = lineHeightPx(fontSize);
  return {
    kind,
    lines,
    fontSize,
    lineHeight,
    width: widestLineWidth(lines, measureSize),
    height: lines.length * lineHeight,
  };
}

function titleBlockHeight(title: CaptionBlock | undefined, subtitle: CaptionBlock | undefined): number {
  return (title?.height ?? 0) + (subtitle?.height ?? 0) + (title && subtitle ? TITLE_GAP_PX : 0);
}

/** Share of the frame's width that lies left of the anchor point. */
const SHARES: Record<CaptionAlign, number> = { left: 0, center: 0.5, right: 1 };

function captionSpan({ width }: CaptionBlock, align: CaptionAlign, frame: Extent) {
  const anchor = frame.minX + SHARES[align] * (frame.maxX - frame.minX);
  const start = anchor - SHARES[align] * width;
  return { start, end: start + width };
}
