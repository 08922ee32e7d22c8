import { expect, test } from "vitest";
import { type Counted, firstNumber, writtenBullets } from "./numbering";

const item = (type: string, level = 0, start = 1): Counted => ({
  level,
  isVisible: true,
  bullet: { kind: "auto", numbering: { type, start } },
});
const plain: Counted = { level: 0, isVisible: true };

test("each level counts on its own, and begins anew below the next item", () => {
  const arabic = "arabicPeriod";
  const letter = "alphaLcParenR";
  const list = [
    item(arabic),
    item(letter, 1),
    item(letter, 1),
    item(arabic),
    item(letter, 1),
    plain,
    item(arabic),
  ];
  expect(writtenBullets(list)).toEqual(["1.", "a)", "b)", "2.", "a)", undefined, "1."]);
});

test("a number that was set in the middle of a list counts on from there", () => {
  const [usual, set] = [item("arabicPeriod"), item("arabicPeriod", 0, 5)];
  expect(writtenBullets([usual, usual, set, set])).toEqual(["1.", "2.", "5.", "6."]);
});

test.each<[string, number, string]>([
  ["romanUcPeriod", 1994, "MCMXCIV."],
  ["romanLcParenBoth", 4, "(iv)"],
  ["alphaUcPeriod", 27, "AA."],
  ["arabicPlain", 5, "5"],
])("%s counts %i as %s", (type, start, label) => {
  expect(writtenBullets([item(type, 0, start)])).toEqual([label]);
});

const arabic = (level = 0, start = 1) => item("arabicPeriod", level, start);

test.each<[string, number | undefined, Counted[]]>([
  ["a blank line between", 1, [arabic(), { ...plain, isVisible: false }, arabic()]],
  ["deeper items and a heading", 1, [plain, arabic(), arabic(1), arabic(1), arabic(), arabic(1)]],
  ["a line between, after which the count goes on", 1, [arabic(), plain, arabic(0, 2), arabic(0, 2)]],
  ["a line between, after which it begins anew", undefined, [arabic(), plain, arabic()]],
  ["a later start", 5, [plain, arabic(0, 5), arabic(1), arabic(0, 5)]],
  ["letters", undefined, [item("alphaLcPeriod")]],
])("where a list of the deck begins to count the same: %s", (_, first, list) => {
  const labels = writtenBullets(list);
  const lines = list.map(({ level }, i) => ({ level, plain: !labels[i], number: labels[i] }));
  expect(firstNumber(lines)).toBe(first);
});
