/*
 * Runs the session functions against the page's local storage, with a mock in place of `fetch`. A
 * test stores a session whose expiry is relative to now, lets a call renew it through the mocked
 * answer where one is needed, and then checks the token returned, the requests made or what
 * storage holds. Storage and the mock are shared by the tests, so both are emptied before each
 * one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { takeSessionHandoff } from "./handover";
import { adoptSession, currentUserId, getAccessToken, getSessionInfo, signOut } from "./session";
import { currentSession, SESSION_STORAGE_KEY } from "./storedSession";

const fetched = vi.fn<(address: string, request?: RequestInit) => Promise<Response>>();

beforeEach(() => {
  localStorage.clear();
  fetched.mockReset();
  vi.stubGlobal("fetch", fetched);
});

/**
 * Milliseconds, as a stored session counts them. The web service's answers and the token claims
 * count seconds, hence the divisions by 1000 in the tests.
 */
const inSeconds = (seconds: number) => Date.now() + seconds * 1000;
/**
 * Only the middle part is decoded when claims are read, so the other two can be any text.
 */
const token = (claims: object) => `h.${btoa(JSON.stringify(claims))}.s`;
const stored = (accessToken: string, expiresAt: number | null, refreshToken: string | null = "r1") =>
  adoptSession({ accessToken, refreshToken, email: "a@example.com", expiresAt });

// A token counts as fresh with more than 60 seconds left: 61 passes without a request, 59 causes
// one. An unknown expiry counts as fresh.
test.each([
  ["61 seconds left", 61, "old", 0],
  ["59 seconds left", 59, "new", 1],
  ["no known expiry", null, "old", 0],
])("a token with %s", async (_case, seconds, expected, requests) => {
  stored("old", seconds === null ? null : inSeconds(seconds));
  fetched.mockResolvedValue(Response.json({ accessToken: "new", expiresAt: inSeconds(3600) / 1000 }));
  expect(await getAccessToken()).toBe(expected);
  expect(fetched).toHaveBeenCalledTimes(requests);
});

test("all callers share one renewal, and the token's own expiry counts when the answer has none", async () => {
  stored("old", inSeconds(-5));
  const exp = Math.round(inSeconds(600) / 1000);
  const renewed = token({ sub: "u", exp });
  fetched.mockImplementation(async () => Response.json({ accessToken: renewed }));
  expect(await Promise.all([getAccessToken(), getAccessToken()])).toEqual([renewed, renewed]);
  expect(fetched).toHaveBeenCalledTimes(1);
  // The answer names neither a refresh token nor an email, so both come from the old session. Its
  // expiry, five seconds past, must not come along.
  expect(currentSession()).toMatchObject({
    refreshToken: "r1",
    expiresAt: exp * 1000,
    email: "a@example.com",
  });
});

test("a refused renewal signs out, unless another window has renewed the session meanwhile", async () => {
  stored("old", inSeconds(-5));
  localStorage.setItem("sb-x-auth-token", JSON.stringify({ access_token: "web" }));
  localStorage.setItem("other", "stays");
  // The other window's session arrives while the request is under way. The renewal then finds
  // "theirs" in storage instead of "old" and returns it, whatever the status says.
  fetched.mockImplementationOnce(async () => {
    stored("theirs", inSeconds(3600), "r2");
    return new Response("", { status: 401 });
  });
  expect(await getAccessToken()).toBe("theirs");

  stored("old", inSeconds(-5));
  // Only a 401 ends the session. After a 500 it stays stored, so the next call can try again.
  fetched.mockResolvedValueOnce(new Response("", { status: 500 }));
  expect(await getAccessToken()).toBeNull();
  expect(getSessionInfo().signedIn).toBe(true);

  fetched.mockResolvedValueOnce(new Response("", { status: 401 }));
  expect(await getAccessToken()).toBeNull();
  expect(Object.keys(localStorage)).toEqual(["other"]);
});

test("signing out during a renewal stays signed out", async () => {
  stored("old", inSeconds(-5));
  fetched.mockImplementationOnce(async () => {
    signOut();
    return Response.json({ accessToken: "new" });
  });
  expect(await getAccessToken()).toBeNull();
  expect(localStorage.getItem(SESSION_STORAGE_KEY)).toBeNull();
});

test("a session of the database's sign-in client is found behind one that has run out", () => {
  const session = {
    access_token: "second",
    expires_at: inSeconds(60) / 1000,
    user: { email: "w@example.com" },
  };
  // This one ran out one second after the epoch and has no refresh token, so the search goes on to
  // the next key.
  localStorage.setItem("sb-a-auth-token", JSON.stringify({ access_token: "first", expires_at: 1 }));
  localStorage.setItem("sb-b-auth-token", JSON.stringify([JSON.stringify(session)]));
  expect(currentSession()).toMatchObject({ accessToken: "second", email: "w@example.com" });
});

test("the user is known offline, as long as the session can be renewed", async () => {
  stored(token({ sub: "user-1" }), inSeconds(-3600));
  expect(await currentUserId()).toBe("user-1");
  // The same expired token, now without a refresh token, no longer names a user.
  stored(token({ sub: "user-1" }), inSeconds(-3600), null);
  expect(await currentUserId()).toBeNull();
  expect(fetched).not.toHaveBeenCalled();
});

test("a pairing code that could be a path is not sent", async () => {
  fetched.mockResolvedValue(Response.json({ accessToken: "handed" }));
  expect(await takeSessionHandoff("../../logout")).toBeNull();
  expect(fetched).not.toHaveBeenCalled();
  expect(await takeSessionHandoff("ab-12_C")).toEqual({ accessToken: "handed" });
});
