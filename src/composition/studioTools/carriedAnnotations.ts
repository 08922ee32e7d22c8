// The annotations of a chart that is rebuilt. Their anchors are indexes and ids, which new data or a new order
// would point at other bars: they follow the names of their series and categories instead.

import { samePlain } from "../../base/plainCopy";
import type { AnchorInput, AnnotationInput, ChartInput } from "../../chartInput/chartInputTypes";
import { isStyledType } from "../../chartInput/chartStyleRules";
import { tableWithIds } from "../../chartInput/customChart";
import {
  type Anchor,
  type Annotation,
  type CAGRAnno,
  type ChartModel,
  type DeltaAnno,
  type Table,
  takesAnnotations,
} from "../../kernel/model/chartModel";
import { isScatterLike } from "../../kernel/values/pointTable";

type Growth = DeltaAnno | CAGRAnno;

/** The figure that a built label gives after its series' name: "+12% CAGR", "−3.5 pts". */
const BUILT_FIGURE = /^ \S*\d\S*( CAGR| per period| pts)?$/;

/**
 * The old chart's annotations that the new one is built with: target lines widen its axis, and growth arrows give
 * its facts and, where they mean one series of a stack, the text of their labels.
 */
export function annotationsToRebuild(old: ChartModel, input: ChartInput): AnnotationInput[] {
  if (!takesAnnotations({ ...old.spec, type: input.chart_type })) return [];
  const table = tableWithIds(input);
  return (old.spec.annotations ?? []).flatMap((annotation): AnnotationInput[] => {
    if (annotation.type === "refLine")
      return annotation.source ? [] : [{ kind: "refLine", value: annotation.y }];
    const ends = isGrowth(annotation) ? growthEnds(annotation, old) : undefined;
    const [from, to] = ends?.map((end) => anchorInput(end, old.table, table)) ?? [];
    if (!from || !to || isScatterLike(input.chart_type)) return [];
    return [
      annotation.type === "delta"
        ? { kind: "delta", from, to, mode: annotation.mode ?? "pct" }
        : { kind: "cagr", from, to },
    ];
  });
}

/** The old annotations on the rebuilt chart's data, and a note for each that has no place there. */
export function carryAnnotations(
  old: ChartModel,
  rebuilt: ChartModel,
): { annotations: Annotation[]; notes: string[] } {
  const all = old.spec.annotations ?? [];
  const { type } = rebuilt.spec;
  if (!takesAnnotations(rebuilt.spec)) {
    const notes = all.length > 0 ? [`annotations do not apply to a ${type} chart; dropped`] : [];
    return { annotations: [], notes };
  }
  const notes: string[] = [];
  const annotations = all.flatMap((annotation) => {
    const moved = movedAnnotation(annotation, old.table, rebuilt.table);
    if (moved)
      return isGrowth(annotation) && isGrowth(moved) ? rebuiltGrowth(annotation, moved, old, rebuilt) : moved;
    const name = `${annotation.type} annotation (${placeName(annotation, old.table)})`;
    notes.push(
      `Dropped ${name}: its series or category is not in the new data. Send annotations to place it anew.`,
    );
    return [];
  });
  return { annotations, notes };
}

function isGrowth(annotation: Annotation): annotation is Growth {
  return annotation.type === "delta" || annotation.type === "cagr";
}

/** What the arrow compares; undefined where an input would mean something else by the same anchors. */
function growthEnds(annotation: Growth, old: ChartModel): Anchor[] | undefined {
  const ends = [annotation.from, annotation.to];
  const own = labelledSeries(annotation, old.table);
  if (own) return ends.map(({ categoryIndex }) => ({ categoryIndex, seriesId: own.id }));
  const isOnSegments =
    isStyledType(old.spec.type, "ownSeriesGrowth") && ends.some(({ seriesId }) => seriesId);
  return isOnSegments || ends.some(({ at }) => at && at !== "top") ? undefined : ends;
}

/** The series that a built label names. Such a label is a fixed text, which new figures would make untrue. */
function labelledSeries({ label }: Growth, table: Table): Table["series"][number] | undefined {
  const text = label?.text ?? "";
  return table.series.find(({ name }) => text.startsWith(name) && BUILT_FIGURE.test(text.slice(name.length)));
}

