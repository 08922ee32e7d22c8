/*
 * Builds one constant JSON Schema object that tells an agent which arguments a chart tool takes.
 * Small builders make the leaf schemas, the upper-case constants describe the nested arguments,
 * and `CHART_INPUT_SCHEMA` joins them under their argument names. The constants are evaluated
 * once, when the module loads, so each has to stand above the one that uses it. The choices for
 * `chart_type` and `legend` come from the imported lists, so a change to those lists changes the
 * schema too. Rules that depend on the chart type or tie two arguments together are told in the
 * descriptions, and `chart_type` is the sole argument required at the top level.
 */
import { CHART_INPUT_TYPES, LEGEND_INPUTS } from "./chartInputTypes";

/** The part of JSON Schema that hosts of agent tools are sure to understand. */
export interface JsonSchema {
  /**
   * An array means that the value may have one of several types: `vega_lite` takes text or an
   * object.
   */
  type?: string | readonly string[];
  title?: string;
  /**
   * Carries the rules that the other keywords here can't express, such as defaults and the chart
   * types an argument applies to, so its wording is part of the contract with the agent.
   */
  description?: string;
  /**
   * Readonly because `LEGEND_INPUTS` is declared `as const`: a mutable array type would not accept
   * it.
   */
  enum?: readonly string[];
  const?: string;
  properties?: Readonly<Record<string, JsonSchema>>;
  /**
   * A name listed under `properties` alone stays optional; it has to be repeated here to become
   * mandatory.
   */
  required?: readonly string[];
  /**
   * The schema for keys that `properties` doesn't name. `colors` needs it, since its keys are
   * series or category names that come with the data. Where it is left out, JSON Schema lets
   * unknown keys pass.
   */
  additionalProperties?: JsonSchema;
  /**
   * One schema for all elements. Rules about position, such as x, y and size being the three
   * series of a bubble chart, therefore stand in prose.
   */
  items?: JsonSchema;
  /**
   * Exactly one branch has to match, not at least one, so the branches must exclude each other.
   */
  oneOf?: readonly JsonSchema[];
  minItems?: number;
  /**
   * Both bounds are inclusive: a `progress` of 0 or 100 is accepted.
   */
  minimum?: number;
  maximum?: number;
}

/**
 * Spreading `undefined` adds no key, so `text()` gives just { type: "string" } and no empty
 * `description` reaches the agent. The builders for numbers and lists rely on the same trick.
 */
const text = (description?: string): JsonSchema => ({ type: "string", ...(description && { description }) });
/**
 * Returns a fresh object, which a caller may spread and extend, as `progress` does to add its
 * bounds. It lets fractions through; the indexes of an anchor are declared as "integer" instead.
 */
const number = (description?: string): JsonSchema => ({
  type: "number",
  ...(description && { description }),
});
/**
 * The description is mandatory here, unlike in the other builders: `JsonSchema` has no keyword for
 * a default, so what leaving a flag out means can be told in words alone.
 */
const flag = (description: string): JsonSchema => ({ type: "boolean", description });
/**
 * Sets no `minItems`, so an empty list is valid by this schema.
 */
const texts = (description?: string): JsonSchema => ({
  type: "array",
  items: { type: "string" },
  ...(description && { description }),
});

/**
 * One object shared by both ends of delta, cagr and level, so an edit changes all three. The
 * schema checks the lower bound of an index but can't check the upper one, which depends on the
 * table sent along: category_index 5 passes here even with three categories. Example: with values
 * [[10,12],[5,6]], category_index 1 alone means the total 12 + 6 = 18, while series_index 0 added
 * to it picks the 12.
 */
const ANCHOR_SCHEMA: JsonSchema = {
  type: "object",
  description:
    "A place on the data. Without series_index it is the total of the category. On stackedBar, stackedBar100 and waterfall, a delta or cagr with series_index measures that series' own values (not where it lies in the stack) and is labelled with its name, while the arrow still stands above the stack; on clusteredBar and line, series_index anchors to that one series, and an arrow among clustered bars of several series needs it.",
  properties: {
    series_index: { type: "integer", minimum: 0, description: "0-based index into table.series." },
    category_index: { type: "integer", minimum: 0, description: "0-based index into table.categories." },
  },
  required: ["category_index"],
};

/**
 * Makes one branch of the `oneOf` for annotations. `kind` must be both a constant and required: a
 * constant is checked only when the key is present, so without the requirement { from: 1, to: 2 }
 * would match band and axisBreak alike. The given properties are spread after `kind`, so one of
 * the same name would replace the constant.
 */
