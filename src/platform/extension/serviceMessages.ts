/*
 * Turns messages into calls to the web service or the session, and each outcome into a plain reply
 * whose `ok` says how it went. Templates can be requested without a token, so they have their own
 * path; theme colours and the referral summary go through `callSignedIn`, which needs one. Network
 * errors are caught and become replies, so senders read `error` instead of catching.
 */
import { endpoints } from "../session/endpoints";
import { getAccessToken, getSessionInfo, signOut } from "../session/session";
import type { ExtensionMessage } from "./extensionRuntime";

export type ServiceReply =
  { ok: true; [field: string]: unknown } | { ok: false; error: string; status?: number };

const REFERRAL_TIMEOUT_MS = 15_000;
const NOT_SIGNED_IN: ServiceReply = { ok: false, error: "Not signed in" };

/** Messages that the window answers itself, for interfaces that expect an extension. None of them rejects. */
export const SERVICE_MESSAGES: Record<string, (message: ExtensionMessage) => Promise<ServiceReply>> = {
  QD_TEMPLATES_FETCH: requestTemplates,
  QD_LOGOUT: answerLogout,
  QD_GET_ACCOUNT_EMAIL: answerAccountEmail,
  QD_SYNC_THEME_COLORS: syncThemeColors,
  QD_REFERRAL_SUMMARY: fetchReferralSummary,
};

async function answerLogout(): Promise<ServiceReply> {
  signOut();
  return { ok: true };
}

async function answerAccountEmail(): Promise<ServiceReply> {
  return { ok: true, email: getSessionInfo().email, name: null };
}

async function requestTemplates({ method, path, body }: ExtensionMessage): Promise<ServiceReply> {
  // Status 0 means that no answer came at all; 400 is also used for a path that is refused here
  // before any request.
  const failed = (status: number): ServiceReply => ({
    ok: false,
    status,
    error: status ? `Templates request failed (${status}).` : "Unable to reach the template server.",
  });
  const address = templateAddress(path);
  if (!address) return failed(400);
  let response: Response;
  try {
    const token = await getAccessToken();
    response = await fetch(address, {
      method: typeof method === "string" ? method : "GET",
      headers: {
        ...(token && { Authorization: `Bearer ${token}` }),
        ...(body !== undefined && { "Content-Type": "application/json" }),
      },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
  } catch {
    return failed(0);
  }
  if (!response.ok) return failed(response.status);
  // A body that isn't JSON, such as the empty one of a 204, leaves `data` undefined and the reply
  // still counts as a success.
  return { ok: true, status: response.status, data: await response.json().catch(() => undefined) };
}

/** Null for a path outside the templates, because the request carries the user's token. */
function templateAddress(path: unknown): string | null {
  // Parsing comes before the check, so dots are already resolved: "/api/templates/%2e%2e/account"
  // turns into "/api/account" and is refused. An address that can't be parsed becomes empty and
  // fails as well.
  const address = URL.parse(endpoints.apiBase + String(path))?.href ?? "";
  const rest = address.startsWith(endpoints.templates) ? address.slice(endpoints.templates.length) : null;
  // What follows the prefix must be empty or begin with a slash or question mark, so
  // "/api/templates-old" doesn't pass as a template path.
  return rest !== null && /^([/?]|$)/.test(rest) ? address : null;
}

async function syncThemeColors({ themeColors }: ExtensionMessage): Promise<ServiceReply> {
  try {
    const response = await callSignedIn(endpoints.themeColors, () => ({
      method: "PUT",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ themeColors }),
    }));
    if (!response) return NOT_SIGNED_IN;
    return response.ok ? { ok: true } : { ok: false, error: `Theme sync failed (${response.status}).` };
  } catch (error) {
    return { ok: false, error: (error instanceof Error && error.message) || "Theme sync failed." };
  }
}

async function fetchReferralSummary(): Promise<ServiceReply> {
  let response: Response | null;
  try {
    // The signal is made inside the function, so a second attempt gets its own 15 seconds and not
    // the rest of the first.
    response = await callSignedIn(endpoints.referralSummary, () => ({
      signal: AbortSignal.timeout(REFERRAL_TIMEOUT_MS),
    }));
  } catch (error) {
    const isLate = error instanceof DOMException && error.name === "TimeoutError";
    return {
      ok: false,
      error: isLate ? "Referral request timed out." : "Unable to reach the referral server.",
    };
  }
  if (!response) return NOT_SIGNED_IN;
  const data: unknown = await response.json().catch(() => null);
  const isRecord = typeof data === "object" && data !== null;
  if (response.ok)
    return isRecord ? { ok: true, data } : { ok: false, error: "Referral response was invalid." };
  // The service's own reason is preferred: " Not for guests. " is given as "Not for guests." A
  // missing or blank one falls back to the status.
  const reason = isRecord && "error" in data && typeof data.error === "string" ? data.error.trim() : "";
  return { ok: false, error: reason || `Referral request failed (${response.status}).` };
}

/** Null when nobody is signed in. A refused token is asked for once more. */
async function callSignedIn(address: string, request: () => RequestInit): Promise<Response | null> {
  const call = async () => {
    // The token is requested anew for each attempt, so the second one doesn't reuse a value held
    // here.
    const token = await getAccessToken();
    if (!token) return null;
    const options = request();
    // Spreading works for headers given as a plain object; the entries of a `Headers` instance
    // would be lost.
    return fetch(address, { ...options, headers: { ...options.headers, Authorization: `Bearer ${token}` } });
  };
  const response = await call();
  // The second answer is returned whatever it is, even another 401, so there are at most two
  // requests. If there is no token by then, the result is null.
  return response?.status === 401 ? call() : response;
}
