import { expect, test } from "vitest";
import { evaluate } from "./evaluate";
import { FormulaError, isFormula } from "./parse";
import { colName, isPointPosition, parseA1, refAtCaret, shiftRefs, toA1 } from "./references";

const CELLS: Record<string, number> = { A1: 2, A2: 3, B1: 10 };

function resolve(row: number, col: number) {
  if (toA1(row, col) === "C1") throw new FormulaError("#CYCLE!");
  return CELLS[toA1(row, col)];
}

test.each<[string, number | string]>([
  ["=1+2*3-4/8", 6.5],
  ["=8/4/2-1-1", -1],
  ["=2*-3", -6],
  ["=--5", 5],
  ["+(a1+A2)*B1", 50],
  ["=sum(A2:A1, 5, B1*2)", 30],
  ["=MIN(A1:A9)", 2],
  ["=MIN(Z1:Z3)", 0],
  ["=MAX(Z1, -5)", -5],
  ["=MAX(Z1+0, -5)", 0],
  ["=5/Z9", "#DIV/0!"],
  ["=1/0+)", "#DIV/0!"],
  ["=1/0+$A$1", "#ERROR!"],
  ["=A0+1/0", "#REF!"],
  ["=SUM(A1:B0)", "#REF!"],
  ["=C1/0", "#CYCLE!"],
  ...[
    "=",
    "=+5",
    "=.5",
    "=2A1",
    "=SUM()",
    "=SUM(A1:A3",
    "=SUM(A1:)",
    "=SUM(A1:A2+1)",
    "=A1:B2",
    "=FOO(1)",
  ].map((raw): [string, string] => [raw, "#ERROR!"]),
])("%s gives %s", (raw, expected) => {
  const result = evaluate(raw, resolve);
  expect(result.ok ? result.value : result.error).toBe(expected);
});

test("an overflow of the number or of the nesting is an error, not a crash", () => {
  for (const raw of [`=${"9".repeat(400)}`, `=${"(".repeat(100_000)}1`]) {
    expect(evaluate(raw, resolve)).toEqual({ ok: false, error: "#ERROR!" });
  }
});

test("a plus starts a formula, but neither a figure nor a name", () => {
  const formulas = ["+A1", "+", "+-5", "+SUM(A1:A2)", "+5+3", "=foo", "= A1", "= sum(A1:A2)"];
  const others = [
    "+5",
    "+ 12.5",
    "+5%",
    "+1,200",
    "+€5",
    "+1.2M",
    " =1",
    "+ Price",
    "+Price",
    "= EBIT 25",
    "+/– %",
    "++",
  ];
  expect([...formulas, ...others].filter(isFormula)).toEqual(formulas);
});

test("column names count in base 26 without a zero", () => {
  const indexes = [0, 25, 26, 701, 702, 16_383];
  expect(indexes.map(colName)).toEqual(["A", "Z", "AA", "ZZ", "AAA", "XFD"]);
  expect(indexes.map((col) => parseA1(toA1(0, col))?.col)).toEqual(indexes);
});

test.each([
  ["=SUM(a1:B2)+A0", 1, 1, "=SUM(B2:C3)+A0"],
  ["=A1+B2", -1, 0, "=#REF!+B1"],
  ["Q1", 1, 1, "Q1"],
])("%s moved by %i, %i is %s", (raw, dr, dc, moved) => expect(shiftRefs(raw, dr, dc)).toBe(moved));

test("pointing starts after an operator and replaces the reference before the caret", () => {
  const texts = ["=", "=SUM(", "=A1+ ", "=A1", "=5", "=SUM(A1)", "= A1"];
  expect(texts.filter((text) => isPointPosition(text, text.length))).toEqual(texts.slice(0, 4));
  expect(refAtCaret("=SUM(A1:B2)", 10)).toEqual({ start: 5, end: 10 });
});
