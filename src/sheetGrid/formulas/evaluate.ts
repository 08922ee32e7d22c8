// A recursive-descent parser that computes while it reads, so the first failure from the left is the result.
import { FormulaError, type FormulaToken, type SheetError, tokenize } from "./parse";
import { type CellRange, type CellRef, parseA1, parseRange } from "./references";

/** The number in a cell, or nothing for one that counts as empty. Throws a `FormulaError` to pass an error on. */
export type CellResolver = (row: number, col: number) => number | undefined;

/** The cells of a range, row by row. It may leave out empty ones. */
export type RangeWalker = (range: CellRange) => Iterable<CellRef>;

export type FormulaResult = { ok: true; value: number } | { ok: false; error: SheetError };

interface ParseState {
  readonly tokens: readonly FormulaToken[];
  pos: number;
  readonly resolve: CellResolver;
  readonly walk: RangeWalker;
}

const FUNCTIONS = new Map<string, (a: number, b: number) => number>([
  ["SUM", (a, b) => a + b],
  ["MAX", (a, b) => Math.max(a, b)],
  ["MIN", (a, b) => Math.min(a, b)],
]);

/** `raw` is the whole text of the cell, with its leading "=" or "+". Never throws. */
export function evaluate(raw: string, resolve: CellResolver, walk: RangeWalker = everyCell): FormulaResult {
  try {
    const state: ParseState = { tokens: tokenize(raw.slice(1)), pos: 0, resolve, walk };
    const value = parseExpr(state);
    return peek(state) || !Number.isFinite(value) ? { ok: false, error: "#ERROR!" } : { ok: true, value };
  } catch (error) {
    return { ok: false, error: error instanceof FormulaError ? error.code : "#ERROR!" };
  }
}

export function* everyCell({ r1, c1, r2, c2 }: CellRange): Iterable<CellRef> {
  for (let row = r1; row <= r2; row++) {
    for (let col = c1; col <= c2; col++) yield { row, col };
  }
}

function parseExpr(state: ParseState): number {
  let value = parseTerm(state);
  for (;;) {
    if (accept(state, "PLUS")) value += parseTerm(state);
    else if (accept(state, "MINUS")) value -= parseTerm(state);
    else return value;
  }
}

function parseTerm(state: ParseState): number {
  let value = parseFactor(state);
  for (;;) {
    if (accept(state, "STAR")) {
      value *= parseFactor(state);
    } else if (accept(state, "SLASH")) {
      const divisor = parseFactor(state);
      if (divisor === 0) throw new FormulaError("#DIV/0!");
      value /= divisor;
    } else {
      return value;
    }
  }
}

function parseFactor(state: ParseState): number {
  const { type, value } = advance(state);
  if (type === "MINUS") return -parseFactor(state);
  if (type === "NUM") return Number(value);
  if (type === "LPAREN") return closed(state, parseExpr(state));
  if (type !== "IDENT") throw new FormulaError("#ERROR!");
  if (accept(state, "LPAREN")) {
    const combine = FUNCTIONS.get(value.toUpperCase());
    if (!combine) throw new FormulaError("#ERROR!");
    const values = closed(state, parseArgs(state));
    return values.length > 0 ? values.reduce(combine) : 0;
  }
  const ref = parseA1(value);
  if (!ref) throw new FormulaError("#REF!");
  return state.resolve(ref.row, ref.col) ?? 0;
}

function parseArgs(state: ParseState): number[] {
  const lists = [parseArg(state)];
  while (accept(state, "COMMA")) lists.push(parseArg(state));
  return lists.flat();
}

/** A range or a lone reference skips empty cells; in an expression they count as 0. */
function parseArg(state: ParseState): number[] {
  const [first, second, third] = [peek(state), peek(state, 1), peek(state, 2)];
  if (first?.type !== "IDENT") return [parseExpr(state)];
  if (second?.type === "COLON" && third?.type === "IDENT") {
    const range = parseRange(`${first.value}:${third.value}`);
    if (!range) throw new FormulaError("#REF!");
    state.pos += 3;
    return numbersIn(state, state.walk(range));
  }
  const standsAlone = !second || second.type === "COMMA" || second.type === "RPAREN";
  const ref = standsAlone && parseA1(first.value);
  if (!ref) return [parseExpr(state)];
  state.pos += 1;
  return numbersIn(state, [ref]);
}

function numbersIn({ resolve }: ParseState, cells: Iterable<CellRef>): number[] {
  const numbers: number[] = [];
  for (const { row, col } of cells) {
    const value = resolve(row, col);
    if (value !== undefined) numbers.push(value);
  }
  return numbers;
}

function closed<T>(state: ParseState, inner: T): T {
  if (!accept(state, "RPAREN")) throw new FormulaError("#ERROR!");
  return inner;
}

function accept(state: ParseState, type: FormulaToken["type"]): boolean {
  const matches = peek(state)?.type === type;
  if (matches) state.pos++;
  return matches;
}

function advance(state: ParseState): FormulaToken {
  const token = peek(state);
  if (!token) throw new FormulaError("#ERROR!");
  state.pos++;
  return token;
}

const peek = ({ tokens, pos }: ParseState, ahead = 0): FormulaToken | undefined => tokens[pos + ahead];
