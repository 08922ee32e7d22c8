/*
 * Checks the pure steps that turn one number format into the next, without a page. Defaults are
 * expressed by leaving a key out, so many expected results are `{}`, and `toStrictEqual` also
 * fails on a key left behind as undefined.
 */
import { expect, test } from "vitest";
import type { NumberFormat } from "../../kernel/model/styles";
import {
  cycleSign,
  nearestScaleStep,
  SCALE_STEPS,
  scaleLabel,
  setScaleAutoDecimals,
  stepDecimals,
  toggleGrouping,
} from "./formatSteps";

test("the scale steps read as divisions and multiplications", () => {
  expect(SCALE_STEPS.map(scaleLabel).join(" ")).toBe(
    "÷1,000,000,000 ÷1,000,000 ÷1,000 ÷100 ÷10 None ×10 ×100 ×1,000",
  );
});

// 4.5 lies 1.5 from both 3 and 6 and goes to the larger; values beyond either end take the end
// step.
test.each([
  [undefined, 0],
  [4, 3],
  [4.5, 6],
  [12, 9],
  [-5, -3],
])("magnitude %s is nearest to step %s", (magnitude, step) => {
  expect(nearestScaleStep({ magnitude })).toBe(step);
});

// Freezing the input makes a step that writes to it throw. Zero decimals drop the key, and 6
// stepped up comes down to the limit of 4.
test.each<[NumberFormat, number, NumberFormat]>([
  [{ prefix: "$" }, 1, { prefix: "$", decimals: 1 }],
  [{ decimals: 1, trim: true }, -1, {}],
  [{ decimals: 6 }, 1, { decimals: 4 }],
])("%j stepped by %s is %j", (format, step, expected) => {
  expect(stepDecimals(Object.freeze(format), step)).toStrictEqual(expected);
});

// The step counts from the printed decimals, not the stored ones: 2 stored but 1 printed, stepped
// by -1, gives none.
test.each<[NumberFormat, number, number, NumberFormat]>([
  [{ decimals: 1, trim: true }, 0, 1, { decimals: 1 }],
  [{ decimals: 2, trim: true }, 1, -1, {}],
  [{}, 2, 1, { decimals: 3 }],
])("%j that prints %s decimals, stepped by %s, is %j", (format, shown, step, expected) => {
  expect(stepDecimals(format, step, shown)).toStrictEqual(expected);
});

// Identity matters here, because `FormatControls` compares by reference to skip a needless write.
test("decimals at their limit leave the format as it is", () => {
  const [most, none] = [{ decimals: 4, trim: true }, {}];
  expect(stepDecimals(most, 1)).toBe(most);
  expect(stepDecimals(none, -1)).toBe(none);
});

test("sign and separators come round to a format without them", () => {
  const always = cycleSign({ sign: "negative" });
  expect([always, cycleSign(always), cycleSign(cycleSign(always))]).toStrictEqual([
    { sign: "always" },
    { sign: "never" },
    {},
  ]);
  expect(toggleGrouping({})).toStrictEqual({ grouping: false });
  expect(toggleGrouping({ grouping: false })).toStrictEqual({});
});

// 12 scaled by 10^9 would need more decimals than the limit of 4. Without a usable sample, the
// earlier decimals and `trim` are kept.
test.each<[number, number | undefined, NumberFormat]>([
  [3, 1_234_567, { magnitude: 3 }],
  [6, -1_234_567, { magnitude: 6, decimals: 1 }],
  [9, 12, { magnitude: 9, decimals: 4 }],
  [0, 0.45, { decimals: 2 }],
  [0, 0, {}],
  [3, undefined, { magnitude: 3, decimals: 3, trim: true }],
  [3, Number.NaN, { magnitude: 3, decimals: 3, trim: true }],
])("scaled by 10^%s, a sample of %s gets %j", (magnitude, sample, expected) => {
  expect(setScaleAutoDecimals({ magnitude: 1, decimals: 3, trim: true }, magnitude, sample)).toStrictEqual(
    expected,
  );
});
