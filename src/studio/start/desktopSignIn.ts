import { cloud } from "../../platform/cloud/cloud";
import { setAnalyticsIdentityFromSession, trackSignIn } from "../../platform/desktopAnalytics";
import { type DesktopBridge, desktopBridge } from "../../platform/desktopBridge";
import {
  adoptSession,
  currentUserId,
  getAccessToken,
  onSessionChange,
  signOut,
} from "../../platform/session/session";
import { canBeUsed, currentSession, type Session } from "../../platform/session/storedSession";
import { readStored, writeStored } from "../../platform/storedValue";

/** Set from the user's "Sign out" until the next sign-in, also across restarts. */
const SIGNED_OUT_KEY = "pvs:signed-out";

let isLeaving = false;

/** Settles when there is a session: at once in a plain browser and with a stored one, else after the user has signed in. */
export async function desktopSignIn(): Promise<void> {
  const bridge = desktopBridge();
  const session = currentSession();
  if (!bridge) return;
  if (!session || !canBeUsed(session)) await Promise.all([nextSession(bridge), startSignIn(bridge)]);
  const userId = await currentUserId();
  // The web service may refuse the session at any time, from the first renewal on.
  onSessionChange(() => {
    if (!currentSession() && !isLeaving) void signInAgain(bridge, userId);
  });
  if (session) void getAccessToken().then(() => setAnalyticsIdentityFromSession(bridge));
}

/** Ends at the sign-in, which waits for the user even where the account needs no password. */
export function signOutAndReload(): void {
  isLeaving = true;
  writeStored(SIGNED_OUT_KEY, "1");
  signOut();
  location.reload();
}

/** For a running page whose session has ended. Settles when the sign-in has begun, not when it is done. */
export async function signInAgain(bridge: DesktopBridge, userId = cloud.userId()): Promise<void> {
  void nextSession(bridge).then(async () => {
    bridge.editorReady();
    // The page has opened the decks of the account before.
    if ((await currentUserId()) !== userId) location.reload();
  });
  await startSignIn(bridge);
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
function adoptAuthCallback(address: string): Session | null {
  const session = adoptSession(parseAuthCallback(address));
  if (session) trackSignIn();
  return session;
}

function startSignIn(bridge: DesktopBridge): Promise<void> {
  return bridge.signIn({ waitsForUser: readStored(SIGNED_OUT_KEY) === "1" });
}

function nextSession(bridge: DesktopBridge): Promise<void> {
  return new Promise((resolve) => {
    let isSignedIn = false;
    bridge.onAuthUrl((address) => {
      // Any web page can open such an address: once signed in, none may change the account.
      if (isSignedIn) return;
      isSignedIn = adoptAuthCallback(address) !== null;
      if (!isSignedIn) return void startSignIn(bridge);
      writeStored(SIGNED_OUT_KEY, "0");
      resolve();
    });
  });
}
