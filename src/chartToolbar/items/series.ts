// Items for a series as a whole: where its name stands, and whether it is a line.
import type { SeriesPlace } from "../../kernel/model/chartModel";
import { legendGroups, putLegendGroup } from "../../kernel/model/legendGroups";
import {
  defaultSeriesPlace,
  isSideSeriesLabel,
  seriesLabelPlace,
  seriesShape,
  setSeriesLabelPlace,
  setSeriesShape,
  supportsComboSeries,
  supportsSideSeriesLabels,
} from "../../kernel/model/seriesSettings";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { borderColorItem, colorItem } from "./colors";
import type { BarContext, FormatBarItem } from "./itemTypes";
import { selectedParts, selectedValues } from "./selectionKinds";
import { actionItem, moreItem, onlyWhen, toggleItem } from "./shared";
import { valuesItem } from "./valueLabelItems";

/**
 * Reads the place of context.seriesId alone, while placeName writes to each id in selectedValues.
 * With several series selected, the button shows the state of one of them and a click gives them
 * all the same place.
 */
const placeOf = ({ spec, seriesId = "" }: BarContext) => seriesLabelPlace(spec, seriesId);
const isLine = ({ spec, seriesId = "" }: BarContext) => seriesShape(spec, seriesId) === "line";

/**
 * Sets one place for the selected series within a single write, so the button, the menu and
 * "Remove from legend" share one path.
 */
function placeName(context: BarContext, place: SeriesPlace) {
  context.write((spec) => setSeriesLabelPlace(spec, selectedValues(context, "seriesId"), place));
}

export const seriesNameItem: FormatBarItem = {
  key: "series-name",
  title: "Series name",
  kind: "split",
  group: 1,
  icon: "seriesLabels",
  iconOf: (context) => (placeOf(context) === "legend" ? "legend" : undefined),
  when: ({ spec, seriesId }) => seriesId !== undefined && supportsSideSeriesLabels(spec),
  pressed: (context) => placeOf(context) !== "hidden",
  // The last visible place isn't remembered: a name that stands beside its series is hidden by the
  // first click and goes to the legend with the second.
  run: (context) => placeName(context, placeOf(context) === "hidden" ? "legend" : "hidden"),
  menu: (context) => ({
    entries: [
      {
        label: "Legend",
        icon: "legend",
        checked: placeOf(context) === "legend",
        run: () => placeName(context, "legend"),
      },
      {
        label: "Beside",
        icon: "seriesLabels",
        checked: isSideSeriesLabel(context.spec, context.seriesId ?? ""),
        // One entry covers both sides. The chart type's default decides between them, and a
        // default other than "end" gives "start".
        run: () => placeName(context, defaultSeriesPlace(context.type) === "end" ? "end" : "start"),
      },
    ],
  }),
};

/**
 * Splits the two legend items between charts: legendSplitItem is shown where this holds and
 * legendToggleItem where it doesn't, so they don't appear together.
 */
const canStandBeside = ({ cmd }: BarContext) => cmd.toggleState("seriesLabels").shown;
const legendToggle = toggleItem("legend", "legend", "Legend", "legend", 1);

/** For charts that can show series names only in a legend. */
export const legendToggleItem = onlyWhen((context) => !canStandBeside(context), legendToggle);

/**
 * Takes when, pressed and run from the toggle, so the main button still switches the legend; the
 * fields after the spread add the menu with the choice of place.
 */
