// The chart editor mounted over one chart of a slide. Loaded after the Studio's first paint.

import { samePlain } from "../../base/plainCopy";
import type { Rect } from "../../base/rect";
import { Chart } from "../../chartEditor/chart";
import type { HostView } from "../../chartEditor/core/editorCore";
import type { ChartMountOptions } from "../../chartEditor/mountOptions";
import { setEditorThemeColors } from "../../chartToolbar/colors/colorOptions";
import type { EditOp } from "../../deck/deckOps";
import { type ChartElement, SLIDE_HEIGHT, SLIDE_WIDTH, type Slide } from "../../deck/model/schemas";
import type { ChartModel } from "../../kernel/model/chartModel";
import { themeColorsFromTheme } from "../../kernel/model/themeAccents";
import { chartColorsOn } from "../../slides/render/chartColors";
import { element } from "../../ui/element";
import { frameOfRect, rectOfFrame } from "../canvas/boxGeometry";
import type { SlideCanvas } from "../canvas/slideCanvas";
import { EditedElement } from "../editedElement";
import type { StudioController } from "../studioController";
import { chartOps, type EditedChart, modelForEditing } from "./chartOps";
import { growthRoom } from "./growthRoom";

const FEATURE_FLAGS = { detachedLegend: true, templates: true, chartDirections: true, dualSeriesType: true };
/** Space kept free under the Studio's tool palette, for the chart's format bar. */
const BAR_ROOM_PX = 60;
const LEGEND_PIXEL_RATIO = 4;

export { injectEditorStyles } from "../../chartEditor/editorStyles";

export type EditorCallbacks = Pick<
  ChartMountOptions,
  "onSave" | "onDiscard" | "onAskAi" | "getToolbarAnchor" | "onToolbarAnchorChange"
> & { onLeave(): void };

export class SlideChartEditor {
  readonly chart: Chart;

  readonly #controller: StudioController;
  readonly #canvas: SlideCanvas;
  readonly #edited: EditedElement<ChartElement>;
  readonly #layer = element("div", "pvs-chartedit-host");
  readonly #mounted = new AbortController();

  constructor(
    controller: StudioController,
    canvas: SlideCanvas,
    { slide, chart }: { slide: Slide; chart: ChartElement },
    callbacks: EditorCallbacks,
  ) {
    this.#controller = controller;
    this.#canvas = canvas;
    this.#edited = new EditedElement(controller, slide, chart);
    const { colors } = controller.deck.theme;
    setEditorThemeColors(themeColorsFromTheme(colors));
    canvas.el.append(this.#layer);
    try {
      this.chart = Chart.mount({
        ...modelForEditing(slide, chart),
        ...callbacks,
        mount: this.#layer,
        rect: rectOfFrame(canvas.toScreen(chart)),
        designReferenceSize: { width: chart.w, height: chart.h },
        preserveInitialRect: true,
        hostView: this.#hostView(),
        rotatable: true,
        rotation: chart.rotation,
        featureFlags: FEATURE_FLAGS,
        ground: chartColorsOn(slide, controller.deck.theme, chart).ground,
        palette: () => controller.deck.theme.colors.series,
        getDocumentColors: () => [colors.accent, ...colors.series],
        dragBounds: () => this.#dragBounds(),
        growthRoom: (rect) => this.#growthRoom(rect),
        getControlsFloor: () => controller.root.querySelector(".pvs-bottom")?.getBoundingClientRect().top,
        getControlsCeiling: () => this.#paletteBottom(),
        onSaveAsTemplate: ({ name }) => controller.toast(`Saved "${name}" as a template`),
      });
    } catch (error) {
      this.#layer.remove();
      throw error;
    }
    this.#listenToCanvas(callbacks.onLeave);
  }

  /** Takes the place of the chart on the slide. By then the Studio's bars know that an editor is open. */
  show() {
    this.#canvas.holdElement(this.#edited.known.id);
    this.#focus();
  }

  /** The chart as it stands, in the points of its slide. The editor takes no more input until `resume`. */
  finish(): EditedChart {
    const { chart } = this;
    chart.endTyping();
    this.#layer.inert = true;
    chart.deselectAll();
    chart.flushPendingLayout();
    return this.#onSlide(chart.getModel());
  }

  /**
   * The operations that would write the chart in its present state, including unfinished typing; empty while it is
   * unchanged.
   */
  held(): EditOp[] {
    const draft = this.chart.getDraft();
    return draft ? this.#edited.opsOf(this.#edit(this.#onSlide(draft), new Map())) : [];
  }

  /** After a write that failed. */
  resume() {
    this.#layer.inert = false;
    this.chart.setApplyFailed(true);
    this.#focus();
  }

  /** Includes unfinished typing. */
  hasUnsavedChanges(): boolean {
    this.chart.endTyping();
    return this.chart.hasUnsavedChanges();
  }

  /** Whether the deck's chart was changed or removed since the editor opened. */
  isOutdated(): boolean {
    return !samePlain(this.#edited.present?.element, this.#edited.known);
  }

  /** Nothing when it can't be made. */
  async legendPicture(groupId: string): Promise<string | null> {
    try {
      return await this.chart.getLegendGroupDataURL(groupId, { pixelRatio: LEGEND_PIXEL_RATIO });
    } catch (error) {
      console.error("[studio] a legend's picture could not be made", error);
      return null;
    }
  }

  /** Writes one undo step on the slide where editing began. Returns false if it was refused, after telling the user. */
  write(edited: EditedChart, pictures: ReadonlyMap<string, string>): boolean {
    const { known, present } = this.#edited;
    const isReplacing = present !== undefined && !samePlain(contentOf(present.element), contentOf(known));
    return this.#edited.write(this.#edit(edited, pictures), isReplacing);
  }

  dispose() {
    const hadFocus = this.#layer.contains(document.activeElement);
    this.#mounted.abort();
    this.chart.dispose();
    this.#layer.remove();
    this.#canvas.holdElement(null);
    // The page has one set of theme colours, which the swatches of shapes and of the next deck would take over.
    setEditorThemeColors({});
    if (hadFocus || document.activeElement === document.body) {
      this.#canvas.el.querySelector<HTMLElement>(".pvs-field")?.focus({ preventScroll: true });
    }
  }

  /** A model of the chart with its place, in the points of the slide. */
  #onSlide(model: ChartModel): EditedChart {
    const { chart } = this;
    const onSlide = (rect: Rect) => this.#canvas.fromScreen(frameOfRect(rect));
    return {
      model,
      frame: onSlide(chart.getRect()),
      rotation: chart.getRotation(),
      legends: chart.getDetachedLegends().map(({ id, placement }) => ({ id, frame: onSlide(placement) })),
    };
  }

  #edit(edited: EditedChart, pictures: ReadonlyMap<string, string>) {
    const { known } = this.#edited;
    return ({ slide, element }: { slide: Slide; element: ChartElement }) =>
      chartOps(slide, element, edited, pictures, known);
  }

