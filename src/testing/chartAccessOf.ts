import { plainCopy } from "../base/plainCopy";
import type { ChartAccess } from "../chartToolbar/commands/chartAccess";
import type { ChartModel } from "../kernel/model/chartModel";

/** A chart that the toolbar's commands can edit without an editor. */
export function chartAccessOf({ table, spec }: ChartModel): ChartAccess {
  let current = spec;
  return {
    getSpec: () => current,
    getTable: () => table,
    updateSpec(change) {
      const draft = plainCopy(current);
      change(draft, table);
      current = draft;
    },
  };
}
