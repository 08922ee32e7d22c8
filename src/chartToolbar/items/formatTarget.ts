// Finds the number format that the bar's items read and write, and a sample number to show it with.
import type { ModelPath } from "../../chartView/chartViewState";
import {
  type AxisName,
  cellNumber,
  type FormatValue,
  isNumericCell,
  type LabelItemKey,
} from "../../kernel/model/chartModel";
import { labelFormatRole } from "../../kernel/model/inheritedFormat";
import { labelItemPath, patchLabelItems } from "../../kernel/model/labelItems";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { categoryTotals } from "../../kernel/values/stacks";
import type { LabelFormatScope } from "../host";
import type { FormatChange } from "../numberFormat/formatSteps";
import {
  annotationDecimals,
  canFollowSheet,
  newFormat,
  type PrintedNumber,
  printedNumber,
} from "../numberFormat/printedNumbers";
import { patchAxis, selectedAxis } from "./axisSettings";
import type { BarContext } from "./itemTypes";
import { firstLabel, focusedLabelKeys, isWholeKindSelected } from "./selectedLabels";
import { selectedValues } from "./selectionKinds";

/** What the items show is that of the first selected number. */
export interface LabelFormatTarget extends PrintedNumber {
  /** Where it may differ from the format: an axis shows as many as its ticks need, and an annotation trims zeros. */
  shownDecimals?(): number;
  /**
   * Empty for annotations and axes; just the labels of values have scopes to choose from.
   */
  scopes(): readonly LabelFormatScope[];
  canFollowSheet(scope: LabelFormatScope): boolean;
  /** Writes to all that is selected. A change starts from each number's own format. */
  write(chosen: FormatValue | FormatChange, scope: LabelFormatScope): void;
}

/**
 * The first finder that returns a target wins, so a selected annotation comes before an axis, and
 * an axis before a label. If none fits, there is no number to format.
 */
export function labelFormatTarget(context: BarContext): LabelFormatTarget | undefined {
  const target = annotationTarget(context) ?? axisTarget(context) ?? labelTarget(context);
  if (!target) return undefined;
  const { spec, table } = context;
  return {
    // The empty list must come before the target is spread, so that a label's own scopes replace
    // it.
    scopes: () => [],
    ...target,
    ...printedNumber({ spec, table }, target.path),
    canFollowSheet: (scope) => canFollowSheet(spec, target.path, scope),
  };
}

/** The number that the first selected label shows, or one that is typical of the selection. */
export function formatSample(context: BarContext): number {
  // The branches run from the special cases to the plain cell: totals first, then the value axis,
  // then a label's own value with its sign or share adjusted.
  const { kind, spec, table, type, seriesId, categoryIndex = 0 } = context;
  const label = firstLabel(context);
  if (kind === "totalLabel") return categoryTotals(table, spec)[categoryIndex];
  if (kind === "valAxis") {
    // Where the axis has to reach the sum of a category, the totals are searched instead of the
    // single cells.
    const values =
      type === "stackedBar" || type === "waterfall" ? categoryTotals(table, spec) : table.values.flat();
    // The search starts at 0, so an axis with only negative values gets 0 as its sample.
    const largest = values.reduce<number>((most, cell) => Math.max(most, cellNumber(cell)), 0);
    // The axis of a 100 % chart counts in percents, which a percent format would multiply once more.
    const isInPercent =
      type === "stackedBar100" &&
      context.axis === "y" &&
      isPercentFormat(selectedAxis(context).labels?.format);
    // A sample of 1 reads as 100% in a percent format, which is the top of such an axis.
    return isInPercent ? 1 : largest;
  }
  // An unknown series gives an index of -1, hence no row and an undefined cell, which the next
  // line catches.
  const cell = table.values[table.series.findIndex(({ id }) => id === seriesId)]?.[categoryIndex];
  // Without a label or a numeric cell, the first cell of the table serves as the sample. In an
  // empty table this is NaN.
  if (!label || !isNumericCell(cell)) return Number(table.values[0]?.[0]);
  const { format } = labelFormatTarget(context) ?? {};
  // The steps of a waterfall say by their direction whether they rise.
  if (type === "waterfall" && format?.sign !== "always") return Math.abs(Number(cell));
  // Both must hold: the label shows a share, and its format is a percent format.
  const showsShare = labelFormatRole(spec, label.family) === "share" && isPercentFormat(format);
  // Negative cells count as 0 in the sum. With 30, 50 and 20 in the category, the label of the 30
  // gets 0.3 as its sample. If the sum is 0, the plain value is used, which avoids a division by
  // zero.
  const sum = table.values.reduce((total, cells) => total + Math.max(0, cellNumber(cells[categoryIndex])), 0);
  return showsShare && sum > 0 ? Number(cell) / sum : Number(cell);
}

