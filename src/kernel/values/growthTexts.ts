import type {
  Annotation,
  ChartModel,
  ChartSpec,
  Label,
  LabelPart,
  NumberFormat,
  Table,
  TableSeries,
} from "../model/chartModel";
import { annotationText } from "./annotationValues";

/**
 * Older charts hold a series' growth over a stack as a fixed text: "Online +12% CAGR". While that is what the figures
 * say, a field takes its place, so that it follows them. Any other text is the user's own.
 */
export function withComputedGrowth(model: ChartModel): ChartModel {
  const { table, spec } = model;
  const annotations = spec.annotations?.map((annotation) => {
    const text = "label" in annotation ? annotation.label?.text : undefined;
    const computed = table.series.flatMap(({ id, name }) => computedGrowth(annotation, id, name) ?? []);
    return computed.find((candidate) => annotationText(model, candidate) === text) ?? annotation;
  });
  const hasChanged = annotations?.some((annotation, i) => annotation !== spec.annotations?.[i]);
  return hasChanged ? { table, spec: { ...spec, annotations } } : model;
}

/** Changes the spec in place: an arrow that begins with the name of its series follows that to its new name. */
export function renameGrowth(
  { annotations = [] }: ChartSpec,
  { id, name }: Pick<TableSeries, "id" | "name">,
  newName: string,
): void {
  for (const each of annotations) {
    if (each.type !== "cagr" && each.type !== "delta") continue;
    const [first] = each.label?.template ?? [];
    const isOwn = (each.comparedSeriesId ?? each.from.seriesId) === id;
    if (isOwn && first?.kind === "text" && first.text === `${name} `) first.text = `${newName} `;
  }
}

/** The annotations of a chart that becomes lines: an arrow that tells how one series grows stands on its line. */
export function growthOnLines(annotations: readonly Annotation[]): Annotation[] {
  return annotations.map((each) => {
    if ((each.type !== "cagr" && each.type !== "delta") || !each.comparedSeriesId) return each;
    const { comparedSeriesId: seriesId, from, to, ...arrow } = each;
    return { ...arrow, from: { ...from, seriesId }, to: { ...to, seriesId } };
  });
}

/**
 * The annotations of lines or columns that become a stack: an arrow that names its series goes on telling how that grows,
 * where others tell it of the totals.
 */
export function growthInStack(annotations: readonly Annotation[], { series }: Table): Annotation[] {
  return annotations.map((each) => {
    if (each.type !== "cagr" && each.type !== "delta") return each;
    const { from, to, label } = each;
    const own = series.find(({ id }) => id === from.seriesId && id === to.seriesId);
    const [first] = label?.template ?? [];
    if (!own || first?.kind !== "text" || first.text !== `${own.name} `) return each;
    const [start, end] = [from, to].map(({ seriesId: _, ...place }) => place);
    return { ...each, from: start, to: end, comparedSeriesId: own.id };
  });
}

/** The annotation as it would be if its text were the computed growth of this series. */
function computedGrowth(annotation: Annotation, seriesId: string, name: string): Annotation | undefined {
  if (annotation.type !== "cagr" && annotation.type !== "delta") return undefined;
  const { text, ...label } = annotation.label ?? {};
  if (annotation.comparedSeriesId || annotation.from.seriesId || !text?.startsWith(`${name} `))
    return undefined;
  const [, decimals = "", suffix = ""] =
    /^[-+][\d,]+(?:\.(\d+))?%?( CAGR| per period| pts)?$/.exec(text.slice(name.length + 1)) ?? [];
  const template = (kind: "cagr" | "percent" | "value", end = ""): LabelPart[] => [
    { kind: "text", text: `${name} ` },
    { kind },
    ...(end ? [{ kind: "text", text: end } as const] : []),
  ];
  const withLabel = (own: Label) => ({
    ...annotation,
    comparedSeriesId: seriesId,
    label: { ...label, ...own },
  });
  if (annotation.type === "cagr") return withLabel({ template: template("cagr", suffix) });
  if (annotation.mode !== "abs") return withLabel({ template: template("percent") });
  const format: NumberFormat = { sign: "always", decimals: decimals.length, ...(suffix && { suffix }) };
  return withLabel({ template: template("value"), format });
}
