// The items for axes and their titles.
import {
  axisGridVisible,
  axisLabelsVisible,
  axisLineVisible,
  axisTicksVisible,
} from "../../chart/layout/axisParts";
import { type AxisName, type AxisSpec, isHorizontalSpec } from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { isScatterLike } from "../../kernel/values/pointTable";
import type { BarIcon } from "../bar/icons";
import { AXIS_TITLE_TOGGLES, type ChartToggleId } from "../commands/featureToggles";
import { addAnnotationItems } from "./annotations";
import { patchSelectedAxes, selectedAxis } from "./axisSettings";
import type { BarContext, BarMenu, FormatBarItem } from "./itemTypes";
import { numberFormatItems } from "./numberFormat";
import { isTickSelected, selectedValues } from "./selectionKinds";
import {
  actionItem,
  axisBreakItem,
  checkedIf,
  choices,
  dashChoices,
  hideItem,
  menuItem,
  moreItem,
  onlyWhen,
  patched,
  rotateItem,
} from "./shared";
import { sortItem } from "./sort";
import { columnTotalItem, valuesItem } from "./valueLabelItems";

/**
 * The keys are also the names of the parts in an axis's settings. `axisPartItem` uses one key both
 * to read whether a part is drawn and to write its `visible`.
 */
const IS_DRAWN = {
  labels: axisLabelsVisible,
  line: axisLineVisible,
  ticks: axisTicksVisible,
  grid: axisGridVisible,
};

/**
 * Everything here goes by the selected axes, except for the hidden labels, which are kept for x
 * alone. With a single label selected the list offers to hide it; otherwise it offers to bring the
 * hidden ones back, if there are some.
 */
export function categoryAxisItems(): FormatBarItem[] {
  // The rotation sits two levels deep, and a patch replaces `labels` as a whole. Both spreads are
  // needed to keep the other label and style settings.
  const rotate = rotateItem(
    0,
    (context) => selectedAxis(context).labels?.style?.rotation,
    (spec, rotation, context) =>
      patchSelectedAxes(spec, context, ({ labels }) => ({
        labels: { ...labels, style: { ...labels?.style, rotation } },
      })),
    "top",
  );
  // Drops the whole list, so all hidden labels come back at once.
  const showHidden = actionItem("show-hidden-labels", "Show hidden labels", "eye", 3, ({ write }) =>
    write((spec) => delete spec.axes?.x?.labels?.hidden),
  );
  return [
    categoryLabelsItem(),
    // These names are always horizontal.
    {
      ...rotate,
      disabled: (context) =>
        isHarveyBalls(context) || context.type === "mekko" || isHorizontalSpec(context.spec),
    },
    ...lineAndTickItems(),
    gridItem,
    sortItem,
    valuesItem(2),
    columnTotalItem(2),
    axisTitleItem,
    { ...hideItem(3, "Hide label"), single: true, when: isTickSelected },
    onlyWhen(
      (context) => !isTickSelected(context) && !!context.spec.axes?.x?.labels?.hidden?.length,
      showHidden,
    ),
    ...addAnnotationItems(),
    moreItem(4),
  ];
}

export function valueAxisItems(): FormatBarItem[] {
  return [
    axisPartItem("labels", "Labels", "yAxis", "labels", 0),
    ...numberFormatItems(0),
    { ...gridItem, kind: "split", menu: gridStyleMenu },
    ...lineAndTickItems(),
    { ...axisBreakItem(2), key: "axis-break", badge: undefined },
    {
      key: "log",
      title: "Log scale",
      kind: "toggle",
      group: 2,
      text: () => "Log",
      when: ({ type }) => isScatterLike(type),
      pressed: (context) => selectedAxis(context).log === true,
      // The new state is the opposite of the one on the axis in the context, and all selected axes
      // get it.
      run: (context) => writeAxis(context, () => ({ log: !selectedAxis(context).log })),
    },
    axisTitleItem,
    moreItem(4),
  ];
}

export function axisTitleItems(): FormatBarItem[] {
  // A title without a rotation counts as 0, for the text on the button as well as for the checked
  // entry.
  const rotationOf = (context: BarContext) => selectedAxis(context).title?.rotation ?? 0;
  // The inner `as const` keeps each pair a tuple of text and number, as `choices` needs it:
  // ["-90°", -90].
  const rotations = ([-90, 0, 90] as const).map((degrees) => [`${degrees}°`, degrees] as const);
  // An axis without a title keeps none; a rotation alone would otherwise create a title without
  // text.
  const menu = (context: BarContext) => ({
    entries: choices(rotations, rotationOf(context), (rotation) =>
      writeAxis(context, ({ title }) => ({ title: title && { ...title, rotation } })),
    ),
  });
  // Hiding reuses the run of `axisTitleItem`, so titles are hidden here just as by the toggle in
  // the axis's own bar. That constant is declared below, which works because it is read only when
  // this function is called.
  return [
    { ...menuItem("rotation", "Rotation", undefined, 0, menu), text: (context) => `${rotationOf(context)}°` },
    { ...hideItem(1, "Hide axis title"), run: axisTitleItem.run },
    moreItem(2),
  ];
}

