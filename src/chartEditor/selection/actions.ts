// The actions that the editor offers for the selection.

import { parseGraphicId } from "../../chart/graphicId";
import { isSpecialChartType } from "../../chartToolbar/commands/chartTypes";
import type { PlacementController } from "../../chartToolbar/commands/placementController";
import type { FocusedAction, FocusedActionId } from "../../chartToolbar/host";
import { isLabelItemHidden, unhideLabelItem, valueLabelKey } from "../../chartToolbar/items/valueLabels";
import type { ShortcutTarget } from "../../chartToolbar/shortcuts/records";
import {
  type Anchor,
  type ChartType,
  isLineSpec,
  type LabelItemKey,
  pointKey,
} from "../../kernel/model/chartModel";
import { labelItem, patchLabelItem } from "../../kernel/model/labelItems";
import {
  defaultSeriesPlace,
  seriesLabelKind,
  seriesLabelPlace,
  setSeriesLabelPlace,
} from "../../kernel/model/seriesSettings";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { linesAt } from "../../kernel/values/anchorValues";
import { barExtent } from "../../kernel/values/axisBreakValues";
import { supportsCategoryOrder } from "../../kernel/values/categoryOrder";
import { isScatterLike } from "../../kernel/values/pointTable";
import { type IconName, iconSvg } from "../../ui/icons";
import type { ClientPoint, EditorCore, SelectedPart } from "../core/editorCore";
import { updateSpec } from "../core/edits";
import { focusedLabelItemKey } from "../core/selectedParts";
import {
  clearItemColorOverride,
  clearSeriesColorOverride,
  hasItemColorOverride,
  hasSeriesColorOverride,
} from "../properties/colorOverrides";
import type { ClickMemory } from "./clickMemory";
import { areAllSelected, categoryOf, isShape, seriesShapeIds, shapeSeriesId } from "./focusTargets";
import { sortCategories, sortSegments } from "./moves";
import { STACKED_TYPES } from "./range";

interface ActionHost {
  readonly core: EditorCore;
  readonly placement: PlacementController;
  readonly clicks: ClickMemory;
}

/** The primary part, where it lies in a category. */
interface Place {
  part: SelectedPart;
  category: number;
  seriesId: string | undefined;
}

const TYPES_WITHOUT_BARS: readonly ChartType[] = ["mekko", "donut", "scatter", "bubble"];
const ARROWS = [
  ["addCagr", "cagr", "CAGR"],
  ["addLevel", "level", "level"],
  ["addDelta", "delta", "delta"],
] as const;

export function buildFocusedActions(host: ActionHost): FocusedAction[] {
  const { core } = host;
  const part = core.selection.primary;
  if (!part) return [];
  const addLabel = buildAddLabelAction(core);
  const category = categoryOf(part.context);
  if (category === undefined) return addLabel ? [addLabel] : [];
  const seriesId = core.document.drawn.table.series[part.context.seriesIndex ?? -1]?.id;
  const place = { part, category, seriesId };
  return [
    ...(addLabel ? [addLabel] : []),
    ...sortActions(core, place),
    ...annotationActions(host, place),
    ...labelPinActions(core, part),
    ...revertColorActions(core, place),
  ];
}

/** Brings back the hidden labels of the selected marks and categories, and the names of wholly selected series. */
function buildAddLabelAction(core: EditorCore): FocusedAction | undefined {
  const { selection } = core;
  const { spec } = core.document.drawn;
  const keys = new Set<LabelItemKey>();
  const seriesIds = new Set<string>();
  const wholeSeries = new Set<string>();
  for (const { id, context } of selection.focused) {
    const { categoryIndex } = context;
    const seriesId = shapeSeriesId(context);
    if (seriesId !== undefined) (categoryIndex === undefined ? wholeSeries : seriesIds).add(seriesId);
    if (categoryIndex === undefined) continue;
    if (seriesId !== undefined)
      keys.add(valueLabelKey(seriesLabelKind(spec, seriesId), seriesId, categoryIndex));
    if (seriesId !== undefined || isCategoryTick(id))
      keys.add(valueLabelKey("totals", undefined, categoryIndex));
  }
  const place = defaultSeriesPlace(spec.type);
  const hidden = [...keys].filter((key) => isLabelItemHidden(spec, key));
  const unnamed = [...new Set([...seriesIds, ...wholeSeries])].filter(
    (id) =>
      place !== "hidden" &&
      seriesLabelPlace(spec, id) === "hidden" &&
      (wholeSeries.has(id) || areAllSelected(selection, seriesShapeIds(selection, id))),
  );
  if (hidden.length === 0 && unnamed.length === 0) return undefined;
  const run = () => {
    selection.clear();
    updateSpec(core, (draft) => {
      for (const key of hidden) unhideLabelItem(draft, key);
      setSeriesLabelPlace(draft, unnamed, place);
    });
  };
  return { id: "addLabel", label: "Add label", run };
}

function isCategoryTick(id: string): boolean {
  const part = parseGraphicId(id);
  return part?.kind === "axis" && part.axis === "x";
}

