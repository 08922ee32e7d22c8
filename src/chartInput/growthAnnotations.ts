import type { ChartStyleRules } from "../deck/style/chartRules";
import { withAnnotationDefaults } from "../kernel/factory/annotationDefaults";
import {
  type Anchor,
  type Annotation,
  type CAGRAnno,
  type ChartSpec,
  type DeltaAnno,
  type FieldTokenKind,
  isAnchoredAnnotation,
  isNumericCell,
  isTotalMarker,
  type Label,
  type LabelPart,
  type NumberFormat,
  type Table,
} from "../kernel/model/chartModel";
import { comparedValues, showsAnnotation } from "../kernel/values/anchorValues";
import { cagrRate, growthSpan, relativeChange } from "../kernel/values/annotationValues";
import { isScatterLike } from "../kernel/values/pointTable";
import { hundredPercentBases, shareOf } from "../kernel/values/stacks";
import type { StyleReport } from "./chartArgsResult";
import type { DataChartInput } from "./chartInputTypes";
import { categoryNames, isStyledType } from "./chartStyleRules";
import { patternFormat, patternText, withoutPercent } from "./numberPatterns";

interface GrowthContext {
  spec: ChartSpec;
  table: Table;
  input: DataChartInput;
  /** How the values of the chart print. */
  pattern: string;
  rules: ChartStyleRules;
}

/**
 * Changes the spec in place: growth arrows get their look and, where they mean one series of a stack, its name.
 * Those that can't say anything are dropped with a note.
 */
export function finishGrowthAnnotations(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  pattern: string,
  rules: ChartStyleRules,
): StyleReport {
  const report: StyleReport = { notes: [], facts: [] };
  const context = { spec, table, input, pattern, rules };
  const annotations = spec.annotations?.flatMap((annotation): Annotation[] => {
    if (isScatterLike(spec.type) && isAnchoredAnnotation(annotation)) {
      report.notes.push(
        `Dropped ${annotation.type} annotation: ${spec.type} charts don't draw it; use refLine, or name the change in the slide's title.`,
      );
      return [];
    }
    if (annotation.type !== "delta" && annotation.type !== "cagr")
      return [withAnnotationDefaults(annotation, spec)];
    const finished = finishArrow(annotation, context);
    if ("dropped" in finished) {
      const ends = endNames(annotation, context);
      report.notes.push(`Dropped ${annotation.type} annotation (${ends}): ${finished.dropped}`);
      return [];
    }
    if (finished.note) report.notes.push(finished.note);
    report.facts.push(finished.fact);
    return [finished.annotation];
  });
  if (annotations) spec.annotations = annotations;
  return report;
}

type Finished = { dropped: string } | { annotation: Annotation; fact: string; note?: string };

function finishArrow(annotation: CAGRAnno | DeltaAnno, context: GrowthContext): Finished {
  const isOnLine = [annotation.from, annotation.to].some((anchor) => lineOf(anchor, context));
  if (!isOnLine && !showsAnnotation(barsOf(context), context.spec, annotation))
    return { dropped: NOTHING_TO_COMPARE };
  return annotation.type === "cagr" ? finishRate(annotation, context) : finishChange(annotation, context);
}

function finishRate(annotation: CAGRAnno, context: GrowthContext): Finished {
  const { spec, table, input } = context;
  const { from, to } = annotation;
  const own = ownSeries(annotation, context);
  const [first, second] = valuesOf(annotation, own, context);
  if (!Number.isFinite(first) || !Number.isFinite(second)) return NO_VALUE;
  if (first <= 0 || second <= 0) return { dropped: "both ends must be positive." };
  const names = categoryNames(table, input);
  const { periods, areYears, suffix } = growthSpan(from.categoryIndex, to.categoryIndex, names);
  const rate = patternText(
    cagrRate(first, second, periods),
    areYears ? "+#,##% CAGR" : "+#,##% per period",
    0.01,
  );
  const name = own?.name ?? table.series.find(({ id }) => id === from.seriesId)?.name;
  const labelled = own
    ? onTotals(annotation, own, "cagr", areYears ? " CAGR" : " per period")
    : { ...annotation, ...(name && table.series.length > 1 && { label: labelOf(name, "cagr", suffix) }) };
  return {
    annotation: withAnnotationDefaults(labelled, spec),
    fact: `CAGR ${endNames(annotation, context)}${name ? ` ${name}` : ""}: ${rate}`,
  };
}

