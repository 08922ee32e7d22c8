// Usage events that pages report to the desktop process.

import { type DesktopBridge, desktopBridge } from "./desktopBridge";
import { sendTrackEvent } from "./extension/trackEvent";
import { currentUserId } from "./session/session";

/**
 * Does nothing without the desktop process. It has to run once `chrome` exists, since otherwise no
 * listener is added and later events don't reach the bridge.
 */
export function forwardTrackMessages(): void {
  const bridge = desktopBridge();
  if (!bridge) return;
  globalThis.chrome?.runtime.onMessage.addListener(({ type, name, params }) => {
    if (type !== "QD_TRACK" || typeof name !== "string") return;
    // Params that are missing or not an object become an empty record, so the event still goes
    // out.
    bridge.track(name, typeof params === "object" && params !== null ? { ...params } : {});
  });
}

export async function setAnalyticsIdentityFromSession(bridge: DesktopBridge): Promise<void> {
  const userId = await currentUserId();
  // Without a user id nothing is sent, so this never clears an identity.
  if (userId) bridge.setAnalyticsIdentity({ userId });
}

/** For a session that has just been adopted. */
export function trackSignIn(): void {
  const bridge = desktopBridge();
  if (!bridge) return;
  void setAnalyticsIdentityFromSession(bridge);
  sendTrackEvent("signin_completed", { host: "desktop" });
}
