/*
 * Fits and paints one table under several specs, to show how captions, legends and axes share the
 * space around the marks. Each spec is a base with an example's overrides. A drawing goes through
 * layout, layers, painting and then measuring, in that order, since the dashed frame is taken from
 * what has been painted. The finished SVG is returned and placed in the page's grid.
 */
import { drawCaptions } from "../../src/chart/draw/captions";
import { measureContentBounds } from "../../src/chart/draw/contentBounds";
import { createChartLayers } from "../../src/chart/draw/layers";
import { joinByKey, withoutTransitions } from "../../src/chart/draw/transitions";
import { fitChartLayout } from "../../src/chart/layout/fitLayout";
import { paintChart } from "../../src/chart/paintChart";
import type { ChartSpec, Table } from "../../src/kernel/model/chartModel";

/**
 * One row per series and one column per region: Latin America is the fourth column, 120 + 80 + 60
 * = 260.
 */
const table: Table = {
  categories: ["North America", "Europe", "Asia Pacific", "Latin America", "Middle East"],
  series: [
    { id: "S1", name: "Licences" },
    { id: "S2", name: "Maintenance" },
    { id: "S3", name: "Services" },
  ],
  values: [
    [420, 380, 310, 120, 90],
    [260, 290, 180, 80, 70],
    [150, 210, 240, 60, 40],
  ],
};

const shown = { visible: true };
/**
 * Each series asks for its name in the legend, keyed by the ids of the table, so a new series is
 * covered without a change here.
 */
const base: ChartSpec = {
  version: "2.0.0",
  type: "stackedBar",
  data: { kind: "embedded" },
  title: { text: "Europe nearly matches North America" },
  subtitle: { text: "Revenue by region and line of business, 2025, € million" },
  footnote: { text: "Source: annual report 2025; figures for the Middle East are preliminary" },
  axes: {
    x: { line: shown, ticks: shown, labels: shown, title: { text: "Region" } },
    y: { line: shown, ticks: shown, labels: shown, grid: shown, title: { text: "€ million" } },
  },
  series: Object.fromEntries(table.series.map(({ id }) => [id, { label: { place: "legend" } }])),
};

/**
 * Overrides replace whole top-level keys. An example that only aligns the title must therefore
 * repeat its text, and the Mekko chart's empty `series` removes the legend placement of the base.
 * Entries without an orientation leave it to the default.
 */
const examples: Partial<ChartSpec>[] = [
  { orientation: "bottom", legend: { groups: [{ id: "legend", position: "rt" }] } },
  { orientation: "right", legend: { groups: [{ id: "legend", position: "tl" }] } },
  {
    orientation: "top",
    type: "clusteredBar",
    legend: { groups: [{ id: "legend", position: "bc" }] },
    title: { text: base.title?.text, align: "center" },
    subtitle: { text: base.subtitle?.text, align: "center" },
  },
  { orientation: "left", legend: { groups: [{ id: "legend", position: "lm" }] } },
  {
    type: "mekko",
    series: {},
    axes: {
      x: { line: shown, labels: shown },
      y: { labels: { visible: true, format: { magnitude: -2, suffix: "%" } } },
    },
    title: { text: base.title?.text, align: "right" },
  },
  {
    axes: { x: { line: shown, labels: shown }, y: { grid: shown } },
    legend: { groups: [{ id: "legend", position: "rm" }] },
    series: {
      S1: { pattern: "diagonal", label: { place: "legend" } },
      S2: { label: { place: "legend" } },
      S3: { label: { place: "legend" } },
    },
  },
];

/** Captions, legends and axes around the marks, in every orientation; dashes show the measured content. */
export function show(host: HTMLElement) {
  host.style.cssText = "display:grid;grid-template-columns:1fr 1fr;gap:32px;padding:32px;background:#fff";
  for (const example of examples) host.append(drawChart({ ...base, ...example }));
}

function drawChart(spec: ChartSpec): SVGSVGElement {
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  const { model, scales, viewport } = fitChartLayout(table, spec, { width: 620, height: 380 });
  svg.setAttribute("width", String(viewport.width));
  svg.setAttribute("height", String(viewport.height));
  svg.style.overflow = "visible";
  // The SVG has to be in the document before it is measured, because browsers give no useful text
  // sizes for detached elements. The caller's append later moves it into the grid.
  document.body.append(svg);

  const layers = createChartLayers(svg);
  paintChart(layers, model, scales);
  // Transitions are off so that the bounds describe final positions, not a stage on the way there.
  // The captions are drawn again for the frame that the measuring supplies.
  const bounds = withoutTransitions(() =>
    measureContentBounds(svg, viewport, scales.plot, (frame) => drawCaptions(layers.overlays, model, frame)),
  );
  // The key serves the join alone and is split off, so that just the box and its styling become
  // attributes.
  joinByKey(layers.focus, "rect.pv-content-bounds", [{ key: "bounds", ...bounds }], ({ key: _, ...box }) => ({
    ...box,
    fill: "none",
    stroke: "#cbd5e1",
    "stroke-dasharray": "2 3",
  }));
  return svg;
}
