// The properties of a chart that are picked from a list, switched or coloured, in place of being typed.
import { type ChartModel, pointKeySeriesId, type SeriesSpec } from "../../../kernel/model/chartModel";
import { isAccentRef, resolveColor } from "../../../kernel/model/palette";
import { seriesShape } from "../../../kernel/model/seriesSettings";
import { isScatterLike } from "../../../kernel/values/pointTable";
import { DEFAULT_GANTT_DATE_FORMAT, GANTT_DATE_FORMATS } from "../../../models/gantt/ganttDates";
import { GANTT_SCALE_FORMATS, GANTT_SCALE_KINDS } from "../../../models/gantt/ganttScales";
import { colorOptions, editorAccentColors } from "../../colors/colorOptions";
import type { PathKey } from "../modelTyping";
import { humanizeName } from "../propertyLabels";
import { labelPositionChoices, labelTemplateChoices } from "./labelChoices";
import { LINE_STYLE_OPTIONS } from "./lineOptions";
import { choicesOf, type PropertyOptionSpec } from "./optionSpec";

const WHOLE_CATEGORY = "Category (Total)";
const ENABLED = choicesOf(["Enabled", true], ["Disabled", false]);
const ON_UNLESS_OFF: PropertyOptionSpec = {
  control: "toggle",
  options: ENABLED,
  serialize: (value) => String(value !== false),
};
const CHANGE_MODES = choicesOf(["Absolute", "abs"], ["Percent", "pct"]);
const GANTT_MARKERS = choicesOf(["Diamond", "diamond"], ["Triangle", "triangle"], ["Circle", "circle"]);

export const LINE_MARKERS: readonly (readonly [string, SeriesSpec["marker"]])[] = [
  ["None", "none"],
  ["Circle", "circle"],
  ["Square", "square"],
  ["Diamond", "diamond"],
  ["Triangle", "triangle"],
];

export const CHART_FONTS = choicesOf(
  ["Arial", "Arial, sans-serif"],
  ["Inter", "Inter, sans-serif"],
  ["Inter Tight", '"Inter Tight", Inter, sans-serif'],
  ["Helvetica", '"Helvetica Neue", Helvetica, Arial, sans-serif'],
  ["Verdana", "Verdana, Geneva, sans-serif"],
  ["Tahoma", "Tahoma, Geneva, sans-serif"],
  ["Trebuchet MS", '"Trebuchet MS", Helvetica, sans-serif'],
  ["Georgia", "Georgia, serif"],
  ["Times New Roman", '"Times New Roman", Times, serif'],
  ["Courier New", '"Courier New", Courier, monospace'],
);

