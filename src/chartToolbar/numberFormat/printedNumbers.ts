// What the number is that a label, annotation or axis prints, and how. The format bar, the property panels and the label
// editor ask here which choices of a format make sense. All paths are those of the format.
import { isRecord } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import { resolveItemLabel } from "../../chart/labels/labelText";
import { tableOnAxis, type ValueAxisName, valueAxisFormat } from "../../chart/layout/axisParts";
import type { ModelPath } from "../../chartView/chartViewState";
import {
  type Annotation,
  type ChartModel,
  type ChartSpec,
  type FormatValue,
  isFieldToken,
  type NumberFormat,
} from "../../kernel/model/chartModel";
import { labelFormatRole, labelKindFormat, resolveNumberFormat } from "../../kernel/model/inheritedFormat";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import {
  annotationLabelFields,
  defaultAnnotationFormat,
  formattedField,
} from "../../kernel/values/annotationValues";
import { labelParts } from "../../kernel/values/labelTemplates";
import { categoryTotals } from "../../kernel/values/stacks";
import { computeWaterfall } from "../../kernel/values/waterfall";
import type { LabelFormatScope } from "../host";
import { isLabelFamily, labelNodeParts } from "../properties/labelPaths";
import { pathStartsWith, valueAtPath } from "../properties/modelTyping";
import type { FormatChange } from "./formatSteps";

export interface PrintedNumber {
  /** The format as stored or inherited. */
  ref: FormatValue | undefined;
  /** The same with "sheet" resolved. */
  format: NumberFormat;
  /** Shares and rates of change are percentages: in another unit they would print as 0 % or not at all. */
  isAmount: boolean;
}

export function printedNumber(model: ChartModel, path: ModelPath): PrintedNumber {
  const { table, spec } = model;
  const { kind, seriesId, categoryIndex } = labelNodeParts(spec, path) ?? {};
  const axis = valueAxisAt(path);
  const figures = axis ? tableOnAxis(table, spec, axis) : table;
  const resolve = (ref: FormatValue | undefined) =>
    resolveNumberFormat(ref, figures, seriesId, categoryIndex) ?? {};
  const ref = storedFormat(model, path) ?? defaultLabelFormat(model, path);
  // Among shares, it depends on the rest of the label whether the value prints as one.
  const isLabel = isLabelFamily(kind) && seriesId !== undefined && categoryIndex !== undefined;
  const drawn =
    isLabel && isShare(spec, path)
      ? resolveItemLabel(model, spec.labels?.[kind] ?? {}, kind, seriesId, categoryIndex).format
      : undefined;
  const format = resolve(drawn ?? ref);
  const isPercentage = isPercentFormat(format) && (isShare(spec, path) || isPercentFormat(resolve("sheet")));
  return { ref, format, isAmount: !isPercentage && !isRate(spec, path) };
}

/** A rate is in no cell, and the format that all shares have in common can't be that of single cells. */
export function canFollowSheet(spec: ChartSpec, path: ModelPath, scope: LabelFormatScope): boolean {
  const isCommon = scope === "kind" || scope === "chart";
  return !isRate(spec, path) && !(isCommon && isShare(spec, path));
}

/** The decimals in an annotation's label, whose format drops zeros. */
export function annotationDecimals({ spec, table }: ChartModel, path: ModelPath): number | undefined {
  const annotation = annotationAt(spec, path);
  const field = annotation && formattedField(annotation);
  const text = field && annotationLabelFields(table, spec, annotation)?.fields[field];
  return annotation && (/\.(\d+)/.exec(text ?? "")?.[1].length ?? 0);
}

/** Returns what to store at the path. A change starts from the number's own format; any other is the same for all. */
export function newFormat(
  model: ChartModel,
  path: ModelPath,
  chosen: FormatValue | FormatChange,
  shownDecimals = annotationDecimals(model, path),
): FormatValue | undefined {
  if (typeof chosen !== "function") return plainCopy(chosen);
  const { format } = printedNumber(model, path);
  const changed = chosen(format, shownDecimals);
  return changed === format ? storedFormat(model, path) : changed;
}

/** Growth, a relative change, or a line among percentages. */
function isRate(spec: ChartSpec, path: ModelPath): boolean {
  const annotation = annotationAt(spec, path);
  if (annotation?.type === "refLine") return spec.type === "stackedBar100";
  return annotation !== undefined && formattedField(annotation) !== "value";
}

/** Computed from the cells of a column or ring. */
function isShare(spec: ChartSpec, path: ModelPath): boolean {
  const { kind } = labelNodeParts(spec, path) ?? {};
  if (isLabelFamily(kind)) return labelFormatRole(spec, kind) === "share";
  return spec.type === "stackedBar100" && valueAxisAt(path) === "y";
}

function storedFormat(model: ChartModel, path: ModelPath): FormatValue | undefined {
  const stored = valueAtPath(model, path);
  return stored === "sheet" || isRecord(stored) ? stored : undefined;
}

export function annotationAt(spec: ChartSpec, path: ModelPath): Annotation | undefined {
  return pathStartsWith(path, ["spec", "annotations"]) ? spec.annotations?.[Number(path[2])] : undefined;
}

function valueAxisAt(path: ModelPath): ValueAxisName | undefined {
  return (["y", "y2"] as const).find((axis) => pathStartsWith(path, ["spec", "axes", axis]));
}

/** The format of a label without its own. */
function defaultLabelFormat({ table, spec }: ChartModel, path: ModelPath): FormatValue | undefined {
  if (valueAxisAt(path) === "y2") return valueAxisFormat(table, spec, "y2");
  const { kind, seriesId } = labelNodeParts(spec, path) ?? {};
  if (isLabelFamily(kind)) return labelKindFormat(spec, kind, seriesId);
  const annotation = annotationAt(spec, path);
  return annotation && defaultAnnotationFormat({ table, spec }, annotation);
}

/** An annotation's whole label, with this text for the number that the format prints. */
export function annotationPreviewText(
  { table, spec }: ChartModel,
  path: ModelPath,
  formatted: string,
): string {
  const annotation = annotationAt(spec, path);
  const fields = annotation && annotationLabelFields(table, spec, annotation);
  if (!fields) return formatted;
  const field = formattedField(annotation);
  const parts = labelParts(annotation.label, fields);
  if (!field || !parts.some(({ kind }) => kind === field)) return formatted;
  const texts = { ...fields.fields, [field]: formatted };
  return parts
    .map((part) =>
      part.kind === "text" ? part.text : isFieldToken(part.kind) ? (texts[part.kind] ?? "") : "",
    )
    .join("");
}

/** The number of one label; nothing for all labels of a kind. */
export function labelSampleValue({ table, spec }: ChartModel, path: ModelPath): number | undefined {
  const { kind, seriesId, categoryIndex } = labelNodeParts(spec, path) ?? {};
  if (categoryIndex === undefined) return undefined;
  if (kind === "totals") {
    return (spec.type === "waterfall" ? computeWaterfall(table, spec).end : categoryTotals(table, spec))[
      categoryIndex
    ];
  }
  const cell = table.values[table.series.findIndex(({ id }) => id === seriesId)]?.[categoryIndex];
  return typeof cell === "number" ? cell : undefined;
}
