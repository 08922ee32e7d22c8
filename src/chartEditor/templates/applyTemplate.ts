/*
 * Gives a chart the look of a template in one of three ways, chosen by the two types. With equal
 * types the table stays and the template's settings lie over the chart's; another type either
 * reshapes the chart's data or brings the template's own. Wherever the chart's data stays, the
 * settings are first moved from the template's series to those of the resulting table.
 */
import { plainCopy } from "../../base/plainCopy";
import { buildChartModel } from "../../kernel/factory/buildChartModel";
import type {
  Anchor,
  Annotation,
  ChartModel,
  ChartSpec,
  ChartType,
  Table,
} from "../../kernel/model/chartModel";
import { donutToSeriesTable } from "../../kernel/values/donutTable";

/** Types that can show any chart's data; a template of another type brings its own. */
const DATA_KEEPING_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "line",
  "scatter",
  "mekko",
  "donut",
];

/** The chart in the look of a template, both in sheet order. The template's link to a spreadsheet is never taken. */
export function withTemplate(chart: ChartModel, template: ChartModel): ChartModel {
  const { type } = template.spec;
  if (type === chart.spec.type) {
    // The order of the spreads decides: the template wins over the chart, a title that it lacks
    // stays the chart's, and `data` comes last so that the chart keeps its own source.
    return {
      table: chart.table,
      spec: { ...chart.spec, ...remapTemplateSpec(template, chart.table), data: chart.spec.data },
    };
  }
  if (!DATA_KEEPING_TYPES.includes(type)) {
    return { table: template.table, spec: { ...template.spec, data: { kind: "embedded" } } };
  }
  // The settings are matched to the table that is built here, as its series are the ones they must
  // name.
  const { table } = buildChartModel({ chartType: type, table: tableFor(type, chart) });
  return { table, spec: { ...remapTemplateSpec(template, table), data: chart.spec.data } };
}

function tableFor(type: ChartType, { table, spec }: ChartModel): Table {
  // Of the values [1, 2] and [3, 4] a donut gets [1, 2] alone.
  if (type === "donut") {
    return {
      categories: table.categories,
      series: table.series.slice(0, 1),
      values: table.values.slice(0, 1),
    };
  }
  return spec.type === "donut" ? donutToSeriesTable(table) : table;
}

/** Series settings and anchors are moved to the series at the same position of the target. */
function remapTemplateSpec(template: ChartModel, target: Table): ChartSpec {
  // The members replaced below are those of a copy, so the template can be applied again.
  const spec = plainCopy(template.spec);
  const targetId = (id: string): string | undefined =>
    target.series[template.table.series.findIndex((series) => series.id === id)]?.id;
  const retarget = (anchor: Anchor): Anchor | undefined => {
    // Index 3 becomes 1 in a table of two categories, and 0 in one without any.
    const categoryIndex = Math.max(0, Math.min(anchor.categoryIndex, target.categories.length - 1));
    if (anchor.seriesId === undefined) return { ...anchor, categoryIndex };
    const seriesId = targetId(anchor.seriesId);
    return seriesId === undefined ? undefined : { ...anchor, seriesId, categoryIndex };
  };

  if (spec.series) {
    spec.series = Object.fromEntries(
      Object.entries(spec.series).flatMap(([id, settings]) => {
        const moved = targetId(id);
        return moved === undefined ? [] : [[moved, settings]];
      }),
    );
  }
  if (spec.annotations) {
    spec.annotations = spec.annotations.flatMap((annotation): Annotation[] => {
      // An annotation with two ends goes when either end has lost its series; others pass
      // unchanged.
      if (!("from" in annotation) || annotation.type === "axisBreak") return [annotation];
      const [from, to] = [retarget(annotation.from), retarget(annotation.to)];
      return from && to ? [{ ...annotation, from, to }] : [];
    });
  }
  return spec;
}
