/*
 * Builds the finished table and specification of a checked input, with notes on what was ignored
 * or left out. Plans and custom charts go to their own builders and only get fonts and text
 * colours here. The other types run through fixed steps that change one shared `spec` in place:
 * sort and propose, build, caption, annotate, colour, style, then fonts, frame rules and axis
 * titles. The order matters, because later steps read what earlier ones wrote; axis titles, for
 * example, take over the font of the axis labels. Each step hands its notes back to
 * `dataChartModel`, which gathers them for the result.
 */
import { contrastRatio, readableTextColor } from "../base/color";
import { BALL_BACKGROUND, fitHarveyBalls } from "../chart/marks/harveyBallGeometry";
import { DEFAULT_FONT_SIZE } from "../chart/textDefaults";
import type { ChartStyleRules } from "../deck/style/chartRules";
import { buildChartModel } from "../kernel/factory/buildChartModel";
import { DEFAULT_ACCENT_COLOR } from "../kernel/factory/chartDefaults";
import { applyChartFont, applyChartFontSize } from "../kernel/model/chartFont";
import {
  type AxisSpec,
  type ChartSpec,
  type ChartType,
  type ColorValue,
  type HarveyBallSpec,
  isHorizontalSpec,
  pointKey,
  type Table,
  takesAnnotations,
} from "../kernel/model/chartModel";
import { patchPointSpec, patchSeriesSpec } from "../kernel/model/specOverrides";
import { donutToSeriesTable, normalizeDonut } from "../kernel/values/donutTable";
import { isScatterLike } from "../kernel/values/pointTable";
import { annotationToSpec } from "./annotationSpecs";
import { applyChartStyle } from "./applyChartStyle";
import type { ChartArgsResult } from "./chartArgsResult";
import { type ChartInput, type DataChartInput, HORIZONTAL_TYPES } from "./chartInputTypes";
import { applyCaptions, customChartModel, tableWithIds } from "./customChart";
import { applyFrameRules, type ChartFrame } from "./frameRules";
import { ganttChartModel } from "./ganttChart";
import { fail } from "./inputChecks";
import { proposeAxisBreak, proposeGrowthCallout } from "./proposals";
import { sortCategoriesByValue } from "./valueSort";

/**
 * An axis colour with less contrast than this against the assumed slide background gives way to
 * the text colour in axis titles.
 */
const MIN_TITLE_CONTRAST = 3;
/** From this contrast on, the filled part of a Harvey ball stands out from the empty one. */
const LEAST_SHARE_CONTRAST = 2;

export interface ChartArgsOptions {
  /** False refuses charts drawn from a specification of their own; true by default. */
  allowCustom?: boolean;
  /** Proposes a growth callout and an axis break where the input has no annotations; false by default. */
  autoCallout?: boolean;
  /** The subtitle names the unit, and the axes of a bubble chart; true by default. */
  deriveCaptions?: boolean;
}

/**
 * The finished chart of an input that `parseCreateChartInput` has checked. Throws a sentence for its sender
 * when a specification or a colour's name can't be used. Without a frame, nothing is left out for want of room.
 */
export function chartArgsToModel(
  input: ChartInput,
  rules: ChartStyleRules,
  frame?: ChartFrame,
  options: ChartArgsOptions = {},
): ChartArgsResult {
  if (input.chart_type === "custom" && options.allowCustom === false) {
    fail("Custom charts are turned off for this account; use a native chart type");
  }
  if (input.chart_type !== "gantt" && input.chart_type !== "custom") {
    return dataChartModel(input, rules, frame, options);
  }
  const result =
    input.chart_type === "gantt" ? ganttChartModel(input, rules, frame) : customChartModel(input);
  if (rules.font) applyChartFont(result.spec, rules.font);
  // A missing size counts as 0, so without a rule the comparison below fails and the plan keeps
  // its own sizes.
  const { fontSize = 0 } = rules;
  // The names of a plan's rows are read like text: only a company with larger figures changes their size.
  if (input.chart_type === "gantt" && fontSize > DEFAULT_FONT_SIZE) applyChartFontSize(result.spec, fontSize);
  // Only the text colour is passed, so the axis and grid lines of a plan keep theirs.
  if (input.chart_type === "gantt" && rules.isRanked) applyTextColors(result.spec, { text: rules.text });
  return result;
}

