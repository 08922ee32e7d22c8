import { Listeners } from "../../base/listeners";
import { plainCopy } from "../../base/plainCopy";
import type { Rect } from "../../base/rect";
import { GANTT_DRAG_EVENT, MODEL_MUTATED_EVENT } from "../../chart/gantt/ganttDrag";
import type { GraphicId } from "../../chart/graphicId";
import { fixedPlotSize } from "../../chart/layout/fixedPlotSize";
import type { ChartModel } from "../../kernel/model/chartModel";
import { withRoomForMoved } from "../../kernel/values/ganttItems";
import { movePointSettings } from "../../models/gantt/cellSources";
import { canDragFromCanvas } from "./canvasDrag";
import type { CoreOptions } from "./coreOptions";
import { EditedDocument } from "./document";
import type { DrawnPart, EditorCore, EditorEvent } from "./editorCore";
import type { FrameChangeReason } from "./frame/resizeableBox";
import { FrameLayout } from "./frameLayout";
import { PointerGestures } from "./gestures";
import { harveyBallFootprint, pinBallSize } from "./harveyFrame";
import { EditHistory } from "./history";
import { watchDetachedLegends } from "./legendState";
import { RenderQueue } from "./renderQueue";
import { PartSelection } from "./selection";
import { Session } from "./session";
import { ChartStage } from "./stage";

export type MountedCore = Core;

/** Mounts the frame and draws the chart in it. */
export const createEditorCore = (options: CoreOptions): MountedCore => new Core(options);

/** Public members that `EditorCore` doesn't have are for `Chart` alone. */
class Core implements EditorCore {
  readonly document: EditedDocument;
  readonly history: EditHistory;
  readonly selection: PartSelection;
  readonly stage: ChartStage;
  readonly gestures: PointerGestures;
  readonly layout: FrameLayout;
  readonly session: Session;
  readonly renders: RenderQueue;

  readonly #options: CoreOptions;
  readonly #mounted = new AbortController();
  readonly #listeners = new Map<EditorEvent, Listeners>();
  readonly #followLegends: () => void;
  #paintedParts = new Map<GraphicId, DrawnPart>();
  /** The model that the view has drawn last. */
  #shown: ChartModel;
  /** False while the constructor draws: what changes then is where editing starts from. */
  #isStarted = false;

