import { type DesktopBridge, desktopBridge } from "../../platform/desktopBridge";
import { sendTrackEvent } from "../../platform/extension/trackEvent";
import { adoptSession, currentUserId, getAccessToken } from "../../platform/session/session";
import { canBeUsed, currentSession, type Session } from "../../platform/session/storedSession";

/** Settles when there is a session: at once in a plain browser and with a stored one, else after the user has signed in. */
export async function desktopSignIn(): Promise<void> {
  const bridge = desktopBridge();
  const session = currentSession();
  if (!bridge) return;
  if (session && canBeUsed(session)) void renewSession(bridge);
  else await newSession(bridge);
}

/** Behind the open window. The user signs in anew when the web service refuses the stored session. */
async function renewSession(bridge: DesktopBridge): Promise<void> {
  const userId = await currentUserId();
  await getAccessToken();
  if (currentSession()) return tellIdentity(bridge);
  await newSession(bridge);
  bridge.editorReady();
  // The page has opened the decks of the account before.
  if ((await currentUserId()) !== userId) location.reload();
}

/** The session in the address that the sign-in page calls, unchecked; null when it is no such address. */
export function parseAuthCallback(address: string): Session | null {
  const url = URL.parse(address);
  if (url?.protocol !== "plovinta:" || url.host !== "auth") return null;
  const fields = new URLSearchParams(url.hash.slice(1));
  const expiresAt = Number(fields.get("expiresAt"));
  return {
    accessToken: fields.get("accessToken") ?? "",
    refreshToken: fields.get("refreshToken"),
    email: fields.get("email"),
    expiresAt: Number.isFinite(expiresAt) && expiresAt > 0 ? expiresAt : null,
  };
}

/** Signs in with such an address; null, and nothing changes, when it holds no session. */
export function adoptAuthCallback(address: string): Session | null {
  const session = adoptSession(parseAuthCallback(address));
  const bridge = desktopBridge();
  if (session && bridge) {
    void tellIdentity(bridge);
    sendTrackEvent("signin_completed", { host: "desktop" });
  }
  return session;
}

function newSession(bridge: DesktopBridge): Promise<void> {
  return new Promise((resolve) => {
    let isSignedIn = false;
    bridge.onAuthUrl((address) => {
      // Any web page can open such an address: once signed in, none may change the account.
      if (isSignedIn) return;
      isSignedIn = adoptAuthCallback(address) !== null;
      if (isSignedIn) resolve();
      else void bridge.signIn();
    });
    void bridge.signIn();
  });
}

async function tellIdentity(bridge: DesktopBridge): Promise<void> {
  const userId = await currentUserId();
  if (userId) bridge.setAnalyticsIdentity?.({ userId });
}
