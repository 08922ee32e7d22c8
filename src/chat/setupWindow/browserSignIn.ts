/*
 * Signs the user in through the system's browser. A random id goes into the return address of the
 * sign-in page, and a loop then asks every two seconds for a session handed over under that id.
 * `done` settles with whichever comes first, the loop's result or the cancellation.
 */
import { trackSignIn } from "../../platform/desktopAnalytics";
import { desktopBridge } from "../../platform/desktopBridge";
import { endpoints } from "../../platform/session/endpoints";
import { takeSessionHandoff } from "../../platform/session/handover";
import { adoptSession } from "../../platform/session/session";
import type { Session } from "../../platform/session/storedSession";

export const SIGN_IN_POLL_MS = 2_000;
export const SIGN_IN_DEADLINE_MS = 300_000;

export interface BrowserSignIn {
  /** Null after `cancel` and at the deadline. */
  readonly done: Promise<Session | null>;
  cancel(): void;
}

/** Opens the sign-in page in the system's browser, and waits for the session that it hands over. */
export function startBrowserSignIn(): BrowserSignIn {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  // Two digits for each byte, so 10 becomes "0a" and the id has 32 digits.
  const id = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  const returnTo = encodeURIComponent(`/addin/authDone.html?pair=${id}`);
  void desktopBridge()?.openExternal(`${endpoints.siteOrigin}/auth?return_to=${returnTo}`);

  const life = new AbortController();
  const cancelled = new Promise<null>((resolve) =>
    life.signal.addEventListener("abort", () => resolve(null)),
  );
  return { done: Promise.race([awaitSession(id, life.signal), cancelled]), cancel: () => life.abort() };
}

async function awaitSession(id: string, signal: AbortSignal): Promise<Session | null> {
  const deadline = Date.now() + SIGN_IN_DEADLINE_MS;
  while (Date.now() < deadline) {
    await new Promise((resume) => setTimeout(resume, SIGN_IN_POLL_MS));
    const handedOver = signal.aborted ? null : await takeSessionHandoff(id, endpoints.siteOrigin);
    // `cancel` may come while the request is under way; its reply must then be dropped before
    // `adoptSession` takes it.
    if (signal.aborted) return null;
    const session = adoptSession(handedOver);
    if (!session) continue;
    trackSignIn();
    return session;
  }
  return null;
}
