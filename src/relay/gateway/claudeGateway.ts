// A company's model gateway is stored only in the agents' own configuration files. Plovinta keeps no copy, and reads it
// anew for every run and detection. For Claude Code it consists of variables in its settings file.
import type { GatewaySettings } from "../../agent/protocol";
import { fieldsOf, isRecord } from "../../base/fieldsOf";
import { replaceFile } from "../files";
import type { Fields } from "../outsideData";
import { backUpOnce, inHomeFolder, readConfig } from "./configFiles";
import { gatewayLabel, isOnDomain } from "./gatewayAddress";

const VENDOR_DOMAIN = "anthropic.com";
const MODEL_VARS = ["ANTHROPIC_MODEL", "ANTHROPIC_SMALL_FAST_MODEL"];
/**
 * What `writeClaudeGateway` can set and `removeClaudeGateway` takes out. The list read below is
 * wider: a variable such as ANTHROPIC_DEFAULT_OPUS_MODEL is passed on to runs, but stays in the
 * file when the gateway is removed.
 */
const WRITTEN_VARS = ["ANTHROPIC_BASE_URL", "ANTHROPIC_AUTH_TOKEN", ...MODEL_VARS];
const CLAUDE_VARS = [
  "ANTHROPIC_BASE_URL",
  "ANTHROPIC_AUTH_TOKEN",
  "ANTHROPIC_API_KEY",
  ...MODEL_VARS,
  "ANTHROPIC_DEFAULT_OPUS_MODEL",
  "ANTHROPIC_DEFAULT_SONNET_MODEL",
  "ANTHROPIC_DEFAULT_HAIKU_MODEL",
];
/** Claude Code's own model names, which a gateway doesn't support. */
const ALIAS = /^(haiku|sonnet|opus|fast|best|default|opusplan)(\[1m\])?$/i;

export interface ClaudeGatewayInfo {
  label: string;
  vars: Record<string, string>;
  smallModel?: string;
}

/**
 * Finds a gateway only when there is an address outside the vendor's domain and also a token or
 * key; otherwise undefined.
 */
export function claudeGateway(env: NodeJS.ProcessEnv): ClaudeGatewayInfo | undefined {
  const stored = storedVariables(env);
  const vars: Record<string, string> = {};
  for (const name of CLAUDE_VARS) {
    // The settings file wins over the environment. An empty string there still hides the
    // environment's value, and the next line then drops the variable.
    const value = stored[name] ?? env[name];
    if (typeof value === "string" && value) vars[name] = value;
  }
  const hasKey = vars.ANTHROPIC_AUTH_TOKEN || vars.ANTHROPIC_API_KEY;
  if (!vars.ANTHROPIC_BASE_URL || isOnDomain(vars.ANTHROPIC_BASE_URL, VENDOR_DOMAIN) || !hasKey)
    return undefined;
  // With both present only the token is passed on, so a run gets a single credential.
  if (vars.ANTHROPIC_AUTH_TOKEN) delete vars.ANTHROPIC_API_KEY;
  return { label: gatewayLabel(vars.ANTHROPIC_BASE_URL), vars, smallModel: vars.ANTHROPIC_SMALL_FAST_MODEL };
}

/** Runs that don't load the user's settings file get the gateway through their environment. */
export function applyClaudeGateway(env: NodeJS.ProcessEnv): {
  env: NodeJS.ProcessEnv;
  gateway?: ClaudeGatewayInfo;
} {
  const gateway = claudeGateway(env);
  // The user's own key is taken out before the gateway's variables are added, so it can't reach
  // the gateway beside a token. A gateway that uses ANTHROPIC_API_KEY brings its own value back
  // through `vars`.
  const { ANTHROPIC_API_KEY, ...withoutOwnKey } = env;
  return gateway ? { env: { ...withoutOwnKey, ...gateway.vars }, gateway } : { env };
}

/** The value of `--model`; undefined for the gateway's configured model. */
export function gatewayModel(
  model: string | undefined,
  gateway: ClaudeGatewayInfo | undefined,
  textOnly: boolean,
): string | undefined {
  // With a gateway, "custom-1" passes through, while "Sonnet[1m]" counts as no choice: a chat then
  // gets undefined and a text-only run the small model, if one is set.
  if (!gateway || (model && !ALIAS.test(model))) return model;
  return textOnly ? gateway.smallModel : undefined;
}

export async function writeClaudeGateway(
  env: NodeJS.ProcessEnv,
  { baseUrl, apiKey, model }: GatewaySettings,
) {
  const file = settingsFile(env);
  // Read before the backup and the write, so a file that can't be parsed throws here and stays
  // untouched.
  const settings = readSettings(file);
  await backUpOnce(file);
  // Earlier model variables are dropped first, so that writing a gateway without a model doesn't
  // leave the previous one's model in place.
  const variables = {
    ...otherVariables(settings.env, ["ANTHROPIC_API_KEY", ...MODEL_VARS]),
    ANTHROPIC_BASE_URL: baseUrl,
    ANTHROPIC_AUTH_TOKEN: apiKey,
    ...(model && { ANTHROPIC_MODEL: model, ANTHROPIC_SMALL_FAST_MODEL: model }),
  };
  await writeSettings(file, { ...settings, env: variables });
}

export async function removeClaudeGateway(env: NodeJS.ProcessEnv) {
  const file = settingsFile(env);
  const settings = readSettings(file);
  // Without an `env` object there is nothing to take out, and a missing file isn't created.
  if (!isRecord(settings.env)) return;
  const variables = otherVariables(settings.env, WRITTEN_VARS);
  const isEmpty = Object.keys(variables).length === 0;
  // `JSON.stringify` omits undefined values, so an `env` that has become empty disappears from the
  // file.
  await writeSettings(file, { ...settings, env: isEmpty ? undefined : variables });
}

function settingsFile(env: NodeJS.ProcessEnv): string {
  return inHomeFolder(env, ".claude", "settings.json");
}

function storedVariables(env: NodeJS.ProcessEnv): Fields {
  try {
    return fieldsOf(readSettings(settingsFile(env)).env);
  } catch {
    return {}; // Claude Code can't use a damaged file either
  }
}

function otherVariables(env: unknown, names: readonly string[]): Fields {
  return Object.fromEntries(Object.entries(fieldsOf(env)).filter(([name]) => !names.includes(name)));
}

function readSettings(file: string): Fields {
  // A missing or blank file counts as an empty object. `trim` also removes a byte order mark,
  // which `JSON.parse` would reject.
  const settings: unknown = JSON.parse(readConfig(file).trim() || "{}");
  if (!isRecord(settings)) throw new Error(`${file} is not a JSON object`);
  return settings;
}

async function writeSettings(file: string, settings: Fields) {
  await replaceFile(file, `${JSON.stringify(settings, null, 2)}\n`);
}
