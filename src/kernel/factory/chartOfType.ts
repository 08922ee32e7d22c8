import { sha256Hex } from "../../base/digest";
import { maxBy } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import {
  type Cell,
  CHART_TYPES,
  type ChartModel,
  type ChartSpec,
  type ChartType,
  cellNumber,
  type FormatValue,
  isAnchoredAnnotation,
  isSingleSeriesTable,
  isTotalMarker,
  type PointSpec,
  pointKey,
  pointKeyIndex,
  pointKeySeriesId,
  type SeriesSpec,
  seriesColorValue,
  type Table,
  type TableSeries,
} from "../model/chartModel";
import { labelFormatRole } from "../model/inheritedFormat";
import { neededDecimals } from "../model/numberFormat";
import { defaultSeriesSlot, isAccentRef } from "../model/palette";
import { hasSecondaryAxis, isSecondaryLineSeries, seriesShape } from "../model/seriesSettings";
import { isEmptyRecord, patchSeriesSpec, setOrRemove, withoutUnset } from "../model/specOverrides";
import { breaksOverEnds, moveBreaksOffEnds } from "../values/axisBreakValues";
import { donutToSeriesTable, normalizeDonut, swapCategorySeriesTokens } from "../values/donutTable";
import { growthInStack, growthOnLines } from "../values/growthTexts";
import { hasPointX, pointCategories } from "../values/pointTable";
import { followTable } from "../values/tableMoves";
import { valueAxisMax } from "../values/valueExtent";
import { computeWaterfall } from "../values/waterfall";
import { buildChartModel } from "./buildChartModel";
import { defaultChartSpec } from "./chartDefaults";
import { lostLooks, withLost } from "./lostLooks";

/** Bars can lie on their side, these can't. */
const UPRIGHT_TYPES: readonly ChartType[] = ["line", "mekko"];

/**
 * The same data in another kind of chart, which looks as usual but for what the user has set. What the new kind doesn't
 * show stays stored, and comes back with the former kind. `withLooks` may give the chart other looks; `plain` is the chart
 * with nothing of what has come back.
 */
export function chartOfType(
  { table, spec }: ChartModel,
  type: ChartType,
  withLooks = (chart: ChartModel, _plain: ChartModel) => chart,
): ChartModel {
  const { former = {}, size: _size, custom: _custom, ...present } = spec;
  const chart = { table, spec: present };
  // The slices of a ring become the series that they were.
  const seriesId = isRing(chart) ? Object.values(former)[0]?.seriesId : table.series[0]?.id;
  const inType = (each: ChartType): ChartModel => {
    if (each === spec.type) return chart;
    const other = retyped(chart, each, seriesId);
    const lost = former[each];
    if (lost?.digest !== digestOf(table)) return other;
    const values = lost.totals ?? other.table.values;
    return { table: { ...other.table, values }, spec: withLost(other.spec, lost) };
  };
  const next = withLooks(inType(type), retyped(chart, type, seriesId));
  const others = CHART_TYPES.filter((each) => each !== type && (each === spec.type || former[each]));
  const lost = others.map((each) => {
    const back = retyped(next, each, seriesId);
    const had = inType(each);
    const looks = lostLooks(withPlainAxes(back.spec, "sheet"), withPlainAxes(had.spec, "sheet"));
    const { values } = had.table;
    const totals = values.flat().some(isTotalMarker) && { totals: values };
    return [each, { ...looks, ...totals, seriesId, digest: digestOf(next.table) }] as const;
  });
  return { ...next, spec: { ...next.spec, former: Object.fromEntries(lost) } };
}

const isRing = ({ table, spec }: ChartModel) => spec.type === "donut" && table.categories.length === 1;

const digestOf = ({ values }: Table) => sha256Hex(JSON.stringify(values)).slice(0, 8);

