import { Listeners } from "../src/base/listeners";
import { APP_ORIGIN } from "./settings";
import type { PageBridge, Shell, ShellWindow } from "./shell/shell";
import { openOutside } from "./shell/systemPrograms";

const STUDIO_PAGE = "/desktop/index.html";
const SETUP_PAGE = "/desktop/relaySetup.html";

const FAILURE_PAUSE_MS = 10_000;

export interface AppWindowOptions {
  shell: Pick<Shell, "openWindow">;
  bridge: PageBridge;
  isStudio(): boolean;
}

/** The application's windows, and which of them comes forward when. */
export class AppWindows {
  /** Set while the user signs in; the Studio window is hidden meanwhile. */
  signInWindow: ShellWindow | null = null;
  /** Emitted when the Studio window is brought to the front. */
  readonly editorShown = new Listeners("windows");
  readonly #open = new Set<ShellWindow>();
  /** Studio windows whose page holds a session. */
  readonly #ready = new WeakSet<ShellWindow>();
  readonly #opening = new Map<string, Promise<ShellWindow>>();
  #isSetupPending = false;
  #failedAt = 0;

  constructor(private readonly options: AppWindowOptions) {}

  editorWindow(): ShellWindow | null {
    return this.#windowWith(STUDIO_PAGE);
  }

  /** The open windows that show the Studio or the agent setup, oldest first. */
  appWindows(): ShellWindow[] {
    const pages = [STUDIO_PAGE, SETUP_PAGE].map((page) => APP_ORIGIN + page);
    return [...this.#open].filter(
      ({ isOpen, address }) => isOpen && pages.some((page) => address.startsWith(page)),
    );
  }

  isReady(editor: ShellWindow): boolean {
    return this.#ready.has(editor);
  }

  /** A Studio page that has no session any more waits for the next sign-in. */
  markUnready(editor: ShellWindow) {
    this.#ready.delete(editor);
  }

  async editorReady(editor: ShellWindow) {
    this.#ready.add(editor);
    if (!this.signInWindow) await this.#show(editor);
  }

  createWindow(): Promise<ShellWindow> {
    return this.#openPage(STUDIO_PAGE, 1440, 900);
  }

  async openSetupWindow() {
    const window = this.#windowWith(SETUP_PAGE);
    if (window) await window.show();
    else await this.#openPage(SETUP_PAGE, 480, 640);
  }

  /** Brings the application forward. */
  async showEditor() {
    const editor = this.editorWindow();
    if (!editor && !this.options.isStudio()) await this.openSetupWindow();
    else if (this.signInWindow) await this.signInWindow.show();
    else if (!editor) await this.createWindow();
    else if (this.isReady(editor)) await this.#show(editor);
  }

  /** Opens the agent setup where it has its place: in the Studio, or in a window of its own. */
  async openRelaySetupInEditor() {
    const editor = this.editorWindow();
    if (!editor && !this.options.isStudio()) return this.openSetupWindow();
    this.#isSetupPending = true;
    await this.showEditor();
    if (editor) this.send(editor, "pv:open-relay-setup");
  }

  takePendingSetup(): boolean {
    const isPending = this.#isSetupPending;
    this.#isSetupPending = false;
    return isPending;
  }

  /** Opens the page of the active style in the Studio. */
  async openProfileInEditor() {
    const editor = this.editorWindow();
    if (!editor && !this.options.isStudio()) return;
    await this.showEditor();
    await editor?.evaluate(`dispatchEvent(new Event("pv:open-profile"))`).catch(() => {});
  }

  /** An event for the page's bridge. */
  send(window: ShellWindow, event: string, value?: unknown) {
    window.send(JSON.stringify({ event, value })).catch((error) => {
      console.error(`[windows] ${event} didn't reach its page:`, error.message);
    });
  }

  reloadAll() {
    for (const window of this.#open) window.reload().catch(() => {});
  }

  async #show(editor: ShellWindow) {
    await editor.show();
    this.editorShown.emit();
  }

  #windowWith(page: string): ShellWindow | null {
    return [...this.#open].find(({ address }) => new URL(address).pathname === page) ?? null;
  }

  /** A browser that fails again and again is left alone until the next start. */
  #openAgain(page: string, width: number, height: number) {
    const isFirst = Date.now() - this.#failedAt > FAILURE_PAUSE_MS;
    this.#failedAt = Date.now();
    console.error(
      isFirst
        ? "The browser that shows Plovinta ended unexpectedly. Its window opens again."
        : "The browser that shows Plovinta ended unexpectedly once more. Start Plovinta again to go on.",
    );
    if (isFirst)
      this.#openPage(page, width, height).catch((error) => console.error("[windows]", error.message));
  }

  #openPage(page: string, width: number, height: number): Promise<ShellWindow> {
    const underWay = this.#opening.get(page);
    if (underWay) return underWay;
    const opening = this.options.shell
      .openWindow({
        address: APP_ORIGIN + page,
        width,
        height,
        bridge: this.options.bridge,
        mayNavigate: (url) => new URL(url).origin === APP_ORIGIN,
        onOutside: (url) => {
          if (!url.startsWith(`${APP_ORIGIN}/`)) openOutside(url);
        },
        onClosed: (hasFailed) => {
          for (const window of this.#open) if (!window.isOpen) this.#open.delete(window);
          if (hasFailed) this.#openAgain(page, width, height);
        },
      })
      .finally(() => this.#opening.delete(page));
    this.#opening.set(page, opening);
    return opening.then((window) => {
      this.#open.add(window);
      return window;
    });
  }
}
