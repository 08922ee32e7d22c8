// Items that the lists of several kinds of selection have in common.
import type { ChartOrientation, ChartSpec, LineStyle } from "../../kernel/model/chartModel";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { type BarIcon, closeIcon, dataTableIcon, deleteIcon, linkIcon, moreIcon } from "../bar/icons";
import type { ChartToggleId } from "../commands/featureToggles";
import { ORIENTATION_OPTIONS } from "../commands/orientation";
import type { PlacementTool } from "../commands/placementTools";
import type { BarContext, BarMenuOption, FormatBarItem } from "./itemTypes";

/** Changes the spec in place. */
export type Setter<T> = (spec: ChartSpec, value: T, context: BarContext) => void;

/**
 * Undefined stands for a solid line.
 */
type Dash = number[] | undefined;

export const ROTATION_ICONS: Readonly<Record<ChartOrientation, BarIcon>> = {
  bottom: "rotateBottom",
  top: "rotateTop",
  right: "rotateRight",
  left: "rotateLeft",
};
/**
 * Read in both directions by rotateItem: from degrees to a name for the tick and the icon, and
 * from a name to degrees for the write. The values must therefore stay distinct and within 0 to
 * 359.
 */
const ROTATION_DEGREES: Readonly<Record<ChartOrientation, number>> = {
  bottom: 0,
  right: 90,
  top: 180,
  left: 270,
};
/**
 * The keys are the menu labels, in this order, and dashChoices compares them with names that it
 * spells out itself. Renaming one here without the other loses its tick.
 */
const LINE_DASHES: Readonly<Record<string, Dash>> = { Solid: undefined, Dashed: [6, 4], Dotted: [1, 3] };
const SELECT_ALL_TITLES = {
  labels: "Select all labels",
  series: "Select series",
  marks: "Select all",
} as const;
/**
 * Tools whose shortcut name differs from their id; placeItem uses the id for the others.
 */
const SHORTCUT_TOOL_NAMES: Partial<Record<PlacementTool, string>> = {
  refLine: "ref-line",
  axisBreak: "break",
};

/** One option for each value, of which the current one is checked. */
export function choices<T>(
  options: readonly (readonly [label: string, value: T, icon?: BarIcon])[],
  current: T | undefined,
  pick: (value: T) => void,
): BarMenuOption[] {
  // Compares by identity, so values should be primitives: an equal but separate array would not be
  // ticked.
  return options.map(([label, value, icon]) => ({
    label,
    icon,
    checked: value === current,
    run: () => pick(value),
  }));
}

/** For the look of something that can be hidden. Choosing one shows it. */
export const checkedIf = (isShown: boolean, options: readonly BarMenuOption[]) =>
  options.map((option) => ({ ...option, checked: isShown && option.checked }));

/**
 * The unit goes into the label alone. With the unit "px", 12 reads "12px" and pick still receives
 * 12.
 */
export function numberChoices(
  numbers: readonly number[],
  current: number | undefined,
  pick: (value: number) => void,
  unit = "",
): { entries: BarMenuOption[] } {
  return {
    entries: choices(
      numbers.map((value) => [`${value}${unit}`, value] as const),
      current,
      pick,
    ),
  };
}

/** The record with the patch laid over it and without unset fields; nothing where that leaves it empty. */
export function patched<T extends object>(record: T | undefined, patch: T): T | undefined {
  // The patch wins even where its field is undefined, which is how a field is cleared: { visible:
  // false } patched with { visible: undefined } ends up empty and so returns undefined.
  const result = withoutUnset({ ...record, ...patch });
  return isEmptyRecord(result) ? undefined : result;
}

/** The item, shown only where the condition holds as well. */
export function onlyWhen(condition: (context: BarContext) => boolean, item: FormatBarItem): FormatBarItem {
  // The item's own condition is asked second, and only if the added one holds. An item without a
  // condition counts as shown.
  return { ...item, when: (context) => condition(context) && (item.when?.(context) ?? true) };
}

