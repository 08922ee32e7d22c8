// The server's library as the signed-in user may see it.

import { slideLibraryFlag } from "../../platform/featureFlags";
import { endpoints } from "../../platform/session/endpoints";
import { currentUserId, getAccessToken } from "../../platform/session/session";
import { createServerLibrary, type ServerLibrary, type ServerLibraryOptions } from "./serverLibrary";

const LIBRARY_REQUEST_TIMEOUT_MS = 8_000;

const source = serverReferenceSource();

/** Finds nothing while the slide library's flag is off. */
export const referenceLibrary: ServerLibrary = {
  // The flag is read at each call, so switching it takes effect at once. The cached library
  // outlives a switch.
  search: async (query, options) => (slideLibraryFlag.get() ? source.search(query, options) : []),
  get: async (id) => (slideLibraryFlag.get() ? source.get(id) : undefined),
};

/** Results are cached for one user, and discarded when another one asks. */
function serverReferenceSource(): ServerLibrary {
  let last: { user: string | null; library: ServerLibrary } | undefined;
  async function usersLibrary(): Promise<ServerLibrary> {
    const user = await currentUserId();
    // Before the first call `last?.user` is undefined, which differs even from the null of a
    // signed-out user, so a library is always created before the return.
    if (last?.user !== user) last = { user, library: createServerLibrary({ getJson }) };
    return last.library;
  }
  return {
    search: async (query, options) => (await usersLibrary()).search(query, options),
    get: async (id) => (await usersLibrary()).get(id),
  };
}

/**
 * Never rejects: null means that there is no token, and status 0 that the request failed, timed
 * out or had an unreadable body. An error status is passed on without data.
 */
async function getJson(path: string): ReturnType<ServerLibraryOptions["getJson"]> {
  try {
    const token = await getAccessToken();
    if (!token) return null;
    const response = await fetch(endpoints.apiBase + path, {
      headers: { Authorization: `Bearer ${token}` },
      signal: AbortSignal.timeout(LIBRARY_REQUEST_TIMEOUT_MS),
    });
    return { status: response.status, data: response.ok ? await response.json() : undefined };
  } catch {
    return { status: 0 };
  }
}
