// For page tests of the agent setup: a relay behind `fetch`, and the desktop bridge that provides its address.
import { vi } from "vitest";
import {
  type PendingPairing,
  type ProviderId,
  type ProviderInfo,
  RELAY_APP_ID,
  RELAY_PROTOCOL_VERSION,
  type SetupJob,
} from "../agent/protocol";
import { fieldsOf } from "../base/fieldsOf";
import { RelayClient } from "../chat/connection/relayClient";
import type { DesktopRelay, ShellSettings } from "../platform/desktopBridge";

/**
 * The bridge reports this port, the client tries it, and `#fetch` refuses it while paused; the
 * three must agree.
 */
const PORT = 4700;
export const OWNER_TOKEN = "owner";
const LABELS: Partial<Record<ProviderId, string>> = {
  claude: "Claude Code",
  codex: "Codex",
  team: "Acme AI",
};

export interface SentRequest {
  /** Method and path, such as "POST /v1/settings". */
  route: string;
  /**
   * The fields of the JSON that was sent.
   */
  body: Record<string, unknown>;
  token?: string;
}

/**
 * A Response is passed on as it is, which allows other statuses; any other object becomes the JSON
 * of a successful reply.
 */
type Answer = (request: SentRequest) => object | Promise<object>;

export function providerRow(id: ProviderId, fields: Partial<ProviderInfo> = {}): ProviderInfo {
  const installCommand = `install ${id}`;
  return {
    id,
    label: LABELS[id] ?? id,
    installed: true,
    loggedIn: true,
    installCommand,
    docsUrl: "",
    ...fields,
  };
}

/**
 * Without an error the body is an empty object, since JSON leaves out undefined fields.
 */
export function refusal(status: number, error?: string): Response {
  return Response.json({ error }, { status });
}

/** Stubs `fetch` until `vi.unstubAllGlobals`. A test changes the fields as the real relay would. */
export class ScriptedRelay {
  /**
   * Unknown, because a POST to /v1/settings stores whatever its body holds.
   */
  defaultProvider: unknown = "claude";
  keepWarm: unknown = true;
  pairings: Pick<PendingPairing, "pairingId" | "code" | "clientName">[] = [];
  readonly jobs: Record<string, Omit<SetupJob, "provider">> = {};
  readonly shell: ShellSettings = {
    openAtLogin: true,
    showInDock: true,
    signInSkipped: false,
    paused: false,
    mac: false,
  };
  readonly requests: SentRequest[] = [];
  /** Replies by route, used before the default ones. */
  readonly answers = new Map<string, Answer>();

  /**
   * The stub is in place once this returns, so construct the relay before anything that fetches.
   */
  constructor(public providers: ProviderInfo[]) {
    vi.stubGlobal("fetch", (address: string, init?: RequestInit) => this.#fetch(address, init));
  }

  /** Makes this page one of the desktop application's. */
  offerBridge() {
    // The bridge and `#fetch` share the one `shell` object: pausing through the bridge makes
    // requests fail too, and a test may change it directly.
    const { shell } = this;
    const relay: Partial<DesktopRelay> = {
      info: async () =>
        shell.paused ? Promise.reject(new Error("Paused")) : { port: PORT, token: OWNER_TOKEN },
      // A copy, so that settings already handed out don't change with later ones.
      shellSettings: async () => ({ ...shell }),
      setShellPref: async (key, value) => void Object.assign(shell, { [key]: value }),
      setPaused: async (paused) => void Object.assign(shell, { paused }),
    };
    const bridge = { relay, openExternal: vi.fn(), track: vi.fn(), setAnalyticsIdentity: vi.fn() };
    vi.stubGlobal("plovintaDesktop", bridge);
    return bridge;
  }

  /** Without a token the client is unpaired. */
  async connect(token: string | null): Promise<RelayClient> {
    const client = new RelayClient({
      surface: "studio",
      label: "Plovinta Studio",
      tokenStore: { get: () => token, set: () => undefined },
      // Every tool call fails, as these tests are about the connection.
      executor: async () => ({ ok: false, error: "No tools" }),
      ports: [PORT],
      lazy: true,
    });
    await client.start();
    return client;
  }

  /**
   * The route must match exactly, including any query.
   */
  sent(route: string): SentRequest[] {
    return this.requests.filter((request) => request.route === route);
  }

  async #fetch(address: string, { method = "GET", headers, body }: RequestInit = {}): Promise<Response> {
    // Relative addresses are resolved against the page, as `fetch` does.
    const { pathname, search, port } = new URL(address, location.href);
    // A browser's `fetch` rejects with a TypeError when nothing answers. This comes before the
    // request is recorded, so `sent` doesn't show attempts made while paused. Other ports still
    // answer.
    if (this.shell.paused && Number(port) === PORT) throw new TypeError("Failed to fetch");
    const request = {
      route: `${method} ${pathname}${search}`,
      body: fieldsOf(typeof body === "string" && JSON.parse(body)),
      token: new Headers(headers).get("authorization")?.replace("Bearer ", ""),
    };
    // Recorded before the answer is awaited, so that a request left pending can be seen.
    this.requests.push(request);
    // The default applies only if the route has no answer of its own; a scripted one also prevents
    // the default's changes to jobs and settings.
    const answer = await (this.answers.get(request.route)?.(request) ?? this.#usualAnswer(request));
    return answer instanceof Response ? answer : Response.json(answer);
  }

  #usualAnswer({ route, body }: SentRequest): object {
    // "POST /v1/setup/codex/cancel" gives "codex", as \w+ stops at the slash.
    const provider = /^(?:GET|POST) \/v1\/setup\/(\w+)/.exec(route)?.[1];
    if (provider) {
      // A POST starts the job, or makes it idle if it ends in /cancel. A GET changes nothing, so
      // the job stays "installing" until a test sets another phase.
      if (route.startsWith("POST"))
        this.jobs[provider] = { phase: route.endsWith("/cancel") ? "idle" : "installing" };
      return this.jobs[provider] ?? { phase: "idle" };
    }
    // The body's fields land on this object, so { keepWarm: false } shows in the next snapshot.
    // The reply is the status below, with the new values.
    if (route === "POST /v1/settings") Object.assign(this, body);
    if (/\/v1\/(status|settings)/.test(route)) {
      const { providers, defaultProvider } = this;
      return {
        app: RELAY_APP_ID,
        protocol: RELAY_PROTOCOL_VERSION,
        version: "1",
        features: [],
        providers,
        defaultProvider,
      };
    }
    if (route === "GET /v1/pairings") return { pairings: this.pairings };
    if (route === "GET /v1/snapshot") return { keepWarm: this.keepWarm };
    if (route === "POST /v1/clients") return { clientId: "c" };
    // A poll never resolves, like a long poll without events. Unknown routes get a 404.
    return route.includes("/poll") ? new Promise(() => undefined) : refusal(404, "Not found");
  }
}
