import { samePlain } from "../../base/plainCopy";
import { frameRect, type Point, type Rect, unionRect } from "../../base/rect";
import type { PlotRect } from "../../chart/layout/renderModel";
import { editorAccentColors } from "../../chartToolbar/colors/colorOptions";
import type { D3ChartAdapter } from "../../chartView/chartView";
import { createChartView } from "../../chartView/createChartView";
import type { ChartLayout } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE, type Palette } from "../../kernel/model/palette";
import { element } from "../../ui/element";
import type { CoreOptions } from "./coreOptions";
import { contentRectFromLayoutRect, designSizeFor } from "./designSize";
import type { ClientPoint, HostView, Overhang, PlotResize, PlotSides, Stage } from "./editorCore";
import { type FrameChangeReason, frameMountHost, ResizeableBox } from "./frame/resizeableBox";
import { hostToMount, mountToHost, PLAIN_HOST_VIEW } from "./hostView";
import { type DetachedLegendPlacement, detachedLegendPlacements, isOverFloatingPart } from "./legendState";

/** The smallest frame, in mount pixels. */
export const MIN_FRAME = { width: 40, height: 30 };

export interface StageHooks {
  signal: AbortSignal;
  allowContentDrag(press: PointerEvent): boolean;
  onFrameChange(rect: Rect, reason: FrameChangeReason): void;
  onRotate(): void;
  onDragEnd(): void;
  onPlotFrameChange(): void;
}

/** The elements of the editor and where they lie. `FrameLayout` decides on `layoutRect` and `scale`. */
export class ChartStage implements Stage {
  readonly box: ResizeableBox;
  readonly root: HTMLElement;
  readonly chart: D3ChartAdapter;
  layoutRect: Rect;
  scale: number;
  hostView: HostView;
  plotFrameDismissed = false;
  /** Asked for by a drag, for the next render. */
  keptPlotSides: PlotSides | undefined;

  readonly #options: CoreOptions;
  readonly #hooks: StageHooks;
  readonly #host: HTMLElement;
  /** In the host's units. */
  readonly #openingRect: Rect;
  readonly #scaleWrapper = element("div", "pv-chart-scale");
  readonly #overhangs = new Set<Overhang>();
  readonly #plotResizes: PlotResize[] = [];
  #passingThrough: AbortController | undefined;

