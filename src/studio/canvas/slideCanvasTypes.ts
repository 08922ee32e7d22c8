import type { Frame } from "../../deck/model/schemas";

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
  /** Hides an element while the chart editor covers it; null releases it. */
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
  /** Called with `isBusy()` when a gesture or a text edit starts or ends. */
  onGesture(listener: (busy: boolean) => void): () => void;
  setBoard(on: boolean): void;
  /** `from` is the screen rectangle that the slide grows out of. */
  setActive(on: boolean, from?: DOMRect): void;
  dispose(): void;
}
