// The core of the chart editor, on which all features build. A feature is a set of functions over `EditorCore`, or over
// the members it needs: it changes the chart through `document`, drags through `gestures`, and redraws its overlays on
// the core's events. The core imports no feature.

import type { Point, Rect } from "../../base/rect";
import type { GraphicId } from "../../chart/graphicId";
import type { PlotRect } from "../../chart/layout/renderModel";
import type { FocusState } from "../../chartToolbar/host";
import type { D3ChartAdapter } from "../../chartView/chartView";
import type { GraphicContext, GraphicItem } from "../../chartView/chartViewState";
import type { ChartLayout, ChartModel } from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import type { Permutation } from "../../kernel/values/categoryOrder";
import type { ResizeableBox } from "./frame/resizeableBox";

export interface EditorCore {
  readonly document: ChartDocument;
  readonly history: History;
  readonly selection: Selection;
  readonly stage: Stage;
  readonly gestures: Gestures;
  /** Aborted when the editor is disposed: hang every listener and timer on it. */
  readonly signal: AbortSignal;
  /** Listeners are called in the order in which they subscribed, and end with the editor. */
  on(event: EditorEvent, listener: () => void): void;
  /** Draws the edits that wait for the next animation frame now. */
  flush(): void;
}

export type EditorEvent =
  /** After every paint, also the still one that follows an animation. Only redraw here: it can come twice. */
  | "painted"
  /** Once for the edits of one frame, when they are drawn and recorded. */
  | "rendered"
  | "selection"
  | "hover"
  /** The pointer has moved over the chart. */
  | "pointer"
  /** The frame has moved, turned or changed its size, or `plotFrameDismissed` has changed. */
  | "frame"
  /** A drag has begun or ended. */
  | "gesture"
  /** A drag has moved what it shows. */
  | "dragged"
  /** The typing of a text has begun or ended. */
  | "typing";

/** The chart that is being edited. Its two models are replaced by an edit, never changed in place. */
export interface ChartDocument {
  /** Sorted as it is drawn: graphic ids, selections, label keys and anchors count in this order. */
  readonly drawn: ChartModel;
  /** In the order in which the data were entered: for the datasheet, the history and the host. */
  readonly sheet: ChartModel;
  /** The sheet position of each drawn category (of a donut: series); none while both orders are the same. */
  readonly order: Permutation | undefined;
  readonly hasUserEdited: boolean;
  /**
   * Changes a copy of `drawn`, which is drawn and recorded with the next animation frame. Until then it keeps its
   * order, so that the indexes on screen hold for several edits in a row.
   */
  edit(change: (draft: ChartModel) => void, options?: EditOptions): void;
  /** Takes another model, in sheet order. */
  replace(sheet: ChartModel, options?: EditOptions): void;
  /** Edits until the step ends are one undo entry. Steps may nest; an undo commits those that are open. */
  beginStep(): Step;
  /**
   * Shows a change without making it, in place of an earlier preview. It ends with `endPreview` and with
   * any edit or undo; `onEnd` is called then.
   */
  preview(change: (draft: ChartModel) => void, onEnd?: () => void): void;
  endPreview(): void;
}

export interface EditOptions {
  /** Drawn before the call returns and without animation, as a dropped part must be. */
  atOnce?: boolean;
  /** False leaves `hasUserEdited` as it is. */
  isUserEdit?: boolean;
}

/** Whichever is called first counts. */
export interface Step {
  commit(): void;
  /** Puts back the chart from before the step, at once. */
  cancel(): void;
}

export interface History {
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  undo(): void;
  redo(): void;
}

export interface DrawnPart {
  readonly item: GraphicItem;
  readonly context: GraphicContext;
}

export interface SelectedPart extends FocusState {
  /** The target of edits: the context's `focusDetail` (one bar, one label), or its `focusGroup` (the whole series). */
  readonly level: "detail" | "group";
}

/** A text of the chart that is being typed in place. */
export interface Typing {
  readonly id: GraphicId;
  readonly kind: "label" | "caption";
  cancel(): void;
}

