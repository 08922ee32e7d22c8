import type { ChartLayers } from "../chart/draw/layers";
import type { GraphicId } from "../chart/graphicId";
import type { CaptionFrame } from "../chart/layout/captionLayout";
import type { ChartScales, RenderModel } from "../chart/layout/renderModel";

/** What a chart view shows. The functions that look parts up, measure them or draw over them all take it. */
export interface ChartViewState {
  readonly svg: SVGSVGElement;
  readonly layers: ChartLayers;
  /** The parts that can be pointed at, in painting order; made anew by every paint. */
  readonly graphicItems: Map<GraphicId, GraphicItem>;
  /** The elements of each id as the last paint left them; kept only for hosts that ask for the parts. */
  readonly graphicElements: Map<GraphicId, SVGGraphicsElement[]>;
  /** The elements that carry an inline style of the host. */
  readonly restyledElements: Map<GraphicId, SVGGraphicsElement[]>;
  /** Null before the first paint; `scales` goes with it. */
  renderModel: RenderModel | null;
  scales: ChartScales | null;
  /** What the captions were laid out against. */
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

/** How a part is painted, as read from its element or as the host wants it. */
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

/** From the chart model's root: "table" or "spec" first. */
export type ModelPath = readonly (string | number)[];

/** A value in the chart model. */
export interface ModelNode {
  readonly path: ModelPath;
  readonly type: ModelNodeType;
  /** What is stored there, or what stands for it while nothing is. */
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

/** What a drawn part stands for. */
export interface GraphicContext extends ModelNode {
  /** What the part belongs to: its series, its kind of label … */
  readonly focusGroup?: ModelNode;
  /** What is set for this part alone. */
  readonly focusDetail?: ModelNode;
  readonly selectionCategory: "shape" | "label" | "axis" | "annotation";
  /** Parts with the same text are selected together. */
  readonly selectionGroup: string;
  /** Positions in the drawn table. */
  readonly seriesIndex?: number;
  readonly categoryIndex?: number;
  readonly instanceIndex?: number;
}
