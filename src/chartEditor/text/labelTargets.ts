// Which labels the label editor opens on, and what it shows there.

import { type GraphicId, type GraphicPart, graphicId, parseGraphicId } from "../../chart/graphicId";
import { labelFontSize } from "../../chart/labels/labelGeometry";
import type { ModelPath } from "../../chartView/chartViewState";
import { type ChartModel, type ChartSpec, isTotalMarker } from "../../kernel/model/chartModel";
import { seriesLabelKind } from "../../kernel/model/seriesSettings";
import { annotationLabelFields } from "../../kernel/values/annotationValues";
import { labelParts } from "../../kernel/values/labelTemplates";
import type { EditorCore, Stage } from "../core/editorCore";
import { labelItemKeyOfPath } from "../core/selectedParts";
import { boxOfPart, drawnLook, drawnPlace, drawnTexts, placeInBox } from "./drawnText";
import type { LabelEditTarget } from "./labelEditOptions";
import type { AnchorEdge, TextLook } from "./textPlace";
import { type ValueLabelContent, type ValueLabelPart, valueLabelContent } from "./valueLabelContent";

export function resolveLabelInlineEdit(
  { document, stage }: EditorCore,
  id: GraphicId,
): LabelEditTarget | undefined {
  const part = parseGraphicId(id);
  if (part?.kind === "annotation") return annotationTarget(stage, id, part.index, !part.isRefLine);
  const content = drawnValueLabel(stage, id);
  if (part?.kind !== "valueLabel" || !content) return undefined;
  const drawn = drawnLabel(stage, id) ?? undrawnGanttLabel(stage, part, content);
  return drawn && { ...content, ...drawn, takesNumber: labelCellRow(document.drawn, part) !== undefined };
}

export function drawnValueLabel({ chart }: Stage, id: GraphicId): ValueLabelContent | undefined {
  const part = parseGraphicId(id);
  const { renderModel, scales } = chart.view;
  return part?.kind === "valueLabel" && renderModel && scales
    ? valueLabelContent(renderModel, scales, part)
    : undefined;
}

/** None for the kinds whose label has no tokens. */
export function annotationLabelTextId({ annotations }: ChartSpec, index: number): GraphicId | undefined {
  const type = annotations?.[index]?.type;
  if (type === "refLine") return graphicId.refLine(index, "label");
  return type === "cagr" || type === "delta" || type === "level"
    ? graphicId.annotation(index, type, "text")
    : undefined;
}

/** The drawn label that the settings at this path belong to; of several, the selected one. */
export function labelInlineEditTarget(
  { document, selection, stage }: EditorCore,
  path: ModelPath,
): GraphicId | undefined {
  const { spec } = document.drawn;
  const isDrawn = (id: GraphicId | undefined) => id !== undefined && drawnTexts(stage, id).length > 0;
  if (path[1] === "annotations") return [annotationLabelTextId(spec, Number(path[2]))].find(isDrawn);
  const key = labelItemKeyOfPath(spec, path);
  return [selection.primary?.id, key && graphicId.labelItem(key)].find(
    (id) => parseGraphicId(id ?? "")?.kind === "valueLabel" && isDrawn(id),
  );
}

/** The label into which the value of a mark is typed. Points that show their names have none. */
export function shapeValueLabelGraphicId(
  { document, stage }: EditorCore,
  part: GraphicPart | undefined,
): GraphicId | undefined {
  if (part?.kind !== "mark") return undefined;
  const { table, spec } = document.drawn;
  const { mark, seriesId, index } = part;
  if (mark === "bubble" || (mark === "scatter" && spec.labels?.categories?.visible !== false))
    return undefined;
  if (seriesLabelKind(spec, seriesId) === "points") return graphicId.pointLabel(seriesId, index);
  const segment = graphicId.segmentLabel(seriesId, index);
  const isTotal = table.series[totalCellRow(document.drawn, index) ?? -1]?.id === seriesId;
  return isTotal && drawnTexts(stage, segment).length === 0 ? graphicId.totalLabel(index) : segment;
}

