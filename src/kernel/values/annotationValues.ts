import {
  type Anchor,
  type Annotation,
  type ChangeMode,
  type ChartModel,
  type ChartSpec,
  type FieldTokenKind,
  type FormatValue,
  isNumericCell,
  type Label,
  type NumberFormat,
  type RefLineAnno,
  type Table,
} from "../model/chartModel";
import { changeValueFormat, resolveNumberFormat, specFormat } from "../model/inheritedFormat";
import { CAGR_FORMAT, CHANGE_FORMAT, formatNumber, isPercentFormat } from "../model/numberFormat";
import { seriesAxisIndex } from "../model/seriesSettings";
import { comparedValues, drawnLevel } from "./anchorValues";
import { categoryTime, namesPeriod } from "./categories";
import { annotationLabelText, type LabelFields } from "./labelTemplates";
import { categoryTotals, hundredPercentBases, shareOf } from "./stacks";

/** The computed numbers of an annotation's label; nothing for kinds without any. */
export function annotationLabelFields(
  table: Table,
  spec: ChartSpec,
  annotation: Annotation,
): LabelFields | undefined {
  const { label } = annotation;
  switch (annotation.type) {
    case "cagr": {
      const span = growthSpan(...spannedNames(table, annotation));
      const rate = cagrRate(...comparedValues(table, spec, annotation), span.periods);
      return cagrLabelFields(label, rate, spec, span);
    }
    case "delta": {
      const [from, to] = comparedValues(table, spec, annotation);
      return changeLabelFields(label, annotation.mode, from, to, { table, spec }, { forceZero: true });
    }
    case "level": {
      const from = drawnLevel(table, spec, annotation.from);
      const to = drawnLevel(table, spec, annotation.to);
      return changeLabelFields(label, annotation.mode, from, to, { table, spec }, { pctFallsBack: true });
    }
    case "refLine": {
      const format = resolveNumberFormat(label?.format, table) ?? refLineFormat(spec, table);
      // Among percentages, the line stands at one, and not at a share of 1.
      const isScaled = spec.type === "stackedBar100" && isPercentFormat(format);
      const line = { ...annotation, y: refLineValue(table, spec, annotation) };
      return refLineLabelFields(line, isScaled ? { ...format, magnitude: 0 } : format);
    }
    case "connector":
    case "trendline":
    case "axisBreak":
      return undefined;
    default:
      annotation satisfies never;
      return undefined;
  }
}

/** The computed number that the label's format is for. */
export function formattedField(annotation: Annotation): FieldTokenKind | undefined {
  switch (annotation.type) {
    case "cagr":
      return "cagr";
    case "refLine":
      return "value";
    case "delta":
    case "level":
      return formattedChange(annotation.label, annotation.mode);
    default:
      return undefined;
  }
}

/** The format of a label without its own. */
export function defaultAnnotationFormat(
  { table, spec }: ChartModel,
  annotation: Annotation,
): FormatValue | undefined {
  if (annotation.type === "refLine") return refLineFormat(spec, table);
  switch (formattedField(annotation)) {
    case "cagr":
      return specFormat(spec, "cagr") ?? CAGR_FORMAT;
    case "percent":
      return specFormat(spec, "change") ?? CHANGE_FORMAT;
    case "value":
      return changeValueFormat(spec, table);
    case undefined:
      return undefined;
  }
}

/** A label that shows only the other number than that of its mode formats that one. */
function formattedChange(label: Label | undefined, mode: ChangeMode = "pct"): "value" | "percent" {
  const [own, other] = mode === "pct" ? (["percent", "value"] as const) : (["value", "percent"] as const);
  const shows = (field: FieldTokenKind) => label?.template?.some(({ kind }) => kind === field) ?? false;
  return shows(other) && !shows(own) ? other : own;
}

/** What the label says; nothing for kinds without a computed number. */
export function annotationText({ table, spec }: ChartModel, annotation: Annotation): string | undefined {
  const fields = annotationLabelFields(table, spec, annotation);
  if (!fields || annotation.type === "axisBreak") return undefined;
  return annotationLabelText(annotation.label, fields);
}

/** What a growth rate is counted in. */
export interface GrowthSpan {
  /** Years, or columns where the names don't tell their years. */
  periods: number;
  /** False between parts of one year. */
  areYears: boolean;
  /** The unit after the rate. */
  suffix: " p.a." | " per period";
}

/** The places of both ends among the names between them: categories or, in a cluster of years, its columns. */
export function spannedNames(
  { categories, series }: Table,
  { from, to }: Record<"from" | "to", Anchor>,
): [from: number, to: number, names: readonly string[]] {
  const [start, end] = [from, to].map(({ seriesId }) => series.findIndex(({ id }) => id === seriesId));
  const areYears = [start, end].every((row) => namesPeriod(series[row]?.name ?? ""));
  return from.categoryIndex === to.categoryIndex && areYears
    ? [start, end, series.map(({ name }) => name)]
    : [from.categoryIndex, to.categoryIndex, categories];
}

