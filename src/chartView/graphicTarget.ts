/*
 * Turns the id of a drawn part into a context that says where its settings live in the chart
 * model, what they hold and how the part is selected and focused. The id is parsed into a part,
 * the kind of that part picks a builder, and the builders start from a common node record and add
 * selection and index fields. Gantt and agenda parts are handed on to their own module. Everything
 * is read from one render model, whose series rows are looked up through a shared memoised map.
 */
import { type GraphicId, type GraphicPart, parseGraphicId } from "../chart/graphicId";
import { memoByRenderModel } from "../chart/layout/memoByModel";
import type { RenderModel } from "../chart/layout/renderModel";
import { harveyBallPaint } from "../chart/marks/harveyBallGeometry";
import { type Annotation, type AxisName, type LabelItemKey, pointKey } from "../kernel/model/chartModel";
import { labelItem, labelItemPath } from "../kernel/model/labelItems";
import { legendGroups } from "../kernel/model/legendGroups";
import type {
  AnnotationNodeType,
  ChartViewState,
  GraphicContext,
  ModelNode,
  ModelNodeType,
  ModelPath,
} from "./chartViewState";
import { agendaContext, ganttContext } from "./ganttAgendaTarget";

/** The place in the chart model that a drawn part stands for; nothing for parts that can't be edited. */
export function resolveGraphicTarget(
  { renderModel }: Pick<ChartViewState, "renderModel">,
  id: GraphicId,
): GraphicContext | undefined {
  // Before a chart has been laid out there is nothing to resolve against.
  if (!renderModel) return undefined;
  const part = parseGraphicId(id);
  return part && contextOf(part, renderModel);
}

/**
 * Puts `resolveGraphicTarget` off until it is needed; nothing for parts that can't be edited. Marks and value labels
 * can always be edited, so the hundreds of them in a paint aren't resolved just to find that out.
 */
export function graphicTargetResolver(model: RenderModel, id: GraphicId): (() => GraphicContext) | undefined {
  // The postponed builders read the model given here, even if the view has moved on to another by
  // the time they are called.
  const part = parseGraphicId(id);
  if (part?.kind === "mark") return () => markContext(part, model);
  if (part?.kind === "valueLabel") return () => valueLabelContext(part, model);
  // Other kinds may turn out to have no context, which only resolving can tell, so it is done at
  // once and the returned function hands out that same object.
  const context = resolveGraphicTarget({ renderModel: model }, id);
  return context && (() => context);
}

/**
 * A kind without a case here falls out of the switch and counts as not editable.
 */
