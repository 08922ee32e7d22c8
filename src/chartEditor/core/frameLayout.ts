// Keeps the frame, the layout rectangle and the drawing in step. After an edit the frame follows the drawing; after
// a move or a resize the layout follows the frame. A chart is fitted into a frame exactly as a slide does it, so that
// it looks the same before, during and after editing.

import { samePlain } from "../../base/plainCopy";
import { type Rect, type Size, sameRect } from "../../base/rect";
import { keepTurnedPlace } from "../../base/resizeRect";
import { withoutTransitions } from "../../chart/draw/transitions";
import { holdsPlot, solvePlotHold } from "../../chart/layout/plotHold";
import type { PlotRect } from "../../chart/layout/renderModel";
import type { ChartViewCallbacks } from "../../chartView/chartViewState";
import { drawFitted, settleChart } from "../../chartView/fitChart";
import type { ChartModel } from "../../kernel/model/chartModel";
import {
  centredIn,
  DEFAULT_DESIGN_WIDTH,
  designSizeFor,
  isUsableSize,
  layoutSizeForFrame,
} from "./designSize";
import type { HostView, PlotSides } from "./editorCore";
import { clampRectInto } from "./frame/frameGeometry";
import type { FrameChangeReason } from "./frame/resizeableBox";
import { FramePlaces, type Margin, type Place } from "./framePlaces";
import { BallFrame, harveyBallFootprint, harveyDesignSize } from "./harveyFrame";
import { hostToMount, mountToHost } from "./hostView";
import { type ChartStage, MIN_FRAME } from "./stage";

/** In chart units. */
const MIN_PLOT = 24;
/**
 * In chart units. Drawings whose sizes differ by less get the same frame, as bounds are whole numbers and texts vary.
 */
const SAME_SIZE = 1.05;
const SAME_PLACE_PX = 0.01;
/** A fitted drawing is scaled a little in any case. */
const MAGNIFIED = 1.05;

const NO_MARGIN: Margin = { left: 0, top: 0, right: 0, bottom: 0 };

export class FrameLayout {
  readonly #stage: ChartStage;
  readonly #callbacks: ChartViewCallbacks;
  /** The scale at the host's reference size; undefined if the chart scales with its frame. */
  #unit: number | undefined;
  #shown: ChartModel | undefined;
  #frame: Rect;
  readonly #places = new FramePlaces();
  readonly #balls = new BallFrame();
  /**
   * The distance between the frame and the drawing that was fitted into it. It stays constant, or the frame would grow
   * with each edit.
   */
  #margin = NO_MARGIN;
  #isSettingFrame = false;
  #isResizing = false;
  /** While set, the drawing is centred in the frame, which stays. */
  #fitting: AbortController | undefined;
  #holdsPlot = false;
  readonly #onPainted: () => void;

  constructor(
    stage: ChartStage,
    reference: Size | undefined,
    onGraphicElement: ChartViewCallbacks["onGraphicElement"],
    onPainted: () => void,
  ) {
    this.#stage = stage;
    this.#unit = isUsableSize(reference) ? stage.scale : undefined;
    this.#frame = stage.box.getRect();
    this.#onPainted = onPainted;
    this.#callbacks = { onGraphicElement, onOverlayComplete: () => this.#followPaint() };
  }

