// Options for labels and texts of a chart, shared by the format bar and the property editor.
import type { ChartSpec, LabelPosition } from "../kernel/model/chartModel";

export type LabelPositions = readonly (readonly [label: string, position: LabelPosition])[];

export const LABEL_POSITIONS: LabelPositions = [
  ["Auto", "auto"],
  ["Middle", "middle"],
  ["Above", "above"],
  ["Below", "below"],
  ["Left", "left"],
  ["Right", "right"],
];

/** A slice has no sides. */
export const DONUT_LABEL_POSITIONS: LabelPositions = [
  ["Middle of the ring", "middle"],
  ["Against the rim", "auto"],
  ["Outside, under the name", "outside"],
];

const TOTAL_LABEL_POSITIONS: LabelPositions = [
  ["Auto", "auto"],
  ["Left", "left"],
  ["Right", "right"],
  ["Below", "below"],
  ["Below axis", "belowAxis"],
];

/** Columns that fill the whole height, or hang from the top, leave no room for a total below the axis. */
export function totalLabelPositions({ type, orientation }: ChartSpec): LabelPositions {
  const hasRoomBelowAxis = type !== "mekko" && orientation !== "top";
  return TOTAL_LABEL_POSITIONS.filter(([, position]) => hasRoomBelowAxis || position !== "belowAxis");
}

/** The dates of a Gantt item that its label can show. "custom" means a template of the label's own. */
export const DATE_FIELD_OPTIONS = [
  { label: "Custom", value: "custom" },
  { label: "Start date", value: "start" },
  { label: "End date", value: "end" },
  { label: "Range", value: "range" },
  { label: "Duration", value: "duration" },
] as const;

/** Chosen for a label, it starts the editing in place and is never written. */
export const LABEL_CUSTOM_VALUE = "__qd_label_custom__";

/** Offered after "Auto", in px. */
export const TEXT_SIZE_OPTIONS = [10, 12, 14, 16, 18, 24].map((size) => ({
  label: String(size),
  value: size,
}));
