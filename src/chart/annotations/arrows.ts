import type { CAGRAnno, ChartSpec, DeltaAnno } from "../../kernel/model/chartModel";
import { showsAnnotation } from "../../kernel/values/anchorValues";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type AnchorPoint, arrowAnchorPoint } from "./anchorPoints";
import { annotationText } from "./annotationParts";

/** The kinds of annotation that lead from one bar to another outside of the bars. */
type ArrowAnnotation = DeltaAnno | CAGRAnno;

/** An arrow whose two ends exist. */
export interface Arrow<Kind extends ArrowAnnotation = ArrowAnnotation> {
  /** Position in `spec.annotations`. */
  index: number;
  annotation: Kind;
  from: AnchorPoint;
  to: AnchorPoint;
  text: string;
}

/** Whether the chart shows deltas or growth rates, which stand beyond the bars. */
export const hasArrows = (model: RenderModel) =>
  (["delta", "cagr"] as const).some((type) => shownArrows(model, storedArrows(model.spec, type)).length > 0);

export type StoredArrow<Kind extends ArrowAnnotation = ArrowAnnotation> = Pick<
  Arrow<Kind>,
  "index" | "annotation"
>;

export function storedArrows<Type extends ArrowAnnotation["type"]>(
  spec: ChartSpec,
  type: Type,
): StoredArrow<Extract<ArrowAnnotation, { type: Type }>>[] {
  type Kind = Extract<ArrowAnnotation, { type: Type }>;
  return (spec.annotations ?? []).flatMap((annotation, index) =>
    annotation.type === type ? [{ index, annotation: annotation as Kind }] : [],
  );
}

/** Those that are true of the chart, and thus drawn. */
export const shownArrows = <Kind extends ArrowAnnotation>(
  { table, spec }: RenderModel,
  arrows: readonly StoredArrow<Kind>[],
) => arrows.filter(({ annotation }) => showsAnnotation(table, spec, annotation));

export function resolveArrows<Kind extends ArrowAnnotation>(
  model: RenderModel,
  scales: ChartScales,
  arrows: readonly StoredArrow<Kind>[],
): Arrow<Kind>[] {
  // Beside lying bars, each arrow takes the width of its label. What the user has written stays as it is.
  const textOf = (annotation: Kind) => {
    const text = annotationText(model, annotation);
    const isOwn = annotation.label?.text !== undefined || annotation.label?.template !== undefined;
    return isHorizontalChart(scales) && !isOwn ? text.replace(/^(\S+%) (?=\S)/, "$1\n") : text;
  };
  return arrows.flatMap(({ index, annotation }) => {
    const from = arrowAnchorPoint(model, scales, annotation.from);
    const to = arrowAnchorPoint(model, scales, annotation.to);
    return from && to ? [{ index, annotation, from, to, text: textOf(annotation) }] : [];
  });
}

/**
 * The lane of each arrow by its index: 0 is the nearest to the bars. In the order given, each takes the
 * first one in which its categories are free. Arrows may share the category where one ends and one starts.
 */
export function assignLanes(arrows: readonly StoredArrow[]): ReadonlyMap<number, number> {
  const lanes: [start: number, end: number][][] = [];
  return new Map(
    arrows.map(({ index, annotation }) => {
      const [start, end] = categorySpan(annotation);
      const isFree = (taken: readonly [number, number][]) =>
        !taken.some(([a, b]) => (a === b || start === end ? a <= end && start <= b : a < end && start < b));
      const free = lanes.findIndex(isFree);
      const lane = free < 0 ? lanes.push([]) - 1 : free;
      lanes[lane].push([start, end]);
      return [index, lane];
    }),
  );
}

export function categorySpan({ from, to }: ArrowAnnotation): [start: number, end: number] {
  return from.categoryIndex < to.categoryIndex
    ? [from.categoryIndex, to.categoryIndex]
    : [to.categoryIndex, from.categoryIndex];
}