/** Growth is per year, but between months, quarters and the like that are less than a year apart. */
export function growthSpan(fromIndex: number, toIndex: number, categories: readonly string[]): GrowthSpan {
  const columns = Math.max(1, Math.abs(toIndex - fromIndex));
  const [from, to] = [fromIndex, toIndex].map((index) => categoryTime(categories[index] ?? ""));
  const apart =
    from.isPartOfYear === to.isPartOfYear
      ? Math.abs((to.years ?? Number.NaN) - (from.years ?? Number.NaN))
      : 0;
  const years = apart >= 1 && (apart <= columns || !from.isUncertain) ? apart : undefined;
  const areYears = years !== undefined || !from.isPartOfYear || !to.isPartOfYear;
  return { periods: years ?? columns, areYears, suffix: areYears ? " p.a." : " per period" };
}

/** Growth per period; NaN unless both values are positive. */
export function cagrRate(from: number, to: number, periods: number): number {
  return from > 0 && to > 0 && periods > 0 ? (to / from) ** (1 / periods) - 1 : Number.NaN;
}

function absoluteChange(from: number, to: number): number {
  return to - from;
}

export function relativeChange(from: number, to: number): number {
  return from === 0 ? 0 : (to - from) / Math.abs(from);
}

function cagrLabelFields(
  label: Label | undefined,
  rate: number,
  spec: ChartSpec,
  { suffix }: Pick<GrowthSpan, "suffix">,
): LabelFields {
  if (Number.isNaN(rate)) return { defaults: [{ kind: "cagr" }], fields: { cagr: "n/a" } };
  const format = ownFormat(label?.format) ?? ownFormat(specFormat(spec, "cagr")) ?? CAGR_FORMAT;
  return {
    defaults: [{ kind: "cagr" }, { kind: "text", text: suffix }],
    fields: { cagr: formatNumber(rate, format, { forceZero: true }) },
  };
}

/** A change from zero is shown in the unit of the data; with `pctFallsBack`, one from less than zero too. */
function changeLabelFields(
  label: Label | undefined,
  mode: ChangeMode = "pct",
  from: number,
  to: number,
  { table, spec }: ChartModel,
  { forceZero = false, pctFallsBack = false }: { forceZero?: boolean; pctFallsBack?: boolean } = {},
): LabelFields {
  const formatsPercent = formattedChange(label, mode) === "percent";
  const valueFormat = formatsPercent ? undefined : ownFormat(label?.format);
  const format = valueFormat ?? changeValueFormat(spec, table, to - from);
  const value = formatNumber(absoluteChange(from, to), format, { forceZero });
  const percentFormat =
    (formatsPercent ? ownFormat(label?.format) : undefined) ??
    ownFormat(specFormat(spec, "change")) ??
    CHANGE_FORMAT;
  const percent =
    from === 0 || (pctFallsBack && from < 0)
      ? value
      : formatNumber(relativeChange(from, to), percentFormat, { forceZero });
  return { defaults: [{ kind: mode === "pct" ? "percent" : "value" }], fields: { value, percent } };
}

function refLineLabelFields(annotation: RefLineAnno, format: NumberFormat): LabelFields {
  return {
    defaults:
      annotation.source === "mean" ? [{ kind: "text", text: "Ø " }, { kind: "value" }] : [{ kind: "value" }],
    fields: { value: formatNumber(annotation.y, format) },
  };
}

/** A reference line prints its number as the chart's own labels do. An average of whole numbers needs a decimal. */
function refLineFormat(spec: ChartSpec, table: Table): NumberFormat {
  if (spec.type === "stackedBar100") return { decimals: 1, trim: true, suffix: "%" };
  const { totals, segments, points } = spec.labels ?? {};
  const format =
    totals?.format ?? specFormat(spec, "total", { isLevel: true }) ?? segments?.format ?? points?.format;
  const inherited = resolveNumberFormat(format, table) ?? {};
  const isOpen = inherited.decimals === undefined && !inherited.magnitude;
  return isOpen ? { ...inherited, decimals: 1, trim: true } : inherited;
}

/** Where the line stands now: one that shows the mean or median follows the data. */
export function refLineValue(table: Table, spec: ChartSpec, { source, y }: RefLineAnno): number {
  return (source && meanOrMedian(table, spec, source)) ?? y;
}

/** Over the totals of stacked columns, otherwise over every number that the first value axis shows. */
export function meanOrMedian(table: Table, spec: ChartSpec, source: "mean" | "median"): number | undefined {
  const usesTotals = spec.type === "stackedBar" || spec.type === "waterfall" || spec.type === "mekko";
  const numbers = usesTotals ? categoryTotals(table, spec) : numbersOnAxis(table, spec);
  if (numbers.length === 0) return undefined;
  if (source === "mean") return numbers.reduce((sum, value) => sum + value, 0) / numbers.length;
  numbers.sort((a, b) => a - b);
  const middle = numbers.length >> 1;
  return numbers.length % 2 === 1 ? numbers[middle] : (numbers[middle - 1] + numbers[middle]) / 2;
}

function numbersOnAxis(table: Table, spec: ChartSpec): number[] {
  const bases = spec.type === "stackedBar100" && hundredPercentBases(table, spec);
  return table.series.flatMap(({ id }, row) => {
    if (seriesAxisIndex(table, spec, id) === 1) return [];
    return (table.values[row] ?? []).flatMap((cell, i) => {
      if (!isNumericCell(cell)) return [];
      return bases ? 100 * shareOf(Number(cell), bases[i]) : Number(cell);
    });
  });
}

/** A change belongs to no cell, so that "sheet" means the format of the chart. */
function ownFormat(format: FormatValue | undefined): NumberFormat | undefined {
  return format === "sheet" ? undefined : format;
}
