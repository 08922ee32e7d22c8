// Zoom and pan of the workspace. "Screen" is in pixels from the workspace's top left corner.

import { clamp } from "../../base/clamp";
import { Listeners } from "../../base/listeners";
import { type Frame, SLIDE_HEIGHT, SLIDE_WIDTH } from "../../deck/model/schemas";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";

export interface ViewPlace {
  /** The zoom. */
  z: number;
  /** Position of the stage's top left corner on screen. */
  x: number;
  y: number;
}

interface Room {
  w: number;
  h: number;
}

const MIN_ZOOM = 0.25;
const MAX_ZOOM = 2.5;
/** The parts of the workspace that floating bars cover. */
export const VIEW_INSETS = { top: 128, bottom: 84, side: 48 };
const ANIMATION_MS = 240;
/** One notch of a mouse wheel zooms no further than one press of a zoom button. */
const MAX_WHEEL_STEP = 18;

/** Shows the whole slide between the bars. */
export function fitSlide(room: Room): ViewPlace {
  const free = freeRoom(room);
  const z = clamp(Math.min(free.w / SLIDE_WIDTH, free.h / SLIDE_HEIGHT), MIN_ZOOM, 1.6);
  return {
    z,
    x: (room.w - SLIDE_WIDTH * z) / 2,
    y: VIEW_INSETS.top + (free.h - SLIDE_HEIGHT * z) / 2,
  };
}

/** A board that is too high starts below the top bar. */
export function fitBoard(room: Room, board: Room): ViewPlace {
  const free = freeRoom(room);
  const z = clamp(Math.min(free.w / (board.w || 1), free.h / (board.h || 1)), 0.3, 1.2);
  return {
    z,
    x: (room.w - board.w * z) / 2,
    y: VIEW_INSETS.top + Math.max(0, (free.h - board.h * z) / 2),
  };
}

/** The point keeps its place on screen. */
export function zoomAbout(view: ViewPlace, point: { x: number; y: number }, factor: number): ViewPlace {
  const z = clamp(view.z * factor, MIN_ZOOM, MAX_ZOOM);
  const ratio = z / view.z;
  return { z, x: point.x - (point.x - view.x) * ratio, y: point.y - (point.y - view.y) * ratio };
}

export interface CanvasViewOptions {
  workspace: HTMLElement;
  stage: HTMLElement;
  board: HTMLElement;
  /** Neither slide nor board is shown when false; the wheel then does nothing. */
  isShown: () => boolean;
  signal: AbortSignal;
}

export class CanvasView {
  /** The view's place or, during a movement, its target. */
  place: ViewPlace = { z: 1, x: 0, y: 0 };
  private applied: ViewPlace = this.place;
  /** The slide is shown whole whatever size the window takes, until the user zooms or pans. */
  private keepsFit = true;
  private showsBoard = false;
  private frame = 0;
  private readonly listeners = new Listeners("studio");

  constructor(private readonly options: CanvasViewOptions) {
    const { workspace, board, signal } = options;
    const sizes = new ResizeObserver((entries) => {
      if (entries.some(({ target }) => target === workspace)) this.refresh();
      else if (this.showsBoard && this.keepsFit) this.fit(true);
    });
    sizes.observe(workspace);
    sizes.observe(board);
    signal.addEventListener("abort", () => {
      sizes.disconnect();
      cancelAnimationFrame(this.frame);
    });
    workspace.addEventListener("wheel", (event) => this.followWheel(event), { passive: false, signal });
    workspace.addEventListener("scroll", ({ target }) => this.takeScroll(target as Element), {
      capture: true,
      signal,
    });
  }

  /** The zoom on screen at this moment. */
  get zoom(): number {
    return this.applied.z;
  }

  fit(animate: boolean): void {
    const { workspace, board } = this.options;
    const room = { w: workspace.clientWidth, h: workspace.clientHeight };
    if (room.w === 0 || room.h === 0) return;
    this.keepsFit = true;
    const size = { w: board.offsetWidth, h: board.offsetHeight };
    this.go(this.showsBoard ? fitBoard(room, size) : fitSlide(room), animate);
  }

  /** Fits the view again when it should fit. */
  refresh(): void {
    if (this.keepsFit) this.fit(false);
    else this.apply(this.place);
  }

  /** About the centre of the workspace unless a screen point is given. */
  zoomBy(factor: number, animate: boolean, about?: { x: number; y: number }): void {
    const { clientWidth, clientHeight } = this.options.workspace;
    const point = about ?? { x: clientWidth / 2, y: clientHeight / 2 };
    this.keepsFit = false;
    this.go(zoomAbout(this.place, point, factor), animate);
  }

