// The real relay and the real prompts, with windows and notifications that only note what they are asked to show.
import { runInNewContext } from "node:vm";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { sealThisProcess } from "../scripts/sealedEnvironment.mjs";
import type { PendingPairing } from "../src/agent/protocol";
import { Listeners } from "../src/base/listeners";
import { startTestRelay, type TestRelay } from "../src/testing/testRelay";
import type { PageQuestions, Question } from "../src/ui/questions/question";
import { PairingPrompts } from "./pairingPrompts";
import type { NotificationOptions, Shell, ShellWindow, WindowOptions } from "./shell/shell";

const sealed = await sealThisProcess();
let relay: TestRelay;
let desktop: ReturnType<typeof createDesktop>;

// The relay takes its callbacks before it exists, so they look up desktop when they fire. The
// handle is put on relayHost last; until then the prompts see no pending pairings.
beforeEach(async () => {
  desktop = createDesktop();
  relay = await startTestRelay({
    detect: async () => [],
    origins: ["https://site.example"],
    onChange: () => desktop.relayHost.refreshes.emit(),
    onPairingRequest: (pairing) => desktop.relayHost.pairingRequests.emit(pairing),
  });
  desktop.relayHost.relay = relay;
});
afterEach(() => relay.close());
afterAll(() => sealed.remove());

function createDesktop() {
  const relayHost: {
    relay: TestRelay | null;
    refreshes: Listeners;
    pairingRequests: Listeners<[PendingPairing]>;
  } = {
    relay: null,
    refreshes: new Listeners("test"),
    pairingRequests: new Listeners("test"),
  };
  const open: ShellWindow[] = [];
  const windows = {
    // The live array is returned, so a window that a test opens later is found at the next try.
    appWindows: () => open,
    showEditor: vi.fn(async () => {}),
    editorShown: new Listeners("test"),
  };
  // Closing a notification removes it from the set, so the set's size is the number still on show.
  const notifications = new Set<NotificationOptions>();
  const dialogs: { window: ShellWindow; options: WindowOptions }[] = [];
  const shell: Pick<Shell, "notify" | "openWindow"> = {
    notify(options) {
      notifications.add(options);
      return { close: () => notifications.delete(options) };
    },
    async openWindow(options) {
      const { window } = createWindow();
      dialogs.push({ window, options });
      return window;
    },
  };
  // Tries come 250 ms apart, so with pages that reply quickly 300 ms allows two, at about 250 and
  // 500 ms. After those the question gets its own window.
  const prompts = new PairingPrompts({ relayHost, windows, shell, sheetWaitMs: 300 });
  return { relayHost, open, windows, notifications, dialogs, prompts };
}

/** Expressions are really evaluated, in a page that has nothing but its sheets. */
function createWindow(visibilityState = "visible") {
  const sheets = new Map<number, Question & { answer(isYes: boolean): void }>();
  // Stands in for the page's side of askInSheet. A sheet stays in the map until it is answered,
  // and withdrawing answers false, which PairingPrompts ignores because it has aborted the prompt
  // itself.
  const __pvQuestions: PageQuestions = {
    ask: (id, question) =>
      new Promise<boolean>((answer) => sheets.set(id, { ...question, answer })).finally(() =>
        sheets.delete(id),
      ),
    withdraw: (id) => sheets.get(id)?.answer(false),
  };
  const page = { document: { visibilityState }, __pvQuestions };
  const window = {
    address: "",
    isOpen: true,
    // The page object becomes the global object of the expression, so a check like "__pvQuestions"
    // in globalThis works as in a browser, and a syntax error rejects the promise.
    evaluate: async (expression: string): Promise<unknown> => runInNewContext(expression, page),
    // Only the flag changes and an open sheet gets no answer, so askInSheet has to notice the
    // closing through its own check every 500 ms.
    close: async () => void Object.assign(window, { isOpen: false }),
    show: vi.fn(async () => {}),
    hide: vi.fn(),
    setBounds: vi.fn(),
    reload: vi.fn(),
    send: vi.fn(),
    printToPdf: vi.fn(),
    copyPng: vi.fn(),
    saveFile: vi.fn(),
  };
  return { window, page, sheets: () => [...sheets.values()] };
}

function openStudio(visibilityState?: string) {
  const studio = createWindow(visibilityState);
  desktop.open.push(studio.window);
  return studio;
}

async function askToPair(clientName = "Add-on", origin?: string) {
  const response = await fetch(`http://127.0.0.1:${relay.port}/v1/pair`, {
    method: "POST",
    headers: origin ? { origin } : {},
    body: JSON.stringify({ surface: "slides", clientName }),
  });
  const { pairingId, code } = await response.json();
  const outcome = async () => (await relay.call("GET", `/v1/pair/${pairingId}`)).json.status;
  return { pairingId, code, outcome };
}

/**
 * Polls until the list has an item, since sheets, notifications and dialogs appear some time after
 * the request.
 */
const first = <Item>(list: () => Iterable<Item>) => vi.waitUntil(() => [...list()].at(0));

