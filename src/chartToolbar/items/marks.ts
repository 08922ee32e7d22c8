// The items for bars, lines, points and slices.
import { sliceNameItemKey } from "../../chart/marks/donutSlices";
import type { SeriesSpec } from "../../kernel/model/chartModel";
import { labelItem, patchLabelItems } from "../../kernel/model/labelItems";
import { patchSeriesSpec } from "../../kernel/model/specOverrides";
import { isBarType } from "../commands/chartTypes";
import { LINE_MARKERS } from "../properties/options/propertyOptions";
import { addAnnotationItems } from "./annotations";
import { borderColorItem, borderWeightItem, colorItem } from "./colors";
import type { BarContext, BarMenu, FormatBarItem } from "./itemTypes";
import { selectedValues } from "./selectionKinds";
import { seriesNameItem, showAsLineItem } from "./series";
import {
  cannotDelete,
  choices,
  hideItem,
  lineStyleItem,
  menuItem,
  moreItem,
  onlyWhen,
  patched,
  toggleItem,
} from "./shared";
import { sortItem } from "./sort";
import { columnTotalItem, valuesItem } from "./valueLabelItems";

export const autoConnectorItem = (group: number) =>
  toggleItem(
    "auto-connector",
    "autoConnectors",
    "Auto connector - connect every step",
    "autoConnector",
    group,
  );

export const trendlineItem = (group: number) =>
  toggleItem("trendline", "trendline", "Trendline", "trendline", group);

export function segmentItems(): FormatBarItem[] {
  return [
    colorItem,
    borderColorItem,
    valuesItem(1),
    columnTotalItem(1),
    seriesNameItem,
    sortItem,
    ...addAnnotationItems(),
    autoConnectorItem(3),
    onlyWhen(({ cmd }) => cmd.seriesTypeState().shown, showAsLineItem),
    moreItem(4),
  ];
}

export function lineItems(): FormatBarItem[] {
  return [
    colorItem,
    lineStyleItem(
      1,
      ({ spec, seriesId = "" }) => spec.series?.[seriesId]?.outline,
      (spec, dash, context) => {
        for (const id of selectedValues(context, "seriesId")) {
          patchSeriesSpec(spec, id, { outline: patched(spec.series?.[id]?.outline, { dash }) });
        }
      },
    ),
    menuItem("marker", "Marker", "lineMarker", 1, markerMenu),
    valuesItem(2),
    seriesNameItem,
    ...addAnnotationItems(),
    moreItem(4),
  ];
}

export function pointItems(): FormatBarItem[] {
  return [colorItem, borderColorItem, valuesItem(1, "Labels"), trendlineItem(2), moreItem(4)];
}

export function sliceItems(): FormatBarItem[] {
  return [colorItem, borderColorItem, borderWeightItem, valuesItem(1), seriesNameItem, sortItem, moreItem(4)];
}

export function sliceNameItems(): FormatBarItem[] {
  return [
    menuItem("position", "Name position", "labelPosition", 0, namePositionMenu),
    hideItem(0, "Hide name"),
    moreItem(1),
  ];
}

export function mixedItems(): FormatBarItem[] {
  const areAllOfBars = ({ spec, targets }: BarContext) =>
    (isBarType(spec) || spec.type === "mekko") && targets.every(({ seriesId }) => seriesId !== undefined);
  return [
    onlyWhen(areAllOfBars, colorItem),
    onlyWhen(areAllOfBars, borderColorItem),
    { ...hideItem(1), disabled: cannotDelete },
    moreItem(2),
  ];
}

function markerMenu(context: BarContext): BarMenu {
  const { spec, seriesId = "", write } = context;
  const pick = (marker: SeriesSpec["marker"]) =>
    write((draft) => {
      for (const id of selectedValues(context, "seriesId")) patchSeriesSpec(draft, id, { marker });
    });
  return { entries: choices(LINE_MARKERS, spec.series?.[seriesId]?.marker ?? "none", pick) };
}

function namePositionMenu({ spec, table, targets, write }: BarContext): BarMenu {
  const slices = targets.flatMap(({ categoryIndex = -1 }) => table.series[categoryIndex] ?? []);
  const keys = slices.map(({ id }) => sliceNameItemKey(id));
  const isInside = labelItem(spec, keys[0] ?? "")?.position === "middle";
  const options = [
    ["Outside the ring", false],
    ["Inside the slice", true],
  ] as const;
  return {
    entries: choices(options, isInside, (inside) =>
      write((draft) => patchLabelItems(draft, keys, () => ({ position: inside ? "middle" : undefined }))),
    ),
  };
}
