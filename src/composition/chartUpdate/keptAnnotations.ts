// The annotations of a chart whose data or type changes. They stay as their user has placed them; only what was
// computed from the old figures is computed anew.

import { plainCopy } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import type { AnchorInput, AnnotationInput, ChartInput } from "../../chartInput/chartInputTypes";
import { isStyledType } from "../../chartInput/chartStyleRules";
import { tableWithIds } from "../../chartInput/customChart";
import {
  type Anchor,
  type Annotation,
  type CAGRAnno,
  type ChartModel,
  type DeltaAnno,
  isAnchoredAnnotation,
  type Table,
  takesAnnotations,
} from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { showsAnnotation } from "../../kernel/values/anchorValues";
import { isScatterLike } from "../../kernel/values/pointTable";
import { movedAnnotation, type TableMoves } from "../../kernel/values/tableMoves";
import { followNotation } from "../../sheetGrid/chartTable/notationChange";
import { firstKeys, movesBetween } from "../../sheetGrid/chartTable/tableKeys";
import { keysOf, matchNames, matchSeries } from "./matches";

type Growth = DeltaAnno | CAGRAnno;

/**
 * The stored chart's annotations in the form in which an agent would send them, if the input has one. They are needed
 * to build the chart with room for its target lines, and with labels for what its arrows compare.
 */
export function annotationsToInput(
  stored: ChartModel,
  input: Pick<ChartInput, "chart_type" | "table">,
): AnnotationInput[] {
  const { chart_type: type } = input;
  if (!takesAnnotations({ ...stored.spec, type })) return [];
  const table = tableWithIds(input);
  const { rows } = matchSeries(stored.table, table.series);
  const columns = matchNames(stored.table.categories, table.categories);
  const known = firstKeys(stored.table);
  const moves = movesBetween(
    [stored.table, known],
    [
      table,
      { categories: keysOf(columns, known.categories.length), series: keysOf(rows, known.series.length) },
    ],
  );
  const anchorInput = ({ categoryIndex: category_index, seriesId }: Anchor): AnchorInput => {
    const series_index = table.series.findIndex(({ id }) => id === seriesId);
    return series_index < 0 ? { category_index } : { category_index, series_index };
  };
  return annotationsFor(table, stored, moves).flatMap((annotation): AnnotationInput[] => {
    const label = annotation.label?.text;
    if (annotation.type === "refLine") {
      return annotation.source ? [] : [withoutUnset({ kind: "refLine", value: annotation.y, label })];
    }
    if (annotation.type === "axisBreak") {
      const { from, to } = annotation;
      return annotation.axis === "x" ? [] : [{ kind: "axisBreak", from, to }];
    }
    if (!isGrowth(annotation) && annotation.type !== "level") return [];
    const ends = isGrowth(annotation) ? growthEnds(annotation, stored) : [annotation.from, annotation.to];
    if (!ends || isScatterLike(type)) return [];
    const moved = movedAnnotation({ ...annotation, from: ends[0], to: ends[1] }, moves);
    if (!moved || !isAnchoredAnnotation(moved)) return [];
    if (!showsAnnotation(table, { ...stored.spec, type }, moved)) return [];
    const [from, to] = [moved.from, moved.to].map(anchorInput);
    if (annotation.type === "level") return [withoutUnset({ kind: "level", from, to, label })];
    return annotation.type === "delta"
      ? [{ kind: "delta", from, to, mode: annotation.mode ?? "pct" }]
      : [{ kind: "cagr", from, to }];
  });
}

/**
 * The stored annotations on the new data, and a note for each that has no place there. `before` and `after` are the
 * charts that were built for the old and the new data, both in terms of the new table.
 */
