import { samePlain } from "../../../base/plainCopy";
import type { ChartModel, ChartSpec } from "../../../kernel/model/chartModel";
import { legendGroups } from "../../../kernel/model/legendGroups";
import { isScatterLike } from "../../../kernel/values/pointTable";
import type { EditorNode } from "../editorContext";
import { type CompactLayout, type CompactLayoutItem, field, rowsIf, textStyleRows } from "./layoutItems";

export function labelLayout(node: EditorNode, { spec }: ChartModel): CompactLayout {
  const { path } = node;
  if (path[1] === "legend") return legendLayout(node, spec);
  const isWholeFamily = samePlain(path, ["spec", "labels", "points"]);
  const { points, categories } = spec.labels ?? {};
  // While the points of a scatter chart show their names, their labels are those of the categories.
  const showsNames = isWholeFamily && isScatterLike(spec.type) && categories?.visible !== false;
  const at = (...keys: string[]) => [...(showsNames ? ["spec", "labels", "categories"] : path), ...keys];
  const format =
    showsNames && spec.type === "scatter" && points?.visible ? [...path, "format"] : at("format");

  const isOfCategories = path[2] === "categories" || String(path[3]).startsWith("categories:");
  const isDonut = spec.type === "donut";
  const hasBox = !isOfCategories && !isDonut;
  const [rotation] = rowsIf(hasBox, {
    kind: "labelRotation",
    label: "Text direction",
    path: at("style", "rotation"),
  });
  // The names of slices are placed one by one, and values beside a donut stand at their slices.
  const hasPosition = !isDonut || (!isOfCategories && (spec.donut?.sliceLabels ?? "inside") === "inside");
  const position = field("Position", at("position"));
  const style = textStyleRows(at("style"), { rotation });
  if (spec.type === "gantt") {
    // The labels of a plan show dates and no numbers, each by its own settings.
    const dates: CompactLayoutItem = { kind: "labelDateField", label: "Date field", path: at("template") };
    return { main: [...rowsIf(!isWholeFamily, dates, position), ...style] };
  }
  return {
    main: [
      ...rowsIf(!isOfCategories, { kind: "labelFormat", format, template: at("template") }),
      ...rowsIf(hasPosition, position),
      ...rowsIf(!isDonut && path.at(-1) === "segments", field("Series name", at("showSeriesName"))),
      ...rowsIf(hasBox, { kind: "fillToggle", label: "Fill", path: at("fill") }),
      ...style,
    ],
  };
}

function legendLayout({ path, seriesIndex, instanceIndex = 0 }: EditorNode, spec: ChartSpec): CompactLayout {
  const style = textStyleRows([...path, "style"]);
  const group = seriesIndex === undefined ? legendGroups(spec)[instanceIndex] : undefined;
  // Beside the plot, the entries are always in one column.
  if (!group || (!group.detached && !/^[tb]/.test(group.position ?? "rt"))) return { main: style };
  return { main: [{ kind: "legendVertical", label: "Vertical", groupId: group.id }, ...style] };
}
