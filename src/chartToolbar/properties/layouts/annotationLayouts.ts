/*
 * Chooses the panel rows for one annotation, found by the index in its path. Rows that several
 * types share are built first, then a switch on the annotation's type arranges them and adds its
 * own. The type comes from the model, not from the node, so the rows fit what is stored at that
 * index now.
 */
import type { ChartModel } from "../../../kernel/model/chartModel";
import type { EditorNode } from "../editorContext";
import {
  type CompactLayout,
  type CompactLayoutItem,
  field,
  lineStyle,
  rowsIf,
  textStyleRows,
} from "./layoutItems";

export function annotationLayout({ path }: EditorNode, { spec }: ChartModel): CompactLayout | undefined {
  const at = (...keys: string[]) => [...path, ...keys];
  // An index that is out of range or not a number finds nothing, which leads to the default case.
  const annotation = spec.annotations?.[Number(path[2])];
  const { text, template } = annotation?.label ?? {};
  // A fixed text rules out a number. A missing template counts as showing one, but an empty
  // template doesn't: `[]` is truthy and `some` finds no part in it.
  const showsNumber = text === undefined && (!template || template.some(({ kind }) => kind !== "text"));

  const line = lineStyle("Line", at("line"), { borderNone: true });
  const lineColor = field("Line colour", at("line", "color"));
  const labelSwitch = field("Label", at("label", "visible"));
  const labelStyle = at("label", "style");
  const numbered: CompactLayoutItem[] = [
    line,
    labelSwitch,
    { kind: "labelContent", path: at("label", "template") },
    lineColor,
    ...rowsIf(showsNumber, { kind: "numberFormat", label: "Label format", path: at("label", "format") }),
  ];
  // The numbered rows plus text style, as used by delta, level and CAGR. The reference line takes
  // `numbered` alone, to put its label text before the style rows.
  const arrow = [...numbered, ...textStyleRows(labelStyle)];

  switch (annotation?.type) {
    case "delta":
      return { title: "Delta", main: [field("Show as", at("mode")), ...arrow] };
    case "level":
      return { title: "Level", main: [field("Reads as", at("mode")), ...arrow] };
    case "cagr":
      return { title: "CAGR", main: arrow };
    case "refLine":
      return {
        title: "Reference line",
        main: [
          field("Value from", at("source")),
          ...rowsIf(!annotation.source, field("Value", at("y"))),
          ...numbered,
          field("Label text", at("label", "text")),
          ...textStyleRows(labelStyle, { highlight: true }),
        ],
      };
    case "connector":
      return {
        title: "Connector",
        main: [
          field("From corner", at("from", "corner")),
          field("To corner", at("to", "corner")),
          line,
          lineColor,
        ],
      };
    case "axisBreak":
      return {
        title: "Axis break",
        main: [
          { kind: "range", label: "Range", min: at("from"), max: at("to") },
          field("Cut mark", at("style")),
          line,
          field("Gap height (px)", at("gap")),
        ],
      };
    case "trendline":
      return {
        title: "Trendline",
        main: [
          field("Equation", at("equation")),
          field("R²", at("rSquared")),
          line,
          labelSwitch,
          lineColor,
          ...textStyleRows(labelStyle),
        ],
      };
    default:
      // Compiles only while the cases above cover every annotation type; adding a type without a
      // case is an error here.
      annotation satisfies undefined;
      return undefined;
  }
}
