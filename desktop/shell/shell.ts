// The desktop process' interface to the machine. Everything above this folder uses only these types, so that another
// shell can replace the installed browser.

import type { Point, Rect } from "../../src/base/rect";

export interface Shell {
  /** Resolves once the window stands; its page is loading then. */
  openWindow(options: WindowOptions): Promise<ShellWindow>;
  /** Shows nothing where the desktop has no tray. */
  createTray(options: TrayOptions): Tray;
  /** Shows nothing where the desktop has no notifications. */
  notify(options: NotificationOptions): ShownNotification;
  /** Ends every window. */
  close(): Promise<void>;
}

export interface ShellOptions {
  /** Enables the browser's own keys and menus, for developers. */
  showsBrowser?: boolean;
  /** Requests to this origin are answered by `answer` and never leave the machine. */
  appOrigin: string;
  answer(url: URL): Promise<PageReply>;
  /** Responses of this origin get the headers that `rewriteHeaders` makes of theirs. */
  rewrittenOrigin?: string;
  rewriteHeaders?(headers: PageHeader[]): PageHeader[];
  /** Kept between runs: the pages' storage and the places of the windows. */
  profileFolder: string;
  /** Port for test tools; for development only. */
  debuggingPort?: number;
}

export interface PageHeader {
  name: string;
  value: string;
}

export interface PageReply {
  status: number;
  headers: PageHeader[];
  body: Uint8Array;
}

export interface WindowOptions {
  address: string;
  width: number;
  height: number;
  /** Given only to pages of the application's own origin. */
  bridge?: PageBridge;
  mayNavigate(url: string): boolean;
  /** Called when the page opens another window, or an address that this window doesn't show. */
  onOutside(url: string): void;
  /** Called after the window was closed by its user, by the application, or by a failure of the browser. */
  onClosed(hasFailed: boolean): void;
}

export interface PageBridge {
  /** Runs in the page before its own scripts, with `plovintaCall(message)` to reach `onMessage`. */
  script: string;
  onMessage(window: ShellWindow, message: string, reply: (text: string) => void): void;
}

export interface ShellWindow {
  /** The present address of the window's page. */
  readonly address: string;
  readonly isOpen: boolean;
  /** Brings the window forward, also out of hiding. */
  show(): Promise<void>;
  hide(): Promise<void>;
  /** In screen pixels. */
  setBounds(bounds: Rect): Promise<void>;
  close(): Promise<void>;
  reload(): Promise<void>;
  /** Hands a message to the bridge script's `plovintaReceive`, in a page of the application only. */
  send(text: string): Promise<void>;
  /** The value of an expression in the page. */
  evaluate(expression: string): Promise<unknown>;
  printToPdf(paper: { widthIn: number; heightIn: number }): Promise<Uint8Array>;
  /** Whether the system took the picture. */
  copyPng(png: Uint8Array): Promise<boolean>;
  /** Asks where to save and writes the file there; null when the user cancels. */
  saveFile(defaultName: string, content: Uint8Array): Promise<string | null>;
}

export interface Tray {
  show(look: TrayLook): void;
  destroy(): void;
}

export interface TrayOptions {
  look: TrayLook;
  /** Called with the position of the click on the screen. */
  onClick(at: Point): void;
}

export interface TrayLook {
  image: TrayImage;
  tooltip: string;
  /** Opens on a right-click. */
  menu: readonly TrayMenuItem[];
}

/** A square picture: alpha, red, green and blue of each pixel, row by row. */
export interface TrayImage {
  sizePx: number;
  argb: Uint8Array;
}

export type TrayMenuItem = { label: string; run(): void } | "separator";

export interface NotificationOptions {
  title: string;
  body: string;
  onClick(): void;
}

export interface ShownNotification {
  close(): void;
}
