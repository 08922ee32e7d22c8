import { AUTH_SCHEME } from "./settings";
import type { Shell, ShellWindow } from "./shell/shell";
import { openOutside } from "./shell/systemPrograms";
import type { AppWindows } from "./windows";

const RETURN_PATH = "/addin/authDone.html";
/** For this long, the result of a sign-in in the system's browser is accepted. */
const AWAITED_MS = 15 * 60 * 1000;

export interface SignInOptions {
  shell: Pick<Shell, "openWindow">;
  windows: AppWindows;
  siteOrigin(): Promise<string>;
  /** The callback address of an account that needs no sign-in page; null when there is none. */
  signInSilently(): Promise<string | null>;
  /** The address under which the web service opens this sign-in page. */
  admit(address: string): Promise<string>;
  /** Shown in place of the sign-in page. */
  testPage: string | null;
}

export interface SignIn {
  /** Called by a page without a session. After the user has signed out, no account is signed in silently. */
  start(editor: ShellWindow, waitsForUser?: boolean): Promise<void>;
  /** Takes every plovinta:// address that reaches the application. */
  deliverAuthUrl(url: string): void;
}

export function createSignIn(options: SignInOptions): SignIn {
  const { shell, windows } = options;
  let awaitedUntil = 0;
  let isOpening = false;
  /** Arrived while no Studio window was open; the next one that requests a session gets it. */
  let pendingUrl: string | null = null;

  async function start(editor: ShellWindow, waitsForUser = false) {
    awaitedUntil = Date.now() + AWAITED_MS;
    const known = pendingUrl ?? (waitsForUser ? null : await options.signInSilently());
    pendingUrl = null;
    if (known) deliverAuthUrl(known);
    else await openSignInWindow(editor);
  }

  async function openSignInWindow(editor: ShellWindow) {
    if (windows.signInWindow) return windows.signInWindow.show();
    if (isOpening) return;
    isOpening = true;
    try {
      const siteOrigin = await options.siteOrigin();
      const page = `${siteOrigin}/auth?return_to=${encodeURIComponent(RETURN_PATH)}`;
      const window = await shell.openWindow({
        address: options.testPage ?? (await options.admit(page)),
        width: 1040,
        height: 760,
        mayNavigate: (url) => url === options.testPage || staysInSignInWindow(url, siteOrigin),
        onOutside: (url) => (url.startsWith(`${AUTH_SCHEME}://`) ? deliverAuthUrl(url) : openOutside(url)),
        onClosed() {
          // Closed by the user: the hidden Studio has nothing to show. A delivered address detaches it first.
          if (windows.signInWindow !== window) return;
          windows.signInWindow = null;
          void editor.close();
        },
      });
      windows.signInWindow = window;
      windows.markUnready(editor);
      await editor.hide();
    } finally {
      isOpening = false;
    }
  }

  function deliverAuthUrl(url: string) {
    if (url === `${AUTH_SCHEME}://open`) return void windows.showEditor();
    if (!url.startsWith(`${AUTH_SCHEME}://`)) return;
    // Any web site can open such an address, and would put its own account in place of the user's.
    if (!windows.signInWindow && Date.now() > awaitedUntil) {
      console.warn("[sign-in] ignored an address that no sign-in was waiting for");
      return;
    }
    const editor = windows.editorWindow();
    if (!editor) {
      pendingUrl = url;
      return;
    }
    awaitedUntil = 0;
    if (windows.isReady(editor)) void windows.showEditor();
    windows.send(editor, "pv:auth-url", url);
    const signInWindow = windows.signInWindow;
    windows.signInWindow = null;
    void signInWindow?.close();
  }

  return { start, deliverAuthUrl };
}

/** True only for the site's two sign-in pages, as the sign-in provider refuses to run in an embedded window. */
export function staysInSignInWindow(address: string, siteOrigin: string): boolean {
  if (!URL.canParse(address)) return false;
  const { origin, pathname } = new URL(address);
  return origin === siteOrigin && (pathname === "/auth" || pathname === RETURN_PATH);
}
