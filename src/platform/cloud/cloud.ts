// The user's documents: decks, styles, chats and settings. `cloud` reads and writes them on this device and sends
// changes to the web service in the background. `createCloudSync` joins the parts: `LocalDocuments` holds them here,
// `pushDocuments.ts` and `pullDocuments.ts` exchange them with the service, `SyncSession` knows whose they are.
// For a new kind of document, pick a name and call `onConflict` unless the last change may win; `KINDS_FOR_HOSTED` in
// `localAccount.ts` lists the kinds that move to a hosted account.

import { endpoints, LOCAL_SERVICE } from "../session/endpoints";
import { currentUserId, onSessionChange } from "../session/session";
import { createCloudSync } from "./cloudSync";
import { cloudTransport } from "./cloudTransport";
import { withLocalAccount } from "./localAccount";
import { openLocalCache } from "./localCache";

const LAST_USER_KEY = "pv-cloud:last-user";

const sync = createCloudSync({
  userId: currentUserId,
  makeCache: openLocalCache,
  transport: cloudTransport,
  // The service on this machine needs no network.
  isOnline: () => endpoints.serviceName === LOCAL_SERVICE || navigator.onLine,
  lastUser: {
    get() {
      try {
        return localStorage.getItem(LAST_USER_KEY);
      } catch {
        return null;
      }
    },
    set(userId) {
      try {
        localStorage.setItem(LAST_USER_KEY, userId);
      } catch {
        // Without storage there is nothing to show to a signed-out user either.
      }
    },
  },
  onOnline(callback) {
    window.addEventListener("online", callback);
    return () => window.removeEventListener("online", callback);
  },
  onSession: onSessionChange,
});

/** The application's one store of decks, styles, chats and settings. */
export const cloud = withLocalAccount(sync);
