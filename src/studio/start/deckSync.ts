import { tellListChange } from "../../deck/storage/cloudDecks";
import { migrateLocalDecks } from "../../deck/storage/deckMigration";
import { bindDeckCloud, lastDeckId, prefetchDeckBlobs } from "../../deck/storage/deckStorage";
import { ensureActiveStyle } from "../../deck/storage/styleStore";
import { recoverUnsavedEdits } from "../../deck/storage/unsavedEdits";
import { cloud } from "../../platform/cloud/cloud";
import { userState } from "../../platform/userState";

/** Longest wait for the decks of an account, if this device has none yet. */
const SYNC_WAIT_MS = 4_000;
/** Longest wait for the styles, which are available at once if this device has them. */
const SHORT_WAIT_MS = 300;

/**
 * Settles when there is a deck to show. If this device has one, it doesn't wait for the service: newer versions arrive
 * in the open deck.
 */
export async function startDeckSync(): Promise<void> {
  bindDeckCloud(cloud);
  const ready = cloud.ready();
  // The first reply of a service without decks causes no other event for Home.
  void tried(ready.then(tellListChange));
  void tried(ready.then(migrateLocalDecks).then(() => prefetchDeckBlobs()));
  void tried(userState.start());

  const style = ensureActiveStyle();
  await tried(recoverUnsavedEdits(cloud.loaded()));
  if (lastDeckId() === undefined) await within(SYNC_WAIT_MS, ready);
  const last = lastDeckId();
  // Home covers the deck, so its pictures may load later.
  if (last) void tried(prefetchDeckBlobs([last]));
  await within(SHORT_WAIT_MS, style);
}

/** Settles with the work, but in time. */
function within(ms: number, work: Promise<unknown>): Promise<unknown> {
  return Promise.race([tried(work), new Promise((resolve) => setTimeout(resolve, ms))]);
}

/** Whatever fails here, the window opens. */
function tried(work: Promise<unknown>): Promise<unknown> {
  return work.catch((error) => console.warn("[studio] a part of the start failed:", error));
}
