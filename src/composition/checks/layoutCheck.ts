// Checks the geometry of a slide that an agent has built. Boxes that haven't moved since the template, or since the
// agent's pass, are never reported: the others are measured against them.

import { isSmallFrame } from "../../chartInput/frameRules";
import { frameOverlap } from "../../deck/components/geometry";
import type { Slide } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { dataSlotOf } from "../templates/templateParts";
import { checkEdges, checkRowTops } from "./alignmentChecks";
import { checkBounds, checkOverlaps } from "./collisionChecks";
import { checkContrast } from "./contrastCheck";
import { frameText, slideLayout } from "./layoutBoxes";
import type { LayoutFinding } from "./layoutFindings";
import { checkPeers } from "./peerChecks";
import { checkIconsOnWords, checkJustifiedText } from "./wordChecks";

export interface LayoutCheckOptions {
  /** The slide of the template. */
  reference?: Slide;
  /** The slide as it stood before the agent's pass. */
  before?: Slide;
  /** Colour of words without one of their own. */
  textColor?: string;
}

export function checkSlideLayout(
  slide: Slide,
  { reference, before, textColor = "#000000" }: LayoutCheckOptions = {},
): LayoutFinding[] {
  const layout = slideLayout(slide, reference, before);
  return [
    ...checkEdges(layout),
    ...checkRowTops(layout),
    ...checkOverlaps(layout),
    ...checkBounds(layout),
    ...checkPeers(layout, before),
    ...checkContrast(slide, textColor, reference),
    ...checkIconsOnWords(slide),
    ...checkJustifiedText(slide),
    ...checkSmallCharts(slide, reference),
  ];
}

function checkSmallCharts(slide: Slide, reference: Slide | undefined): LayoutFinding[] {
  const smallByDesign = (reference?.elements ?? []).filter(
    (element) => dataSlotOf(element) === "chart" && isSmallFrame(element),
  );
  return elementsOfKind(slide.elements, "chart")
    .filter(({ layer, edited, spec }) => layer !== "master" && !edited && spec.type !== "donut")
    .filter((chart) => chart.table.categories.length >= 3 && isSmallFrame(chart))
    .filter((chart) => !smallByDesign.some((original) => frameOverlap(original, chart) >= 0.3))
    .map((chart) => ({
      kind: "bounds",
      ids: [chart.id],
      detail:
        `chart ${chart.id} ${frameText(chart)} is too small for its ${chart.table.categories.length} categories ` +
        "(labels shrink or turn): widen it into the content area, drop a part beside it, or show the figures as text",
    }));
}
