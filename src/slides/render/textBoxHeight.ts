// Text boxes stay as high as their texts need, as long as these aren't drawn smaller to fit the box.
import type { WordedElement } from "../../deck/components/elementWords";
import { type Frame, SLIDE_HEIGHT, type TextElement, type Theme } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { measureText } from "./measureText";
import { renderShapeLabel, renderTextElement } from "./textBody";

type VerticalFrame = Pick<Frame, "y" | "h">;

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
 * Place and height of a text box after its text was edited. Only additional lines make it higher, also where the text
 * was too high for it before, and only as far as the slide's edge.
 */
export function frameWithText(before: TextElement, after: TextElement, theme: Theme): VerticalFrame {
  const { h, y } = before;
  if (!growsWithText(after)) return { y, h };
  const growth = textHeight(after, theme) - Math.max(h, textHeight(before, theme));
  return growth < 1 ? { y, h } : grownFrame(after, roundTo(h + growth, 1));
}

/** For a change that gives a text box another look: one that its text filled is filled again. */
export function refittedFrame(before: TextElement, after: TextElement, theme: Theme): VerticalFrame {
  const { y, h } = after;
  if (!growsWithText(after)) return { y, h };
  const needed = textHeight(before, theme);
  const needs = textHeight(after, theme);
  if (needed === needs) return { y, h };
  const wasFilled = Math.abs(needed - before.h) < 1;
  if (needs <= h) return { y, h: wasFilled ? needs : h };
  return grownFrame(after, needs);
}

/** Lines that hang in the middle or at the bottom of their box stay there, as in PowerPoint: it grows upwards, too. */
function grownFrame({ y, h, style }: TextElement, needed: number): VerticalFrame {
  const above = { top: 0, middle: 0.5, bottom: 1 }[style.valign ?? "top"] * (needed - h);
  const top = Math.min(y, Math.max(0, roundTo(y - above, 1)));
  return { y: top, h: Math.max(h, Math.min(needed, SLIDE_HEIGHT - top)) };
}
