import { frameRect, growRect, type Point, type Rect, rectsOverlap } from "../../../base/rect";
import { RESIZE_HANDLES, type ResizeHandle } from "../../../base/resizeRect";
import { bumpDebugCounter, debugLog, describeElement } from "../../../ui/debugState";
import { element } from "../../../ui/element";
import { placeBox } from "../../../ui/placeBox";
import { DRAG_THRESHOLD_PX, type TrackedDrag, trackDrag } from "../../../ui/trackDrag";
import { clampRectInto, normalizeAngle, resizeRotatedFrameRect, rotationFromDrag } from "./frameGeometry";
import {
  createDragFrame,
  createGripStrips,
  createMetaRow,
  createResizeHandle,
  createRotateHandle,
  handleCursor,
  placeAspectGuide,
} from "./frameParts";
import { injectFrameStyles } from "./frameStyles";

/** "content-bounds": the editor has laid the frame around what is drawn. */
export type FrameChangeReason = "programmatic" | "move" | "resize" | "content-bounds";

export interface ResizeableBoxOptions {
  mount: HTMLElement | ShadowRoot;
  /** The content area, in the mount's own pixels; line and handles lie outside it. */
  rect: Rect;
  minWidth?: number;
  minHeight?: number;
  zIndex?: number;
  /** Moves and upright resizes stay inside it; the mount's scrollable area without one. Read at each press. */
  dragBounds?: () => Rect | undefined;
  /** Whether a press on the content starts a move. */
  allowContentDrag?: (press: PointerEvent) => boolean;
  /** Further rectangles to outline during a drag, in the coordinates of the content. */
  innerFrames?: () => readonly Rect[];
  rotatable?: boolean;
  rotation?: number;
  onRotate?: (rotation: number) => void;
  /** May replace a rectangle that is about to be set. */
  beforeUpdate?: (rect: Rect, reason: FrameChangeReason) => Rect | undefined;
  metaText?: (rect: Rect) => string;
  metaAccessory?: HTMLElement;
  onChange?: (rect: Rect, reason: FrameChangeReason) => void;
  /** Not called for a press that never became a drag. */
  onDragEnd?: () => void;
}

type Grabbed = ResizeHandle | "rotate" | "move";

const LOG_SCOPE = "ResizeableBox";
const NO_DRAG = '[data-qd-no-drag="true"]';

/** The frame around a chart that is being edited: it is moved by its edges, resized and turned by its handles. */
export class ResizeableBox {
  readonly frame = element("div", "pv-frame");
  /** Holds all that turns with the chart. */
  readonly card = element("div", "pv-frame-card");
  readonly content = element("div", "pv-frame-content");

  readonly #options: ResizeableBoxOptions;
  readonly #host: HTMLElement;
  readonly #handles = new Map(RESIZE_HANDLES.map((handle) => [handle, createResizeHandle(handle)]));
  readonly #aspectGuide = element("div", "pv-aspect-guide");
  readonly #meta: ReturnType<typeof createMetaRow> | undefined;
  readonly #listening = new AbortController();
  #rect: Rect;
  #rotation = 0;
  #minSize: { minWidth: number; minHeight: number };
  #dragFrames: HTMLElement[] = [];
  #press: TrackedDrag | undefined;
  #isDragging = false;

  static mount(options: ResizeableBoxOptions): ResizeableBox {
    return new ResizeableBox(options);
  }