/**
 * What each finder supplies. The scopes are optional because labelFormatTarget fills in an empty
 * list.
 */
interface Target
  extends Pick<LabelFormatTarget, "write" | "shownDecimals">,
    Partial<Pick<LabelFormatTarget, "scopes">> {
  path: ModelPath;
}

/**
 * The path and the shown decimals are those of the first annotation, but write goes through all
 * that are selected.
 */
function annotationTarget(context: BarContext): Target | undefined {
  const { annoIndex } = context;
  if (!context.anno || annoIndex === undefined) return undefined;
  const pathOf = (index: number) => ["spec", "annotations", index, "label", "format"];
  return {
    path: pathOf(annoIndex),
    shownDecimals: () => annotationDecimals(context, pathOf(annoIndex)) ?? 0,
    write: (chosen) =>
      context.write((spec, table) => {
        // The new format is worked out for each annotation from its own path, so a relative change
        // keeps their differences. An index without an annotation is skipped.
        for (const index of selectedValues(context, "annoIndex")) {
          const annotation = spec.annotations?.[index];
          if (!annotation) continue;
          const format = newFormat({ spec, table }, pathOf(index), chosen);
          annotation.label = withoutUnset({ ...annotation.label, format });
        }
      }),
  };
}

function axisTarget(context: BarContext): Target | undefined {
  if (context.kind !== "valAxis") return undefined;
  const { chart } = context;
  const pathOf = (axis: AxisName) => ["spec", "axes", axis, "labels", "format"];
  return {
    path: pathOf(context.axis),
    shownDecimals: () => chart.drawnAxisDecimals(context.axis),
    write: (chosen) =>
      context.write((spec, table) => {
        for (const axis of selectedValues(context, "axis")) {
          // Each axis passes its own drawn decimals. With those of the first axis, a step on two
          // selected axes would start from the wrong number on the second.
          const format = newFormat({ spec, table }, pathOf(axis), chosen, chart.drawnAxisDecimals(axis));
          patchAxis(spec, axis, ({ labels }) => ({ labels: withoutUnset({ ...labels, format }) }));
        }
      }),
  };
}

/**
 * Unlike the other two targets, this one heeds the scope, and it can hand the write over to the
 * chart.
 */
function labelTarget(context: BarContext): Target | undefined {
  const label = firstLabel(context);
  if (!label) return undefined;
  const { chart, write } = context;
  const pathOf = (key: LabelItemKey) => [...labelItemPath(key), "format"];
  return {
    path: pathOf(label.key),
    scopes: () => chart.labelFormatScopes(labelItemPath(label.key)),
    write(chosen, scope) {
      // If all labels of a kind are selected, a change meant for "label" is widened to "kind" and
      // goes through the chart like any other wider scope. Only a partial selection is written
      // label by label below, each from its own format.
      const reach = scope === "label" && isWholeKindSelected(context) ? "kind" : scope;
      if (reach !== "label") chart.applyLabelFormat(labelItemPath(label.key), reach, chosen);
      else
        write((spec, table) =>
          patchLabelItems(spec, focusedLabelKeys(context), (_, key) => ({
            format: newFormat({ spec, table }, pathOf(key), chosen),
          })),
        );
    },
  };
}
