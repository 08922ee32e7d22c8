import type { AnchorInput, AnnotationInput } from "./chartInputTypes";

/** The annotations after a change of the table: `move` returns the new place of each anchor. */
export function moveAnchors(
  annotations: readonly AnnotationInput[],
  move: (anchor: AnchorInput) => AnchorInput,
): AnnotationInput[] {
  return annotations.map((annotation) => {
    const isAnchored =
      annotation.kind === "delta" || annotation.kind === "cagr" || annotation.kind === "level";
    return isAnchored ? { ...annotation, from: move(annotation.from), to: move(annotation.to) } : annotation;
  });
}

/** Maps each old index to its place in the new order. */
export function newPositions(order: readonly number[]): (old: number) => number {
  return (old) => {
    const position = order.indexOf(old);
    return position < 0 ? old : position;
  };
}