  #focus() {
    this.chart.editor.core.stage.root.focus({ preventScroll: true });
  }

  #listenToCanvas(leave: () => void) {
    const { signal } = this.#mounted;
    const layer = this.#layer;
    signal.addEventListener(
      "abort",
      this.#canvas.onView(() => this.chart.setHostView(this.#hostView())),
    );
    this.#canvas.el.addEventListener(
      "pointerdown",
      (press) => press.composedPath().includes(layer) || leave(),
      {
        signal,
        capture: true,
      },
    );
    // The canvas pans on every wheel event that reaches it; the bar's menus must scroll.
    layer.addEventListener(
      "wheel",
      (event) => {
        const isOnBar = event.target instanceof Element && event.target.closest("[data-qd-no-drag]");
        if (isOnBar && !event.ctrlKey && !event.metaKey) event.stopPropagation();
      },
      { signal, passive: true },
    );
  }

  #hostView(): HostView {
    const { x, y } = this.#canvas.toScreen({ x: 0, y: 0, w: 0, h: 0 });
    return { x, y, zoom: this.#canvas.zoom() };
  }

  #growthRoom(rect: Rect): Rect | undefined {
    const { present } = this.#edited;
    const frame = this.#canvas.fromScreen(frameOfRect(rect));
    return (
      present && rectOfFrame(this.#canvas.toScreen(growthRoom(present.slide, present.element.id, frame)))
    );
  }

  #dragBounds(): Rect {
    const canvas = this.#canvas;
    const slide = canvas.toScreen({ x: 0, y: 0, w: SLIDE_WIDTH, h: SLIDE_HEIGHT });
    const canvasTop = canvas.el.getBoundingClientRect().top;
    const top = Math.max(slide.y, (this.#paletteBottom() ?? canvasTop) - canvasTop + BAR_ROOM_PX);
    return { x: slide.x, y: top, width: slide.w, height: Math.max(0, slide.y + slide.h - top) };
  }

  /** In client coordinates. While the palette still drops in, that is where it will be. */
  #paletteBottom(): number | undefined {
    const palette = this.#controller.root.querySelector<HTMLElement>(".pvs-toolbar");
    const parent = palette?.offsetParent;
    return parent ? parent.getBoundingClientRect().top + palette.offsetTop + palette.offsetHeight : undefined;
  }
}

function contentOf({ table, spec }: ChartElement) {
  return { table, spec };
}
