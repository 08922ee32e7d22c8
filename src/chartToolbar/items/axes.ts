// The items for axes and their titles.
import type { AxisSpec } from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { isScatterLike } from "../../kernel/values/pointTable";
import type { BarIcon } from "../bar/icons";
import { AXIS_TITLE_TOGGLES } from "../commands/featureToggles";
import { addAnnotationItems } from "./annotations";
import { patchAxis, selectedAxis } from "./axisSettings";
import type { BarContext, BarMenu, FormatBarItem } from "./itemTypes";
import { numberFormatItems } from "./numberFormat";
import { isTickSelected } from "./selectionKinds";
import {
  actionItem,
  axisBreakItem,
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

export function categoryAxisItems(): FormatBarItem[] {
  const showHidden = actionItem("show-hidden-labels", "Show hidden labels", "eye", 3, ({ write }) =>
    write((spec) => delete spec.axes?.x?.labels?.hidden),
  );
  return [
    axisPartItem("labels", "Labels", "xAxisLabels", "labels", 0),
    rotateItem(
      0,
      (context) => selectedAxis(context).labels?.style?.rotation,
      (spec, rotation, { axis }) =>
        patchAxis(spec, axis, ({ labels }) => ({
          labels: { ...labels, style: { ...labels?.style, rotation } },
        })),
      "top",
    ),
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
      run: (context) => writeAxis(context, ({ log }) => ({ log: !log })),
    },
    axisTitleItem,
    moreItem(4),
  ];
}

export function axisTitleItems(): FormatBarItem[] {
  const rotationOf = (context: BarContext) => selectedAxis(context).title?.rotation ?? 0;
  const rotations = ([-90, 0, 90] as const).map((degrees) => [`${degrees}°`, degrees] as const);
  const menu = (context: BarContext) => ({
    entries: choices(rotations, rotationOf(context), (rotation) =>
      writeAxis(context, ({ title }) => ({ title: title && { ...title, rotation } })),
    ),
  });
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
  run: ({ cmd, axis }) => cmd.toggle(AXIS_TITLE_TOGGLES[axis]),
};

const gridItem = axisPartItem("grid", "Gridlines", "gridlines", "grid", 1);

const lineAndTickItems = () => [
  axisPartItem("axis-line", "Axis line", "axisLine", "line", 1),
  axisPartItem("ticks", "Tick marks", "tickMarks", "ticks", 1),
];

function axisPartItem(
  key: string,
  title: string,
  icon: BarIcon,
  part: "labels" | "line" | "ticks" | "grid",
  group: number,
): FormatBarItem {
  const pressed = (context: BarContext) => selectedAxis(context)[part]?.visible ?? part !== "grid";
  const run = (context: BarContext) =>
    writeAxis(context, (axis) => ({ [part]: { ...axis[part], visible: !pressed(context) } }));
  return { key, title, icon, group, kind: "toggle", pressed, run };
}

function gridStyleMenu(context: BarContext): BarMenu {
  const pick = (dash: number[] | undefined) =>
    writeAxis(context, ({ grid }) => {
      const style = patched(grid?.style, { dash, width: dash && (grid?.style?.width ?? 1) });
      return { grid: withoutUnset({ ...grid, style }) };
    });
  return { entries: dashChoices(selectedAxis(context).grid?.style?.dash, pick) };
}

function writeAxis({ write, axis }: BarContext, patchOf: (axis: AxisSpec) => AxisSpec) {
  write((spec) => patchAxis(spec, axis, patchOf));
}
