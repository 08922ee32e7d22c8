// A chart in a page. The editor and slides make one with `createChartView`, give it a document with `renderFromModel`,
// and ask it for positions and pictures. The other files of this folder are functions over its `ChartViewState`: they
// find and measure drawn parts, draw handles and rings over them (`overlay/`), compute what a drag would do (`drag/`)
// and export (`export/`).

import { frameRect, type Point, type Rect } from "../base/rect";
import { computeAxisBreakRangeForStyle, measureAxisBreakStub } from "../chart/annotations/axisBreaks";
import { drawCaptions } from "../chart/draw/captions";
import { measureContentBounds } from "../chart/draw/contentBounds";
import { ZrEventHub } from "../chart/draw/eventHub";
import { createChartLayers } from "../chart/draw/layers";
import { legendBlockSvg } from "../chart/draw/legend";
import { createSvgElement } from "../chart/draw/svgElements";
import { TRANSITION_MS, transitionsRun, withoutTransitions } from "../chart/draw/transitions";
import type { GraphicId } from "../chart/graphicId";
import { type CaptionFrame, defaultCaptionFrame } from "../chart/layout/captionLayout";
import { fitChartLayout } from "../chart/layout/fitLayout";
import { supportsFixedPlotSize } from "../chart/layout/fixedPlotSize";
import { computePlotInsets, donutPlotRect } from "../chart/layout/plotInsets";
import type {
  ChartLayoutResult,
  ChartScales,
  PlotRect,
  RenderModel,
  Viewport,
} from "../chart/layout/renderModel";
import { paintChart } from "../chart/paintChart";
import type { ChartModel, ChartSpec, Table } from "../kernel/model/chartModel";
import { DEFAULT_PALETTE, type Palette } from "../kernel/model/palette";
import { snapWrapWidth } from "../kernel/text/categoryLabels";
import { applyCategoryOrder, categoryOrderPermutation } from "../kernel/values/categoryOrder";
import { type AxisFinder, type AxisPair, axisBreakAt, pairToPixel, pixelToPair } from "./axisConversion";
import type { ChartViewCallbacks, ChartViewState } from "./chartViewState";
import { type LegendOrigin, placeDetachedLegends } from "./detachedLegends";
import {
  exportChartImage,
  type ImageExportOptions,
  type SvgExportOptions,
  serializeChartSvg,
} from "./export/chartImage";
import * as geometry from "./graphicGeometry";
import * as registry from "./graphicRegistry";
import { graphicIdFromTarget, routePointer } from "./pointerRouting";
import { ViewFrame } from "./viewFrame";

export interface ChartViewOptions {
  /** In px; the container's own size where absent. */
  width?: number;
  height?: number;
  /** Series colours. */
  palette?: Palette;
  /** The colour that the chart stands on; white when absent. */
  ground?: string;
}

/** Category labels keep the width at which they were wrapped while it changes little. */
interface WrapWidth {
  readonly categories: string;
  readonly px: number;
}

/** What a layout depends on besides the chart and its colours. */
export interface LayoutStart {
  readonly size: Viewport;
  readonly wrapWidth: WrapWidth | undefined;
}

/** After this the last animation has ended, and what it moved can be measured. */
const SETTLE_MS = TRANSITION_MS + 60;

/**
 * One chart, drawn as SVG at the end of a container. The frame follows what is drawn, not the size asked for:
 * labels may reach out of the chart's viewport. Three kinds of coordinates meet here: chart coordinates, in
 * which everything is laid out and drawn; view coordinates, which start at the frame's top left; and client
 * coordinates, the pixels of the page.
 */
export class D3ChartAdapter {
  /** The state that the functions of this folder work on. */
  readonly view: ChartViewState;
  /** Later paints take the colours that are here then. */
  palette: Palette;
  ground: string | undefined;

  readonly #frame: ViewFrame;
  readonly #pointerEvents: ZrEventHub;
  readonly #listening = new AbortController();
  /** The size that the host asked for, and the one that the plot's fixed size led to. */
  #viewport: Viewport;
  #drawnViewport: Viewport;
  #contentBounds: Rect;
  #chart: ChartModel | undefined;
  #wrapWidth: WrapWidth | undefined;
  /** The one that the last paint started from. */
  #formerWrapWidth: WrapWidth | undefined;
  /** The last layout that was tried since a paint: the next paint mostly has the same. */
  #trial: { inputs: unknown[]; layout: ChartLayoutResult } | undefined;
  #legendOrigin: LegendOrigin | undefined;
  #settleTimer: number | undefined;
  #awaitsCustomChart = false;
  #waiting: (() => void)[] = [];

