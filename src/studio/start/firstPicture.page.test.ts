/*
 * Draws a real Studio in the browser, lets `keepFirstPicture` store its markup, then puts that
 * markup into the emptied root as a starting window would. The surface must sit at the same place
 * both times. In between, the stored entry has to vanish at an edit and at signing out.
 */
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { newDeck, newSlide } from "../../deck/model/factories";
import { saveDeckRecord } from "../../deck/storage/deckStorage";
import { signOut, storeSession } from "../../platform/session/session";
import { mountStudio } from "../shell/mountStudio";
import { keepFirstPicture } from "./firstPicture";

const picture = () => JSON.parse(localStorage.getItem("pvs:first-picture") ?? "null");

afterEach(() => {
  document.body.replaceChildren();
  localStorage.clear();
});

test("the next start can show the deck's first slide where the Studio will; an edit or signing out forgets it", async () => {
  await page.viewport(1300, 800);
  storeSession({ accessToken: "token", refreshToken: null, email: null, expiresAt: null });
  const slides = ["first", "second"].map((id) => newSlide({ id, elements: [titled(id)] }));
  await saveDeckRecord({ deck: newDeck({ slides }), versions: [] });
  const root = document.body.appendChild(document.createElement("div"));
  const studio = mountStudio(root);
  await new Promise(requestAnimationFrame);
  keepFirstPicture(root, studio);
  // The picture is of the first visible slide, not the current one, so moving on to "second" must
  // still leave "first" in the stored text at the end.
  studio.setCurrentSlide("second");
  await expect.poll(picture).toMatchObject({ size: "1300 × 800" });

  const frame = () => {
    const { left, top, width } = document.querySelector(".pvs-surface")!.getBoundingClientRect();
    return [left, top, width].map(Math.round);
  };
  const atStart = frame();
  const { html } = picture();
  // The store's subscriber removes the entry during `apply`, so null is expected without polling;
  // the new picture follows only after the pause.
  studio.store.apply([{ op: "setDeck", patch: { title: "Plan" } }]);
  expect(picture()).toBeNull();
  await expect.poll(picture).not.toBeNull();
  signOut();
  expect(picture()).toBeNull();

  studio.dispose();
  root.innerHTML = html;
  expect(frame()).toEqual(atStart);
  expect(root.querySelector(".pvs-surface")?.textContent).toContain("first");
});

function titled(text: string) {
  const frame = { x: 40, y: 40, w: 400, h: 40 };
  return { kind: "text" as const, id: text, role: "title" as const, ...frame, text, style: {} };
}
