/*
 * Lists the sides on which a chart's categories can lie and applies the chosen one to the spec.
 * The change runs in a single spec update, which stores the orientation and then drops the label
 * offsets that were made for the old layout.
 */
import type { ChartOrientation, ChartSpec } from "../../kernel/model/chartModel";
import { labelItemEntries, patchLabelItem } from "../../kernel/model/labelItems";
import { setOrRemove } from "../../kernel/model/specOverrides";
import type { IconName } from "../../ui/icons";
import type { UpdateSpec } from "./chartAccess";
import { supportsRotation } from "./chartTypes";

export interface OrientationOption {
  value: ChartOrientation;
  label: string;
  menuLabel: string;
  arrow: string;
  icon: IconName;
}

export const ORIENTATION_OPTIONS: readonly OrientationOption[] = [
  { value: "bottom", label: "↓ Bottom", menuLabel: "Bottom (default)", arrow: "↓", icon: "xAxisLabels" },
  { value: "top", label: "↑ Top", menuLabel: "Top", arrow: "↑", icon: "xAxisLabelsTop" },
  { value: "right", label: "→ Right", menuLabel: "Right", arrow: "→", icon: "yAxisLabelsRight" },
  { value: "left", label: "← Left", menuLabel: "Left", arrow: "←", icon: "yAxis" },
];

export function setChartOrientation(orientation: ChartOrientation, updateSpec: UpdateSpec): void {
  updateSpec((spec) => {
    // Bottom passes for every chart type, so a stored orientation can still be removed from a
    // chart that can't be rotated.
    if (orientation !== "bottom" && !supportsRotation(spec)) return;
    // The default is stored as no entry at all.
    setOrRemove(spec, "orientation", orientation === "bottom" ? undefined : orientation);
    clearLabelOffsets(spec);
  });
}

/** How far a label was dragged means nothing once the chart is turned. */
function clearLabelOffsets(spec: ChartSpec) {
  for (const [key, label] of labelItemEntries(spec)) {
    if (label.offset) patchLabelItem(spec, key, { offset: undefined });
  }
  // Annotations keep their offsets on their own labels; those without a label are passed over.
  for (const { label } of spec.annotations ?? []) delete label?.offset;
}
