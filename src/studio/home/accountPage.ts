/*
 * Builds the account page from the session as it is at that moment: a profile card, the cloud sync
 * row and, for a signed-in user only, a row to sign out. The sync row alone stays live, repainted
 * by a listener on the cloud store.
 */
import { cloud } from "../../platform/cloud/cloud";
import type { SyncStatus } from "../../platform/cloud/syncTypes";
import { getSessionInfo } from "../../platform/session/session";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { signOutAndReload } from "../start/desktopSignIn";
import { avatar, rowCard, rowGroup, settingRow, titledPanel } from "./pageParts";

const SYNC_LABELS: Record<SyncStatus, string> = {
  active: "Synced",
  offline: "Offline",
  "signed-out": "Signed out",
};

/** The sync status follows the cloud store until `signal` is aborted. */
export function createAccountPage(signal: AbortSignal): HTMLElement {
  const { email, signedIn } = getSessionInfo();
  const name = element("span", "pvs-hm-email", signedIn ? email || "Signed in" : "Signed out");
  const profile = element("div", "pvs-hm-card pvs-hm-profile", avatar(email), name);

  const sync = element("span");
  sync.role = "status";
  const showStatus = (status: SyncStatus) => {
    // An active connection with data still to send borrows the offline look but has its own text,
    // so "Synced" appears only when `unsent()` is null.
    const isBehind = status === "active" && cloud.unsent() !== null;
    sync.className = `pvs-hm-sync is-${isBehind ? "offline" : status}`;
    sync.textContent = isBehind ? "Not everything is sent yet" : SYNC_LABELS[status];
  };
  showStatus(cloud.status());
  // `onStatus` returns the function that ends the subscription, which makes it the abort listener.
  signal.addEventListener("abort", cloud.onStatus(showStatus));

  const signOut = createButton({ label: "Sign out", onClick: signOutAndReload });
  const session = signedIn ? [rowGroup("Session", settingRow("signOut", "Sign out", signOut))] : [];
  return titledPanel("Account", profile, rowCard(settingRow("cloud", "Cloud sync", sync)), ...session);
}
