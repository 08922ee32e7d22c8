import { fieldsOf } from "../../base/fieldsOf";
import { plainCopy, samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import type { ChartArgsResult } from "../../chartInput/chartArgsResult";
import type { ChartInputData } from "../../chartInput/chartInputTypes";
import type { Fields } from "../../chartInput/inputChecks";
import { mergeChartArgs } from "../../chartInput/modelToChartArgs";
import type { ChartModel, ChartSpec, TableSeries } from "../../kernel/model/chartModel";
import { labelFormatRole } from "../../kernel/model/inheritedFormat";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { patchPointSpec, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { cutSides, widenedGanttCalendar } from "../../kernel/values/ganttItems";
import { tellNewSeriesApart } from "../../kernel/values/newSeriesColors";
import { builtLike, builtPart, updateArrows } from "./builtChart";
import type { FilledChart, UpdateOptions } from "./newData";
import { levelsInPercent } from "./presentInput";
import { sentAnnotations } from "./sentAnnotations";

/** The chart with the looks of an update, and the arguments that would make it anew. */
export function withNewLooks(
  { table, spec, args }: FilledChart,
  looks: Fields,
  { build, palette }: UpdateOptions,
): ChartArgsResult & { args: Fields } {
  const chart = { table, spec };
  const merged = mergeChartArgs(args, looks);
  const after = builtLike(chart, args, build, merged, looks.annotations);
  const contrary = builtLike(chart, args, build, { ...args, ...contraryLooks(looks, args, chart) });
  const changed = { table, spec: restyled(chart, contrary.spec, after.spec, looks) };
  const isColumn = ({ id }: TableSeries) => seriesShape(changed.spec, id) !== "line";
  // Lines have colours of their own, of which a column may have one.
  if (looks.line_series && !looks.colors) tellNewSeriesApart(changed, table.series.filter(isColumn), palette);
  return { ...after, ...changed, args: merged };
}

/** The looks of a chart after an update. `before` and `after` are those of the charts built without and with it. */
function restyled(chart: ChartModel, before: ChartSpec, after: ChartSpec, looks: Fields): ChartSpec {
  const { table, spec: own } = chart;
  const [stored, old, now] = [own, before, after].map(plainCopy);
  // A new unit is meant for all figures to come.
  if (looks.unit !== undefined) delete stored.chosen;
  // A new highlight is made of fills, which any others would paint over.
  for (const each of looks.highlight === undefined ? [] : [stored, old])
    for (const key of Object.keys(each.points ?? {})) patchPointSpec(each, key, { fill: undefined });
  // Where the other series have no colours of their own, one that is taken back leaves none.
  if (samePlain(looks.colors, {}) && table.series.some(({ id }) => !own.series?.[id]?.color))
    for (const each of Object.values(now.series ?? {})) delete each.color;
  // Figures that print as they were typed, and labels that print them as the chart does, go on doing so.
  const printsCells = own.formats?.value === "sheet" && looks.unit === undefined;
  const keepsFormat = (family: "totals" | "segments" | "points") =>
    printsCells || (!own.labels?.[family]?.format && looks.line_series === undefined);
  // An axis without a record of its labels doesn't show any, and would with one.
  const isHidden = !own.axes?.y?.labels;
  const axisPrintsCells = printsCells && labelFormatRole(own, "segments") !== "share";
  for (const { formats, axes, labels } of [old, now]) {
    if (printsCells) delete formats?.value;
    if (axisPrintsCells || (isHidden && !looks.value_axis)) delete axes?.y?.labels?.format;
    for (const family of ["totals", "segments", "points"] as const)
      if (keepsFormat(family)) delete labels?.[family]?.format;
  }
  // Only another unit changes number formats that somebody has chosen.
  const wholes = looks.unit === undefined ? ["share", "value"] : ["share"];
  const spec = withChange(stored, builtPart(old), builtPart(now), { wholes });
  const { gantt, axes } = spec;
  if (axisPrintsCells && isHidden && axes?.y?.labels) axes.y.labels.format = "sheet";
  if (gantt?.calendar && !samePlain(gantt.footer, own.gantt?.footer))
    gantt.calendar = widenedGanttCalendar(table, gantt, cutSides(table, own.gantt ?? {}));
  if (looks.annotations !== undefined) {
    const sent = sentAnnotations(own.annotations, now.annotations, levelsInPercent(chart));
    setOrRemove(spec, "annotations", sent.length > 0 ? sent : undefined);
  }
  updateArrows(spec, before.annotations, after.annotations);
  return spec;
}

/** Differs from every colour that a chart is given. */
const NO_COLOR = "#010203";

/**
 * Looks for the chart built without the update: an axis that the update shows is hidden there, whatever the stored
 * arguments contain, as the user may have hidden it since.
 */
function contraryLooks(looks: Fields, args: Fields & ChartInputData, chart: ChartModel): Fields {
  const contrary = (flag: unknown) => (typeof flag === "boolean" ? !flag : undefined);
  // The slices of a ring are categories for agents.
  const series = chart.table.series.map(({ name }) => name).filter(Boolean);
  const highlights = [args.highlight, looks.highlight].map(fieldsOf);
  const named = highlights.flatMap((each) => [each.series, each.categories].flat());
  const isRecolored = looks.highlight !== undefined && series.some((name) => named.includes(name));
  const colored = [...Object.keys(fieldsOf(looks.colors)), ...(isRecolored ? series : [])];
  const others = Object.fromEntries(colored.map((name) => [name, NO_COLOR]));
  return withoutUnset({
    value_axis: contrary(looks.value_axis),
    gridlines: contrary(looks.gridlines),
    value_labels: contrary(looks.value_labels),
    legend: looks.legend && (looks.legend === "none" ? "right" : "none"),
    colors: colored.length > 0 ? { ...fieldsOf(args.colors), ...others } : undefined,
  });
}
