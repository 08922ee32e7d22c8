import type { Point } from "../../base/rect";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { DAY_MS } from "../../kernel/values/dates";
import { type CellSources, followCells } from "../../models/gantt/cellSources";
import { xToDate } from "../../models/gantt/ganttCalendar";
import type { ChartLayer } from "../draw/layers";
import { clientToSvg } from "../draw/svgElements";
import { withoutTransitions } from "../draw/transitions";
import { hideGanttTip, showDatesTip } from "./ganttCrosshair";
import {
  type GanttMove,
  ganttDragTarget,
  type MovedPart,
  normalizeInPlace,
  rememberChart,
  snapDays,
} from "./ganttMoves";
import type { GanttScene } from "./ganttScene";

/**
 * Dispatched on the chart's SVG once after each drag: the drawn table and Gantt settings have changed in place. The
 * document's `points` have to follow the event's detail: `movePointSettings(spec, event.detail)`.
 */
export const MODEL_MUTATED_EVENT = "plovinta:model-mutated";
export type ModelMutatedEvent = CustomEvent<CellSources>;

/** Dispatched on the chart's SVG when a drag begins, so that the host can cancel it. */
export const GANTT_DRAG_EVENT = "plovinta:gantt-drag";
export interface RunningGanttDrag {
  /** Puts everything back. */
  cancel(): void;
  /** Aborted when the drag ends, in whatever way. */
  readonly ended: AbortSignal;
}

declare global {
  interface HTMLElementEventMap {
    [MODEL_MUTATED_EVENT]: ModelMutatedEvent;
    [GANTT_DRAG_EVENT]: CustomEvent<RunningGanttDrag>;
  }
}

/** A press that moves less is a click. */
const MIN_DRAG_PX = 3;

interface DrawnChart {
  chart: GanttScene;
  /** Draws the chart again from the changed document. */
  repaint: () => void;
}

const drawnCharts = new WeakMap<Element, DrawnChart>();

/** Lets parts of a drawn chart be dragged. Called after every paint with the chart as it is drawn now. */
export function attachGanttDrag(group: ChartLayer, drawn: DrawnChart) {
  const node = group.node();
  if (!node) return;
  drawnCharts.set(node, drawn);
  group.on("pointerdown.gantt-drag", (event: PointerEvent) => watchPress(group, node, event));
}

function watchPress(group: ChartLayer, node: SVGGElement, press: PointerEvent) {
  const svg = node.ownerSVGElement;
  const pressed = press.target;
  const drawn = drawnCharts.get(node);
  if (press.button !== 0 || !svg || !drawn || !(pressed instanceof Element)) return;
  if (!ganttDragTarget(pressed, drawn.chart)) return;
  const from = clientToSvg(svg, press.clientX, press.clientY);
  if (!from) return;

  const listening = new AbortController();
  let drag: Drag | undefined;
  const follow = (type: string, handle: (event: PointerEvent, to: Point) => void) =>
    document.addEventListener(
      type,
      (event) => {
        const pointer = event as PointerEvent;
        if (pointer.pointerId !== press.pointerId) return;
        handle(pointer, clientToSvg(svg, pointer.clientX, pointer.clientY) ?? from);
      },
      { signal: listening.signal, capture: true },
    );

  const cancel = () => {
    if (listening.signal.aborted) return;
    drag?.cancel();
    listening.abort();
  };

  follow("pointermove", (event, to) => {
    if (!drag && Math.max(Math.abs(to.x - from.x), Math.abs(to.y - from.y)) <= MIN_DRAG_PX) return;
    // The press may have closed an editor and so changed the chart: what is drawn now is what moves.
    if (!drag) {
      drag = beginDrag(group, node, pressed, from, press.altKey);
      if (!drag) return listening.abort();
      capturePointer(svg, press.pointerId);
      const detail: RunningGanttDrag = { cancel, ended: listening.signal };
      svg.dispatchEvent(new CustomEvent(GANTT_DRAG_EVENT, { bubbles: true, detail }));
    }
    event.preventDefault();
    drag.moveTo(to, event.shiftKey);
  });
  follow("pointerup", (event, to) => {
    listening.abort();
    if (!drag) return;
    drag.moveTo(to, event.shiftKey);
    const detail = drag.end();
    swallowNextClick(svg);
    const told: ModelMutatedEvent = new CustomEvent(MODEL_MUTATED_EVENT, { bubbles: true, detail });
    svg.dispatchEvent(told);
  });
  follow("pointercancel", cancel);
  document.addEventListener("selectstart", (event) => event.preventDefault(), { signal: listening.signal });
}

/** Keeps other parts of the page from reacting while the pointer passes over them. */
function capturePointer(svg: SVGSVGElement, pointerId: number) {
  try {
    svg.setPointerCapture(pointerId);
  } catch {
    // A pointer that is gone can't be captured; its cancel event ends the drag.
  }
}

const NO_SOURCES: CellSources = new Map();

interface Drag {
  moveTo: (to: Point, byDays: boolean) => void;
  /** Tells which cells have changed places. */
  end: () => CellSources;
  /** Puts everything back. */
  cancel: () => void;
}

function beginDrag(
  group: ChartLayer,
  node: SVGGElement,
  pressed: Element,
  from: Point,
  copies: boolean,
): Drag | undefined {
  const drawn = drawnCharts.get(node);
  const begin = drawn && ganttDragTarget(pressed, drawn.chart, copies);
  if (!begin) return undefined;
  const { chart, repaint } = drawn;
  const { layout, captionTop, gantt } = chart;
  const restore = rememberChart(chart);
  // A copy of the document's spec, made for drawing.
  const { spec } = chart.model;
  const { points } = spec;
  const move: GanttMove = begin();
  const startDate = xToDate(layout, from.x).getTime();

  let frame = 0;
  let pointer = from;
  let moved: MovedPart = {};
  const paint = () => {
    cancelAnimationFrame(frame);
    frame = 0;
    withoutTransitions(repaint);
  };
  return {
    moveTo(to, byDays) {
      pointer = to;
      const days = (xToDate(layout, to.x).getTime() - startDate) / DAY_MS;
      moved = move({
        days: snapDays(days, byDays ? "day" : layout.snapUnit),
        dx: to.x - from.x,
        dy: to.y - from.y,
      });
      normalizeInPlace(chart);
      setOrRemove(spec, "points", followCells(points, moved.sources ?? NO_SOURCES));
      frame ||= requestAnimationFrame(() => {
        paint();
        const at = { x: pointer.x, y: pointer.y - captionTop };
        showDatesTip(group, layout, at, moved, gantt.dateFormat);
      });
    },
    end() {
      paint();
      hideGanttTip(group);
      return moved.sources ?? NO_SOURCES;
    },
    cancel() {
      restore();
      setOrRemove(spec, "points", points);
      paint();
      hideGanttTip(group);
    },
  };
}

/** The click that ends a drag selects nothing. */
function swallowNextClick(svg: SVGSVGElement) {
  const listening = new AbortController();
  const swallow = (event: Event) => {
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  svg.addEventListener("click", swallow, { capture: true, signal: listening.signal });
  setTimeout(() => listening.abort(), 0);
}
