// Reading and writing a chart document by path, for all selected parts at once. `editPaths` are the distinct paths
// of the selection, in its order. The writing functions change the draft that they are given.
import { isRecord } from "../../base/fieldsOf";
import { plainCopy, samePlain } from "../../base/plainCopy";
import {
  contextForPath,
  type PathKey,
  pathStartsWith,
  propertySchema,
  valueAtPath,
} from "../../chartToolbar/properties/modelTyping";
import type { ModelPath } from "../../chartView/chartViewState";
import { type ChartModel, pointKey, pointKeySeriesId } from "../../kernel/model/chartModel";
import { isAccentRef, type Palette, resolveColor } from "../../kernel/model/palette";
import { setSeriesLabelPlace, shareLooksWithSeries } from "../../kernel/model/seriesSettings";
import { isEmptyRecord } from "../../kernel/model/specOverrides";
import { meanOrMedian } from "../../kernel/values/annotationValues";
import { clearItemFillsForSeries } from "./colorOverrides";
import { getValueAtPath } from "./displayDefaults";

/** Writes to every selected part. An undefined value removes the key. */
export function setValueAtPath(
  draft: ChartModel,
  path: ModelPath,
  value: unknown,
  editPaths: readonly ModelPath[] = [],
): void {
  const targets = targetPaths(draft, path, editPaths);
  for (const target of targets) writePath(draft, target, plainCopy(value));
  if (pathStartsWith(path, ["spec", "points"])) {
    const changed = new Set(targets.map((target) => String(target[2])));
    for (const id of new Set([...changed].map(pointKeySeriesId)))
      shareLooksWithSeries(draft.spec, draft.table, id, changed);
  }
  settleReferenceLine(draft, path);
  if (pathStartsWith(path, ["spec", "text"]) && isEmptyRecord(draft.spec.text)) delete draft.spec.text;
}

/** Whether the selected parts show different values. A theme slot equals the colour that it refers to. */
export function isMixedAtPath(
  model: ChartModel,
  path: ModelPath,
  editPaths: readonly ModelPath[],
  palette: Palette,
): boolean {
  const [first, ...others] = targetPaths(model, path, editPaths);
  if (others.length === 0) return false;
  const shown = (target: ModelPath) => {
    const value = getValueAtPath(model, target, palette);
    return isAccentRef(value) ? resolveColor(value, palette) : (value ?? null);
  };
  const value = shown(first);
  return others.some((other) => !samePlain(shown(other), value));
}

/** One write, which creates the records and lists on its way and prunes none. */
export function writePath(draft: ChartModel, path: ModelPath, value: unknown): void {
  const last = path.at(-1);
  if (last === undefined || path.includes("__proto__")) return;
  let container: object = draft;
  for (const [i, key] of path.entries()) {
    // A list has no named fields; one written there would be lost on saving.
    if (Array.isArray(container) && listIndex(key) === undefined) return;
    if (i === path.length - 1) break;
    const stored = valueAtPath(container, [key]);
    const created = typeof path[i + 1] === "number" ? [] : {};
    const child: object = typeof stored === "object" && stored !== null ? stored : created;
    Reflect.set(container, key, child);
    container = child;
  }
  if (value === undefined && !Array.isArray(container)) Reflect.deleteProperty(container, last);
  else Reflect.set(container, last, value);

  const isSeriesColor = path.length === 4 && pathStartsWith(path, ["spec", "series"]) && last === "color";
  if (isSeriesColor) clearItemFillsForSeries(draft.spec, String(path[2]));
}

/** Takes an entry out of the spec; the later ones of a list move up. */
export function deleteModelPath(draft: ChartModel, path: ModelPath): void {
  if (path[0] !== "spec" || path.length < 2) return;
  if (samePlain(path, ["spec", "legend", "label"])) {
    setSeriesLabelPlace(
      draft.spec,
      draft.table.series.map(({ id }) => id),
      "hidden",
    );
  }
  const container = valueAtPath(draft, path.slice(0, -1));
  const key = path[path.length - 1];
  const index = listIndex(key);
  if (isRecord(container)) delete container[key];
  else if (Array.isArray(container) && index !== undefined) container.splice(index, 1);
}

