/*
 * Makes a whole chart from one number. The seed selects the type and starts the random sequence,
 * from which the size, the table, the changes and the ground are drawn in that order. The entries
 * of CHANGES then write into the spec one after another, so later ones see and may override what
 * earlier ones set. Since all draws share one sequence, an additional draw or a moved entry alters
 * the charts that existing seeds give.
 */
import { LABEL_POSITIONS, totalLabelPositions } from "../../src/chartToolbar/labelOptions";
import { buildChartModel } from "../../src/kernel/factory/buildChartModel";
import { usualValueFormat } from "../../src/kernel/factory/chartDefaults";
import { applyChartFont } from "../../src/kernel/model/chartFont";
import {
  type AxisSpec,
  BOTTOM_AXIS_TITLE_SLOTS,
  type ChartModel,
  type ChartSpec,
  type ChartType,
  type Label,
  type LabelPart,
  LEGEND_POSITIONS,
  type NumberFormat,
  type SeriesPlace,
  SIDE_AXIS_TITLE_SLOTS,
  type Table,
} from "../../src/kernel/model/chartModel";
import { PERCENT_FORMAT } from "../../src/kernel/model/numberFormat";
import { setSeriesLabelPlace, setSeriesShape } from "../../src/kernel/model/seriesSettings";
import { categoryTotals } from "../../src/kernel/values/stacks";
import { type Random, randomFrom } from "./random";
import { addAnnotations, addAxisBreak } from "./randomAnnotations";
import { randomTable } from "./randomTable";

/** A chart as it could stand on somebody's slide. The same seed always gives the same one. */
export interface RandomChart extends ChartModel {
  /**
   * Shown in the sweep's caption, so that a chart can be called up again by it.
   */
  seed: number;
  w: number;
  h: number;
  /** The colour of the slide. */
  ground: string;
  /** Descriptions of all changes from the defaults. */
  settings: string[];
}

/**
 * A type that is listed twice comes up twice as often. The list has 15 entries, so 15 consecutive
 * seeds cover it once.
 */
const TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "clusteredBar",
  "waterfall",
  "waterfall",
  "line",
  "line",
  "mekko",
  "donut",
  "scatter",
  "bubble",
  "gantt",
  "harveyBall",
];

/** Sizes on a slide of 960 × 540: all of it, a new chart, half a slide, a third, and a row of two. */
const SIZES = [
  [880, 400],
  [540, 310],
  [430, 360],
  [290, 340],
  [430, 200],
] as const;

const DARK_GROUND = "#101828";

export function randomChart(seed: number): RandomChart {
  const random = randomFrom(seed);
  // Taken from the seed itself rather than drawn, so that a run of seeds spreads evenly over the
  // types: seeds 9 and 24 are both mekkos.
  const type = TYPES[seed % TYPES.length];
  const [w, h] = random.pick(SIZES);
  // The table depends on the width, so the size has to be drawn before it.
  const table = randomTable(random, type, w);
  const harveyBall = { showXAxis: true, showYAxis: true, maxOverride: 4 };
  const model = buildChartModel({ chartType: type, table, harveyBall });
  const settings: string[] = [];
  for (const { name, share, types, change } of CHANGES) {
    // The chance is drawn before the type is checked, so an entry uses up this number even for
    // types that it doesn't suit.
    if (!random.chance(share) || !(types?.includes(type) ?? true)) continue;
    const detail = change(model.spec, random, model.table);
    // An empty detail leaves the bare name, as in "title"; otherwise the text reads like
    // "orientation: left". An undefined detail means that nothing was changed, and no entry is
    // listed.
    if (detail !== undefined) settings.push(`${name}${detail && `: ${detail}`}`);
  }
  const ground = random.chance(0.12) ? DARK_GROUND : "#ffffff";
  return { ...model, seed, w, h, ground, settings };
}

/**
 * A setting that a user may change. Changes the spec in place and returns a description; undefined if it doesn't
 * apply.
 */