function contextOf(part: GraphicPart, model: RenderModel): GraphicContext | undefined {
  const { spec } = model;
  switch (part.kind) {
    case "mark":
      return markContext(part, model);
    case "seriesShape":
      return seriesContext(model, part.seriesId);
    case "valueLabel":
      return valueLabelContext(part, model);
    case "sliceName":
      // Other chart types may use the same id for a drawn category name, but it has no label
      // settings to edit there.
      if (spec.type !== "donut") return undefined;
      return {
        ...node(["spec", "labels", "categories"], "Label", spec.labels?.categories, "LabelsSpec"),
        selectionCategory: "label",
        selectionGroup: "label:sliceNames",
        categoryIndex: part.position,
      };
    case "seriesLabel":
    case "legendEntry":
      // Both kinds edit the one legend label and share a selection group; only the series index
      // tells them apart.
      return {
        ...legendLabelContext(model, "label:seriesLabels"),
        seriesIndex: seriesIndex(model, part.seriesId),
      };
    case "legendGroup":
      return {
        ...legendLabelContext(model, "label:legend"),
        instanceIndex: positionOf(legendGroups(spec), part.groupId),
      };
    case "caption":
      return {
        ...node(["spec", part.caption], "ChartCaptionSpec", spec[part.caption], "ChartSpec"),
        selectionCategory: "label",
        selectionGroup: `label:${part.caption}`,
      };
    case "axisTitle": {
      // A missing title still gets a context, with an undefined value and the path at which it
      // would be stored.
      const title = spec.axes?.[part.axis]?.title;
      return {
        ...node(["spec", "axes", part.axis, "title"], "AxisTitleSpec", title, "AxisSpec"),
        selectionCategory: "label",
        selectionGroup: `label:axisTitle:${part.axis}`,
      };
    }
    case "axis":
      return { ...axisContext(model, part.axis), categoryIndex: part.tick };
    case "annotation":
      return annotationContext(spec.annotations ?? [], part.index);
    case "axisBreak": {
      const annotations = spec.annotations ?? [];
      // The id counts axis breaks only, so the count is mapped back to a place in the whole list.
      // With a refLine, a break, a trendline and a break, `breaks` is [1, 3]: break 1 is
      // annotation 3, and break 2 finds undefined, which gives no context.
      const breaks = annotations.flatMap(({ type }, index) => (type === "axisBreak" ? [index] : []));
      return annotationContext(annotations, breaks[part.breakIndex]);
    }
    case "waterfallConnector":
      // The path ends at the list, not at an entry, since the id names only a category and no
      // annotation.
      return {
        path: ["spec", "annotations"],
        type: "ConnectorAnno",
        value: undefined,
        parentType: "Annotation[]",
        depth: 2,
        selectionCategory: "annotation",
        selectionGroup: "annotation",
        categoryIndex: part.categoryIndex,
      };
    case "harveyBall":
      return harveyBallContext(model, part.row, part.column);
    case "harveyBallLabel":
      return axisContext(model, part.side === "row" ? "y" : "x");
    case "gantt":
      return ganttContext(part, model);
    case "agenda":
      return agendaContext(part, model);
  }
}

/**
 * Depth follows the path length unless a caller sets it: a series path has three steps but is
 * given depth 4.
 */
function node(
  path: ModelPath,
  type: ModelNodeType,
  value: unknown,
  parentType: string,
  depth = path.length,
): ModelNode {
  return { path, type, value, parentType, property: path.at(-1), depth };
}

/**
 * Turns the -1 of a failed search into undefined, so that it can't pass for an index.
 */
const positionOf = (entries: readonly { id: string }[], id: string) => {
  const index = entries.findIndex((entry) => entry.id === id);
  return index < 0 ? undefined : index;
};

/**
 * Unknown ids give undefined. The map is filled in reverse because a later entry overwrites an
 * earlier one: with the same id in rows 0 and 1, row 0 is set last and stays.
 */
const seriesIndex = (model: RenderModel, seriesId: string) => seriesRows(model).get(seriesId);

/** If two series share an id, the first one counts. */
const seriesRows = memoByRenderModel(
  ({ table }) => new Map(table.series.map(({ id }, row) => [id, row] as const).reverse()),
);

/**
 * The spread makes the value an empty object when the series has no settings yet.
 */
const seriesNode = ({ spec }: RenderModel, seriesId: string) =>
  node(
    ["spec", "series", seriesId],
    "SeriesSpec",
    { ...spec.series?.[seriesId] },
    "record<string,SeriesSpec>",
    4,
  );

function seriesContext(model: RenderModel, seriesId: string): GraphicContext {
  const series = seriesNode(model, seriesId);
  return {
    ...series,
    focusGroup: series,
    selectionCategory: "shape",
    selectionGroup: `shape:${seriesId}`,
    seriesIndex: seriesIndex(model, seriesId),
  };
}

/**
 * Starts from the context of the whole series and, except for slices, lays the single point over
 * it.
 */
