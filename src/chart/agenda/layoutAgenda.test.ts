/*
 * Checks the agenda layout as plain numbers and texts, without drawing anything. Each test
 * describes its rows and cells in a `Content`, has `layoutOf` build the table and spec around
 * them, and examines what `layoutAgenda` returns. The small helpers flatten the rows into lines or
 * shapes in row order, so tests can pick items by position. Unless a test sets its own, the frame
 * is 600 by 340 and titles have 18 px, and several expected values are computed from these
 * figures.
 */
import { describe, expect, test } from "vitest";
import { contrastRatio } from "../../base/color";
import type { AgendaSpec, ChartSpec, LabelsSpec } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import type { AgendaLayout, AgendaTextLine } from "./agendaLayoutTypes";
import { layoutAgenda } from "./layoutAgenda";

interface Content {
  names?: string[];
  /** The texts of each column, by its header; the last text goes on for further rows. */
  cells?: Record<string, string[]>;
  labels?: LabelsSpec;
  size?: [width: number, height: number];
}

const CHAPTERS = [
  "Situation",
  "Market assessment",
  "Strategic options",
  "Recommendation and roadmap",
  "Next steps",
];

/** Rows have the ids i1, i2 and so on. */
function layoutOf(
  agenda: Partial<AgendaSpec> = {},
  { names = CHAPTERS, cells = {}, labels, size: [width, height] = [600, 340] }: Content = {},
): AgendaLayout {
  const headers = Object.keys(cells);
  // Rows beyond a column's texts repeat its last one: with five chapters, Time shows 09:00, then
  // 10:30 four times. A column with an empty list gets empty cells.
  const table = {
    categories: headers,
    series: names.map((name, i) => ({ id: `i${i + 1}`, name })),
    values: names.map((_, i) => headers.map((header) => cells[header][i] ?? cells[header].at(-1) ?? "")),
  };
  // `labels` from a test replaces `categories` as a whole, so a test that passes its own also
  // loses the 18 px given here.
  const spec: ChartSpec = {
    version: "2.0.0",
    type: "agenda",
    data: { kind: "embedded" },
    labels: { categories: { style: { fontSize: 18 } }, ...labels },
    agenda: { source: "manual", ...agenda },
  };
  return layoutAgenda(table, spec, { width, height });
}

const linesOf = ({ rows }: AgendaLayout) => rows.flatMap(({ lines }) => lines);
const textsOf = (layout: AgendaLayout, role: AgendaTextLine["role"]) =>
  linesOf(layout)
    .filter((line) => line.role === role)
    .map(({ text }) => text);
/**
 * Shapes come row by row, so the first two tiles are those of the first two rows that have one,
 * not necessarily of rows 1 and 2.
 */
const shapesOf = ({ rows }: AgendaLayout, ...kinds: string[]) =>
  rows.flatMap(({ shapes }) => shapes.filter(({ kind }) => kinds.includes(kind)));

/**
 * Takes the bare font size, while the layout measures with a reserve of 10% and more for bold. The
 * box spans 0.9 of the font size around y: 18 px at y 100 reaches from 91.9 to 108.1.
 */
function textBox({ text, x, y, anchor, style }: AgendaTextLine) {
  const width = estimateTextWidth(text, style.size);
  // For x 100 and a text 40 wide, the left edge is 100, 80 or 60.
  const left = x - { start: 0, middle: width / 2, end: width }[anchor];
  return { text, left, right: left + width, top: y - 0.45 * style.size, bottom: y + 0.45 * style.size };
}

describe("texts stand inside the chart and clear of each other", () => {
  const settings: Record<string, Partial<AgendaSpec>> = {
    list: { highlight: ["i2"] },
    "two columns": { grid: { columns: 2 }, marker: "circle" },
    levels: { levels: { i2: 2, i3: 3, i5: 2 }, numbering: "bullet" },
    boxes: { style: "boxes", levels: { i2: 2 } },
    blocks: { layout: "blocks" },
    "bullet blocks": { layout: "blocks", numbering: "bullet", levels: { i3: 2, i4: 3 } },
    "box blocks": { layout: "blocks", style: "boxes", span: { i1: 2 } },
  };
  const contents: Record<string, Content> = {
    "titles alone": {},
    "twelve chapters": { names: Array.from({ length: 12 }, (_, i) => `Chapter ${i} of the report`) },
    "all columns": {
      cells: {
        Time: ["09:00", "10:30"],
        Description: ["Results and outlook", "Customers, competitors and regulation in all the regions"],
        Owner: ["Ann Kowalski", "Ben"],
        Page: ["3", "12"],
      },
    },
    "long names": { names: CHAPTERS.map((name) => `${name}: what we know, what we assume and what is open`) },
    "a low frame": { cells: { Description: ["Results and outlook"] }, size: [480, 200] },
  };
  // Every setting meets every content: 7 by 5 makes 35 cases.
  const cases = Object.keys(settings).flatMap((setting) =>
    Object.keys(contents).map((content) => [setting, content]),
  );
  test.each(cases)("%s, %s", (setting, content) => {
    const { size: [width, height] = [600, 340] } = contents[content];
    const boxes = linesOf(layoutOf(settings[setting], contents[content])).map(textBox);
    const outside = boxes.filter(
      ({ left, right, top, bottom }) => left < 0 || right > width || top < 0 || bottom > height,
    );
    // Each pair is compared once, as only later boxes are looked at. The strict comparisons let
    // boxes touch.
    const overlaps = boxes.flatMap((a, i) =>
      boxes
        .slice(i + 1)
        .filter((b) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom)
        .map((b) => [a.text, b.text]),
    );
    // Comparing the lists instead of their lengths makes a failure name the texts concerned.
    expect({ outside, overlaps }).toEqual({ outside: [], overlaps: [] });
  });
});