test.each<[string, (studio: ReturnType<typeof createWindow>) => unknown, string]>([
  ["Allow", ({ sheets }) => sheets()[0].answer(true), "approved"],
  ["Deny", ({ sheets }) => sheets()[0].answer(false), "denied"],
  ["closing the window", ({ window }) => window.close(), "denied"],
])("the first visible window asks, and %s decides", async (_, act, outcome) => {
  // The hidden window comes first in the list, so the sheet reaches the second only if visibility
  // is really checked.
  const [hidden, studio] = [openStudio("hidden"), openStudio()];
  // The quote and bracket would end the ask(...) call early and run the rest as code if the
  // question weren't passed as JSON.
  const name = '"); throw new Error("';
  const request = await askToPair(name);
  expect(await first(studio.sheets)).toMatchObject({
    message: `${name} wants to connect`,
    detail: `Code ${request.code}`,
    buttons: ["Allow", "Deny"],
  });
  // Asking again while the sheet is open must not add a second one: the prompt is already in the
  // map, so this try counts as done.
  await desktop.prompts.presentPendingPairings();
  expect([studio.sheets().length, hidden.sheets(), [...desktop.notifications]]).toEqual([1, [], []]);
  act(studio);
  expect(await request.outcome()).toBe(outcome);
});

test("a request that is decided elsewhere loses its sheet, and the others keep theirs", async () => {
  const studio = openStudio();
  // The awaits run one after the other, so "One" is registered before "Two".
  const [settled, waiting] = [await askToPair("One"), await askToPair("Two")];
  await expect.poll(studio.sheets).toHaveLength(2);
  // Decided at the relay itself, so the sheet can close only by way of onChange, refreshes and
  // closeSettledPairingSheets.
  await relay.decidePairing(settled.pairingId, true);
  await expect.poll(studio.sheets).toMatchObject([{ message: "Two wants to connect" }]);

  // A pause closes the rest, and decides nothing.
  desktop.relayHost.relay = null;
  // Without a relay the list of pending pairings is empty, so the remaining prompt counts as
  // settled and is aborted. The relay itself still runs, which lets the next lines show that the
  // second request is still waiting.
  desktop.relayHost.refreshes.emit();
  await expect.poll(studio.sheets).toEqual([]);
  expect((await relay.snapshot()).pairings).toMatchObject([{ pairingId: waiting.pairingId }]);
  expect(await settled.outcome()).toBe("approved");
});

// Only an http or https origin is described as being on the web; an extension's origin gets the
// shorter title.
test.each([
  ["chrome-extension://abc", "Approve Add-on?"],
  ["https://site.example", "Approve Add-on on the web?"],
])("without a visible window, %s is announced until it is decided", async (origin, title) => {
  openStudio("hidden");
  const { pairingId, code } = await askToPair("Add-on", origin);
  const body = `Code ${code}. Click to allow or deny.`;
  expect(await first(() => desktop.notifications)).toMatchObject({ title, body });
  await relay.decidePairing(pairingId, false);
  await expect.poll(() => desktop.notifications.size).toBe(0);
});

test.each<[string, (notification: NotificationOptions) => void]>([
  ["a click on the notification", (notification) => notification.onClick()],
  [
    "opening the application",
    () => void desktop.windows.showEditor().then(() => desktop.windows.editorShown.emit()),
  ],
])("%s brings the sheet", async (_, act) => {
  const studio = openStudio("hidden");
  // Bringing the editor forward makes the hidden page visible, so a later try finds a window for
  // the sheet.
  desktop.windows.showEditor.mockImplementation(async () => {
    studio.page.document.visibilityState = "visible";
  });
  await askToPair();
  act(await first(() => desktop.notifications));
  await first(studio.sheets);
  // Opening the sheet closes the notification, and as a window came in time, no separate dialog
  // was opened.
  expect([desktop.notifications.size, desktop.dialogs]).toEqual([0, []]);
});

test.each<[string, (dialog: (typeof desktop.dialogs)[number], pairingId: string) => unknown, string]>([
  ["Allow", ({ window, options }) => options.bridge?.onMessage(window, "true", () => {}), "approved"],
  ["its close box", ({ options }) => options.onClosed(false), "denied"],
  ["a decision elsewhere", (_, pairingId) => relay.decidePairing(pairingId, true), "approved"],
])("when no window comes, the question gets its own, in front, which %s ends", async (_, act, outcome) => {
  const hanging = openStudio().window;
  // The probe never settles, so each try lasts until its limit of 1000 ms. Three are expected: one
  // on arrival, one after the click, which uses up the 300 ms, and one just before the dialog
  // opens.
  const probe = vi.spyOn(hanging, "evaluate").mockReturnValue(new Promise(() => undefined));
  const request = await askToPair();
  (await first(() => desktop.notifications)).onClick();
  const dialog = await first(() => desktop.dialogs);
  expect(probe.mock.calls.length).toBeLessThan(5);
  expect(dialog.options.bridge?.script).toContain(`Code ${request.code}`);
  await expect.poll(() => dialog.window.show).toHaveBeenCalledTimes(1);
  // Raises the open dialog synchronously, so the second call to show can be checked without
  // polling.
  desktop.windows.editorShown.emit();
  expect(dialog.window.show).toHaveBeenCalledTimes(2);
  // A decision elsewhere aborts the prompt, which settles the dialog with false, yet the status
  // stays approved because an aborted prompt decides nothing.
  await act(dialog, request.pairingId);
  expect(await request.outcome()).toBe(outcome);
  await expect.poll(() => dialog.window.isOpen).toBe(false);
});
