import { mergeEdits } from "../../base/mergeEdits";
import type { StyleStore } from "../../deck/storage/styleStore";
import type { Style } from "../../deck/style/styleSchema";

const SAVE_INTERVAL_MS = 1000;

export interface RunSaves {
  /** Stores the reported style, unless one was stored within the last second. */
  report(style: Style): void;
  /** Stores the run's result after all reports, and returns it as stored; undefined when the style was deleted. */
  finish(style: Style): Promise<Style | undefined>;
}

/**
 * Stores a queued run's progress, so that it can be resumed after a quit. What the user has changed since the run got
 * its copy of `started` stays.
 */
export function runSaves(store: StyleStore, started: Style, deleted: AbortSignal): RunSaves {
  let last = started;
  let lastReportAt = Number.NEGATIVE_INFINITY;
  let saving: Promise<unknown> = Promise.resolve();

  // An Undo may bring the style back, but not its run.
  async function save(learned: Style) {
    if (deleted.aborted) return undefined;
    const { updatedAt } = learned;
    const saved = await store.update(learned.id, (stored) => ({
      ...mergeEdits(last, stored, learned),
      updatedAt,
    }));
    last = learned;
    return saved;
  }

  return {
    report(style) {
      if (performance.now() - lastReportAt < SAVE_INTERVAL_MS) return;
      lastReportAt = performance.now();
      saving = saving
        .then(() => save(style))
        .catch((error) => console.warn("[style runs] the progress can't be stored:", error));
    },
    finish: (style) => saving.then(() => save(style)),
  };
}
