// Turns clicks on the chart into annotations: a tool is armed, takes the next one or two clicks, and disarms.
import type { AxisBreakClick } from "../../chartView/axisConversion";
import type { GraphicContext } from "../../chartView/chartViewState";
import { withAnnotationDefaults } from "../../kernel/factory/annotationDefaults";
import type { Anchor, Annotation, ChartModel } from "../../kernel/model/chartModel";
import { showsAnnotation } from "../../kernel/values/anchorValues";
import { meanOrMedian } from "../../kernel/values/annotationValues";
import { dismissOn } from "../../ui/popups/dismiss";
import { listenKeys } from "../shortcuts/listenKeys";
import type { ChartAccess } from "./chartAccess";
import {
  anchoredAnnotation,
  anchorFromContext,
  type BarExtent,
  proposeAxisBreak,
  spanFromAnchor,
} from "./placedAnnotations";
import {
  type AnchoredTool,
  countPlacedAnnotations,
  type GanttPlacementTool,
  isAnchoredTool,
  isGanttPlacementTool,
  PLACEMENT_PROMPTS,
  PLACEMENT_SECOND_PROMPTS,
  type PlacementTool,
  requiredClicks,
  resolvePlacementTool,
} from "./placementTools";

/** Bubbles from the chart's frame. */
export const PLACEMENT_STATE_EVENT = "plovinta:placement-state";

declare global {
  interface HTMLElementEventMap {
    [PLACEMENT_STATE_EVENT]: CustomEvent<PlacementState & { message?: string; rejected: boolean }>;
  }
}

export interface ClientPoint {
  readonly clientX: number;
  readonly clientY: number;
}

export interface PlacementControllerOptions extends ChartAccess {
  /** The chart's frame. */
  host: HTMLElement;
  /** The value of the value axis under a point. */
  convertClickToValue(clientX: number, clientY: number): number | undefined;
  resolveAxisBreakAnchor(clientX: number, clientY: number): AxisBreakClick | undefined;
  axisBreakStubPx?(from: number, to: number): number | undefined;
  /** The nearest category, for clicks that hit no data point. */
  anchorFromClientPoint(event: ClientPoint): Anchor | undefined;
  placeGantt?(tool: GanttPlacementTool, clientX: number, clientY: number): void;
  onStateChange?(state: PlacementState): void;
}

export interface PlacementState {
  activeTool?: PlacementTool;
  pendingCount: number;
  requiredCount: number;
  counts: Record<PlacementTool, number>;
}

export interface PlacementClick {
  event: ClientPoint;
  /** Context of the part that was clicked. */
  context?: GraphicContext;
}

/**
 * Each change of state replaces this object as a whole, so a rejection also drops a first point
 * that was held.
 */
interface ArmedTool {
  tool: PlacementTool;
  /** The first of two points. */
  from?: Anchor;
  /** Why the last click added nothing. */
  rejection?: string;
}

/**
 * Holds at most one armed tool. Every way of arming goes through #enter and every way of ending
 * through disarm, which keeps the Escape listeners, the body class, the host's data attribute and
 * the announced state in step. Annotations reach the spec through #add alone, apart from Gantt
 * items, which the host places itself.
 */
export class PlacementController {
  readonly #options: PlacementControllerOptions;
  #armed: ArmedTool | undefined;
  #listening = new AbortController();

  constructor(options: PlacementControllerOptions) {
    this.#options = options;
    // Announces the idle state at once, so the table and spec must already be readable when the
    // controller is built.
    this.refresh();
  }

  dispose() {
    this.disarm();
  }

