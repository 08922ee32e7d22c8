// A label's content as the caret sees it: a list of units, each a character or a whole token.

import { clamp } from "../../base/clamp";
import { samePlain } from "../../base/plainCopy";
import type { LabelPart } from "../../kernel/model/chartModel";
import { flattenLabelParts, joinTextParts } from "../../kernel/values/labelTemplates";

export type Unit = string | LabelPart;

/** Content and caret; position i lies before unit i. */
export interface EditedUnits {
  units: Unit[];
  caret: number;
}

/** Caret positions, the smaller first. */
export interface UnitRange {
  start: number;
  end: number;
}

export const sameTemplate = (a: readonly LabelPart[], b: readonly LabelPart[]) =>
  samePlain(joinTextParts(flattenLabelParts(a)), joinTextParts(flattenLabelParts(b)));

export function replaceUnits(
  units: readonly Unit[],
  start: number,
  end: number,
  inserted: readonly Unit[] = [],
): EditedUnits {
  return { units: units.toSpliced(start, end - start, ...inserted), caret: start + inserted.length };
}

/** If there are spaces on both sides of the token, one of them is removed too. */
export function removeToken(units: readonly Unit[], position: number): EditedUnits {
  const isSpaced = units[position - 1] === " " && units[position + 1] === " ";
  return replaceUnits(units, position, position + (isSpaced ? 2 : 1));
}

type CaretKey = Pick<KeyboardEvent, "key" | "shiftKey" | "metaKey" | "ctrlKey" | "altKey">;

/** The caret's place after an arrow key, Home or End; undefined for keys that are left to the browser. */
export function caretAfterKey(
  { key, shiftKey, metaKey, ctrlKey, altKey }: CaretKey,
  units: readonly Unit[],
  { start, end }: UnitRange,
): number | undefined {
  const isArrow = key === "ArrowLeft" || key === "ArrowRight";
  const isBack = key === "ArrowLeft" || key === "Home";
  if (isArrow && !shiftKey && !metaKey && !ctrlKey && !altKey) {
    if (start < end) return isBack ? start : end;
    return clamp(start + (isBack ? -1 : 1), 0, units.length);
  }
  const isToBoundary = isArrow
    ? metaKey && !shiftKey
    : (key === "Home" || key === "End") && !metaKey && !ctrlKey;
  if (!isToBoundary) return undefined;
  return isBack ? lineBoundary(units, start, -1) : lineBoundary(units, end, 1);
}

/** The start (-1) or the end (1) of the line that holds the position. */
function lineBoundary(units: readonly Unit[], position: number, direction: -1 | 1): number {
  if (direction < 0) return units.slice(0, position).lastIndexOf("\n") + 1;
  const end = units.indexOf("\n", position);
  return end < 0 ? units.length : end;
}

const NARROW_TOKEN_PX = 12;
const TOKEN_EDGE_PX = 3;

/** Whether a click at this distance from a token's start selects the token, or puts the caret before or after it. */
export function tokenClickZone(xPx: number, widthPx: number): "before" | "select" | "after" {
  if (widthPx <= NARROW_TOKEN_PX) return "select";
  if (xPx <= TOKEN_EDGE_PX) return "before";
  return xPx >= widthPx - TOKEN_EDGE_PX ? "after" : "select";
}
