/*
 * Checks two conditions of the browser that runs page tests.
 */
import { expect, test } from "vitest";

test("page tests see a mouse and the fixed fonts", () => {
  expect(matchMedia("(hover: hover)").matches).toBe(true);
  expect(document.fonts.check("14px Aptos")).toBe(true);
});
