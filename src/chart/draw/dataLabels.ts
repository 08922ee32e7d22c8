import { annotationObstacleSegments } from "../annotations/annotationLines";
import { type CrossingLine, crossingBackdrop } from "../labels/crossingLines";
import type { LabelDatum } from "../labels/labelDatum";
import { pointLabels } from "../labels/pointLabels";
import { segmentLabels } from "../labels/segmentLabels";
import { totalLabels } from "../labels/totalLabels";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { drawGhostLabels } from "./ghostLabels";
import { joinLabelGroups } from "./labels";
import type { ChartLayer } from "./layers";

/** Draws the values of bars and lines, and the totals of columns, above everything else. */
export function drawDataLabels(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  // A mekko keeps the annotations of its document, but doesn't show them.
  const lines = model.spec.type === "mekko" ? [] : annotationObstacleSegments(model, scales);
  const draw = (family: "total" | "segment" | "point", labels: readonly LabelDatum[]) => {
    const shown = labels.filter(({ ghost }) => !ghost).map((label) => withBackdrop(label, lines));
    joinLabelGroups(overlays, `pv-${family}-labels`, `pv-${family}-label`, shown, model.ground);
    const ghosts = labels.filter(({ ghost }) => ghost);
    drawGhostLabels(overlays, `pv-${family}-ghosts`, `pv-${family}-ghost`, ghosts);
  };
  draw("total", totalLabels(model, scales));
  draw("segment", segmentLabels(model, scales));
  draw("point", pointLabels(model, scales));
}

/** Keeps a text readable where an annotation's line runs through it. */
function withBackdrop(label: LabelDatum, lines: readonly CrossingLine[]): LabelDatum {
  if (label.background || !label.surface) return label;
  return { ...label, background: crossingBackdrop(label, lines, label.surface), isBoxTight: true };
}
