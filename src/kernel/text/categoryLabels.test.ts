/*
 * Checks how category labels are thinned out, turned and wrapped as their slots get narrower. The
 * expected results depend on measured text widths, so a change to the measuring can shift them.
 */
import { expect, test } from "vitest";
import {
  categoryLabelRotation,
  fitLabelStride,
  labelStrideIndices,
  snapWrapWidth,
  wrapCategoryLabels,
} from "./categoryLabels";

test("Every stride-th label shows, without adding the last one", () => {
  expect(labelStrideIndices(10, 3)).toEqual([0, 3, 6, 9]);
  expect(labelStrideIndices(11, 3)).toEqual([0, 3, 6, 9]);
  expect(labelStrideIndices(0, 3)).toEqual([]);
});

test("Labels are thinned out until they fit", () => {
  const months = ["January", "February", "March", "April", "May", "June", "July", "August"];
  expect(fitLabelStride(months, 80, 12)).toBe(1);
  expect(fitLabelStride(months, 30, 12)).toBe(2);
  // A single label has nothing to collide with, so it shows even when too wide.
  expect(fitLabelStride(["Telecommunications"], 10, 12)).toBe(1);
  expect(fitLabelStride(["Telecommunications", "Telecommunications"], 10, 12)).toBe(2);
});

test("Crowded labels turn only where a turned line has room and no rotation is stored", () => {
  const cities = ["Düsseldorf", "Wolfsburg", "Regensburg", "Heidelberg"];
  expect(categoryLabelRotation(undefined, cities, 30, 14)).toBe(90);
  // A turned line needs 14 × 1.1 + 4 = 19.4 px, which fits a slot of 30 but not 12.
  expect(categoryLabelRotation(undefined, cities, 12, 14)).toBe(0);
  expect(categoryLabelRotation(undefined, cities, 120, 14)).toBe(0);
  expect(categoryLabelRotation(0, cities, 30, 14)).toBe(0);
  // 45 isn't a supported rotation and counts as none stored.
  expect(categoryLabelRotation(45, cities, 30, 14)).toBe(90);
});

test("A wrap width holds through small changes", () => {
  // 101 snaps to 104, which is just one step of 8 from 96, so the old width holds.
  expect(snapWrapWidth(101, 96)).toBe(96);
  expect(snapWrapWidth(120, 96)).toBe(120);
  expect(snapWrapWidth(100, undefined)).toBe(104);
});

test("A long word takes room from its neighbours", () => {
  const labels = ["North of it", "Telecommunications", "South of it"];
  expect(wrapCategoryLabels(labels, 80, 1, 10)).toEqual([
    ["North of it"],
    ["Telecommunications"],
    ["South of it"],
  ]);
  // Each neighbour gets 2 × (65 − 4) = 122 px less the width of the long word, where slots of 80
  // left 152 less that word.
  expect(wrapCategoryLabels(labels, 65, 1, 10)).toEqual([
    ["North", "of it"],
    ["Telecommunications"],
    ["South", "of it"],
  ]);
});
