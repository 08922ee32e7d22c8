import type { Point } from "../../base/rect";
import type { GraphicId } from "../../chart/graphicId";
import { valueAtPath } from "../../chartToolbar/properties/modelTyping";
import type { GraphicContext } from "../../chartView/chartViewState";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { DrawnPart, EditorEvent, SelectedPart, Selection, Typing } from "./editorCore";

export interface SelectionHooks {
  emit(event: EditorEvent): void;
  isDragging(): boolean;
  cancelDrag(): void;
}

export class PartSelection implements Selection {
  parts: ReadonlyMap<GraphicId, DrawnPart> = new Map();
  focused: readonly SelectedPart[] = [];
  primary: SelectedPart | undefined;
  hoveredId: GraphicId | undefined;
  pointer: Point | undefined;
  typing: Typing | undefined;

  readonly #hooks: SelectionHooks;

  constructor(hooks: SelectionHooks) {
    this.#hooks = hooks;
  }

  set(focused: readonly SelectedPart[], primary: SelectedPart | undefined = focused[0]) {
    if (focused.length === 0 && this.focused.length === 0) return;
    this.focused = focused;
    this.primary = primary;
    this.hover(undefined);
    this.#hooks.emit("selection");
  }

  clear() {
    this.cancelLabelTyping();
    this.#hooks.cancelDrag();
    this.set([]);
  }

  setTyping(typing: Typing | undefined) {
    this.typing = typing;
    this.#hooks.emit("typing");
  }

  cancelLabelTyping() {
    if (this.typing?.kind === "label") this.typing.cancel();
  }

  hover(id: GraphicId | undefined, pointer?: Point) {
    this.pointer = pointer ?? this.pointer;
    const hoveredId = id !== undefined && this.parts.has(id) && !this.#hooks.isDragging() ? id : undefined;
    if (hoveredId !== this.hoveredId) {
      this.hoveredId = hoveredId;
      this.#hooks.emit("hover");
    }
    if (pointer) this.#hooks.emit("pointer");
  }

  /** Takes the parts of a new paint. A selected part that is gone keeps its old id and context. */
  rebind(parts: ReadonlyMap<GraphicId, DrawnPart>) {
    this.parts = parts;
    let firstByKey: Map<string, DrawnPart> | undefined;
    const follow = (selected: SelectedPart): SelectedPart => {
      // The id is tried first: the parts of one annotation share a key, and a series that has moved has another.
      let part = parts.get(selected.id);
      if (part?.context.path.join("/") !== selected.context.path.join("/")) {
        firstByKey ??= new Map(
          [...parts.values()].reverse().map((each) => [focusContextKey(each.context), each]),
        );
        part = firstByKey.get(focusContextKey(selected.context));
      }
      return part ? { ...selected, id: part.item.id, context: part.context } : selected;
    };
    const primaryIndex = this.primary ? this.focused.indexOf(this.primary) : 0;
    this.focused = this.focused.map(follow);
    this.primary = this.focused[Math.max(0, primaryIndex)];
    this.hover(this.hoveredId);
  }

  /**
   * Deselects parts whose list entry was removed by an undo: an edit of one would store a fragment there. After an undo
   * this holds for an axis that is no longer drawn, too.
   */
  releaseRemoved(model: ChartModel, { isUndone = false } = {}) {
    const isRemoved = ({ id, context: { path, selectionCategory } }: SelectedPart) => {
      if (this.parts.has(id)) return false;
      const entry = path.findIndex((key) => typeof key === "number");
      if (entry < 0) return isUndone && selectionCategory === "axis";
      return valueAtPath(model, path.slice(0, entry + 1)) === undefined;
    };
    const kept = this.focused.filter((part) => !isRemoved(part));
    if (kept.length < this.focused.length)
      this.set(
        kept,
        kept.find((part) => part === this.primary),
      );
  }
}

/** Names a drawn part across paints, which may give it another id. */
const focusContextKey = ({ path, categoryIndex, seriesIndex, instanceIndex }: GraphicContext) =>
  [path.join("/"), categoryIndex, seriesIndex, instanceIndex].join("|");
