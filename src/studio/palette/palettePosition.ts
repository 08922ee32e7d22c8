// The position of the tool palette: directly above the slide, or where the user has dragged it. In px of the canvas,
// which gets narrower beside open panels.
import type { Size } from "../../base/rect";
import type { Frame } from "../../deck/model/schemas";
import { SLIDE_HEIGHT, SLIDE_WIDTH } from "../../deck/model/schemas";
import { clampInto } from "../../ui/popups/placement";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";
import type { SlideCanvas } from "../canvas/slideCanvas";

interface Place {
  x: number;
  y: number;
}

/** The top bar ends there. */
const TOP_PX = 66;
const GAP_TO_SLIDE_PX = 14;
const SIDE_MARGIN_PX = 8;
const SNAP_PX = 56;
const KEY_STEP_PX = 24;
const STORAGE_KEY = "pvs:toolbar:v2";

/** Above the middle of the slide, which is given as it is on screen. */
function placeAboveSlide(slide: Frame, palette: Size, area: Size): Place {
  const x = slide.x + (slide.w - palette.width) / 2;
  const y = slide.y - palette.height - GAP_TO_SLIDE_PX;
  return {
    x: clampInto(x, palette.width, area.width, SIDE_MARGIN_PX),
    y: clampInto(Math.max(TOP_PX, y), palette.height, area.height, 0),
  };
}

export interface PalettePositionOptions {
  palette: HTMLElement;
  /** Drags the palette; the arrow keys move it, and a double-click or Enter brings it back to the slide. */
  grip: HTMLElement;
  canvas: Pick<SlideCanvas, "el" | "toScreen" | "onView">;
  signal: AbortSignal;
}

/** Keeps the palette in its place. If the user has moved it, it stays there until the window is closed. */
export function keepPalettePlace({ palette, grip, canvas, signal }: PalettePositionOptions): void {
  let chosen = savedPlace();
  let isDragging = false;

  const areaSize = (): Size => ({ width: canvas.el.clientWidth, height: canvas.el.clientHeight });
  const paletteSize = (): Size => ({ width: palette.offsetWidth, height: palette.offsetHeight });
  const home = () =>
    placeAboveSlide(
      canvas.toScreen({ x: 0, y: 0, w: SLIDE_WIDTH, h: SLIDE_HEIGHT }),
      paletteSize(),
      areaSize(),
    );
  const inside = ({ x, y }: Place): Place => {
    const { width, height } = areaSize();
    return {
      x: clampInto(x, palette.offsetWidth, width, 0),
      y: clampInto(y, palette.offsetHeight, height, 0),
    };
  };
  // style sheets may put the palette elsewhere for a while
  const show = ({ x, y }: Place) => {
    palette.style.setProperty("--x", `${Math.round(x)}px`);
    palette.style.setProperty("--y", `${Math.round(y)}px`);
  };
  const settle = () => show(chosen ? inside(chosen) : home());
  const choose = (place: Place | undefined) => {
    chosen = place;
    savePlace(place);
    const before = palette.getBoundingClientRect();
    settle();
    glideFrom(palette, before);
  };

  const sizes = new ResizeObserver(() => !isDragging && settle());
  sizes.observe(canvas.el);
  sizes.observe(palette);
  const stopFollowing = canvas.onView(() => !isDragging && !chosen && settle());
  signal.addEventListener("abort", () => {
    sizes.disconnect();
    stopFollowing();
  });

  grip.addEventListener(
    "pointerdown",
    (press) => {
      if (press.button !== 0) return;
      const drag = new AbortController();
      const start = { x: palette.offsetLeft - press.clientX, y: palette.offsetTop - press.clientY };
      let dropped = chosen;
      grip.setPointerCapture(press.pointerId);
      grip.addEventListener(
        "pointermove",
        (move) => {
          isDragging = true;
          palette.classList.add("is-dragging");
          const pointed = inside({ x: start.x + move.clientX, y: start.y + move.clientY });
          const anchored = home();
          const snaps =
            Math.max(Math.abs(pointed.x - anchored.x), Math.abs(pointed.y - anchored.y)) <= SNAP_PX;
          dropped = snaps ? undefined : pointed;
          show(dropped ?? anchored);
        },
        { signal: drag.signal },
      );
      // also after a cancelled press, and after a release outside the window
      grip.addEventListener(
        "lostpointercapture",
        () => {
          drag.abort();
          if (!isDragging) return;
          isDragging = false;
          palette.classList.remove("is-dragging");
          choose(dropped);
        },
        { signal: drag.signal },
      );
    },
    { signal },
  );
  grip.addEventListener("dblclick", () => choose(undefined), { signal });
  grip.addEventListener(
    "keydown",
    (event) => {
      const step = KEY_STEPS[event.key];
      if (!step) return;
      event.preventDefault();
      event.stopPropagation();
      const [dx, dy] = step;
      choose(inside({ x: palette.offsetLeft + dx * KEY_STEP_PX, y: palette.offsetTop + dy * KEY_STEP_PX }));
    },
    { signal },
  );
  grip.addEventListener("click", ({ detail }) => detail === 0 && choose(undefined), { signal });
  settle();
}

const KEY_STEPS: Readonly<Record<string, readonly [dx: number, dy: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

function glideFrom(palette: HTMLElement, before: DOMRect): void {
  const now = palette.getBoundingClientRect();
  const [dx, dy] = [before.left - now.left, before.top - now.top];
  if ((dx === 0 && dy === 0) || prefersReducedMotion()) return;
  palette.animate(
    { translate: [`${dx}px ${dy}px`, "0 0"] },
    { duration: 220, easing: "cubic-bezier(0.2, 0.7, 0.2, 1)" },
  );
}

function savedPlace(): Place | undefined {
  try {
    const saved: unknown = JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? "null");
    if (typeof saved !== "object" || saved === null || !("x" in saved) || !("y" in saved)) return undefined;
    const { x, y } = saved;
    return Number.isFinite(x) && Number.isFinite(y) ? { x: Number(x), y: Number(y) } : undefined;
  } catch {
    return undefined; // unreadable: above the slide again
  }
}

function savePlace(place: Place | undefined): void {
  try {
    if (place) sessionStorage.setItem(STORAGE_KEY, JSON.stringify(place));
    else sessionStorage.removeItem(STORAGE_KEY);
  } catch {
    // Without storage the palette keeps its place until the page is loaded again.
  }
}
