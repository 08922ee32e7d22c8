/*
 * Tests the sign-in flow with the real AppWindows on top of a fake shell, so that no browser
 * starts. The fake records each opened window with the values sent to it, and the tests follow a
 * callback address from deliverAuthUrl to the Studio's page. Windows are found by the order in
 * which they opened: the Studio is opened[0], and a sign-in window comes after it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { Shell, ShellWindow, WindowOptions } from "./shell/shell";
import { createSignIn, staysInSignInWindow } from "./signIn";
import { AppWindows } from "./windows";

const CALLBACK = "plovinta://auth#accessToken=a";
const SITE = "https://plovinta.test";

let opened: { options: WindowOptions; window: ShellWindow; received: string[] }[];

beforeEach(() => {
  opened = [];
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

/**
 * The argument is what the silent sign-in yields; null makes start open the sign-in window.
 */
function openApplication(silentCallback: string | null = null) {
  const shell: Pick<Shell, "openWindow" | "close"> = {
    async openWindow(options) {
      const received: string[] = [];
      const window = {
        address: options.address,
        isOpen: true,
        show: vi.fn(async () => {}),
        hide: vi.fn(async () => {}),
        // Records before the first await, so a test can check the result right after
        // deliverAuthUrl, which doesn't wait for the sending.
        send: async (text: string) => void received.push(JSON.parse(text).value),
        async close() {
          // The order matters: onClosed makes AppWindows drop the windows whose isOpen is false.
          window.isOpen = false;
          options.onClosed(false);
        },
      };
      opened.push({ options, window: window as unknown as ShellWindow, received });
      return window as unknown as ShellWindow;
    },
    close: async () => {},
  };
  const bridge = { script: "", onMessage: () => {} };
  const windows = new AppWindows({ shell, bridge, isStudio: () => true });
  const signIn = createSignIn({
    shell,
    windows,
    siteOrigin: async () => SITE,
    signInSilently: async () => silentCallback,
    admit: async (address) => address,
    testPage: null,
  });
  return { windows, signIn };
}

test("a callback reaches the hidden Studio and closes the sign-in window", async () => {
  const { windows, signIn } = openApplication();
  const editor = await windows.createWindow();
  await signIn.start(editor);
  expect(opened[1]!.options.address).toBe(`${SITE}/auth?return_to=%2Faddin%2FauthDone.html`);
  expect(editor.hide).toHaveBeenCalled();

  signIn.deliverAuthUrl(CALLBACK);
  expect(opened[0]!.received).toEqual([CALLBACK]);
  // deliverAuthUrl clears signInWindow before it closes the window. That is how onClosed tells
  // this from a close by the user, and why the editor stays open.
  expect(opened[1]!.window.isOpen).toBe(false);
  expect(editor.isOpen).toBe(true);
  // Opening the sign-in window marked the editor unready, so it comes back only once its page
  // reports a session.
  await windows.editorReady(editor);
  expect(editor.show).toHaveBeenCalled();
});

test("an account that needs no password is signed in silently, but not after the user has signed out", async () => {
  const { windows, signIn } = openApplication(CALLBACK);
  const editor = await windows.createWindow();
  await signIn.start(editor);
  expect([opened.length, opened[0]!.received]).toEqual([1, [CALLBACK]]);
  // The second argument skips the silent sign-in: a second window opens, and the Studio receives
  // nothing more.
  await signIn.start(editor, true);
  expect([opened.length, opened[0]!.received]).toEqual([2, [CALLBACK]]);
});

test("a callback that no sign-in waits for never reaches the page", async () => {
  const { windows, signIn } = openApplication();
  const editor = await windows.createWindow();
  // No sign-in has started, so this one is dropped. After start the next is accepted, which also
  // ends the waiting, so the third is dropped as well.
  signIn.deliverAuthUrl(CALLBACK);
  await signIn.start(editor);
  signIn.deliverAuthUrl(CALLBACK);
  signIn.deliverAuthUrl("plovinta://auth#accessToken=another");
  expect(opened[0]!.received).toEqual([CALLBACK]);
});

test("closing the sign-in window closes the Studio, which then gets a late callback when it opens again", async () => {
  const { windows, signIn } = openApplication();
  const editor = await windows.createWindow();
  await signIn.start(editor);
  await windows.signInWindow!.close();
  expect(editor.isOpen).toBe(false);

  // The period that start opened still runs, so both addresses are accepted. With no Studio open,
  // only one is kept, and the later replaces the earlier.
  signIn.deliverAuthUrl("plovinta://auth#accessToken=old");
  signIn.deliverAuthUrl(CALLBACK);
  await signIn.start(await windows.createWindow());
  expect(opened.at(-1)!.received).toEqual([CALLBACK]);
});

// Origin and path must match exactly, while query and fragment don't count. A prefix test would
// let /authority through.
test.each([
  [`${SITE}/auth?again=1`, true],
  [`${SITE}/addin/authDone.html#x`, true],
  [`${SITE}/authority`, false],
  ["http://plovinta.test/auth", false],
  ["https://accounts.example/auth", false],
  ["nonsense", false],
])("the sign-in window keeps %s: %s", (address, expected) => {
  expect(staysInSignInWindow(address, SITE)).toBe(expected);
});
