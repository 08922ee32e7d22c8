// The items for selected value labels and totals.
import { donutSliceLabelPosition } from "../../chart/marks/donutSlices";
import type { ChartSpec, Label, LabelPosition } from "../../kernel/model/chartModel";
import { patchLabelItems } from "../../kernel/model/labelItems";
import { DONUT_LABEL_POSITIONS, LABEL_POSITIONS, totalLabelPositions } from "../labelOptions";
import { swatchItem } from "./colors";
import type { BarContext, BarMenu, BarMenuOption, FormatBarItem } from "./itemTypes";
import { labelContentEntries } from "./labelContent";
import { numberFormatItems } from "./numberFormat";
import { firstLabel, focusedLabelKeys, isWholeKindSelected } from "./selectedLabels";
import { selectionColor } from "./selectionKinds";
import { choices, hideItem, menuItem, moreItem, onlyWhen, patched, rotateItem } from "./shared";

export function labelItems(): FormatBarItem[] {
  return [
    // The labels of a Gantt chart print dates, which are chosen for its bars and milestones.
    ...[contentItem, ...numberFormatItems(0)].map((item) => onlyWhen(({ type }) => type !== "gantt", item)),
    {
      ...menuItem("position", "Label position", "labelPosition", 1, (context) => ({
        entries: labelPositionEntries(context),
      })),
      // Elsewhere the chart places the values of all its slices alike.
      disabled: ({ type, spec }) => type === "donut" && (spec.donut?.sliceLabels ?? "inside") !== "inside",
    },
    rotateItem(
      1,
      (context) => labelStyle(context).rotation,
      (spec, degrees, context) => {
        // Upright has to be stored where the kind as a whole is turned.
        const rotation = degrees || (firstLabel(context)?.shared.style?.rotation ? 0 : undefined);
        patchSelected(spec, context, (label) => ({ style: patched(label?.style, { rotation }) }));
      },
    ),
    onlyWhen(({ type }) => type !== "donut" && type !== "gantt", fillItem),
    hideItem(2, "Hide label"),
    moreItem(4),
  ];
}

const contentItem = {
  ...menuItem("content", "Label content", undefined, 0, contentMenu),
  text: () => "Content",
};

function contentMenu(context: BarContext): BarMenu {
  const presets = labelContentEntries(context, focusedLabelKeys(context));
  return { entries: [...presets, { sep: true }, { label: "Custom…", icon: "edit", run: context.more }] };
}

function labelPositionEntries(context: BarContext): BarMenuOption[] {
  const { kind, type } = context;
  const label = firstLabel(context);
  const isSlice = type === "donut" && kind === "segLabel";
  const positions = isSlice
    ? DONUT_LABEL_POSITIONS
    : kind === "totalLabel"
      ? totalLabelPositions(context.spec)
      : LABEL_POSITIONS;
  const inherited = isSlice ? donutSliceLabelPosition(context.spec) : (label?.shared.position ?? "auto");
  const pick = (position: LabelPosition) => {
    const needsNone = position === inherited && (isSlice || position === "auto");
    const patch = { position: needsNone ? undefined : position, ...(isSlice && { offset: undefined }) };
    context.write((spec) => patchSelected(spec, context, () => patch));
  };
  return choices(positions, label?.own.position ?? inherited, pick);
}

const fillItem = swatchItem("fill", "Label fill", 1, labelFillColor, (context, current) => ({
  apply: (spec, background) =>
    patchSelected(spec, context, (label) => ({ fill: true, style: { ...label?.style, background } })),
  revert: { label: "Remove fill", disabled: current === "transparent", run: () => removeLabelFill(context) },
}));

function labelFillColor(context: BarContext): string {
  const label = firstLabel(context);
  const { background } = labelStyle(context);
  if (background) return background;
  if (!label || !(label.own.fill ?? context.chart.labelFillActive(label.key))) return "transparent";
  return label.family === "totals" ? "#ffffff" : selectionColor(context);
}

function removeLabelFill(context: BarContext) {
  const background = firstLabel(context)?.shared.style?.background && "transparent";
  context.write((spec) =>
    patchSelected(spec, context, (label) => ({ fill: false, style: patched(label?.style, { background }) })),
  );
}

function labelStyle(context: BarContext) {
  const label = firstLabel(context);
  return { ...label?.shared.style, ...label?.own.style };
}

function patchSelected(spec: ChartSpec, context: BarContext, patchOf: (label: Label | undefined) => Label) {
  patchLabelItems(spec, focusedLabelKeys(context), patchOf);
  const { family } = firstLabel(context) ?? {};
  if (!family || !isWholeKindSelected(context)) return;
  const shared = spec.labels?.[family];
  spec.labels = { ...spec.labels, [family]: { ...shared, ...patchOf(shared) } };
}
