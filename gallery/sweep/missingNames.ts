/*
 * Compares the names that a chart should show with the texts that were drawn. expectedNames
 * derives the names from the table and the spec, leaving out those whose series, category or point
 * isn't drawn. Both sides lose spaces and hyphens before they are compared, so that wrapped names
 * still match.
 */
import { seriesLabelPlace } from "../../src/kernel/model/seriesSettings";
import type { ChartFault } from "./chartFault";
import type { DrawnMark } from "./drawnMarks";
import type { DrawnText } from "./drawnTexts";
import type { RandomChart } from "./randomChart";

/** Names that the chart should show and doesn't, or only the beginning of them. */
export function missingNames(
  chart: RandomChart,
  texts: readonly DrawnText[],
  marks: readonly DrawnMark[],
): ChartFault[] {
  const shown = joinedById(texts);
  const isShown = (name: string) => shown.some((text) => text.includes(plain(name)));
  const { categories } = chart.table;
  // At least two names must be visible before readers can infer the others.
  const canFillIn = isSequence(categories) && categories.filter(isShown).length > 1;
  return expectedNames(chart, marks).flatMap(({ what, name }): ChartFault[] => {
    const wanted = plain(name);
    if (wanted === "" || isShown(name) || (canFillIn && what === "category")) return [];
    // For "North America", a text "North Am…" counts as cut: without the ellipsis it is the
    // beginning of the name.
    const isCut = shown.some((text) => text.endsWith("…") && wanted.startsWith(text.slice(0, -1)));
    return [{ kind: "name missing", detail: `${what} "${name}"${isCut ? " is cut" : ""}` }];
  });
}

/** Without what wrapping changes. */
const plain = (text: string) => text.replace(/[\s\u00ad-]/g, "");

/** Some names are drawn as one text for each line. */
function joinedById(texts: readonly DrawnText[]): string[] {
  // Lines with the same id are joined in drawing order, so "North" and "America" also give
  // "NorthAmerica".
  const byId = new Map<string, string>();
  const single: string[] = [];
  for (const { id, text } of texts) {
    // A title may mention a name without labelling anything.
    if (/^(title|subtitle|footnote)$/.test(id)) continue;
    single.push(plain(text));
    if (id) byId.set(id, (byId.get(id) ?? "") + plain(text));
  }
  return [...single, ...byId.values()];
}

function expectedNames(
  { table, spec }: RandomChart,
  marks: readonly DrawnMark[],
): { what: string; name: string }[] {
  const { series, categories } = table;
  const ofSeries = series.map(({ name }) => ({ what: "series", name }));
  const ofCategories = categories.map((name) => ({ what: "category", name }));
  switch (spec.type) {
    case "gantt":
      return series.map(({ name }) => ({ what: "activity", name }));
    case "harveyBall":
      // Only an explicit false hides the names; a setting that is absent counts as shown.
      return [
        ...(spec.harveyBall?.showYAxis === false ? [] : ofSeries),
        ...(spec.harveyBall?.showXAxis === false ? [] : ofCategories),
      ];
    case "scatter":
    case "bubble":
      // A fixed range may leave some points out.
      return series.flatMap(({ id, pointLabels = [] }) =>
        pointLabels
          .filter((_, index) => marks.some((mark) => mark.id.endsWith(`:${id}:${index}`)))
          .map((name) => ({ what: "point", name })),
      );
    default: {
      // Empty cells and zeros draw nothing that a name could belong to.
      const hasValue = (row: number) => table.values[row].some((cell) => cell !== "" && Number(cell) !== 0);
      const named = ofSeries.filter(
        (_, row) => seriesLabelPlace(spec, series[row].id) !== "hidden" && hasValue(row),
      );
      // A mekko gives an empty category no width.
      const isDrawn = (index: number) =>
        spec.type !== "mekko" || table.values.some((row) => Number(row[index]) > 0);
      return [...named, ...ofCategories.filter((_, index) => isDrawn(index))];
    }
  }
}

/** In a row of years or months, readers can infer missing names. */
function isSequence(names: readonly string[]) {
  // Takes three or more names such as "FY 2024" or "Jan"; a single other name ends the sequence.
  return names.length > 2 && names.every((name) => /\d{4}$|^[A-Z][a-z]{2}$/.test(name));
}