interface Change {
  name: string;
  /** Share of the charts that get it. */
  share: number;
  /**
   * Without a list, the change suits every type.
   */
  types?: readonly ChartType[];
  change(spec: ChartSpec, random: Random, table: Table): string | undefined;
}

const BARS: readonly ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar", "waterfall"];
const WITH_AXES: readonly ChartType[] = [...BARS, "line", "scatter", "bubble", "mekko"];
/** New each time, as changes write into it. */
const shown = () => ({ visible: true });

/**
 * The order matters. The orientation comes before the axis title, which picks its slots by it; the
 * arrows come before the axis break, which is appended to them; and a number format replaces the
 * percent format where both set the value.
 */
const CHANGES: readonly Change[] = [
  {
    name: "title",
    share: 0.6,
    change: (spec, random) => {
      const text = random.pick([
        "Revenue",
        "EBIT by segment",
        "Services lift the result in all regions but one",
      ]);
      spec.title = { text, align: random.pick(["left", "left", "center"]) };
      if (random.chance(0.6)) spec.subtitle = { text: "€ million, 2025" };
      return "";
    },
  },
  {
    name: "footnote",
    share: 0.12,
    change: (spec) => {
      spec.footnote = { text: "Source: annual report 2025; figures for the last period are preliminary" };
      return "";
    },
  },
  {
    name: "orientation",
    share: 0.25,
    types: [...BARS, "line"],
    change: (spec, random) => {
      // Repeated choices are weights: "right" comes up in three of five cases.
      spec.orientation = random.pick(["right", "right", "right", "left", "top"]);
      return spec.orientation;
    },
  },
  { name: "series names", share: 0.35, types: [...BARS, "line", "mekko", "donut"], change: placeNames },
  { name: "value axis", share: 0.3, types: [...BARS, "line", "mekko"], change: showValueAxis },
  { name: "axis end", share: 0.15, types: WITH_AXES, change: fixAxisEnd },
  {
    name: "x axis end",
    share: 0.15,
    types: ["scatter", "bubble"],
    change: (spec, random, { series }) => {
      // With a largest x of 40, the axis ends at 24, 200 or 4,000: the first leaves points out,
      // the others crowd them together at the start.
      const max = Math.max(...series.flatMap(({ x }) => x ?? []).map(Number)) * random.pick([0.6, 5, 100]);
      spec.axes = { ...spec.axes, x: { ...spec.axes?.x, max } };
      return String(max);
    },
  },
  { name: "axis title", share: 0.2, types: WITH_AXES, change: titleAxis },
  {
    name: "running totals",
    share: 0.3,
    types: ["waterfall"],
    change: (spec) => {
      spec.waterfallTotals = "running";
      return "";
    },
  },
  { name: "labels", share: 0.15, types: BARS, change: placeLabels },
  {
    name: "values",
    share: 0.5,
    types: ["line"],
    change: (spec) => {
      spec.labels = { ...spec.labels, points: shown() };
      return "";
    },
  },
  {
    name: "slice labels",
    share: 0.3,
    types: ["donut"],
    change: (spec, random) => {
      spec.donut = {
        holePercent: random.pick([0, 50, 70]),
        sliceLabels: random.pick(["inside", "outside", "callout"]),
        centerText: random.pick(["none", "total"]),
      };
      return spec.donut.sliceLabels;
    },
  },
  { name: "arrows", share: 0.3, types: WITH_AXES, change: addAnnotations },
  { name: "axis break", share: 0.1, types: WITH_AXES, change: addAxisBreak },
  {
    name: "line over bars",
    share: 0.15,
    types: ["stackedBar", "stackedBar100", "clusteredBar"],
    change: addLine,
  },
  {
    name: "percent",
    share: 0.12,
    types: ["stackedBar", "clusteredBar", "line"],
    change: (spec, _, table) => {
      const cells = table.values.flat().map(Number);
      // Only data within ±1 can be read as shares. Cells with text become NaN, which passes this
      // test.
      if (cells.some((cell) => Math.abs(cell) > 1)) return undefined;
      spec.formats = { ...spec.formats, value: PERCENT_FORMAT };
      return "";
    },
  },
  { name: "number format", share: 0.2, types: [...WITH_AXES, "donut"], change: formatNumbers },
  {
    name: "order",
    share: 0.08,
    types: ["stackedBar", "clusteredBar"],
    change: (spec, random) => {
      // The table keeps its own order, which is why figureFaults applies this setting before it
      // looks up a cell.
      spec.categoryOrder = random.pick(["reverse", "descending", "ascending"]);
      return spec.categoryOrder;
    },
  },
  {
    name: "text size",
    share: 0.15,
    change: (spec, random) => {
      // Spreading the old settings keeps whatever else the text has, and a new object leaves one
      // that might be shared untouched.
      spec.text = { ...spec.text, size: random.pick([10, 11, 12, 16, 18]) };
      return String(spec.text.size);
    },
  },
  {
    name: "font",
    share: 0.2,
    change: (spec, random) => {
      const font = random.pick(["Arial", "Arial", "Verdana", "Times New Roman", "Courier New"]);
      applyChartFont(spec, font);
      return font;
    },
  },
  {
    name: "gap width",
    share: 0.12,
    types: BARS,
    change: (spec, random) => {
      spec.bars = { gapWidth: random.pick([20, 50, 150, 300]) };
      return `${spec.bars.gapWidth} %`;
    },
  },
  { name: "label content", share: 0.12, types: BARS, change: fillLabels },
];

