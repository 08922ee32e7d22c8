// Who is signed in. Every call to the web service takes its token from `getAccessToken` and its address from
// `endpoints.ts`; `storedSession.ts` keeps the session in the browser's storage.

import { Listeners } from "../../base/listeners";
import { endpoints } from "./endpoints";
import {
  canBeUsed,
  currentSession,
  isSessionFresh,
  parseSession,
  removeStoredSessions,
  SESSION_STORAGE_KEY,
  type Session,
} from "./storedSession";

const REFRESH_TIMEOUT_MS = 15_000;

const listeners = new Listeners("session");
let renewing: Promise<string | null> | undefined;

/** A token that is good for another minute, renewed when needed; null when signed out or out of reach. */
export async function getAccessToken(): Promise<string | null> {
  const session = currentSession();
  if (session && isSessionFresh(session)) return session.accessToken;
  return renewAccessToken();
}

/** Asks the web service for a new token even when the present one looks good: for a token that was refused. */
export function renewAccessToken(): Promise<string | null> {
  const session = currentSession();
  if (!session?.refreshToken) return Promise.resolve(null);
  renewing ??= renew(session, session.refreshToken).finally(() => {
    renewing = undefined;
  });
  return renewing;
}

async function renew(session: Session, refreshToken: string): Promise<string | null> {
  try {
    const response = await fetch(endpoints.session, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ refreshToken }),
      signal: AbortSignal.timeout(REFRESH_TIMEOUT_MS),
    });
    const answer = response.ok ? await response.json() : null;
    // Meanwhile the user may have signed out, or another window have renewed the session.
    const stored = currentSession();
    if (stored?.accessToken !== session.accessToken)
      return stored && isSessionFresh(stored) ? stored.accessToken : null;
    if (response.status === 401) {
      forgetSession();
      return null;
    }
    const nextRefreshToken = typeof answer?.refreshToken === "string" ? answer.refreshToken : refreshToken;
    const renewed = parseSession({
      ...session,
      ...answer,
      refreshToken: nextRefreshToken,
      email: session.email,
    });
    if (!renewed || !answer) return null;
    const expirySeconds =
      typeof answer.expiresAt === "number" ? answer.expiresAt : tokenClaims(renewed.accessToken).exp;
    storeSession({ ...renewed, expiresAt: typeof expirySeconds === "number" ? expirySeconds * 1000 : null });
    return renewed.accessToken;
  } catch {
    return null; // the session stays, so that a later call tries again
  }
}

/** Takes over a session that a sign-in hands to the page; null when it has no access token. */
export function adoptSession(value: unknown): Session | null {
  const session = parseSession(value);
  if (session) storeSession(session);
  return session;
}

export function storeSession(session: Session): void {
  try {
    localStorage.setItem(SESSION_STORAGE_KEY, JSON.stringify({ ...session, service: endpoints.serviceName }));
  } catch {
    console.warn("[session] this page can't keep the session; sign in again after reloading it");
  }
  listeners.emit();
}

export function signOut(): void {
  const refreshToken = currentSession()?.refreshToken;
  forgetSession();
  if (refreshToken) void revoke(refreshToken);
}

async function revoke(refreshToken: string): Promise<void> {
  try {
    await fetch(endpoints.session, {
      method: "DELETE",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ refreshToken }),
      keepalive: true,
    });
  } catch (error) {
    console.warn("[session] the web service wasn't told of the sign-out:", error);
  }
}

function forgetSession(): void {
  removeStoredSessions();
  listeners.emit();
}

export function getSessionInfo(): { email: string | null; signedIn: boolean } {
  const session = currentSession();
  return { email: session?.email ?? null, signedIn: session !== null };
}

/** Who is signed in, also while the web service can't be reached. */
export async function currentUserId(): Promise<string | null> {
  const session = currentSession();
  const { sub } = session && canBeUsed(session) ? tokenClaims(session.accessToken) : {};
  return typeof sub === "string" ? sub : null;
}

/** Calls back when this page or another window signs in, renews the session or signs out. */
export function onSessionChange(listener: () => void): () => void {
  const heard = (event: StorageEvent) => {
    if (event.key === SESSION_STORAGE_KEY || event.key === null) listener();
  };
  const unsubscribe = listeners.add(listener);
  globalThis.addEventListener?.("storage", heard);
  return () => {
    unsubscribe();
    globalThis.removeEventListener?.("storage", heard);
  };
}

/** Read for display and routing only: whether a token is genuine is for the web service to say. */
function tokenClaims(token: string): { sub?: unknown; exp?: unknown } {
  try {
    const payload = (token.split(".")[1] ?? "").replaceAll("-", "+").replaceAll("_", "/");
    const bytes = Uint8Array.from(atob(payload), (character) => character.charCodeAt(0));
    return JSON.parse(new TextDecoder().decode(bytes)) ?? {};
  } catch {
    return {};
  }
}
