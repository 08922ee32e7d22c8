// How large data labels are before they have a place: the room around the plot depends on it.

import type { Label } from "../../kernel/model/chartModel";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { categoryTotals, hundredPercentBases, shareOf } from "../../kernel/values/stacks";
import { labelFontSize, textLines } from "../labels/labelGeometry";
import { labelText, resolveItemLabel } from "../labels/labelText";
import { segmentLabelText } from "../labels/segmentLabelParts";
import { memoByRenderModel } from "./memoByModel";
import type { RenderModel } from "./renderModel";

/** Room kept beside labels that have a row or column of their own. */
export const LABEL_MARGIN_PX = 4;

/**
 * The texts come memoised from totalTexts, so asking again for the same model only repeats the
 * measuring. The width has to use the same style as the drawn totals.
 */
export const widestTotal = (model: RenderModel) =>
  widestLineWidth(totalTexts(model), labelFontSize(model.spec.labels?.totals?.style));

/**
 * isLabelled gets the raw value, not the text, so a caller can leave out values that get no label.
 * By default every value counts.
 */
export function widestValue(model: RenderModel, isLabelled = (_value: number) => true): number {
  // Row and column indexes pair up because valueTexts maps the same series and values in the same
  // order. Filtering before that would shift the pairs.
  const texts = model.series.flatMap(({ values }, row) =>
    valueTexts(model)[row].filter((_, i) => isLabelled(values[i])),
  );
  return widestLineWidth(texts, labelFontSize(model.spec.labels?.segments?.style));
}

/** The widest first. */
export function valueWidths(model: RenderModel): number[] {
  const fontSize = labelFontSize(model.spec.labels?.segments?.style);
  const widths = valueTexts(model).flatMap((texts) => texts.map((text) => widestLineWidth([text], fontSize)));
  // Sorting in place is harmless here: flatMap has just built this array, so the memoised texts
  // keep their order.
  return widths.sort((a, b) => b - a);
}

/** What the labels of the totals say. */
const totalTexts = memoByRenderModel((model): string[] => {
  const { spec, table, categories } = model;
  const family = spec.labels?.totals ?? {};
  return categoryTotals(table, spec).map((value, i) =>
    labelText(resolveItemLabel(model, family, "totals", "", i), { value, categoryName: categories[i] }),
  );
});

/** What the labels of the values say, by series and category. */
const valueTexts = memoByRenderModel((model): string[][] => {
  const family = model.spec.labels?.segments ?? {};
  // One base per category, hence bases[i] for the value at i in every series.
  const bases = hundredPercentBases(model.table, model.spec);
  return model.series.map((series) =>
    series.values.map((value, i) => {
      const label = resolveItemLabel(model, family, "segments", series.id, i);
      return segmentLabelText(model, label, series, i, { value, share: shareOf(value, bases[i]) });
    }),
  );
});

/**
 * The total with the most lines sets the height for the whole row.
 */
export const totalRowHeight = (model: RenderModel) =>
  labelRowHeight(model.spec.labels?.totals, mostLines(totalTexts(model)));

export const segmentRowHeight = (model: RenderModel) =>
  labelRowHeight(model.spec.labels?.segments, mostLines(valueTexts(model).flat()));

/**
 * Starting from 1 keeps room for one line even when there are no texts.
 */
const mostLines = (texts: readonly string[]) =>
  texts.reduce((most, text) => Math.max(most, textLines(text).length), 1);

/**
 * Two lines at a font size of 14 need 14 * 1.2 * 2 + 4 = 37.6, rounded up to 38 px.
 */
export function labelRowHeight(family: Label | undefined, lineCount = 1): number {
  return Math.ceil(labelFontSize(family?.style) * 1.2 * lineCount + LABEL_MARGIN_PX);
}
