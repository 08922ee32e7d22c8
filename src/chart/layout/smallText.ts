import type { Annotation, ChartCaptionSpec, ChartSpec } from "../../kernel/model/chartModel";
import { ANNOTATION_FONT_SIZE } from "../annotations/annotationParts";
import { DEFAULT_FONT_SIZE, shrunkFontSize, TEXT_SHARES } from "../textDefaults";
import { CAPTION_FONT_SIZES } from "./captionLayout";
import { spreadChartText } from "./chartText";
import type { Viewport } from "./renderModel";

/** In a smaller chart, texts of the usual size would leave no room for anything else. */
const LEAST_FULL_SIZE: Viewport = { width: 280, height: 170 };
/**
 * Down to these shares of that size, charts have texts of the first, second, third and last of `TEXT_SHARES`. More steps
 * would change the texts of a chart while it is fitted into a frame.
 */
const LEAST_SIZE_SHARES = [1, 0.8, 0.5, 0];

/** How much smaller than usual the texts of a chart are; those with a size of their own keep it. */
export function textScale({ type }: ChartSpec, { width, height }: Viewport): number {
  if (type === "gantt" || type === "agenda" || type === "custom" || type === "harveyBall") return 1;
  const share = Math.min(width / LEAST_FULL_SIZE.width, height / LEAST_FULL_SIZE.height);
  return TEXT_SHARES[LEAST_SIZE_SHARES.findIndex((least) => share >= least)] ?? 1;
}

/** `scale` is that of a small chart. In a crowded one texts keep `textShare` of it, as long as they can be read. */
export function smallText(spec: ChartSpec, scale: number, textShare = 1): ChartSpec {
  const crowded = (size: number) => shrunkFontSize(size, textShare);
  const sized = (size: number) => shrunkFontSize(size, scale * textShare);
  const caption = (kind: keyof typeof CAPTION_FONT_SIZES): ChartCaptionSpec | undefined =>
    spec[kind] && { ...spec[kind], fontSize: spec[kind].fontSize ?? sized(CAPTION_FONT_SIZES[kind]) };
  const withSize = (annotation: Annotation): Annotation => {
    const { style } = annotation.label ?? {};
    // New arrows store a size that nobody has chosen.
    const fontSize = style?.fontSize ? crowded(style.fontSize) : sized(ANNOTATION_FONT_SIZE);
    return { ...annotation, label: { ...annotation.label, style: { ...style, fontSize } } };
  };
  return spreadChartText(
    {
      ...spec,
      text: spec.text?.size ? { ...spec.text, size: crowded(spec.text.size) } : spec.text,
      title: caption("title"),
      subtitle: caption("subtitle"),
      footnote: caption("footnote"),
      legend: { ...spec.legend, label: { ...spec.legend?.label } },
      annotations: spec.annotations?.map(withSize),
    },
    sized(DEFAULT_FONT_SIZE),
  );
}
