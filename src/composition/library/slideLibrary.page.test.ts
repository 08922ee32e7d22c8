/*
 * Adds two slides through one library object, removes one, and reads both ids through a second
 * object. The second has no list in memory yet, so what it finds must come from storage. The last
 * removal leaves the database without the entry.
 */
import { expect, test } from "vitest";
import { shape } from "../../deck/components/samples";
import { newDeck, newSlide } from "../../deck/model/factories";
import { libraryEntriesFromDeck } from "./libraryEntry";
import { SlideLibrary } from "./slideLibrary";

test("slides stay in the browser's database for the next page", async () => {
  const slides = ["a", "b"].map((id) => newSlide({ elements: [shape(id, 0, 0, 99, 99)] }));
  const [kept, removed] = libraryEntriesFromDeck(newDeck({ slides }));
  const library = new SlideLibrary();
  await library.add([kept, removed]);
  await library.remove([removed.id]);
  const next = new SlideLibrary();
  expect([await next.get(kept.id), await next.get(removed.id)]).toEqual([kept, undefined]);
  await next.remove([kept.id]);
});
