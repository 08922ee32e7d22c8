import { type AxisName, chartOrientation, isHorizontalSpec, isLeftOriented } from "../model/chartModel";
import { asCurrentSpec, type MigrationStep, type OldSpec, sameJson } from "./oldModel";
import { isPatternFormat } from "./patternFormat";

/** Five ticks were stored with every new chart; the chart finds a better number itself. */
export const automaticTicks: MigrationStep = {
  applies: ({ spec }) =>
    ["mekko", "scatter", "bubble"].includes(spec.type) && spec.axes?.y?.ticks?.count === 5,
  run({ spec }) {
    const { ticks, labels } = spec.axes?.y ?? {};
    delete ticks?.count;
    const format = labels?.format;
    const isOldFormat = isPatternFormat(format) && format.pattern === "#,##" && format.scale === undefined;
    if (spec.type !== "mekko" && isOldFormat) delete labels?.format;
  },
};

/** Mekkos say their shares in the labels. */
export const hiddenMekkoAxis: MigrationStep = {
  applies: ({ spec }) => {
    const { line, ticks, grid, labels, title } = spec.axes?.y ?? {};
    return (
      spec.type === "mekko" &&
      line?.visible === true &&
      sameJson(line.style, { color: "rgba(51,51,51,1)", width: 1 }) &&
      ticks?.visible === false &&
      grid?.visible === false &&
      labels?.visible === true &&
      isPatternFormat(labels.format) &&
      labels.format.pattern === "#,##%" &&
      !title
    );
  },
  run({ spec }) {
    const { line, labels } = spec.axes?.y ?? {};
    if (line) line.visible = false;
    if (labels) labels.visible = false;
  },
};

/** Titles stand in slots that say on which side of the axis they are. */
export const titleSlots: MigrationStep = {
  applies: ({ spec }) => AXES.some((axis) => needsSlot(spec, axis)),
  run({ spec }) {
    for (const axis of AXES) if (needsSlot(spec, axis)) moveTitle(spec, axis);
  },
};

const AXES: readonly AxisName[] = ["x", "y", "y2"];
const BELOW = { start: "belowStart", middle: "belowMiddle", end: "belowEnd" } as const;
const BESIDE = { start: "besideBottom", middle: "besideMiddle", end: undefined } as const;

function needsSlot(spec: OldSpec, axis: AxisName): boolean {
  const position = spec.axes?.[axis]?.title?.position;
  if (position === "start" || position === "middle") return true;
  // At the end of a category axis under the plot, the title still has its default place.
  const isUnderPlot = axis === "x" && chartOrientation(asCurrentSpec(spec)) === "bottom";
  return position === "end" && !isUnderPlot;
}

function moveTitle(spec: OldSpec, axis: AxisName) {
  const title = spec.axes?.[axis]?.title;
  const position = title?.position;
  if (position !== "start" && position !== "middle" && position !== "end") return;
  const current = asCurrentSpec(spec);
  const isUpright = isHorizontalSpec(current) === (axis === "x");
  const slot = isUpright ? BESIDE[position] : BELOW[position];
  delete title?.position;
  if (!title || !slot) return;
  title.position = slot;
  if (isUpright) title.rotation = axis === "y2" || isLeftOriented(current) ? 90 : -90;
}
