import type { LocalProviderId, ProviderInfo } from "../../agent/protocol";
import { spawnCli } from "../agents/cliProcess";
import { claudeGateway } from "../gateway/claudeGateway";
import { codexGateway } from "../gateway/codexGateway";
import { jsonFields } from "../outsideData";
import { cliEnv, findBinary } from "./agentEnvironment";
import { type ProviderSpec, SPECS, uninstalledRow } from "./agentSpecs";

const CACHE_MS = 60_000;
const PROBE_TIMEOUT_MS = 10_000;
/** The exit code of a launcher whose program is missing; also used for a program that the system refuses to start. */
const COMMAND_NOT_FOUND = 127;

interface Probe {
  code: number;
  out: string;
}

let cache: { providers: ProviderInfo[]; takenAt: number } | undefined;
/** One detection at a time: each starts processes of several hundred megabytes. */
let running: Promise<ProviderInfo[]> | undefined;
let next: Promise<ProviderInfo[]> | undefined;

/**
 * Whether each agent is installed and signed in. Returns an old result at once and renews it in the background. With
 * `force`, the result includes all changes until now.
 */
export async function detectProviders({ force = false } = {}): Promise<ProviderInfo[]> {
  if (force) return detectAnew();
  if (!cache) return running ?? detectAnew();
  if (Date.now() - cache.takenAt >= CACHE_MS && !running) void detectAnew();
  return cache.providers;
}

/** Calls during a detection share the one after it, as the present one may have missed a change. */
function detectAnew(): Promise<ProviderInfo[]> {
  if (running) {
    next ??= running.then(() => {
      next = undefined;
      return detectAnew();
    });
    return next;
  }
  running = detectAll().finally(() => {
    running = undefined;
  });
  return running;
}

async function detectAll(): Promise<ProviderInfo[]> {
  const env = cliEnv();
  const providers = await Promise.all(Object.values(SPECS).map((spec) => detect(spec, env)));
  cache = { providers, takenAt: Date.now() };
  return providers;
}

async function detect(spec: ProviderSpec, env: NodeJS.ProcessEnv): Promise<ProviderInfo> {
  const path = findBinary(spec.id, env);
  if (!path) return uninstalledRow(spec);
  const [version, signIn] = await Promise.all([
    exec(path, ["--version"], env),
    exec(path, spec.statusArgs, env),
  ]);
  if (version.code === COMMAND_NOT_FOUND) return uninstalledRow(spec);
  const gatewayLabel = usableGateway(spec.id, env);
  return {
    ...uninstalledRow(spec),
    installed: true,
    path,
    ...(version.code === 0 && { version: versionIn(version.out) }),
    loggedIn: gatewayLabel !== undefined || isSignedIn(spec.id, signIn),
    ...(gatewayLabel !== undefined && { gateway: { label: gatewayLabel } }),
  };
}

async function exec(cmd: string, args: readonly string[], env: NodeJS.ProcessEnv): Promise<Probe> {
  const lines: string[] = [];
  const signal = AbortSignal.timeout(PROBE_TIMEOUT_MS);
  const probe = spawnCli({ cmd, args, env });
  if (!probe.alive) return { code: COMMAND_NOT_FOUND, out: "" };
  const { code, stderrTail } = await probe.run((line) => lines.push(line), signal);
  return { code: signal.aborted ? 1 : (code ?? 1), out: [...lines, stderrTail].join("\n").trim() };
}

function usableGateway(id: LocalProviderId, env: NodeJS.ProcessEnv): string | undefined {
  if (id === "claude") return claudeGateway(env)?.label;
  const gateway = codexGateway(env);
  return gateway?.hasKey ? gateway.label : undefined;
}

function versionIn(output: string): string {
  const [firstLine] = output.split("\n");
  return /\d+(\.\d+)+/.exec(firstLine)?.[0] ?? firstLine;
}

/** Null if the probe doesn't show it. */
function isSignedIn(id: LocalProviderId, { code, out }: Probe): boolean | null {
  const { loggedIn } = jsonFields(out);
  if (id === "claude" && typeof loggedIn === "boolean") return loggedIn;
  if (/not logged in/i.test(out)) return false;
  return code === 0 ? true : null;
}