  /** Takes a tool's name or alias. Arming the active tool again disarms it. */
  arm(name: string) {
    const tool = resolvePlacementTool(name);
    if (!tool) return;
    if (tool === this.#armed?.tool) this.disarm();
    else this.#enter({ tool });
  }

  /**
   * Used for the first click of a two-point tool, and open to callers that already know the first
   * point. The next click then gives the second.
   */
  armFromAnchor(tool: AnchoredTool, from: Anchor) {
    this.#enter({ tool, from });
  }

  reject(tool: PlacementTool, rejection: string) {
    this.#enter({ tool, rejection });
  }

  disarm() {
    // Calling this while idle announces nothing.
    if (!this.#armed) return;
    // Cleared before the refresh below, so that the announced state is already idle.
    this.#armed = undefined;
    this.#listening.abort();
    document.body.classList.remove("placing");
    delete this.#options.host.dataset.placementTool;
    this.refresh();
  }

  isActive(): boolean {
    return this.#armed !== undefined;
  }

  getState(): PlacementState {
    const armed = this.#armed;
    return {
      activeTool: armed?.tool,
      pendingCount: armed?.from ? 1 : 0,
      requiredCount: armed ? requiredClicks(armed.tool) : 0,
      counts: countPlacedAnnotations(this.#model),
    };
  }

  /** Announces the state again; the host calls it after every render. */
  refresh() {
    this.#syncState(false);
  }

  /** Returns true when an armed tool took the click. */
  handleClick(click: PlacementClick): boolean {
    if (!this.#armed) return false;
    const { tool, from } = this.#armed;
    const { clientX, clientY } = click.event;
    if (tool === "axisBreak") {
      // The refusal has armed the tool again with its message. Going on to the disarm below would
      // wipe that message at once.
      if (!this.addAxisBreakFromClient(clientX, clientY)) return true;
    } else if (tool === "refLine") {
      this.addRefLineFromClient(clientX, clientY);
    } else if (isGanttPlacementTool(tool)) {
      this.#options.placeGantt?.(tool, clientX, clientY);
    } else {
      const anchor = this.#anchorFromClick(click);
      // The click still counts as taken, and the tool keeps waiting with any first point it has.
      if (!anchor) return true;
      // The first click only stores its point and returns before the disarm; the annotation is
      // built on the second.
      if (!from) {
        this.armFromAnchor(tool, anchor);
        return true;
      }
      const added = anchoredAnnotation(tool, from, anchor, this.#model);
      // Two parts of one stack have no change to show.
      if (!showsAnnotation(this.#model.table, this.#model.spec, added)) return true;
      this.#add(added);
    }
    // Adding has already announced the new counts with the tool still active; this announces the
    // idle state after it.
    this.disarm();
    return true;
  }

  /** Adds an annotation from one point; the other is the next category, for a CAGR the last. */
  addFromAnchor(tool: Exclude<AnchoredTool, "connector">, anchor: Anchor) {
    // There is no span in a chart with fewer than two categories, or for an anchor outside them,
    // and then nothing is added.
    const span = spanFromAnchor(tool, anchor, this.#model.table.categories.length);
    if (span) this.#add(anchoredAnnotation(tool, ...span, this.#model));
  }

  addRefLineFromClient(clientX: number, clientY: number): boolean {
    return this.#addRefLine(this.#options.convertClickToValue(clientX, clientY));
  }

  addMeanRefLine(): boolean {
    const { table, spec } = this.#model;
    return this.#addRefLine(meanOrMedian(table, spec, "mean"), "mean");
  }

  /**
   * Returns whether a break was added. A refusal arms the axis break tool even if none was armed
   * before, so the user's next click can try another place.
   */
  addAxisBreakFromClient(clientX: number, clientY: number, bar?: BarExtent): boolean {
    const click = this.#options.resolveAxisBreakAnchor(clientX, clientY);
    // Gives undefined when the host can't measure the room, and the first proposed break then
    // stands.
    const stubPxOf = (from: number, to: number) => this.#options.axisBreakStubPx?.(from, to);
    const axisBreak = proposeAxisBreak(this.#model, { click, bar, stubPxOf });
    if (axisBreak) this.#add(axisBreak);
    else this.reject("axisBreak", "No room for a break here — click elsewhere");
    return axisBreak !== undefined;
  }

  /**
   * Read anew on each use, so that an annotation just added is part of the next count or check.
   */
  get #model(): ChartModel {
    return { table: this.#options.getTable(), spec: this.#options.getSpec() };
  }

  #enter(armed: ArmedTool) {
    // Must come before the assignment below: listeners are added only on the way from idle to
    // armed. Switching tools or storing a first point keeps the existing ones, so Escape is never
    // handled twice.
    if (!this.#armed) this.#listenForEscape();
    this.#armed = armed;
    document.body.classList.add("placing");
    this.#options.host.dataset.placementTool = armed.tool;
    this.#syncState(armed.rejection !== undefined);
  }

  /** The armed tool uses Escape up, as an open menu does: the same key would otherwise leave the chart. */
  #listenForEscape() {
    // An aborted controller can't be used again, so each armed period gets its own.
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    dismissOn({ panel: this.#options.host, signal, outside: false, onDismiss: () => this.disarm() });
    const stopListeningInFrames = listenKeys((event) => {
      // Keys heard on this page's own document are left to the dismiss handler above; this one
      // covers the other places where keys are listened for.
      if (event.key === "Escape" && event.currentTarget !== document) this.disarm();
    });
    signal.addEventListener("abort", stopListeningInFrames);
  }

  /**
   * Prefers the data point that was hit. Otherwise it takes the nearest category, and if the
   * clicked part belongs to a series without naming a category, that series replaces the one of
   * the nearest anchor.
   */
  #anchorFromClick({ event, context }: PlacementClick): Anchor | undefined {
    const table = this.#options.getTable();
    const clicked = anchorFromContext(context, table);
    if (clicked) return clicked;
    const nearest = this.#options.anchorFromClientPoint(event);
    // The index -1 finds no series, which leaves the nearest anchor as it is.
    const series = table.series[context?.seriesIndex ?? -1];
    return nearest && series ? { ...nearest, seriesId: series.id } : nearest;
  }

  #addRefLine(y: number | undefined, source?: "mean"): boolean {
    // Refuses a point that has no value, and also NaN and infinite results, so no such line gets
    // into the spec.
    if (y === undefined || !Number.isFinite(y)) return false;
    const line: Annotation = { type: "refLine", y, ...(source && { source }) };
    this.#add(withAnnotationDefaults(line, this.#options.getSpec()));
    return true;
  }

  #add(annotation: Annotation) {
    this.#options.updateSpec((spec) => {
      spec.annotations = [...(spec.annotations ?? []), annotation];
    });
    this.refresh();
  }

  /**
   * Sends the event first, then calls the callback. Only the event carries the prompt and the
   * rejected flag; the message is undefined while idle.
   */
  #syncState(rejected: boolean) {
    const state = this.getState();
    const detail = { ...state, message: this.#armed && promptOf(this.#armed), rejected };
    this.#options.host.dispatchEvent(new CustomEvent(PLACEMENT_STATE_EVENT, { bubbles: true, detail }));
    this.#options.onStateChange?.(state);
  }
}

/**
 * A rejection outranks the prompts. The second prompt needs both a stored first point and a tool
 * that works with anchors.
 */
function promptOf({ tool, from, rejection }: ArmedTool): string {
  return (
    rejection ?? (from && isAnchoredTool(tool) ? PLACEMENT_SECOND_PROMPTS[tool] : PLACEMENT_PROMPTS[tool])
  );
}
