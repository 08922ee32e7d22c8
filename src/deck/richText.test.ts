/*
 * Pins down the inline markup in both directions: a table for reading, one for writing, then a
 * round trip through both. Plain text comes last, as it is read line by line.
 */
import { describe, expect, test } from "vitest";
import { parseRichText, type RichTextRun, richTextPlain, serializeRichText } from "./richText";

describe("reading", () => {
  // Markers pair by kind, not by nesting: in "**a{#ff0000:b**c}" bold ends inside the braces and
  // the colour goes on to "c". In "*a**b*" the "**" finds no partner and stays text.
  test.each<[markup: string, runs: RichTextRun[]]>([
    ["**Grow** by *half*", [{ text: "Grow", bold: true }, { text: " by " }, { text: "half", italic: true }]],
    ["{#AABBCC,14:word}", [{ text: "word", color: "#aabbcc", size: 14 }]],
    [
      "{12:m{^:2}}",
      [
        { text: "m", size: 12 },
        { text: "2", size: 12, sup: true },
      ],
    ],
    [
      "**a{#ff0000:b**c}",
      [
        { text: "a", bold: true },
        { text: "b", bold: true, color: "#ff0000" },
        { text: "c", color: "#ff0000" },
      ],
    ],
    ["*a**b*", [{ text: "a**b", italic: true }]],
    ["***both***", [{ text: "both", bold: true, italic: true }]],
    ["{f=Times New Roman:x}", [{ text: "x", font: "Times New Roman" }]],
    ["\\*a\\*", [{ text: "*a*" }]],
    ["", [{ text: "" }]],
    ["{#ff0000:{page}} of {pages}", [{ text: "{page}", color: "#ff0000" }, { text: " of {pages}" }]],
  ])("%s", (markup, runs) => {
    expect(parseRichText(markup)).toEqual(runs);
  });

  test.each(["3*4", "a}", "{red:a}", "{#ff0000:a", "a\\"])("%s stands for itself", (text) => {
    expect(parseRichText(text)).toEqual([{ text }]);
  });
});

describe("writing", () => {
  // A size is rounded to one decimal, 10.25 to 10.3, and a comma in a font name becomes a space,
  // as it would end the attribute. "tomato" is no hex colour and is dropped.
  test.each<[markup: string, runs: RichTextRun[]]>([
    ["***both***", [{ text: "both", bold: true, italic: true }]],
    ["3*4", [{ text: "3*4" }]],
    ["\\*a\\*", [{ text: "*a*" }]],
    ["{10.3,f=A  B:x}", [{ text: "x", size: 10.25, font: "A, B" }]],
    ["**x**", [{ text: "x", bold: true, color: "tomato" }]],
    ["**{page} \\{of\\}**", [{ text: "{page} {of}", bold: true }]],
  ])("%s", (markup, runs) => {
    expect(serializeRichText(runs)).toBe(markup);
  });

  test("any two runs that touch read back as they were", () => {
    const looks: Omit<RichTextRun, "text">[] = [
      {},
      { bold: true },
      { italic: true },
      { bold: true, italic: true },
      { italic: true, color: "#2563eb" },
      { bold: true, italic: true, size: 9 },
      { sub: true, font: "Georgia" },
    ];
    for (const first of looks) {
      for (const second of looks) {
        // Neighbours of the same look would be merged into a single run on reading.
        if (first === second) continue;
        const runs = [
          { text: "a*", ...first },
          { text: "{b", ...second },
        ];
        expect(parseRichText(serializeRichText(runs))).toEqual(runs);
      }
    }
  });
});

test("plain text keeps paragraphs apart and pairs no marker across them", () => {
  // Read as one paragraph, the single stars on either side of the line break would pair and
  // vanish.
  expect(richTextPlain("**a*\nb* {#ff0000:c}")).toBe("**a*\nb* c");
});