const annotation = (
  kind: string,
  description: string,
  properties: Record<string, JsonSchema>,
  required: string[],
): JsonSchema => ({
  type: "object",
  title: kind,
  description,
  properties: { kind: { const: kind }, ...properties },
  required: ["kind", ...required],
});

/**
 * The branches correspond to the members of `AnnotationInput`, but no type ties the two together,
 * so change both. `from` and `to` are anchors in delta, cagr and level, but plain numbers on the
 * value axis in band and axisBreak. The empty list for axisBreak leaves `kind` as its one required
 * key, which permits a break without a range. Example for its rule of thumb: with 10, 12 and 60
 * the ratio is 60 / 12 = 5, above 4, so the range to hide runs from 12 to just below 60.
 */
const ANNOTATIONS_SCHEMA: JsonSchema = {
  type: "array",
  description:
    "Plovinta's signature callouts, strongly encouraged wherever they clarify the story: delta between two key bars, cagr across a time series, refLine for a target/average, band for a value range, level for a bracketed range, axisBreak when one bar dwarfs the others. Scatter and bubble charts take refLine, band and axisBreak only.",
  items: {
    oneOf: [
      annotation(
        "delta",
        "Change between two anchors.",
        {
          from: ANCHOR_SCHEMA,
          to: ANCHOR_SCHEMA,
          mode: {
            type: "string",
            enum: ["abs", "pct"],
            description:
              "Leave out: the default is pct (relative change, +22%), like a hand-placed delta, and Plovinta itself switches to abs when either value is zero or negative or the unit is %. Send abs (difference in the chart's unit, +20) only when the user asks for the absolute difference.",
          },
        },
        ["from", "to"],
      ),
      annotation(
        "cagr",
        "Compound annual growth rate between two anchors. Only across yearly categories (2021, FY24…); for months, quarters or anything else use delta. `from` is the earlier year, `to` the later.",
        { from: ANCHOR_SCHEMA, to: ANCHOR_SCHEMA },
        ["from", "to"],
      ),
      annotation(
        "refLine",
        "Horizontal reference line at a target/average/threshold value.",
        { value: number(), label: text() },
        ["value"],
      ),
      annotation(
        "band",
        "A value range (target band, capacity limit) drawn as two reference lines, labelled once.",
        { from: number(), to: number(), label: text() },
        ["from", "to"],
      ),
      annotation(
        "level",
        "A bracketed level/range between two anchors.",
        { from: ANCHOR_SCHEMA, to: ANCHOR_SCHEMA, label: text() },
        ["from", "to"],
      ),
      annotation(
        "axisBreak",
        "Break of the value axis, so that one outlier bar stops dwarfing the rest. Use it whenever the largest value is more than about 4 times the second largest. from and to are the range to hide: from the top of the second-tallest bar to just below the outlier. Leave out both and the largest gap between the values is broken, with enough left of it that the outlier still shows above the cut. Not for donut, mekko or harveyBall. Only one per chart.",
        { from: number(), to: number() },
        [],
      ),
    ],
  },
};

/**
 * One shape serves all chart types, so the type-specific meaning of rows and cells is in the
 * description. Cells may be text because of "total", dates and formatted numbers. That `values`
 * has one row per series and one cell per category can't be expressed with these keywords.
 * Waterfall example: 100, 20, -30, "total" ends in a bar of 90. Mekko example: a column of 30 and
 * 10 is 40 wide and splits into 75% and 25%. The text is a template literal, so its line breaks,
 * and any indentation added to its lines, reach the agent.
 */
const TABLE_SCHEMA: JsonSchema = {
  type: "object",
  description: `The data, one row of values per series: values[seriesIndex][categoryIndex]. Send plain numbers; "1,234" and "12%" are read as 1234 and 12. Example: {"categories":["2023","2024"],"series":[{"name":"Revenue"}],"values":[[10,12]]}.
By chart_type:
- stackedBar, stackedBar100, mekko, waterfall: the first series is the top segment of each stack, the last one sits on the axis.
- waterfall: a cell may be "total" (or "e") to make its category a subtotal or the ending bar. That bar stands on the axis in the colour of totals, and its height is the sum of all categories before it, so send no number for it. Never make the first category a total: nothing comes before it. Give the opening category its real starting number.
- harveyBall: every value is how full that ball is, 0 to 100. Series are the rows, categories the columns.
- scatter: categories are the x values as text ("20", "45"); each series is one set of y values, one per x.
- bubble: categories are the names of the bubbles, and there are exactly three series, in this order: x, y, size.
- mekko: categories are the columns, series the segments that fill each column to 100%. The width of a column is the sum of its values, so send real sizes, not percentages.
- gantt: use \`gantt\` instead. A table works too, with one series per activity and exactly the categories "Start", "End" and "Milestone" (any order); cells are dates, ISO or natural language, or "" where there is none.`,
  properties: {
    categories: { type: "array", items: { type: "string" }, minItems: 1 },
    series: {
      type: "array",
      items: { type: "object", properties: { name: { type: "string" } }, required: ["name"] },
      minItems: 1,
    },
    values: {
      type: "array",
      items: { type: "array", items: { oneOf: [{ type: "number" }, { type: "string" }] } },
      minItems: 1,
    },
  },
  required: ["categories", "series", "values"],
};

