// Value labels can be switched off for a whole kind, for a series, or one by one. These functions show and hide
// exactly the labels that they are given, across those three levels. They change the spec in place.
import {
  type ChartSpec,
  type ChartType,
  isNumericCell,
  type Label,
  type LabelFamily,
  type LabelItemKey,
  pointKey,
  seriesValuesHidden,
  type Table,
} from "../../kernel/model/chartModel";
import { labelItem, patchLabelItem, patchLabelItems } from "../../kernel/model/labelItems";
import { seriesLabelKind } from "../../kernel/model/seriesSettings";
import { patchSeriesSpec } from "../../kernel/model/specOverrides";
import { computeWaterfall, waterfallBlocks, waterfallTotal } from "../../kernel/values/waterfall";
import { supportsTotals } from "../commands/chartTypes";
import { patched } from "./shared";

export interface ValueLabelRef {
  readonly key: LabelItemKey;
  readonly family: LabelFamily;
  /** Absent for a total. */
  readonly seriesId?: string;
  readonly categoryIndex: number;
  /** Drawn although its kind is not on. */
  readonly followsOtherKind?: boolean;
}

const NO_ITEM_LABEL_TYPES: readonly ChartType[] = ["bubble", "gantt", "agenda", "harveyBall", "custom"];

export function valueLabelKey(
  family: LabelFamily,
  seriesId: string | undefined,
  index: number,
): LabelItemKey {
  return `${family}:${pointKey(seriesId ?? "", index)}`;
}

/**
 * The labels of the cells that hold a number; of all series and categories unless some are given. The chart may leave
 * one out where the total says the same number.
 */
export function valueLabelRefs(
  spec: ChartSpec,
  table: Table,
  seriesIds: readonly string[] = table.series.map(({ id }) => id),
  categories?: readonly number[],
): ValueLabelRef[] {
  if (NO_ITEM_LABEL_TYPES.includes(spec.type)) return [];
  return seriesIds.flatMap((seriesId) => {
    const row = table.series.findIndex(({ id }) => id === seriesId);
    const cells = table.values[row] ?? [];
    const family = seriesLabelKind(spec, seriesId);
    return (categories ?? [...cells.keys()])
      .filter((index) => isNumericCell(cells[index]))
      .map((index) => ({
        key: valueLabelKey(family, seriesId, index),
        family,
        seriesId,
        categoryIndex: index,
        followsOtherKind:
          family === "points" && followsOtherKind(spec, table.series[row].pointLabels?.[index]),
      }));
  });
}

export function totalLabelRefs(spec: ChartSpec, table: Table, categories: Iterable<number>): ValueLabelRef[] {
  if (!supportsTotals(spec)) return [];
  const steps = spec.type === "waterfall" ? computeWaterfall(table, spec) : undefined;
  return [...new Set(categories)]
    .filter((index) => index in table.categories)
    .filter((index) => !steps || waterfallTotal(steps, table, spec, index) !== undefined)
    .map((index) => ({
      key: valueLabelKey("totals", undefined, index),
      family: "totals",
      categoryIndex: index,
    }));
}

export function allRefsShown(spec: ChartSpec, refs: readonly ValueLabelRef[]): boolean {
  return refs.length > 0 && refs.every((ref) => isRefShown(spec, ref));
}

export function applyValueLabels(
  spec: ChartSpec,
  table: Table,
  refs: readonly ValueLabelRef[],
  show: boolean,
): void {
  const totals = refs.filter(({ family }) => family === "totals").map(({ key }) => key);
  if (show) {
    showLabels(spec, table, refs);
    patchLabelItems(spec, blockLabelKeys(spec, table, totals), unhidingPatch);
  } else {
    hideLabels(spec, table, refs);
    hideValueLabels(spec, table, totals);
    switchOffHiddenTotals(spec, table);
  }
}

/** While the kind is on, the chart keeps room for totals, also if each of them is hidden. */
function switchOffHiddenTotals(spec: ChartSpec, table: Table) {
  const all = totalLabelRefs(spec, table, table.categories.keys());
  if (!spec.labels?.totals?.visible || all.some((ref) => isRefShown(spec, ref))) return;
  patchLabelItems(spec, keysOf(all), unhidingPatch);
  spec.labels = { ...spec.labels, totals: { ...spec.labels.totals, visible: false } };
}

export function hideValueLabels(spec: ChartSpec, table: Table, keys: readonly LabelItemKey[]): void {
  patchLabelItems(spec, [...keys, ...blockLabelKeys(spec, table, keys)], () => ({ visible: false }));
}

/** Whether the column's total says the number of this label in its place. */
export function isSaidByTotal(spec: ChartSpec, table: Table, { key, categoryIndex }: ValueLabelRef): boolean {
  const total = valueLabelKey("totals", undefined, categoryIndex);
  return (
    blockLabelKeys(spec, table, [total]).includes(key) &&
    allRefsShown(spec, totalLabelRefs(spec, table, [categoryIndex]))
  );
}

/**
 * A waterfall's column of one block shows its number as a total or, without that, in the block. Returns the blocks'
 * labels for those totals among the keys.
 */
