/*
 * Covers how the desktop page gets, keeps and loses its session, and what the relay is told about
 * the team. The desktop bridge and `fetch` are stubs, so each test plays the sign-in page or the
 * service itself by calling a captured listener or settling a pending request. Local storage holds
 * the session, which is why it is emptied before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { pushTeamEndpoint } from "../../chat/connection/teamEndpoint";
import type { DesktopBridge } from "../../platform/desktopBridge";
import { adoptSession, signOut } from "../../platform/session/session";
import { currentSession } from "../../platform/session/storedSession";
import { desktopSignIn, parseAuthCallback } from "./desktopSignIn";

const fetched = vi.fn<(address: string, request?: RequestInit) => Promise<Response>>();

beforeEach(() => {
  localStorage.clear();
  fetched.mockReset();
  vi.stubGlobal("fetch", fetched);
  vi.stubGlobal("plovintaDesktop", undefined);
});

// An expiry counts only as a finite number above zero: "5" gives 5, while "0" and "soon" (which
// becomes NaN) both give null. Scheme and host must both match, so `open` and `https:` are turned
// down.
test.each([
  [
    "plovinta://auth#accessToken=t&refreshToken=r&expiresAt=5",
    { accessToken: "t", refreshToken: "r", expiresAt: 5 },
  ],
  ["plovinta://auth#accessToken=t&expiresAt=0", { accessToken: "t", refreshToken: null, expiresAt: null }],
  ["plovinta://auth#accessToken=t&expiresAt=soon", { accessToken: "t", expiresAt: null }],
  ["plovinta://open#accessToken=t", null],
  ["https://auth#accessToken=t", null],
  ["no address", null],
])("the sign-in address %s", (address, expected) => {
  // `toMatchObject` lets a row leave out fields it isn't about, such as `email`.
  if (expected) expect(parseAuthCallback(address)).toMatchObject(expected);
  else expect(parseAuthCallback(address)).toBeNull();
});

test("the page waits for a sign-in, asks again after a damaged one, and takes no other after it", async () => {
  let call: (address: string) => void = () => undefined;
  const setAnalyticsIdentity = vi.fn();
  const signIn = vi.fn(async () => undefined);
  const onAuthUrl = (listener: typeof call) => {
    call = listener;
  };
  vi.stubGlobal("plovintaDesktop", {
    signIn,
    onAuthUrl,
    setAnalyticsIdentity,
  } satisfies Partial<DesktopBridge>);
  // Without a session, `desktopSignIn` registers its listener and asks for the sign-in before it
  // returns its promise, so `call` can be used on the next line.
  const signedIn = desktopSignIn();
  // This address has no access token, so no session is adopted and the sign-in is asked for again:
  // one call from the start and one from here make two.
  call("plovinta://auth#email=a");
  expect(signIn).toHaveBeenCalledTimes(2);
  // Only the middle part is read for the user's id: it is Base64 of a JSON object whose `sub` is
  // expected below as `userId`.
  const token = `h.${btoa('{"sub":"user-1"}')}.s`;
  call(`plovinta://auth#accessToken=${token}`);
  await signedIn;
  call("plovinta://auth#accessToken=someone-elses");
  expect(currentSession()?.accessToken).toBe(token);
  await expect.poll(() => setAnalyticsIdentity.mock.calls).toEqual([[{ userId: "user-1" }]]);
});

test("a stored session opens the page before it's renewed; one that is refused leads to a new sign-in", async () => {
  adoptSession({ accessToken: `h.${btoa('{"sub":"user-1"}')}.s`, refreshToken: "r", expiresAt: 1 });
  let refuse: (answer: Response) => void = () => undefined;
  // The renewal stays pending until `refuse` is called, so `desktopSignIn` can settle only if it
  // doesn't wait for it.
  fetched.mockReturnValue(new Promise((resolve) => (refuse = resolve)));
  const bridge = {
    setAnalyticsIdentity: vi.fn(),
    signIn: vi.fn(async () => undefined),
    onAuthUrl: vi.fn(),
    editorReady: vi.fn(),
  };
  vi.stubGlobal("plovintaDesktop", bridge);
  await desktopSignIn();
  expect(bridge.signIn).not.toHaveBeenCalled();
  refuse(new Response(null, { status: 401 }));
  await expect.poll(() => bridge.signIn.mock.calls.length).toBe(1);
  // With a stored session the start registers no listener, so the first one belongs to
  // `signInAgain`, which sets it before it calls `signIn`.
  const [answer] = bridge.onAuthUrl.mock.calls[0]!;
  // Another token of the same user. A different `sub` would make `signInAgain` reload the page,
  // and the test with it.
  answer(`plovinta://auth#accessToken=${`h.${btoa('{"sub":"user-1"}')}.t`}`);
  await expect.poll(() => bridge.editorReady.mock.calls.length).toBe(1);
});

test("the relay learns of the team's model, and forgets it once after the session is lost", async () => {
  vi.stubGlobal("plovintaDesktop", { relay: { info: async () => ({ port: 7, token: "owner" }) } });
  vi.stubGlobal("plovintaService", { siteOrigin: "https://site.example" });
  const aiEndpoint = { label: "Team model", needsKey: true };
  // A new response for each request, since a body can be read only once.
  fetched.mockImplementation(async () => Response.json({ authState: "authenticated", aiEndpoint }));
  adoptSession({ accessToken: "t" });
  await pushTeamEndpoint();
  signOut();
  await pushTeamEndpoint();
  // The second push after signing out must send nothing: three pushes lead to just two requests to
  // the relay, the team and then null.
  await pushTeamEndpoint();
  const toRelay = fetched.mock.calls.filter(([address]) => address === "http://127.0.0.1:7/v1/team");
  expect(toRelay.map(([, request]) => JSON.parse(String(request?.body)))).toEqual([
    { team: { label: "Team model", needsKey: true, keyUrl: "https://site.example/dashboard/ai-keys" } },
    { team: null },
  ]);
});