/**
 * Holds no state of its own: each callback asks cmd again, so the button follows changes made
 * elsewhere, such as by the shortcut.
 */
export function toggleItem(
  key: string,
  id: ChartToggleId,
  title: string,
  icon: BarIcon,
  group: number,
): FormatBarItem {
  return {
    key,
    title,
    icon,
    group,
    kind: "toggle",
    shortcut: `toggle:${id}`,
    when: ({ cmd }) => cmd.toggleState(id).shown,
    pressed: ({ cmd }) => cmd.toggleState(id).pressed,
    disabled: ({ cmd }) => cmd.toggleState(id).disabled,
    run: ({ cmd }) => cmd.toggle(id),
  };
}

/**
 * Works like toggleItem but asks placeState and adds a count. The key is the tool's id, while the
 * shortcut may use another name: refLine gives "place:ref-line".
 */
export function placeItem(tool: PlacementTool, title: string, icon: BarIcon, group: number): FormatBarItem {
  return {
    key: tool,
    title,
    icon,
    group,
    kind: "action",
    shortcut: `place:${SHORTCUT_TOOL_NAMES[tool] ?? tool}`,
    when: ({ cmd }) => cmd.placeState(tool).shown,
    pressed: ({ cmd }) => cmd.placeState(tool).pressed,
    disabled: ({ cmd }) => cmd.placeState(tool).disabled,
    badge: ({ cmd }) => String(cmd.placeState(tool).count),
    run: ({ cmd }) => cmd.place(tool),
  };
}

export const axisBreakItem = (group: number) =>
  placeItem("axisBreak", "Add axis break - click chart", "axisBreak", group);

export function actionItem(
  key: string,
  title: string,
  icon: BarIcon,
  group: number,
  run: FormatBarItem["run"],
): FormatBarItem {
  return { key, title, icon, group, kind: "action", run };
}

export function menuItem(
  key: string,
  title: string,
  icon: BarIcon | undefined,
  group: number,
  menu: FormatBarItem["menu"],
): FormatBarItem {
  return { key, title, icon, group, kind: "menu", menu };
}

/**
 * Calls the same del as hideItem. The two differ in key, title, icon and the danger mark, not in
 * what they run.
 */
export function deleteItem(group: number, title = "Delete"): FormatBarItem {
  return { ...actionItem("delete", title, deleteIcon, group, ({ del }) => del()), danger: true };
}

/** For kinds of parts that can't always be deleted. */
export const cannotDelete = ({ chart }: BarContext) => !chart.canDeleteFocused();

export const hideItem = (group: number, title = "Hide") =>
  actionItem("hide", title, "hide", group, ({ del }) => del());

export const moreItem = (group: number) =>
  actionItem("more", "More options", moreIcon, group, ({ more }) => more());

/** Brings back what was hidden of the selected parts. */
export const addLabelItem = (group: number) =>
  onlyWhen(
    ({ act }) => act("addLabel") !== undefined,
    actionItem("add-label", "Add label", "eye", group, ({ act }) => act("addLabel")?.run()),
  );

export function selectAllItem(group: number): FormatBarItem {
  return {
    ...actionItem("select-all", "Select all", "selectSimilar", group, ({ chart }) => chart.selectAll()),
    shortcut: "command:selectAll",
    // The fallback serves the type: without a scope, the condition below keeps the item from being
    // shown.
    titleOf: ({ chart }) => SELECT_ALL_TITLES[chart.selectAllScope() ?? "marks"],
    when: ({ chart }) => chart.selectAllScope() !== undefined,
  };
}

