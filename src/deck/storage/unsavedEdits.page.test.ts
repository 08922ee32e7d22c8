/*
 * Plays out saves and page ends that fall between noting an edit and storing its deck, then checks
 * which decks recovery leaves.
 */
import { beforeEach, expect, test } from "vitest";
import { CloudServer } from "../../testing/cloudServer";
import { newDeck } from "../model/factories";
import { bindDeckCloud, listDecks, saveDeckRecord } from "./deckStorage";
import { forgetUnsavedEdits, noteUnsavedEdits, recoverUnsavedEdits } from "./unsavedEdits";

/**
 * All three states share one id. Recovery tells them apart by `updatedAt` alone.
 */
const plan = newDeck({ title: "Plan", updatedAt: "2026-01-01" });
const first = { ...plan, title: "First", updatedAt: "2026-01-02" };
const second = { ...plan, title: "Second", updatedAt: "2026-01-03" };
const titles = () => listDecks().map(({ title }) => title);

let server: CloudServer;

beforeEach(async () => {
  server = new CloudServer();
  const cloud = server.device();
  bindDeckCloud(cloud);
  await cloud.ready();
});

test("a page that ends before the note of its last save is written leaves one deck", async () => {
  noteUnsavedEdits(first, plan, [plan.updatedAt]);
  // The save stays unsent on the device. Its time, 2026-01-03, isn't in the note's basis, so
  // recovery takes the older note as done.
  server.isUp = false;
  await saveDeckRecord({ deck: second, versions: [] });
  await recoverUnsavedEdits();
  expect(titles()).toEqual(["Second"]);
});

test("a note that waited while its deck was saved takes the one before it with it", async () => {
  noteUnsavedEdits(first, plan, [plan.updatedAt]);
  // The first note is already being written, so this one waits and then overwrites it under the
  // same deck id. Forgetting has to wait for both.
  noteUnsavedEdits(second, plan, [plan.updatedAt]);
  await forgetUnsavedEdits(plan.id, second.updatedAt);
  await recoverUnsavedEdits();
  expect(titles()).toEqual([]);
});
