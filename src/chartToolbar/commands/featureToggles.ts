// The features of a chart that one click or key switches on and off.
import { plainCopy, samePlain } from "../../base/plainCopy";
import { axisHasVisibleParts, tableOnAxis } from "../../chart/layout/axisParts";
import { magnitudeFormat } from "../../kernel/factory/chartDefaults";
import {
  type Annotation,
  type AxisName,
  type AxisSpec,
  type AxisTitleSpec,
  type ChartCaptionSpec,
  type ChartSpec,
  type GanttCalendar,
  type NumberFormat,
  type SeriesPlace,
  showsHundredMarker,
  showsPlotBox,
  type Table,
  type TextStyle,
} from "../../kernel/model/chartModel";
import { labelKindFormat, resolveNumberFormat } from "../../kernel/model/inheritedFormat";
import type { LegendGroup } from "../../kernel/model/legendSpec";
import {
  hasLineSeries,
  hasSecondaryAxis,
  isSideSeriesLabel,
  seriesLabelPlace,
  setSeriesLabelPlace,
  supportsSideSeriesLabels,
} from "../../kernel/model/seriesSettings";
import { isEmptyRecord, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { axisRangeOverrides, isScatterLike } from "../../kernel/values/pointTable";
import type { UpdateSpec } from "./chartAccess";
import { isAxisLessType, isSpecialChartType, supportsTotals } from "./chartTypes";

/**
 * Leads from an axis to the id under which its title is toggled and remembered.
 */
export const AXIS_TITLE_TOGGLES = { x: "xAxisTitle", y: "yAxisTitle", y2: "y2AxisTitle" } as const;

/**
 * The keys also define which toggles count as captions. On charts of points the x and y titles
 * start as "X" and "Y" instead.
 */
const DEFAULT_CAPTION_TEXTS = {
  title: "Title",
  subtitle: "Subtitle",
  footnote: "Footnote",
  xAxisTitle: "Category",
  yAxisTitle: "Value",
  y2AxisTitle: "Value",
} as const;

export type CaptionToggleId = keyof typeof DEFAULT_CAPTION_TEXTS;

export type ChartToggleId =
  | "values"
  | "totals"
  | "legend"
  | "seriesLabels"
  | "autoConnectors"
  | "hundredMarker"
  | "plotBox"
  | "trendline"
  | "xaxis"
  | "yaxis"
  | "ganttSeparators"
  | "ganttWeekends"
  | CaptionToggleId;

export interface ToggleState {
  /**
   * When false, a toggle of this feature changes nothing.
   */
  shown: boolean;
  pressed: boolean;
  /**
   * The button is visible, but toggling is ignored.
   */
  disabled: boolean;
}

/**
 * The parts that toggles removed last. What is switched on shows all its parts again, with the texts, looks and places
 * that it had.
 */
export interface FeatureMemo extends Partial<Record<CaptionToggleId, ChartCaptionSpec & AxisTitleSpec>> {
  /**
   * Connectors refer to categories by index, so the categories of that moment are kept to tell
   * whether the indexes still fit.
   */
  autoConnectors?: { connectors: readonly Annotation[]; categories: readonly string[] };
  trendline?: readonly Annotation[];
  xaxis?: AxisSpec;
  yaxis?: AxisSpec;
  /**
   * Holds the group of each series by id, `undefined` for one that was in none.
   */
  legend?: { groups: readonly LegendGroup[]; groupOf: ReadonlyMap<string, string | undefined> };
}

interface Feature {
  isOffered(spec: ChartSpec, table: Table): boolean;
  isOn(spec: ChartSpec, table: Table): boolean;
  isDisabled?(spec: ChartSpec): boolean;
  /**
   * Changes `spec` in place to the wanted state. The offer and the disabling are checked by the
   * caller, not here. Switching off stores in `memo` what switching on may need.
   */
  set(isOn: boolean, spec: ChartSpec, table: Table, memo: FeatureMemo): void;
}

export function isChartToggleId(name: string): name is ChartToggleId {
  // Own keys only, so an inherited name such as "toString" is no toggle.
  return Object.hasOwn(FEATURES, name);
}

export function chartFeatureState(id: ChartToggleId, spec: ChartSpec, table: Table): ToggleState {
  const { isOffered, isOn, isDisabled } = FEATURES[id];
  return { shown: isOffered(spec, table), pressed: isOn(spec, table), disabled: isDisabled?.(spec) ?? false };
}

/** Returns the id when it added a caption or an axis title. A chart that lacks the feature stays as it is. */
export function toggleChartFeature(
  id: ChartToggleId,
  updateSpec: UpdateSpec,
  memo: FeatureMemo,
): CaptionToggleId | undefined {
  let added: CaptionToggleId | undefined;
  // The callback has to run before `updateSpec` returns, or `added` would still be unset at the
  // end. The state is read from the spec being edited, not from an earlier one.
  updateSpec((spec, table) => {
    const { shown, pressed, disabled } = chartFeatureState(id, spec, table);
    if (!shown || disabled) return;
    FEATURES[id].set(!pressed, spec, table, memo);
    // `pressed` is the state before the change, so this holds only for switching on.
    if (!pressed && isCaptionToggle(id)) added = id;
  });
  return added;
}

const isCaptionToggle = (id: ChartToggleId): id is CaptionToggleId => id in DEFAULT_CAPTION_TEXTS;
const hasFigures = (spec: ChartSpec) => !isSpecialChartType(spec);
const hasPoints = ({ type }: ChartSpec) => isScatterLike(type);
const isGantt = ({ type }: ChartSpec) => type === "gantt";
const showsTotals = (spec: ChartSpec) => spec.labels?.totals?.visible === true;

const FEATURES: Record<ChartToggleId, Feature> = {
  values: {
    isOffered: hasFigures,
    isOn(spec) {
      const visible = spec.labels?.[valueFamily(spec)]?.visible;
      // An explicit setting wins; without one, values count as shown on bubble charts and as
      // hidden elsewhere.
      return visible ?? spec.type === "bubble";
    },
    set(isOn, spec, table) {
      const family = valueFamily(spec);
      showLabels(spec, family, isOn);
      // Lines among the bars label their figures as points, so both families have to follow one
      // switch.
      if (family === "segments" && hasLineSeries(table, spec)) showLabels(spec, "points", isOn);
    },
  },
  totals: {
    // Clustered bars have no totals of their own, but those that they came with can be switched off.
    isOffered: (spec) => hasFigures(spec) && (spec.type !== "clusteredBar" || showsTotals(spec)),
    isOn: showsTotals,
    // A line chart shows the button disabled. Clustered bars that came with totals can switch them
    // off once; after that the feature is no longer offered.
    isDisabled: (spec) => !supportsTotals(spec) && !(spec.type === "clusteredBar" && showsTotals(spec)),
    set: (isOn, spec) => showLabels(spec, "totals", isOn),
  },
  legend: {
    isOffered: hasFigures,
    // One visible name is enough, so a toggle on a partly hidden legend hides the rest first.
    isOn: (spec, table) => table.series.some(({ id }) => seriesLabelPlace(spec, id) !== "hidden"),
    set(isOn, spec, table, memo) {
      if (!isOn) {
        // Has to be noted before `placeSeriesLabels` runs, since that deletes the groups and
        // changes the places.
        const groupOf = new Map(table.series.map(({ id }) => [id, spec.series?.[id]?.label?.group]));
        memo.legend = { groups: spec.legend?.groups ?? [], groupOf };
      }
      placeSeriesLabels(spec, table, isOn ? "legend" : "hidden");
      const { groups = [], groupOf } = memo.legend ?? {};
      // Without remembered groups the names stay in the plain legend made above.
      if (!isOn || groups.length === 0) return;
      // A copy, so that later edits of the legend don't reach into the memo.
      spec.legend = { ...spec.legend, groups: plainCopy([...groups]) };
      // A series added since the legend was switched off has no remembered group and goes in
      // without one.
      for (const { id } of table.series) setSeriesLabelPlace(spec, [id], "legend", groupOf?.get(id));
    },
  },
  seriesLabels: {
    isOffered: supportsSideSeriesLabels,
    isOn: (spec, table) => table.series.some(({ id }) => isSideSeriesLabel(spec, id)),
    set(isOn, spec, table) {
      const beside = spec.type === "line" ? "end" : "start";
      // Switching off moves the names into the legend rather than hiding them.
      placeSeriesLabels(spec, table, isOn ? beside : "legend");
    },
  },
  autoConnectors: {
    isOffered: ({ type }) => type === "waterfall",
    // An absent field means on, so switching on removes the field.
    isOn: (spec) => spec.waterfallConnectors !== "off",
    set(isOn, spec, { categories }, memo) {
      const { autoConnectors: before } = memo;
      // Former connectors return only while the categories are unchanged. Had a category been
      // inserted at the front, a connector from 0 to 1 would join other bars than before.
      const returns = isOn && before && samePlain(before.categories, categories);
      // Connectors placed by hand are cleared in both directions, so none doubles an automatic
      // one.
      const connectors = replaceAnnotations(spec, "connector", returns ? before.connectors : []);
      if (!isOn) memo.autoConnectors = { connectors, categories };
      setOrRemove(spec, "waterfallConnectors", isOn ? undefined : "off");
    },
  },
  hundredMarker: {
    isOffered: ({ type }) => type === "stackedBar100",
    isOn: showsHundredMarker,
    set: (isOn, spec) => setOrRemove(spec, "hundredMarker", isOn ? undefined : false),
  },
  plotBox: {
    isOffered: hasPoints,
    isOn: showsPlotBox,
    set: (isOn, spec) => setOrRemove(spec, "plotBox", isOn ? undefined : false),
  },
  trendline: {
    isOffered: hasPoints,
    isOn: ({ annotations = [] }) => annotations.some(({ type }) => type === "trendline"),
    set(isOn, spec, table, memo) {
      // Finds the remembered line by series id; a series without one, such as a new one, gets a
      // plain trendline.
      const lineOf = (id: string): Annotation =>
        memo.trendline?.find((line) => line.type === "trendline" && line.seriesId === id) ?? {
          type: "trendline",
          seriesId: id,
        };
      const lines = isOn ? table.series.map(({ id }) => lineOf(id)) : [];
      const removed = replaceAnnotations(spec, "trendline", lines);
      if (!isOn) memo.trendline = removed;
    },
  },
  xaxis: axisFeature("x"),
  yaxis: axisFeature("y"),
  ganttSeparators: {
    isOffered: isGantt,
    isOn({ gantt }) {
      const separators = gantt?.calendar?.separators;
      // Null means off and unset means on. Without any `separators` the left side compares
      // `undefined` with null and is already true, so the right side is reached only when the
      // object exists. One remaining separator counts as on.
      return separators?.primary !== null || separators.secondary !== null;
    },
    set: (isOn, spec) =>
      setCalendarField(spec, "separators", isOn ? undefined : { primary: null, secondary: null }),
  },
  ganttWeekends: {
    isOffered: isGantt,
    // Unlike the separators, unset weekends are off.
    isOn: ({ gantt }) => gantt?.calendar?.weekends === "shaded",
    set: (isOn, spec) => setCalendarField(spec, "weekends", isOn ? "shaded" : undefined),
  },
  title: captionFeature("title"),
  subtitle: captionFeature("subtitle"),
  footnote: captionFeature("footnote"),
  xAxisTitle: axisTitleFeature("x"),
  yAxisTitle: axisTitleFeature("y"),
  y2AxisTitle: axisTitleFeature("y2"),
};

/**
 * Names the label family that holds a chart's figures: the names beside bubbles, the points of
 * line and scatter charts, and the segments of the rest.
 */
function valueFamily({ type }: ChartSpec) {
  if (type === "bubble") return "categories";
  return type === "line" || type === "scatter" ? "points" : "segments";
}

function showLabels(
  spec: ChartSpec,
  family: "categories" | "points" | "segments" | "totals",
  visible: boolean,
) {
  // Spreads the old settings first, so a family keeps its style and format while it is hidden.
  spec.labels = { ...spec.labels, [family]: { ...spec.labels?.[family], visible } };
}

function placeSeriesLabels(spec: ChartSpec, table: Table, place: SeriesPlace) {
  const ids = table.series.map(({ id }) => id);
  setSeriesLabelPlace(spec, ids, place);
  if (place !== "hidden") {
    const label = spec.legend?.label;
    // The chart's style is borrowed only if the legend's label has none, so a chosen look is never
    // overwritten here.
    const style = isEmptyRecord(label?.style) ? labelStyleSeed(spec) : label?.style;
    spec.legend = {
      ...spec.legend,
      label: withoutUnset({ ...label, visible: label?.visible ?? true, style }),
    };
  }
  // Runs for every place, also "legend". A caller that wants the groups back must set them after
  // this call.
  delete spec.legend?.groups;
}

/** A copy of the text style that the chart already uses, for texts that are new to it. */
function labelStyleSeed({ axes, labels }: ChartSpec): TextStyle | undefined {
  // The first owner with a style wins, the x axis before the categories, then totals, segments and
  // points.
  const owners = [axes?.x?.labels, labels?.categories, labels?.totals, labels?.segments, labels?.points];
  const style = owners.find((owner) => owner?.style)?.style;
  return style && { ...style };
}

/** Returns those of the type that were there. */
function replaceAnnotations(spec: ChartSpec, type: Annotation["type"], added: readonly Annotation[]) {
  const before = spec.annotations ?? [];
  // The others keep their order and the new ones follow. They are copied because they may come
  // from the memo, which must not change with the spec.
  const annotations = [...before.filter((each) => each.type !== type), ...plainCopy(added)];
  setOrRemove(spec, "annotations", annotations.length > 0 ? annotations : undefined);
  return before.filter((each) => each.type === type);
}

function setCalendarField<K extends keyof GanttCalendar>(
  { gantt }: ChartSpec,
  key: K,
  value: GanttCalendar[K] | undefined,
) {
  // Does nothing for a chart without a calendar; none is created just to hold a switch.
  if (gantt?.calendar) setOrRemove(gantt.calendar, key, value);
}

function axisFeature(axis: "x" | "y"): Feature {
  const harveyField = axis === "x" ? "showXAxis" : "showYAxis";
  // The y toggle governs both value axes, and either one with visible parts makes it count as on.
  const records: AxisName[] = axis === "x" ? ["x"] : ["y", "y2"];
  return {
    isOffered: (spec) => !isAxisLessType(spec),
    isOn: (spec) =>
      spec.type === "harveyBall"
        ? spec.harveyBall?.[harveyField] !== false
        : records.some((name) => axisHasVisibleParts(spec.axes?.[name])),
    set(isOn, spec, table, memo) {
      if (spec.type === "harveyBall") {
        spec.harveyBall = { ...spec.harveyBall, [harveyField]: isOn };
        return;
      }
      const id = `${axis}axis` as const;
      // Only the axis itself is remembered, so `y2` doesn't come back with its line and labels.
      if (!isOn) memo[id] = spec.axes?.[axis];
      const axes = { ...spec.axes };
      for (const name of records) {
        const { title, ...others } = axes[name] ?? {};
        // Charts of points keep the range and lose the title; other charts keep the title and lose
        // the range. For bars, `{ title, max: 10, labels }` becomes `{ title }`.
        const kept = hasPoints(spec) ? axisRangeOverrides(others) : { title };
        // Undefined when switching off and for `y2`, whose record is then just what was kept.
        const added = isOn && name === axis ? newAxis(axis, spec, table, memo[id]) : undefined;
        // `kept` comes last, so a title or range that is still in the spec holds against the new
        // axis.
        const record = withoutUnset({ ...added, ...kept });
        setOrRemove(axes, name, isEmptyRecord(record) ? undefined : record);
      }
      // Works on a copy of the axes and drops the whole record once nothing is left in it.
      setOrRemove(spec, "axes", isEmptyRecord(axes) ? undefined : axes);
    },
  };
}

/** Coloured and written like the one that was there before. */
function newAxis(axis: "x" | "y", spec: ChartSpec, table: Table, before?: AxisSpec): AxisSpec {
  const format = axis === "y" ? valueAxisFormat(spec, table) : undefined;
  // Without a remembered style the labels follow the chart's other texts.
  const style = before?.labels?.style ?? labelStyleSeed(spec);
  return {
    line: withoutUnset({ visible: true, style: before?.line?.style }),
    ticks: { visible: axis === "y" },
    labels: withoutUnset({ visible: true, format, style }),
  };
}

/** The format in the unit of the labels. The decimals follow from the steps of the axis. */
function valueAxisFormat(spec: ChartSpec, table: Table): NumberFormat {
  const families = ["segments", "totals", "points"] as const;
  // The first family with a format decides, so segments go before totals and points.
  const format = families.map((family) => labelKindFormat(spec, family)).find(Boolean);
  const figures = tableOnAxis(table, spec, "y");
  // From `{ magnitude: 3, suffix: "k", decimals: 1 }` the magnitude and suffix stay. Without a
  // format the unit is worked out from the figures on this axis.
  const { decimals: _, ...unit } =
    resolveNumberFormat(format, figures) ?? magnitudeFormat(figures.values.flat());
  return unit;
}

function hasText(caption: { text?: string } | undefined): boolean {
  // A text of blanks alone counts as none, so its toggle reads as off and the next click puts a
  // caption there.
  return !!caption?.text?.trim();
}

function captionFeature(id: "title" | "subtitle" | "footnote"): Feature {
  return {
    isOffered: ({ type }) => type !== "agenda",
    isOn: (spec) => hasText(spec[id]),
    set(isOn, spec, _table, memo) {
      if (!isOn) memo[id] = spec[id];
      // The remembered caption returns with its look; without one only the default text is set.
      // The spread keeps the spec's object apart from the memo's.
      setOrRemove(spec, id, isOn ? { ...(memo[id] ?? { text: DEFAULT_CAPTION_TEXTS[id] }) } : undefined);
    },
  };
}

function axisTitleFeature(axis: AxisName): Feature {
  const id = AXIS_TITLE_TOGGLES[axis];
  const isOn = (spec: ChartSpec) => hasText(spec.axes?.[axis]?.title);
  return {
    // A title on `y2` stays on offer after the last series has left that axis, as it couldn't be
    // switched off otherwise.
    isOffered: (spec, table) =>
      hasFigures(spec) &&
      !isAxisLessType(spec) &&
      (axis !== "y2" || hasSecondaryAxis(table, spec) || isOn(spec)),
    isOn,
    set(adds, spec, _table, memo) {
      // A copy of the axis, so that setting the title leaves its line, labels and range as they
      // are.
      const record = { ...spec.axes?.[axis] };
      if (!adds) memo[id] = record.title;
      // On a bubble chart a new x title reads "X" and on a bar chart "Category"; `y2` takes its
      // default text on both.
      const text = hasPoints(spec) && axis !== "y2" ? axis.toUpperCase() : DEFAULT_CAPTION_TEXTS[id];
      setOrRemove(record, "title", adds ? { ...(memo[id] ?? { text }) } : undefined);
      spec.axes = { ...spec.axes, [axis]: record };
    },
  };
}
