// The look that most characters of a text box share. Only differences from it are marked in the text.
import { clampValue } from "../geometry/shapePath";
import type { Paragraph, TextRun } from "./paragraphs";
import { type TextContext, weightedMode } from "./textChains";

/** Two sizes that differ by less are the same. */
const SIZE_STEP = 0.4;

/** The look that the characters of a box share. */
export interface BoxLook {
  fontSize: number;
  color: string;
  fontFamily?: string;
  isBold: boolean;
  isItalic: boolean;
  isUpperCase: boolean;
}

export function boxLook(paragraphs: readonly Paragraph[], isList: boolean, context: TextContext): BoxLook {
  const runs = paragraphs.flatMap(textRuns);
  const most = <T>(read: (run: TextRun) => T, among = runs) =>
    weightedMode(among.map((run) => [read(run), run.text.length] as const));
  // The deeper levels of a list have sizes and colours of their own.
  const firstLevel = Math.min(...paragraphs.filter(({ isVisible }) => isVisible).map(({ level }) => level));
  const sized = isList ? paragraphs.filter(({ level }) => level === firstLevel).flatMap(textRuns) : runs;
  const colorOf = ({ color }: TextRun) => color ?? usualTextColor(context);
  const isOneColor = new Set(sized.map(colorOf)).size === 1;
  const all = (is: (run: TextRun) => boolean) => runs.length > 0 && runs.every(is);
  const named = runs.filter(({ font }) => font);
  return {
    fontSize: stageSize(most(({ size }) => size, sized) ?? 18, context),
    color: most(colorOf, isOneColor ? sized : runs) ?? usualTextColor(context),
    fontFamily: weightedMode(named.map(({ font, text }) => [font, text.length])),
    isBold: all(({ bold }) => bold),
    isItalic: all(({ italic }) => italic),
    isUpperCase: all(({ caps }) => caps),
  };
}

function textRuns({ runs }: Paragraph): TextRun[] {
  return runs.filter(({ isBreak }) => !isBreak);
}

export function usualTextColor({ palette }: TextContext): string {
  return (palette.scheme.get(palette.clrMap.get("tx1") ?? "dk1") ?? "#000000").toLowerCase();
}

/** Stage points, in halves. */
export function stageSize(size: number, { stage }: TextContext): number {
  return clampValue(4, Math.round(size * stage.pointFactor * 2) / 2, 200);
}

export function sizesDiffer(a: number, b: number): boolean {
  return Math.abs(a - b) > SIZE_STEP;
}