test("texts shrink together until they fit, but never below 6 px", () => {
  const long = {
    Description: ["Everything that we learned in a year of interviews, visits and surveys. ".repeat(4)],
  };
  expect(layoutOf().scale).toBe(1);
  // The repeated description can't stand at full size in 300 px, yet a smaller scale must be found
  // before any title is cut.
  const crowded = layoutOf({}, { cells: long, size: [600, 300] });
  expect(crowded.scale).toBeGreaterThan(0.5);
  expect(crowded.scale).toBeLessThan(1);
  expect(textsOf(crowded, "title")).toEqual(CHAPTERS);
  const tiny = layoutOf({}, { cells: long, size: [200, 80] });
  // The titles set this floor: 6 / 18 is a third, the smallest scale that is tried for them.
  expect(18 * tiny.scale).toBeGreaterThanOrEqual(6);
  expect(textsOf(tiny, "title")).toHaveLength(5);
  expect(layoutOf({}, { names: [] })).toEqual({ rows: [], separators: [], height: 0, scale: 1 });
  // A row without a name still has a title line, which is empty.
  expect(textsOf(layoutOf({}, { names: ["", "Market"] }), "title")).toEqual(["", "Market"]);
});

test("many chapters in a low frame don't touch, and their cells are no smaller than they have to be", () => {
  const names = Array.from({ length: 20 }, (_, i) => `Chapter ${i + 1}`);
  const labels = { categories: { style: { fontSize: 28 } } };
  const rows = layoutOf(
    { style: "boxes" },
    { names, labels, cells: { Owner: names.map(() => "Ann") }, size: [430, 200] },
  ).rows;
  const titles = rows.map(({ lines }) => lines.find(({ text }) => text.startsWith("Chapter"))!);
  // `slice(1)` shifts the index, so `titles[i]` is the title above the one at hand.
  titles.slice(1).forEach(({ y, style }, i) => {
    expect(y - titles[i].y).toBeGreaterThanOrEqual(style.size);
  });
  // Cells shrink no further than to the smallest of their full size, the title's scaled size and 9
  // px. With titles this small, that is the title's size.
  const cell = rows[0].lines.find(({ text }) => text === "Ann");
  expect(cell?.style.size).toBeCloseTo(titles[0].style.size);
});

test("a highlighted chapter has its number in a square, and the others fade but stay readable", () => {
  const layout = layoutOf({ highlight: ["i2"], links: { i2: { slideId: "s7", deckTitle: "" } } });
  expect(shapesOf(layout, "square", "circle").map(({ graphicId }) => graphicId)).toEqual([
    "agenda-number:i2",
  ]);
  expect(layout.rows.map(({ isMuted, link }) => [isMuted, link]).slice(0, 2)).toEqual([
    [true, undefined],
    [false, "s7"],
  ]);
  // `textsWithRole` is declared further down, which works because test bodies run after the whole
  // module has been evaluated.
  const contrasts = textsWithRole(layout, "title").map(({ style }) => contrastRatio(style.color, "#fff"));
  expect(contrasts[0]).toBeGreaterThan(4.59);
  expect(contrasts[0]).toBeLessThan(contrasts[1]);
});

const textsWithRole = (layout: AgendaLayout, role: string) =>
  linesOf(layout).filter((line) => line.role === role);

