/*
 * Fills the page's IndexedDB with decks of pictures. Decks and hashes are made here and handed to
 * a function that runs in the page, where one picture is drawn and stored under all hashes. Slides
 * refer to their pictures by hash, so both sides must use the same list.
 */
import type { Page } from "playwright";
import { newDeck, newSlide } from "../../src/deck/model/factories";
import type { ImageElement } from "../../src/deck/model/schemas";
import { blobReference } from "../../src/platform/cloud/blobRefs";

const SLIDES_PER_DECK = 8;

/**
 * Writes decks with a different photo on every slide directly into the signed-in user's database on this device, in
 * the state that a sync leaves. The page shows them after its next start.
 */
export async function storePictureDecks(page: Page, count: number): Promise<void> {
  const decks = Array.from({ length: count }, (_, deckIndex) => {
    // The numbers run on from deck to deck, which keeps the hashes unique: deck 2, slide 3 gives
    // 19, padded to 64 digits.
    const hashes = Array.from({ length: SLIDES_PER_DECK }, (_, slideIndex) =>
      String(deckIndex * SLIDES_PER_DECK + slideIndex).padStart(64, "0"),
    );
    const slides = hashes.map((hash) => newSlide({ elements: [photo(hash)] }));
    return { hashes, deck: newDeck({ title: `Site visit ${deckIndex + 1}`, slides }) };
  });
  await page.evaluate(async (stored) => {
    const canvas = new OffscreenCanvas(1280, 720);
    const pen = canvas.getContext("2d")!;
    for (let dot = 0; dot < 4000; dot++) {
      pen.fillStyle = `hsl(${Math.random() * 360} 60% 50%)`;
      pen.fillRect(Math.random() * 1280, Math.random() * 720, 30, 30);
    }
    const picture = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.8 });

    // Opened without a version number, so an existing database keeps its version. The name depends
    // on the user stored in localStorage.
    const opening = indexedDB.open(`pv-cloud:${localStorage.getItem("pv-cloud:last-user")}`);
    await new Promise((opened) => opening.addEventListener("success", opened));
    // One transaction for both stores. The loop contains no await, because a transaction left idle
    // would commit before the remaining records were put.
    const transaction = opening.result.transaction(["docs", "blobs"], "readwrite");
    for (const { deck, hashes } of stored) {
      const { id, title, updatedAt } = deck;
      const text = JSON.stringify({ deck, versions: [], title });
      const state = { ownerId: null, teamId: null, deletedAt: null, rev: 1, dirty: false };
      transaction
        .objectStore("docs")
        .put({ kind: "deck", id, text, updatedAt, ...state }, JSON.stringify(["deck", id]));
      // The bytes after its end make each picture a different one.
      for (const hash of hashes)
        transaction.objectStore("blobs").put(new Blob([picture, hash], picture), hash);
    }
    // Waits for the commit, so that a restart right afterwards finds the decks.
    await new Promise((written) => transaction.addEventListener("complete", written));
    opening.result.close();
  }, decks);
}

/**
 * Covers the whole slide of 960 × 540.
 */
function photo(hash: string): ImageElement {
  return { kind: "image", id: "photo", src: blobReference(hash), fit: "cover", x: 0, y: 0, w: 960, h: 540 };
}
