// Finds the number format that the bar's items read and write, and a sample number to show it with.
import {
  cellNumber,
  type FormatValue,
  isNumericCell,
  type NumberFormat,
} from "../../kernel/model/chartModel";
import { labelItemPath, patchLabelItems } from "../../kernel/model/labelItems";
import {
  isPercentFormat,
  labelFormatRole,
  labelKindFormat,
  resolveNumberFormat,
} from "../../kernel/model/numberFormat";
import {
  annotationLabelFields,
  defaultAnnotationFormat,
  formattedField,
} from "../../kernel/values/annotationValues";
import { categoryTotals } from "../../kernel/values/stacks";
import type { LabelFormatScope } from "../host";
import { patchSelectedAxes, selectedAxis } from "./axisSettings";
import type { BarContext } from "./itemTypes";
import { selectedAnnotations } from "./selectedAnnotations";
import { firstLabel, focusedLabelKeys, isWholeKindSelected } from "./selectedLabels";

export interface LabelFormatTarget {
  /** The format as stored or inherited. */
  ref: FormatValue | undefined;
  /** The same with "sheet" resolved. */
  format: NumberFormat;
  /** Where it may differ from the format: an axis shows as many as its ticks need, and an annotation trims zeros. */
  shownDecimals?(): number;
  /** A rate is in no cell of the datasheet, so it can't follow the formats there. */
  isRate?: boolean;
  scopes(): readonly LabelFormatScope[];
  write(format: FormatValue, scope: LabelFormatScope): void;
}

export function labelFormatTarget(context: BarContext): LabelFormatTarget | undefined {
  const target = annotationTarget(context) ?? axisTarget(context) ?? labelTarget(context);
  if (!target) return undefined;
  const [seriesId, column] = firstLabel(context) ? [context.seriesId, context.categoryIndex] : [];
  const format = resolveNumberFormat(target.ref, context.table, seriesId, column) ?? {};
  return { scopes: () => [], ...target, format };
}

/** The number that the first selected label shows, or one that is typical of the selection. */
export function formatSample(context: BarContext): number {
  const { kind, spec, table, type, seriesId, categoryIndex = 0 } = context;
  const label = firstLabel(context);
  if (kind === "totalLabel") return categoryTotals(table, spec)[categoryIndex];
  if (kind === "valAxis") {
    const values =
      type === "stackedBar" || type === "waterfall" ? categoryTotals(table, spec) : table.values.flat();
    const largest = values.reduce<number>((most, cell) => Math.max(most, cellNumber(cell)), 0);
    // The axis of a 100 % chart counts in percents, which a percent format would multiply once more.
    const isInPercent =
      type === "stackedBar100" &&
      context.axis === "y" &&
      isPercentFormat(selectedAxis(context).labels?.format);
    return isInPercent ? 1 : largest;
  }
  const cell = table.values[table.series.findIndex(({ id }) => id === seriesId)]?.[categoryIndex];
  if (!label || !isNumericCell(cell)) return Number(table.values[0]?.[0]);
  const showsShare =
    labelFormatRole(spec, label.family) === "share" && isPercentFormat(labelTarget(context)?.ref);
  const sum = table.values.reduce((total, cells) => total + Math.max(0, cellNumber(cells[categoryIndex])), 0);
  return showsShare && sum > 0 ? Number(cell) / sum : Number(cell);
}

type Target = Pick<LabelFormatTarget, "ref" | "write" | "shownDecimals" | "isRate"> &
  Partial<Pick<LabelFormatTarget, "scopes">>;

function annotationTarget(context: BarContext): Target | undefined {
  const { spec, table, anno, write } = context;
  if (!anno) return undefined;
  const field = formattedField(anno);
  return {
    shownDecimals() {
      const text = field && annotationLabelFields(table, spec, anno)?.fields[field];
      return /\.(\d+)/.exec(text ?? "")?.[1].length ?? 0;
    },
    isRate: field !== "value",
    ref: anno.label?.format ?? defaultAnnotationFormat({ spec, table }, anno),
    write: (format) =>
      write((draft) => {
        for (const annotation of selectedAnnotations(draft, context)) {
          annotation.label = { ...annotation.label, format };
        }
      }),
  };
}

function axisTarget(context: BarContext): Target | undefined {
  if (context.kind !== "valAxis") return undefined;
  return {
    ref: selectedAxis(context).labels?.format,
    shownDecimals: () => context.chart.drawnAxisDecimals(context.axis),
    write: (format) =>
      context.write((spec) =>
        patchSelectedAxes(spec, context, ({ labels }) => ({ labels: { ...labels, format } })),
      ),
  };
}

function labelTarget(context: BarContext): Target | undefined {
  const label = firstLabel(context);
  if (!label) return undefined;
  const { spec, chart, write } = context;
  const path = labelItemPath(label.key);
  const ref = label.own.format ?? labelKindFormat(spec, label.family, context.seriesId);
  return {
    ref,
    isRate: labelFormatRole(spec, label.family) === "share" && isPercentFormat(ref),
    scopes: () => chart.labelFormatScopes(path),
    write(format, scope) {
      const reach = scope === "label" && isWholeKindSelected(context) ? "kind" : scope;
      if (reach !== "label") chart.applyLabelFormat(path, reach, format);
      else write((draft) => patchLabelItems(draft, focusedLabelKeys(context), () => ({ format })));
    },
  };
}
