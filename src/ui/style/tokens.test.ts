/*
 * Parses the finished sheet text back into a map of names and values, then checks uniqueness,
 * references, sample values and the spring curve against it.
 */
import { expect, test } from "vitest";
import { TOKENS_CSS } from "./tokens";

/**
 * The pattern needs one declaration per line, unindented, with one space after the colon.
 */
const tokens = new Map(
  [...TOKENS_CSS.matchAll(/^--pv-([\w-]+): (.+);$/gm)].map(([, name, value]) => [name, value]),
);

test("the sheet holds each of its 482 tokens once, and every reference has a target", () => {
  // A repeated name collapses into one map entry, so the number of declaration lines would then
  // exceed the map's size.
  expect(TOKENS_CSS.match(/^--pv-/gm)).toHaveLength(tokens.size);
  const references = [...TOKENS_CSS.matchAll(/var\(--pv-([\w-]+)\)/g)].map(([, name]) => name);
  expect(references.filter((name) => !tokens.has(name))).toEqual([]);
});

test.each([
  ["slate-900-a6", "oklch(20.8% 0 0 / 0.06)"],
  ["blue-600-a4", "rgb(37 99 235 / 0.04)"],
  ["c-787878-a18", "rgb(120 120 120 / 0.18)"],
  ["radius-6", "8px"],
  ["font-size-14_5", "14.5px"],
  ["font-size-0_8125rem", "0.8125rem"],
  ["shadow-sm-2", "0 2px 8px"],
  ["shadow-xl-17", "-18px 0 48px -24px oklch(0% 0 0 / 0.168)"],
  ["shadow-ring-28", "inset 0 0 0 1px rgb(15 23 42 / 0.18)"],
])("--pv-%s is %s", (name, value) => {
  expect(tokens.get(name)).toBe(value);
});

test("the spring starts fast and ends exactly at 1", () => {
  const points = tokens.get("ease-spring")!.slice("linear(".length, -1).split(", ").map(Number);
  // Index 18 is half time: 1 - 5 * exp(-4) rounds to 0.9084.
  expect([0, 1, 2, 3, 9, 18, 27, 35, 36].map((index) => points[index])).toEqual([
    0, 0.0213, 0.0739, 0.1443, 0.594, 0.9084, 0.9826, 0.9963, 1,
  ]);
  expect(points).toHaveLength(37);
});
