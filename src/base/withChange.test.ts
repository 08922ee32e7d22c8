import { expect, test } from "vitest";
import { withChange } from "./withChange";

const BEFORE = { line: { width: 1, color: "red" }, size: 3, marks: [{ at: 1 }, { at: 2 }] };

test.each<[string, object, object, object]>([
  ["a changed field", { ...BEFORE, own: 1 }, { ...BEFORE, size: 4 }, { ...BEFORE, own: 1, size: 4 }],
  [
    "a field within a field",
    { ...BEFORE, line: { width: 5, color: "red", dash: [1] } },
    { ...BEFORE, line: { width: 1, color: "blue" } },
    { ...BEFORE, line: { width: 5, color: "blue", dash: [1] } },
  ],
  [
    "a field that is gone",
    { ...BEFORE, line: { width: 5 } },
    { ...BEFORE, line: undefined },
    { size: 3, marks: BEFORE.marks },
  ],
  [
    "an item put before others",
    { ...BEFORE, marks: [{ at: 1, fill: "red" }, { at: 2 }] },
    { ...BEFORE, marks: [{ at: 0 }, ...BEFORE.marks] },
    { ...BEFORE, marks: [{ at: 0 }, { at: 1, fill: "red" }, { at: 2 }] },
  ],
  [
    "a moved item",
    { ...BEFORE, marks: [{ at: 1 }, { at: 2, fill: "red" }] },
    { ...BEFORE, marks: [{ at: 1 }, { at: 7 }] },
    { ...BEFORE, marks: [{ at: 1 }, { at: 7, fill: "red" }] },
  ],
])("%s is all that changes", (_, stored, after, expected) => {
  expect(withChange(stored, BEFORE, after)).toEqual(expected);
});

test("what was changed since can stay, and what isn't there can stay out", () => {
  const after = { line: { width: 2, color: "blue" }, size: 4, marks: [], dash: true };
  const stored = { line: { width: 5, color: "red" }, size: 3, marks: [1] };
  expect(withChange<object>(stored, BEFORE, after, { keepsOwn: true })).toEqual({
    ...stored,
    line: { width: 5, color: "blue" },
    size: 4,
    dash: true,
  });
  expect(withChange<object>({ size: 3 }, BEFORE, after, { addsNone: true })).toEqual({ size: 4 });
});