/** The slices of a ring become a series with this id. */
function retyped(before: ChartModel, type: ChartType, seriesId?: string): ChartModel {
  const chart = before.spec.type === "waterfall" ? withTotalsAsFigures(before) : before;
  const { table: data, spec: stored } =
    isRing(chart) && type !== "donut" ? withSlicesAsCategories(chart, seriesId) : chart;
  const losesPoints = hasPointX(data) && type !== "scatter" && type !== "bubble";
  const given = losesPoints ? withPointsInCategories(data, stored) : stored;
  // As a donut, a single series would have become slices by now, without its settings.
  const { table: prepared } = buildChartModel({
    chartType: type === "donut" ? "clusteredBar" : type,
    table: data,
  });
  const { totals, corner, sheetFlipped } = data;
  const table = { ...withoutUnset({ totals, corner, sheetFlipped }), ...prepared };

  const [usual, usualBefore] = [defaultChartSpec(type, table), defaultChartSpec(given.type, data)];
  const changed = withChange(
    withPlainAxes(usual),
    withPlainAxes(usualBefore),
    withPlainAxes(given, usualBefore.axes?.y?.labels?.format),
  );
  const spec: ChartSpec = { ...changed, version: usual.version, type };
  if (UPRIGHT_TYPES.includes(type)) delete spec.orientation;
  // "Growth" says what the x values of points are, not what categories are.
  if (losesPoints) delete spec.axes?.x?.title;
  leaveValuesBehind(spec, given, usual);
  fitEnds({ table, spec }, { table: data, spec: given });
  moveBreaksOffEnds({ table, spec }, breaksOverEnds({ table: data, spec: given }));
  leaveLinesBehind(spec, given);
  const [wasStack, isStack] = [given.type, type].map((each) => /^stackedBar/.test(each));
  if (spec.annotations && isStack && !wasStack) spec.annotations = growthInStack(spec.annotations, table);
  if (spec.annotations && type === "line") spec.annotations = growthOnLines(spec.annotations);
  keepValueFormat(spec, given, { usual, usualBefore });
  if (isEmptyRecord(spec.formats)) delete spec.formats;
  followCellFormats(spec);
  forgetShareFormat(spec, stored);
  if (labelFormatRole(stored, "segments") === "share") showDecimals(spec, table);
  keepSeriesApart(spec, given, table);
  if (type !== "donut" || !isSingleSeriesTable(table)) return { table, spec };
  const ring = withRingLooks(normalizeDonut({ table, spec: withoutSeries(spec) }));
  const [{ name }] = table.series;
  // The name is restored when the slices become a series again.
  return ring.table.series.length > 1 ? { ...ring, table: { ...ring.table, categories: [name] } } : ring;
}

/** The value axis of a mekko runs to 1, that of stacks in percent to 100. */
const scaleOf = ({ type }: ChartSpec) => (type === "stackedBar100" || type === "mekko" ? type : "amounts");
/** Bars are compared by their lengths, and thus begin at 0. */
const hasBars = ({ type }: ChartSpec) => !["line", "scatter", "bubble"].includes(type);

/** Changes the spec in place: values on the axis of the former type would mean something else on that of the new one. */
function leaveValuesBehind(spec: ChartSpec, before: ChartSpec, usual: ChartSpec): void {
  const { y } = spec.axes ?? {};
  const isOtherScale = scaleOf(before) !== scaleOf(spec);
  if (isOtherScale || (hasBars(spec) && !hasBars(before))) leaveEndsBehind(spec);
  if (!isOtherScale) return;
  delete y?.ticks?.step;
  if (y?.labels) setOrRemove(y.labels, "format", usual.axes?.y?.labels?.format);
  const annotations = spec.annotations?.filter(
    (each) => !(each.type === "refLine" && !each.source) && !(each.type === "axisBreak" && each.axis !== "x"),
  );
  setOrRemove(spec, "annotations", annotations?.length ? annotations : undefined);
}

/**
 * Changes the spec in place: stacks are higher than single columns, and in a ring, figures may have outgrown an axis that
 * wasn't there.
 */
function fitEnds({ table, spec }: ChartModel, before: ChartModel): void {
  const { y } = spec.axes ?? {};
  const highest = highestColumn({ table, spec });
  const mayBeHigher = spec.type === "stackedBar" || before.spec.type === "donut";
  if (hasSecondaryAxis(before.table, before.spec)) {
    // The axis leaves room for the lines of the second one.
    if (!hasSecondaryAxis(table, spec)) leaveEndsBehind(spec);
    else if (y?.max) y.max *= highest / highestColumn(before);
  } else if (mayBeHigher && highest > (y?.max ?? Infinity)) delete y?.max;
}

/** Without the lines of a second axis. */
function highestColumn({ table, spec }: ChartModel): number {
  const isOnAxis = (_: unknown, row: number) => !isSecondaryLineSeries(spec, table.series[row].id);
  const [series, values] = [table.series.filter(isOnAxis), table.values.filter(isOnAxis)];
  return valueAxisMax({ ...table, series, values }, spec);
}

/** Changes the spec in place. */
export function leaveEndsBehind({ axes }: ChartSpec): void {
  delete axes?.y?.min;
  delete axes?.y?.max;
}

