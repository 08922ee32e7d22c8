// A row of steps, cards or figures that was drawn out to the height of a tall frame would fall apart, or be mostly
// empty. It stands in the middle of the frame, about as high as its words need, and these are as large as they can be.

import { samePlain } from "../../base/plainCopy";
import { roundToStep } from "../../base/roundToStep";
import type { Frame, SlideElement, TextElement } from "../model/schemas";
import { elementsOfKind } from "../model/slideReads";
import { textStyleOf, withTextStyle } from "./elementWords";
import { SLOT_NAMES } from "./kinds";
import type { Component } from "./model";

type Draw = (component: Component, frame: Frame) => SlideElement[];

/** A part that takes this share of a drawing's height is a box around the others. */
const HIGHEST_PART = 0.6;
/** Boxes fill a frame up to this many times the height that they need. */
const MOST_STRETCH = 1.5;
/** Words are measured by estimate: those that fit narrowly might be drawn smaller than their neighbours. */
const SPARE_ROOM = 1.15;
/** How much larger built-in drawings set their words where there is room. */
const GROWTHS = [1.5, 1.4, 1.3, 1.2, 1.1];
/** Of a column of text, in font sizes: some 13 characters. */
const NARROWEST_COLUMN = 6;

/** Whether a component is a row with texts of its own. */
export function isTextRow({ item }: Component): boolean {
  return item?.axis === "x" && item.elements.some(({ kind }) => kind === "text");
}

/** `bodySize` is the size of the deck's other texts. */
export function drawInTallFrame(
  component: Component,
  frame: Frame,
  bodySize: number,
  drawAny: Draw,
): SlideElement[] {
  const draw: Draw = (drawing, place) => withSmallerDetails(drawAny(drawing, place), drawing);
  // The company's own drawings have the sizes that it gave them.
  const growths = component.source?.count === 0 ? GROWTHS : [];
  const grown = growths.map((growth) => withLargerWords(component, growth, bodySize));
  const chosen = grown.find((larger) => hasRoom(larger, frame, draw)) ?? component;
  const whole = draw(chosen, frame);
  const sizes = fontSizes(whole);
  const inMiddle = (h: number) => draw(chosen, { ...frame, y: frame.y + (frame.h - h) / 2, h });
  for (let h = component.box.h; h < frame.h; h *= 1.1) {
    if (!samePlain(fontSizes(inMiddle(h)), sizes)) continue;
    const [usual, most] = hasBoxes(component)
      ? [(1 + MOST_STRETCH) / 2, MOST_STRETCH]
      : [SPARE_ROOM, SPARE_ROOM];
    return frame.h <= most * h ? whole : inMiddle(usual * h);
  }
  return whole;
}

function hasBoxes({ item, fixed, box }: Component): boolean {
  return [...fixed, ...(item?.elements ?? [])].some(
    ({ kind, h }) => kind !== "text" && h >= box.h * HIGHEST_PART,
  );
}

/** All words grow alike, until the running text, which comes last in an item, has the deck's size. */
function withLargerWords(component: Component, growth: number, bodySize: number): Component {
  const { item, fixed } = component;
  const runningSize = item?.elements.map(textStyleOf).at(-1)?.fontSize ?? bodySize;
  const factor = Math.min(growth, bodySize / runningSize);
  if (factor < GROWTHS[GROWTHS.length - 1]) return component;
  const enlarge = (element: SlideElement) => {
    const { fontSize } = textStyleOf(element) ?? {};
    return fontSize ? withTextStyle(element, { fontSize: roundToStep(fontSize * factor, 0.5) }) : element;
  };
  return {
    ...component,
    fixed: fixed.map(enlarge),
    ...(item && { item: { ...item, elements: item.elements.map(enlarge) } }),
  };
}

/** Whether the words need no smaller size in this frame and stand in readable columns. */
function hasRoom(component: Component, frame: Frame, draw: Draw): boolean {
  const drawn = draw(component, frame);
  const isReadable = ({ w, text, style: { fontSize = 0 } }: TextElement) => {
    const isOneLine = 0.6 * fontSize * text.length <= w;
    return isOneLine || w >= NARROWEST_COLUMN * fontSize;
  };
  return (
    elementsOfKind(drawn, "text").every(isReadable) &&
    samePlain(fontSizes(drawn), fontSizes(draw(component, { ...frame, h: 2 * frame.h })))
  );
}

/** Where the labels of steps had to be made smaller, the words below them follow. */
function withSmallerDetails(drawn: SlideElement[], component: Component): SlideElement[] {
  const labelSize = smallestReducedLabel(drawn, component);
  return drawn.map((element) =>
    element.kind === "text" && (element.style.fontSize ?? 0) > labelSize
      ? withTextStyle(element, { fontSize: labelSize })
      : element,
  );
}

/** Infinity where the words of all shapes have the size in which the component draws them. */
function smallestReducedLabel(drawn: readonly SlideElement[], { item, fixed, slots }: Component): number {
  const usual = new Map(
    [...fixed, ...(item?.elements ?? [])].map((element) => [
      slots.find(({ elementId }) => elementId === element.id)?.slot,
      textStyleOf(element)?.fontSize ?? 0,
    ]),
  );
  const reduced = elementsOfKind(drawn, "shape").flatMap(({ name = "", text, textStyle }) => {
    const size = text && textStyle?.fontSize;
    const slot = SLOT_NAMES.find((each) => name.endsWith(`.${each}`));
    return size && slot && size < (usual.get(slot) ?? 0) ? size : [];
  });
  return Math.min(...reduced);
}

function fontSizes(elements: readonly SlideElement[]): (number | undefined)[] {
  return elements.map((element) => textStyleOf(element)?.fontSize);
}
