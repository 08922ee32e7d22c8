/*
 * Drives a window through a fake devtools connection to check that a page lacking its bridge gets
 * the bridge commands again and one reload, while a page that has it gets no command.
 */
import { expect, test, vi } from "vitest";
import { BrowserWindow } from "./browserWindow";
import { SaveDialogs } from "./saveDialogs";

const ORIGIN = "https://app.example";

test.each([
  [
    "without its bridge is loaded again",
    false,
    ["Runtime.addBinding", "Page.addScriptToEvaluateOnNewDocument", "Page.reload"],
  ],
  ["with it is left alone", true, []],
])("a page that comes %s", async (_, hasBridge, expected) => {
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const sent: string[] = [];
  const send = async (method: string) => {
    // Answered but not recorded, so `sent` holds only the commands of the repair.
    if (method === "Runtime.evaluate") return { result: { value: hasBridge } };
    sent.push(method);
    return {};
  };
  const window = new BrowserWindow(
    { send },
    "session",
    "frame",
    ORIGIN,
    {
      address: ORIGIN,
      width: 100,
      height: 100,
      bridge: { script: "", onMessage: () => undefined },
      mayNavigate: () => true,
      onOutside: () => undefined,
      onClosed: () => undefined,
    },
    new SaveDialogs(ORIGIN),
  );
  const context = { id: 1, origin: ORIGIN, auxData: { isDefault: true, frameId: "frame" } };
  window.handle("Runtime.executionContextCreated", { context });
  // `handle` doesn't wait for the bridge check, so a timer lets its pending promises finish before
  // the commands are compared.
  await new Promise((resolve) => setTimeout(resolve));
  expect(sent).toEqual(expected);
});