  /** Draws an edited model, given in drawn order and without a sort. */
  render(model: ChartModel, { isDragging = false } = {}) {
    const stage = this.#stage;
    const before = this.#shown;
    const { keptPlotSides, layoutRect } = stage;
    stage.keptPlotSides = undefined;
    stage.chart.palette = stage.palette;
    this.#shown = model;
    this.#stopFitting();
    this.#balls.beginEdit();
    this.#holdsPlot = false;
    if (before && !stage.box.isDragging()) {
      const sides = keptPlotSides ?? stage.plotSidesBetween(before.spec.layout, model.spec.layout);
      const keepsPlot = !sides && holdsPlot(before.spec, model.spec);
      // Under the pointer the chart stays as it is.
      const former = keepsPlot && isDragging ? undefined : this.#places.takeHome();
      const home = keepsPlot ? former : undefined;
      // A plot that the user makes larger may cover its neighbours.
      if (sides) this.#places.takeStart();
      else this.#places.start(home ?? { ...this.#place, plot: stage.plotRect() });
      if (home) this.#returnTo(home);
      if (sides) this.#keepPlotSides(model, sides);
      else if (keepsPlot) this.#holdPlot(model, home?.plot ?? stage.plotRect());
      else this.#followBalls(model, before);
    }
    // Parts that glided from their old places would first jump with the origin.
    if (stage.layoutRect === layoutRect) this.#paint();
    else withoutTransitions(() => this.#paint());
    // A place that the chart had before was large enough, and growing would move the drawing in it.
    if (before && !this.#balls.keepsFrame && !stage.box.isDragging()) this.#growToMinimum();
    this.#updateMinSize();
  }

  /**
   * Call it after edits, but not during a drag. A chart that has outgrown its room is moved back into it; if it is too
   * large, its plot is made smaller. Turned charts stay as they are.
   */
  stayInRoom() {
    const stage = this.#stage;
    const start = this.#places.takeStart();
    // Parts that still glide may make the drawing larger: the next call, once they have arrived, needs the start, too.
    if (start && stage.chart.isGliding) this.#places.start(start);
    const before = (this.#places.home ?? start)?.frame;
    const isTurned = stage.box.getRotation() !== 0;
    const room = start && before && !isTurned && stage.growthRoom(before);
    if (!room || this.#fitting || stage.chart.awaitsDrawing) return;
    const grown = this.#frame;
    const frame = clampRectInto(grown, room);
    if (sameRect(frame, grown, SAME_PLACE_PX)) return;
    this.#places.home ??= start;
    const isTooLarge =
      grown.width - frame.width > SAME_PLACE_PX || grown.height - frame.height > SAME_PLACE_PX;
    this.#shiftLayout(frame.x - grown.x, frame.y - grown.y);
    this.#setFrame(frame, this.#holdsPlot ? "resize" : "content-bounds");
    if (isTooLarge) this.#fitDrawing();
  }

  /**
   * Lays the chart out until its drawing fills the frame. For a custom chart this continues when its drawing has
   * arrived.
   */
  fit() {
    this.#forgetPlaces();
    this.#fitDrawing();
  }

  #fitDrawing() {
    const stage = this.#stage;
    const frame = stage.box.getRect();
    const unit = this.#unit ?? frame.width / DEFAULT_DESIGN_WIDTH;
    const [width, height] = [Math.round(frame.width / unit), Math.round(frame.height / unit)];
    this.#stopFitting();
    this.#holdsPlot = false;
    const fitting = new AbortController();
    this.#fitting = fitting;
    stage.chart.palette = stage.palette;
    stage.unscaleDrawing();
    try {
      // These trials call no listeners, so their parts aren't listed either.
      const model = this.#shown;
      if (model) withoutTransitions(() => drawFitted(stage.chart, model, width, height, {}));
    } finally {
      stage.chart.view.callbacks = this.#callbacks;
    }
    stage.chart.registerGraphicElements();
    this.#followPaint();
    this.#updateMinSize();
    const finish = () => this.#fitting === fitting && this.#stopFitting();
    if (stage.chart.awaitsDrawing)
      void settleChart(stage.chart, width, height, fitting.signal).finally(finish);
    else finish();
  }

  /** The first drawing of a chart that was saved with this frame. */
  openAt(frame: Rect, model: ChartModel) {
    this.#shown = model;
    if (!sameRect(frame, this.#frame, 0)) this.#setFrame(frame, "programmatic");
    this.fit();
  }

  /** Takes the drawn model with its balls pinned. `wrapsGrid` makes the layout as large as the grid, about its centre. */
  adoptBalls(model: ChartModel, { wrapsGrid }: { wrapsGrid: boolean }) {
    this.#shown = model;
    const grid = harveyBallFootprint(model);
    const design = this.#designSize;
    // Balls that are too large for the layout stick out evenly: it can grow around them without moving them.
    const size = grid && (wrapsGrid ? grid : harveyDesignSize(design, grid, undefined));
    if (size && (wrapsGrid || !samePlain(size, design)) && this.#unit !== undefined) {
      const { layoutRect: before } = this.#stage;
      this.#balls.keepsFrame = !wrapsGrid;
      this.#setDesignSize(size);
      const { width, height } = this.#stage.layoutRect;
      this.#shiftLayout((before.width - width) / 2, (before.height - height) / 2);
      this.#paint();
    }
    this.#updateMinSize();
  }

  /** Makes the present viewport the layout, before a fixed plot size is given up. */
  adoptViewport() {
    if (this.#unit !== undefined) this.#setDesignSize(this.#stage.chart.getLayoutBounds());
  }

  /** Call it for every change of the frame. Returns true when the user has resized it: the chart must be redrawn. */
  followFrame(frame: Rect, reason: FrameChangeReason): boolean {
    const stage = this.#stage;
    const before = this.#frame;
    this.#frame = frame;
    if (this.#isSettingFrame) {
      stage.placeDrawing();
      return false;
    }
    this.#balls.beginEdit();
    this.#forgetPlaces();
    this.#shiftLayout(frame.x - before.x, frame.y - before.y);
    if (reason === "resize") {
      this.#isResizing = true;
      const size = layoutSizeForFrame(
        frame,
        this.#designSize,
        stage.chart.getContentBounds(),
        this.#minLayout,
      );
      stage.layoutRect = { ...stage.layoutRect, ...size };
      if (this.#unit === undefined) stage.scale = designSizeFor(size).scale;
    }
    stage.placeDrawing();
    return reason === "resize";
  }

  endFrameDrag() {
    const wasResized = this.#isResizing;
    this.#isResizing = false;
    if (wasResized && this.#unit !== undefined) this.fit();
    else this.#wrapContent();
  }

  /** The host moves or resizes the frame. With a reference size, the frame's size becomes the new one. */
  setRect(rect: Rect) {
    const { width, height } = this.#frame;
    if (this.#unit === undefined && rect.width === width && rect.height === height) {
      this.#stage.box.setRect(rect);
      return;
    }
    if (this.#unit !== undefined) this.#unit = 1;
    this.#setFrame(rect, "programmatic");
    this.fit();
  }

  /** `size` is that of the frame in chart units. */
  setReferenceSize(size: Size) {
    const { scale } = designSizeFor(this.#frame, size);
    const isSame =
      this.#unit !== undefined && Math.abs(this.#frame.width / this.#unit - this.#frame.width / scale) <= 0.5;
    if (isSame) return;
    this.#unit = scale;
    this.fit();
  }

  /** Everything stays where it is in the host's units; the chart isn't painted. */
  setHostView(view: HostView) {
    const stage = this.#stage;
    const before = stage.hostView;
    const moved = (rect: Rect) => hostToMount(mountToHost(rect, before), view);
    const factor = view.zoom / before.zoom;
    this.#places.follow(moved, factor);
    this.#balls.forgetPlaces();
    stage.hostView = view;
    stage.layoutRect = moved(stage.layoutRect);
    stage.scale *= factor;
    if (this.#unit !== undefined) this.#unit *= factor;
    this.#setFrame(moved(this.#frame), "programmatic");
    this.#updateMinSize();
  }

  dispose() {
    this.#stopFitting();
  }

  get #place(): Place {
    const { layoutRect, scale } = this.#stage;
    return { layoutRect, scale, frame: this.#frame, margin: this.#margin, home: this.#places.home };
  }

  get #designSize(): Size {
    const { layoutRect, scale } = this.#stage;
    return { width: layoutRect.width / scale, height: layoutRect.height / scale };
  }

  /** The smallest layout rectangle, with room for everything around the plot and for a grid of balls. */
  get #minLayout(): Size {
    const { chart, scale } = this.#stage;
    const insets = chart.getPlotInsets();
    const grid = this.#shown && harveyBallFootprint(this.#shown);
    const width = Math.max(insets ? insets.left + insets.right + MIN_PLOT : 0, grid?.width ?? 0);
    const height = Math.max(insets ? insets.top + insets.bottom + MIN_PLOT : 0, grid?.height ?? 0);
    return {
      width: Math.max(MIN_FRAME.width, width * scale),
      height: Math.max(MIN_FRAME.height, height * scale),
    };
  }

  #paint() {
    if (!this.#shown) return;
    const { table, spec } = this.#shown;
    this.#stage.chart.renderFromModel(table, spec, this.#callbacks, this.#designSize);
  }

  #followPaint() {
    const stage = this.#stage;
    const bounds = stage.chart.getContentBounds();
    if (this.#fitting) {
      const { layout, scale } = centredIn(this.#frame, stage.chart.getLayoutBounds(), bounds);
      Object.assign(stage, { layoutRect: layout, scale });
      this.#measureMargin();
    } else if (!stage.chart.awaitsDrawing) {
      const keeps = (axis: "x" | "y") => this.#isResizing || this.#balls.keptEdges[axis];
      const { x, y } = this.#framedContent;
      this.#shiftLayout(keeps("x") ? this.#frame.x - x : 0, keeps("y") ? this.#frame.y - y : 0);
    }
    if (!stage.chart.awaitsDrawing && !stage.box.isDragging()) this.#wrapContent();
    stage.placeDrawing();
    this.#onPainted();
  }

  /** Lays the frame around what is drawn, which stays where it is on screen. */
  #wrapContent() {
    const stage = this.#stage;
    const content = this.#framedContent;
    if (this.#fitting || this.#balls.keepsFrame || sameRect(content, this.#frame, SAME_SIZE * stage.scale))
      return;
    const frame = keepTurnedPlace(this.#frame, content, stage.box.getRotation());
    this.#shiftLayout(frame.x - content.x, frame.y - content.y);
    this.#setFrame(frame, this.#holdsPlot ? "resize" : "content-bounds");
  }

  /** The drawing with the margin around it. */
  get #framedContent(): Rect {
    const { contentRect, scale } = this.#stage;
    const { left, top, right, bottom } = this.#margin;
    return {
      x: contentRect.x - left * scale,
      y: contentRect.y - top * scale,
      width: contentRect.width + (left + right) * scale,
      height: contentRect.height + (top + bottom) * scale,
    };
  }

  #measureMargin() {
    const { contentRect: drawn, scale } = this.#stage;
    const { x, y, width, height } = this.#frame;
    this.#margin = {
      left: (drawn.x - x) / scale,
      top: (drawn.y - y) / scale,
      right: (x + width - drawn.x - drawn.width) / scale,
      bottom: (y + height - drawn.y - drawn.height) / scale,
    };
  }

  #holdPlot(model: ChartModel, held: PlotRect | undefined) {
    const { chart, scale } = this.#stage;
    const hold =
      held && solvePlotHold(held, this.#designSize, (size) => chart.layOut(model, size).scales.plot);
    if (!hold) return;
    this.#holdsPlot = true;
    this.#setDesignSize(hold.design);
    this.#shiftLayout(hold.shift.x * scale, hold.shift.y * scale);
  }

  #keepPlotSides(model: ChartModel, { x, y }: PlotSides) {
    const { chart, scale } = this.#stage;
    const held = this.#stage.plotRect();
    const { plot } = chart.layOut(model, this.#designSize).scales;
    if (held) this.#shiftLayout((held[x] - plot[x]) * scale, (held[y] - plot[y]) * scale);
  }

  #followBalls(model: ChartModel, shown: ChartModel) {
    const unit = this.#unit;
    if (unit === undefined) return;
    // A lone ball is magnified to fill its frame. A grid isn't: it spreads over that frame, as it will on the slide.
    const isMagnified = this.#stage.scale > MAGNIFIED * unit;
    const { width, height } = this.#frame;
    const spread = isMagnified ? { width: width / unit, height: height / unit } : undefined;
    const change = this.#balls.follow(model, shown, { place: this.#place, design: this.#designSize, spread });
    if (change?.returnsTo) this.#returnTo(change.returnsTo);
    if (!change?.design) return;
    if (change.isSpread) {
      Object.assign(this.#stage, { layoutRect: this.#frame, scale: unit });
      this.#margin = NO_MARGIN;
    }
    this.#setDesignSize(change.design);
  }

  #returnTo({ layoutRect, scale, frame, margin, home }: Place) {
    this.#margin = margin;
    this.#places.home = home;
    this.#balls.keepsFrame = this.#shown?.spec.type === "harveyBall";
    Object.assign(this.#stage, { layoutRect, scale });
    this.#setFrame(frame, "content-bounds");
  }

  #forgetPlaces() {
    this.#places.forget();
    this.#balls.forgetPlaces();
    this.#balls.keepsFrame = false;
  }

  #growToMinimum() {
    const stage = this.#stage;
    const { layoutRect } = stage;
    const min = this.#minLayout;
    if (layoutRect.width >= min.width - stage.scale && layoutRect.height >= min.height - stage.scale) return;
    const size = {
      width: Math.max(layoutRect.width, min.width),
      height: Math.max(layoutRect.height, min.height),
    };
    stage.layoutRect = { ...layoutRect, ...size };
    this.#paint();
  }

  /** A frame that is smaller already doesn't jump when it is grabbed. */
  #updateMinSize() {
    if (this.#isResizing) return;
    const { layoutRect, box } = this.#stage;
    const min = this.#minLayout;
    const side = (name: keyof Size) =>
      Math.min(
        this.#frame[name],
        Math.max(MIN_FRAME[name], (min[name] * this.#frame[name]) / layoutRect[name]),
      );
    box.setMinSize(side("width"), side("height"));
  }

  #setDesignSize({ width, height }: Size) {
    const stage = this.#stage;
    stage.layoutRect = { ...stage.layoutRect, width: width * stage.scale, height: height * stage.scale };
  }

  #shiftLayout(dx: number, dy: number) {
    const stage = this.#stage;
    const { x, y } = stage.layoutRect;
    if (dx !== 0 || dy !== 0) stage.layoutRect = { ...stage.layoutRect, x: x + dx, y: y + dy };
  }

  /** Changes the frame without the layout following it. */
  #setFrame(rect: Rect, reason: FrameChangeReason) {
    this.#isSettingFrame = true;
    try {
      this.#stage.box.setRect(rect, reason);
    } finally {
      this.#isSettingFrame = false;
    }
  }

  #stopFitting() {
    this.#fitting?.abort();
    this.#fitting = undefined;
  }
}
