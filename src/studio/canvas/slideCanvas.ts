// The large view of the current slide: it draws the slide, its selection and its state, and runs the gestures and
// editors on it. The deck changes only when one of these is done.
import { Listeners } from "../../base/listeners";
import type { Frame } from "../../deck/model/schemas";
import { wordGroundsArriving } from "../../slides/render/chartColors";
import { placeElementBox } from "../../slides/render/slideRenderer";
import { element } from "../../ui/element";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";
import type { StudioController } from "../studioController";
import { bindCanvasMenu } from "./canvasMenu";
import type { CanvasActivity, CanvasParts, SlideCanvasOptions } from "./canvasParts";
import { CanvasView } from "./canvasView";
import { injectEditStyles } from "./editStyles";
import { bindGestures } from "./gestures";
import { SelectionLayer } from "./selectionLayer";
import { SlideSurface } from "./slideSurface";
import { startCellEdit } from "./text/cellEdit";
import { openTextEdit } from "./text/textEdit";

export type { SlideCanvasOptions };

/**
 * The handle of the slide canvas. "Screen" is in pixels of the workspace, from its top left corner;
 * everything else is in points of the slide stage.
 */
export interface SlideCanvas {
  readonly el: HTMLElement;
  /** 960 × 540 at zoom 1; the sticker layer and the tiles of an empty slide are mounted into it. */
  readonly stage: HTMLElement;
  /** Holds the slide sorter. */
  readonly board: HTMLElement;
  paint(): void;
  fit(animate?: boolean): void;
  zoomBy(factor: number, animate?: boolean): void;
  zoom(): number;
  toScreen(box: Frame): Frame;
  fromScreen(box: Frame): Frame;
  /** Hides a chart and its legend pictures while the chart editor covers them; null releases it. */
  holdElement(elementId: string | null): void;
  clientToStage(clientX: number, clientY: number): { x: number; y: number };
  nodeFor(elementId: string): HTMLElement | null;
  startTextEdit(elementId: string, selectAll?: boolean): void;
  /** A text or a table cell is being edited. */
  isEditing(): boolean;
  /** Editing, or a gesture is under way. */
  isBusy(): boolean;
  /** Called after every change of zoom or place, each frame of an animation included. */
  onView(listener: () => void): () => void;
  /** Called with `isBusy()` when a gesture, a text edit or the holding of a chart starts or ends. */
  onGesture(listener: (busy: boolean) => void): () => void;
  setBoard(on: boolean): void;
  /** `from` is the screen rectangle that the slide grows out of. */
  setActive(on: boolean, from?: DOMRect): void;
  dispose(): void;
}

