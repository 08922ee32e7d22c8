/*
 * Runs the store of dropped decks against an in-memory server, with and without a signed-in user.
 * Pages of one device share a database name but not the store's cache, so a new page has to read
 * what was really stored.
 */
import { expect, test, vi } from "vitest";
import { newId } from "../../deck/model/schemas";
import { CloudServer } from "../../testing/cloudServer";
import { houseDeck } from "../../testing/houseDecks";
import { type OnboardingDeck, pickedDeck } from "./droppedDecks";
import { createOnboardingDeckStore } from "./onboardingDecks";

const file = (name: string): OnboardingDeck => ({
  name,
  kind: "pptx",
  slides: 1,
  charts: 0,
  data: new Uint8Array(new TextEncoder().encode(name)),
});

/** Each call of the result is a new page on the same device. */
function deviceOf(server: CloudServer) {
  const databaseName = newId("onboarding");
  return (user: string | null) => {
    const cloud = server.device(user);
    return { cloud, ...createOnboardingDeckStore({ databaseName, getCloud: async () => cloud }) };
  };
}

test.each([null, "me"])("lists survive a reload, and an emptied one is gone (user %s)", async (user) => {
  const openPage = deviceOf(new CloudServer());
  const decks = [
    file("a.pptx"),
    pickedDeck(houseDeck()),
    { name: "x.txt", kind: "pptx", slides: 0, charts: 0, error: "Not a .pptx" } as const,
  ];
  const page = openPage(user);
  // The three saves start together. The store writes them in the order of the calls, so the empty
  // list for "two" comes last and removes the earlier one.
  await Promise.all([page.save("one", decks), page.save("two", [file("b.pptx")]), page.save("two", [])]);
  await page.cloud.flush();

  const reloaded = openPage(user);
  expect([await reloaded.load("one"), await reloaded.load("two")]).toEqual([decks, []]);
});

test("on signing in, the device's lists join those that the account has, and leave the device", async () => {
  const server = new CloudServer();
  const elsewhere = deviceOf(server)("me");
  await elsewhere.save("one", [file("a.pptx")]);
  await elsewhere.cloud.flush();
  const openPage = deviceOf(server);
  const signedOut = openPage(null);
  await signedOut.save("one", [file("b.pptx")]);
  await signedOut.save("two", [file("c.pptx")]);

  // The first load moves the device's lists into the account; decks with other names that the
  // account already has stay in front.
  expect(await openPage("me").load("one")).toEqual([file("a.pptx"), file("b.pptx")]);
  // The load doesn't wait for the device's database to be cleared, hence the retries.
  await vi.waitFor(async () => expect(await openPage(null).load("two")).toEqual([]));
  expect(await deviceOf(server)("me").load("two")).toEqual([file("c.pptx")]);
});

test("a file whose blob is lost is listed as unreadable", async () => {
  const server = new CloudServer();
  const page = deviceOf(server)("me");
  await page.save("one", [file("a.pptx")]);
  await page.cloud.flush();
  // The record with the deck's name stays, so the deck is still listed when its content can't be
  // fetched.
  server.blobs.clear();

  expect(await deviceOf(server)("me").load("one")).toMatchObject([{ name: "a.pptx", error: "Unreadable" }]);
});
