/*
 * Builds a detached document with one meta element, styles it twice under one id, and checks the
 * order of the head's children and which text stays.
 */
import { expect, test } from "vitest";
import { injectStyle } from "./injectStyle";

test("tokens come first in the head, a module's sheet last, and each only once", () => {
  const doc = document.implementation.createHTMLDocument();
  doc.head.append(doc.createElement("meta"));
  injectStyle("pv-example-styles", "p { color: red }", doc);
  // The id is taken by now, so this call must leave the first sheet as it is.
  injectStyle("pv-example-styles", "p { color: blue }", doc);
  expect([...doc.head.children].map((child) => child.id || child.localName)).toEqual([
    "pv-tokens",
    "meta",
    "pv-font-faces",
    "pv-example-styles",
  ]);
  expect(doc.getElementById("pv-example-styles")!.textContent).toContain("red");
});
