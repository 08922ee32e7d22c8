import { expect, test } from "vitest";
import { type Counted, countsUp, writtenBullets } from "./numbering";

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

test.each<[string, number, string]>([
  ["romanUcPeriod", 1994, "MCMXCIV."],
  ["romanLcParenBoth", 4, "(iv)"],
  ["alphaUcPeriod", 27, "AA."],
  ["arabicPlain", 5, "5"],
])("%s counts %i as %s", (type, start, label) => {
  expect(writtenBullets([item(type, 0, start)])).toEqual([label]);
});

test("a list counts by itself only what begins at 1 and has no gaps", () => {
  const isSimple = (...list: Counted[]) => countsUp(writtenBullets(list), list);
  expect(isSimple(item("arabicPeriod"), { ...plain, isVisible: false }, item("arabicPeriod"))).toBe(true);
  expect(isSimple(item("arabicPeriod"), plain, item("arabicPeriod"))).toBe(false);
  expect(isSimple(item("arabicPeriod", 0, 5))).toBe(false);
});
