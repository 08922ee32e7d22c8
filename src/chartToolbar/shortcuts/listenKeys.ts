export interface ListenKeysOptions {
  /** True unless given. */
  capture?: boolean;
  type?: "keydown" | "keyup";
}

/** A document editor that hosts the chart keeps the keyboard in a hidden frame of this class. */
const TEXT_EVENT_FRAME = "iframe.docs-texteventtarget-iframe";

/** Listens to keys in the page and in the host's text-event frames. Returns the function that stops it. */
export function listenKeys(
  listener: (event: KeyboardEvent) => void,
  { capture = true, type = "keydown" }: ListenKeysOptions = {},
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  // A function of its own for each hook, so that adding it to a document twice counts once.
  const onKey = (event: KeyboardEvent) => listener(event);
  const listenInFrames = () => {
    for (const frame of document.querySelectorAll<HTMLIFrameElement>(TEXT_EVENT_FRAME)) {
      frame.contentDocument?.addEventListener(type, onKey, { capture, signal });
    }
  };
  document.addEventListener(type, onKey, { capture, signal });
  listenInFrames();
  // Every frame that is added or reloaded fires "load", which is seen here while it is captured.
  document.addEventListener("load", listenInFrames, { capture: true, signal });
  return () => listening.abort();
}
