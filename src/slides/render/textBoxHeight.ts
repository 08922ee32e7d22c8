// Text boxes stay as high as their texts need, as long as these aren't drawn smaller to fit the box.
import type { WordedElement } from "../../deck/components/elementWords";
import { SLIDE_HEIGHT, type TextElement, type Theme } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { measureText } from "./measureText";
import { renderShapeLabel, renderTextElement } from "./textBody";

/** Whether the box follows its text. */
export function growsWithText({ style }: TextElement): boolean {
  return style.autofit !== "shrink" && !style.vertical;
}

/** From 0.5 to 1: how much smaller than its font size a text is drawn, to fit its box. */
export function drawnTextScale(element: WordedElement, theme: Theme): number {
  const node = element.kind === "text" ? renderTextElement(element, theme) : renderShapeLabel(element, theme);
  return Number(/scale\(([\d.]+)\)/.exec(node.style.transform)?.[1] ?? 1);
}

/** In whole points. */
export function textHeight(element: TextElement, theme: Theme): number {
  return measureText(renderTextElement(element, theme), (heightAt) => Math.ceil(heightAt(element.w)));
}

/**
 * The height of a text box after its text was edited. Only additional lines make it higher, also where the text was
 * too high for it before, and only down to the slide's edge.
 */
export function heightWithText(before: TextElement, after: TextElement, theme: Theme): number {
  const { h, y } = before;
  if (!growsWithText(after)) return h;
  const growth = textHeight(after, theme) - Math.max(h, textHeight(before, theme));
  return growth < 1 ? h : Math.max(h, Math.min(roundTo(h + growth, 1), SLIDE_HEIGHT - y));
}

/** The height of a text box that a change gives another look: one that its text filled is filled again. */
export function refittedHeight(before: TextElement, after: TextElement, theme: Theme): number {
  if (!growsWithText(after)) return after.h;
  const needed = textHeight(before, theme);
  const needs = textHeight(after, theme);
  if (needed === needs) return after.h;
  const wasFilled = Math.abs(needed - before.h) < 1;
  if (needs <= after.h) return wasFilled ? needs : after.h;
  return Math.max(after.h, Math.min(needs, SLIDE_HEIGHT - after.y));
}
