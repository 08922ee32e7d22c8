import type { Deck } from "../../deck/model/schemas";
import { deckNameOfFile, pickPptxFiles } from "../../slides/pickPptxFiles";
import { showToast, type ToastHandle } from "../../ui/messages/toast";

/** Reads a .pptx file. Passed along, so that the reader is loaded with the first import. */
export type PresentationReader = (
  bytes: Uint8Array,
  options: { onProgress(done: number, total: number): void; signal: AbortSignal },
) => Promise<{ deck: Deck; warnings: string[] }>;

/** The reader's title for a presentation that has none. */
const UNTITLED = "Imported deck";

/** Imports that are done sooner say nothing until then. */
const QUIET_MS = 600;

/** Lets the user choose a file. Null when they choose none, or stop the import. `host` shows how far it is. */
export async function readPresentation(
  read: PresentationReader,
  host: Element,
): Promise<{ deck: Deck; message: string } | null> {
  const [file] = await pickPptxFiles({ multiple: false });
  if (!file) return null;
  const presentation = await readFollowed(read, new Uint8Array(await file.arrayBuffer()), host);
  if (!presentation) return null;
  const { deck, warnings } = presentation;
  if (warnings.length > 0) console.warn(["PowerPoint import warnings:", ...warnings].join("\n"));
  const title = deck.title === UNTITLED ? deckNameOfFile(file.name) : deck.title;
  const slides = deck.slides.length;
  const counts = [`${slides} slide${slides === 1 ? "" : "s"}`];
  if (warnings.length > 0) counts.push(`${warnings.length} warning${warnings.length === 1 ? "" : "s"}`);
  return {
    deck: { ...deck, title },
    message: `Imported ${counts.join(", ")}`,
  };
}

async function readFollowed(read: PresentationReader, bytes: Uint8Array, host: Element) {
  const start = performance.now();
  const stop = new AbortController();
  let toast: ToastHandle | undefined;
  const onProgress = (done: number, total: number) => {
    if (performance.now() - start < QUIET_MS) return;
    const message = `Importing slide ${Math.min(done + 1, total)} of ${total}`;
    toast ??= showToast({
      look: "snackbar",
      host,
      message,
      durationMs: 3_600_000,
      action: { label: "Stop", run: () => stop.abort() },
    });
    toast.el.querySelector(".pv-snackbar__label")!.textContent = message;
  };
  try {
    return await read(bytes, { onProgress, signal: stop.signal });
  } catch (error) {
    if (stop.signal.aborted) return null;
    throw error;
  } finally {
    toast?.dismiss();
  }
}