export const legendSplitItem: FormatBarItem = {
  ...onlyWhen(canStandBeside, legendToggle),
  kind: "split",
  iconOf: ({ cmd }) => (cmd.toggleState("seriesLabels").pressed ? "seriesLabels" : undefined),
  menu({ cmd }) {
    const isOn = cmd.toggleState("legend").pressed;
    const isBeside = cmd.toggleState("seriesLabels").pressed;
    // Sends one toggle at most. With the legend off it is switched on; with the legend on and
    // names beside, the side names are switched off; with just the legend on, nothing happens.
    const toLegend = () => {
      if (!isOn) cmd.toggle("legend");
      else if (isBeside) cmd.toggle("seriesLabels");
    };
    return {
      entries: [
        { label: "Legend", icon: "legend", checked: isOn && !isBeside, run: toLegend },
        {
          label: "Beside",
          icon: "seriesLabels",
          checked: isBeside,
          // Without the check, choosing the entry that is already ticked would toggle the side
          // names off.
          run: () => isBeside || cmd.toggle("seriesLabels"),
        },
      ],
    };
  },
};

export const showAsLineItem: FormatBarItem = {
  key: "shape",
  title: "Show as line",
  kind: "toggle",
  group: 1,
  icon: "chartLineStroke",
  when: ({ spec, seriesId }) => seriesId !== undefined && supportsComboSeries(spec),
  pressed: isLine,
  run(context) {
    // Settled once before the write, so a mixed selection ends up alike instead of each series
    // flipping. If context.seriesId is a line and another selected series is a bar, both become
    // bars.
    const shape = isLine(context) ? "bar" : "line";
    context.write((spec) => {
      for (const id of selectedValues(context, "seriesId")) setSeriesShape(spec, id, shape);
    });
  },
};

/**
 * One list serves both a single legend entry and the legend itself; forEntry and forLegend sort
 * the items out through their conditions. verticalLegendItem is a const declared further down, so
 * this must not be called while the module is still loading.
 */
export function legendItems(): FormatBarItem[] {
  const forEntry = (item: FormatBarItem) => onlyWhen(({ entry }) => entry, { ...item, group: 0 });
  const forLegend = (item: FormatBarItem) => onlyWhen(({ entry }) => !entry, item);
  const remove = actionItem("remove-entry", "Remove from legend", "hide", 0, (context) =>
    placeName(context, "hidden"),
  );
  // Gets the condition of legendToggleItem below, so it is offered on charts where legendSplitItem
  // isn't.
  const hide = actionItem("hide-legend", "Hide legend", "hide", 1, legendToggleItem.run);
  return [
    forEntry(seriesNameItem),
    forEntry(colorItem),
    forEntry(borderColorItem),
    forLegend({ ...legendSplitItem, group: 0 }),
    verticalLegendItem,
    valuesItem(0),
    forEntry(showAsLineItem),
    forEntry({ ...remove, single: true }),
    forLegend({ ...hide, shortcut: "toggle:legend", when: legendToggleItem.when }),
    moreItem(4),
  ];
}

const verticalLegendItem: FormatBarItem = {
  key: "vertical",
  title: "Vertical",
  kind: "toggle",
  group: 0,
  icon: "legendVertical",
  // Beside the plot a legend is always vertical.
  when(context) {
    const group = selectedLegendGroup(context);
    // Passes for a detached group or a position that starts with t or b. A missing position counts
    // as "rt", which fails the test.
    return group !== undefined && (group.detached !== undefined || /^[tb]/.test(group.position ?? "rt"));
  },
  pressed: (context) => selectedLegendGroup(context)?.layout === "column",
  run(context) {
    const group = selectedLegendGroup(context);
    if (!group) return;
    // Switching off sets the layout to undefined, which withoutUnset then drops, so no explicit
    // layout stays in the spec.
    const layout = group.layout === "column" ? undefined : "column";
    context.write((spec) => putLegendGroup(spec, withoutUnset({ ...group, layout })));
  },
};

/**
 * Looks at the first selected part alone. The result is undefined if that isn't a legend group or
 * if its id is no longer among the spec's groups, and callers must allow for both.
 */
function selectedLegendGroup(context: BarContext) {
  const [part] = selectedParts(context);
  return part?.kind === "legendGroup"
    ? legendGroups(context.spec).find(({ id }) => id === part.groupId)
    : undefined;
}