/** The chart's selectable parts, and which of them are hovered and selected. Rules for clicks are in `input/`. */
export interface Selection {
  /** The editable parts of the last paint, in painting order. */
  readonly parts: ReadonlyMap<GraphicId, DrawnPart>;
  /** Follows its parts through a paint, also when their ids change. A selected part may have no element. */
  readonly focused: readonly SelectedPart[];
  readonly primary: SelectedPart | undefined;
  /** None during a drag, and after an edit until the pointer moves. */
  readonly hoveredId: GraphicId | undefined;
  /** The client position at which the pointer was last seen over the chart. */
  readonly pointer: Point | undefined;
  /** `primary` is the first when absent. Ends the hover. */
  set(focused: readonly SelectedPart[], primary?: SelectedPart): void;
  /** Also cancels a running drag and the typing of a label. */
  clear(): void;
  /** The text that is being typed. Its part has no ring, and the keys for the selection are disabled. */
  readonly typing: Typing | undefined;
  setTyping(typing: Typing | undefined): void;
  cancelLabelTyping(): void;
  hover(id: GraphicId | undefined, pointer?: Point): void;
}

export interface ClientPoint {
  readonly clientX: number;
  readonly clientY: number;
}

/** How the host's own units lie in the mount, as a slide's points do on a zoomed canvas. */
export interface HostView extends Point {
  zoom: number;
}

/** Why the frame lets its content show outside it. */
export type Overhang = "detachedLegends" | "handles" | "candidateDots";

/**
 * The frame, the chart view in it, and the conversions between their coordinates: client (the page's pixels), mount
 * (pixels of the element that holds the frame), chart (the SVG's units), view (chart less the origin of the content
 * bounds) and host (see `HostView`; detached legends are stored in these).
 */
export interface Stage {
  readonly box: ResizeableBox;
  /** The frame's outer element, which has the keyboard focus. It doesn't turn with the chart. */
  readonly root: HTMLElement;
  readonly chart: D3ChartAdapter;
  /** The chart's viewport in the mount. The frame encloses the drawing, which may reach beyond it. */
  readonly layoutRect: Rect;
  /** Mount pixels for one chart unit, the same in both directions. */
  readonly scale: number;
  readonly hostView: HostView;
  readonly palette: Palette;
  /** The last click on the empty chart lay outside the plot. */
  readonly plotFrameDismissed: boolean;
  setPlotFrameDismissed(isDismissed: boolean): void;
  clientToChart(point: ClientPoint): Point | undefined;
  /** View coordinates for `convertFromPixel` and `resolveAxisBreakClick`. */
  clientToView(point: ClientPoint): [x: number, y: number] | undefined;
  /** The place to store for a legend that is detached at this point. */
  chartToHost(point: Point): Point | undefined;
  hostToChart(point: Point): Point | undefined;
  /** In chart coordinates; undefined before the first paint. */
  plotRect(): PlotRect | undefined;
  isInPlot(point: ClientPoint): boolean;
  /** The area in which the frame may be, in mount coordinates. */
  dragBounds(): Rect | undefined;
  /** The area that the chart may grow to fill, in mount coordinates. */
  growthRoom(frame: Rect): Rect | undefined;
  /** The drag bounds in client coordinates. */
  slideRectInViewport(): Rect | undefined;
  /** The next render leaves these sides of the plot where they are on screen. */
  keepPlotSides(sides: PlotSides): void;
  /** Undo and redo of this resize will keep the same sides, so that the chart returns to its place. */
  rememberPlotResize(resize: PlotResize): void;
  setOverhang(reason: Overhang, isOn: boolean): void;
}

export interface PlotSides {
  x: "left" | "right";
  y: "top" | "bottom";
}

export interface PlotResize {
  /** Before and after it. */
  layouts: readonly [ChartLayout | undefined, ChartLayout | undefined];
  sides: PlotSides;
}

export interface Drag {
  /** Called at most once a frame, with chart coordinates. */
  move(to: Point, event: PointerEvent): void;
  drop(): void;
  cancel(): void;
  /** The drag draws its own preview in place of the selection's ring, so no "dragged" event is sent. */
  readonly drawsRing?: boolean;
}

export interface TrackOptions {
  /** 3 when absent; with 0 the drag begins at the press. */
  thresholdPx?: number;
  ignoresEscape?: boolean;
}

/** One gesture at a time. Escape, a pointer cancel, a cleared selection and dispose cancel it. */
export interface Gestures {
  /** A part, a handle or the frame is being dragged. */
  readonly isDragging: boolean;
  /**
   * Follows a press of the main button. `begin` is called when the threshold is passed, with the point of the press
   * in chart coordinates, and may decline. The click that closes a drag is swallowed.
   */
  track(press: PointerEvent, begin: (from: Point) => Drag | undefined, options?: TrackOptions): void;
  cancel(): void;
}
