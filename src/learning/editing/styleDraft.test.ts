/*
 * Checks how a `StyleDraft` keeps local edits in step with a stored style that others change too.
 * Each test opens a draft, edits `draft.style` directly, and often writes to the same store behind
 * its back. What counts is what the store holds afterwards.
 */
import { expect, test, vi } from "vitest";
import { createStyleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { CloudServer } from "../../testing/cloudServer";
import { templateOf } from "../../testing/slideTemplates";
import { StyleDraft } from "./styleDraft";

async function openDraft() {
  const cloud = new CloudServer().device("me");
  const store = createStyleStore({ getCloud: async () => cloud });
  const style = newStyle({ name: "Old" });
  await store.put(style);
  // A missing style fails the test here, so callers needn't handle `undefined`.
  const stored = async () => (await store.get(style.id)) ?? expect.unreachable("The style is gone");
  return { store, stored, draft: new StyleDraft(store, await stored()) };
}

test("every save arrives, and none brings back what an analysis has replaced", async () => {
  const { store, stored, draft } = await openDraft();
  draft.style.name = "First";
  await draft.saveNow();
  // Plays the analysis: it writes new slide templates while the draft still holds those from its
  // opening. The next save must store the name alone.
  await store.put({ ...(await stored()), slideTemplates: [templateOf([])] });
  draft.style.name = "Second";
  // `save` isn't awaited, so `flush` has to make sure that the edit has arrived before the store
  // is read.
  draft.save();
  await draft.flush();
  expect(await stored()).toMatchObject({ name: "Second", slideTemplates: [{ id: "template" }] });
});

test("catching up keeps the edits that aren't stored yet", async () => {
  const { store, stored, draft } = await openDraft();
  draft.style.writing.summary = "Mine";
  await store.put({ ...(await stored()), name: "Theirs" });
  // The two sides changed different fields, so both changes survive in the draft, and after saving
  // in the store.
  draft.catchUp();
  expect(draft.style).toMatchObject({ name: "Theirs", writing: { summary: "Mine" } });
  await draft.saveNow();
  expect(await stored()).toMatchObject({ name: "Theirs", writing: { summary: "Mine" } });
});

test("a value that would make the style vanish is refused, and the other edits follow with the next save", async () => {
  const { stored, draft } = await openDraft();
  draft.style.name = "New";
  draft.style.theme.titleSize = 500;
  // The whole save is refused, so the valid name isn't stored either. Once the size is 20, the
  // name goes along without being set again.
  await expect(draft.saveNow()).rejects.toThrow("Invalid style");
  expect((await stored()).name).toBe("Old");
  draft.style.theme.titleSize = 20;
  await draft.saveNow();
  expect((await stored()).name).toBe("New");
});

test("a style that was deleted elsewhere isn't stored again", async () => {
  const { store, draft } = await openDraft();
  await store.remove(draft.style.id);
  // Spied on only after the setup, so that the first `put` isn't counted.
  const put = vi.spyOn(store, "put");
  draft.style.name = "New";
  await draft.saveNow();
  expect(put).not.toHaveBeenCalled();
});
