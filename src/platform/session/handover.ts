import { adoptSession, getAccessToken } from "./session";
import { currentSession } from "./storedSession";

const HANDOFF_TIMEOUT_MS = 3_000;
const PAIR_CODE = /^[A-Za-z0-9_-]+$/;

/** Gives the session to another page that knows the pairing code; false when that failed. */
export async function postSessionHandoff(code: string): Promise<boolean> {
  const session = (await getAccessToken()) ? currentSession() : null;
  if (!session) return false;
  const headers = { "Content-Type": "application/json" };
  const response = await callPairing(code, { method: "POST", headers, body: JSON.stringify(session) });
  return response?.ok ?? false;
}

/** The session handed over under the code, unchecked; null when there is none. */
export async function takeSessionHandoff(code: string, siteOrigin = ""): Promise<unknown> {
  const response = await callPairing(code, {}, siteOrigin);
  return response?.ok ? response.json().catch(() => null) : null;
}

/** Signs in with the code in the page's address ("?pair="), which then leaves the address. */
export async function adoptSessionFromPairParam(): Promise<boolean> {
  const address = new URL(location.href);
  const code = address.searchParams.get("pair");
  if (!code) return false;
  const session = adoptSession(await takeSessionHandoff(code));
  address.searchParams.delete("pair");
  try {
    history.replaceState(history.state, "", address);
  } catch {
    // A page that may not change its address keeps the used code in it, which opens nothing any more.
  }
  return session !== null;
}

/** Pages of the web site need not name its origin. */
async function callPairing(code: string, request: RequestInit, siteOrigin = ""): Promise<Response | null> {
  if (!PAIR_CODE.test(code)) return null;
  try {
    const signal = AbortSignal.timeout(HANDOFF_TIMEOUT_MS);
    return await fetch(`${siteOrigin}/api/addin/pair/${code}`, { ...request, signal });
  } catch {
    return null;
  }
}