export function mountSlideCanvas(
  controller: StudioController,
  options: SlideCanvasOptions = {},
): SlideCanvas {
  injectEditStyles();
  const el = element("div", "pvs-ws");
  const field = el.appendChild(element("div", "pvs-field"));
  const stage = field.appendChild(element("div", "pvs-stage"));
  const board = field.appendChild(element("div", "pvs-board"));
  const surface = new SlideSurface();
  const selection = new SelectionLayer();
  field.tabIndex = -1;
  field.role = "group";
  field.ariaLabel = "Slide";
  stage.append(surface.el, surface.ghosts, selection.guides, selection.el, surface.busyLabel);

  const mounted = new AbortController();
  const { signal } = mounted;
  let isActive = !options.startsInactive;
  let showsBoard = false;
  let owesPaint = false;
  const activities: CanvasActivity[] = [];
  const gestureListeners = new Listeners<[busy: boolean]>("studio");
  const isBusy = () => activities.length > 0;
  const view = new CanvasView({
    workspace: el,
    stage,
    board,
    isShown: () => isActive || showsBoard,
    signal,
  });

  const paint = () => {
    if (!isActive) return;
    owesPaint = isBusy();
    const slide = controller.slide();
    if (owesPaint || !slide) return;
    surface.draw(slide, controller.deck, controller.state.busy[slide.id]);
    // Words stay readable on a new fill only if the colour that they stood on before is known by then.
    void wordGroundsArriving([slide]);
    drawSelection();
  };
  const drawSelection = () => {
    const elements = controller.elements();
    selection.draw(elements);
    const only = elements.length === 1 ? elements[0] : undefined;
    surface.markOnly(only?.id);
  };

  const parts: CanvasParts = {
    controller,
    options,
    field,
    stage,
    view,
    selection,
    signal,
    nodeFor: (id) => surface.nodeFor(id),
    paint,
    previewBoxes: (boxes) => {
      for (const [id, box] of boxes) {
        const node = surface.nodeFor(id);
        const rotation = controller.elements([id])[0]?.rotation;
        if (node) placeElementBox(node, { rotation, ...box });
      }
      selection.preview(boxes);
    },
    begin: (activity) => {
      activities.push(activity);
      const announce = () => {
        // The format bar stays for a table cell.
        if (activity !== "cell") gestureListeners.emit(isBusy());
      };
      announce();
      return (finish) => {
        activities.splice(activities.indexOf(activity), 1);
        announce();
        finish();
        if (owesPaint) paint();
      };
    },
    isDoing: (activity) => activities.includes(activity),
  };

  const startTextEdit = (elementId: string, selectAll = true) => openTextEdit(parts, elementId, selectAll);
  bindGestures(parts, {
    isActive: () => isActive,
    showsBoard: () => showsBoard,
    startTextEdit,
    startCellEdit: (elementId, cell) => startCellEdit(parts, elementId, cell),
  });
  bindCanvasMenu(parts, () => isActive);

  // The ring shows only when Tab has reached the slide.
  const showFocus = (isShown: boolean) => field.classList.toggle("has-tab-focus", isShown);
  field.addEventListener("keyup", (event) => showFocus(event.key === "Tab" && event.target === field), {
    signal,
  });
  for (const type of ["blur", "pointerdown"]) {
    field.addEventListener(type, () => showFocus(false), { signal });
  }

  const subscriptions = [
    controller.on("state", (changed) => {
      if (changed.includes("tool")) field.dataset.tool = controller.state.tool;
      if (changed.includes("slideId")) {
        paint();
        view.fit(false);
      } else if (changed.includes("busy")) paint();
      else if (changed.includes("selection")) drawSelection();
    }),
    controller.on("deck", paint),
    controller.on("store", () => {
      paint();
      view.fit(false);
    }),
  ];
  field.dataset.tool = controller.state.tool;
  paint();
  requestAnimationFrame(() => view.fit(false));

  return {
    el,
    stage,
    board,
    paint,
    fit: (animate = true) => view.fit(animate),
    zoomBy: (factor, animate = true) => view.zoomBy(factor, animate),
    zoom: () => view.zoom,
    toScreen: (box) => view.toScreen(box),
    fromScreen: (box) => view.fromScreen(box),
    holdElement: (id) => {
      const [held] = controller.elements(id === null ? [] : [id]);
      const legendIds = held?.kind === "chart" ? Object.values(held.legendElementIds ?? {}) : [];
      surface.hold(held ? [held.id, ...legendIds] : []);
      field.classList.toggle("is-chart-editing", id !== null);
      gestureListeners.emit(isBusy());
    },
    clientToStage: (x, y) => view.clientToStage(x, y),
    nodeFor: parts.nodeFor,
    startTextEdit,
    isEditing: () => activities.some((activity) => activity !== "gesture"),
    isBusy,
    onView: (listener) => view.onChange(listener),
    onGesture: (listener) => gestureListeners.add(listener),
    setBoard: (on) => {
      if (on === showsBoard) return;
      showsBoard = on;
      field.classList.toggle("is-board", on);
      board.classList.toggle("is-on", on);
      view.showBoard(on);
      view.fit(false);
      // By then the board's content is laid out.
      requestAnimationFrame(() => view.fit(false));
    },
    setActive: (on, from) => {
      isActive = on;
      if (!on) return;
      paint();
      requestAnimationFrame(() => {
        view.refresh();
        if (from) growFrom(from, el, stage);
      });
    },
    dispose: () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      mounted.abort();
      el.remove();
    },
  };
}

function growFrom(from: DOMRect, workspace: HTMLElement, stage: HTMLElement): void {
  if (prefersReducedMotion()) return;
  const { left, top } = workspace.getBoundingClientRect();
  const start = `translate(${from.left - left}px, ${from.top - top}px) scale(${from.width / stage.offsetWidth})`;
  const easing = "cubic-bezier(.2, .7, .2, 1)";
  stage.animate({ transform: [start, stage.style.transform] }, { duration: 280, easing });
}
