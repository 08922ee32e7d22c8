import { type Annotation, isAnchoredAnnotation, sameAnchor } from "../../kernel/model/chartModel";

/**
 * The annotations that an update sends. One that the chart has already stays where its user has dragged it, and so do
 * those of kinds that agents can't send, unless all are taken away.
 */
export function sentAnnotations(stored: readonly Annotation[], sent: readonly Annotation[]): Annotation[] {
  if (sent.length === 0) return [];
  const left = [...stored];
  const placed = sent.map((annotation): Annotation => {
    const at = left.findIndex((each) => isSameAnnotation(each, annotation));
    if (at < 0) return annotation;
    const [old] = left.splice(at, 1);
    if (annotation.type === "delta" && old.type === "delta" && annotation.mode !== old.mode) {
      return { ...old, mode: annotation.mode, label: { ...annotation.label, style: old.label?.style } };
    }
    if (annotation.type === "axisBreak" && old.type === "axisBreak") {
      return { ...old, from: annotation.from, to: annotation.to };
    }
    const text = annotation.label?.text ?? old.label?.text;
    return { ...old, ...(text !== undefined && { label: { ...old.label, text } }) };
  });
  return [...placed, ...left.filter(isOfUserAlone)];
}

function isSameAnnotation(a: Annotation, b: Annotation): boolean {
  if (a.type !== b.type || isOfUserAlone(a)) return false;
  if (a.type === "refLine" && b.type === "refLine") return a.y === b.y;
  if (isAnchoredAnnotation(a) && isAnchoredAnnotation(b)) {
    return (
      sameAnchor(a.from, b.from) && sameAnchor(a.to, b.to) && comparedSeriesId(a) === comparedSeriesId(b)
    );
  }
  return a.type === "axisBreak";
}

function comparedSeriesId(annotation: Annotation): string | undefined {
  return "comparedSeriesId" in annotation ? annotation.comparedSeriesId : undefined;
}

function isOfUserAlone(annotation: Annotation): boolean {
  if (annotation.type === "refLine") return annotation.source !== undefined;
  if (annotation.type === "axisBreak") return annotation.axis === "x";
  return annotation.type === "connector" || annotation.type === "trendline";
}
