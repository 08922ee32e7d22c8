// Runs in the application's pages before their own scripts and gives them `plovintaDesktop`.
import type { DesktopBridge, FileToSave } from "../src/platform/desktopBridge";

declare const plovintaStart: { platform: string; dev: boolean };
declare global {
  /** The way to the desktop process, there until this script has taken it. */
  var plovintaCall: ((message: string) => void) | undefined;
  /** The desktop process calls this with its replies and events. */
  var plovintaReceive: (text: string) => void;
}

type Incoming = { event: string; value: unknown } | { id: number; value?: unknown; error?: string };

const call = globalThis.plovintaCall!;
delete globalThis.plovintaCall;

/**
 * The requests that have no reply yet, by id. An entry leaves the map when its reply arrives.
 */
const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
const listeners = new Map<string, ((value: unknown) => void)[]>();
let lastId = 0;

globalThis.plovintaReceive = (text) => {
  const message = JSON.parse(text) as Incoming;
  if ("event" in message) {
    // An event that nobody listens to yet is dropped, not kept for later.
    for (const listener of listeners.get(message.event) ?? []) listener(message.value);
    return;
  }
  const caller = waiting.get(message.id);
  // Removed before it is settled, so a second reply with the same id finds no caller and does
  // nothing.
  waiting.delete(message.id);
  // Compared with undefined, so that an empty error text still rejects.
  if (message.error === undefined) caller?.resolve(message.value);
  else caller?.reject(new Error(message.error));
};

/**
 * The caller is stored before the message is sent, so even an immediate reply finds it. JSON turns
 * an undefined argument into null: `signIn()` sends `[null]`.
 */
function request<T>(channel: string, ...args: unknown[]): Promise<T> {
  const id = ++lastId;
  return new Promise<T>((resolve, reject) => {
    waiting.set(id, { resolve: resolve as (value: unknown) => void, reject });
    call(JSON.stringify({ id, channel, args }));
  });
}

/**
 * Makes a new array, so a listener added during an event doesn't join the loop that is running.
 * There is no way to remove one.
 */
function listen(event: string, listener: (value: unknown) => void) {
  listeners.set(event, [...(listeners.get(event) ?? []), listener]);
}

/** A message holds up the page for as long as it is written. */
const PIECE_BYTES = 500_000;

/** Files travel in pieces, as base64. */
async function saveFile({ data, defaultName }: FileToSave): Promise<string | null> {
  const file = new Blob([data]);
  // Ties the pieces to the final request, which carries no data itself.
  const id = crypto.randomUUID();
  // 1,200,000 bytes go as 500,000, 500,000 and 200,000. Each piece waits for the reply to the one
  // before, which keeps their order, and a failed one ends the saving. An empty file sends no
  // piece, just the last request.
  for (let start = 0; start < file.size; start += PIECE_BYTES) {
    // A full piece isn't a multiple of three bytes, so its base64 ends in padding. The receiver
    // has to decode each piece by itself before joining them.
    await request("pv:file-piece", id, await base64Of(file.slice(start, start + PIECE_BYTES)));
  }
  return request("pv:save-file", id, defaultName);
}

async function base64Of(blob: Blob): Promise<string> {
  const reader = new FileReader();
  await new Promise((done, fail) => {
    reader.onload = done;
    reader.onerror = () => fail(reader.error);
    reader.readAsDataURL(blob);
  });
  const address = String(reader.result);
  // A data URL has its base64 after the first comma: "data:text/plain;base64,aGk=" gives "aGk=".
  return address.slice(address.indexOf(",") + 1);
}

const bridge: DesktopBridge = {
  ...plovintaStart,
  copyPng: (dataUrl) => request("pv:copy-png", dataUrl),
  openExternal: (url) => request("pv:open-external", url),
  signIn: (options) => request("pv:sign-in", options?.waitsForUser),
  editorReady: () => void request("pv:editor-ready"),
  // Event values arrive untyped, so the address is made a string before the listener gets it.
  onAuthUrl: (listener) => listen("pv:auth-url", (url) => listener(String(url))),
  relay: {
    info: () => request("pv:relay-info"),
    answerAction: (actionId, result) => request("pv:relay-answer-action", actionId, result),
    getOpenAtLogin: () => request("pv:relay-get-open-at-login"),
    setOpenAtLogin: (on) => request("pv:relay-set-open-at-login", on),
    shellSettings: () => request("pv:shell-settings"),
    setShellPref: (key, value) => request("pv:shell-set-pref", key, value),
    setPaused: (paused) => request("pv:shell-set-paused", paused),
    onOpenSetup: (listener) => listen("pv:open-relay-setup", () => listener()),
    takePendingSetup: () => request("pv:take-relay-setup"),
  },
  track: (name, params) => void request("pv:track", name, params),
  setAnalyticsIdentity: (identity) => void request("pv:analytics-identity", identity),
  analyticsConsent: () => request("pv:analytics-consent"),
  setAnalyticsConsent: (isGiven) => request("pv:set-analytics-consent", isGiven),
  fileFeedback: (payload) => request("pv:feedback", payload),
  quit: () => void request("pv:quit"),
  featureFlags: () => request("pv:feature-flags"),
  saveFile,
  openPath: (path) => request("pv:open-path", path),
  showInFolder: (path) => request("pv:show-in-folder", path),
  // The PDF comes back as base64 in a single reply, and fetching it as a data URL lets the browser
  // decode it into bytes.
  printToPdf: async (paper) => {
    const base64 = await request<string>("pv:print-pdf", paper);
    const response = await fetch(`data:application/pdf;base64,${base64}`);
    return new Uint8Array(await response.arrayBuffer());
  },
};

globalThis.plovintaDesktop = bridge;
