import { userState } from "../../agent/userState";
import { cloud } from "../../deck/cloud/cloud";
import { migrateLocalDecks } from "../../deck/storage/deckMigration";
import { bindDeckCloud, lastDeckId, prefetchDeckBlobs } from "../../deck/storage/deckStorage";
import { ensureActiveStyle } from "../../deck/storage/styleStore";
import { recoverUnsavedEdits } from "../../deck/storage/unsavedEdits";

const SYNC_WAIT_MS = 4_000;
/** With decks on this device already, the window rather opens; what is newer elsewhere arrives in the open deck. */
const SHORT_WAIT_MS = 500;

/** Settles when the deck to reopen can be shown, in any case after a few seconds. */
export async function startDeckSync(): Promise<void> {
  bindDeckCloud(cloud);
  const ready = cloud.ready();
  ready
    .then(migrateLocalDecks)
    .then(() => prefetchDeckBlobs())
    .catch((error) => console.warn("[studio] decks of this device aren't in the cloud yet:", error));

  const patience = pause(SYNC_WAIT_MS);
  const settled = (work: Promise<unknown>) => Promise.race([work.catch(logged), patience]);
  await settled(cloud.loaded());
  if (cloud.synced()) await settled(Promise.race([ready, pause(SHORT_WAIT_MS)]));
  else await settled(ready);
  await settled(recoverUnsavedEdits());
  if (cloud.status() === "signed-out") return;
  await settled(userState.start());
  const last = lastDeckId();
  await settled(last ? prefetchDeckBlobs([last]) : ensureActiveStyle());
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

function logged(error: unknown): void {
  console.warn("[studio] a part of the start failed:", error);
}