function dataChartModel(
  given: DataChartInput,
  rules: ChartStyleRules,
  frame: ChartFrame | undefined,
  { autoCallout = false, deriveCaptions = true }: ChartArgsOptions,
): ChartArgsResult {
  const sorted = sortCategoriesByValue(given);
  // An empty list counts as annotations too, since `[]` is truthy: a sender who gives one gets no
  // proposals.
  const proposes = autoCallout && !sorted.annotations;
  const callout = proposes ? proposeGrowthCallout(sorted) : undefined;
  const axisBreak = proposes ? proposeAxisBreak(sorted) : undefined;
  const proposed = [callout, axisBreak].filter((annotation) => annotation !== undefined);
  // Proposals join the input as ordinary annotations, so `addAnnotations` treats them just like
  // those of a sender.
  const input = proposed.length > 0 ? { ...sorted, annotations: proposed } : sorted;

  const { table, spec } = newChart(input, rules);
  const notes = [...ringNotes(input.chart_type, input.table), ...clusterNotes(input)];
  // A type outside `HORIZONTAL_TYPES` stays upright, without a note.
  if (input.orientation === "horizontal" && HORIZONTAL_TYPES.includes(spec.type)) spec.orientation = "right";
  // The subtitle of a bubble chart tells all its units, with what each of them measures, if that has names.
  const hasNames = spec.type === "bubble" && input.table.series[0]?.name !== "x";
  // A percent sign is never derived as a subtitle.
  const saysUnit = deriveCaptions && input.unit !== "%" && !hasNames;
  const unit = saysUnit ? input.unit : undefined;
  // The sender's subtitle wins over the unit. Since `??` only replaces a missing value, an empty
  // subtitle wins as well.
  applyCaptions(spec, { ...input, subtitle: input.subtitle ?? unit });
  notes.push(...addAnnotations(spec, table, input));
  applyPalette(spec, table, input, rules);
  const styled = applyChartStyle(spec, table, input, rules, deriveCaptions);
  notes.push(...styled.notes);
  if (rules.font) applyChartFont(spec, rules.font);
  if (rules.fontSize) applyChartFontSize(spec, rules.fontSize);
  // The frame rules see the fonts and sizes set above, but not yet the axis titles that the input
  // asks for.
  if (frame) notes.push(...applyFrameRules(spec, table, frame));
  applyAxisTitles(spec, input, rules, deriveCaptions);
  if (frame) limitBallSize(spec, table, frame);

  // A proposal is reported only if its annotation is still in the spec at the end; a type that
  // takes no annotations, for instance, has dropped it by now. The match is by type, so a
  // callout's `kind` must equal the `type` of its annotation in the spec.
  const drawn = new Set(spec.annotations?.map(({ type }) => type));
  // A donut is normalised last because `applyPalette` colours its slices by category index in the
  // first series.
  return {
    ...normalizeDonut({ table, spec }),
    notes,
    facts: styled.facts,
    ...(callout && drawn.has(callout.kind) && { autoCallout: callout.kind, callout }),
    ...(axisBreak && drawn.has("axisBreak") && { axisBreak }),
  };
}

/** The chart as the factory makes it; a donut has its slices as categories until it is finished. */
function newChart(input: DataChartInput, rules: ChartStyleRules): { table: Table; spec: ChartSpec } {
  const { chart_type: chartType } = input;
  const loose = tableWithIds(input);
  // The factory expects "e" where the input says "total": a row [10, 5, "total"] is passed on as
  // [10, 5, "e"].
  const values = loose.values.map((row) => row.map((cell) => (cell === "total" ? "e" : cell)));
  const harveyBall = chartType === "harveyBall" ? harveyBallBlock(rules) : undefined;
  const { table, spec } = buildChartModel({ chartType, table: { ...loose, values }, harveyBall });
  return { table: chartType === "donut" ? donutToSeriesTable(table, "s1") : table, spec };
}

/** Series over several categories would need several rings. */
export function ringNotes(
  type: ChartType,
  { series, categories }: { series: readonly unknown[]; categories: readonly string[] },
): string[] {
  // With a single series or a single category the whole table fits in one ring, so there is
  // nothing to report.
  if (type !== "donut" || series.length < 2 || categories.length < 2) return [];
  return [
    `a donut has one ring: its slices are the series in "${categories[0]}", the other categories are left out`,
  ];
}