/** The row of the one cell whose number a label shows; nothing for sums, and for the "e" of a waterfall's total. */
export function labelCellRow(
  model: ChartModel,
  { family, seriesId, index }: ValueLabelPart,
): number | undefined {
  if (family === "totals") return totalCellRow(model, index);
  const row = model.table.series.findIndex(({ id }) => id === seriesId);
  return row < 0 || isTotalMarker(model.table.values[row]?.[index]) ? undefined : row;
}

function totalCellRow({ table, spec }: ChartModel, index: number): number | undefined {
  const isSum = spec.type === "stackedBar100" || (spec.waterfallTotals === "running" && index > 0);
  const filled = [...table.series.keys()].filter((row) => (table.values[row]?.[index] ?? "") !== "");
  const row = filled.length === 1 ? filled[0] : undefined;
  return isSum || row === undefined || isTotalMarker(table.values[row][index]) ? undefined : row;
}

const BAR_LABEL_GAP = 4;

type DrawnLabel = Pick<LabelEditTarget, "look" | "place" | "anchorEdge">;

function annotationTarget(
  stage: Stage,
  id: GraphicId,
  index: number,
  isBubble: boolean,
): LabelEditTarget | undefined {
  const model = stage.chart.getRenderModel();
  const annotation = model?.spec.annotations?.[index];
  const fields = model && annotation && annotationLabelFields(model.table, model.spec, annotation);
  const drawn = drawnLabel(stage, id);
  if (!annotation || !fields || !drawn) return undefined;
  return {
    ...drawn,
    isBubble,
    takesNumber: annotation.type === "refLine",
    anchorEdge: "middle",
    template: labelParts(annotation.label, fields),
    defaultTemplate: fields.defaults,
    fieldText: fields.fields,
  };
}

/** A label on a box keeps it while it is typed: its colour was chosen to be read there. */
function drawnLabel(stage: Stage, id: GraphicId): DrawnLabel | undefined {
  const texts = drawnTexts(stage, id);
  const look = drawnLook(texts);
  const place = look && drawnPlace(texts, look);
  if (!look || !place) return undefined;
  const box = labelBox(texts[0]);
  const background = box && box.getAttribute("display") !== "none" ? getComputedStyle(box).fill : undefined;
  return { look: { ...look, background }, place, anchorEdge: labelAnchorEdge(texts[0]) };
}

/** The rectangle or ellipse behind a label's text. */
export const labelBox = (text: SVGTextElement) =>
  text.parentElement?.querySelector(":scope > :is(.pv-label-bg, .pv-annotation-label-bg)") ?? undefined;

/** A label's group stands at its anchor point, and its text is centred under it, on it or over it. */
function labelAnchorEdge(text: SVGTextElement): AnchorEdge {
  if (!text.classList.contains("pv-label-text")) return "top";
  const midY = Math.round(Number(text.getAttribute("y")));
  if (midY === 0) return "middle";
  return midY > 0 ? "top" : "bottom";
}

/** The first characters of a new label are typed on its bar or milestone, or to the right of the bar. */
function undrawnGanttLabel(
  stage: Stage,
  { seriesId, index }: ValueLabelPart,
  { label: { style, position } }: ValueLabelContent,
): DrawnLabel | undefined {
  const [bar, milestone] = (["bar", "ms"] as const).map((part) =>
    boxOfPart(stage, graphicId.ganttCell(part, seriesId, index)),
  );
  const beside = bar && position === "right" ? { ...bar, x: bar.x + bar.width + BAR_LABEL_GAP } : undefined;
  const look: TextLook = {
    fontSize: labelFontSize(style),
    fontFamily: style?.fontFamily,
    fontWeight: style?.fontWeight,
    color: "#000",
    background: "#fff",
    align: beside ? "left" : "center",
  };
  const place = placeInBox(stage, beside ?? bar ?? milestone, look);
  return place && { look, place, anchorEdge: "middle" };
}
