// Usage events of the pages, the relay and the launch, sent to the web service in batches. Failures are silent.
import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { readWhole, writeWhole } from "../service/files";
import { fieldsOf } from "../src/base/fieldsOf";
import { parseJson } from "../src/base/parseJson";

export interface AnalyticsOptions {
  /** While false, nothing is stored or sent, and the consent reads as off. */
  isActive: boolean;
  userFolder: string;
  apiBaseUrl(): Promise<string>;
  appVersion: string;
}

export interface Analytics {
  readonly isActive: boolean;
  track(name: string, params?: Record<string, unknown>): void;
  /** A part that is missing keeps its earlier value. */
  setIdentity(identity: { userId?: string | null; plan?: string | null }): void;
  flushAnalytics(): Promise<void>;
  isAnalyticsEnabled(): boolean;
  /** Turning the consent off drops what is queued. */
  setAnalyticsEnabled(isEnabled: boolean): Promise<void>;
}

interface AnalyticsEvent {
  name: string;
  params: Record<string, unknown>;
  ts: number;
}

const MAX_BATCH = 20;
const MAX_QUEUE = 100;
const FLUSH_INTERVAL_MS = 30_000;
const FLUSH_TIMEOUT_MS = 8000;

export async function initAnalytics({
  isActive,
  userFolder,
  apiBaseUrl,
  appVersion,
}: AnalyticsOptions): Promise<Analytics> {
  const file = join(userFolder, "analytics.json");
  const stored = isActive ? await readWhole(file).catch(() => null) : null;
  const earlier = parseState(stored?.toString("utf8") ?? "");
  const state = { clientId: randomUUID(), enabled: isActive, ...earlier, lastVersion: appVersion };
  const identity: { userId?: string; plan?: string } = {};
  let queue: AnalyticsEvent[] = [];
  let saving = Promise.resolve();

  /** If it fails, the consent and the installation's id are kept only for this run. */
  function save(): Promise<void> {
    saving = saving
      .then(() => writeWhole(file, JSON.stringify(state)))
      .catch((error) => console.warn("[analytics] the settings were not stored:", error));
    return saving;
  }

  function track(name: string, params: Record<string, unknown> = {}) {
    if (!state.enabled) return;
    queue.push({ name, params: { ...params, host: "desktop" }, ts: Date.now() });
    if (queue.length >= MAX_BATCH) void flushAnalytics();
  }

  async function flushAnalytics() {
    const events = queue;
    queue = [];
    if (events.length === 0) return;
    const isSent = await send(events).catch(() => false);
    if (!isSent && state.enabled) queue = [...events, ...queue].slice(-MAX_QUEUE);
  }

  async function send(events: AnalyticsEvent[]): Promise<boolean> {
    const address = `${await apiBaseUrl()}/api/events`;
    if (!state.enabled) return false;
    const { userId: user_id, plan = "unknown" } = identity;
    const response = await fetch(address, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ client_id: state.clientId, user_id, plan, app_version: appVersion, events }),
      signal: AbortSignal.timeout(FLUSH_TIMEOUT_MS),
    });
    return response.ok;
  }

  if (isActive) {
    const machine = { platform: process.platform, arch: process.arch };
    if (!earlier) track("desktop_installed", machine);
    else if (earlier.lastVersion !== appVersion)
      track("desktop_updated", { from: earlier.lastVersion ?? "unknown", ...machine });
    track("desktop_launched", machine);
    await save();
    setInterval(flushAnalytics, FLUSH_INTERVAL_MS).unref();
  }

  return {
    isActive,
    track,
    setIdentity({ userId, plan }) {
      identity.userId = userId ?? identity.userId;
      identity.plan = plan ?? identity.plan;
    },
    flushAnalytics,
    isAnalyticsEnabled: () => state.enabled,
    async setAnalyticsEnabled(isEnabled) {
      if (!isActive) return;
      state.enabled = isEnabled;
      if (!isEnabled) queue = [];
      await save();
    },
  };
}

/** Parsed by hand: this runs before the window opens, and loading a schema library takes a tenth of a second. */
function parseState(text: string) {
  const { clientId, lastVersion, enabled } = fieldsOf(parseJson(text));
  if (typeof clientId !== "string") return undefined;
  return {
    clientId,
    lastVersion: typeof lastVersion === "string" ? lastVersion : null,
    enabled: enabled !== false,
  };
}
