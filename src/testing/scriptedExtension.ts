/*
 * Lets a test play the browser extension: the page's messages are kept in `received` and get their
 * reply from `answer`, while `send` passes messages the other way.
 */
import { onTestFinished } from "vitest";
import { installChromeStub } from "../platform/extension/chromeStub";
import type { ExtensionMessage, MessageListener } from "../platform/extension/extensionRuntime";

/** Replaces the browser extension until the test ends. `answer` returns the reply to each message of the page. */
export function scriptedExtension(answer: (message: ExtensionMessage) => unknown) {
  const before = globalThis.chrome;
  installChromeStub();
  const { runtime } = globalThis.chrome!;
  const received: ExtensionMessage[] = [];
  const listeners = new Set<MessageListener>();
  // The message is recorded before the answer is awaited, so a test can see it while the reply is
  // pending.
  runtime.sendMessage = async (message, callback) => {
    received.push(message);
    callback?.(await answer(message));
  };
  runtime.onMessage = {
    addListener: (listener) => listeners.add(listener),
    removeListener: (listener) => listeners.delete(listener),
    hasListener: (listener) => listeners.has(listener),
  };
  onTestFinished(() => {
    globalThis.chrome = before;
  });
  // What a listener replies is dropped.
  const send = (message: ExtensionMessage) => {
    for (const listener of listeners) listener(message, { id: "extension" }, () => undefined);
  };
  return { received, listeners, send };
}
