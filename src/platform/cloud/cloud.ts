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
