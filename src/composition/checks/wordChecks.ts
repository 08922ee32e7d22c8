// Rules about where the words stand inside their box.

import { hasWords, isFixable, textStyleOf, type WordedElement } from "../../deck/components/elementWords";
import { frameArea } from "../../deck/components/geometry";
import { textCapacity } from "../../deck/components/textFit";
import type { Frame, Slide, SlideElement } from "../../deck/model/schemas";
import { frameText, overlapsByMoreThan } from "./layoutBoxes";
import { type LayoutFinding, restyleOp } from "./layoutFindings";

/**
 * Tolerance for edges that nearly meet, in the units of the slide's frames.
 */
const SLACK = 2;
/**
 * Space left between an icon and the words that move aside for it.
 */
const ICON_GAP = 4;
/** In characters. Shorter lines get rivers of white when they are justified. */
const NARROWEST_JUSTIFIED_LINE = 70;
/**
 * In the order left, top, right, bottom.
 */
const NO_INSET = [0, 0, 0, 0] as const;

/** An estimate of the frame that the words take. Known only for words that are set to the top. */
export function textBlockFrame(element: SlideElement): Frame | undefined {
  const style = textStyleOf(element);
  if (!style || !hasWords(element) || (style.valign ?? "top") !== "top") return undefined;
  const { lines, chars } = textCapacity(element);
  // At least 1, because the lengths below are divided by it.
  const perLine = Math.max(1, chars / lines);
  // Markup takes no room: "{red:Sales} up" counts as the 8 characters of "Sales up".
  const lengths = element.text
    .replace(/\*\*|\{#?\w+:|\}/g, "")
    .split("\n")
    .map(({ length }) => length);
  // An empty paragraph still takes a line. At 40 characters per line, paragraphs of 90, 0 and 10
  // take 3 + 1 + 1 = 5 lines.
  const wrappedLines = lengths.reduce((sum, length) => sum + Math.max(1, Math.ceil(length / perLine)), 0);
  const [left, top, right] = style.inset ?? NO_INSET;
  // Left-aligned words reach as far as their longest paragraph: 20 characters at 40 per line cover
  // half the width. With another alignment they may start anywhere, so the full width counts.
  const widthShare = isLeftAligned(element) ? Math.min(1, Math.max(...lengths) / perLine) : 1;
  return {
    x: element.x + left,
    y: element.y + top,
    w: (element.w - left - right) * widthShare,
    h: (element.h - top) * Math.min(1, wrappedLines / lines),
  };
}

/**
 * An icon at the start of the words takes precedence, as an indent solves it mechanically. The
 * search for icons elsewhere on the words runs only if there is none.
 */
export function checkIconsOnWords(slide: Slide): LayoutFinding[] {
  const icons = slide.elements.filter(({ kind }) => kind === "icon" || kind === "image");
  return fixableWords(slide)
    .filter(isLeftAligned)
    .flatMap((element) => iconAtStart(slide, element, icons) ?? iconsOnWords(slide, element, icons));
}

export function checkJustifiedText(slide: Slide): LayoutFinding[] {
  return fixableWords(slide)
    .filter((element) => textStyleOf(element)?.align === "justify")
    .flatMap((element): LayoutFinding[] => {
      const { lines, chars } = textCapacity(element);
      const perLine = chars / lines;
      const paragraphs = element.text.replaceAll("**", "").split("\n");
      // Justification stretches the lines that wrap, not the last one of a paragraph, so text with
      // one line per paragraph is left alone.
      const wraps = paragraphs.some((paragraph) => paragraph.trim().length > perLine);
      if (!wraps || perLine >= NARROWEST_JUSTIFIED_LINE) return [];
      const detail = `${element.kind} ${element.id} justifies wrapped lines of ~${Math.round(perLine)} characters`;
      return [
        { kind: "peers", ids: [element.id], detail, fix: [restyleOp(slide, element, { align: "left" })] },
      ];
    });
}

/** An icon at the left edge of a box is meant to lead its words: they move aside. */
function iconAtStart(
  slide: Slide,
  element: WordedElement,
  icons: readonly SlideElement[],
): LayoutFinding | undefined {
  const [left, top, right, bottom] = textStyleOf(element)?.inset ?? NO_INSET;
  const start = element.x + left;
  // The icon must lie within the height of the box, begin near its left edge, reach past the start
  // of the words and end before the middle of the box.
  const icon = icons.find(
    ({ layer, x, y, w, h }) =>
      layer !== "master" &&
      y >= element.y - SLACK &&
      y + h <= element.y + element.h + SLACK &&
      x >= element.x - SLACK &&
      x < start + ICON_GAP &&
      x + w > start &&
      x + w < element.x + element.w / 2,
  );
  if (!icon) return undefined;
  // The inset counts from the edge of the box. For a box at x=100 and an icon from 104 to 128, it
  // becomes 128 + 4 - 100 = 32, so the words start at 132.
  const indent = Math.ceil(icon.x + icon.w + ICON_GAP - element.x);
  return {
    kind: "overlap",
    ids: [element.id, icon.id],
    detail: `${element.kind} ${element.id} words start at x=${Math.round(start)} under ${placed(icon)}`,
    fix: [restyleOp(slide, element, { inset: [indent, top, right, bottom] })],
  };
}

/**
 * Needs an estimate of where the words are, so words not set to the top are passed over. Pictures
 * with a quarter of the box's area or more are no icons here.
 */
function iconsOnWords(slide: Slide, element: WordedElement, icons: readonly SlideElement[]): LayoutFinding[] {
  const words = textBlockFrame(element);
  if (!words) return [];
  return icons
    .filter(
      (icon) =>
        frameArea(icon) < frameArea(element) / 4 &&
        icon.x >= element.x - SLACK &&
        icon.x + icon.w <= element.x + element.w + SLACK &&
        overlapsByMoreThan(icon, words, SLACK),
    )
    .map((icon) => ({
      kind: "overlap",
      ids: [element.id, icon.id],
      detail: `${placed(icon)} lies on the words of ${element.kind} ${element.id}: move it clear of them or remove it`,
      // Agents are told not to change the master layer, so the check removes it.
      ...(icon.layer === "master" && {
        fix: [{ op: "removeElement", slideId: slide.id, elementId: icon.id }],
      }),
    }));
}

function fixableWords({ elements }: Slide): WordedElement[] {
  return elements.filter(isFixable).filter(hasWords);
}

/**
 * Text without an alignment counts as left-aligned.
 */
function isLeftAligned(element: SlideElement): boolean {
  return (textStyleOf(element)?.align ?? "left") === "left";
}

function placed(icon: SlideElement): string {
  return `${icon.kind} ${icon.id} ${frameText(icon)}`;
}