  constructor(options: CoreOptions) {
    const { signal } = this;
    this.#options = options;
    this.renders = new RenderQueue(() => this.#render(), signal);
    this.document = new EditedDocument(options, {
      onChange: (atOnce) =>
        this.#isStarted && (atOnce ? this.renders.renderNow() : this.renders.scheduleFullRerender()),
      onStepBoundary: () => this.#recordHistory(),
    });
    this.selection = new PartSelection({
      emit: (event) => this.#emit(event),
      isDragging: () => this.gestures.isDragging,
      cancelDrag: () => this.gestures.cancel(),
    });
    this.stage = new ChartStage(options, {
      signal,
      allowContentDrag: (press) => !this.gestures.hasPress && canDragFromCanvas(this.stage.chart, press),
      onFrameChange: (rect, reason) => this.#followFrame(rect, reason),
      onRotate: () => this.#followRotation(),
      onDragEnd: () => this.#endFrameDrag(),
      onPlotFrameChange: () => this.#emit("frame"),
    });
    this.gestures = new PointerGestures(
      this.stage,
      signal,
      () => {
        this.selection.hover(undefined);
        if (!this.gestures.isDragging) this.layout.stayInRoom();
        this.#emit("gesture");
      },
      () => this.#emit("dragged"),
    );
    this.#followLegends = watchDetachedLegends(this.stage, options.onDetachedLegendsChange);
    this.layout = new FrameLayout(
      this.stage,
      options.designReferenceSize,
      (part) => this.#paintedParts.set(part.item.id, part),
      () => this.#followPaint(),
    );
    this.#shown = this.#modelToShow();
    try {
      this.#drawFirst();
    } catch (error) {
      this.dispose();
      throw error;
    }
    this.history = new EditHistory(this.document, () => {
      this.session.isEditedSinceMount = true;
      options.onEdit?.();
    });
    this.session = new Session(this.history, this.stage);
    if (options.session) this.session.restore(options.session);
    this.#takeOverGanttDrags();
    this.#isStarted = true;
  }

  get signal(): AbortSignal {
    return this.#mounted.signal;
  }

  on(event: EditorEvent, listener: () => void) {
    const listeners = this.#listeners.get(event) ?? new Listeners("chart editor");
    this.#listeners.set(event, listeners);
    listeners.add(listener);
  }

  flush() {
    this.renders.flush();
  }

  dispose() {
    this.#listeners.clear();
    this.#mounted.abort();
    this.layout.dispose();
    this.stage.dispose();
  }

  #drawFirst() {
    const { document, layout, stage } = this;
    const { preserveInitialRect, designReferenceSize, committedFrameScreen } = this.#options;
    const savedFrame = preserveInitialRect && designReferenceSize ? stage.layoutRect : committedFrameScreen;
    if (savedFrame) layout.openAt(savedFrame, this.#shown);
    else layout.render(this.#shown);

    const drawn = stage.chart.getRenderModel();
    if (drawn?.spec.type !== "harveyBall") return;
    if (!harveyBallFootprint(document.drawn)) {
      document.edit(({ spec }) => pinBallSize(spec, drawn), { isUserEdit: false });
      this.#shown = this.#modelToShow();
    }
    layout.adoptBalls(this.#shown, { wrapsGrid: !preserveInitialRect && !savedFrame });
  }

  #render() {
    this.document.settle();
    this.selection.hover(undefined);
    this.#shown = this.#modelToShow();
    const { isDragging } = this.gestures;
    this.layout.render(this.#shown, { isDragging });
    if (!isDragging) this.layout.stayInRoom();
    this.history.record();
    this.selection.releaseRemoved(this.document.drawn, { isUndone: this.history.isReturning });
    this.history.isReturning = false;
    this.#emit("rendered");
  }

  #recordHistory() {
    this.flush();
    const before = this.history.state;
    this.history.record();
    if (this.history.state !== before) this.#emit("rendered");
  }

  /** Sorted already, so without the sort. The view's Gantt drags change what they are given. */
  #modelToShow(): ChartModel {
    const { table, spec } = this.document.drawn;
    const { categoryOrder: _, ...unsorted } = spec;
    const model = { table, spec: unsorted };
    return spec.type === "gantt" ? plainCopy(model) : model;
  }

  #followPaint() {
    const parts = this.#paintedParts;
    this.#paintedParts = new Map();
    this.selection.rebind(parts);
    this.#followLegends();
    this.#emit("painted");
    // The parts have arrived after the edit was rendered, and the frame has followed them.
    if (this.#isStarted && !this.renders.isRendering && !this.gestures.isDragging) this.layout.stayInRoom();
  }

  #followFrame(rect: Rect, reason: FrameChangeReason) {
    if (this.#isStarted) this.session.noteFrame(rect, reason);
    const releasesPlot =
      reason === "resize" && this.stage.box.isDragging() && fixedPlotSize(this.#shown.spec);
    if (releasesPlot) this.layout.adoptViewport();
    if (this.layout.followFrame(rect, reason)) {
      if (releasesPlot) this.document.edit(({ spec }) => delete spec.layout, { isUserEdit: false });
      this.renders.renderNow();
    }
    this.#emit("frame");
    this.#options.onRectChange?.(rect, reason);
  }

  #followRotation() {
    this.session.isEditedSinceMount = true;
    this.stage.placeDrawing();
    this.#emit("frame");
  }

  #endFrameDrag() {
    if (this.signal.aborted) return;
    this.layout.endFrameDrag();
    this.#emit("gesture");
  }

  #takeOverGanttDrags() {
    const { content } = this.stage.box;
    const listening = { signal: this.signal };
    content.addEventListener(GANTT_DRAG_EVENT, ({ detail }) => this.gestures.adopt(detail), listening);
    content.addEventListener(
      MODEL_MUTATED_EVENT,
      ({ detail }) => {
        const { table, spec } = plainCopy(this.#shown);
        this.document.edit(
          (draft) => {
            const before = { table: draft.table, gantt: draft.spec.gantt };
            draft.table = table;
            draft.spec.gantt = spec.gantt && withRoomForMoved(table, spec.gantt, before);
            movePointSettings(draft.spec, detail);
          },
          { atOnce: true },
        );
      },
      listening,
    );
  }

  #emit(event: EditorEvent) {
    this.#listeners.get(event)?.emit();
  }
}
