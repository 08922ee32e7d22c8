import { afterEach, expect, test } from "vitest";
import { readShellPrefs, writeShellPrefs } from "./shellPrefs";

const KEY = "pvd:shellPrefs:v1";

afterEach(() => localStorage.clear());

test.each([
  ["{", {}],
  ['{"toolbarAnchor":"window","menuPosition":"br"}', { menuPosition: "br" }],
])("of the stored %s, what is valid is read and outlives a write", (stored, valid) => {
  localStorage.setItem(KEY, stored);
  expect(readShellPrefs()).toEqual(valid);
  writeShellPrefs({ toolbarAnchor: "chart" });
  expect(readShellPrefs()).toEqual({ ...valid, toolbarAnchor: "chart" });
});