function clusterNotes({ chart_type: type, table, line_series: lines = [] }: DataChartInput): string[] {
  // The difference is the number of series that stay bars. Two series with one line leave one bar
  // per cluster, which gets the note; three series with one line leave two bars and no note.
  if (type !== "clusteredBar" || lines.length === 0 || table.series.length - lines.length > 1) return [];
  return [
    "clusters keep a place for the line, so the bars stand beside their names: stackedBar draws them in the middle",
  ];
}

function harveyBallBlock({ series }: ChartStyleRules): HarveyBallSpec {
  const isSeen = (color: string) => contrastRatio(color, BALL_BACKGROUND) >= LEAST_SHARE_CONTRAST;
  // The first two colours are tried last: of [a, b, c, d] the order is c, d, a, b. With two
  // colours or fewer the list is empty, and the default accent is used, as it is when no colour
  // stands out enough.
  const usual = series.length > 2 ? [...series.slice(2), ...series.slice(0, 2)] : [];
  const color = usual.find(isSeen) ?? DEFAULT_ACCENT_COLOR;
  return {
    showXAxis: true,
    showYAxis: true,
    gapPx: 12,
    defaultFill: color,
    defaultStroke: color,
    defaultStrokeWidth: 1.6,
    maxOverride: 100,
  };
}

function addAnnotations(spec: ChartSpec, table: Table, { annotations, unit }: DataChartInput): string[] {
  if (!annotations?.length) return [];
  // Annotations on a type without them cost a note, not an error, so the chart is still made.
  if (!takesAnnotations(spec)) return [`annotations do not apply to a ${spec.type} chart; ignored`];
  const added = annotations.flatMap((annotation) => annotationToSpec(annotation, spec, table, unit));
  // Annotations that the spec already has are kept, in front of the new ones.
  spec.annotations = [...(spec.annotations ?? []), ...added];
  return [];
}

const LARGEST_BALL_PX = 48;
/**
 * Slice colours for rules without series colours. They refer to accent slots, not to fixed
 * colours, and a fifth slice starts again with accent 3.
 */
const SLICE_SLOTS: readonly ColorValue[] = [{ accent: 3 }, { accent: 2 }, { accent: 4 }, { accent: 1 }];

function applyPalette(spec: ChartSpec, table: Table, input: DataChartInput, rules: ChartStyleRules): void {
  const { series, ownRamp, text } = rules;
  // Needs at least one colour, because the index below is taken modulo the length of the list.
  const own = ownRamp && series.length > 0 ? series : undefined;
  if (spec.type === "donut") {
    // There are three cases: no series colours gives the accent slots, a ramp of its own gives
    // those colours, and series colours without such a ramp leave the slices as the factory made
    // them.
    const colors = series.length === 0 ? SLICE_SLOTS : own;
    table.categories.forEach((_, i) => {
      if (colors) patchPointSpec(spec, pointKey(table.series[0].id, i), { fill: colors[i % colors.length] });
    });
    if (input.center_label) {
      // A hole of 0 is replaced as well, because of `||`: the label needs a hole to stand in, so
      // it gets 55 percent.
      spec.donut = {
        ...spec.donut,
        holePercent: spec.donut?.holePercent || 55,
        centerLabel: { ...input.center_label, ...(text && { color: text }) },
      };
    }
  } else if (own) {
    table.series.forEach(({ id }, i) => {
      // Colours repeat when they run out: with three of them, the fourth series gets the first
      // again.
      patchSeriesSpec(spec, id, { color: own[i % own.length] });
    });
  }
  applyTextColors(spec, rules);
}