  constructor(container: HTMLElement, { width, height, palette, ground }: ChartViewOptions = {}) {
    this.palette = palette?.length ? palette : DEFAULT_PALETTE;
    this.ground = ground;
    this.#viewport = wholePixels({
      width: width ?? container.clientWidth,
      height: height ?? container.clientHeight,
    });
    this.#drawnViewport = this.#viewport;
    this.#contentBounds = frameRect(this.#viewport);

    const svg = createSvgElement("svg");
    this.view = {
      svg,
      layers: createChartLayers(svg),
      graphicItems: new Map(),
      graphicElements: new Map(),
      restyledElements: new Map(),
      renderModel: null,
      scales: null,
      captionRest: null,
      callbacks: null,
      showsDragPreview: false,
    };
    this.#frame = new ViewFrame(svg, this.#contentBounds);
    container.append(this.#frame.element);

    this.#pointerEvents = new ZrEventHub(svg);
    routePointer(this.view, this.#listening.signal);
  }

  /**
   * Draws a chart: at once the first time and at a new size, else gliding to its places. Absent callbacks stay in
   * force.
   */
  renderFromModel(table: Table, spec: ChartSpec, callbacks?: ChartViewCallbacks, size?: Viewport) {
    if (this.#isDisposed) return;
    this.#chart = inDrawnOrder({ table, spec });
    this.view.callbacks = callbacks ?? this.view.callbacks;
    const isResized = size !== undefined && this.#takeViewport(size);
    // A custom chart is drawn anew by every paint: nothing of it glides.
    const isNew = !this.view.renderModel || spec.type === "custom";
    const paint = () => this.#paint({ previewsFrame: !isNew });
    if (isResized || isNew || !transitionsRun()) {
      withoutTransitions(paint);
    } else {
      paint();
      this.#settleLater();
    }
  }

  /** A side left out stays as it is. */
  resize({ width = this.#viewport.width, height = this.#viewport.height }: Partial<Viewport> = {}) {
    if (this.#isDisposed || !this.#takeViewport({ width, height })) return;
    withoutTransitions(() => this.#paint());
  }

  /** The layout that a paint of this chart, given in drawn order, would have at this size. Nothing is painted. */
  layOut({ table, spec }: ChartModel, size: Viewport): ChartLayoutResult {
    const viewport = wholePixels(size);
    const { palette, ground } = this;
    const wrapMaxWidthHint = this.#wrapWidthFor(table);
    const inputs = [table, spec, viewport.width, viewport.height, palette, ground, wrapMaxWidthHint];
    if (!this.#trial?.inputs.every((input, index) => input === inputs[index])) {
      const layout = fitChartLayout(table, spec, viewport, palette, { ground, wrapMaxWidthHint });
      this.#trial = { inputs, layout };
    }
    return this.#trial.layout;
  }

  /** With it another view, or this one later, lays the same chart out as it is now. */
  get layoutStart(): LayoutStart {
    return { size: this.#viewport, wrapWidth: this.#formerWrapWidth };
  }

  /** The next paint wraps category labels from this width on; as a new view would, when it is absent. */
  startWrapping(wrapWidth?: WrapWidth) {
    this.#wrapWidth = wrapWidth;
  }

  get isGliding(): boolean {
    return this.#settleTimer !== undefined;
  }

  /** Ends all gliding: the parts stand at their places, and the content bounds are final. */
  settle() {
    if (this.#settleTimer === undefined || this.#isDisposed) return;
    withoutTransitions(() => this.#paint());
    this.#frame.show(this.#contentBounds);
  }

  /** A custom chart is still on its way: the content bounds are not yet its own. */
  get awaitsDrawing(): boolean {
    return this.#awaitsCustomChart;
  }

  /** Resolves when the drawing is complete: at once but for custom charts. */
  whenSettled(): Promise<void> {
    return this.#awaitsCustomChart
      ? new Promise((resolve) => this.#waiting.push(resolve))
      : Promise.resolve();
  }

  /** A picture of the chart as a data URL. */
  async getDataURL(options?: ImageExportOptions): Promise<string> {
    this.settle();
    await this.whenSettled();
    // A file that can't be translucent shows the chart on its own ground.
    const backgroundColor = options?.type === "jpeg" ? this.ground : undefined;
    return exportChartImage(this.view.svg, { backgroundColor, ...options });
  }

  /** The chart as SVG markup that stands alone. A custom chart must have settled. */
  toSvgString(options?: SvgExportOptions): string {
    this.settle();
    return serializeChartSvg(this.view.svg, options);
  }

  dispose() {
    if (this.#isDisposed) return;
    this.#listening.abort();
    clearTimeout(this.#settleTimer);
    this.#pointerEvents.dispose();
    this.#frame.element.remove();
    this.view.svg.replaceChildren();
    registry.forgetGraphicItems(this.view);
    Object.assign(this.view, { renderModel: null, scales: null, callbacks: null });
    this.#finishWaiting();
  }

  getDom(): HTMLElement {
    return this.#frame.element;
  }

  /** Clicks anywhere on the chart, the pointer's moves and its leaving. */
  getZr(): ZrEventHub {
    return this.#pointerEvents;
  }

  getScales(): ChartScales | null {
    return this.view.scales;
  }

  getRenderModel(): RenderModel | null {
    return this.view.renderModel;
  }

  getPlotInsets() {
    const { renderModel } = this.view;
    return renderModel && computePlotInsets(this.#drawnViewport, renderModel);
  }

  /** The part of the chart's plane that the frame shows. */
  getContentBounds(): Rect {
    return { ...this.#contentBounds };
  }

  getLayoutBounds(): Rect {
    return frameRect(this.#drawnViewport);
  }

  /** In view coordinates, as `convertFromPixel`. Before the first paint both return their input. */
  convertToPixel(finder: AxisFinder, pair: AxisPair): [number, number] {
    const { scales } = this.view;
    return scales ? pairToPixel(scales, this.#contentBounds, finder, pair) : [...pair];
  }

  convertFromPixel(finder: AxisFinder, pixel: AxisPair): [number, number] {
    const { scales } = this.view;
    return scales ? pixelToPair(scales, this.#contentBounds, finder, pixel) : [...pixel];
  }

  /** The values that an axis break at this point, in view coordinates, would cut out. */
  resolveAxisBreakClick([x, y]: AxisPair) {
    const { renderModel, scales } = this.view;
    const at = { x: x + this.#contentBounds.x, y: y + this.#contentBounds.y };
    return renderModel && scales ? axisBreakAt(renderModel, scales, at) : undefined;
  }

  axisBreakStubPx(from: number, to: number): number | undefined {
    const { renderModel, scales } = this.view;
    return renderModel && scales ? measureAxisBreakStub(renderModel, scales, { from, to }) : undefined;
  }

  axisBreakRangeForStyle(breakIndex: number, style: "slash" | "wave") {
    const { renderModel, scales } = this.view;
    return renderModel && scales
      ? computeAxisBreakRangeForStyle(renderModel, scales, breakIndex, style)
      : undefined;
  }

  /** One legend group as an SVG of its own. */
  renderLegendBlock(groupId: string) {
    const { renderModel } = this.view;
    return renderModel ? legendBlockSvg(renderModel, groupId) : undefined;
  }

  /** The client point from which detached legends keep their distance, and the pixels of one unit of it. */
  setLegendOrigin(origin: Point, unitPx = 1) {
    this.#legendOrigin = { ...origin, unitPx };
    this.placeLegendGroups();
  }

  /** Call it after the chart has moved on the page. */
  placeLegendGroups() {
    if (this.#legendOrigin) placeDetachedLegends(this.view, this.#legendOrigin);
  }

  /** Reports all parts to the host again. */
  registerGraphicElements() {
    this.placeLegendGroups();
    registry.registerGraphicItems(this.view);
  }

  findGraphicElements = (id: GraphicId) => registry.findGraphicElements(this.view, id);
  allGraphicIds = () => registry.allGraphicIds(this.view);
  labelFillActive = (id: GraphicId) => registry.labelFillActive(this.view, id);
  graphicIdFromTarget = (target: EventTarget | null) => graphicIdFromTarget(this.view, target);
  applyGraphicUpdates = (updates: readonly registry.GraphicUpdate[]) =>
    registry.applyGraphicUpdates(this.view, updates);
  toggleElementClass = (id: GraphicId, className: string, isOn: boolean) =>
    registry.toggleElementClass(this.view, id, className, isOn);

  rectForGraphicId = (id: GraphicId) => geometry.rectForGraphicId(this.view, id);
  rectFromHint = (hint: geometry.AnchorHint) => geometry.rectFromHint(this.view, hint);
  localRectsForId = (id: GraphicId) => geometry.localRectsForId(this.view, id);
  outlinePathForId = (id: GraphicId) => geometry.outlinePathForId(this.view, id);
  inkOutlineForId = (id: GraphicId) => geometry.inkOutlineForId(this.view, id);
  marqueeHit = (id: GraphicId, marquee: geometry.Marquee) => geometry.marqueeHit(this.view, id, marquee);
  screenToLocal = (clientX: number, clientY: number) => geometry.screenToLocal(this.view, clientX, clientY);

  get #isDisposed() {
    return this.#listening.signal.aborted;
  }

  /** Whether the size is another one than before. */
  #takeViewport(size: Viewport): boolean {
    const next = wholePixels(size);
    if (next.width === this.#viewport.width && next.height === this.#viewport.height) return false;
    this.#viewport = next;
    this.#drawnViewport = next;
    this.#contentBounds = frameRect(next);
    // Otherwise the paint that follows does it.
    if (!this.#chart) this.#frame.show(this.#contentBounds);
    return true;
  }

  #wrapWidthFor(table: Table): number | undefined {
    return this.#wrapWidth?.categories === categoriesKey(table) ? this.#wrapWidth.px : undefined;
  }

  /** With `previewsFrame`, as during a drag, the SVG gets its new box only when the chart settles. */
  #paint({ previewsFrame = false } = {}) {
    if (!this.#chart) return;
    clearTimeout(this.#settleTimer);
    this.#settleTimer = undefined;
    const { view } = this;
    const { table, spec } = this.#chart;
    const { model, scales, viewport } = this.layOut(this.#chart, this.#viewport);
    this.#trial = undefined;
    this.#drawnViewport = viewport;
    const px = snapWrapWidth(scales.xCatBandwidth(), this.#wrapWidthFor(table));
    this.#formerWrapWidth = this.#wrapWidth;
    this.#wrapWidth = { categories: categoriesKey(table), px };
    Object.assign(view, { renderModel: model, scales });

    this.#awaitsCustomChart = spec.type === "custom";
    this.#completing(() => {
      const captionFrame = view.captionRest ?? undefined;
      paintChart(view.layers, model, scales, () => this.#showCustomChart(), captionFrame);
      this.#finishPaint(previewsFrame);
    });
  }

  #showCustomChart() {
    if (this.#isDisposed) return;
    this.#awaitsCustomChart = false;
    this.#completing(() => withoutTransitions(() => this.#finishPaint()));
  }

  /** Brings the frame, the captions and the parts in line with what is drawn. */
  #finishPaint(previewsFrame = false) {
    this.#updateContentBounds(previewsFrame || this.view.showsDragPreview);
    this.registerGraphicElements();
    this.view.callbacks?.onOverlayComplete?.();
  }

  /** Promises that wait for the drawing are resolved after it, even if it fails. */
  #completing(draw: () => void) {
    try {
      draw();
    } catch (error) {
      this.#awaitsCustomChart = false;
      throw error;
    } finally {
      if (!this.#awaitsCustomChart) this.#finishWaiting();
    }
  }

  #finishWaiting() {
    this.#awaitsCustomChart = false;
    const waiting = this.#waiting;
    this.#waiting = [];
    for (const resolve of waiting) resolve();
  }

  /** While parts glide they can't be measured: a still repaint follows when they have arrived. */
  #settleLater() {
    clearTimeout(this.#settleTimer);
    this.#settleTimer = window.setTimeout(() => {
      if (this.view.showsDragPreview) this.#settleLater();
      else this.settle();
    }, SETTLE_MS);
  }

  #updateContentBounds(previewsFrame: boolean) {
    const { svg, layers, renderModel: model, scales } = this.view;
    if (!model || !scales) return;
    const viewport = this.#drawnViewport;
    const placeCaptions = (frame: CaptionFrame) => {
      this.view.captionRest = frame;
      withoutTransitions(() => drawCaptions(layers.overlays, model, frame));
    };
    let bounds = frameRect(viewport);
    if (fillsItsFrame(model.spec)) {
      placeCaptions(defaultCaptionFrame(model.spec, viewport.width, viewport.height));
    } else {
      bounds = measureContentBounds(svg, viewport, plotToShow(viewport, model, scales), placeCaptions);
    }
    this.#contentBounds = bounds;
    if (!previewsFrame) this.#frame.show(bounds);
    else if (this.#frame.preview(bounds)) this.#settleLater();
  }
}

const wholePixels = ({ width, height }: Viewport): Viewport => ({
  width: Math.max(1, Math.round(width)),
  height: Math.max(1, Math.round(height)),
});

const categoriesKey = ({ categories }: Table) => categories.join("\0");

/** Sorts the categories as the chart's settings say. Everything else works on the sorted table. */
export function inDrawnOrder({ table, spec }: ChartModel): ChartModel {
  if (!spec.categoryOrder) return { table, spec };
  const { categoryOrder: _, ...unsorted } = spec;
  return applyCategoryOrder({ table, spec: unsorted }, categoryOrderPermutation(table, spec));
}

/** Tables and timelines take the size they are given. */
const fillsItsFrame = ({ type }: ChartSpec) => type === "gantt" || type === "agenda";

/** The plot counts as drawn where its size can be set. */
function plotToShow(viewport: Viewport, model: RenderModel, { plot }: ChartScales): PlotRect | null {
  if (!supportsFixedPlotSize(model.spec)) return null;
  return model.spec.type === "donut" ? donutPlotRect(viewport, model) : plot;
}
