import { isRecord } from "../base/fieldsOf";
import type { ChartModel } from "../kernel/model/chartModel";
import { tableToVegaRows } from "../models/custom/customRows";

/**
 * Finds fields that a custom chart reads but its data doesn't have: such a chart is drawn without marks and without an
 * error.
 */
export function missingFieldNotes({ table, spec: { custom } }: ChartModel): string[] {
  if (!custom) return [];
  const made = valuesOf(custom.spec, "as").flat();
  const added = valuesOf(custom.spec, "values").flat().filter(isRecord).flatMap(Object.keys);
  const data = Object.keys(tableToVegaRows(table, custom)[0] ?? {});
  const unnamed = Object.entries(TRANSFORM_OUTPUTS).flatMap(([transform, outputs]) =>
    valuesOf(custom.spec, transform).length > 0 ? outputs : [],
  );
  const known = new Set<unknown>([...data, ...made, ...unnamed, ...added]);
  // A pivot makes a field of every value that it finds.
  if (valuesOf(custom.spec, "pivot").length > 0 || data.length === 0) return [];
  const missing = valuesOf(custom.spec, "field").filter(
    (field) => typeof field === "string" && !known.has(field),
  );
  return [...new Set(missing)].map((field) => `The data has no field ${field}; it has ${data.join(", ")}.`);
}

/** Default names for the results of transforms. */
const TRANSFORM_OUTPUTS = {
  fold: ["key", "value"],
  density: ["value", "density"],
  quantile: ["prob", "value"],
};

/** All values under this key, at any depth. */
function valuesOf(spec: unknown, key: string): unknown[] {
  if (Array.isArray(spec)) return spec.flatMap((item) => valuesOf(item, key));
  if (!isRecord(spec)) return [];
  return Object.entries(spec).flatMap(([name, value]) => [
    ...(name === key ? [value] : []),
    ...valuesOf(value, key),
  ]);
}