/**
 * Only the name is required, because an activity may have a bar, a milestone or both. That `start`
 * and `end` belong together is said in the description, as `required` can't make one key depend on
 * another. The end day counts: 2026-01-05 to 2026-01-09 is a bar of five days, and "Q1 2026" as an
 * end means 31 March.
 */
const GANTT_ACTIVITY_SCHEMA: JsonSchema = {
  type: "object",
  properties: {
    name: text("Activity name."),
    start: text(
      'Bar start date — ISO ("2026-01-05") or natural language ("5 Jan 2026"). Give start and end together, or neither.',
    ),
    end: text(
      'The last day the bar covers (inclusive), same formats as start; "Q1 2026" or "March 2026" means its last day.',
    ),
    milestone: text("A single-day milestone date for this activity, same formats as start."),
    progress: {
      ...number("0-100 completion shading from the bar's left edge."),
      minimum: 0,
      maximum: 100,
    },
    planned: flag("Draws the bar as planned: a dashed outline without a fill."),
  },
  required: ["name"],
};

/**
 * Dates are plain strings to the schema, so their formats are explained in the description, which
 * also covers the nested `text()` fields that have none of their own. `calendar` requires neither
 * bound, so one may be given and the other fitted. A shade needs both dates and includes the last:
 * 2026-12-24 to 2026-12-26 covers three days.
 */
const GANTT_SCHEMA: JsonSchema = {
  type: "object",
  description:
    'The project plan for chart_type "gantt": one entry per activity, each with an optional bar (start + end) and/or a milestone date. Dates are ISO ("2026-01-05") or natural language ("5 Jan 2026", "Q1 2026").',
  properties: {
    activities: { type: "array", items: GANTT_ACTIVITY_SCHEMA, minItems: 1 },
    calendar: {
      type: "object",
      description:
        "The visible timeline, from its first to its last day. Omit either bound (or the whole object) to fit it to the activities/shades/dateLines given.",
      properties: { start: text(), end: text() },
    },
    shades: {
      type: "array",
      description:
        "Vertical bands across every row from one date to another (the last day covered), e.g. a freeze or holiday period.",
      items: {
        type: "object",
        properties: { from: text(), to: text(), label: text() },
        required: ["from", "to"],
      },
    },
    dateLines: {
      type: "array",
      description:
        'A vertical line + label at one date in the footer lane below the rows (e.g. a steering committee date). `date` may be "today".',
      items: { type: "object", properties: { date: text(), label: text() }, required: ["date"] },
    },
  },
  required: ["activities"],
};

/**
 * Rows are declared as bare objects because their keys are chosen by the sender: `key` and each
 * field's `id` must name them, a link the schema can't check. Example: key "region" and ids
 * "y2023" and "y2024" go with the row { region: "North", y2023: 10, y2024: 14 }. To plot the
 * difference, the sender adds a further field holding 4.
 */
const RECORDS_SCHEMA: JsonSchema = {
  type: "object",
  description:
    'chart_type "custom" only: record-shaped data, instead of `table`. One row per category; the Vega-Lite spec reads each field by its id. Every field may be a number or text. Precompute any derived column (difference, rank, ratio) into the rows, since the spec cannot calculate.',
  properties: {
    key: text('Row field holding the category name, e.g. "region".'),
    fields: {
      type: "array",
      description: "The other columns: id is the field name the spec uses, name the column header.",
      items: { type: "object", properties: { id: text(), name: text() }, required: ["id"] },
      minItems: 1,
    },
    rows: { type: "array", items: { type: "object" }, minItems: 1 },
  },
  required: ["key", "fields", "rows"],
};

/**
 * The arguments of every tool that makes a chart, as agents read them. What a chart type needs beyond
 * `chart_type` is left to `parseCreateChartInput`: not every host understands conditions in a schema.
 */
