/*
 * Holds the chart under edit as a pair of models, one in drawn order and one in sheet order, with
 * the permutation that links them. An edit changes a copy of the drawn model and carries the
 * result back to sheet order, while tidying and sorting wait for `settle`; a replaced chart is
 * settled at once. A preview only covers the drawn model and leaves the state alone. States are
 * swapped whole, so a kept reference is enough to return to an earlier chart.
 */
import { plainCopy, samePlain } from "../../base/plainCopy";
import type { ChartModel } from "../../kernel/model/chartModel";
import {
  applyCategoryOrder,
  categoryOrderPermutation,
  orderableCount,
  type Permutation,
  reorderCategories,
} from "../../kernel/values/categoryOrder";
import type { ChartDocument, EditOptions, Step } from "./editorCore";
import { tidyModel } from "./tidyModel";

/**
 * Without an `order`, `drawn` and `sheet` are the same object.
 */
interface DocumentState {
  readonly drawn: ChartModel;
  readonly sheet: ChartModel;
  readonly order: Permutation | undefined;
}

export interface DocumentHooks {
  /** The chart is to be drawn again. */
  onChange(atOnce: boolean): void;
  /** A step begins or has ended: what was edited until now makes an undo entry. */
  onStepBoundary(): void;
}

export class EditedDocument implements ChartDocument {
  hasUserEdited = false;

  /**
   * Not readonly, because `modelAfter` swaps in silent hooks for a while.
   */
  #hooks: DocumentHooks;
  readonly #openSteps = new Set<Step>();
  #state: DocumentState;
  /** Edited, and not yet tidied and sorted again. */
  #isUnsettled = false;
  #preview: { drawn: ChartModel; onEnd?: () => void } | undefined;

  constructor(sheet: ChartModel, hooks: DocumentHooks) {
    this.#hooks = hooks;
    this.#state = settledState(sheet);
  }

  get drawn(): ChartModel {
    return this.#preview?.drawn ?? this.#state.drawn;
  }

  get sheet(): ChartModel {
    return this.#state.sheet;
  }

  get order(): Permutation | undefined {
    return this.#state.order;
  }

  get hasOpenStep(): boolean {
    return this.#openSteps.size > 0;
  }

  edit(change: (draft: ChartModel) => void, options?: EditOptions) {
    // Comes before the state is read, so that whatever `onEnd` changes is part of `before`.
    this.#dropPreview();
    const before = this.#state;
    const draft = plainCopy(before.drawn);
    change(draft);
    // Gives back `before.drawn` itself when the change altered nothing, which the identity test
    // below relies on.
    const drawn = sharingWith(before.drawn, draft);
    if (drawn !== before.drawn) {
      const isSameKind = (drawn.spec.type === "donut") === (before.drawn.spec.type === "donut");
      // The old permutation fits only the same number of entries, and a donut counts series
      // instead of categories. With an order of length 4 and a fifth category added, the order is
      // dropped and the drawn model becomes the sheet too.
      const order = isSameKind && before.order?.length === orderableCount(drawn) ? before.order : undefined;
      const sheet = order ? sharingWith(before.sheet, reorderCategories(drawn, order)) : drawn;
      this.#state = { drawn, sheet, order };
      this.#isUnsettled = true;
    }
    this.#changed(options);
  }

  replace(sheet: ChartModel, options?: EditOptions) {
    this.#dropPreview();
    this.#state = settledState(sheet, this.#state);
    this.#isUnsettled = false;
    this.#changed(options);
  }

  /** The chart, in sheet order, as these edits would leave it. They aren't made, drawn or recorded. */
  modelAfter(edits: () => void): ChartModel {
    // The edits run on this very object, so all that they may replace is kept here and put back
    // even if they throw.
    const present = {
      hooks: this.#hooks,
      state: this.#state,
      isUnsettled: this.#isUnsettled,
      preview: this.#preview,
      hasUserEdited: this.hasUserEdited,
    };
    this.#hooks = { onChange() {}, onStepBoundary() {} };
    // Cleared without `onEnd`, since the preview comes back afterwards.
    this.#preview = undefined;
    try {
      edits();
      this.settle();
      return this.sheet;
    } finally {
      this.#hooks = present.hooks;
      this.#state = present.state;
      this.#isUnsettled = present.isUnsettled;
      this.#preview = present.preview;
      this.hasUserEdited = present.hasUserEdited;
    }
  }

  beginStep(): Step {
    this.endPreview();
    this.#hooks.onStepBoundary();
    const before = this.sheet;
    const step: Step = {
      commit: () => {
        // `delete` is true only for the first call, so a later commit or cancel does nothing.
        if (this.#openSteps.delete(step)) this.#hooks.onStepBoundary();
      },
      cancel: () => {
        if (this.#openSteps.delete(step)) this.replace(before, { atOnce: true, isUserEdit: false });
      },
    };
    this.#openSteps.add(step);
    return step;
  }

  commitOpenSteps() {
    for (const step of this.#openSteps) step.commit();
  }

  preview(change: (draft: ChartModel) => void, onEnd?: () => void) {
    // Starts from the state, not from the shown preview, so successive previews don't add up.
    const drawn = plainCopy(this.#state.drawn);
    change(drawn);
    this.#preview = { drawn, onEnd };
    this.#hooks.onChange(false);
  }

  endPreview() {
    if (!this.#preview) return;
    this.#dropPreview();
    this.#hooks.onChange(false);
  }

  /** Tidies and sorts what was edited. */
  settle() {
    if (!this.#isUnsettled) return;
    this.#isUnsettled = false;
    this.#state = settledState(this.sheet, this.#state);
  }

  #dropPreview() {
    const ended = this.#preview;
    // Cleared before the callback, which thus sees the real chart and can't end the same preview
    // twice.
    this.#preview = undefined;
    ended?.onEnd?.();
  }

  #changed({ atOnce = false, isUserEdit = true }: EditOptions = {}) {
    this.hasUserEdited ||= isUserEdit;
    this.#hooks.onChange(atOnce);
  }
}

function settledState(given: ChartModel, before?: DocumentState): DocumentState {
  // `tidyModel` works in place, so it gets a copy and the given model stays as it was.
  const tidied = plainCopy({ table: given.table, spec: given.spec });
  tidyModel(tidied);
  const sheet = sharingWith(before?.sheet, tidied);
  const order = categoryOrderPermutation(sheet.table, sheet.spec);
  return {
    sheet,
    order,
    drawn: order ? sharingWith(before?.drawn, applyCategoryOrder(sheet, order)) : sheet,
  };
}

/** `next`, with the table and the spec of `before` where they hold the same: others see changes by identity. */
function sharingWith(before: ChartModel | undefined, next: ChartModel): ChartModel {
  if (!before) return next;
  const table = samePlain(before.table, next.table) ? before.table : next.table;
  const spec = samePlain(before.spec, next.spec) ? before.spec : next.spec;
  // An edit of the spec alone gives a new model that still holds the old table object.
  return table === before.table && spec === before.spec ? before : { table, spec };
}
