import type { Deck } from "../../deck/model/schemas";
import { chooseFiles } from "../../ui/chooseFile";

/** Reads a .pptx file. Passed along, so that the reader is loaded with the first import. */
export type PresentationReader = (bytes: Uint8Array) => Promise<{ deck: Deck; warnings: string[] }>;

const ACCEPTED = ".pptx,application/vnd.openxmlformats-officedocument.presentationml.presentation";
/** The reader's title for a presentation that has none. */
const UNTITLED = "Imported deck";

/** Lets the user choose a file. Null when they choose none. */
export async function readPresentation(
  read: PresentationReader,
): Promise<{ deck: Deck; message: string } | null> {
  const [file] = await chooseFiles(ACCEPTED);
  if (!file) return null;
  const { deck, warnings } = await read(new Uint8Array(await file.arrayBuffer()));
  if (warnings.length > 0) console.warn(["PowerPoint import warnings:", ...warnings].join("\n"));
  const title = deck.title === UNTITLED ? file.name.replace(/\.pptx$/i, "") : deck.title;
  const slides = deck.slides.length;
  const counts = [`${slides} slide${slides === 1 ? "" : "s"}`];
  if (warnings.length > 0) counts.push(`${warnings.length} warning${warnings.length === 1 ? "" : "s"}`);
  return { deck: { ...deck, title }, message: `Imported ${counts.join(", ")}` };
}
