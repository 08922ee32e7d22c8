// Words that can hardly be read on the fill behind them.

import { LEAST_CONTRAST, readableInk } from "../../base/color";
import { type Rgb, rgbContrast } from "../../base/colorMeasures";
import { hasWords, isFixable, textStyleOf, type WordedElement } from "../../deck/components/elementWords";
import { center, frameOverlap } from "../../deck/components/geometry";
import type { Slide, SlideElement } from "../../deck/model/schemas";
import { pointInPath } from "../../slides/geometry/shapePath";
import { isLearnedMember } from "../templates/templateParts";
import { colorToRgb, opaqueColor, rgbaAlpha } from "./colors";
import { isLineShape, overlapSize } from "./layoutBoxes";
import { type LayoutFinding, restyleOp } from "./layoutFindings";

/** The side of the box in which a shape's outline is drawn. */
const PATH_BOX = 1000;

/** `textColor` is that of words without a colour of their own. */
export function checkContrast(slide: Slide, textColor: string, reference?: Slide): LayoutFinding[] {
  return slide.elements.flatMap((element, index): LayoutFinding[] => {
    if (!isFixable(element) || !hasWords(element)) return [];
    const background = backgroundOf(element, index, slide.elements);
    const ink = colorToRgb(textStyleOf(element)?.color ?? textColor);
    if (!background || !ink) return [];
    const ratio = rgbContrast(ink, background);
    if (ratio >= LEAST_CONTRAST || isCompanyInk(element, reference)) return [];
    return [
      {
        kind: "contrast",
        ids: [element.id],
        detail: `${element.kind} ${element.id} text reads ${ratio.toFixed(1)}:1 on its fill`,
        fix: [
          restyleOp(slide, element, { color: readableInk(opaqueColor(background), ["#ffffff", textColor]) }),
        ],
      },
    ];
  });
}

/** Whether the template has words of this colour in this place, or a component of the company's brings them. */
function isCompanyInk(element: WordedElement, reference: Slide | undefined): boolean {
  if (isLearnedMember(element)) return true;
  const inkOf = (each: SlideElement) => textStyleOf(each)?.color?.toLowerCase();
  return (reference?.elements ?? []).some(
    (box) => hasWords(box) && inkOf(box) === inkOf(element) && frameOverlap(box, element) >= 0.9,
  );
}

/** Undefined for words that stand on the slide itself, or are hidden. */
function backgroundOf(element: WordedElement, index: number, all: readonly SlideElement[]): Rgb | undefined {
  if (element.kind === "shape") return visibleFill(element.fill);
  const fills = all.map((other) => coveringFill(other, element));
  if (fills.slice(index + 1).some(Boolean)) return undefined;
  return visibleFill(element.style.fill ?? "") ?? fills.findLast(Boolean);
}

function coveringFill(shape: SlideElement, text: SlideElement): Rgb | undefined {
  if (shape.kind !== "shape" || isLineShape(shape)) return undefined;
  const { w, h } = overlapSize(shape, text);
  if (w < 0.9 * text.w || h < 0.9 * text.h) return undefined;
  const { x, y } = center(text);
  const isInside =
    !shape.path ||
    pointInPath(shape.path, (PATH_BOX * (x - shape.x)) / shape.w, (PATH_BOX * (y - shape.y)) / shape.h);
  return isInside ? visibleFill(shape.fill) : undefined;
}

function visibleFill(fill: string): Rgb | undefined {
  return (rgbaAlpha(fill) ?? 1) < 0.5 ? undefined : colorToRgb(fill);
}
