// The two ways to add slides to the reference library. Each shows the user its result.
import { libraryEntriesFromDeck } from "../../composition/library/libraryEntry";
import { slideLibrary } from "../../composition/library/slideLibrary";
import { parseDeck } from "../../deck/model/parseDeck";
import type { Deck } from "../../deck/model/schemas";
import { styleName } from "../../deck/style/styleName";
import type { Style } from "../../deck/style/styleSchema";
import { deckNameOfFile } from "../../slides/pickPptxFiles";

type Toast = (message: string) => void;

/** Reads the files one after the other; if one fails, the others are still read. */
export async function addPresentations(
  files: readonly File[],
  style: Style | undefined,
  toast: Toast,
): Promise<void> {
  for (const file of files) {
    try {
      // Loaded on demand, so the importer costs nothing until a file is read. Inside the try, a
      // failed load of that code is also reported for the file at hand.
      const { importPptx } = await import("../../slides/pptxRead/importPptx");
      const { deck } = await importPptx(new Uint8Array(await file.arrayBuffer()));
      // The file name replaces the deck's own title and becomes the deck name of the entries:
      // "Q3.PPTX" is listed as "Q3".
      await addDeck({ ...parseDeck(deck), title: deckNameOfFile(file.name) }, style, toast);
    } catch (error) {
      console.warn("[studio] library import failed", error);
      toast((error instanceof Error && error.message) || `Could not import ${file.name}`);
    }
  }
}

/**
 * Without a style the entries get no style id and are reported as Unassigned. All slides of the
 * deck go into one add call. A failed write is caught and shown here, so addPresentations sees no
 * error and shows no second message for that file.
 */
export async function addDeck(deck: Deck, style: Style | undefined, toast: Toast): Promise<void> {
  const entries = libraryEntriesFromDeck(deck, deck.title, style?.id);
  if (entries.length === 0) return toast("That deck has no slides with content");
  try {
    await slideLibrary().add(entries);
    const count = `${entries.length} ${entries.length === 1 ? "slide" : "slides"}`;
    toast(`Added ${count} to ${style ? styleName(style) : "Unassigned"}`);
  } catch (error) {
    console.warn("[studio] the library could not be written", error);
    toast("Browser storage is full, nothing was added");
  }
}
