// Codex's configuration is edited by lines, so that the user's comments and order survive: the gateway stands in
// two marked blocks, and the user's own choice of model is switched off by a prefix until the gateway is removed.
import { existsSync } from "node:fs";
import { isDeepStrictEqual } from "node:util";
import { parse as parseToml } from "smol-toml";
import type { GatewaySettings } from "../../agent/protocol";
import { fieldsOf } from "../../base/fieldsOf";
import { replaceFile } from "../files";
import type { Fields } from "../outsideData";
import { backUpOnce, inHomeFolder, readConfig } from "./configFiles";
import { gatewayLabel } from "./gatewayAddress";

const GATEWAY_BEGIN = "# plovinta-gateway begin";
const GATEWAY_END = "# plovinta-gateway end";
const OFF = "#plovinta-gateway-off# ";
const CODEX_PROVIDER = "plovinta_gateway";
const PROVIDER_HEADER = `[model_providers.${CODEX_PROVIDER}]`;

const BLOCK = new RegExp(`${GATEWAY_BEGIN}(.*?)${GATEWAY_END}\\r?\\n?`, "gs");
const SWITCHED_OFF = new RegExp(`(?<=^\\uFEFF?)${OFF}`, "gm");
const BYTE_ORDER_MARK = /^\uFEFF/;
const WRITTEN_KEY = /^(model|model_provider|name|base_url|wire_api|experimental_bearer_token)\s*=/;

export interface CodexGatewayInfo {
  label: string;
  hasKey: boolean;
}

/** Any provider of the user's counts, not only the one that Plovinta writes. */
export function codexGateway(env: NodeJS.ProcessEnv): CodexGatewayInfo | undefined {
  let text: string;
  try {
    text = readConfig(configFile(env));
  } catch {
    return undefined; // Codex can't read it either
  }
  const { provider, providers } = parseCodex(text);
  const active = provider === undefined ? undefined : providers.get(provider);
  const baseUrl = active?.get("base_url");
  if (!active || !baseUrl) return undefined;
  const key = active.get("experimental_bearer_token") || env[active.get("env_key") ?? ""];
  return { label: gatewayLabel(baseUrl), hasKey: Boolean(key) };
}

export async function writeCodexGateway(env: NodeJS.ProcessEnv, { baseUrl, apiKey, model }: GatewaySettings) {
  const file = configFile(env);
  const usersText = stripGateway(readConfig(file), file);
  const lineEnd = /\r?\n/.exec(usersText)?.[0] ?? "\n";
  const block = (lines: string[]) => [GATEWAY_BEGIN, ...lines, GATEWAY_END, ""].join(lineEnd);
  const rest = disableTopKeys(usersText.replace(BYTE_ORDER_MARK, ""));
  const text = [
    BYTE_ORDER_MARK.exec(usersText)?.[0],
    block([...(model ? [entry("model", model)] : []), entry("model_provider", CODEX_PROVIDER)]),
    // Exactly one line end, however the user's text ends, so that `stripGateway` can remove exactly what was added.
    rest && rest + lineEnd,
    block([
      PROVIDER_HEADER,
      entry("name", gatewayLabel(baseUrl)),
      entry("base_url", baseUrl),
      entry("wire_api", "responses"),
      entry("experimental_bearer_token", apiKey),
    ]),
  ].join("");

  const settings = usersSettings(text);
  if (!settings || !isDeepStrictEqual(settings, usersSettings(usersText)))
    throw new Error(
      `The gateway can't be added to ${file} without damaging it. Check that file, or add it by hand.`,
    );
  await backUpOnce(file);
  await replaceFile(file, text);
}

export async function removeCodexGateway(env: NodeJS.ProcessEnv) {
  const file = configFile(env);
  if (!existsSync(file)) return;
  const before = readConfig(file);
  const text = stripGateway(before, file);
  const settings = usersSettings(before);
  if (settings && !isDeepStrictEqual(settings, usersSettings(text)))
    throw new Error(`The gateway can't be removed from ${file} without damaging it. Remove it by hand.`);
  await replaceFile(file, text);
}

function configFile(env: NodeJS.ProcessEnv): string {
  return inHomeFolder(env, ".codex", "config.toml");
}

/** Reads the active provider and the providers' text values, also from a file that has faults elsewhere. */
function parseCodex(text: string): { provider?: string; providers: Map<string, Map<string, string>> } {
  const topLevel = new Map<string, string>();
  const providers = new Map<string, Map<string, string>>();
  let section = topLevel;
  for (const line of text.split("\n").map((line) => line.trim())) {
    const header = /^\[+\s*([^\]]*?)\s*\]+\s*(#.*)?$/.exec(line);
    const keyLine = /^([\w-]+)\s*=\s*"((?:[^"\\]|\\.)*)"/.exec(line);
    if (header) {
      section = new Map();
      const id = /^model_providers\.("?)([\w-]+)\1$/.exec(header[1])?.[2];
      if (id) providers.set(id, section);
    } else if (keyLine) section.set(keyLine[1], keyLine[2]);
  }
  return { provider: topLevel.get("model_provider"), providers };
}

/** Returns the user's own text. Throws when a marker is missing, or a block holds lines that aren't Plovinta's. */
function stripGateway(text: string, file: string): string {
  const blocks = [...text.matchAll(BLOCK)];
  const blockLines = blocks.flatMap(([, inside]) => inside.split("\n").map((line) => line.trim()));
  let rest = "";
  let offset = 0;
  for (const { 0: block, index } of blocks) {
    rest += text.slice(offset, index);
    offset = index + block.length;
    // The line end before the provider's block is removed too, unless it separates two of the user's lines.
    if (block.includes(PROVIDER_HEADER))
      rest = rest.replace(offset === text.length ? /\r?\n$/ : /(?<=\n)\r?\n$/, "");
  }
  rest += text.slice(offset);
  const isWritten = (line: string) => !line || line === PROVIDER_HEADER || WRITTEN_KEY.test(line);
  if (!blockLines.every(isWritten) || rest.includes(GATEWAY_BEGIN) || rest.includes(GATEWAY_END))
    throw new Error(
      `In ${file}, each "${GATEWAY_BEGIN}" needs its "${GATEWAY_END}", with only the gateway's lines between them. Mend that, then try again.`,
    );
  return rest.replace(SWITCHED_OFF, "");
}

function disableTopKeys(text: string): string {
  let isTopLevel = true;
  return text
    .split("\n")
    .map((line) => {
      isTopLevel &&= !line.trimStart().startsWith("[");
      return isTopLevel && /^\s*model(_provider)?\s*=/.test(line) ? OFF + line : line;
    })
    .join("\n");
}

function entry(key: string, value: string): string {
  return `${key} = ${JSON.stringify(value)}`;
}

/**
 * The settings of a file without those of the gateway; null if it can't be parsed. The parser's own message could
 * quote a key.
 */
function usersSettings(text: string): Fields | null {
  try {
    const { model, model_provider, model_providers, ...rest } = parseToml(text.replace(BYTE_ORDER_MARK, ""), {
      integersAsBigInt: "asNeeded",
    });
    const { [CODEX_PROVIDER]: gateway, ...otherProviders } = fieldsOf(model_providers);
    return { ...rest, otherProviders };
  } catch {
    return null;
  }
}