function applyTextColors(
  spec: ChartSpec,
  { text, axis: line }: Pick<ChartStyleRules, "text" | "axis">,
): void {
  // Only parts that the axis already has are recoloured, so a colour rule can't switch on a
  // missing grid or missing labels. The nested blocks are replaced by copies, so an object that is
  // also held elsewhere keeps its colour.
  const recolored = (axis: AxisSpec): AxisSpec => ({
    ...axis,
    ...(line && axis.line && { line: { ...axis.line, style: { ...axis.line.style, color: line } } }),
    ...(line && axis.grid && { grid: { ...axis.grid, style: { ...axis.grid.style, color: line } } }),
    ...(text && axis.labels && { labels: { ...axis.labels, style: { ...axis.labels.style, color: text } } }),
  });
  for (const name of ["x", "y", "y2"] as const) {
    const axis = spec.axes?.[name];
    if (axis) spec.axes = { ...spec.axes, [name]: recolored(axis) };
  }
  for (const family of ["totals", "segments", "points", "categories"] as const) {
    const label = spec.labels?.[family];
    if (text && label) {
      spec.labels = { ...spec.labels, [family]: { ...label, style: { ...label.style, color: text } } };
    }
  }
}

/** Left to fill their frame, a few balls would be as large as pie charts. */
function limitBallSize(spec: ChartSpec, table: Table, { w: width, h: height }: ChartFrame): void {
  if (spec.type !== "harveyBall") return;
  const { diameter } = fitHarveyBalls({ width, height }, spec.harveyBall, table);
  // A fitted diameter of 60 is pinned to 48, while one of 30 sets nothing and the balls go on
  // fitting their frame.
  if (diameter > LARGEST_BALL_PX) spec.harveyBall = { ...spec.harveyBall, ballPx: LARGEST_BALL_PX };
}

function applyAxisTitles(
  spec: ChartSpec,
  input: DataChartInput,
  rules: ChartStyleRules,
  deriveCaptions: boolean,
): void {
  // Without derived captions the subtitle doesn't name the units of a bubble chart, so its axes
  // have to.
  const derived = spec.type === "bubble" && !deriveCaptions ? bubbleAxisTitles(input) : undefined;
  const titles = { x: input.x_axis_title ?? derived?.x, y: input.y_axis_title ?? derived?.y };
  for (const name of ["x", "y"] as const) {
    const text = titles[name];
    const axis = spec.axes?.[name];
    if (text) {
      // The font family comes from the axis labels, which is why this step must follow
      // `applyChartFont`.
      const style = {
        fontSize: 12,
        fontFamily: axis?.labels?.style?.fontFamily ?? "Arial, sans-serif",
        fontWeight: "normal" as const,
        color: axisTitleColor(rules),
      };
      // In an upright chart the x axis runs along the bottom (false === false), in a horizontal
      // one the y axis does (true === true). Only that axis has its title placed below.
      const runsAlongBottom = isHorizontalSpec(spec) === (name === "y");
      const title = { text, style, ...(runsAlongBottom && { position: "belowMiddle" as const }) };
      // If the spec lacks this axis, it gets one that holds just the title.
      spec.axes = { ...spec.axes, [name]: { ...axis, title } };
    } else if (axis?.title && isScatterLike(spec.type)) {
      // New point charts have sample titles for the user to replace, which nobody would do here.
      const { title: _, ...untitled } = axis;
      spec.axes = { ...spec.axes, [name]: untitled };
    }
  }
}

function bubbleAxisTitles({ table, x_unit, unit }: DataChartInput): { x: string; y: string } {
  // The first series holds the x values and must exist; a missing second one is called "y". A name
  // "Price" with the unit "EUR" gives "Price, EUR".
  const [x, y] = table.series;
  const withUnit = (name: string, ofAxis: string | undefined) => (ofAxis ? `${name}, ${ofAxis}` : name);
  return { x: withUnit(x.name, x_unit), y: withUnit(y?.name ?? "y", unit) };
}

/** The colour of the axes, unless that is a pale line's, too faint to read as text. */
function axisTitleColor({ axis, text }: ChartStyleRules): string {
  if (!axis) return "rgba(0,0,0,0.65)";
  // If white can't be read on the text colour, that colour is light, so the slides are taken to be
  // dark and the axis colour is measured against black.
  const isForDarkSlides = text !== undefined && readableTextColor(text) !== "#fff";
  const isFaint = contrastRatio(axis, isForDarkSlides ? "#000000" : "#ffffff") < MIN_TITLE_CONTRAST;
  // Without a text colour to fall back on, even a faint axis colour is kept.
  return isFaint && text ? text : axis;
}
