import { CHART_INPUT_TYPES } from "../../chartInput/chartInputTypes";
import type { Fields } from "../../chartInput/inputChecks";
import { modelToChartArgs } from "../../chartInput/modelToChartArgs";
import type { ChartElement } from "../../deck/model/schemas";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { hasPointX } from "../../kernel/values/pointTable";
import { annotationsToInput } from "./keptAnnotations";
import { levelsInPercent, scaledAnnotation, toldPoints, toldTable } from "./percentages";

/**
 * Describes a chart in its present state, in the form in which an agent sends changes. The figures of doughnuts and
 * Harvey balls are stored in another form. Undefined for an agenda.
 */
export function presentInput({ chartInput, ...chart }: ChartElement): Fields | undefined {
  const { table, spec } = migrateChartModel(chart).model;
  const type = CHART_INPUT_TYPES.find((each) => each === spec.type);
  if (!type) return undefined;
  const told = toldPoints({ table, spec });
  const args = modelToChartArgs(told, chartInput);
  const factor = levelsInPercent(told) ? 100 : 1;
  const annotations = annotationsToInput(told, { chart_type: type, table: args.table }).map((each) =>
    scaledAnnotation(each, factor),
  );
  const { colors, ...others } = withoutUnset(args);
  return {
    ...others,
    ...(others.table && !hasPointX(table) && { table: toldTable(told, others.table) }),
    ...(!isEmptyRecord(Object(colors)) && { colors }),
    annotations: annotations.length > 0 ? annotations : undefined,
  };
}
