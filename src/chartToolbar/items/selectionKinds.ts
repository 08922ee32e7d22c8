// The kind of the selected part, which decides the bar's items.
import { ANNOTATION_LAYERS } from "../../chart/annotations/paintAnnotations";
import { type GraphicPart, parseGraphicId } from "../../chart/graphicId";
import { fillInk } from "../../chart/inks";
import { type ChartSpec, type GanttScaleKind, pointFillValue, pointKey } from "../../kernel/model/chartModel";
import { resolveColor, seriesColor } from "../../kernel/model/palette";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { isScatterLike } from "../../kernel/values/pointTable";
import { GANTT_SCALE_KINDS } from "../../models/gantt/ganttScales";
import { editorAccentColors } from "../colors/colorOptions";
import type { FocusState } from "../host";
import type { BarContext, BarSelection, BarTarget, SelectionKind } from "./itemTypes";

/** Stands for a selection that has no colour. */
export const NEUTRAL_COLOR = "#94a3b8";
const MILESTONE_COLOR = "#111827";

type ClassifiedPart = BarTarget & Pick<BarSelection, "kind"> & Partial<Pick<BarSelection, "entry">>;

const LABEL_KINDS = { totals: "totalLabel", segments: "segLabel", points: "pointLabel" } as const;

export function classifySelection(spec: ChartSpec, focused: readonly FocusState[]): BarSelection {
  const parts = focused.map((focus) => classifyGraphic(focus, spec));
  const [first] = parts;
  if (!first) return { kind: "frame", targets: [], whole: false, axis: "y", entry: false };
  return {
    axis: "y",
    entry: false,
    ...first,
    kind: parts.every(({ kind }) => kind === first.kind) ? first.kind : "mixed",
    targets: parts,
    whole: first.categoryIndex === undefined,
  };
}

/** One label of the category axis, not the whole axis. */
export function isTickSelected({ kind, categoryIndex }: BarSelection): boolean {
  return kind === "catAxis" && categoryIndex !== undefined;
}

/** The different values that the selected parts have for a field, such as their series, in the selection's order. */
export function selectedValues<Field extends keyof BarTarget>(
  { targets }: Pick<BarSelection, "targets">,
  field: Field,
): NonNullable<BarTarget[Field]>[] {
  return [...new Set(targets.flatMap((target) => target[field] ?? []))];
}

/** The parsed ids of the selected parts, in the order of the selection. */
export function selectedParts({ chart }: BarContext): GraphicPart[] {
  return chart.focused().flatMap(({ id }) => parseGraphicId(id) ?? []);
}

export function isMilestoneSelected({ chart }: BarContext): boolean {
  const part = parseGraphicId(chart.focused()[0]?.id ?? "");
  return part?.kind === "gantt" && part.part === "ms";
}

/** The scale that a row of a Gantt calendar, or its label, belongs to. */
export function ganttScaleOfPart(part: GraphicPart | undefined): GanttScaleKind | undefined {
  if (part?.kind !== "gantt") return undefined;
  const name = part.part === "scale" ? part.scale : part.part === "scaleLabel" && part.entityId;
  return GANTT_SCALE_KINDS.find((kind) => kind === name);
}

/** The colour of the first selected part, for the bar's chip and the pill's dot. */
export function selectionColor(context: BarContext): string {
  const { spec, table, seriesId, categoryIndex } = context;
  if (seriesId === undefined) return NEUTRAL_COLOR;
  const accents = editorAccentColors();
  const own =
    categoryIndex === undefined ? undefined : pointFillValue(spec, pointKey(seriesId, categoryIndex));
  const inherited = isMilestoneSelected(context)
    ? MILESTONE_COLOR
    : seriesColor(spec, table, seriesId, accents);
  return fillInk(context.chart.ground(), resolveColor(own, accents) ?? inherited ?? NEUTRAL_COLOR);
}

function classifyGraphic(focus: FocusState, spec: ChartSpec): ClassifiedPart {
  const part = parseGraphicId(focus.id);
  switch (part?.kind) {
    case "caption":
      return { kind: "caption", caption: part.caption };
    case "axisTitle":
      return { kind: "axisTitle", axis: part.axis };
    case "agenda":
      return { kind: spec.type === "agenda" && part.part !== "separators" ? "agendaItem" : "other" };
    case "axis": {
      const hasCategories = part.axis === "x" && !isScatterLike(spec.type);
      return { kind: hasCategories ? "catAxis" : "valAxis", axis: part.axis, categoryIndex: part.tick };
    }
    case "harveyBallLabel":
      return { kind: "catAxis", axis: part.side === "row" ? "y" : "x" };
    case "legendGroup":
      return { kind: "legend" };
    case "seriesLabel":
    case "legendEntry":
      return { kind: "legend", entry: true, seriesId: part.seriesId };
    case "sliceName":
      return spec.type === "donut" ? { kind: "sliceName", categoryIndex: part.position } : { kind: "other" };
    case "valueLabel":
      return {
        kind: LABEL_KINDS[part.family],
        seriesId: part.seriesId || undefined,
        categoryIndex: part.index,
      };
    case "axisBreak":
      return { kind: "axisBreak", annoIndex: annotationIndexOf(focus) };
    case "waterfallConnector":
      return { kind: "connector", categoryIndex: part.categoryIndex };
    case "annotation": {
      const annoIndex = annotationIndexOf(focus) ?? part.index;
      const type = spec.annotations?.[annoIndex]?.type;
      // The document may come from a later version, with kinds that this one can't draw.
      return { kind: type && Object.hasOwn(ANNOTATION_LAYERS, type) ? type : "other", annoIndex };
    }
    case "harveyBall":
      return { kind: "harvey" };
    case "gantt":
      if (part.part === "bar" || part.part === "ms") {
        return { kind: "gantt", seriesId: part.seriesId, categoryIndex: part.column };
      }
      return { kind: part.part === "scale" || part.part === "scaleLabel" ? "ganttScale" : "other" };
    case "seriesShape":
      return { kind: "line", seriesId: part.seriesId };
    case "mark":
      return { kind: markKind(part, spec), seriesId: part.seriesId, categoryIndex: part.index };
    case undefined:
      return { kind: "other" };
  }
}

function annotationIndexOf({ context }: FocusState): number | undefined {
  const [, list, index] = context.path;
  return list === "annotations" && typeof index === "number" ? index : undefined;
}

function markKind(
  { mark, seriesId }: Extract<GraphicPart, { kind: "mark" }>,
  spec: ChartSpec,
): SelectionKind {
  if (mark === "pie" || spec.type === "donut") return "slice";
  if (isScatterLike(spec.type)) return "point";
  return seriesShape(spec, seriesId) === "line" ? "line" : "segment";
}
