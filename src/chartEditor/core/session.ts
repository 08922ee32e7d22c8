import { plainCopy } from "../../base/plainCopy";
import { type Rect, sameRect } from "../../base/rect";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { Stage } from "./editorCore";
import type { FrameChangeReason } from "./frame/resizeableBox";
import type { EditHistory } from "./history";
import { hostToMount, mountToHost } from "./hostView";
import { tidyModel } from "./tidyModel";

const MOVED_PX = 3;
const TURNED_DEGREES = 0.5;

/** The state that a host keeps to continue a history in a later editor of the same chart. */
export interface ChartEditSession {
  undo: ChartModel[];
  redo: ChartModel[];
  baseline: ChartModel & { rect: Rect; rotation: number };
}

/** Knows what the chart and its frame were when editing began. The frame is no part of the undo history. */
export class Session {
  /** Stays set when the edits are undone. */
  isEditedSinceMount = false;

  readonly #history: EditHistory;
  readonly #stage: Stage;
  /** In the host's units, which don't change with the zoom. */
  #rect: Rect;
  #rotation: number;
  /** Until the user has moved the frame, the baseline follows it. */
  #isRectLocked = false;

  constructor(history: EditHistory, stage: Stage) {
    this.#history = history;
    this.#stage = stage;
    this.#rect = mountToHost(stage.box.getRect(), stage.hostView);
    this.#rotation = stage.box.getRotation();
  }

  get hasUnsavedChanges(): boolean {
    return this.#history.differsFromBaseline || this.hasMoved;
  }

  /** Whether the frame has another place, size or rotation. */
  get hasMoved(): boolean {
    const { box, hostView } = this.#stage;
    const turn = Math.abs(box.getRotation() - this.#rotation) % 360;
    return (
      Math.min(turn, 360 - turn) > TURNED_DEGREES ||
      !sameRect(box.getRect(), hostToMount(this.#rect, hostView), MOVED_PX)
    );
  }

  noteFrame(rect: Rect, reason: FrameChangeReason) {
    if (reason === "move" || reason === "resize") {
      this.#isRectLocked = true;
      this.isEditedSinceMount = true;
    } else if (!this.#isRectLocked) this.#rect = mountToHost(rect, this.#stage.hostView);
  }

  snapshot(): ChartEditSession {
    const { undo, redo, baseline } = this.#history.state;
    const rect = hostToMount(this.#rect, this.#stage.hostView);
    return plainCopy({ undo, redo, baseline: { ...baseline, rect, rotation: this.#rotation } });
  }

  /** The chart stays as it is; undo leads back through the session's entries. */
  restore(session: ChartEditSession) {
    const { undo, redo, baseline } = plainCopy(session);
    const { rect, rotation, ...model } = baseline;
    tidyModel(model);
    this.#history.state = { undo, redo, baseline: model };
    this.#rect = mountToHost(rect, this.#stage.hostView);
    this.#rotation = rotation;
    this.#isRectLocked = true;
  }
}