const axisTitleItem: FormatBarItem = {
  key: "axis-title",
  title: "Axis title",
  kind: "toggle",
  group: 3,
  icon: "title",
  when: ({ cmd, axis }) => cmd.toggleState(AXIS_TITLE_TOGGLES[axis]).shown,
  pressed: ({ cmd, axis }) => cmd.toggleState(AXIS_TITLE_TOGGLES[axis]).pressed,
  run: (context) => toggleForAxes(context, (axis) => AXIS_TITLE_TOGGLES[axis]),
};

/** Brings all selected axes into the state that the first doesn't have. */
function toggleForAxes(context: BarContext, toggleOf: (axis: AxisName) => ChartToggleId) {
  const { cmd } = context;
  const isOn = (axis: AxisName) => cmd.toggleState(toggleOf(axis)).pressed;
  // Must be read before the loop, as the first toggle changes what `isOn` answers. With x on, y
  // off and y2 on, and x in the context, x and y2 are switched off and y is left alone. Toggling
  // all three would just swap their states.
  const wasOn = isOn(context.axis);
  for (const axis of selectedValues(context, "axis")) if (isOn(axis) === wasOn) cmd.toggle(toggleOf(axis));
}

/** Rows and columns of Harvey balls have names, but no axis. */
const isHarveyBalls = ({ type }: BarContext) => type === "harveyBall";

/**
 * Built while the module loads, so it must stay below `isHarveyBalls`, which `axisPartItem` reads
 * right away. Its own `disabled` replaces the one from there and therefore repeats the check for
 * Harvey balls.
 */
const gridItem: FormatBarItem = {
  ...axisPartItem("grid", "Gridlines", "gridlines", "grid", 1),
  // Lines across the x axis are drawn at categories, which a chart of points lacks. Both value axes share their lines.
  disabled: (context) =>
    isHarveyBalls(context) ||
    (isScatterLike(context.type) && context.axis === "x") ||
    (context.axis === "y2" && axisGridVisible(context.spec.axes?.y)),
};

/**
 * Harvey balls have their names switched by a chart toggle instead of an axis setting. The
 * `disabled` of the plain item would block just that case, so it is unset, and both `pressed` and
 * `run` tell the two cases apart.
 */
function categoryLabelsItem(): FormatBarItem {
  const item = axisPartItem("labels", "Labels", "xAxisLabels", "labels", 0);
  const namesOf = (axis: AxisName) => (axis === "x" ? "xaxis" : "yaxis");
  return {
    ...item,
    disabled: undefined,
    pressed: (context) =>
      isHarveyBalls(context)
        ? context.cmd.toggleState(namesOf(context.axis)).pressed
        : axisLabelsVisible(selectedAxis(context)),
    run(context, button) {
      if (isHarveyBalls(context)) toggleForAxes(context, namesOf);
      else item.run?.(context, button);
    },
  };
}

/**
 * A function, so that each bar gets items of its own.
 */
const lineAndTickItems = () => [
  axisPartItem("axis-line", "Axis line", "axisLine", "line", 1),
  axisPartItem("ticks", "Tick marks", "tickMarks", "ticks", 1),
];

function axisPartItem(
  key: string,
  title: string,
  icon: BarIcon,
  part: keyof typeof IS_DRAWN,
  group: number,
): FormatBarItem {
  // Goes by the axis in the context alone. `run` compares with the same context, so several
  // selected axes all end in one state, whatever each had before.
  const pressed = (context: BarContext) => IS_DRAWN[part](selectedAxis(context));
  const run = (context: BarContext) =>
    writeAxis(context, (axis) => ({ [part]: { ...axis[part], visible: !pressed(context) } }));
  return { key, title, icon, group, kind: "toggle", pressed, run, disabled: isHarveyBalls };
}

function gridStyleMenu(context: BarContext): BarMenu {
  const pick = (dash: number[] | undefined) =>
    writeAxis(context, ({ grid }) => {
      // The width goes with the dash: with [4, 2] and no width yet it becomes 1, while a width of
      // 2 stays 2. If `dash` is undefined, so is the width.
      const style = patched(grid?.style, { dash, width: dash && (grid?.style?.width ?? 1) });
      // Picking a style also switches the gridlines on, since a style on hidden lines would show
      // no effect.
      return { grid: withoutUnset({ ...grid, visible: true, style }) };
    });
  const axis = selectedAxis(context);
  return { entries: checkedIf(axisGridVisible(axis), dashChoices(axis.grid?.style?.dash, pick)) };
}

/**
 * `patchOf` runs once for each selected axis, with the settings by which that axis is drawn. For
 * the second value axis these can come from the first, and what the patch spreads is then written
 * as its own. A returned part replaces the stored one whole, so callers must spread what they want
 * to keep.
 */
function writeAxis(context: BarContext, patchOf: (axis: AxisSpec) => AxisSpec) {
  context.write((spec) => patchSelectedAxes(spec, context, patchOf));
}
