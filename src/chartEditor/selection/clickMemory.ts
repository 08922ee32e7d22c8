import type { GraphicId } from "../../chart/graphicId";
import type { ClientPoint, EditorCore } from "../core/editorCore";

/** What the clicks that made the selection leave behind. It ends with the selection. */
export interface ClickMemory {
  /** Where a range with Shift starts. */
  rangeAnchorId?: GraphicId;
  /** Where the actions of the selection put a new line or break. */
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
