import type { ChartElement, Frame } from "../../deck/model/schemas";
import type { StudioController } from "../studioController";
import type { CanvasView } from "./canvasView";
import type { SelectionLayer } from "./selectionLayer";

export interface SlideCanvasOptions {
  /** Draws nothing until `setActive(true)`: for a start under Home. */
  startsInactive?: boolean;
  /** The user double-clicked a chart. */
  openChartEditor?: (elementId: string) => void;
  /** The user pressed the slide with the sticker tool; the point is on the slide. */
  placeSticker?: (point: { x: number; y: number }) => void;
  /** Further rows for the menu of a single chart. */
  chartMenuItems?: (chart: ChartElement) => readonly HTMLElement[];
}

export type CanvasActivity = "gesture" | "text" | "cell";

/** The members of the canvas that gestures and editors use. */
export interface CanvasParts {
  readonly controller: StudioController;
  readonly options: SlideCanvasOptions;
  /** Receives the pointer; has the focus while nothing is edited. */
  readonly field: HTMLElement;
  readonly stage: HTMLElement;
  readonly view: CanvasView;
  readonly selection: SelectionLayer;
  readonly signal: AbortSignal;
  /** The element as it is drawn now. */
  nodeFor(elementId: string): HTMLElement | null;
  /** Draws the slide, or later when something is under way. */
  paint(): void;
  /** Shows elements at other places than the deck's until the next paint. */
  previewBoxes(boxes: ReadonlyMap<string, Frame>): void;
  /**
   * Holds paints back until the returned function is called. That one first runs `finish`, which may change the
   * deck, and then a paint that is still owed.
   */
  begin(activity: CanvasActivity): (finish: () => void) => void;
  isDoing(activity: CanvasActivity): boolean;
}
