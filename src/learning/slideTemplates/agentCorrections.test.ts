/*
 * Tests the two ways in which an agent's answer changes a slide template: a list of fixes to its
 * elements, and readings of the pictures behind its placeholders. Both take loosely formed input,
 * so many cases feed in wrong types, unknown names or surplus entries and expect the usable rest
 * to be applied. The expected elements are partial: an empty object accepts whatever stands at
 * that position.
 */
import { describe, expect, test } from "vitest";
import { shape, text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import { slideSchema } from "../../deck/model/schemas";
import { picture, placeholder } from "../../testing/slideElements";
import { applyPictureReadings, parsePictureReadings, picturesToRead } from "./pictureReadings";
import { applyTemplateFixes } from "./templateFixes";

describe("fixes", () => {
  // Fixes address elements by their position, counted from 1: the band is 1, the card 2 and the
  // words 3. The band is on the master and the card belongs to a component, which limits what a
  // fix may do to them.
  const slide = newSlide({
    elements: [
      shape("band", 0, 0, 960, 12, { layer: "master" }),
      shape("card", 48, 300, 200, 100, { groupId: "cmp:cards" }),
      text("words", 48, 120, 400, 100, "Text"),
    ],
  });
  const box = { x: 900, y: 100, w: 200, h: 1 };

  // The number is how many fixes count as applied. An x of 2000 ends at 952 with a width of 8, the
  // least that still fits on 960. Element 2.6 is rounded to 3, and the width "wide" is ignored.
  // "constructor" is a name that plain objects inherit, so a careless lookup would take it for a
  // role. After twelve entries, even empty ones, the thirteenth is dropped.
  test.each<[string, unknown, number, object[]]>([
    ["stay on the slide", [{ element: 3, x: 2000, w: 300 }], 1, [{}, {}, { x: 952, y: 120, w: 8 }]],
    ["change only what they give", [{ element: 2.6, x: 10, w: "wide" }], 1, [{}, {}, { x: 10, w: 400 }]],
    [
      "give a text a role",
      [{ element: 3, role: "callout" }],
      1,
      [{}, {}, { role: "callout", text: "Key takeaway" }],
    ],
    ["give no role that doesn't exist", [{ element: 3, role: "constructor" }], 1, [{}, {}, { role: "body" }]],
    ["don't move a component's part", [{ element: 2, x: 0 }], 1, [{}, { x: 48 }, {}]],
    [
      "count elements as before a removal",
      [
        { element: 2, remove: true },
        { element: 3, y: 0 },
      ],
      2,
      [{}, { y: 0 }],
    ],
    [
      "add a block",
      [{ add: "chart", ...box }],
      1,
      [{}, {}, {}, { intent: "chart", label: "Chart", w: 60, h: 8 }],
    ],
    ["end with the twelfth", [...Array(12).fill(null), { element: 3, remove: true }], 0, [{}, {}, {}]],
    ["must be a list", { element: 3, remove: true }, 0, [{}, {}, {}]],
    [
      "are skipped where they can't be used",
      [
        { element: 1, remove: true },
        { element: 0, x: 1 },
        { element: 9, x: 1 },
        { add: "image", ...box },
        { add: "text", x: 1 },
      ],
      0,
      slide.elements,
    ],
  ])("%s", (_, fixes, applied, elements) => {
    const before = structuredClone(slide);
    const result = applyTemplateFixes(slide, fixes);
    // Parsing shows that the slide still fits the schema. The lists must also be equally long,
    // which is how a removed or added element shows.
    expect(slideSchema.parse(result.slide).elements).toMatchObject(elements);
    expect([result.applied, slide]).toEqual([applied, before]);
  });
});

describe("pictures", () => {
  test("only large bitmaps are read, the largest first", () => {
    const boxes = {
      small: [0, 0, 144, 144],
      middle: [200, 0, 200, 200],
      large: [420, 0, 400, 300],
      vector: [0, 320, 400, 200],
    } as const;
    const entries = Object.entries(boxes);
    const source = entries.map(([id, box]) => picture(id, box));
    // At 400 by 200 this one covers more than `middle`, so only its SVG type keeps it from being
    // read.
    source[3].src = "data:image/svg+xml;base64,";
    const template = newSlide({ elements: entries.map(([id, box]) => placeholder(id, box, "image")) });
    expect(picturesToRead(template, newSlide({ elements: source }))).toEqual([
      { id: "large", src: source[2].src },
      { id: "middle", src: source[1].src },
    ]);
  });

  const pasted = "the source shows this chart as a picture";
  // Class names are trimmed and lose their capitals. An entry numbered 2 finds no picture, as
  // there is only one. The combo gets its type, stackedBar100, from its note, while blank and
  // non-text notes are dropped. Colours without a hex value are left out, and so is a name that
  // contains "=", the sign that joins names and colours in the note.
  test.each<[unknown, object]>([
    [{ class: " Photo " }, { intent: "image", label: "Image: photo" }],
    [
      { n: 2, class: "chart" },
      { intent: "image", label: "" },
    ],
    [{ class: 5 }, { intent: "image", label: "" }],
    [
      { class: "Chart", chart: { type: "Stacked bar" } },
      { intent: "chart", label: "Chart", notes: [pasted] },
    ],
    [
      { class: "chart", chart: { type: "combo", notes: [" ", 3, "100 % Stacked bars plus a line"] } },
      {
        label: "Chart: stackedBar100",
        notes: [
          "combo: 100% stacked bars plus a line on a secondary axis (line_series)",
          "100 % Stacked bars plus a line",
          pasted,
        ],
      },
    ],
    [
      {
        class: "chart",
        chart: {
          type: "donut",
          colors: ["#AA0000 and #00bb00", "red"],
          named: { " North ": "navy #0000AA", "a=b": "#111111", South: "blue" },
        },
      },
      {
        label: "Chart: donut",
        notes: ["series colours #aa0000 #00bb00", "named colours North=#0000aa", pasted],
      },
    ],
  ])("the reading %j", (entry, expected) => {
    const slide = newSlide({ elements: [placeholder("p", [0, 0, 400, 300], "image")] });
    const readings = parsePictureReadings({ pictures: [entry] }, 1);
    expect(applyPictureReadings(slide, [{ id: "p", src: "" }], readings).slide.elements).toMatchObject([
      expected,
    ]);
  });
});
