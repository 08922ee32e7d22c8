/*
 * Asks a gateway for its model list with a single authorized request and returns the ids that are
 * not empty.
 */
import { fieldsOf } from "../../base/fieldsOf";
import { asText, recordsOf } from "../outsideData";
import { isSafeForKeys, withoutTrailingSlashes } from "./gatewayAddress";

const TIMEOUT_MS = 10_000;

export async function fetchGatewayModels(baseUrl: string, apiKey: string): Promise<string[]> {
  if (!isSafeForKeys(baseUrl)) throw new Error("The gateway URL must be https");
  const root = withoutTrailingSlashes(baseUrl).replace(/\/v1$/, "");
  const response = await fetch(`${root}/v1/models`, {
    headers: { authorization: `Bearer ${apiKey}` },
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  if (!response.ok) throw new Error(`The gateway answered ${response.status}`);
  return recordsOf(fieldsOf(await response.json()).data)
    .map(({ id }) => asText(id))
    .filter(Boolean);
}
