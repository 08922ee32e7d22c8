/** What the desktop process offers to its pages; a plain browser has none of it. */
export interface DesktopBridge {
  /** The operating system: "darwin", "win32", "linux"… */
  readonly platform: string;
  /** The application was started for development. */
  readonly dev: boolean;
  /** Puts a picture, given as a PNG data address, on the clipboard. */
  copyPng(dataUrl: string): Promise<{ ok: boolean }>;
  /** Opens a page of the product site in the system's browser; other addresses are refused. */
  openExternal(url: string): Promise<{ ok: boolean }>;
  /** Starts a sign-in. Its result arrives through `onAuthUrl`. `waitsForUser` rules out a silent one. */
  signIn(options?: { waitsForUser: boolean }): Promise<void>;
  /** The page holds a session, so its window may come forward. */
  editorReady(): void;
  onAuthUrl(listener: (url: string) => void): void;
  readonly relay: DesktopRelay;
  featureFlags(): Promise<Record<string, unknown>>;
  /** The saved path, or null when the user cancels. */
  saveFile(file: FileToSave): Promise<string | null>;
  /** Opens a file that `saveFile` has saved. Empty on success, else the system's message. */
  openPath(path: string): Promise<string>;
  /** Shows a file that `saveFile` has saved in the system's file manager. */
  showInFolder(path: string): Promise<void>;
  /** The calling page as a PDF without margins. */
  printToPdf(paper: { widthIn: number; heightIn: number }): Promise<Uint8Array<ArrayBuffer>>;
  track(name: string, params: Record<string, unknown>): void;
  setAnalyticsIdentity(identity: { userId: string; plan?: string }): void;
  /** Null in a run that collects no usage data. */
  analyticsConsent(): Promise<boolean | null>;
  setAnalyticsConsent(isGiven: boolean): Promise<void>;
  /** Files a developer's note about a chart as an issue. */
  fileFeedback(payload: {
    feedback: string;
    model?: unknown;
    target?: string;
  }): Promise<{ ok: true; url: string } | { ok: false; error: string }>;
  quit(): void;
}

/** The agent relay on this machine, and the settings that are kept beside it. */
export interface DesktopRelay {
  /** Rejected with the reason while no relay runs. */
  info(): Promise<{ port: number; token: string }>;
  /** Hands the result of a tool call to the relay. False when that doesn't wait for it. */
  answerAction(actionId: string, result: unknown): Promise<boolean>;
  getOpenAtLogin(): Promise<boolean>;
  setOpenAtLogin(on: boolean): Promise<void>;
  shellSettings(): Promise<ShellSettings>;
  setShellPref(key: "openAtLogin" | "showInDock" | "signInSkipped", value: boolean): Promise<void>;
  setPaused(paused: boolean): Promise<void>;
  onOpenSetup(listener: () => void): void;
  /** Whether agent setup was asked for before the page was ready. Answers true once. */
  takePendingSetup(): Promise<boolean>;
}

export interface FileToSave {
  data: string | Uint8Array<ArrayBuffer> | ArrayBuffer;
  defaultName: string;
  filters?: { name: string; extensions: string[] }[];
}

export interface ShellSettings {
  openAtLogin: boolean;
  showInDock: boolean;
  signInSkipped: boolean;
  paused: boolean;
  mac: boolean;
}

declare global {
  var plovintaDesktop: DesktopBridge | undefined;
}

export function desktopBridge(): DesktopBridge | null {
  return globalThis.plovintaDesktop ?? null;
}
