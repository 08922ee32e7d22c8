import type { LocalProviderId, ProviderInfo } from "../../agent/protocol";
import { runCli } from "../agents/cliProcess";
import { claudeGateway } from "../gateway/claudeGateway";
import { codexGateway } from "../gateway/codexGateway";
import { jsonFields } from "../outsideData";
import { cliEnv, findBinary } from "./agentEnvironment";
import { type ProviderSpec, SPECS, uninstalledRow } from "./agentSpecs";

const CACHE_MS = 60_000;
const PROBE_TIMEOUT_MS = 10_000;
/** The exit code of a launcher whose program is gone. */
const COMMAND_NOT_FOUND = 127;

interface Probe {
  code: number;
  out: string;
}

let cache: { providers: ProviderInfo[]; takenAt: number } | undefined;
let isRefreshing = false;

/** Whether each agent is installed and signed in. An old answer is returned at once, and renewed behind it. */
export async function detectProviders({
  force = false,
  env,
}: {
  force?: boolean;
  env?: NodeJS.ProcessEnv;
} = {}): Promise<ProviderInfo[]> {
  if (cache && !force) {
    if (Date.now() - cache.takenAt >= CACHE_MS && !isRefreshing) {
      isRefreshing = true;
      void detectProviders({ force: true, env }).finally(() => (isRefreshing = false));
    }
    return cache.providers;
  }
  const agentEnv = cliEnv(env);
  const providers = await Promise.all(Object.values(SPECS).map((spec) => detect(spec, agentEnv)));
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
  const { code, stderrTail } = await runCli({ cmd, args, env, signal, onLine: (line) => lines.push(line) });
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

/** Null when the probe doesn't tell. */
function isSignedIn(id: LocalProviderId, { code, out }: Probe): boolean | null {
  const { loggedIn } = jsonFields(out);
  if (id === "claude" && typeof loggedIn === "boolean") return loggedIn;
  if (/not logged in/i.test(out)) return false;
  return code === 0 ? true : null;
}