function blockLabelKeys(spec: ChartSpec, table: Table, keys: readonly LabelItemKey[]): LabelItemKey[] {
  const totals = keys.flatMap((key) =>
    key.startsWith("totals::") ? Number(key.slice("totals::".length)) : [],
  );
  if (spec.type !== "waterfall" || totals.length === 0) return [];
  const steps = computeWaterfall(table, spec);
  return totals.flatMap((index) => {
    const [row, ...others] = waterfallBlocks(steps, table, index);
    const isSame =
      Math.abs(waterfallTotal(steps, table, spec, index) ?? Number.NaN) === steps.mainBySeries[row]?.[index];
    return isSame && others.length === 0 ? [valueLabelKey("segments", table.series[row].id, index)] : [];
  });
}

export function isLabelItemHidden(spec: ChartSpec, key: LabelItemKey): boolean {
  return isHidden(labelItem(spec, key));
}

export function unhideLabelItem(spec: ChartSpec, key: LabelItemKey): void {
  patchLabelItem(spec, key, unhidingPatch(labelItem(spec, key)));
}

const isHidden = (label: Label | undefined) => label?.visible === false || label?.template?.length === 0;

/** A template with content is the user's own text, which is restored with the label. */
function unhidingPatch(label: Label | undefined): Label {
  if (!isHidden(label)) return {};
  return { visible: undefined, template: label?.template?.length ? label.template : undefined };
}

/** A scatter point's label shows its name, and a line among bars has labels while the bars do. */
function followsOtherKind({ type, labels }: ChartSpec, pointName: string | undefined): boolean {
  if (type === "scatter") return !!pointName && labels?.categories?.visible !== false;
  return type !== "line" && labels?.points?.visible === undefined && labels?.segments?.visible === true;
}

const isKindOn = (spec: ChartSpec, ref: ValueLabelRef) =>
  ref.followsOtherKind === true || spec.labels?.[ref.family]?.visible === true;

function isRefShown(spec: ChartSpec, ref: ValueLabelRef): boolean {
  const { key, seriesId, categoryIndex } = ref;
  const isSuppressed =
    seriesId === undefined
      ? spec.labels?.totals?.exclude?.categories?.includes(categoryIndex)
      : seriesValuesHidden(spec, seriesId);
  return isKindOn(spec, ref) && !isSuppressed && !isLabelItemHidden(spec, key);
}

function hideLabels(spec: ChartSpec, table: Table, refs: readonly ValueLabelRef[]) {
  const given = new Set(keysOf(refs));
  // The labels of a scatter chart have no switch for a series.
  const wholeSeries = seriesOf(spec.type === "scatter" ? [] : refs).filter((id) =>
    valueLabelRefs(spec, table, [id]).every(({ key }) => given.has(key)),
  );
  const isOfWholeSeries = ({ seriesId }: ValueLabelRef) =>
    seriesId !== undefined && wholeSeries.includes(seriesId);
  patchLabelItems(spec, keysOf(refs.filter(isOfWholeSeries)), unhidingPatch);
  for (const id of wholeSeries) setSeriesValuesVisible(spec, id, false);
  hideItems(
    spec,
    refs.filter((ref) => !isOfWholeSeries(ref)),
  );
}

/** Before a kind or a series is switched on, whatever else that would reveal is hidden. */
function showLabels(spec: ChartSpec, table: Table, refs: readonly ValueLabelRef[]) {
  const given = new Set(keysOf(refs));
  const hideOthers = (all: ValueLabelRef[]) =>
    hideLabels(
      spec,
      table,
      all.filter(({ key }) => !given.has(key)),
    );
  for (const family of new Set(refs.filter((ref) => !isKindOn(spec, ref)).map((ref) => ref.family))) {
    const all =
      family === "totals"
        ? totalLabelRefs(spec, table, table.categories.keys())
        : valueLabelRefs(spec, table);
    hideOthers(all.filter((ref) => ref.family === family && !ref.followsOtherKind));
    spec.labels = { ...spec.labels, [family]: { ...spec.labels?.[family], visible: true } };
  }
  for (const id of seriesOf(refs).filter((each) => seriesValuesHidden(spec, each))) {
    hideOthers(valueLabelRefs(spec, table, [id]));
    setSeriesValuesVisible(spec, id, undefined);
  }
  const exclude = spec.labels?.totals?.exclude;
  if (exclude?.categories) {
    exclude.categories = exclude.categories.filter(
      (index) => !given.has(valueLabelKey("totals", undefined, index)),
    );
  }
  patchLabelItems(spec, keysOf(refs), unhidingPatch);
}

function hideItems(spec: ChartSpec, refs: readonly ValueLabelRef[]) {
  patchLabelItems(spec, keysOf(refs), () => ({ visible: false }));
}

function setSeriesValuesVisible(spec: ChartSpec, seriesId: string, visible: false | undefined) {
  patchSeriesSpec(spec, seriesId, { values: patched(spec.series?.[seriesId]?.values, { visible }) });
}

const keysOf = (refs: readonly ValueLabelRef[]) => refs.map(({ key }) => key);

const seriesOf = (refs: readonly ValueLabelRef[]) => [
  ...new Set(refs.flatMap(({ seriesId }) => seriesId ?? [])),
];