  private constructor(options: ResizeableBoxOptions) {
    const { minWidth = 160, minHeight = 100, zIndex = 10, metaText, metaAccessory } = options;
    const host = frameMountHost(options.mount);
    this.#options = options;
    this.#host = host;
    this.#rect = { ...options.rect };
    this.#minSize = { minWidth, minHeight };
    injectFrameStyles(host.ownerDocument);
    ensurePositioned(host);
    if (!host.style.getPropertyValue("--ui-border")) {
      host.style.setProperty("--ui-border", "var(--pv-accent)");
      host.style.setProperty("--ui-surface", "var(--pv-white)");
    }

    this.frame.style.zIndex = String(zIndex);
    this.card.append(this.content, ...createGripStrips());
    if (options.rotatable) this.card.append(createRotateHandle());
    this.card.append(...this.#handles.values());
    this.frame.append(this.card);
    if (metaText || metaAccessory) {
      this.#meta = createMetaRow(metaAccessory);
      this.frame.append(this.#meta.row);
    }
    this.#place();
    this.setRotation(options.rotation ?? 0);
    host.append(this.frame);
    this.frame.addEventListener("pointerdown", (press) => this.#routePress(press), {
      signal: this.#listening.signal,
    });
  }

  getRect(): Rect {
    return { ...this.#rect };
  }

  setRect(rect: Partial<Rect>, reason: FrameChangeReason = "programmatic") {
    this.#commit({ ...this.#rect, ...rect }, reason);
  }

  /** The area in which the frame may be. */
  getBounds(): Rect {
    return this.#dragMetrics().bounds;
  }

  getRotation(): number {
    return this.#rotation;
  }

  /** Calls none of the callbacks. */
  setRotation(degrees: number) {
    const rotation = normalizeAngle(degrees);
    this.#rotation = rotation;
    this.card.style.transform = rotation ? `rotate(${rotation}deg)` : "";
    for (const [handle, dot] of this.#handles)
      dot.style.setProperty("--cursor", handleCursor(handle, rotation));
  }

  /** Applies to later resizes; the present rectangle stays. */
  setMinSize(minWidth: number, minHeight: number) {
    this.#minSize = { minWidth, minHeight };
  }

  isDragging(): boolean {
    return this.#isDragging;
  }

  /** Disabled, the strips along the edges let presses through to what lies under them. */
  setGripsEnabled(enabled: boolean) {
    this.card.classList.toggle("has-grips-off", !enabled);
  }

  /** Hides the resize handles that overlap one of these client rectangles, and shows the others. */
  setHandlesCoveredBy(rects: readonly Rect[]) {
    const dots = [...this.#handles.values()];
    const covered = dots
      .map((dot) => dot.getBoundingClientRect())
      .map((place) => rects.some((rect) => rectsOverlap(rect, place)));
    dots.forEach((dot, index) => {
      dot.style.visibility = covered[index] ? "hidden" : "";
    });
  }

  /** Begins a move from a press that the caller received elsewhere. */
  startMove(press: PointerEvent) {
    this.#beginDrag(press, "move", this.frame);
  }

  dispose() {
    this.#listening.abort();
    this.frame.remove();
  }

  #routePress(press: PointerEvent) {
    const { target } = press;
    if (press.button !== 0 || !(target instanceof Element) || target === this.frame) return;
    const isOnContent = this.content.contains(target);
    if (press.composedPath().some((node) => node instanceof Element && node.closest(NO_DRAG))) {
      bumpDebugCounter("noDragPointerSkips");
      debugLog(LOG_SCOPE, isOnContent ? "Skip content drag: no-drag zone" : "Skip frame drag: no-drag zone");
    } else if (isOnContent) {
      if (this.#options.allowContentDrag?.(press)) this.#beginDrag(press, "move", this.content);
      else debugLog(LOG_SCOPE, "Skip frame drag: content target");
    } else {
      debugLog(LOG_SCOPE, "Pointerdown accepted for drag");
      const name = target.getAttribute("data-handle");
      const handle = name === "rotate" ? name : RESIZE_HANDLES.find((each) => each === name);
      this.#beginDrag(press, handle ?? "move", handle ? target : this.frame);
    }
  }

  #beginDrag(press: PointerEvent, grabbed: Grabbed, captureOn: Element) {
    this.#press?.cancel();
    press.preventDefault();
    const { bounds, scale } = this.#dragMetrics();
    const step = this.#dragStep(press, grabbed, bounds);
    const { pointerId } = press;
    const captureOwner = describeElement(captureOn);
    bumpDebugCounter("dragStartCount");
    bumpDebugCounter("activeDragCaptures");
    debugLog(LOG_SCOPE, "Begin drag", { grabbed, pointerId, captureOwner });
    this.#press = trackDrag(press, {
      thresholdPx: grabbed === "move" ? DRAG_THRESHOLD_PX * scale.x : 0,
      captureOn,
      ignoresEscape: true,
      signal: this.#listening.signal,
      onStart: () => {
        this.#isDragging = true;
        if (grabbed === "move") this.#showDragFrames("move");
      },
      onMove: (event, { x, y }) => step(event, { x: x / scale.x, y: y / scale.y }),
      onEnd: ({ cancelled, dragged }) => {
        const isDisposed = this.#listening.signal.aborted;
        bumpDebugCounter("activeDragCaptures", -1);
        if (!isDisposed) bumpDebugCounter(cancelled ? "dragCancelCount" : "dragEndCount");
        debugLog(LOG_SCOPE, "Finish drag", { cancelled, pointerId, captureOwner });
        this.#press = undefined;
        this.#isDragging = false;
        this.#aspectGuide.remove();
        this.#showDragFrames(undefined);
        if (dragged) this.#options.onDragEnd?.();
      },
    });
  }

  /** The change for a pointer move. `delta` is measured from the press, in the host's pixels. */
  #dragStep(
    press: PointerEvent,
    grabbed: Grabbed,
    bounds: Rect,
  ): (event: PointerEvent, delta: Point) => void {
    const start = this.getRect();
    const rotation = this.#rotation;
    if (grabbed === "move") {
      return ({ shiftKey }, delta) => {
        const locked = shiftKey ? (Math.abs(delta.x) >= Math.abs(delta.y) ? "y" : "x") : undefined;
        const moved = { ...this.#rect, x: start.x + delta.x, y: start.y + delta.y };
        if (locked) moved[locked] = start[locked];
        const { x, y } = clampRectInto(moved, bounds);
        this.#commit({ ...moved, x, y }, "move", locked);
      };
    }
    if (grabbed === "rotate") {
      const card = this.card.getBoundingClientRect();
      const centre = { x: card.x + card.width / 2, y: card.y + card.height / 2 };
      return (event) => {
        this.setRotation(rotationFromDrag(rotation, centre, press, event, event.shiftKey));
        this.#options.onRotate?.(this.#rotation);
      };
    }
    return ({ shiftKey }, { x: dx, y: dy }) => {
      const limits = { ...this.#minSize, host: bounds };
      this.#commit(resizeRotatedFrameRect(start, grabbed, { dx, dy }, rotation, limits, shiftKey), "resize");
      if (shiftKey) {
        placeAspectGuide(this.#aspectGuide, this.#rect, grabbed);
        this.content.after(this.#aspectGuide);
      } else this.#aspectGuide.remove();
      this.#showDragFrames("resize");
    };
  }

  /** The host may be shown scaled: `scale` is the client pixels of one of its own. */
  #dragMetrics(): { bounds: Rect; scale: Point } {
    const host = this.#host;
    const shown = host.getBoundingClientRect();
    const width = Math.max(host.clientWidth || shown.width, host.scrollWidth);
    const height = Math.max(host.clientHeight || shown.height, host.scrollHeight);
    const ratio = (clientPx: number, ownPx: number) => (clientPx && ownPx ? clientPx / ownPx : 1);
    return {
      bounds: this.#options.dragBounds?.() ?? frameRect({ width, height }),
      scale: { x: ratio(shown.width, host.offsetWidth), y: ratio(shown.height, host.offsetHeight) },
    };
  }

  /** `beforeUpdate` can't move the rectangle along a locked axis. */
  #commit(proposed: Rect, reason: FrameChangeReason, locked?: "x" | "y") {
    this.#rect = { ...(this.#options.beforeUpdate?.({ ...proposed }, reason) ?? proposed) };
    if (locked) this.#rect[locked] = proposed[locked];
    this.#place();
    this.#options.onChange?.(this.getRect(), reason);
  }

  #place() {
    placeBox(this.frame, growRect(this.#rect, 1));
    this.#meta?.show(this.#options.metaText?.(this.getRect()) ?? "");
  }

  #showDragFrames(mode: "move" | "resize" | undefined) {
    for (const outline of this.#dragFrames) outline.remove();
    this.#dragFrames = mode
      ? [frameRect(this.#rect), ...(this.#options.innerFrames?.() ?? [])].map((rect) =>
          createDragFrame(rect, mode),
        )
      : [];
    this.card.append(...this.#dragFrames);
  }
}

export function frameMountHost(mount: HTMLElement | ShadowRoot): HTMLElement {
  if (!(mount instanceof ShadowRoot)) return mount;
  if (mount.host instanceof HTMLElement) return mount.host;
  throw new Error("Mount the frame in an HTML element.");
}

function ensurePositioned(host: HTMLElement) {
  if (getComputedStyle(host).position === "static") host.style.position = "relative";
}
