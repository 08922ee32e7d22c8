import { fieldsOf } from "../../base/fieldsOf";
import { endpoints, LOCAL_SERVICE } from "./endpoints";

/** What the page keeps of a sign-in. */
export interface Session {
  accessToken: string;
  refreshToken: string | null;
  email: string | null;
  /** Milliseconds since the epoch; null when the expiry isn't known. */
  expiresAt: number | null;
}

export const SESSION_STORAGE_KEY = "ve-rorizu:auth";
/** Where the database's own sign-in client keeps its sessions. */
const WEB_AUTH_KEY_PATTERN = /^sb-.*-auth-token$/s;
const SESSION_FRESH_MARGIN_MS = 60_000;

export function isSessionFresh({ expiresAt }: Session): boolean {
  return expiresAt === null || expiresAt - SESSION_FRESH_MARGIN_MS > Date.now();
}

/** The page's own session, else one that the database's sign-in client has left. */
export function currentSession(): Session | null {
  return readOwnSession() ?? readWebAuthSession();
}

/** Null for a session of another web service, whose tokens must not reach this one. */
function readOwnSession(): Session | null {
  try {
    const stored = fieldsOf(JSON.parse(localStorage.getItem(SESSION_STORAGE_KEY) ?? "null"));
    // Sessions of earlier versions don't name their service.
    const isOfLocalUser = typeof stored.email === "string" && stored.email.endsWith("@localhost");
    const service = stored.service ?? (isOfLocalUser ? LOCAL_SERVICE : endpoints.serviceName);
    return service === endpoints.serviceName ? parseSession(stored) : null;
  } catch {
    return null;
  }
}

/** Null unless the value has an access token; its other fields are null where they're missing or wrong. */
export function parseSession(value: unknown): Session | null {
  const { accessToken, refreshToken, email, expiresAt } = fieldsOf(value);
  if (typeof accessToken !== "string" || !accessToken) return null;
  return {
    accessToken,
    refreshToken: textOrNull(refreshToken),
    email: textOrNull(email),
    expiresAt: numberOrNull(expiresAt),
  };
}

export function readWebAuthSession(): Session | null {
  try {
    for (let index = 0; index < localStorage.length; index++) {
      const key = localStorage.key(index) ?? "";
      const value = WEB_AUTH_KEY_PATTERN.test(key) && localStorage.getItem(key);
      const session = value ? parseWebAuthSession(parseStoredSessionJson(value)) : null;
      if (session && canBeUsed(session)) return session;
    }
  } catch {
    // A page without storage has no session.
  }
  return null;
}

/** False once a session has expired and can't be renewed. */
export function canBeUsed({ expiresAt, refreshToken }: Session): boolean {
  return refreshToken !== null || expiresAt === null || expiresAt > Date.now();
}

/** Of a stored list, only the first entry counts; it may be JSON text again. */
function parseStoredSessionJson(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text);
    if (!Array.isArray(value)) return value;
    const first: unknown = value[0] ?? null;
    return typeof first === "string" ? JSON.parse(first) : first;
  } catch {
    return null;
  }
}

function parseWebAuthSession(value: unknown): Session | null {
  const outer = fieldsOf(value);
  const session =
    typeof outer.access_token === "string" ? outer : fieldsOf(outer.currentSession ?? outer.session);
  const { access_token, refresh_token, expires_at, user } = session;
  const expiresAt = typeof expires_at === "number" ? expires_at * 1000 : null;
  return parseSession({
    accessToken: access_token,
    refreshToken: refresh_token,
    email: fieldsOf(user).email,
    expiresAt,
  });
}

/** Removes the page's own session and those of the database's sign-in client. */
export function removeStoredSessions(): void {
  try {
    localStorage.removeItem(SESSION_STORAGE_KEY);
    for (let index = localStorage.length - 1; index >= 0; index--) {
      const key = localStorage.key(index) ?? "";
      if (WEB_AUTH_KEY_PATTERN.test(key)) localStorage.removeItem(key);
    }
  } catch {
    // Nothing is stored where storage can't be used.
  }
}

function textOrNull(value: unknown): string | null {
  return typeof value === "string" ? value : null;
}

function numberOrNull(value: unknown): number | null {
  return typeof value === "number" ? value : null;
}
