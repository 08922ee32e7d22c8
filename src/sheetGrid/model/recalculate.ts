import { isFigure } from "../figureText";
import { evaluate, type FormulaResult, type RangeWalker } from "../formulas/evaluate";
import { FormulaError, isFormula } from "../formulas/parse";
import { typedNumber } from "../typedCells";
import type { CellStore, SheetCell } from "./cellStore";

/**
 * Writes `computed` on every formula cell. Precedents have a stack of their own in place of the call stack, which a
 * running total over some thousand rows would overflow.
 */
export function recalculate(store: CellStore): void {
  const results = new Map<SheetCell, FormulaResult>();
  const inProgress = new Set<SheetCell>();
  const stack = store
    .all()
    .map(({ cell }) => cell)
    .filter(({ raw }) => isFormula(raw))
    .reverse();

  const walk: RangeWalker = ({ r1, c1, r2, c2 }) =>
    store.within({ r0: r1, c0: c1, r1: r2, c1: c2 }).map(({ r, c }) => ({ row: r, col: c }));

  const resolve = (row: number, col: number) => {
    const cell = store.get(row, col);
    if (!cell?.raw) return undefined;
    if (!isFormula(cell.raw)) return figureIn(cell.raw);
    const result = results.get(cell);
    if (result?.ok) return result.value;
    if (result) throw new FormulaError(result.error);
    if (inProgress.has(cell)) throw new FormulaError("#CYCLE!");
    // The formula that needs this cell is evaluated again after it. Until then it continues, to find its other
    // precedents.
    stack.push(cell);
    return Number.NaN;
  };

  for (let cell = stack.at(-1); cell; cell = stack.at(-1)) {
    if (results.has(cell)) {
      stack.pop();
      continue;
    }
    inProgress.add(cell);
    const depth = stack.length;
    const result = evaluate(cell.raw, resolve, walk);
    if (stack.length > depth) continue;
    inProgress.delete(cell);
    results.set(cell, result);
    cell.computed = result.ok ? String(result.value) : result.error;
  }
}

/** "1,200" and "12%" count as the numbers that the chart draws for them; names such as "FY22" count as empty. */
function figureIn(raw: string): number | undefined {
  const value = Number(raw);
  if (Number.isFinite(value)) return value;
  return isFigure(raw) ? typedNumber(raw) : undefined;
}
