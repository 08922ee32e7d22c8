/*
 * Checks three-way merges of plain fields, lists of texts and lists of records with ids.
 */
import { expect, test } from "vitest";
import { mergeEdits } from "./mergeEdits";

/** "a b:x" is the records a and b, the second one named x. */
const list = (text: string) =>
  text.split(" ").map((item) => ({ id: item.split(":")[0], name: item.split(":")[1] ?? "" }));

// Each row holds a name, the base, mine, theirs and the expected merge. In the "learned anew" row
// theirs no longer has a, so my rename of it is dropped with it.
test.each<[string, unknown, unknown, unknown, unknown]>([
  [
    "other fields",
    { a: 1, b: { c: 1, d: 1 } },
    { a: 2, b: { c: 2, d: 1 } },
    { a: 1, b: { c: 1, d: 3 } },
    { a: 2, b: { c: 2, d: 3 } },
  ],
  ["the same field", { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }],
  ["removed fields", { a: 1, b: 1 }, { b: 1 }, { a: 1, c: 3 }, { c: 3 }],
  ["a list of texts", ["a"], ["a", "b"], ["c"], ["a", "b"]],
  ["a rename beside an addition", list("a b"), list("a:x b"), list("a b:y c"), list("a:x b:y c")],
  ["a rename of what was learned anew", list("a b"), list("a:x b"), list("c d"), list("c d")],
  ["a deletion and an addition", list("a b c"), list("a n c"), list("a b c d"), list("a n c d")],
  ["the same addition", list("a"), list("a n"), list("a:y n"), list("a:y n")],
])("%s", (_name, base, mine, theirs, merged) => {
  // The strict comparison also fails on a key left behind with the value undefined, which matters
  // for removed fields.
  expect(mergeEdits(base, mine, theirs)).toStrictEqual(merged);
});
