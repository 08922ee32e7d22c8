/*
 * Checks the grid, the archetype guess and the plain text of small slides built from sample
 * elements. The stage is 960 by 540, and the positions are chosen to fall on one side or the other
 * of the thresholds in the code. The shared title, chart and comments box together form an
 * ordinary chart page.
 */
import { expect, test } from "vitest";
import { shape, text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { chart, placeholder, table } from "../../testing/slideElements";
import { guessArchetype, slidePlainText, slideSignature } from "./slideSignature";

const title = text("title", 48, 40, 864, 60, "Title", { role: "title" });
/**
 * At y 200 the title lies below the limit of 120 from which a sparse slide is taken for a title or
 * divider page.
 */
const lowTitle = { ...title, y: 200 };
const comments = text("comments", 660, 132, 252, 324, "Comments");
const bars = chart("chart", [48, 132, 588, 324]);

test("the grid shows what covers each cell; panels and master elements are only counted", () => {
  const chrome = [shape("panel", 0, 0, 960, 540), shape("band", 0, 0, 400, 400, { layer: "master" })];
  expect(slideSignature(newSlide({ elements: [...chrome, title, bars, comments] }))).toEqual({
    grid: "TTTT/CCCT/CCCT",
    counts: { shape: 2, text: 2, chart: 1 },
    archetype: "chart-comments",
  });
  // The box covers 80 × 80 = 6400 of the first cell, just under the 6480 that a letter needs.
  expect(slideSignature(newSlide({ elements: [text("small", 0, 0, 80, 80, "x")] })).grid).toBe(
    "..../..../....",
  );
});

// The date at y 440 turns a divider into a title page, since it starts at 400 or lower. The huge
// chart reaches far beyond the stage on all sides and must count as one that fills it.
test.each<[string, SlideElement[]]>([
  ["title", [lowTitle, text("date", 48, 440, 200, 20, "May")]],
  ["divider", [lowTitle]],
  ["custom", [title]],
  ["custom", [title, text("points", 48, 132, 864, 324, "A page of text")]],
  ["custom", [title, text("note", 48, 140, 100, 20, "Note")]],
  ["bridge", [title, chart("chart", [700, 300, 100, 100], "waterfall")]],
  ["harvey-matrix", [title, placeholder("balls", [48, 132, 300, 100], "harvey")]],
  ["options-table", [title, table("table", [48, 132, 300, 100])]],
  ["chart-full", [title, chart("chart", [48, 132, 864, 324])]],
  ["two-charts", [title, chart("a", [48, 132, 420, 300]), chart("b", [492, 132, 420, 300])]],
  ["chart-full", [title, chart("huge", [-1e7, -1e7, 2e7, 2e7])]],
])("a layout is guessed as %s", (archetype, elements) => {
  expect(guessArchetype(newSlide({ archetype: "unknown", elements }))).toBe(archetype);
});

test("the plain text holds what the slide says, without markup and the master's texts", () => {
  const elements = [
    text("logo", 0, 0, 9, 9, "Confidential", { layer: "master" }),
    text("lead", 0, 0, 9, 9, "**Sales** grew"),
    shape("empty", 0, 0, 9, 9),
    table(
      "table",
      [0, 0, 9, 9],
      [
        ["*North*", "4"],
        ["South", "5"],
      ],
    ),
    bars,
  ];
  // The master's text and the empty shape add nothing. The chart has no title, so only its
  // categories and its series name follow.
  expect(slidePlainText(newSlide({ elements }))).toBe("Sales grew\nNorth 4 South 5\nA B\nSeries 1");
});