export const CHART_INPUT_SCHEMA = {
  type: "object",
  properties: {
    chart_type: {
      type: "string",
      enum: CHART_INPUT_TYPES,
      description:
        'Use a native type whenever one fits: native charts stay click-editable and keep annotations and label control. "custom" only for what no native type draws (dumbbell, slope, bump, heatmap, small multiples, ridgeline ...); it needs `vega_lite`.',
    },
    table: TABLE_SCHEMA,
    vega_lite: {
      type: ["string", "object"],
      description:
        'chart_type "custom" only: a Vega-Lite v5 specification, as JSON text or as an object. Its data is always { "name": "table" }, never inline values or a URL; without `records` the table arrives in long form with the fields category, series and value. No width, height or title: captions go into `title`, `subtitle` and `footnote`. Transforms allowed: aggregate, fold, bin, timeUnit, window, joinaggregate, stack, density, regression, loess, quantile, pivot, and filter as a predicate object; no calculate, no expressions. Colours only as the scale { "scheme": "plovinta" } or the tokens pv:1 to pv:8, pv:muted, pv:ink, pv:pos and pv:neg. Small multiples: facet plus top-level columns. A rejected specification comes back with its errors; fix them and send it again.',
    },
    label: text('chart_type "custom" only: short name of the chart kind, e.g. "Dumbbell".'),
    records: RECORDS_SCHEMA,
    gantt: GANTT_SCHEMA,
    title: text(
      "Chart title. Only when the user asks for one, where two charts on a slide have to be told apart, or where nothing else on the slide names what is measured.",
    ),
    subtitle: text("Line under the title. Only when the user asks for one."),
    footnote: text("Line under the chart, e.g. a data source. Only when the user asks for one."),
    orientation: {
      type: "string",
      enum: ["vertical", "horizontal"],
      description: '"horizontal" only applies to stackedBar, stackedBar100, clusteredBar, waterfall.',
    },
    annotations: ANNOTATIONS_SCHEMA,
    unit: text('Unit of every value, e.g. "EUR m", "%", "k units". "%" becomes a label suffix.'),
    x_unit: text(
      'Unit of a scatter/bubble chart\'s x values, e.g. "%". "%" becomes a label suffix on the x axis.',
    ),
    size_unit: text(
      'Unit of a bubble chart\'s size series, e.g. "EUR m". Bubble size has no axis of its own.',
    ),
    x_axis_title: text("Title under the x axis. Do not repeat the unit already in `x_unit`."),
    y_axis_title: text("Title beside the value axis. Do not repeat the unit already in `unit`."),
    highlight: {
      type: "object",
      description: "Series and/or category names to keep in brand colour; all others are greyed.",
      properties: { series: texts(), categories: texts() },
    },
    line_series: texts(
      'Combo chart: names of table series drawn as a line over the bars (stackedBar, stackedBar100, clusteredBar only), e.g. a rate or an average beside volumes. Put them last in the table; at least one series stays a bar. A line in another unit than the bars has it in its name ("Margin, %").',
    ),
    secondary_axis: flag(
      "With line_series: the lines get their own value axis on the right (default true). false plots them on the bars' axis.",
    ),
    center_label: {
      type: "object",
      description:
        'Donut only: a headline number in the hole with a small caption under it, e.g. {"value": "33", "caption": "N = 128"}.',
      properties: { value: text(), caption: text() },
      required: ["value"],
    },
    legend: {
      type: "string",
      enum: LEGEND_INPUTS,
      description:
        'Legend position, or "none" to hide it. Omit for the default (right for multi-series charts and donuts).',
    },
    value_labels: flag(
      "false hides the value labels on bars, slices and points; true shows them. Omit for the default.",
    ),
    value_axis: flag(
      "Value axis with numbers. Defaults to true; false hides it (bar, waterfall, line, scatter and bubble charts only).",
    ),
    gridlines: flag(
      "Light gridlines behind the marks. Defaults to true; false hides them (same chart types as value_axis).",
    ),
    colors: {
      type: "object",
      description:
        'Colour overrides by name: a series name, or in a one-series bar chart or donut a category name, to a hex or rgb() colour, e.g. {"Revenue": "#1F4E79"}. Omit to keep the brand palette.',
      additionalProperties: { type: "string" },
    },
    sort: {
      type: "string",
      enum: ["value", "none"],
      description:
        '"none" keeps the given order — use it for funnels, process steps and any sequence. Default sorts single-series bars and donuts largest-first, except when the categories already look like an ordered sequence (arrows, "Step"/"Stage"/day/week labels, weekdays, or numbers). "value" forces the sort even then.',
    },
  },
  required: ["chart_type"],
} as const satisfies JsonSchema;
