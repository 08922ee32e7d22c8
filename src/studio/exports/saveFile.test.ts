/*
 * Runs titles through exportFileName; the long ones meet its cut at 200 bytes: 40 times "Plan "
 * less the last space, and 66 three-byte characters, 198 bytes.
 */
import { expect, test } from "vitest";
import { exportFileName } from "./saveFile";

test.each([
  ["Q3 Review: Plan!", "Q3 Review Plan.pptx"],
  ["Grid – plan 2025–2028", "Grid - plan 2025-2028.pptx"],
  ["Überblick für 日本", "Überblick für 日本.pptx"],
  ["../../etc/passwd", "etcpasswd.pptx"],
  ["?!", "deck.pptx"],
  ["Plan ".repeat(60), `${"Plan ".repeat(40).trim()}.pptx`],
  ["本".repeat(300), `${"本".repeat(66)}.pptx`],
])("the deck %j is saved as %j", (title, name) => expect(exportFileName(title, "pptx")).toBe(name));