/**
 * Puts all series names in one place. Only a legend needs a position as well; names at the start
 * or end return early.
 */
function placeNames(spec: ChartSpec, random: Random, { series }: Table) {
  const place: SeriesPlace = random.pick(["legend", "legend", "legend", "start", "end"]);
  const ids = series.map(({ id }) => id);
  setSeriesLabelPlace(spec, ids, place);
  if (place !== "legend") return place;
  const position = random.pick(LEGEND_POSITIONS);
  spec.legend = { ...spec.legend, groups: [{ id: "legend", position }] };
  return position;
}

function showValueAxis(spec: ChartSpec, random: Random) {
  const hasGrid = random.chance(0.6);
  // The labels are spread again below, so that making them visible doesn't drop their other
  // settings.
  const { labels } = spec.axes?.y ?? {};
  const y: AxisSpec = {
    ...spec.axes?.y,
    line: shown(),
    labels: { ...labels, visible: true },
    grid: { visible: hasGrid },
  };
  spec.axes = { ...spec.axes, y };
  return hasGrid ? "with a grid" : "";
}

function fixAxisEnd(spec: ChartSpec, random: Random, table: Table) {
  // The two types measure shares differently: the end at 80 % is 80 for the stacked bars and 0.8
  // for a mekko.
  if (spec.type === "stackedBar100" || spec.type === "mekko") {
    spec.axes = {
      ...spec.axes,
      y: { ...spec.axes?.y, ...(spec.type === "mekko" ? { max: 0.8 } : { max: 80 }) },
    };
    return "80 %";
  }
  const isStacked = spec.type === "stackedBar";
  // A stacked bar reaches up to its total, not to its largest cell: three cells of 40 need an axis
  // up to 120.
  const levels = isStacked
    ? categoryTotals(table, spec)
    : table.values.flat().map(Number).filter(Number.isFinite);
  const end = random.pick(["min", "max", "max"] as const);
  // With a highest level of 120, the axis starts at 36 or 84, or ends at 72 or 180. All but the
  // last cut into the highest bar or line.
  const share = end === "min" ? random.pick([0.3, 0.7]) : random.pick([0.6, 1.5]);
  const value = Number((Math.max(0, ...levels) * share).toPrecision(2));
  // Without any level above zero there is nothing to take a share of, so the axis stays as it is.
  if (value === 0) return undefined;
  spec.axes = { ...spec.axes, y: { ...spec.axes?.y, [end]: value } };
  return `${end} ${value}`;
}

