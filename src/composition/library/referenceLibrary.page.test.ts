/*
 * Checks through the requests' authorization headers that the flag gates the service and that
 * cached results stay with one user.
 */
import { afterEach, expect, test, vi } from "vitest";
import { slideLibraryFlag } from "../../platform/featureFlags";
import { referenceLibrary } from "./referenceLibrary";

/**
 * Hoisted because `vi.mock` is moved above the imports.
 */
const session = vi.hoisted(() => ({ user: "ann" }));
vi.mock("../../platform/session/session", () => ({
  currentUserId: async () => session.user,
  getAccessToken: async () => `${session.user}'s token`,
}));

afterEach(() => vi.restoreAllMocks());

test("the service is asked only while the flag is on, and anew for another user", async () => {
  const askedWith: (string | null)[] = [];
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_, init) => {
    askedWith.push(new Headers(init?.headers).get("authorization"));
    return Response.json({ slides: [] });
  });
  await referenceLibrary.search("margin");
  vi.spyOn(slideLibraryFlag, "get").mockReturnValue(true);
  for (const user of ["ann", "ann", "bob"]) {
    session.user = user;
    await referenceLibrary.search("margin");
  }
  // Bob's single search accounts for two requests, and Ann's two searches together for no more.
  // The search before the flag adds none.
  expect(askedWith).toEqual(["ann", "ann", "bob", "bob"].map((user) => `Bearer ${user}'s token`));
});