function markContext(
  { mark, seriesId, index }: Extract<GraphicPart, { kind: "mark" }>,
  model: RenderModel,
): GraphicContext {
  const series = { ...seriesContext(model, seriesId), categoryIndex: index };
  // A slice is a whole series.
  if (mark === "pie") return series;
  const key = pointKey(seriesId, index);
  const own = model.spec.points?.[key];
  // The value shows the colour that the point takes: its own fill, or else that of its series.
  // When both are missing, the key is left out rather than set to undefined.
  const fill = own?.fill ?? model.spec.series?.[seriesId]?.color;
  const value = { ...own, ...(fill !== undefined && { fill }) };
  const point = node(["spec", "points", key], "PointSpec", value, "record<string,PointSpec>", 4);
  // The order matters: the point replaces the path, type, value and depth of the series, while the
  // series stays as focus group and keeps its selection group and index.
  return { ...series, ...point, focusDetail: point };
}

/**
 * Focus can rest on the label's whole family or on this one label, so both nodes are built.
 */
function valueLabelContext(
  { family, seriesId, index }: Extract<GraphicPart, { kind: "valueLabel" }>,
  model: RenderModel,
): GraphicContext {
  const { spec } = model;
  const isTotal = family === "totals";
  // Totals belong to no series, so their key has only the index, as in "totals::1"; a point's key
  // reads "points:a:b:2".
  const key: LabelItemKey = isTotal ? `totals::${index}` : `${family}:${pointKey(seriesId, index)}`;
  const group = node(["spec", "labels", family], "Label", spec.labels?.[family], "LabelsSpec", 4);
  const path = labelItemPath(key);
  // Settings of the single label override those of its family, key by key.
  const value = { ...spec.labels?.[family], ...labelItem(spec, key) };
  const detail = node(path, "Label", value, isTotal ? "record<string,Label>" : "PointSpec");
  return {
    ...detail,
    focusGroup: group,
    focusDetail: detail,
    selectionCategory: "label",
    selectionGroup: `label:${family}`,
    seriesIndex: seriesIndex(model, seriesId),
    categoryIndex: index,
    instanceIndex: index,
  };
}

const legendLabelContext = ({ spec }: RenderModel, selectionGroup: string): GraphicContext => ({
  ...node(["spec", "legend", "label"], "Label", spec.legend?.label, "LegendSpec"),
  selectionCategory: "label",
  selectionGroup,
});

function axisContext({ spec }: RenderModel, axis: AxisName): GraphicContext {
  const own = node(["spec", "axes", axis], "AxisSpec", spec.axes?.[axis], "AxesSpec");
  return { ...own, focusGroup: own, selectionCategory: "axis", selectionGroup: `axis:${axis}` };
}

/**
 * The record type demands an entry for each annotation type, so a new one doesn't compile until it
 * is added here.
 */
const ANNOTATION_TYPES: Record<Annotation["type"], AnnotationNodeType> = {
  delta: "DeltaAnno",
  cagr: "CAGRAnno",
  level: "LevelAnno",
  connector: "ConnectorAnno",
  trendline: "TrendlineAnno",
  refLine: "RefLineAnno",
  axisBreak: "AxisBreakAnno",
};

function annotationContext(
  annotations: readonly Annotation[],
  index: number | undefined,
): GraphicContext | undefined {
  const annotation = index === undefined ? undefined : annotations[index];
  // Covers both a missing index and one past the end of the list; testing the index again also
  // narrows it to a number for the path.
  if (index === undefined || !annotation) return undefined;
  return {
    ...node(["spec", "annotations", index], ANNOTATION_TYPES[annotation.type], annotation, "Annotation[]"),
    selectionCategory: "annotation",
    selectionGroup: "annotation",
  };
}

/**
 * The value is the paint worked out for the cell, so it is filled in even where no style is
 * stored. Row and column also serve as series and category index, unchecked against the table.
 */
function harveyBallContext({ spec }: RenderModel, row: number, column: number): GraphicContext {
  const key = `${row}:${column}`;
  const cell = node(
    ["spec", "harveyBall", "cellStyles", key],
    "HarveyBallCell",
    harveyBallPaint(spec.harveyBall, key),
    "record<string,HarveyBallCell>",
  );
  return {
    ...cell,
    focusGroup: cell,
    selectionCategory: "shape",
    selectionGroup: `shape:harveyBall:${key}`,
    seriesIndex: row,
    categoryIndex: column,
  };
}
