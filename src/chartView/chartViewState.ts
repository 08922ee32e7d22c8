import type { ChartLayers } from "../chart/draw/layers";
import type { GraphicId } from "../chart/graphicId";
import type { CaptionFrame } from "../chart/layout/captionLayout";
import type { ChartScales, RenderModel } from "../chart/layout/renderModel";

/** The state of a chart view. All functions that find, measure or draw over its parts take it. */
export interface ChartViewState {
  readonly svg: SVGSVGElement;
  readonly layers: ChartLayers;
  /** The parts that can be pointed at, in painting order; made anew by every paint. */
  readonly graphicItems: Map<GraphicId, GraphicItem>;
  /** The elements of each id after the last paint; kept only if the host listens for parts. */
  readonly graphicElements: Map<GraphicId, SVGGraphicsElement[]>;
  /** The elements that carry an inline style of the host. */
  readonly restyledElements: Map<GraphicId, SVGGraphicsElement[]>;
  /** Null before the first paint, as is `scales`. */
  renderModel: RenderModel | null;
  scales: ChartScales | null;
  /** The frame that the captions were aligned with. */
  captionRest: CaptionFrame | null;
  callbacks: ChartViewCallbacks | null;
  /** Set while a drag shows its preview in the drawing: the view then doesn't repaint by itself. */
  showsDragPreview: boolean;
}

export interface ChartViewCallbacks {
  /** Called for every editable part after each paint: handlers put on earlier items are gone. */
  onGraphicElement?: (graphic: { item: GraphicItem; context: GraphicContext }) => void;
  /** The drawing, its frame and its parts are up to date. */
  onOverlayComplete?: () => void;
}

export type GraphicHandler = (pointer: { event: MouseEvent; target: GraphicItem }) => void;

/** An editable part of the drawing. The host adds the handlers that it needs. */
export interface GraphicItem {
  readonly id: GraphicId;
  readonly type: "text" | "circle" | "line" | "rect" | "polyline";
  readonly style: GraphicStyle;
  onmouseover?: GraphicHandler;
  onmouseout?: GraphicHandler;
  onclick?: GraphicHandler;
  oncontextmenu?: GraphicHandler;
}

/** The look of a part, as read from its element or as set by the host. */
export interface GraphicStyle {
  fill?: string;
  stroke?: string;
  lineWidth?: number;
  opacity?: number;
  text?: string;
  fontSize?: number | string;
  fontFamily?: string;
  fontWeight?: string;
  /** Texts take these as their outline; other parts where they have no plain ones. */
  textBorderColor?: string;
  textBorderWidth?: number;
  borderColor?: string;
  borderWidth?: number;
  textBackgroundColor?: string;
  backgroundColor?: string;
}

/** Path from the root of the chart model; it begins with "table" or "spec". */
export type ModelPath = readonly (string | number)[];

/** A value in the chart model. */
export interface ModelNode {
  readonly path: ModelPath;
  readonly type: ModelNodeType;
  /** The stored value, or the default while nothing is stored. */
  readonly value: unknown;
  /** The type of the record or list that holds it; Gantt and agenda parts have none. */
  readonly parentType?: string;
  /** The last step of the path. */
  readonly property?: string | number;
  readonly depth: number;
}

export type ModelNodeType =
  | "SeriesSpec"
  | "PointSpec"
  | "Label"
  | "ChartCaptionSpec"
  | "AxisSpec"
  | "AxisTitleSpec"
  | "HarveyBallCell"
  | AnnotationNodeType
  | GanttNodeType
  | AgendaNodeType;

export type AnnotationNodeType =
  | "DeltaAnno"
  | "CAGRAnno"
  | "LevelAnno"
  | "ConnectorAnno"
  | "TrendlineAnno"
  | "RefLineAnno"
  | "AxisBreakAnno";

export type GanttNodeType =
  | "GanttRow"
  | "GanttCorner"
  | "GanttColumnHeader"
  | "GanttTextCell"
  | "GanttSpan"
  | "GanttBar"
  | "GanttMilestone"
  | "GanttScale"
  | "GanttSeparators"
  | "GanttShade"
  | "GanttBracket"
  | "GanttFooterMilestone";

export type AgendaNodeType = "AgendaItem" | "AgendaCell" | "AgendaSpec" | "AgendaSeparators";

/** The place in the chart model that a drawn part shows. */
export interface GraphicContext extends ModelNode {
  /** The series, kind of label or other group that the part belongs to. */
  readonly focusGroup?: ModelNode;
  /** The settings of this part alone. */
  readonly focusDetail?: ModelNode;
  readonly selectionCategory: "shape" | "label" | "axis" | "annotation";
  /** Parts with the same text are selected together. */
  readonly selectionGroup: string;
  /** Positions in the drawn table. */
  readonly seriesIndex?: number;
  readonly categoryIndex?: number;
  readonly instanceIndex?: number;
}
