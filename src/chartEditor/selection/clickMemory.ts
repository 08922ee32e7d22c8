import type { GraphicId } from "../../chart/graphicId";
import type { ClientPoint, EditorCore } from "../core/editorCore";

/** Details of the clicks that made the selection, kept until it changes. */
export interface ClickMemory {
  /** The start of a range that is extended with Shift. */
  rangeAnchorId?: GraphicId;
  /** The point at which the actions of the selection put a new line or break. */
  lastContextClickPoint?: ClientPoint;
  /** When a tool last placed something on a Gantt chart's timeline, as `performance.now` counts. */
  lastGanttPlacementAt?: number;
}

export function createClickMemory(core: EditorCore): ClickMemory {
  const memory: ClickMemory = {};
  core.on("selection", () => {
    if (core.selection.primary) return;
    memory.rangeAnchorId = undefined;
    memory.lastContextClickPoint = undefined;
  });
  return memory;
}