  panTo(x: number, y: number): void {
    this.keepsFit = false;
    this.go({ ...this.place, x, y }, false);
  }

  /** Pans until the box lies between the floating bars; in client coordinates. */
  reveal({ left, right, top, bottom }: Pick<DOMRect, "left" | "right" | "top" | "bottom">): void {
    const room = this.options.workspace.getBoundingClientRect();
    const { side, top: above, bottom: below } = VIEW_INSETS;
    const x = wayInto([left, right], [room.left + side, room.right - side]);
    const y = wayInto([top, bottom], [room.top + above, room.bottom - below]);
    if (x !== 0 || y !== 0) this.panTo(this.place.x + x, this.place.y + y);
  }

  showBoard(on: boolean): void {
    this.showsBoard = on;
    this.keepsFit = true;
  }

  toScreen({ x, y, w, h }: Frame): Frame {
    const { z, x: left, y: top } = this.applied;
    return { x: left + x * z, y: top + y * z, w: w * z, h: h * z };
  }

  fromScreen({ x, y, w, h }: Frame): Frame {
    const { z, x: left, y: top } = this.applied;
    return { x: (x - left) / z, y: (y - top) / z, w: w / z, h: h / z };
  }

  /** Points of the slide from a pointer event's client position. */
  clientToStage(clientX: number, clientY: number): { x: number; y: number } {
    const { left, top } = this.options.workspace.getBoundingClientRect();
    const { x, y } = this.fromScreen({ x: clientX - left, y: clientY - top, w: 0, h: 0 });
    return { x, y };
  }

  /** Called after every change, each frame of an animation included. */
  onChange(listener: () => void): () => void {
    return this.listeners.add(listener);
  }

  private followWheel(event: WheelEvent): void {
    if (!this.options.isShown()) return;
    event.preventDefault();
    if (!event.ctrlKey && !event.metaKey) {
      this.panTo(this.place.x - event.deltaX, this.place.y - event.deltaY);
      return;
    }
    const { left, top } = this.options.workspace.getBoundingClientRect();
    const step = clamp(event.deltaY, -MAX_WHEEL_STEP, MAX_WHEEL_STEP);
    this.zoomBy(Math.exp(-0.01 * step), false, { x: event.clientX - left, y: event.clientY - top });
  }

  /** The browser scrolls to what takes the focus outside of the view: the view moves there instead. */
  private takeScroll(scrolled: Element): void {
    const { scrollLeft, scrollTop } = scrolled;
    if (scrolled !== this.options.stage.parentElement || (scrollLeft === 0 && scrollTop === 0)) return;
    scrolled.scrollTo(0, 0);
    this.panTo(this.place.x - scrollLeft, this.place.y - scrollTop);
  }

  private go(target: ViewPlace, animate: boolean): void {
    cancelAnimationFrame(this.frame);
    const start = this.applied;
    this.place = target;
    const isThere = target.z === start.z && target.x === start.x && target.y === start.y;
    if (!animate || isThere || prefersReducedMotion()) {
      this.apply(target);
      return;
    }
    const startTime = performance.now();
    const step = () => {
      const time = Math.min(1, (performance.now() - startTime) / ANIMATION_MS);
      const eased = 1 - (1 - time) ** 3.5;
      const between = (key: keyof ViewPlace) => start[key] + (target[key] - start[key]) * eased;
      this.apply(time < 1 ? { z: between("z"), x: between("x"), y: between("y") } : target);
      if (time < 1) this.frame = requestAnimationFrame(step);
    };
    this.frame = requestAnimationFrame(step);
  }

  private apply(view: ViewPlace): void {
    const { workspace, stage, board } = this.options;
    const { x, y, z } = view;
    this.applied = view;
    stage.style.transform = board.style.transform = `translate(${x}px, ${y}px) scale(${z})`;
    stage.style.setProperty("--inv", String(1 / z));
    workspace.style.setProperty("--dot-x", `${x}px`);
    workspace.style.setProperty("--dot-y", `${y}px`);
    workspace.style.setProperty("--dot-size", `${Math.max(14, 28 * z)}px`);
    this.listeners.emit();
  }
}

/** In whole pixels. */
function wayInto([start, end]: [number, number], [first, last]: [number, number]): number {
  return Math.round(Math.max(first - start, 0) || Math.min(last - end, 0));
}

function freeRoom({ w, h }: Room): Room {
  return { w: w - 2 * VIEW_INSETS.side, h: h - VIEW_INSETS.top - VIEW_INSETS.bottom };
}
