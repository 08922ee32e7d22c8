import type { Deck } from "../../deck/model/schemas";
import { createButton } from "../../ui/controls/button";
import { chooseFiles } from "../../ui/controls/chooseFile";
import { showToast, type ToastAction, type ToastHandle } from "../../ui/messages/toast";
import { openDialog } from "../../ui/popups/dialog";

/** Reads a .pptx file. Passed along, so that the reader is loaded with the first import. */
export type PresentationReader = (
  bytes: Uint8Array,
  options: { onProgress(done: number, total: number): void; signal: AbortSignal },
) => Promise<{ deck: Deck; warnings: string[] }>;

const ACCEPTED = ".pptx,application/vnd.openxmlformats-officedocument.presentationml.presentation";
/** The reader's title for a presentation that has none. */
const UNTITLED = "Imported deck";

/** Imports that are done sooner say nothing until then. */
const QUIET_MS = 600;

/** Lets the user choose a file. Null when they choose none, or stop the import. `host` shows how far it is. */
export async function readPresentation(
  read: PresentationReader,
  host: Element,
): Promise<{ deck: Deck; message: string; details?: ToastAction } | null> {
  const [file] = await chooseFiles(ACCEPTED);
  if (!file) return null;
  const presentation = await readFollowed(read, new Uint8Array(await file.arrayBuffer()), host);
  if (!presentation) return null;
  const { deck, warnings } = presentation;
  if (warnings.length > 0) console.warn(["PowerPoint import warnings:", ...warnings].join("\n"));
  const title = deck.title === UNTITLED ? file.name.replace(/\.pptx$/i, "") : deck.title;
  const slides = deck.slides.length;
  const counts = [`${slides} slide${slides === 1 ? "" : "s"}`];
  if (warnings.length > 0) counts.push(`${warnings.length} warning${warnings.length === 1 ? "" : "s"}`);
  return {
    deck: { ...deck, title },
    message: `Imported ${counts.join(", ")}`,
    details: warnings.length > 0 ? { label: "Details", run: () => showWarnings(warnings) } : undefined,
  };
}

/** Tells what of the presentation is different now. */
function showWarnings(warnings: readonly string[]) {
  const list = document.createElement("ul");
  list.style.cssText = "display: grid; gap: 6px; margin: 0; padding-left: 18px";
  list.append(
    ...warnings.map((warning) => {
      const item = document.createElement("li");
      item.textContent = warning;
      return item;
    }),
  );
  const ok = createButton({ label: "OK", variant: "primary" });
  const { close } = openDialog({
    title: "What is different now",
    content: list,
    actions: [ok],
    initialFocus: ok,
  });
  ok.addEventListener("click", close);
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
