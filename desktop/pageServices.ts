/*
 * Builds a table of handlers keyed by channel and runs the one that a page's JSON message names.
 * answerPage looks up the handler, awaits it with the calling window before the page's arguments,
 * and replies under the same id with a value or an error text. Arguments arrive as unknown, so
 * handlers convert or check them, for example with String or Boolean. The table's closure holds
 * state between calls: file pieces gathered for each window until a save joins them, and the saved
 * paths, which decide what may be opened or shown later.
 */
import { writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { fileFeedbackIssue } from "../scripts/feedbackIssue.mjs";
import { errorMessage } from "../src/base/errorMessage";
import { fieldsOf } from "../src/base/fieldsOf";
import type { ShellSettings } from "../src/platform/desktopBridge";
import type { Analytics } from "./analytics";
import type { Preferences } from "./preferencesFile";
import { isProductPage } from "./productSite";
import type { RelayHost } from "./relayHost";
import type { ShellWindow } from "./shell/shell";
import { openPath, showInFolder } from "./shell/systemPrograms";
import type { ShellPreferences } from "./shellPreferences";

/**
 * The window comes from the caller of answerPage, not from the message, so a page can't name
 * another window as its own.
 */
type Service = (window: ShellWindow, ...args: unknown[]) => unknown;

export interface PageServiceOptions {
  preferences: Preferences;
  shellPreferences: ShellPreferences;
  relayHost: RelayHost;
  analytics: Analytics;
  feedbackRepo: string | null;
  quit(): void;
  siteOrigin(): Promise<string>;
  openInBrowser(address: string): Promise<void>;
  fetchFlags(): Promise<Record<string, unknown>>;
  signIn(window: ShellWindow, waitsForUser: boolean): Promise<void>;
  editorReady(window: ShellWindow): void;
  takePendingSetup(): boolean;
  /** Files are saved here without asking. */
  saveFolder: string | null;
}

/** The services that pages may call in the desktop process, by channel. */
export function pageServices(options: PageServiceOptions): Record<string, Service> {
  const { preferences, shellPreferences, relayHost, analytics } = options;
  /** The only files that a page may open or show. */
  const savedPaths = new Set<string>();
  /** The pieces of files that a page is about to save, by the ids that it gives them. */
  const arriving = new WeakMap<ShellWindow, Map<string, Buffer[]>>();

  return {
    "pv:copy-png": async (window, dataUrl) => {
      // Anything but a base64 PNG data URL gives an empty buffer, so the page gets ok: false and
      // copyPng isn't called.
      const png = Buffer.from(/^data:image\/png;base64,(.+)$/s.exec(String(dataUrl))?.[1] ?? "", "base64");
      return { ok: png.length > 0 && (await window.copyPng(png)) };
    },
    "pv:open-external": async (_window, address) => {
      const ok = isProductPage(String(address), await options.siteOrigin().catch(() => ""));
      // Not awaited: ok tells the page that the address passed the check, not that a browser has
      // opened.
      if (ok) void options.openInBrowser(new URL(String(address)).href);
      return { ok };
    },
    "pv:sign-in": (window, waitsForUser) => options.signIn(window, waitsForUser === true),
    "pv:editor-ready": (window) => options.editorReady(window),
    "pv:relay-info": () => relayHost.info(),
    "pv:relay-answer-action": (_window, actionId, result) =>
      relayHost.relay?.answerAction(String(actionId), result) ?? false,
    "pv:relay-get-open-at-login": () => shellPreferences.openAtLogin,
    "pv:relay-set-open-at-login": (_window, on) => shellPreferences.set("openAtLogin", Boolean(on)),
    "pv:shell-settings": (): ShellSettings => ({
      openAtLogin: shellPreferences.openAtLogin,
      showInDock: shellPreferences.showInDock,
      signInSkipped: preferences.readPrefs().signInSkipped === true,
      paused: relayHost.isPaused,
      mac: process.platform === "darwin",
    }),
    "pv:shell-set-pref": (_window, key, value) => {
      // Keys other than the three named here change nothing, so a page can't write arbitrary
      // preferences.
      if (key === "signInSkipped") preferences.writePrefs({ signInSkipped: Boolean(value) });
      if (key === "openAtLogin" || key === "showInDock") shellPreferences.set(key, Boolean(value));
    },
    "pv:shell-set-paused": (_window, paused) => relayHost.setRelayPaused(Boolean(paused)),
    "pv:take-relay-setup": () => options.takePendingSetup(),
    "pv:track": (_window, name, params) => analytics.track(String(name), fieldsOf(params)),
    "pv:analytics-identity": (_window, identity) => {
      const { userId, plan } = fieldsOf(identity);
      analytics.setIdentity({ userId: optionalText(userId), plan: optionalText(plan) });
    },
    "pv:analytics-consent": () => (analytics.isActive ? analytics.isAnalyticsEnabled() : null),
    "pv:set-analytics-consent": (_window, isGiven) => analytics.setAnalyticsEnabled(isGiven === true),
    "pv:feedback": (_window, payload) => {
      const { feedback, model, target } = fieldsOf(payload);
      const note = { feedback: optionalText(feedback) ?? "", model, target: optionalText(target) };
      // Both outcomes resolve, so a failed filing reaches the page as a value with ok: false, not
      // as an error reply.
      return fileFeedbackIssue({ ...note, source: "desktop dev bar", repo: options.feedbackRepo }).then(
        ({ url }) => ({ ok: true, url }),
        (error) => ({ ok: false, error: errorMessage(error) }),
      );
    },
    "pv:quit": () => options.quit(),
    "pv:feature-flags": () => options.fetchFlags().catch(() => ({})),
    "pv:file-piece": (window, id, base64) => {
      const files = arriving.get(window) ?? new Map<string, Buffer[]>();
      arriving.set(window, files);
      const pieces = files.get(String(id)) ?? [];
      // Pieces are joined in order of arrival, and each is decoded alone, so the page must encode
      // each piece separately. Cutting one finished base64 text elsewhere than at a multiple of
      // four characters spoils it: "QUJD" is "ABC", but "QU" and "JD" give "A$".
      files.set(String(id), [...pieces, Buffer.from(String(base64), "base64")]);
    },
    "pv:save-file": async (window, id, defaultName) => {
      const files = arriving.get(window);
      const content = Buffer.concat(files?.get(String(id)) ?? []);
      // Dropped before the save, so the memory is released even if that fails, and the id can be
      // used afresh. A second attempt has to send its pieces again.
      files?.delete(String(id));
      const name = String(defaultName ?? "") || "Plovinta";
      const path = options.saveFolder
        ? saveInto(options.saveFolder, name, content)
        : await window.saveFile(name, content);
      // A save that returns no path adds nothing. The set lives as long as this table, so files
      // saved in an earlier run can't be opened through it.
      if (path) savedPaths.add(path);
      return path;
    },
    "pv:open-path": (_window, path) => (savedPaths.has(String(path)) ? openPath(String(path)) : ""),
    "pv:show-in-folder": (_window, path) => {
      if (savedPaths.has(String(path))) showInFolder(String(path));
    },
    "pv:print-pdf": async (window, paper) => {
      // A missing paper throws here, which answerPage turns into an error reply.
      const { widthIn, heightIn } = paper as { widthIn: unknown; heightIn: unknown };
      const pdf = await window.printToPdf({ widthIn: Number(widthIn), heightIn: Number(heightIn) });
      return Buffer.from(pdf).toString("base64");
    },
  };
}

function saveInto(folder: string, name: string, content: Uint8Array): string {
  // Only the last part of the name counts: "a/b/deck.pdf" is written as "deck.pdf" in the folder.
  // A file already there under that name is replaced.
  const path = join(folder, basename(name));
  writeFileSync(path, content);
  return path;
}

/** Runs the service named in a page's message, and returns its value or the reason of its failure. */
export async function answerPage(
  services: Record<string, Service>,
  window: ShellWindow,
  message: string,
  reply: (text: string) => void,
) {
  // Parsed before the try, because an error reply needs the id. A message that isn't JSON rejects
  // this call and gets no reply.
  const { id, channel, args } = JSON.parse(message) as { id: number; channel: string; args: unknown[] };
  try {
    // The own-property check keeps inherited names such as "constructor" or "toString" from being
    // taken for services.
    const service = Object.hasOwn(services, channel) ? services[channel] : undefined;
    if (!service) throw new Error(`The desktop process has no service ${channel}`);
    // JSON leaves out an undefined value, so a service that returns nothing is answered with the
    // id alone.
    reply(JSON.stringify({ id, value: await service(window, ...args) }));
  } catch (error) {
    reply(JSON.stringify({ id, error: error instanceof Error ? error.message : String(error) }));
  }
}

function optionalText(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}