/** An arrow with a built label takes what was built for it now; the build has given its reason for having none. */
function rebuiltGrowth(
  annotation: Growth,
  moved: Growth,
  old: ChartModel,
  rebuilt: ChartModel,
): Annotation[] {
  if (!growthEnds(annotation, old) || isScatterLike(rebuilt.spec.type)) return [moved];
  const own = labelledSeries(annotation, old.table);
  const twin = rebuilt.spec.annotations?.filter(isGrowth).find((other) => {
    const series =
      labelledSeries(other, rebuilt.table) ??
      rebuilt.table.series.find(({ id }) => id === other.from.seriesId);
    return (
      other.type === moved.type &&
      other.from.categoryIndex === moved.from.categoryIndex &&
      other.to.categoryIndex === moved.to.categoryIndex &&
      (!own || series?.name === own.name)
    );
  });
  if (!twin) return [];
  const mode = twin.type === "delta" && { mode: twin.mode };
  const text = twin.label?.text;
  if (!own && !text) return [{ ...moved, ...mode }];
  return [{ ...moved, ...mode, from: twin.from, to: twin.to, label: { ...moved.label, text } }];
}

function movedAnnotation(annotation: Annotation, old: Table, table: Table): Annotation | undefined {
  if (annotation.type === "axisBreak") return annotation;
  if (annotation.type === "trendline") {
    const series = table.series[seriesIndexIn(table, old, annotation.seriesId)];
    return series && { ...annotation, seriesId: series.id };
  }
  // A lane between categories means nothing among other ones.
  const laneOf = <Lane>(lane: Lane) =>
    typeof lane === "number" && !samePlain(old.categories, table.categories) ? undefined : lane;
  if (annotation.type === "refLine") return { ...annotation, labelLane: laneOf(annotation.labelLane) };
  const [from, to] = [annotation.from, annotation.to].map((anchor) => movedAnchor(anchor, old, table));
  const lane = annotation.type === "level" && { lane: laneOf(annotation.lane) };
  return from && to && { ...annotation, from, to, ...lane };
}

function movedAnchor(anchor: Anchor, old: Table, table: Table): Anchor | undefined {
  const place = anchorInput(anchor, old, table);
  if (!place) return undefined;
  const seriesId = place.series_index === undefined ? undefined : table.series[place.series_index].id;
  return { ...anchor, categoryIndex: place.category_index, seriesId };
}

function anchorInput({ categoryIndex, seriesId }: Anchor, old: Table, table: Table): AnchorInput | undefined {
  const category = indexByName(pointNames(table), pointNames(old), categoryIndex);
  const series = seriesId === undefined ? undefined : seriesIndexIn(table, old, seriesId);
  return category < 0 || series === -1 ? undefined : { category_index: category, series_index: series };
}

function seriesIndexIn(table: Table, old: Table, seriesId: string): number {
  const namesOf = ({ series }: Table) => series.map(({ name }) => name);
  const oldIndex = old.series.findIndex(({ id }) => id === seriesId);
  return indexByName(namesOf(table), namesOf(old), oldIndex);
}

/** Among equal names, an item keeps its place. */
function indexByName(names: readonly string[], oldNames: readonly string[], oldIndex: number): number {
  const name = oldNames[oldIndex];
  if (name === undefined) return -1;
  return names[oldIndex] === name ? oldIndex : names.indexOf(name);
}

/** The points of scatter and bubble charts have no categories, and are known by their place alone. */
function pointNames({ categories, values }: Table): string[] {
  return categories.length > 0 ? categories : (values[0] ?? []).map(() => "");
}

function placeName(annotation: Annotation, { categories, series }: Table): string {
  if (annotation.type === "trendline")
    return series.find(({ id }) => id === annotation.seriesId)?.name ?? "series";
  if (annotation.type === "refLine" || annotation.type === "axisBreak") return "axis";
  const ends = [annotation.from, annotation.to];
  return ends.map(({ categoryIndex }) => categories[categoryIndex] ?? `point ${categoryIndex}`).join("→");
}