function titleAxis(spec: ChartSpec, random: Random) {
  const name = random.pick(["x", "y"] as const);
  const isUpright = !["left", "right"].includes(spec.orientation ?? "bottom");
  // In an upright chart y runs along the side and x along the bottom; in a lying one they swap.
  // The comparison covers both: x in a lying chart is false === false and gets the side slots.
  const slots = (name === "y") === isUpright ? SIDE_AXIS_TITLE_SLOTS : BOTTOM_AXIS_TITLE_SLOTS;
  const position = random.pick(slots);
  // Only titles at the side can be turned; for the others the chance isn't even drawn.
  const rotation = slots === SIDE_AXIS_TITLE_SLOTS && random.chance(0.5) ? -90 : 0;
  const text = random.pick(["Price", "Financial year", "Revenue in € million"]);
  spec.axes = { ...spec.axes, [name]: { ...spec.axes?.[name], title: { text, position, rotation } } };
  return `${name} ${position}${rotation ? " turned" : ""}`;
}

function placeLabels(spec: ChartSpec, random: Random) {
  // The positions are paired with their family, as totals offer a choice that depends on the spec.
  const [family, positions] = random.pick([
    ["segments", LABEL_POSITIONS],
    ["totals", totalLabelPositions(spec)],
  ] as const);
  const [, position] = random.pick(positions);
  const label: Label = { ...spec.labels?.[family], position };
  spec.labels = { ...spec.labels, [family]: label };
  return `${family} ${position}`;
}

/** What the menu for the content of labels offers beside the bare value. */
function fillLabels(spec: ChartSpec, random: Random) {
  const family = random.pick(["segments", "totals"] as const);
  const text = (content: string): LabelPart => ({ kind: "text", text: content });
  const template = random.pick<LabelPart[]>(
    family === "totals"
      ? [
          [{ kind: "value" }, text("\n"), { kind: "category" }],
          [{ kind: "value" }, text(" million")],
        ]
      : [
          [{ kind: "value" }, text(" ("), { kind: "percent" }, text(")")],
          [{ kind: "series" }, text(" "), { kind: "value" }],
        ],
  );
  // Only the template is replaced, so a position set by placeLabels stays.
  spec.labels = { ...spec.labels, [family]: { ...spec.labels?.[family], template } };
  return `${family} ${template.map(({ kind }) => kind).join(" ")}`;
}

function addLine(spec: ChartSpec, random: Random, { series }: Table) {
  const last = series.at(-1);
  // With a single series, no bars would be left under the line.
  if (!last || series.length < 2) return undefined;
  setSeriesShape(spec, last.id, "line");
  if (random.chance(0.5)) spec.labels = { ...spec.labels, points: shown() };
  return last.name;
}

/** As users set them, on top of the magnitude that the data call for. */
const FORMATS: readonly NumberFormat[] = [
  { prefix: "€ " },
  { prefix: "$", decimals: 1, trim: false },
  { suffix: " Mio. €", decimals: 1 },
  { decimals: 2, trim: false, showZero: true },
  { sign: "always", decimals: 1 },
  { grouping: false, magnitude: 0, suffix: "", decimals: 0 },
];

function formatNumbers(spec: ChartSpec, random: Random, table: Table) {
  // The picked format is spread last and wins over the usual one. The last entry of FORMATS relies
  // on this to undo the magnitude and suffix that the data call for.
  const format = random.chance(0.2) ? "sheet" : { ...usualValueFormat(table), ...random.pick(FORMATS) };
  // For these three types the format goes to the total instead of the value.
  const role =
    spec.type === "donut" || spec.type === "mekko" || spec.type === "stackedBar100" ? "total" : "value";
  spec.formats = { ...spec.formats, [role]: format };
  return JSON.stringify(format);
}
