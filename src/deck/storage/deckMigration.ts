import { importIntoCloud } from "../../platform/cloud/importLocal";
import { changeTimeOf, cloudRecord, conflictCopy, storeImages, tellListChange } from "./cloudDecks";
import { deckCloud, rememberLastDeck } from "./deckStorage";
import {
  deleteLocalDeck,
  lastLocalDeck,
  listLocalDecks,
  loadLocalDeck,
  localDeckText,
  pruneImages,
} from "./localDecks";

/**
 * Moves the decks that were made on this device without an account into the cloud. Those that can't be read stay
 * where they are, and so do those that the server doesn't take yet.
 */
export async function migrateLocalDecks(): Promise<void> {
  const cloud = deckCloud();
  if (!cloud) return;
  const last = lastLocalDeck();
  const texts = new Map<string, string | null>();
  const items = [];
  for (const { id } of listLocalDecks()) {
    const text = localDeckText(id);
    const record = loadLocalDeck(id);
    if (!record) continue;
    await storeImages(cloud, record);
    texts.set(id, text);
    items.push({ id, data: cloudRecord(record) });
  }
  if (items.length === 0) return;
  const cleanedUp = importIntoCloud(cloud, "deck", items, {
    changedAt: changeTimeOf,
    conflictCopy,
    cleanUp(ids) {
      for (const id of ids) if (localDeckText(id) === texts.get(id)) deleteLocalDeck(id);
      pruneImages();
    },
  });
  if (!cleanedUp) return;
  if (last) rememberLastDeck(last);
  // The cloud store doesn't report this page's own writes, and Home may be showing already.
  tellListChange();
  await cleanedUp;
}
