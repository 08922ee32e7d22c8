import type { Extent } from "../../src/base/rect";
import { GRAPHIC_ID_ATTRIBUTE } from "../../src/chart/graphicId";

/** One line of text as it is drawn, in px of the screen. */
export interface DrawnLine extends Extent {
  text: string;
}

export interface DrawnText {
  element: SVGTextElement;
  /** Id of the part that it belongs to, such as "label:segments:S1:0". */
  id: string;
  /** All lines, without the hyphens at which words were split. */
  text: string;
  lines: DrawnLine[];
  fontSize: number;
}

/** Letters fill only part of their line. */
const AIR_EM = 0.22;

export function drawnTexts(svg: SVGSVGElement): DrawnText[] {
  return [...svg.querySelectorAll("text")].flatMap((element): DrawnText[] => {
    const text = element.textContent?.trim() ?? "";
    if (text === "" || isHidden(element)) return [];
    const spans = [...element.querySelectorAll("tspan")].filter((span) => span.textContent?.trim());
    const fontSize = Number.parseFloat(getComputedStyle(element).fontSize);
    const isTurned = /rotate\((?!0\b)/.test(element.getAttribute("transform") ?? "");
    const lines = (spans.length > 0 ? spans : [element]).map((line) =>
      inkOf(line, AIR_EM * fontSize, isTurned),
    );
    const id = element.closest(`[${GRAPHIC_ID_ATTRIBUTE}]`)?.getAttribute(GRAPHIC_ID_ATTRIBUTE) ?? "";
    return [{ element, id, text: joinedLines(lines), lines, fontSize }];
  });
}

export const isHidden = (element: Element) =>
  element.closest('[display="none"], [visibility="hidden"], .pv-editor-only') !== null;

function inkOf(line: SVGTextContentElement, airPx: number, isTurned: boolean): DrawnLine {
  const { left, right, top, bottom } = line.getBoundingClientRect();
  const [across, down] = isTurned ? [airPx, 0] : [0, airPx];
  return {
    text: line.textContent ?? "",
    minX: left + across,
    maxX: right - across,
    minY: top + down,
    maxY: bottom - down,
  };
}

const joinedLines = (lines: readonly DrawnLine[]) =>
  lines.reduce((joined, { text }) => joined.replace(/-$/, "") + (joined ? " " : "") + text, "");
