import { isRecord } from "../base/fieldsOf";
import { buildChartModel } from "../kernel/factory/buildChartModel";
import type { ChartSpec, CustomChartSpec } from "../kernel/model/chartModel";
import { tableFromRecords } from "../models/custom/customRows";
import { validateCustomSpec } from "../models/custom/customRules";
import type { ChartArgsResult } from "./chartArgsResult";
import type { ChartInput, CustomChartInput } from "./chartInputTypes";
import { missingFieldNotes } from "./customFields";
import { fail } from "./inputChecks";

/** Throws every fault of the specification at once, so that one more call can mend them all. */
export function customChartModel(input: CustomChartInput): ChartArgsResult {
  const { vega_lite: vegaLite, records, label } = input;
  const check = validateCustomSpec(vegaLite);
  if (!check.ok || !isRecord(vegaLite)) {
    const errors = check.ok ? [] : check.errors.map((error) => `- ${error}`);
    fail(
      [
        "Custom spec rejected:",
        ...errors,
        "Fix these and call again. If a native chart type can draw it, use that instead.",
      ].join("\n"),
    );
  }
  const custom: CustomChartSpec = {
    grammar: "vega-lite",
    spec: vegaLite,
    ...(records && { rows: { key: records.key } }),
    ...(label && { label }),
  };
  const table = records ? tableFromRecords(records.key, records.fields, records.rows) : tableWithIds(input);
  const model = buildChartModel({ chartType: "custom", table, custom });
  applyCaptions(model.spec, input);
  return { ...model, notes: missingFieldNotes(model), facts: [] };
}

/** The table of an input as charts have it, with the series s1, s2, … */
export function tableWithIds({ table }: Pick<ChartInput, "table">) {
  const { categories, series, values } = table ?? { categories: [], series: [], values: [] };
  return {
    categories: [...categories],
    series: series.map(({ name }, i) => ({ id: `s${i + 1}`, name })),
    values: values.map((row) => [...row]),
  };
}

/** Changes the spec in place. */
export function applyCaptions(
  spec: ChartSpec,
  captions: Pick<ChartInput, "title" | "subtitle" | "footnote">,
): void {
  for (const name of ["title", "subtitle", "footnote"] as const) {
    const text = captions[name];
    if (text?.trim()) spec[name] = { text };
  }
}
