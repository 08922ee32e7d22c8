import type { StyleStore } from "../../deck/storage/styleStore";
import type { Style } from "../../deck/style/styleSchema";

const SAVE_INTERVAL_MS = 1000;

export interface RunSaves {
  /** Stores the reported style, unless one was stored within the last second. */
  report(style: Style): void;
  /** Stores the run's result after all reports, and returns it as stored; undefined when the style was deleted. */
  finish(style: Style): Promise<Style | undefined>;
}

/** Stores a queued run's progress, so that it can be resumed after a quit. */
export function runSaves(store: StyleStore, deleted: AbortSignal): RunSaves {
  let lastReportAt = Number.NEGATIVE_INFINITY;
  let saving: Promise<unknown> = Promise.resolve();

  // An Undo may bring the style back, but not its run.
  const save = async (learned: Style) =>
    deleted.aborted ? undefined : store.update(learned.id, (stored) => withUserEdits(learned, stored));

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

/** The user may rename and describe a style while it is learned. */
function withUserEdits(learned: Style, { name, description, company }: Style): Style {
  return { ...learned, name, description, company: { ...company, tone: learned.company.tone } };
}
