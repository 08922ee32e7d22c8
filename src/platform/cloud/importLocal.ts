import { sha256Hex } from "../../base/digest";
import { fieldsOf } from "../../base/fieldsOf";
import type { CloudStore } from "./syncTypes";

export interface ImportOptions {
  /** When a document was last changed; documents of the same time are the same. */
  changedAt?(data: unknown): string | undefined;
  /**
   * A local document that differs from the cloud's under the same id becomes this document, under the id given.
   * Without it the cloud's stands.
   */
  conflictCopy?(data: unknown, id: string): unknown;
  /** Removes local documents, once the server has them. */
  cleanUp(ids: string[]): Promise<void> | void;
}

/** Which local documents went to the cloud as they are, by kind and id, with the time of their last change. */
const MOVED_KEY = "pvs:moved:v1";
const CHECK_MS = 500;
const MOST_CHECKS = 60;

/**
 * Moves documents from this page's storage into the cloud. Null while it isn't known what the cloud has; else a
 * promise that settles when the local ones are removed, as far as the server has confirmed them. The others stay
 * for the next time.
 */
export function importIntoCloud(
  cloud: CloudStore,
  kind: string,
  items: readonly { id: string; data: unknown }[],
  { changedAt = () => undefined, conflictCopy, cleanUp }: ImportOptions,
): Promise<void> | null {
  if (cloud.importLocal(kind, []) === null) return null;
  /** By the local document's id: the cloud's document that holds it. */
  const targets = new Map<string, string>();
  for (const { id, data } of items) {
    if (cloud.isDeleted(kind, id)) continue; // neither revived nor thrown away
    const time = changedAt(data) ?? "";
    const stored = cloud.get(kind, id);
    const mark = `${kind}/${id}`;
    const isMoved = movedDocuments()[mark] === time;
    if (!stored || (changedAt(stored.data) ?? "") === time || isMoved || !conflictCopy) {
      cloud.importLocal(kind, [{ id, data }]);
      noteMoved(mark, time);
      targets.set(id, id);
    } else {
      // The same id each time: an import that was cut short doesn't leave two copies.
      const copyId = `${kind}-${sha256Hex(id + time).slice(0, 8)}`;
      cloud.importLocal(kind, [{ id: copyId, data: conflictCopy(data, copyId) }]);
      targets.set(id, copyId);
    }
  }
  return cleanUpWhenSent();

  async function cleanUpWhenSent() {
    const unsent = () => [...targets].filter(([, target]) => cloud.get(kind, target)?.dirty);
    for (let checks = 0; unsent().length > 0 && checks < MOST_CHECKS; checks++) {
      await cloud.flush();
      if (unsent().length > 0) await new Promise((resolve) => setTimeout(resolve, CHECK_MS));
    }
    for (const [id] of unsent()) targets.delete(id);
    if (targets.size === 0) return;
    await cleanUp([...targets.keys()]);
    for (const id of targets.keys()) noteMoved(`${kind}/${id}`, undefined);
  }
}

function movedDocuments(): Record<string, unknown> {
  try {
    return fieldsOf(JSON.parse(localStorage.getItem(MOVED_KEY) ?? "{}"));
  } catch {
    return {};
  }
}

function noteMoved(mark: string, time: string | undefined): void {
  try {
    const { [mark]: _, ...others } = movedDocuments();
    localStorage.setItem(
      MOVED_KEY,
      JSON.stringify(time === undefined ? others : { ...others, [mark]: time }),
    );
  } catch {
    // Without the mark a document may come into the cloud twice, as a copy.
  }
}
