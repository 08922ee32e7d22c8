import { type Annotation, isAnchoredAnnotation, sameAnchor } from "../../kernel/model/chartModel";

/**
 * The annotations that an update sends. One that the chart has already stays where its user has dragged it, and so do
 * those of kinds that agents can't send, unless all are taken away.
 */
export function sentAnnotations(stored: Annotation[] = [], built: Annotation[] = [], inPercent = false) {
  const sent = inPercent ? built.map(withoutFormat) : built;
  if (sent.length === 0) return [];
  const left = [...stored];
  const placed = sent.map((annotation): Annotation => {
    const at = left.findIndex((each) => isSameAnnotation(each, annotation));
    if (at < 0) return annotation;
    const [old] = left.splice(at, 1);
    if (annotation.type === "axisBreak" && old.type === "axisBreak")
      return { ...old, from: annotation.from, to: annotation.to };
    if (annotation.type === "delta" && old.type === "delta" && annotation.mode !== old.mode)
      return { ...old, mode: annotation.mode, label: { ...annotation.label, style: old.label?.style } };
    const { text } = annotation.label ?? {};
    return text === undefined ? old : { ...old, label: { ...old.label, text } };
  });
  return [...placed, ...left.filter(isOfUserAlone)];
}

export function isSameAnnotation(a: Annotation, b: Annotation): boolean {
  if (a.type !== b.type || isOfUserAlone(a)) return false;
  if (a.type === "refLine" && b.type === "refLine") return a.y === b.y;
  if (!isAnchoredAnnotation(a) || !isAnchoredAnnotation(b)) return a.type === "axisBreak";
  const [compared, other] = [a, b].map((each) => "comparedSeriesId" in each && each.comparedSeriesId);
  return sameAnchor(a.from, b.from) && sameAnchor(a.to, b.to) && (compared || "") === (other || "");
}

function isOfUserAlone(annotation: Annotation): boolean {
  if (annotation.type === "refLine") return annotation.source !== undefined;
  if (annotation.type === "axisBreak") return annotation.axis === "x";
  return annotation.type === "connector" || annotation.type === "trendline";
}

/** An arrow that prints its change as the chart does. */
function withoutFormat(annotation: Annotation): Annotation {
  if (annotation.type !== "delta" || !annotation.label?.format) return annotation;
  return { ...annotation, label: { ...annotation.label, format: undefined } };
}
