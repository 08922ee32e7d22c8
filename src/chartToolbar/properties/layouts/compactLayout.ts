// Which rows the panel of a part has. A layout follows from the document, and is asked for again after each change.

import type { ChartModel } from "../../../kernel/model/chartModel";
import type { EditorNode } from "../editorContext";
import { pathStartsWith } from "../modelTyping";
import { agendaLayout } from "./agendaLayouts";
import { annotationLayout } from "./annotationLayouts";
import { axisLayout, axisTitleRows } from "./axisLayouts";
import { ganttLayout } from "./ganttLayouts";
import { labelLayout } from "./labelLayouts";
import { type CompactLayout, type CompactLayoutItem, textStyleRows } from "./layoutItems";
import { harveyBallLayout, markLayout } from "./markLayouts";

const CHART_TEXT: CompactLayout = {
  title: "Chart text",
  main: [
    { kind: "chartText", key: "family", label: "Font" },
    { kind: "chartText", key: "size", label: "Text size" },
    { kind: "chartText", key: "color", label: "Text color" },
  ],
};

/** Nothing for parts that get the form of their type. */
export function compactLayoutFor(node: EditorNode, model: ChartModel): CompactLayout | undefined {
  const layout = layoutOf(node, model);
  return layout && model.spec.text?.size ? { ...layout, main: layout.main.map(withFixedFontSize) } : layout;
}

function layoutOf(node: EditorNode, model: ChartModel): CompactLayout | undefined {
  const { path, type } = node;
  if (pathStartsWith(path, ["spec", "text"]) && path.length === 2) return CHART_TEXT;
  if (pathStartsWith(path, ["spec", "axes"])) {
    if (path.length === 3) return axisLayout(path, model);
    if (path.length === 4 && path[3] === "title") return { main: axisTitleRows(path) };
  }
  if (type === "SeriesSpec" || type === "PointSpec") return markLayout(node, model);
  if (type === "HarveyBallCell") return harveyBallLayout(path);
  if (type === "Label") return labelLayout(node, model);
  if (type === "LegendSpec") return { main: textStyleRows([...path, "label", "style"]) };
  if (type.startsWith("Gantt")) return ganttLayout(node, model);
  if (type.startsWith("Agenda")) return agendaLayout(node, model);
  return type.endsWith("Anno") ? annotationLayout(node, model) : undefined;
}

/** While the chart has one size for all its texts, theirs has no effect; only the ranges of a plan keep their own. */
function withFixedFontSize(item: CompactLayoutItem): CompactLayoutItem {
  const isOverruled = item.kind === "field" && item.path.at(-1) === "fontSize" && item.path[1] !== "gantt";
  return isOverruled ? { ...item, disabled: true } : item;
}
