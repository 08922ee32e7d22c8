// Now and then the format bar points at the one control that is most likely to improve the chart.

import type { RecommendationTarget } from "../chartToolbar/bar/recommendationPulse";
import { isSpecialChartType } from "../chartToolbar/commands/chartTypes";
import type { AnnotationType, ChartModel, ChartSpec, ChartType, Table } from "../kernel/model/chartModel";
import { seriesLabelPlace } from "../kernel/model/seriesSettings";
import { categoriesArePeriods, categoriesAreYears } from "../kernel/values/categories";
import { categoryHasBarValue, categoryTotals } from "../kernel/values/stacks";
import type { EditorFeatures } from "./editor";

export interface ChartRecommendation {
  /**
   * Reported to the host, and remembered so that the same recommendation isn't shown twice by one
   * editor.
   */
  id: string;
  target: RecommendationTarget;
}

interface RecommendationRule extends ChartRecommendation {
  /** All when absent. */
  types?: readonly ChartType[];
  /**
   * Called after the type has matched, on the model as drawn.
   */
  applies(model: ChartModel): boolean;
}

/**
 * Counted from the latest drawing, as a new one restarts the wait.
 */
const CHECK_DELAY_MS = 1200;
const MIN_PAUSE_MS = 20_000;
const MIN_GROWTH_YEARS = 4;
/**
 * A share of the earlier total, in either direction; exactly 0.15 is enough.
 */
const NOTABLE_CHANGE = 0.15;
const TIME_SERIES_TYPES = ["stackedBar", "clusteredBar", "line"] as const;

/** In the order in which they are tried. */
const RULES: readonly RecommendationRule[] = [
  { id: "cagr", target: { place: "cagr" }, types: TIME_SERIES_TYPES, applies: growsOverYears },
  { id: "delta", target: { place: "delta" }, types: TIME_SERIES_TYPES, applies: jumpsBetweenPeriods },
  {
    id: "totals",
    target: { toggle: "totals" },
    types: ["stackedBar"],
    applies: ({ table, spec }) => table.series.length >= 2 && !spec.labels?.totals?.visible,
  },
  {
    id: "legendOff",
    target: { toggle: "legend" },
    types: ["stackedBar", "stackedBar100", "clusteredBar", "line", "mekko", "scatter", "bubble"],
    applies: ({ table: { series }, spec }) =>
      series.length === 1 && seriesLabelPlace(spec, series[0].id) !== "hidden",
  },
  {
    id: "axisOff",
    target: { toggle: "yaxis" },
    types: ["stackedBar", "stackedBar100", "clusteredBar", "waterfall", "mekko"],
    applies: repeatsLabelsOnAxis,
  },
  {
    id: "footnote",
    target: { key: "text-menu" },
    // Text of nothing but spaces counts as missing, for the title as for the footnote.
    applies: ({ spec }) => Boolean(spec.title?.text?.trim()) && !spec.footnote?.text?.trim(),
  },
];

/** Checks the chart when the user's edits pause. Returns the function to call when the highlighted control is used. */
export function startRecommendations(
  { core, options, placement }: EditorFeatures,
  highlight: (target?: RecommendationTarget) => void,
): () => void {
  const shownIds = new Set<string>();
  // Makes the time since the last one infinite, so the first check isn't held back.
  let shownAt = Number.NEGATIVE_INFINITY;
  let unclicked: ChartRecommendation | undefined;
  let timer: number | undefined;

  function evaluateRecommendation() {
    // Gives up without a new timer. The next try comes with the next drawing, not when the pause
    // is over or the tool is put down.
    if (placement.isActive() || Date.now() - shownAt < MIN_PAUSE_MS) return;
    const picked = pickRecommendation(core.document.drawn, shownIds);
    // Called with undefined as well when no rule applies, and before the early return, so that the
    // highlight follows the latest check.
    highlight(picked?.target);
    if (!picked) return;
    shownIds.add(picked.id);
    shownAt = Date.now();
    // Replaces an earlier one that was never clicked; a later click is reported for the newest
    // alone.
    unclicked = picked;
    options.onRecommendation?.("shown", picked.id);
  }

  core.on("rendered", () => {
    // Drawings before the user's first edit start no timer, and neither do those of a host that
    // wants no recommendations.
    if (!core.document.hasUserEdited || options.recommendations === false) return;
    clearTimeout(timer);
    timer = window.setTimeout(evaluateRecommendation, CHECK_DELAY_MS);
  });
  // Otherwise a waiting check would still run on an editor that has been taken down.
  core.signal.addEventListener("abort", () => clearTimeout(timer));
  return () => {
    // Forgotten after the report, so using the control again reports nothing until another
    // recommendation has been shown.
    if (unclicked) options.onRecommendation?.("clicked", unclicked.id);
    unclicked = undefined;
  };
}

export function pickRecommendation(
  model: ChartModel,
  shownIds: ReadonlySet<string>,
): ChartRecommendation | undefined {
  if (isSpecialChartType(model.spec)) return undefined;
  // The first rule that fits wins, so the order of the list is the priority. A rule without types
  // gets true from `??`, while a type that isn't listed gives false and stops there.
  return RULES.find(
    ({ id, types, applies }) =>
      !shownIds.has(id) && (types?.includes(model.spec.type) ?? true) && applies(model),
  );
}

/**
 * Compares just the first and last years with figures; dips between them don't matter. The first
 * total must be above 0, as a growth rate can't start from nothing.
 */
function growsOverYears({ table, spec }: ChartModel): boolean {
  const totals = yearlyTotals(table);
  return (
    totals !== undefined &&
    !hasAnnotation(spec, "cagr") &&
    totals[0] > 0 &&
    totals[totals.length - 1] > totals[0]
  );
}

function jumpsBetweenPeriods({ table, spec }: ChartModel): boolean {
  // Four or more years with figures are left to the growth rule, even where that one doesn't
  // apply.
  if (!categoriesArePeriods(table.categories) || yearlyTotals(table)) return false;
  if (hasAnnotation(spec, "delta") || hasAnnotation(spec, "cagr")) return false;
  const totals = categoryTotals(table);
  // For 100, 90, 130 the changes are 0.1 and 0.44, and the second is enough. A total of 0 is
  // skipped because it can't be divided by. The last total has no successor, which gives NaN, and
  // no comparison with NaN is true.
  return totals.some(
    (total, index) => total !== 0 && Math.abs((totals[index + 1] - total) / total) >= NOTABLE_CHANGE,
  );
}

/** The totals of the years that have figures, where these are enough for a growth rate. */
function yearlyTotals(table: Table): number[] | undefined {
  // Five years of which one is empty leave four totals, which is just enough. The result therefore
  // no longer lines up with the categories by index.
  const totals = categoryTotals(table).filter((_, index) => categoryHasBarValue(table, undefined, index));
  return categoriesAreYears(table.categories) && totals.length >= MIN_GROWTH_YEARS ? totals : undefined;
}

/** An axis that shows only by default doesn't count. */
function repeatsLabelsOnAxis({ table, spec: { labels, axes } }: ChartModel): boolean {
  // With one series the segment labels already tell the height of the bar. With several, the
  // totals must be shown too before the axis repeats anything.
  if (!labels?.segments?.visible || (table.series.length !== 1 && !labels.totals?.visible)) return false;
  return [axes?.y, axes?.y2].some(
    (axis) => axis?.line?.visible || axis?.ticks?.visible || axis?.labels?.visible,
  );
}

const hasAnnotation = ({ annotations }: ChartSpec, type: AnnotationType) =>
  annotations?.some((annotation) => annotation.type === type) ?? false;
