import type { SupabaseClient } from "@supabase/supabase-js";
import { endpoints } from "../session/endpoints";
import { getAccessToken } from "../session/session";
import { SyncError } from "./syncTypes";

const TIMEOUT_MS = 15_000;
const REQUEST_TIMEOUT_MS = 120_000;
let asked: Promise<SupabaseClient | null> | undefined;

/** The client of the hosted database that the web service names; null while it names none. */
export function runtimeConfig(): Promise<SupabaseClient | null> {
  asked ??= askConfig().then((client) => {
    if (!client) asked = undefined; // the next call asks again
    return client;
  });
  return asked;
}

export async function requireBackendClient(): Promise<SupabaseClient> {
  const client = await runtimeConfig();
  if (!client) throw new SyncError("network", "The web service names no database at the moment.");
  return client;
}

async function askConfig(): Promise<SupabaseClient | null> {
  try {
    // The client is loaded while the service answers: a deck on this device is shown without either.
    const library = import("@supabase/supabase-js");
    const response = await fetch(endpoints.runtimeConfig, { signal: AbortSignal.timeout(TIMEOUT_MS) });
    const config = response.ok ? await response.json() : null;
    const address: unknown = config?.supabaseUrl;
    const key: unknown = config?.supabasePublicKey;
    if (typeof address !== "string" || typeof key !== "string" || !address.trim() || !key.trim()) return null;
    const { createClient } = await library;
    return createClient(address.trim(), key.trim(), {
      accessToken: getAccessToken,
      // A connection that dies in silence would hold up everything that waits behind its request.
      global: {
        fetch: (input, init) =>
          fetch(input, { ...init, signal: init?.signal ?? AbortSignal.timeout(REQUEST_TIMEOUT_MS) }),
      },
    });
  } catch {
    return null;
  }
}