/** The same place under every selected part, when the path lies under one of them. */
export function fanOutPaths(path: ModelPath, editPaths: readonly ModelPath[]): ModelPath[] {
  if (editPaths.length < 2) return [path];
  const holdsPath = (place: ModelPath) => pathStartsWith(path, place);
  const places = editPaths.some(holdsPath) ? editPaths : relatedPlaces(path, editPaths);
  const own = places.find(holdsPath);
  if (!own) return [path];
  const rest = path.slice(own.length);
  return places.map((place) => [...place, ...rest]);
}

/** Gantt items keep fill and label among the points, and the points of a line share the settings of their series. */
function relatedPlaces(path: ModelPath, editPaths: readonly ModelPath[]): ModelPath[] {
  const areAllIn = (map: ModelPath) =>
    editPaths.every((each) => each.length === map.length + 1 && pathStartsWith(each, map));
  if (path[1] === "points" && areAllIn(["spec", "gantt", "items"])) {
    return editPaths.map((item) => ["spec", "points", item[3]]);
  }
  if (path[1] !== "series" || !areAllIn(["spec", "points"])) return [];
  const seriesIds = new Set(editPaths.map((point) => pointKeySeriesId(String(point[2]))));
  return [...seriesIds].map((id) => ["spec", "series", id]);
}

/** The selected parts that have this property too. Names and captions belong to one part each. */
export function targetPaths(
  model: ChartModel,
  path: ModelPath,
  editPaths: readonly ModelPath[],
): ModelPath[] {
  const isCaption = path.at(-1) === "text" && /^(title|subtitle|footnote)$/.test(String(path.at(-2)));
  if (isCaption || path[0] === "table") return [path];
  const paths = fanOutPaths(
    path,
    editPaths.map((place) => lookPath(model, place)),
  );
  if (paths.length < 2) return paths;
  const isShared = path[3] === "line" || (path[3] === "label" && path[4] !== "text");
  if (path[1] === "annotations" && !isShared) {
    // `from` is an anchor in one kind of annotation, a number in another.
    const kindAt = (target: ModelPath) => valueAtPath(model, [...target.slice(0, 3), "type"]);
    return paths.filter((target) => kindAt(target) === kindAt(path));
  }
  const own = contextForPath(model, path);
  const hasProperty = (target: ModelPath) => {
    if (target[1] === path[1] && (path[1] === "points" || path[1] === "axes")) return true;
    const { parentType, property } = contextForPath(model, target);
    if (parentType === own.parentType) return true;
    const type = propertySchema(parentType, property)?.type;
    return type !== undefined && type === propertySchema(own.parentType, property)?.type;
  };
  return paths.filter(hasProperty);
}

/** Items of an agenda and texts of a plan are parts of the table. Their looks are stored apart from it. */
function lookPath({ table, spec }: ChartModel, place: ModelPath): ModelPath {
  const [root, part, row, column] = place;
  const item = root === "table" ? table.series[Number(row)] : undefined;
  if (item && part === "series") return ["spec", "labels", "items", item.id];
  if (item && part === "values" && spec.type === "gantt")
    return ["spec", "gantt", "cellKinds", pointKey(item.id, Number(column))];
  return place;
}

/** A typed value ends following the data, and a line that follows it starts where the data are. */
function settleReferenceLine({ table, spec }: ChartModel, path: ModelPath): void {
  const line = pathStartsWith(path, ["spec", "annotations"])
    ? spec.annotations?.[Number(path[2])]
    : undefined;
  if (line?.type !== "refLine") return;
  if (path[3] === "y") delete line.source;
  if (path[3] === "source" && line.source) line.y = meanOrMedian(table, spec, line.source) ?? line.y;
}

function listIndex(key: PathKey): number | undefined {
  return /^\d+$/.test(String(key)) ? Number(key) : undefined;
}