test("a highlighted row lights up the box of its chapter", () => {
  // i2 is on level 2 and stands in the box of i1, so five rows have four tiles, and the highlight
  // colours the first.
  const layout = layoutOf({ style: "boxes", levels: { i2: 2 }, highlight: ["i2"], accent: "#0000AA" });
  expect(shapesOf(layout, "tile").map(({ fill }) => fill)).toEqual([
    "#0000AA",
    "#E8E8E8",
    "#E8E8E8",
    "#E8E8E8",
  ]);
  expect(
    textsWithRole(layout, "title")
      .map(({ style }) => style.color)
      .slice(0, 3),
  ).toEqual(["#ffffff", "#ffffff", "#111827"]);
});

test("boxes are as wide as their texts and stand in the middle, apart unless they have outlines", () => {
  // Measures from the bottom of the first box to the top of the second. Leaving the argument out
  // and passing null differ: only the former keeps the boxes apart.
  const gapOf = (rowSeparators?: AgendaSpec["rowSeparators"]) => {
    const [first, second] = shapesOf(layoutOf({ style: "boxes", rowSeparators }), "tile");
    expect(first.width).toBeLessThan(400);
    expect(first.x + first.width / 2).toBeCloseTo(300);
    return second.y - first.y - first.height;
  };
  expect(gapOf()).toBeCloseTo((3 / 28) * 18);
  expect([gapOf(null), gapOf({ color: "red" })].map((gap) => Math.abs(gap) < 1e-6)).toEqual([true, true]);
});

test("short texts and page numbers stand whole, and some columns of long texts make room for the others", () => {
  const remarks = ["Q1", "Q2", "Q3", "Q4", "Q5", "Q6"].map((quarter) => [
    quarter,
    ["Figures of all the regions"],
  ]);
  const cells = { Owner: ["Ann"], ...Object.fromEntries(remarks), Page: ["1204"] };
  // With a single row, the cells are one text per column from left to right, so the first is Owner
  // and the last is Page.
  const texts = textsOf(layoutOf({}, { cells, names: ["Market"] }), "cell");
  expect([texts[0], texts.at(-1)]).toEqual(["Ann", "1204"]);
  const cut = texts.slice(1, -1);
  // The long columns share at most 40% of the content width. `shareRoom` drops one column at a
  // time until each share is at least three times the cell font size, so some of the six remain,
  // all cut.
  expect(cut.length).toBeGreaterThan(1);
  expect(cut.length).toBeLessThan(6);
  expect(cut.filter((text) => !/^Fig.*…$/.test(text))).toEqual([]);
});

test("a block holds number, page, details and the rows below its chapter", () => {
  const layout = layoutOf(
    { layout: "blocks", levels: { i2: 2 }, grid: { columns: 2 }, span: { i3: "row" } },
    { cells: { Description: ["Results"], Owner: ["Ann"], Page: ["3"] }, size: [600, 600] },
  );
  expect(layout.rows[1].lines.map(({ text }) => text)).toEqual([
    "•",
    "Market assessment",
    "3",
    "Results · Ann",
  ]);
  const [first, second] = shapesOf(layout, "tile");
  // i3 spans the row: two columns and the 12 px between them. If columns are 286 wide, that is
  // 584, and the pitch is 298.
  expect(second.width).toBeCloseTo(first.width * 2 + 12);
  expect(layout.columnPitch).toBeCloseTo(first.width + 12);
});

test("rows that find no place in a low block show no text over the next one", () => {
  const names = Array.from({ length: 30 }, (_, i) => `Item ${i}`);
  // Only i1 and i16 are on level 1, which makes two blocks with 14 further rows in each.
  const levels = Object.fromEntries(names.map((_, i) => [`i${i + 1}`, i % 15 === 0 ? 1 : 2] as const));
  const layout = layoutOf({ layout: "blocks", grid: { columns: 1 }, levels }, { names, size: [300, 200] });
  // Rows without room stay in the layout, even if they have no lines.
  expect(layout.rows).toHaveLength(30);
  const [first, second] = shapesOf(layout, "tile");
  const bottom = Math.max(...layout.rows.slice(0, 15).flatMap(({ lines }) => lines.map(({ y }) => y)));
  expect(bottom).toBeLessThan(first.y + first.height);
  expect(second.y).toBeGreaterThan(bottom);
});

test("every point of a list belongs to a row", () => {
  const layout = layoutOf({ levels: { i2: 2, i3: 2 } });
  const areas = shapesOf(layout, "hit").toSorted((a, b) => a.y - b.y);
  // Sorted by their tops, each area must begin where the one above ends, so that no gap or overlap
  // is left between 8 and 332, the frame's height less 8.
  areas.slice(1).forEach((area, i) => {
    expect(area.y).toBeCloseTo(areas[i].y + areas[i].height);
  });
  expect(areas[0].y).toBe(8);
  expect(areas.at(-1)!.y + areas.at(-1)!.height).toBeCloseTo(332);
});
