/*
 * Renders charts with more text than fits easily in 560 by 320 pixels and checks that the shown
 * texts neither overlap nor stick out sideways. The cases cross five chart types, four
 * orientations and four data sets, 80 in all. Each case builds a table, has its spec prepared,
 * adds a title, a legend and perhaps arrows, and then measures the painted SVG. The measuring
 * relies on real element boxes and computed font sizes, so it needs a page with layout.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { buildChartModel } from "../kernel/factory/buildChartModel";
import type { Cell, ChartOrientation, ChartSpec, ChartType } from "../kernel/model/chartModel";
import type { D3ChartAdapter } from "./chartView";
import { createChartView } from "./createChartView";

const DEPARTMENTS = [
  "Forschung und Entwicklung",
  "Produktionsplanung und Logistik",
  "Kraftfahrzeughaftpflichtversicherung",
  "Verwaltung",
  "Geschäftskundenbetreuung",
];
const COSTS = ["Personalkosten", "Sonstige betriebliche Aufwendungen", "Material"];
const YEARS = (count: number) => Array.from({ length: count }, (_, i) => String(1996 + i));

type Data = "long names" | "30 years" | "losses" | "one bar";
const DATA: Record<Data, { categories: string[]; names: string[]; value: (row: number, i: number) => Cell }> =
  {
    "long names": {
      categories: DEPARTMENTS,
      names: COSTS,
      // Spreads the values over 30 to 100 without randomness, so a failure repeats: row 1,
      // category 2 gives 143 % 71 = 1, hence 31.
      value: (row, i) => 30 + ((row * 37 + i * 53) % 71),
    },
    "30 years": {
      categories: YEARS(30),
      names: ["Inland", "Export"],
      value: (row, i) => 20 + ((row + i) % 7) * 13,
    },
    losses: {
      categories: YEARS(5),
      names: COSTS.slice(0, 2),
      // Every value is negative, from -10 down to -78, so nothing rises above zero: row 1,
      // category 3 gives 6 % 5 = 1, hence -27.
      value: (row, i) => -10 - ((row * 3 + i) % 5) * 17,
    },
    "one bar": { categories: ["2025"], names: ["Umsatz"], value: () => 12_400 },
  };

/**
 * The keys S1, S2 and so on must match the series ids of the table in the test, or the label
 * settings would belong to no series.
 */
const besideLegend = (names: readonly string[]): Partial<ChartSpec> => ({
  title: { text: "Umsatz nach Geschäftsbereichen" },
  legend: { groups: [{ id: "legend", position: "rt" }] },
  series: Object.fromEntries(names.map((_, i) => [`S${i + 1}`, { label: { place: "legend" as const } }])),
});
const withArrows = (last: number): Partial<ChartSpec> => ({
  annotations: [
    { type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: last } },
    { type: "level", from: { categoryIndex: 0 }, to: { categoryIndex: last } },
  ],
});

let host: HTMLElement;
let view: D3ChartAdapter;
beforeEach(() => {
  host = document.createElement("div");
  document.body.replaceChildren(host);
});
afterEach(() => view.dispose());

const cases = (["stackedBar", "stackedBar100", "clusteredBar", "waterfall", "line"] as ChartType[]).flatMap(
  (type) =>
    (["bottom", "right", "top", "left"] as ChartOrientation[]).flatMap((orientation) =>
      (Object.keys(DATA) as Data[]).map((data) => [type, orientation, data] as const),
    ),
);

test.each(cases)(
  "texts of a %s chart (%s, %s) keep off each other and inside the frame",
  (type, side, data) => {
    const { categories, names, value } = DATA[data];
    const table = {
      categories,
      series: names.map((name, row) => ({ id: `S${row + 1}`, name })),
      values: names.map((_, row) => categories.map((_, i) => value(row, i))),
    };
    const { table: prepared, spec } = buildChartModel({ chartType: type, table });
    // With a single category both ends of an arrow would be the same anchor, so "one bar" gets
    // none.
    const arrows = type === "line" || data === "one bar" ? {} : withArrows(categories.length - 1);
    view = createChartView(host, { width: 560, height: 320 });
    view.renderFromModel(prepared, { ...spec, orientation: side, ...besideLegend(names), ...arrows });

    const texts = shownTexts(view.view.svg);
    // Without this, a chart that painted no texts would pass the checks below.
    expect(texts.length).toBeGreaterThan(2);
    // Comparing each text only with those before it takes every pair once. The list holds the
    // colliding texts, so a failure names them.
    expect(texts.flatMap((text, i) => texts.slice(0, i).flatMap((other) => collision(text, other)))).toEqual(
      [],
    );
    const frame = view.view.svg.getBoundingClientRect();
    expect(texts.filter(({ left, right }) => left < frame.left - 1 || right > frame.right + 1)).toEqual([]);
    // Missing scales count as a plot of no size, which fails the next check.
    const { left, right, top, bottom } = view.getScales()?.plot ?? { left: 0, right: 0, top: 0, bottom: 0 };
    // Texts may not win their room by squeezing the plot away: it must stay wider than 84 px and
    // higher than 48 px.
    expect(Math.min((right - left) / 560, (bottom - top) / 320)).toBeGreaterThan(0.15);
  },
);

interface Ink {
  text: string;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** The letters of each text, which fill only part of its box. */
function shownTexts(svg: SVGSVGElement): Ink[] {
  const isHidden = (text: Element) => text.closest(`[display="none"], .pv-editor-only`) !== null;
  return [...svg.querySelectorAll("text")].flatMap((element) => {
    const text = element.textContent ?? "";
    if (text === "" || isHidden(element)) return [];
    const { left, right, top, bottom } = element.getBoundingClientRect();
    // At a font size of 10 px, 2.2 px come off each of two opposite sides.
    const air = 0.22 * Number.parseFloat(getComputedStyle(element).fontSize);
    // In a turned text the spare room above and below the letters lies to the left and right, so
    // the trim changes sides.
    const isTurned = element.getAttribute("transform")?.startsWith("rotate") ?? false;
    return isTurned
      ? [{ text, left: left + air, right: right - air, top, bottom }]
      : [{ text, left, right, top: top + air, bottom: bottom - air }];
  });
}

function collision(a: Ink, b: Ink): string[] {
  // Negative when the two are apart. Spans 10 to 50 and 45 to 80 give 50 - 45 = 5; a collision
  // needs more than 1 px both across and down.
  const across = Math.min(a.right, b.right) - Math.max(a.left, b.left);
  const down = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
  return across > 1 && down > 1 ? [`"${a.text}" on "${b.text}"`] : [];
}
