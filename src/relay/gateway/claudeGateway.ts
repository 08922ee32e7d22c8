// A company's model gateway lives in the agents' own configuration files and nowhere else: Plovinta keeps no copy,
// and reads it anew for every run and detection. Claude Code takes it as variables of its settings file.
import { existsSync } from "node:fs";
import type { GatewaySettings } from "../../agent/protocol";
import { isRecord } from "../../base/fieldsOf";
import { replaceFile } from "../files";
import type { Fields } from "../outsideData";
import { backUpOnce, inHomeFolder, readConfig } from "./configFiles";
import { gatewayLabel, isOnDomain } from "./gatewayAddress";

const VENDOR_DOMAIN = "anthropic.com";
const MODEL_VARS = ["ANTHROPIC_MODEL", "ANTHROPIC_SMALL_FAST_MODEL"];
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
/** Claude Code's own names for models, which a gateway doesn't know. */
const ALIAS = /^(haiku|sonnet|opus|fast|best|default|opusplan)(\[1m\])?$/i;

export interface ClaudeGatewayInfo {
  label: string;
  vars: Record<string, string>;
  smallModel?: string;
}

export function claudeGateway(env: NodeJS.ProcessEnv): ClaudeGatewayInfo | undefined {
  const stored = storedVariables(env);
  const vars: Record<string, string> = {};
  for (const name of CLAUDE_VARS) {
    const value = stored[name] ?? env[name];
    if (typeof value === "string" && value) vars[name] = value;
  }
  const hasKey = vars.ANTHROPIC_AUTH_TOKEN || vars.ANTHROPIC_API_KEY;
  if (!vars.ANTHROPIC_BASE_URL || isOnDomain(vars.ANTHROPIC_BASE_URL, VENDOR_DOMAIN) || !hasKey)
    return undefined;
  if (vars.ANTHROPIC_AUTH_TOKEN) delete vars.ANTHROPIC_API_KEY;
  return { label: gatewayLabel(vars.ANTHROPIC_BASE_URL), vars, smallModel: vars.ANTHROPIC_SMALL_FAST_MODEL };
}

/** Runs that don't load the user's settings file get the gateway through their environment. */
export function applyClaudeGateway(env: NodeJS.ProcessEnv): {
  env: NodeJS.ProcessEnv;
  gateway?: ClaudeGatewayInfo;
} {
  const gateway = claudeGateway(env);
  return gateway ? { env: { ...without(env, ["ANTHROPIC_API_KEY"]), ...gateway.vars }, gateway } : { env };
}

/** The value of `--model`; without one, the gateway's configured model answers. */
export function gatewayModel(
  model: string | undefined,
  gateway: ClaudeGatewayInfo | undefined,
  textOnly: boolean,
): string | undefined {
  if (!gateway || (model && !ALIAS.test(model))) return model;
  return textOnly ? gateway.smallModel : undefined;
}

export async function writeClaudeGateway(
  env: NodeJS.ProcessEnv,
  { baseUrl, apiKey, model }: GatewaySettings,
) {
  const file = settingsFile(env);
  const settings = readJson(file);
  await backUpOnce(file);
  const dropped = ["ANTHROPIC_API_KEY", ...(model ? [] : MODEL_VARS)];
  const variables = {
    ...without(variablesOf(settings), dropped),
    ANTHROPIC_BASE_URL: baseUrl,
    ANTHROPIC_AUTH_TOKEN: apiKey,
    ...(model && { ANTHROPIC_MODEL: model, ANTHROPIC_SMALL_FAST_MODEL: model }),
  };
  await writeJson(file, { ...settings, env: variables });
}

export async function removeClaudeGateway(env: NodeJS.ProcessEnv) {
  const file = settingsFile(env);
  if (!existsSync(file)) return;
  const settings = readJson(file);
  if (!isRecord(settings.env)) return;
  const variables = without(settings.env, WRITTEN_VARS);
  await writeJson(file, { ...settings, env: Object.keys(variables).length > 0 ? variables : undefined });
}

function settingsFile(env: NodeJS.ProcessEnv): string {
  return inHomeFolder(env, ".claude", "settings.json");
}

function storedVariables(env: NodeJS.ProcessEnv): Fields {
  try {
    return variablesOf(readJson(settingsFile(env)));
  } catch {
    return {}; // Claude Code can't use a damaged file either
  }
}

function variablesOf(settings: Fields): Fields {
  return isRecord(settings.env) ? settings.env : {};
}

function readJson(file: string): Fields {
  const settings: unknown = JSON.parse(readConfig(file).trim() || "{}");
  if (!isRecord(settings)) throw new Error(`${file} is not a JSON object`);
  return settings;
}

function writeJson(file: string, settings: Fields): Promise<void> {
  return replaceFile(file, `${JSON.stringify(settings, null, 2)}\n`);
}

function without<T>(record: Record<string, T>, names: string[]): Record<string, T> {
  return Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name)));
}
