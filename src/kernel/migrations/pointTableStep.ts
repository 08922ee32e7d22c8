import { isEmptyRecord } from "../model/specOverrides";
import { hasPointX, isScatterLike, toPointTable } from "../values/pointTable";
import { setAnnotations } from "./annotationSteps";
import { asCurrentSpec, type MigrationStep, type OldAnnotation } from "./oldModel";

/** Scatter and bubble charts have points with x values of their own in place of categories. */
export const pointTables: MigrationStep = {
  applies: ({ table, spec }) => isScatterLike(spec.type) && table.series?.length > 0 && !hasPointX(table),
  run(model) {
    const { spec } = model;
    const isBubble = spec.type === "bubble";
    const secondSeries = model.table.series[1]?.id;
    const table = toPointTable(model.table, spec.type, asCurrentSpec(spec));
    model.table = table;

    const kept = spec.annotations?.filter(({ type }) => !isTiedToCategories(type));
    for (const annotation of kept ?? []) {
      const followsY = isBubble && annotation.type === "trendline" && annotation.seriesId === secondSeries;
      if (followsY) annotation.seriesId = table.series[0].id;
    }
    setAnnotations(spec, kept);

    delete spec.axes?.x?.scale;
    delete spec.orientation;
    if (spec.bubble?.maxRadiusPx === 32) delete spec.bubble.maxRadiusPx;
    if (isEmptyRecord(spec.bubble)) delete spec.bubble;

    const { labels } = spec;
    if (isBubble && labels?.points && !labels.categories) labels.categories = { ...labels.points };
    const hasNames = table.series.some((series) => series.pointLabels?.some((name) => name !== ""));
    const hidesNames = labels?.categories?.visible === false && spec.axes?.x?.labels?.visible !== false;
    if (labels?.categories && hidesNames && hasNames) labels.categories.visible = true;
  },
};

function isTiedToCategories(type: OldAnnotation["type"]): boolean {
  return type === "delta" || type === "cagr" || type === "level" || type === "connector";
}
