/*
 * Checks how slide kinds are looked up by id, including missing and unknown ids, and how the
 * options of a question are built from them.
 */
import { expect, test } from "vitest";
import { isFrameKind, kindCriteria, slideKindName } from "./slideKinds";

test.each([
  [undefined, false, "Slide"],
  ["other", false, "Other"],
  ["appendix-divider", true, "Appendix divider"],
  ["storyline", true, "Slide"],
])("the kind %s frames the deck: %s, and is shown as %s", (id, isFrame, name) => {
  expect([isFrameKind(id), slideKindName(id)]).toEqual([isFrame, name]);
});

test("criteria keep the order that was asked for and skip what is no kind", () => {
  expect(Object.keys(kindCriteria(["end", "content", "Cover", "disclaimer"]))).toEqual(["end", "disclaimer"]);
  // Without an argument every kind is included, so a new one changes this number.
  expect(Object.keys(kindCriteria())).toHaveLength(26);
});
