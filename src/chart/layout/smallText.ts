import type { Annotation, ChartCaptionSpec, ChartSpec, TextStyle } from "../../kernel/model/chartModel";
import { ANNOTATION_FONT_SIZE } from "../annotations/annotationParts";
import { DEFAULT_FONT_SIZE, shrunkFontSize, smallerFontSizes, TEXT_SHARES } from "../textDefaults";
import { CAPTION_FONT_SIZES } from "./captionLayout";
import { spreadChartText } from "./chartText";
import type { RenderModel, Viewport } from "./renderModel";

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

/** The size that the document stores for a text. */
export function storedFontSize({ smallFontSize }: RenderModel, style: TextStyle | undefined) {
  return style?.fontSize === smallFontSize ? undefined : style?.fontSize;
}

/** The sizes at which a text is tried. One that the document stores stays. */
export function fontSizesToTry(model: RenderModel, style: TextStyle | undefined): readonly number[] {
  const stored = storedFontSize(model, style);
  return stored ? [stored] : smallerFontSizes(model.smallFontSize);
}

/** The spec with texts of this share of their usual size. Those with a size of their own keep it. */
export function smallText(spec: ChartSpec, share: number): ChartSpec {
  const sized = (size: number) => shrunkFontSize(size, share);
  const caption = (kind: keyof typeof CAPTION_FONT_SIZES): ChartCaptionSpec | undefined =>
    spec[kind] && { ...spec[kind], fontSize: spec[kind].fontSize ?? sized(CAPTION_FONT_SIZES[kind]) };
  const withSize = (annotation: Annotation): Annotation => {
    const { style } = annotation.label ?? {};
    // New arrows store the usual size, which nobody has chosen.
    const isChosen = style?.fontSize && style.fontSize !== DEFAULT_FONT_SIZE;
    const fontSize = isChosen ? style.fontSize : sized(ANNOTATION_FONT_SIZE);
    return { ...annotation, label: { ...annotation.label, style: { ...style, fontSize } } };
  };
  return spreadChartText(
    {
      ...spec,
      title: caption("title"),
      subtitle: caption("subtitle"),
      footnote: caption("footnote"),
      annotations: spec.annotations?.map(withSize),
    },
    sized(DEFAULT_FONT_SIZE),
  );
}
