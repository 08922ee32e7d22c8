/*
 * Lays out title, subtitle and footnote against a frame and joins them to the given layer as two
 * label groups, the footnote apart from the other two. The default frame comes from the chart's
 * size alone; a caller that has measured the content can pass a closer one.
 */
import {
  type CaptionFrame,
  captionLabel,
  defaultCaptionFrame,
  layoutCaptions,
} from "../layout/captionLayout";
import type { RenderModel } from "../layout/renderModel";
import { joinLabelGroups } from "./labels";
import type { ChartLayer } from "./layers";

/** Title and subtitle, and the footnote; what is in them is measured apart from the chart's content. */
export const CAPTIONS_CLASS = "pv-chart-captions";
export const FOOTNOTE_CLASS = "pv-chart-footnote";

export function drawCaptions(
  layer: ChartLayer,
  { spec, width, height, ground }: RenderModel,
  frame: CaptionFrame = defaultCaptionFrame(spec, width, height),
) {
  const { title, subtitle, footnote } = layoutCaptions(spec, frame);
  // A caption the layout leaves out yields no label, so a group may be joined with an empty list.
  const labels = (captions: (typeof title)[]) =>
    captions.flatMap((caption) => (caption ? [captionLabel(spec, caption)] : []));
  joinLabelGroups(layer, CAPTIONS_CLASS, "pv-chart-caption-item", labels([title, subtitle]), ground);
  joinLabelGroups(layer, FOOTNOTE_CLASS, "pv-chart-footnote-item", labels([footnote]), ground);
}
