import {
  type AxisName,
  type AxisSpec,
  type ChartSpec,
  secondaryAxisSpec,
} from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import type { BarContext } from "./itemTypes";
import { selectedValues } from "./selectionKinds";

export function selectedAxis({ spec, axis }: BarContext): AxisSpec {
  return drawnAxis(spec, axis);
}

/** Changes the spec in place. `patchOf` gets the settings by which the axis is drawn now. */
export function patchAxis(spec: ChartSpec, axis: AxisName, patchOf: (drawn: AxisSpec) => AxisSpec): void {
  spec.axes = {
    ...spec.axes,
    [axis]: withoutUnset({ ...spec.axes?.[axis], ...patchOf(drawnAxis(spec, axis)) }),
  };
}

/** The same for all selected axes. */
export function patchSelectedAxes(
  spec: ChartSpec,
  context: BarContext,
  patchOf: (drawn: AxisSpec) => AxisSpec,
): void {
  for (const axis of selectedValues(context, "axis")) patchAxis(spec, axis, patchOf);
}

/** The second value axis looks like the first wherever it has no settings of its own. */
function drawnAxis({ axes }: ChartSpec, axis: AxisName): AxisSpec {
  return (axis === "y2" ? secondaryAxisSpec(axes) : axes?.[axis]) ?? {};
}