export const dataItem: FormatBarItem = {
  key: "data",
  title: "Data",
  icon: dataTableIcon,
  group: -1,
  kind: "split",
  pressed: ({ cmd }) => cmd.dataState().linked,
  disabled: ({ cmd }) => cmd.dataState().disabled,
  run: ({ cmd }) => cmd.openData(),
  menu({ cmd }) {
    const { linked, sheetsEnabled, canConnect, canRemoveLink } = cmd.dataState();
    // The handlers are handed over as bare functions, not called through cmd, so they must not
    // depend on this. "Manual" is offered in every state.
    const entries: BarMenuOption[] = [
      { label: "Manual", icon: dataTableIcon, checked: !linked, run: cmd.useManualData },
    ];
    // Connecting and removing have separate conditions, so either entry can appear without the
    // other, but both need Sheets to be enabled.
    if (sheetsEnabled && canConnect) {
      entries.push({ label: "Sheets", icon: linkIcon, checked: linked, run: cmd.connectSheets });
    }
    if (sheetsEnabled && canRemoveLink) {
      entries.push({ label: "Remove Google Sheets link", icon: closeIcon, run: cmd.removeSheetLink });
    }
    return { entries };
  },
};

export function dashChoices(current: Dash, pick: (dash: Dash) => void): BarMenuOption[] {
  // Classed by the first dash length: [1, 3] is "Dotted", [6, 4] is "Dashed", and an empty or
  // missing pattern is "Solid". A pattern that isn't in the table still ticks the nearest name, as
  // [3, 3] ticks "Dashed".
  const currentName = !current?.length ? "Solid" : current[0] <= 2 ? "Dotted" : "Dashed";
  return Object.entries(LINE_DASHES).map(([label, dash]) => ({
    label,
    checked: label === currentName,
    // Copied so that a spec never holds the shared array of LINE_DASHES, which a later change in
    // place would alter for every chart.
    run: () => pick(dash && [...dash]),
  }));
}

export function lineStyleItem(
  group: number,
  lineOf: (context: BarContext) => LineStyle | undefined,
  setDash: Setter<Dash>,
): FormatBarItem {
  // The current dash is read when the menu is built, whereas setDash works on the spec that write
  // hands over.
  return menuItem("line-style", "Line style", "lineStyle", group, (context) => ({
    entries: dashChoices(lineOf(context)?.dash, (dash) =>
      context.write((spec) => setDash(spec, dash, context)),
    ),
  }));
}

export function orientationChoices(
  current: ChartOrientation | undefined,
  pick: (name: ChartOrientation) => void,
) {
  // Keeps the order and length of ORIENTATION_OPTIONS; rotateItem matches entries to options by
  // index and depends on it.
  const options = ORIENTATION_OPTIONS.map(({ menuLabel, value, icon }) => [menuLabel, value, icon] as const);
  return choices(options, current, pick);
}

/** Turns texts by quarters. */
export function rotateItem(
  group: number,
  degreesOf: (context: BarContext) => number | undefined,
  setDegrees: Setter<number>,
  leftOut?: ChartOrientation,
): FormatBarItem {
  const nameOf = (context: BarContext) => {
    // Brings any whole turn into 0 to 359. The remainder of a negative number is negative, hence
    // the added 360: -90 becomes 270, "left", and 450 becomes 90, "right". An angle such as 45
    // matches no name, so nothing is ticked.
    const degrees = ((Math.round(degreesOf(context) ?? 0) % 360) + 360) % 360;
    return ORIENTATION_OPTIONS.find(({ value }) => ROTATION_DEGREES[value] === degrees)?.value;
  };
  // The left-out orientation is removed after the entries are built, by its index in
  // ORIENTATION_OPTIONS. Sorting or filtering the entries earlier would drop the wrong one.
  const menu = (context: BarContext) => ({
    entries: orientationChoices(nameOf(context), (name) =>
      context.write((spec) => setDegrees(spec, ROTATION_DEGREES[name], context)),
    ).filter((_, index) => ORIENTATION_OPTIONS[index].value !== leftOut),
  });
  return {
    ...menuItem("rotate", "Rotate", "rotateBottom", group, menu),
    // An angle between the quarters gets the upright icon, though the menu ticks nothing.
    iconOf: (context) => ROTATION_ICONS[nameOf(context) ?? "bottom"],
  };
}
