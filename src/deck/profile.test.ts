/*
 * Feeds the profile readers malformed and oversized input to pin down what they drop, cut or
 * replace by defaults, then sends a built profile through JSON to check that builder and reader
 * agree on its form.
 */
import { expect, test } from "vitest";
import { buildAppProfile, defaultProfile, parseAppProfile, parseProfile, parseProfileReply } from "./profile";
import { newStyle } from "./style/newStyle";

test("a stored profile is read field by field", () => {
  expect(parseProfile("lost")).toEqual(defaultProfile());
  expect(parseProfile({ name: " Acme ", tone: Array(15).fill("Plain"), languages: 3 })).toEqual({
    ...defaultProfile(),
    name: "Acme",
    tone: Array(12).fill("Plain"),
  });
  expect(parseProfile({ rules: [] }).rules).toEqual([]);
  // Missing ids are numbered by the rules kept so far: the blank rule is skipped, so "x" becomes
  // r-0.
  expect(
    parseProfile({ rules: [{ rule: " " }, { rule: "x" }, { id: "a", rule: "y", on: false }, null] }).rules,
  ).toEqual([
    { id: "r-0", rule: "x", on: true },
    { id: "a", rule: "y", on: false },
  ]);
});

test("an agent's answer is found among other words", () => {
  const answer = {
    name: "Acme",
    website: "acme.example",
    industry: "",
    tone: ["a", "b", "c", "d", "e", "f", "g"],
  };
  expect(parseProfileReply(`Here it is: ${JSON.stringify(answer)} Done.`)).toEqual({
    name: "Acme",
    tone: ["a", "b", "c", "d", "e", "f"],
  });
  // In "}{" the last closing brace comes before the first opening one, so the slice to parse is
  // empty.
  for (const reply of ["", "}{", "{name}", '{"name": " "}']) expect(parseProfileReply(reply)).toBeUndefined();
});

test("the profile of agent runs reads back as it was sent", () => {
  const style = newStyle({ name: "House" });
  style.writing.titleExamples = Array.from({ length: 9 }, (_, i) => `Title ${i}`);
  // The builder sends an empty list too, but the reader leaves one out, so the comparison needs an
  // entry here.
  style.writing.commentaryExamples = ["Sales grew."];
  const profile = buildAppProfile(style);
  expect(profile.style).not.toHaveProperty("summary");
  expect(profile.style).not.toHaveProperty("boldLeadIns");
  expect(profile.style?.titleExamples).toHaveLength(8);
  expect(parseAppProfile(JSON.parse(JSON.stringify(profile)))).toEqual(profile);
});