export function keptAnnotations(
  stored: ChartModel,
  moves: TableMoves,
  before: ChartModel,
  after: ChartModel,
): { annotations: Annotation[]; notes: string[] } {
  const all = annotationsFor(after.table, stored, moves);
  if (!takesAnnotations(after.spec)) {
    const annotations = all.flatMap((annotation) => movedAnnotation(annotation, moves) ?? []);
    const outcome = annotations.length === all.length ? "hidden until it has another type" : "dropped";
    const isNews = all.length > 0 && takesAnnotations(stored.spec);
    const notes = isNews ? [`annotations do not apply to a ${after.spec.type} chart; ${outcome}`] : [];
    return { annotations, notes };
  }
  const notes: string[] = [];
  const annotations = all.flatMap((annotation) => {
    const moved = movedAnnotation(annotation, moves);
    if (!moved) {
      const name = `${annotation.type} annotation (${placeName(annotation, stored.table)})`;
      notes.push(
        `Dropped ${name}: its series or category is not in the new data. Send annotations to place it anew.`,
      );
      return [];
    }
    if (!isGrowth(annotation) || !isGrowth(moved) || !growthEnds(annotation, stored)) return [moved];
    if (!showsAnnotation(after.table, after.spec, moved)) return [moved];
    const series = comparedSeries(annotation, stored.table)?.id;
    const meant = { ...moved, from: { ...moved.from, seriesId: series ?? moved.from.seriesId } };
    const [old, now] = [before, after].map((chart) => {
      const twin = twinOf(meant, chart);
      return twin && !moved.label?.format ? withoutFormat(twin) : twin;
    });
    // The build has given its reason for an arrow that can't be drawn any more.
    if (!old) return [moved];
    if (!now) return [];
    const becomesAbsolute = moved.type === "delta" && now.type === "delta" && now.mode === "abs";
    const own: Annotation = becomesAbsolute ? { mode: "pct", ...moved } : moved;
    return [withChange<Annotation>(own, old, now, { keepsOwn: true })];
  });
  return { annotations, notes };
}

/** An arrow that prints its change as the chart does. */
export function withoutFormat<T extends Annotation>(annotation: T): T {
  const { label } = annotation;
  return isGrowth(annotation) && label?.format
    ? { ...annotation, label: { ...label, format: undefined } }
    : annotation;
}

/** The stored annotations, in which target lines and axis breaks follow figures that come in another notation. */
function annotationsFor(table: Table, stored: ChartModel, moves: TableMoves): readonly Annotation[] {
  const spec = plainCopy(stored.spec);
  followNotation(spec, stored.table, table, moves);
  return spec.annotations ?? [];
}

function isGrowth(annotation: Annotation): annotation is Growth {
  return annotation.type === "delta" || annotation.type === "cagr";
}

/** The ends that the arrow compares; undefined if an input with the same anchors would mean others. */
function growthEnds(annotation: Growth, { spec, table }: ChartModel): Anchor[] | undefined {
  const ends = [annotation.from, annotation.to];
  const own = comparedSeries(annotation, table);
  if (own) return ends.map(({ categoryIndex }) => ({ categoryIndex, seriesId: own.id }));
  const isOnSegments = isStyledType(spec.type, "ownSeriesGrowth") && ends.some(({ seriesId }) => seriesId);
  return isOnSegments || ends.some(({ at }) => at && at !== "top") ? undefined : ends;
}

/** The series whose own values the arrow compares, although it stands on the columns. */
function comparedSeries({ comparedSeriesId }: Growth, table: Table): Table["series"][number] | undefined {
  return table.series.find(({ id }) => id === comparedSeriesId);
}

/** The arrow that was built for the same ends and the same series. */
function twinOf({ type, from, to }: Growth, { spec, table }: ChartModel): Growth | undefined {
  return spec.annotations?.filter(isGrowth).find((other) => {
    const series = comparedSeries(other, table)?.id ?? other.from.seriesId;
    return (
      other.type === type &&
      other.from.categoryIndex === from.categoryIndex &&
      other.to.categoryIndex === to.categoryIndex &&
      series === from.seriesId
    );
  });
}

function placeName(annotation: Annotation, { categories, series }: Table): string {
  if (annotation.type === "trendline")
    return series.find(({ id }) => id === annotation.seriesId)?.name ?? "series";
  if (annotation.type === "refLine" || annotation.type === "axisBreak") return "axis";
  const ends = [annotation.from, annotation.to];
  return ends.map(({ categoryIndex }) => categories[categoryIndex] ?? `point ${categoryIndex}`).join("→");
}