function finishChange(annotation: DeltaAnno, context: GrowthContext): Finished {
  const { spec, table, input, pattern } = context;
  const own = ownSeries(annotation, context);
  const values = valuesOf(annotation, own, context);
  if (!values.every(Number.isFinite)) return NO_VALUE;
  const hasShares = own !== undefined && spec.type === "stackedBar100";
  const isInPoints = hasShares || input.unit === "%";
  const isPositive = values.every((value) => value > 0);
  const wanted = annotation.mode ?? (isPositive && !isInPoints ? "pct" : "abs");
  const mode = isPositive ? wanted : "abs";

  const shares = () =>
    [annotation.from, annotation.to].map((anchor, i) => shareAt(anchor, values[i], context));
  const [first, second] = hasShares && mode === "abs" ? shares() : values;
  if (first === second) return { dropped: "no change between anchors." };
  const ends = endNames(annotation, context);
  const absolute = isInPoints ? `+${withoutPercent(pattern)} pts` : `+${pattern}`;
  const relative = () => patternText(relativeChange(first, second), "+#,##%", 0.01);
  const change = mode === "pct" ? relative() : patternText(second - first, absolute);

  const finished = own ? onTotals(annotation, own, mode === "pct" ? "percent" : "value") : { ...annotation };
  finished.mode = mode;
  if (mode === "abs") finished.label = { ...finished.label, format: differenceFormat(absolute, context) };
  const { seriesId } = annotation.from;
  const shared =
    seriesId === annotation.to.seriesId ? table.series.find(({ id }) => id === seriesId) : undefined;
  const addition = mode === "abs" && !isInPoints && first > 0 ? ` (${relative()})` : "";
  return {
    annotation: withAnnotationDefaults(finished, spec),
    fact: `Delta ${ends}${shared ? ` ${shared.name}` : ""}: ${change}${addition}`,
    ...(wanted !== mode && {
      note: `Delta ${ends} forced to abs mode: a percentage change is meaningless from a non-positive anchor value.`,
    }),
  };
}

const NO_VALUE = { dropped: "an anchor has no value." };
export const NOTHING_TO_COMPARE =
  "the chart doesn't show what it compares. Clustered bars and lines have no totals: give both ends a series_index. Stacks have one for all series: give the ends two categories.";

/** The one series of a stack whose own values the annotation compares. */
function ownSeries({ from, to }: CAGRAnno | DeltaAnno, context: GrowthContext) {
  const { spec, table } = context;
  const hasOthers = table.series.length > 1;
  const isOwn = hasOthers && isStyledType(spec.type, "ownSeriesGrowth") && from.seriesId === to.seriesId;
  return isOwn && !lineOf(from, context) ? table.series.find(({ id }) => id === from.seriesId) : undefined;
}

/** The series that will be a line over the bars, where the anchor stands on one. */
function lineOf({ seriesId }: Anchor, { table, input }: GrowthContext) {
  return table.series.find(({ id, name }) => id === seriesId && input.line_series?.includes(name));
}

/** The numbers that the label will compare; NaN where there is none. */
function valuesOf(
  annotation: CAGRAnno | DeltaAnno,
  own: Table["series"][number] | undefined,
  context: GrowthContext,
): number[] {
  const { spec, table, input } = context;
  const { from, to } = annotation;
  const compared = comparedValues(barsOf(context), spec, annotation);
  return [from, to].map((anchor, i) => {
    if (!(anchor.categoryIndex in categoryNames(table, input))) return Number.NaN;
    const series = own ?? lineOf(anchor, context);
    if (series) {
      const cell = table.values[table.series.indexOf(series)]?.[anchor.categoryIndex];
      return isTotalMarker(cell) ? Number.NaN : Number(cell);
    }
    return compared[i];
  });
}

/** A line over the bars is no part of their totals. */
function barsOf({ table, input }: GrowthContext): Table {
  const isBar = (_: unknown, row: number) => !input.line_series?.includes(table.series[row].name);
  return { ...table, series: table.series.filter(isBar), values: table.values.filter(isBar) };
}

/** A value in percent of its column. */
function shareAt(anchor: Anchor, value: number, { spec, table }: GrowthContext): number {
  return 100 * shareOf(value, hundredPercentBases(table, spec)[anchor.categoryIndex]);
}

/** Between whole numbers, decimals come with a figure that is typed later. */
function differenceFormat(pattern: string, { table, rules }: GrowthContext): NumberFormat {
  const format = patternFormat(pattern);
  const isWhole = table.values.flat().every((cell) => !isNumericCell(cell) || Number.isInteger(Number(cell)));
  const isOpen = isWhole && !format.decimals && rules.numberFormat?.decimals === undefined;
  return isOpen ? { ...format, decimals: 1, trim: true } : format;
}

/** The arrow stands above the stacks, so its label names the series that it measures. */
function onTotals<T extends CAGRAnno | DeltaAnno>(
  annotation: T,
  { id, name }: Table["series"][number],
  figure: FieldTokenKind,
  suffix?: string,
): T {
  const { seriesId: _from, ...from } = annotation.from;
  const { seriesId: _to, ...to } = annotation.to;
  const label = { ...annotation.label, ...labelOf(name, figure, suffix) };
  return { ...annotation, from, to, comparedSeriesId: id, label };
}

/** An arrow stands above everything, also where it means the lowest line. */
function labelOf(series: string, figure: FieldTokenKind, suffix = ""): Label {
  const template: LabelPart[] = [{ kind: "text", text: `${series} ` }, { kind: figure }];
  return { template: suffix ? [...template, { kind: "text", text: suffix }] : template };
}

function endNames({ from, to }: CAGRAnno | DeltaAnno, { table, input }: GrowthContext): string {
  const names = categoryNames(table, input);
  const nameOf = ({ categoryIndex }: Anchor) => names[categoryIndex] ?? `category ${categoryIndex}`;
  return `${nameOf(from)}→${nameOf(to)}`;
}