/** Keyed by "Type.property", or by the name of a type alone. */
export const PROPERTY_OPTIONS: Readonly<Record<string, PropertyOptionSpec>> = {
  "Anchor.categoryIndex": {
    label: "Category",
    options: ({ root }) => root.table.categories.map((label, value) => ({ label, value })),
    serialize: (value, { root }) => root.table.categories[Number(value)] ?? String(value),
  },
  "Anchor.seriesId": {
    label: "Series",
    options: ({ root }) => [
      { label: WHOLE_CATEGORY, value: undefined },
      ...root.table.series.map(({ id, name }) => ({ label: name || id, value: id })),
    ],
    serialize: (value, { root }) =>
      value ? root.table.series.find(({ id }) => id === value)?.name || String(value) : WHOLE_CATEGORY,
  },
  "Label.position": { ...list("Position", "auto", labelPositionChoices), describe: humanizeName },
  "Label.template": { label: "Content", options: labelTemplateChoices },
  "GanttSpec.dateFormat": list("Date Format", DEFAULT_GANTT_DATE_FORMAT, formatChoices(GANTT_DATE_FORMATS)),
  "GanttScale.format": {
    label: "Format",
    options: ({ path }) => {
      const kind = GANTT_SCALE_KINDS.find((each) => each === path[4]);
      return kind ? formatChoices(GANTT_SCALE_FORMATS[kind]) : [];
    },
  },

  "DonutSpec.sliceLabels": list(
    "Slice Labels",
    "inside",
    choicesOf(["Inside", "inside"], ["Outside", "outside"], ["Callout", "callout"], ["Off", "off"]),
  ),
  "DonutSpec.centerText": list(
    "Center Text",
    "none",
    choicesOf(["None", "none"], ["Total", "total"], ["Largest %", "pct"]),
  ),
  "AxisTitleSpec.rotation": list(
    "Rotation",
    0,
    choicesOf(["90° counter-clockwise", -90], ["Horizontal", 0], ["90° clockwise", 90]),
  ),
  "ChartCaptionSpec.align": list(
    "Alignment",
    "left",
    choicesOf(["Left", "left"], ["Center", "center"], ["Right", "right"]),
  ),
  "DeltaAnno.mode": list("Show as", "pct", CHANGE_MODES),
  "LevelAnno.mode": list("Reads as", "pct", CHANGE_MODES),
  "AxisBreakAnno.style": list("Cut mark", "slash", choicesOf(["Slanted", "slash"], ["Wavy", "wave"])),
  "Anchor.at": list(
    "Anchor Position",
    "top",
    choicesOf(["Top", "top"], ["Middle", "middle"], ["Bottom", "bottom"], ["Start", "start"], ["End", "end"]),
  ),
  "Anchor.corner": list(
    "Corner",
    "auto",
    choicesOf(
      ["Centre (auto)", undefined],
      ["Top-left", "topLeft"],
      ["Top-right", "topRight"],
      ["Bottom-left", "bottomLeft"],
      ["Bottom-right", "bottomRight"],
    ),
  ),
  "AgendaSpec.layout": list("Layout", "list", choicesOf(["List", "list"], ["Blocks", "blocks"])),
  "AgendaSpec.numbering": list(
    "Numbering",
    "padded",
    choicesOf(
      ["01", "padded"],
      ["1", "decimal"],
      ["A", "letter"],
      ["I", "roman"],
      ["•", "bullet"],
      ["Custom", "custom"],
      ["None", "none"],
    ),
  ),
  "AgendaSpec.marker": list(
    "Marker",
    "text",
    choicesOf(["Text", "text"], ["Circle", "circle"], ["Square", "square"]),
  ),
  "AgendaSpec.style": list("Style", "plain", choicesOf(["Plain", "plain"], ["Boxes", "boxes"])),
  "SeriesSpec.marker": list("Marker", "none", choicesOf(...LINE_MARKERS)),
  "GanttBar.form": list(
    "Form",
    "box",
    choicesOf(["Box", "box"], ["Chevron", "chevron"], ["Dashed", "dashed"]),
  ),
  "GanttMilestone.marker": list("Marker", "triangle", GANTT_MARKERS),
  "GanttFooterMilestone.marker": list("Marker", "triangle", [
    ...GANTT_MARKERS,
    { label: "None (date line)", value: "none" },
  ]),
  "GanttCalendar.weekStartsOn": list(
    "Week Starts On",
    1,
    choicesOf(["Monday", 1], ["Sunday", 0], ["Saturday", 6]),
  ),
  "GanttCalendar.weekends": list(
    "Weekends",
    "plain",
    choicesOf(["Plain", "plain"], ["Shaded", "shaded"], ["Hidden", "hidden"]),
  ),
  "TextStyle.fontFamily": {
    ...list("Font Family", "", CHART_FONTS),
    describe: (fonts) => fonts.split(",")[0].replace(/["']/g, "").trim(),
  },
  "RefLineAnno.source": listWithDefault("Value from", "Fixed value", ["Mean", "mean"], ["Median", "median"]),
  "ChartSpec.stackOrder": listWithDefault("Segment Order", "First on top", [
    "First at bottom",
    "firstAtBottom",
  ]),
  "ChartSpec.categoryOrder": listWithDefault(
    "Category Order",
    "Sheet order",
    ["Reverse sheet order", "reverse"],
    ["Descending", "descending"],
    ["Ascending", "ascending"],
  ),
  "AxisSpec.scale": listWithDefault("Scale", "Auto", ["Category", "category"], ["Continuous", "continuous"]),

  "Label.visible": ON_UNLESS_OFF,
  "AxisLine.visible": ON_UNLESS_OFF,
  "AxisTicks.visible": ON_UNLESS_OFF,
  "AxisLabels.visible": ON_UNLESS_OFF,
  boolean: { control: "toggle", options: ENABLED },
  "GanttScale.show": {
    label: "Show",
    control: "toggle",
    options: choicesOf(["Show", true], ["Hide", false]),
  },
  "TextStyle.fontWeight": {
    label: "Bold",
    control: "toggle",
    options: choicesOf(["Bold", "bold"], ["Regular", "normal"]),
    shortcutTarget: "command:bold",
  },
  "ChartSpec.waterfallConnectors": {
    ...listWithDefault("Step Connectors", "Auto", ["Off", "off"]),
    control: "toggle",
  },
  "ChartSpec.waterfallTotals": {
    ...listWithDefault("Step Totals", "Step", ["Running", "running"]),
    control: "toggle",
  },

  "SeriesSpec.color": markFill((key) => key),
  "PointSpec.fill": markFill(pointKeySeriesId),
  "LineStyle.color": color("Outline Color"),
  "HarveyBallCell.fill": color("Fill"),
  "HarveyBallCell.stroke": color("Outline Color"),
  "HarveyBallSpec.defaultFill": color("Ball Color"),
  "HarveyBallSpec.defaultStroke": color("Outline Color"),
  "GanttRow.shade": color("Shade"),
  "GanttShade.fill": color("Fill"),
  "AgendaSpec.accent": color("Accent color"),
  "AgendaSpec.boxFill": color("Box fill"),
  "AgendaSeparators.color": color("Row separators"),
  "TextStyle.color": color("Text Color"),
  "TextStyle.background": color("Text Background"),
  "ChartCaptionSpec.color": color("Color"),

  LineStyle: LINE_STYLE_OPTIONS,
};

/** The entry of the property, else that of its type. */
export function findPropertyOptions(
  type: string,
  parentType: string | undefined,
  property: PathKey | undefined,
): PropertyOptionSpec | undefined {
  const keys = parentType && typeof property === "string" ? [`${parentType}.${property}`, type] : [type];
  const key = keys.find((each) => Object.hasOwn(PROPERTY_OPTIONS, each));
  return key === undefined ? undefined : PROPERTY_OPTIONS[key];
}

/** The colour of a stored value, which may be a theme slot; empty for none. */
export function serializeColorChoice(value: unknown): string {
  const isColor = typeof value === "string" || isAccentRef(value);
  return (isColor && resolveColor(value, editorAccentColors())) || "";
}

/** While nothing is stored, the choice with the value `absent` is the current one. */
function list(
  label: string,
  absent: string | number,
  options: PropertyOptionSpec["options"],
): PropertyOptionSpec {
  return { label, options, serialize: (value) => String(value ?? absent) };
}

/** The first choice stores nothing, and matches every value that the others don't have. */
function listWithDefault(
  label: string,
  defaultLabel: string,
  ...others: [string, string][]
): PropertyOptionSpec {
  return {
    label,
    options: choicesOf([defaultLabel, undefined], ...others),
    serialize: (value) => others.find(([, other]) => other === value)?.[1] ?? "",
  };
}

function formatChoices(formats: readonly { id: string; label: string }[]) {
  return formats.map(({ id, label }) => ({ label, value: id }));
}

function color(label: string): PropertyOptionSpec {
  return { label, options: () => colorOptions(), serialize: serializeColorChoice };
}

/** Theme colours are stored as slots, so that the marks follow the theme. */
function markFill(seriesIdOf: (key: string) => string): PropertyOptionSpec {
  return {
    label: "Fill",
    options: ({ root, path }) =>
      colorOptions({ slots: true, patterns: drawsPatterns(root, seriesIdOf(String(path[2]))) }),
    serialize: serializeColorChoice,
  };
}

function drawsPatterns({ spec }: ChartModel, seriesId: string): boolean {
  return spec.type !== "gantt" && !isScatterLike(spec.type) && seriesShape(spec, seriesId) !== "line";
}
