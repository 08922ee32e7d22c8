// Finds the label that a number format belongs to. All paths are those of the format.
import type { ModelPath } from "../../../chartView/chartViewState";
import {
  type Annotation,
  type ChartModel,
  type ChartSpec,
  type FormatValue,
  isFieldToken,
} from "../../../kernel/model/chartModel";
import { labelKindFormat } from "../../../kernel/model/numberFormat";
import {
  annotationLabelFields,
  defaultAnnotationFormat,
  formattedField,
} from "../../../kernel/values/annotationValues";
import { labelParts } from "../../../kernel/values/labelTemplates";
import { categoryTotals } from "../../../kernel/values/stacks";
import { computeWaterfall } from "../../../kernel/values/waterfall";
import { isLabelFamily, labelNodeParts } from "../labelPaths";
import { pathStartsWith } from "../modelTyping";

export function annotationAt(spec: ChartSpec, path: ModelPath): Annotation | undefined {
  // The third step of the path is the index: `["spec", "annotations", 2, "format"]` gives the
  // annotation at index 2. An index past the end gives undefined.
  return pathStartsWith(path, ["spec", "annotations"]) ? spec.annotations?.[Number(path[2])] : undefined;
}

/** The format of a label without its own. */
export function defaultLabelFormat({ table, spec }: ChartModel, path: ModelPath): FormatValue | undefined {
  // A path outside any label node leaves `kind` undefined and falls through to the annotations. If
  // it isn't in one of those either, there is no default.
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
  // A label that doesn't print the formatted field would look the same under every format, so the
  // bare number is returned.
  if (!field || !parts.some(({ kind }) => kind === field)) return formatted;
  // Replaces the one field and leaves the others as they are. If the field is `value`, the parts
  // "Total " and `value` with "12" give "Total 12".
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
    // For a waterfall the total is the level at which the category ends, and for other charts it
    // is the sum of its stack.
    return (spec.type === "waterfall" ? computeWaterfall(table, spec).end : categoryTotals(table, spec))[
      categoryIndex
    ];
  }
  // An unknown series gives index -1, where there is no row, so the result is undefined. Empty
  // cells and cells with text have no sample either.
  const cell = table.values[table.series.findIndex(({ id }) => id === seriesId)]?.[categoryIndex];
  return typeof cell === "number" ? cell : undefined;
}
