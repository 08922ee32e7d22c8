/*
 * Chooses the panel rows for an axis and for its title. `axisLayout` has three outcomes: text
 * style alone for Harvey balls, a short list for an x axis of categories, and a longer list with
 * range and number format for the rest. The title's rows are made by `axisTitleRows`, which serves
 * both the title's own panel and, folded in with prefixed labels, that of the axis.
 */
import type { ModelPath } from "../../../chartView/chartViewState";
import { type ChartModel, type ChartType, isHorizontalSpec } from "../../../kernel/model/chartModel";
import { hasNumericXAxis, numericCategories } from "../../../kernel/values/categories";
import { axisRangeOverrides, isScatterLike } from "../../../kernel/values/pointTable";
import {
  type CompactLayout,
  type CompactLayoutItem,
  field,
  lineStyle,
  rowsIf,
  textStyleRows,
} from "./layoutItems";

/** Types whose category labels can be turned. */
const TURNING_LABEL_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "waterfall",
  "line",
];

export function axisLayout(path: ModelPath, { table, spec }: ChartModel): CompactLayout {
  const at = (...keys: string[]) => [...path, ...keys];
  const style = at("labels", "style");
  if (spec.type === "harveyBall") return { main: textStyleRows(style, { isBold: true }) };

  // A name other than x or y is taken as y2, so callers must pass a path to an axis.
  const name = path[2] === "x" || path[2] === "y" ? path[2] : "y2";
  const axis = spec.axes?.[name];
  const title = collapsedAxisTitleRows(at("title"), axis?.title?.text);
  const hasScale = name === "x" && spec.type === "line" && numericCategories(table.categories);
  const scale = rowsIf(hasScale, field("Scale", at("scale")));
  const line = field("Axis line", at("line", "visible"));
  const ticks = field("Tick marks", at("ticks", "visible"));
  const labels = field("Labels", at("labels", "visible"));
  const grid: CompactLayoutItem = {
    kind: "colorToggle",
    label: "Gridlines",
    visible: at("grid", "visible"),
    color: at("grid", "style", "color"),
  };

  // An x axis that carries categories has no range, number format or tick steps to offer, so it
  // returns before those rows are added.
  if (name === "x" && !isScatterLike(spec.type) && !hasNumericXAxis(spec, table.categories)) {
    // `rowsIf` gives a list, so `rotation` is undefined when the labels can't be turned, and
    // `textStyleRows` gets it either way.
    const [rotation] = rowsIf(TURNING_LABEL_TYPES.includes(spec.type) && !isHorizontalSpec(spec), {
      kind: "labelRotation",
      label: "Text direction",
      path: [...style, "rotation"],
      autoWhenAbsent: true,
    });
    return { main: [...title, ...scale, line, ticks, labels, grid, ...textStyleRows(style, { rotation })] };
  }
  // "Remove axis" writes what `axisRangeOverrides` returns for the axis rather than plain
  // undefined.
  const valueAxisExtras = rowsIf(
    isScatterLike(spec.type),
    field("Log scale", at("log")),
    { kind: "enumToggle", label: "Plot frame", path: ["spec", "plotBox"], on: true, off: false },
    { kind: "setValue", label: "Remove axis", path, value: axisRangeOverrides(axis), closes: true },
  );
  return {
    main: [
      ...title,
      ...scale,
      ...valueAxisExtras,
      { kind: "range", label: "Range", min: at("min"), max: at("max") },
      ticks,
      // Along x, gridlines stand at categories, and points have none.
      ...rowsIf(name !== "x" || !isScatterLike(spec.type), grid),
      labels,
      { kind: "numberFormat", label: "Number format", path: at("labels", "format") },
      ...rowsIf(name !== "x", lineStyle("Gridline style", at("grid", "style"), { borderNone: true })),
      field("Tick count", at("ticks", "count")),
      field("Tick step", at("ticks", "step")),
      line,
      ...textStyleRows(style),
    ],
  };
}

export function axisTitleRows(path: ModelPath): CompactLayoutItem[] {
  return [
    field("Axis title", [...path, "text"]),
    field("Rotation", [...path, "rotation"]),
    ...textStyleRows([...path, "style"]),
  ];
}

/**
 * The rows of an axis' title, among those of the axis: the look is offered once there is a title, with "Title" in its
 * labels.
 */
function collapsedAxisTitleRows(path: ModelPath, text = ""): CompactLayoutItem[] {
  // Relies on the text field being first in `axisTitleRows`: it keeps its label, while a later
  // field such as "Rotation" becomes "Title rotation". Reordering those rows would prefix the
  // wrong one.
  const [first, ...others] = axisTitleRows(path);
  const prefixed = others.map((row) =>
    row.kind === "field" ? { ...row, label: `Title ${row.label.toLowerCase()}` } : row,
  );
  // A title of nothing but spaces trims to an empty string and counts as no title.
  return [first, ...rowsIf(text.trim(), ...prefixed)];
}
