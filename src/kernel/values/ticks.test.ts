import { expect, test } from "vitest";
import { categoriesArePeriods, categoriesAreYears, numericCategories } from "./categories";
import {
  niceStep,
  niceTicks,
  pixelNiceStep,
  snapDomainToStep,
  stepMultiples,
  tickCountForLength,
} from "./ticks";

test("steps are round, and whole where the data is", () => {
  expect([niceStep(3.7), niceStep(3.7, true), niceStep(2.6, true), niceStep(0.3, true)]).toEqual([
    2.5, 5, 2, 1,
  ]);
  expect([niceStep(25), niceStep(25, true), niceStep(0.03, true, 100)]).toEqual([25, 25, 0.02]);
  expect([pixelNiceStep(100, 200, 30), pixelNiceStep(1, 200, 30), pixelNiceStep(1, 200, 30, true)]).toEqual([
    20, 0.2, 1,
  ]);
});

test("ticks are the clean multiples inside a range", () => {
  expect(niceTicks(0, 1, 5)).toEqual([0, 0.2, 0.4, 0.6, 0.8, 1]);
  expect(niceTicks(-3, 7, 4)).toEqual([-2.5, 0, 2.5, 5]);
  expect(stepMultiples(0.1, 0.5, 0.1)).toEqual([0.1, 0.2, 0.3, 0.4, 0.5]);
  expect(snapDomainToStep(-3, 12, 5)).toEqual([-5, 15]);
  expect([60, 300, 1000].map((length) => tickCountForLength(length))).toEqual([3, 7, 8]);
});

test("no step, however small, and no axis without room keeps the page busy", () => {
  expect(stepMultiples(0, 1e9, 1e-6)).toBeUndefined();
  expect(stepMultiples(0, 10, 0)).toBeUndefined();
  expect(niceTicks(4, 4)).toEqual([4]);
  expect(pixelNiceStep(5, 0, 18)).toBe(5);
});

test.each([
  [["2023", "2024", "2025E"], true, true],
  [["FY23", "Q1 24", ""], true, false],
  [["January", "Feb", "Other"], true, false],
  [["North", "South"], false, false],
  [["", " "], false, false],
])("%j: periods %s, years %s", (categories, arePeriods, areYears) => {
  expect([categoriesArePeriods(categories), categoriesAreYears(categories)]).toEqual([arePeriods, areYears]);
});

test("categories are numbers only together", () => {
  expect([numericCategories(["1", " 2.5 "]), numericCategories(["1", "", "3"])]).toEqual([
    [1, 2.5],
    undefined,
  ]);
});
