// Reads the look and the place of a text from the drawing: small charts and turned frames differ from the document.

import { type Rect, rectCentre, unionRect } from "../../base/rect";
import type { GraphicId } from "../../chart/graphicId";
import { lineHeightPx } from "../../chart/textDefaults";
import type { EditorCore, Stage } from "../core/editorCore";
import { alignShare, type TextAlign, type TextLook, type TextPlace } from "./textPlace";

const ALIGNS: Partial<Record<string, TextAlign>> = { middle: "center", end: "right" };

/** Call it before a field opens: a text can't be measured before it is drawn or while it moves. */
export function settleDrawing(core: EditorCore) {
  core.flush();
  core.stage.chart.settle();
}

/** One element for the whole text, or one for each line. A legend entry's id is on a rectangle beside its text. */
export function drawnTexts({ chart }: Stage, id: GraphicId): SVGTextElement[] {
  const texts = chart.findGraphicElements(id).flatMap((element) => {
    if (element instanceof SVGTextElement) return [element];
    return [...(element.closest(".pv-legend-attached-item") ?? element).querySelectorAll("text")];
  });
  return [...new Set(texts)].filter((text) => !text.closest('[display="none"]'));
}

export function drawnLook([text]: readonly SVGTextElement[]): TextLook | undefined {
  if (!text) return undefined;
  const { fontSize, fontWeight, fontFamily, fill, textAnchor } = getComputedStyle(text);
  return {
    fontSize: Number.parseFloat(fontSize),
    fontWeight,
    fontFamily,
    color: fill,
    align: ALIGNS[textAnchor] ?? "left",
  };
}

export function drawnPlace(texts: readonly SVGTextElement[], look: TextLook): TextPlace | undefined {
  const toClient = texts[0]?.getScreenCTM();
  if (!toClient) return undefined;
  const lines = texts.flatMap<SVGTextContentElement>((text) =>
    text.firstElementChild ? [...text.querySelectorAll("tspan")] : [text],
  );
  // An empty line has no box.
  const measured = lines.flatMap((line, index) => {
    const box = line.getBBox();
    return box.width > 0 ? [{ index, width: box.width, y: rectCentre(box).y }] : [];
  });
  const first = measured[0] ?? { index: 0, y: coordinate(texts[0].y) };
  const last = measured.at(-1) ?? first;
  const lineHeight =
    last.index > first.index ? (last.y - first.y) / (last.index - first.index) : lineHeightPx(look.fontSize);
  const top = first.y - (first.index + 0.5) * lineHeight;
  return {
    origin: new DOMPoint(coordinate(texts[0].x), top).matrixTransform(toClient),
    angle: Math.atan2(toClient.b, toClient.a),
    scale: Math.hypot(toClient.a, toClient.b),
    width: Math.max(0, ...measured.map(({ width }) => width)),
    lineHeight,
    lineCount: lines.length,
  };
}

/** In chart coordinates. */
export const boxOfPart = ({ chart }: Stage, id: GraphicId) => unionRect(chart.localRectsForId(id));

/** The place of a text that isn't drawn yet: one line through the middle of a box in chart coordinates. */
export function placeInBox({ chart }: Stage, box: Rect | undefined, look: TextLook): TextPlace | undefined {
  const toClient = chart.view.svg.getScreenCTM();
  if (!box || !toClient) return undefined;
  const lineHeight = lineHeightPx(look.fontSize);
  const origin = new DOMPoint(box.x + alignShare(look.align) * box.width, rectCentre(box).y - lineHeight / 2);
  return {
    origin: origin.matrixTransform(toClient),
    angle: Math.atan2(toClient.b, toClient.a),
    scale: Math.hypot(toClient.a, toClient.b),
    width: box.width,
    lineHeight,
    lineCount: 1,
  };
}

/** Returns a function that puts the class on these elements and takes it off those of the call before. */
export function createHider(className: string): (elements: readonly Element[]) => void {
  let hidden: readonly Element[] = [];
  return (elements) => {
    for (const element of hidden) element.classList.remove(className);
    hidden = elements;
    for (const element of hidden) element.classList.add(className);
  };
}

const coordinate = ({ baseVal }: SVGAnimatedLengthList) => (baseVal.length > 0 ? baseVal[0].value : 0);
