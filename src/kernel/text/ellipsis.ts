import { charWidthEm, estimateTextWidth, splitCharacters, wrapText } from "./textMeasure";

const ELLIPSIS = "…";
const TOLERANCE_PX = 1e-6;

/** The text, or as much of it as fits before "…"; never less than one character. */
export function ellipsize(text: string, widthPx: number, fontSize: number): string {
  if (estimateTextWidth(text, fontSize) <= widthPx + TOLERANCE_PX) return text;
  const characters = splitCharacters(text);
  let kept = 0;
  let widthEm = charWidthEm(ELLIPSIS);
  for (const character of characters.slice(0, -1)) {
    for (const part of character) widthEm += charWidthEm(part);
    if (kept > 0 && widthEm * fontSize > widthPx) break;
    kept += 1;
  }
  return characters.slice(0, Math.max(1, kept)).join("").trimEnd() + ELLIPSIS;
}

/** The first lines of a wrapped text. If more would follow, the last one ends with an ellipsis. */
export function wrapWithEllipsis(
  text: string,
  widthPx: number,
  fontSize: number,
  maxLines = 2,
  splitLongWords = false,
): string[] {
  const lines = wrapText(text, widthPx, fontSize, splitLongWords);
  const shown = lines.slice(0, maxLines).map((line) => ellipsize(line, widthPx, fontSize));
  const last = shown.at(-1);
  if (lines.length > maxLines && last && !last.endsWith(ELLIPSIS)) {
    shown[maxLines - 1] = ellipsize(last + ELLIPSIS, widthPx, fontSize);
  }
  return shown;
}

/** Whether a column of this width shows anything of a text. */
export function fitsEllipsis(widthPx: number, fontSize: number): boolean {
  return widthPx >= estimateTextWidth(ELLIPSIS, fontSize);
}