/**
 * Changes the spec in place: where figures are usually shown as "354k", only the missing "k" of 354 is a difference. A
 * kind without a usual format would then show 354,300.
 */
function keepValueFormat(
  spec: ChartSpec,
  { formats }: ChartSpec,
  { usual, usualBefore }: { usual: ChartSpec; usualBefore: ChartSpec },
): void {
  const value = formats?.value;
  const isChosen = value === "sheet" || !isEmptyRecord(value ?? {});
  if (!value || (usual.formats?.value && !isChosen) || samePlain(value, usualBefore.formats?.value)) return;
  spec.formats = { ...spec.formats, value };
}

/** Changes the spec in place: the width of a line would be a frame around bars, and its labels would lie on the names. */
export function leaveLinesBehind(spec: ChartSpec, before: ChartSpec): void {
  for (const [id, { values }] of Object.entries(spec.series ?? {})) {
    if (seriesShape(before, id) !== "line" || seriesShape(spec, id) === "line") continue;
    const { position: _, ...label } = values ?? {};
    patchSeriesSpec(spec, id, { outline: undefined, values: isEmptyRecord(label) ? undefined : label });
  }
}

/** Changes the spec in place: by the new defaults, a series may have the colour that was picked for another one. */
function keepSeriesApart(spec: ChartSpec, before: ChartSpec, { series }: Table): void {
  const colorsIn = (chart: ChartSpec) =>
    series.map(({ id }, i) => seriesColorValue(chart, id) ?? { accent: defaultSeriesSlot(chart, i) });
  const differIn = (chart: ChartSpec) =>
    new Set(colorsIn(chart).map((color) => JSON.stringify(color))).size === series.length;
  if (spec.type === "donut" || differIn(spec) || !differIn(before)) return;
  for (const [i, color] of colorsIn(before).entries()) patchSeriesSpec(spec, series[i].id, { color });
}

/**
 * Changes the spec in place: labels that show shares, or no longer do, can't keep a format that was meant for the other:
 * 44 would read "4400%".
 */
function forgetShareFormat(spec: ChartSpec, before: ChartSpec): void {
  const { segments } = spec.labels ?? {};
  if (!segments?.format || labelFormatRole(spec, "segments") === labelFormatRole(before, "segments")) return;
  const { format: _, ...others } = segments;
  spec.labels = { ...spec.labels, segments: others };
}

/** Changes the spec in place: the format of a chart of shares says nothing of its figures, and 57.6 would become "58". */
function showDecimals({ formats }: ChartSpec, { values }: Table): void {
  const decimals = neededDecimals(values.flat());
  const isUnset = typeof formats?.value === "object" && isEmptyRecord(formats.value);
  if (isUnset && decimals > 0) formats.value = { decimals, trim: true };
}

/**
 * Only a waterfall computes its totals: elsewhere their markers would count as 0. Each series gets its own part of them,
 * printed like the figures that it adds up.
 */
function withTotalsAsFigures({ table, spec }: ChartModel): ChartModel {
  const { isTotal, end } = computeWaterfall(table, spec);
  const formats = table.formats?.map((row) => {
    const mostExact =
      maxBy(
        row.filter((format) => format !== null),
        ({ decimals = 0 }) => decimals,
      ) ?? null;
    return row.map((format, column) => (isTotal[column] ? mostExact : format));
  });
  const values = table.values.map((cells) => {
    let sum = 0;
    return cells.map((cell, column): Cell => {
      if (!isTotal[column]) sum += cellNumber(cell);
      else if (sum === 0 && !isTotalMarker(cell)) return "";
      else return Number((table.series.length > 1 ? sum : end[column]).toPrecision(12));
      return cell;
    });
  });
  return { table: { ...table, values, ...(formats && { formats }) }, spec: withoutSigns(spec) };
}

/** Steps go up or down, which figures don't. */
function withoutSigns({ labels, ...spec }: ChartSpec): ChartSpec {
  const { format, ...segments } = labels?.segments ?? {};
  if (typeof format !== "object" || format.sign !== "always") return { ...spec, ...(labels && { labels }) };
  const { sign: _, ...unsigned } = format;
  return { ...spec, labels: { ...labels, segments: { ...segments, format: unsigned } } };
}

/**
 * Spells out for each part of the axes whether it is shown: the defaults leave some out, and an edited chart leaves
 * out what is empty. Whether a value axis prints its figures as the cells do comes from the datasheet, and is no
 * choice of the user.
 */