  constructor(options: CoreOptions, hooks: StageHooks) {
    const { mount, width = 0, height = 0, moveSnap } = options;
    const rect =
      options.rect ??
      frameRect({ width: Math.max(MIN_FRAME.width, width), height: Math.max(MIN_FRAME.height, height) });
    const design = designSizeFor(rect, options.designReferenceSize);
    this.#options = options;
    this.#hooks = hooks;
    this.#host = frameMountHost(mount);
    this.layoutRect = { ...rect };
    this.scale = design.scale;
    this.hostView = options.hostView ?? PLAIN_HOST_VIEW;
    this.#openingRect = mountToHost(rect, this.hostView);
    const legendRects = () => this.detachedLegends().map(({ placement }) => placement);
    this.box = ResizeableBox.mount({
      mount,
      rect,
      minWidth: MIN_FRAME.width,
      minHeight: MIN_FRAME.height,
      zIndex: options.zIndex,
      dragBounds: () => this.#frameBounds(),
      rotatable: options.rotatable,
      rotation: options.rotation,
      metaText: options.metaText,
      allowContentDrag: hooks.allowContentDrag,
      innerFrames: () => this.#plotFrameRects(),
      beforeUpdate: (moved, reason) => (reason === "move" ? moveSnap?.(moved, legendRects()) : undefined),
      onChange: hooks.onFrameChange,
      onRotate: hooks.onRotate,
      onDragEnd: hooks.onDragEnd,
    });
    this.root = this.box.frame;
    this.root.dataset.qdChartRoot = "true";
    this.root.tabIndex = -1;
    this.box.content.append(this.#scaleWrapper);
    this.chart = createChartView(this.#scaleWrapper, { ...design, ground: options.ground });
  }

  get palette(): Palette {
    const given = (this.#options.palette ?? editorAccentColors)();
    const colors = given.filter((color) => typeof color === "string" && color.trim() !== "");
    return colors.length > 0 ? colors : DEFAULT_PALETTE;
  }

  /** The drawing's rectangle in the mount. */
  get contentRect(): Rect {
    return contentRectFromLayoutRect(this.layoutRect, this.chart.getContentBounds(), this.scale);
  }

  setPlotFrameDismissed(isDismissed: boolean) {
    if (isDismissed === this.plotFrameDismissed) return;
    this.plotFrameDismissed = isDismissed;
    this.#hooks.onPlotFrameChange();
  }

  clientToChart({ clientX, clientY }: ClientPoint): Point | undefined {
    return this.chart.screenToLocal(clientX, clientY);
  }

  clientToView(point: ClientPoint): [number, number] | undefined {
    const at = this.clientToChart(point);
    const { x, y } = this.chart.getContentBounds();
    return at && [at.x - x, at.y - y];
  }

  chartToHost(point: Point): Point | undefined {
    const client = this.chart.rectFromHint({ ...point, width: 0, height: 0 });
    if (!client) return undefined;
    const origin = this.#clientOrigin();
    const inMount = { x: client.x - origin.x, y: client.y - origin.y, width: 0, height: 0 };
    const { x, y } = mountToHost(inMount, this.hostView);
    return { x, y };
  }

  hostToChart(point: Point): Point | undefined {
    const origin = this.#clientOrigin();
    const { x, y } = hostToMount({ ...point, width: 0, height: 0 }, this.hostView);
    return this.chart.screenToLocal(origin.x + x, origin.y + y);
  }

  plotRect(): PlotRect | undefined {
    return this.chart.getScales()?.plot;
  }

  isInPlot(point: ClientPoint): boolean {
    const at = this.clientToChart(point);
    const plot = this.plotRect();
    if (!at || !plot) return false;
    return at.x >= plot.left && at.x <= plot.right && at.y >= plot.top && at.y <= plot.bottom;
  }

  dragBounds(): Rect | undefined {
    return this.#options.dragBounds?.();
  }

  growthRoom(frame: Rect): Rect | undefined {
    return this.#options.growthRoom?.(frame);
  }

  slideRectInViewport(): Rect | undefined {
    const bounds = this.dragBounds();
    const origin = this.#clientOrigin();
    return bounds && { ...bounds, x: origin.x + bounds.x, y: origin.y + bounds.y };
  }

  keepPlotSides(sides: PlotSides) {
    this.keptPlotSides = sides;
  }

  rememberPlotResize(resize: PlotResize) {
    this.#plotResizes.push(resize);
  }

  /** The sides that stayed when the plot was last dragged from one of these sizes to the other. */
  plotSidesBetween(a: ChartLayout | undefined, b: ChartLayout | undefined): PlotSides | undefined {
    if (samePlain(a, b)) return undefined;
    return this.#plotResizes.findLast(
      ({ layouts }) => samePlain(layouts, [a, b]) || samePlain(layouts, [b, a]),
    )?.sides;
  }

  setOverhang(reason: Overhang, isOn: boolean) {
    const overhangs = this.#overhangs;
    if (isOn === overhangs.has(reason)) return;
    if (isOn) overhangs.add(reason);
    else overhangs.delete(reason);
    this.box.content.style.overflow = overhangs.size > 0 ? "visible" : "";
    this.#passPressesThrough(overhangs.has("detachedLegends") || overhangs.has("handles"));
    this.placeDrawing();
  }

  detachedLegends(): DetachedLegendPlacement[] {
    return this.#overhangs.has("detachedLegends") ? detachedLegendPlacements(this, this.#clientOrigin()) : [];
  }

  /** Shows the drawing where `layoutRect` and `scale` say, whatever the frame's rectangle is. */
  placeDrawing() {
    const frame = this.box.getRect();
    const { x, y } = this.contentRect;
    this.#scaleWrapper.style.transform = `translate(${x - frame.x}px, ${y - frame.y}px) scale(${this.scale})`;
    if (!this.#overhangs.has("detachedLegends")) return;
    const origin = this.#clientOrigin();
    const { hostView } = this;
    this.chart.setLegendOrigin({ x: origin.x + hostView.x, y: origin.y + hostView.y }, hostView.zoom);
  }

  /** Until the next `placeDrawing`. Scaled texts measure a little differently from those of a slide. */
  unscaleDrawing() {
    this.#scaleWrapper.style.transform = "";
  }

  dispose() {
    this.chart.dispose();
    this.box.dispose();
  }

  #clientOrigin(): Point {
    const host = this.#host;
    const { x, y } = host.getBoundingClientRect();
    return { x: x + host.clientLeft - host.scrollLeft, y: y + host.clientTop - host.scrollTop };
  }

  /** A frame that reaches beyond the host's bounds doesn't jump when it is grabbed, and can return to its place. */
  #frameBounds(): Rect | undefined {
    const bounds = this.dragBounds();
    const places = [this.box.getRect(), hostToMount(this.#openingRect, this.hostView)];
    return bounds && unionRect([bounds, ...places]);
  }

  /** In the pixels of the frame's content. */
  #plotFrameRects(): Rect[] {
    const plot = this.plotRect();
    if (!plot || this.chart.getRenderModel()?.spec.type === "agenda") return [];
    const bounds = {
      x: plot.left,
      y: plot.top,
      width: plot.right - plot.left,
      height: plot.bottom - plot.top,
    };
    const inMount = contentRectFromLayoutRect(this.layoutRect, bounds, this.scale);
    const frame = this.box.getRect();
    return [{ ...inMount, x: inMount.x - frame.x, y: inMount.y - frame.y }];
  }

  /** The strips along the frame's edges lie over legends and handles, and must not take their presses. */
  #passPressesThrough(isOn: boolean) {
    this.#passingThrough?.abort();
    this.box.setGripsEnabled(true);
    if (!isOn) return;
    this.#passingThrough = new AbortController();
    window.addEventListener(
      "pointermove",
      (event) => {
        // During a drag no press can come, and the search under the pointer takes a tenth of a frame.
        if (this.chart.view.showsDragPreview) return;
        this.box.setGripsEnabled(!isOverFloatingPart(event, this.detachedLegends(), this.chart.view.svg));
      },
      { capture: true, signal: AbortSignal.any([this.#passingThrough.signal, this.#hooks.signal]) },
    );
  }
}