function sortActions(core: EditorCore, { category, seriesId }: Place): FocusedAction[] {
  const { table, spec } = core.document.drawn;
  const actions: FocusedAction[] = [];
  if (supportsCategoryOrder(spec.type)) {
    actions.push(
      action(
        "sortCategoriesDesc",
        "Categories descending",
        "sortCategoriesDesc",
        () => sortCategories(core, "descending"),
        "command:sortCategories",
      ),
      action(
        "sortCategoriesAsc",
        "Categories ascending",
        "sortCategoriesAsc",
        () => sortCategories(core, "ascending"),
        "command:sortCategoriesAsc",
      ),
    );
  }
  if (STACKED_TYPES.includes(spec.type) && seriesId !== undefined) {
    const name = table.categories[category] || `C:${category}`;
    actions.push(
      action(
        "sortSegmentsDesc",
        `Sort segments high → low (${name})`,
        "sortSegmentsDesc",
        () => sortSegments(core, "desc"),
        "command:sortSeries",
      ),
      action(
        "sortSegmentsAsc",
        `Sort segments low → high (${name})`,
        "sortSegmentsAsc",
        () => sortSegments(core, "asc"),
        "command:sortSeriesAsc",
      ),
    );
  }
  return actions;
}

function annotationActions(
  { core, placement, clicks }: ActionHost,
  { part, category, seriesId }: Place,
): FocusedAction[] {
  const { table, spec } = core.document.drawn;
  const isBarLike = !TYPES_WITHOUT_BARS.includes(spec.type) && !isSpecialChartType(spec);
  const isPlaceable = clicks.lastContextClickPoint !== undefined || core.selection.parts.has(part.id);
  /**
   * Adds at the point of the context click or, without one, in the middle of the part, this share of its height down.
   */
  const placeAt = (share: number, add: (at: ClientPoint) => void) => () => {
    const rect = core.stage.chart.rectForGraphicId(part.id);
    const onPart = rect && { clientX: rect.x + rect.width / 2, clientY: rect.y + rect.height * share };
    const at = clicks.lastContextClickPoint ?? onPart;
    if (at) add(at);
  };
  const addBreak = ({ clientX, clientY }: ClientPoint) =>
    placement.addAxisBreakFromClient(
      clientX,
      clientY,
      barExtent(spec, table, category, part.context.seriesIndex),
    );
  const addLine = ({ clientX, clientY }: ClientPoint) => placement.addRefLineFromClient(clientX, clientY);

  const actions: FocusedAction[] = [];
  if (isPlaceable && (isBarLike || isScatterLike(spec.type))) {
    actions.push(action("addBreak", "Add bar break", "axisBreak", placeAt(0.5, addBreak), "place:break"));
  }
  if (!isBarLike) return actions;
  // The name of a category stands beyond the axis, at no value.
  if (isPlaceable && !isCategoryTick(part.id))
    actions.push(
      action("addRefLine", "Add reference line", "refLine", placeAt(0, addLine), "place:ref-line"),
    );
  const place: Anchor = { categoryIndex: category, at: "top" };
  // An arrow follows one line: at the name of a category, the highest there.
  const line = isLineSpec(spec) ? linesAt(table, spec, place)[0]?.id : undefined;
  const anchor = withoutUnset<Anchor>({ ...place, seriesId: seriesId ?? line });
  return [
    ...actions,
    action("addMeanLine", "Add mean line", "refLine", () => placement.addMeanRefLine()),
    ...ARROWS.flatMap(([add, tool, name]) => [
      action(add, `Add ${name}`, tool, () => placement.addFromAnchor(tool, anchor), `place:${tool}`),
      action(`${add}To`, `Add ${name} to…`, tool, () => placement.armFromAnchor(tool, anchor)),
    ]),
  ];
}

function labelPinActions(core: EditorCore, part: SelectedPart): FocusedAction[] {
  const { spec } = core.document.drawn;
  const key = focusedLabelItemKey(spec, part);
  if (key === undefined) return [];
  const isFree = labelItem(spec, key)?.offset !== undefined;
  const offset = isFree ? undefined : { dxPx: 0, dyPx: 0 };
  const run = () => updateSpec(core, (draft) => patchLabelItem(draft, key, { offset }));
  return [action("pinLabel", isFree ? "Snap to anchor" : "Free position", "labelPin", run)];
}

function revertColorActions(core: EditorCore, { category, seriesId }: Place): FocusedAction[] {
  const { selection, document, stage } = core;
  const { focused } = selection;
  const { series } = document.drawn.table;
  const isOfSeries = ({ context }: SelectedPart) =>
    isShape(context) && series[context.seriesIndex ?? -1]?.id === seriesId;
  if (seriesId === undefined || !focused.every(isOfSeries)) return [];
  const key = pointKey(seriesId, category);
  const isOne = focused.length === 1;
  const isRecolored = isOne
    ? hasItemColorOverride(document.drawn.spec, key)
    : hasSeriesColorOverride(document.drawn, seriesId, stage.palette);
  const run = () =>
    updateSpec(core, (spec) =>
      isOne ? clearItemColorOverride(spec, key) : clearSeriesColorOverride(spec, seriesId),
    );
  return isRecolored
    ? [action("revertColor", "Revert to series color (clears custom colors)", "revertColor", run)]
    : [];
}

const action = (
  id: FocusedActionId,
  label: string,
  icon: IconName,
  run: () => void,
  shortcutTarget?: ShortcutTarget,
): FocusedAction => ({
  id,
  label,
  icon: iconSvg(icon),
  shortcutTarget,
  run,
});