function withPlainAxes(spec: ChartSpec, usualFormat?: FormatValue): ChartSpec {
  const { x = {}, y = {}, ...others } = structuredClone(spec.axes ?? {});
  for (const axis of [x, y]) {
    axis.line = { ...axis.line, visible: isShown(axis.line) };
    axis.ticks = { ...axis.ticks, visible: isShown(axis.ticks) };
    axis.labels = { ...axis.labels, visible: isShown(axis.labels) };
    axis.grid = { ...axis.grid, visible: axis.grid?.visible === true };
  }
  if (y.labels?.format === "sheet") y.labels.format = usualFormat;
  // An imported chart may have no formats, which doesn't mean that the new kind goes without its own.
  const plain = { ...spec, formats: spec.formats ?? {}, axes: { x, y, ...others } };
  if (isEmptyRecord(plain.legend)) delete plain.legend;
  return plain;
}

const isShown = (part: { visible?: boolean } | undefined) => part !== undefined && part.visible !== false;

function followCellFormats({ axes, formats }: ChartSpec): void {
  const labels = axes?.y?.labels;
  const value = formats?.value;
  const isUnset = labels && labels.format !== "sheet" && isEmptyRecord(labels.format);
  if (isUnset && (value === "sheet" || value?.suffix === "%")) labels.format = value;
}

/** Settings of a point are moved to the category that takes its name. */
function withPointsInCategories(table: Table, spec: ChartSpec): ChartSpec {
  const { places } = pointCategories(table);
  const rows = new Map(table.series.map(({ id }, row) => [id, row]));
  return followTable(spec, {
    category: (index) => index,
    row: (index) => index,
    series: (id) => id,
    point(key) {
      const id = pointKeySeriesId(key);
      const place = places[rows.get(id) ?? -1]?.[pointKeyIndex(key)];
      return place === undefined ? undefined : pointKey(id, place);
    },
  });
}

/** Slices have colours of their own, and arrows between the categories need no series. */
function withoutSeries({ series: _, ...spec }: ChartSpec): ChartSpec {
  const annotations = spec.annotations?.map((annotation) => {
    if (!isAnchoredAnnotation(annotation)) return annotation;
    const [from, to] = [{ ...annotation.from }, { ...annotation.to }];
    delete from.seriesId;
    delete to.seriesId;
    return { ...annotation, from, to };
  });
  return { ...spec, ...(annotations && { annotations }) };
}

/**
 * Colours that were picked for a slice stay with it. Those of the ring's palette belong to the ring, and are stored for
 * the way back with whatever else only slices have.
 */
function withSlicesAsCategories({ table, spec }: ChartModel, seriesId?: string): ChartModel {
  const data = donutToSeriesTable(table, seriesId);
  const [{ id }] = data.series;
  const { series, ...looks } = spec;
  const points = table.series.flatMap((slice, index) => {
    const { color, outline, pattern } = series?.[slice.id] ?? {};
    const fill = isAccentRef(color) ? undefined : color;
    const { label, ...own } = spec.points?.[pointKey(slice.id, 0)] ?? {};
    const words = label && swapCategorySeriesTokens(label);
    const point: PointSpec = withoutUnset({ fill, outline, pattern, ...own, label: words });
    return isEmptyRecord(point) ? [] : [[pointKey(id, index), point] as const];
  });
  setOrRemove(looks, "points", points.length > 0 ? Object.fromEntries(points) : undefined);
  const segments = spec.labels?.segments;
  if (segments) looks.labels = { ...spec.labels, segments: swapCategorySeriesTokens(segments) };
  if (series) looks.donut = { ...spec.donut, slices: table.series.map((slice) => ringLook(slice, series)) };
  return { table: data, spec: looks };
}

function ringLook({ id, name }: TableSeries, series: Record<string, SeriesSpec>): [string, SeriesSpec] {
  const { color, outline: _outline, pattern: _pattern, ...look } = series[id] ?? {};
  return [name, isAccentRef(color) ? { ...look, color } : look];
}

/** Slices look as they did before the chart took another type, as long as they are the same. */
function withRingLooks({ table, spec }: ChartModel): ChartModel {
  const { slices = [], ...donut } = spec.donut ?? {};
  const ring = { ...spec, donut };
  const [before, now] = [slices.map(([name]) => name), table.series.map(({ name }) => name)];
  for (const [index, [, look]] of samePlain(before, now) ? slices.entries() : []) {
    const { id } = table.series[index];
    patchSeriesSpec(ring, id, { ...look, ...spec.series?.[id] });
  }
  return { table, spec: ring };
}
