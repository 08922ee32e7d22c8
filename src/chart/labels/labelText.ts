import type { ChartSpec, Label, LabelFamily, NumberFormat, Table } from "../../kernel/model/chartModel";
import { cellNumber, isTotalMarker } from "../../kernel/model/chartModel";
import { figureFormat, labelFormatRole, resolveNumberFormat } from "../../kernel/model/inheritedFormat";
import { labelItem } from "../../kernel/model/labelItems";
import { formatFigure, formatNumber, isPercentFormat, PERCENT_FORMAT } from "../../kernel/model/numberFormat";
import type { LabelDatum } from "./labelDatum";

/** The values of the tokens in a label's template. */
export interface LabelTextContext {
  value: number;
  /** 0..1 */
  share?: number;
  shareFormat?: NumberFormat;
  seriesName?: string;
  categoryName?: string;
  /** Texts for the date tokens of Gantt items, from `dateTokenTexts`. */
  dates?: DateTokenTexts;
}

/** The texts of the date tokens in a template. */
export type DateTokenTexts = Partial<Record<"start" | "end" | "range" | "duration", string>>;

/** The settings in force for one label. */
export interface ItemLabel extends Label {
  /** The position was chosen for this label or its series, not for all of the family. */
  hasOwnPosition?: boolean;
}

/**
 * The settings of one label: its own over those of its series over `base`, those of its family. The format
 * is the one to print with. Totals have the series id "".
 */
export function resolveItemLabel(
  { spec, table }: { spec: ChartSpec; table?: Table },
  base: Label,
  family: LabelFamily,
  seriesId: string,
  categoryIndex: number,
): ItemLabel {
  const item = labelItem(spec, `${family}:${seriesId}:${categoryIndex}`);
  const ofSeries = family === "totals" ? undefined : spec.series?.[seriesId]?.values;
  const own = item || ofSeries ? ownSettings(ofSeries, item) : undefined;
  const isLevel =
    spec.type === "waterfall" &&
    ((family === "totals" && (spec.waterfallTotals === "running" || opensBelowZero(table, categoryIndex))) ||
      table?.values.some((cells) => isTotalMarker(cells[categoryIndex])) === true);
  const cell = { table, seriesId: seriesId || undefined, categoryIndex, isLevel };
  const chosen = own?.format ?? base.format;
  const role = labelFormatRole(spec, family);
  const usual = chosen
    ? resolveNumberFormat(chosen, table, cell.seriesId, categoryIndex)
    : figureFormat(spec, role, cell);
  // Beside its share, a value is printed as the number that it is: "4 (18%)".
  const hasShareBeside =
    role === "share" && (own?.template ?? base.template)?.some(({ kind }) => kind === "percent") === true;
  const isNumber = hasShareBeside && (!usual || isPercentFormat(usual));
  const format = isNumber ? (figureFormat(spec, "value", cell) ?? {}) : usual;
  if (!own || Object.keys(own).length === 0) return format === base.format ? base : { ...base, format };
  const style = { ...base.style, ...ofSeries?.style, ...item?.style };
  return {
    ...base,
    ...own,
    format,
    ...(Object.keys(style).length > 0 && { style }),
    ...(own.position !== undefined && { hasOwnPosition: true }),
  };
}

/** The first column of a bridge hangs from the axis like a total of that size. */
function opensBelowZero(table: Table | undefined, categoryIndex: number): boolean {
  return categoryIndex === 0 && (table?.values.reduce((sum, [cell]) => sum + cellNumber(cell), 0) ?? 0) < 0;
}

function ownSettings({ visible: _, ...ofSeries }: Label = {}, item: Label | undefined): Label {
  return { ...ofSeries, ...item };
}

/** `isTyped` prints a zero, unless its format leaves out zeros. */
export function labelText(label: Label, context: LabelTextContext, isTyped = false): string {
  const { format } = label;
  const leavesOutZeros = typeof format === "object" && format?.showZero === false;
  const forceZero = isTyped && !leavesOutZeros;
  const number = () => formatFigure(context.value, format, { forceZero });
  if (!label.template) return label.text || number();

  const { share } = context;
  return label.template
    .map((part) => {
      switch (part.kind) {
        case "text":
          return part.text;
        case "value":
          return number();
        case "percent":
          return share === undefined ? "" : formatNumber(share, context.shareFormat ?? PERCENT_FORMAT);
        case "series":
          return context.seriesName ?? "";
        case "category":
          return context.categoryName ?? "";
        case "start":
        case "end":
        case "range":
        case "duration":
          return context.dates?.[part.kind] ?? "";
        default:
          return "";
      }
    })
    .join("");
}

/** A place was chosen for the label, its series or all of the family. */
export const hasChosenPlace = ({ position = "auto", offset }: Label) =>
  offset !== undefined || position !== "auto";

/**
 * Labels that the user placed are never moved aside and never hidden for want of room. A position that all labels of
 * the family share is a rule for them, which yields to crowding.
 */
export const hasManualPlacement = (label: ItemLabel) =>
  hasChosenPlace(label) && (label.offset !== undefined || label.hasOwnPosition === true);

export const isLabelVisible = (label: Label | undefined) => label?.visible !== false;

export const isCategoryExcluded = (
  family: { exclude?: { categories?: readonly number[] } } | undefined,
  categoryIndex: number,
) => family?.exclude?.categories?.includes(categoryIndex) ?? false;

export const isDrawableLabel = ({ text, x, y }: LabelDatum) =>
  text !== "" && Number.isFinite(x) && Number.isFinite(y);
