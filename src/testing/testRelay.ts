// A real relay on a free port, with a client that uses its HTTP API directly. For tests and benchmarks in Node.
import { execFileSync } from "node:child_process";
import { mkdtempSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { ClientRegistration, ProviderInfo, RelayEvent, RunEvent, RunRequest } from "../agent/protocol";
import { type ActionResult, textResult } from "../agent/tools/toolTypes";
import { fieldsOf } from "../base/fieldsOf";
import type { RelayHandle, RelayOptions } from "../relay/server/relayOptions";
import { startRelay } from "../relay/server/relayServer";

export interface TestRelay extends RelayHandle {
  dataDir: string;
  /** Sends the owner token unless another is given; an empty one sends none. */
  call(method: string, path: string, body?: unknown, token?: string): Promise<Answer>;
  /** Returns the token of an outside client that the user has allowed. */
  pair(): Promise<string>;
  connect(options?: ClientOptions): Promise<TestClient>;
}

export interface Answer {
  status: number;
  json: Record<string, unknown>;
}

export interface ClientOptions extends Partial<ClientRegistration> {
  token?: string;
  /** Handles "action" events; null leaves one waiting. By default every tool answers "ok". */
  perform?(tool: string, args: unknown): ActionResult | null | Promise<ActionResult | null>;
}

export interface TestClient {
  id: string;
  /** All that its polls have brought. */
  events: RelayEvent[];
  start(request: Partial<RunRequest>): Promise<string>;
  /** Resolves with the first event of a run that has one of these types. */
  next<Type extends RelayEvent["type"]>(
    runId: string,
    ...types: Type[]
  ): Promise<Extract<RelayEvent, { type: Type }>>;
  /** Resolves with a run's events when it has ended. */
  ended(runId: string): Promise<RunEvent[]>;
  run(request: Partial<RunRequest>): Promise<RunEvent[]>;
}

export function agentRow(id: ProviderInfo["id"], fields: Partial<ProviderInfo> = {}): ProviderInfo {
  return { id, label: id, installed: true, loggedIn: true, installCommand: "", docsUrl: "", ...fields };
}

export async function startTestRelay(options: Partial<RelayOptions> = {}): Promise<TestRelay> {
  if (!process.env.PLOVINTA_SEALED) throw new Error("The relay would meet this machine's own agents.");
  const dataDir = options.dataDir ?? mkdtempSync(join(homedir(), "relay-"));
  const handle = await startRelay({ ports: [0], ...options, dataDir });
  const call: TestRelay["call"] = async (method, path, body, token = handle.ownerToken) => {
    const response = await fetch(`http://127.0.0.1:${handle.port}${path}`, {
      method,
      headers: token ? { authorization: `Bearer ${token}` } : {},
      body: JSON.stringify(body),
    });
    return { status: response.status, json: fieldsOf(await response.json()) };
  };
  return {
    ...handle,
    dataDir,
    call,
    async pair() {
      const { pairingId } = (await call("POST", "/v1/pair", { surface: "slides" }, "")).json;
      await handle.decidePairing(String(pairingId), true);
      return String((await call("GET", `/v1/pair/${pairingId}`, undefined, "")).json.token);
    },
    connect: ({ token, ...rest } = {}) =>
      connect((method, path, body) => call(method, path, body, token), rest),
  };
}

/** Resolves when none of these processes runs any more, or with those that still do after the time. */
export async function survivors(pids: readonly number[], limitMs = 10_000): Promise<number[]> {
  for (let waited = 0; waited < limitMs && running(pids).length > 0; waited += 100) await wait(100);
  return running(pids);
}

async function connect(call: TestRelay["call"], options: ClientOptions): Promise<TestClient> {
  const { perform = () => textResult("ok"), ...registration } = options;
  const id = String(
    (await call("POST", "/v1/clients", { surface: "studio", ...registration })).json.clientId,
  );
  const events: RelayEvent[] = [];
  const waiting = new Set<(event: RelayEvent) => void>();

  async function answer({ actionId, tool, args }: Extract<RelayEvent, { type: "action" }>) {
    const result = await perform(tool, args);
    if (result) await call("POST", `/v1/actions/${actionId}`, result);
  }

  /** Ends when the client has been dropped, or the relay has closed. */
  async function pollAll() {
    for (let since: unknown = 0; ; ) {
      const reply = await call("GET", `/v1/clients/${id}/poll?since=${since}`).catch(() => null);
      if (!Array.isArray(reply?.json.events)) return;
      since = reply.json.next;
      for (const event of reply.json.events) {
        events.push(event);
        if (event.type === "action") void answer(event);
        for (const check of waiting) check(event);
      }
    }
  }
  void pollAll();

  const client: TestClient = {
    id,
    events,
    async start(request) {
      const { json } = await call("POST", "/v1/runs", {
        clientId: id,
        prompt: "Hello",
        mode: "chat",
        ...request,
      });
      if (typeof json.runId !== "string") throw new Error(String(json.error));
      return json.runId;
    },
    next<Type extends RelayEvent["type"]>(runId: string, ...types: Type[]) {
      const fits = (event: RelayEvent): event is Extract<RelayEvent, { type: Type }> =>
        event.type !== "pairing" && event.runId === runId && types.some((type) => type === event.type);
      return new Promise<Extract<RelayEvent, { type: Type }>>((resolve) => {
        const check = (event: RelayEvent) => {
          if (fits(event) && waiting.delete(check)) resolve(event);
        };
        waiting.add(check);
        events.forEach(check);
      });
    },
    async ended(runId) {
      await client.next(runId, "run.done", "run.error");
      return events
        .filter((event) => event.type !== "pairing" && event.type !== "action")
        .filter((event) => event.runId === runId);
    },
    run: async (request) => client.ended(await client.start(request)),
  };
  return client;
}

/** A process that has ended but whose parent hasn't collected it yet doesn't count. */
function running(pids: readonly number[]): number[] {
  const rows = execFileSync("ps", ["-A", "-o", "pid=,stat="], { encoding: "utf8" }).matchAll(/(\d+) +[^Z ]/g);
  const all = new Set([...rows].map(([, pid]) => Number(pid)));
  return pids.filter((pid) => all.has(pid));
}
