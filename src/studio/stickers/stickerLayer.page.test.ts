/*
 * Runs the sticker layer inside a whole Studio with real pointer and keyboard input, and checks
 * both the deck and what is on the screen. Each test mounts its own deck of two slides without
 * storage, with the given stickers on slide "a". The viewport is fixed because dots and notes are
 * placed in screen pixels, which some tests measure.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { Sticker } from "../../deck/model/schemas";
import { picture, sticker } from "../../testing/slideElements";
import { mountStudio } from "../shell/mountStudio";
import type { StudioApi } from "../shell/studioApi";

let studio: StudioApi;

function mount(...stickers: Sticker[]) {
  // The picture fills the whole 960 × 540 slide, so a sticker placed anywhere on it is anchored to
  // "p".
  const slides = [
    newSlide({ id: "a", stickers, elements: [picture("p", [0, 0, 960, 540])] }),
    newSlide({ id: "b" }),
  ];
  const root = document.body.appendChild(document.createElement("div"));
  studio = mountStudio(root, { deck: newDeck({ slides }), storage: false });
}

beforeEach(() => page.viewport(1300, 800));
afterEach(() => {
  studio.dispose();
  document.body.replaceChildren();
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const stored = () => studio.store.deck.slides[0].stickers;

test("the sticker tool places a note to type into, and a second one beside it", async () => {
  mount();
  await userEvent.keyboard("s");
  await userEvent.click(document.querySelector(".pvs-surface")!);
  // Escape leaves the note, so the last "s" picks the sticker tool again instead of being typed.
  await userEvent.keyboard("get a source{Escape}s");
  expect(document.querySelector(".pvs-sticker-preview")?.textContent).toBe("get a source");
  // With the sticker tool active, a press on a dot adds a sticker at that point rather than
  // opening the note.
  await userEvent.click(button("Sticker 1"));
  await userEvent.keyboard("second");
  await userEvent.click(button("Resolve"));
  await expect.element(page.getByPlaceholder("Leave a note")).not.toBeVisible();
  expect(stored()).toMatchObject([
    { text: "get a source", anchorId: "p", resolved: false },
    { text: "second", resolved: true },
  ]);
  // A precision of -0.5 allows a difference of about 1.6 (10^0.5 / 2), so small rounding on the
  // way from screen to slide doesn't matter.
  expect(stored()[1].x - stored()[0].x).toBeCloseTo(28, -0.5);

  await userEvent.click(button("Sticker 1"));
  await userEvent.click(button("Delete sticker"));
  // Numbers are positions in the slide's list, so the second sticker becomes number 1 once the
  // first is gone.
  await expect.element(button("Resolved sticker 1")).toBeVisible();
});

test("a reply reopens a resolved note and hands it to the agent again, in one undo step", async () => {
  mount(sticker({ resolved: true, include: false }));
  await userEvent.click(button("Resolved sticker 1"));
  await userEvent.type(page.getByLabelText("Reply"), " Not yet {Enter}");
  expect(stored()).toMatchObject([{ resolved: false, include: true, replies: [{ text: "Not yet" }] }]);
  await expect.element(page.getByLabelText("Reply")).toHaveFocus();
  await expect.element(page.getByLabelText("Reply")).toHaveValue("");
  // A single undo has to take back the reply, the reopening and the `include` flag together.
  await userEvent.click(button("Undo"));
  expect(stored()).toEqual([sticker({ resolved: true, include: false })]);
});

test("a reply that wasn't sent is there when the note is opened again", async () => {
  mount(sticker());
  await userEvent.click(button("Sticker 1"));
  await userEvent.type(page.getByLabelText("Reply"), "Let me");
  // The first click opened the note, this one closes it and the next opens it again.
  await userEvent.click(button("Sticker 1"));
  await userEvent.click(button("Sticker 1"));
  await expect.element(page.getByLabelText("Reply")).toHaveValue("Let me");
});

test("what is typed survives a change of the deck, and goes to the slide where the note was opened", async () => {
  mount(sticker({ id: "n", text: "ac" }));
  await userEvent.click(button("Sticker 1"));
  await userEvent.type(page.getByLabelText("Reply"), "unsent");
  await userEvent.click(page.getByPlaceholder("Leave a note"));
  // The caret now stands between "b" and "c" of "abc". The second "b" gives "abbc" only if the
  // deck change in between leaves both text and caret alone; a caret moved to the end would give
  // "abcb".
  await userEvent.keyboard("{End}{ArrowLeft}b");
  studio.store.apply([
    { op: "addStickerReply", slideId: "a", stickerId: "n", reply: { text: "Done", author: "ai" } },
    { op: "updateSticker", slideId: "a", stickerId: "n", patch: { resolved: true } },
  ]);
  await userEvent.keyboard("b");
  await expect.element(page.getByLabelText("Reply")).toHaveValue("unsent");
  expect(document.querySelector(".pvs-sticker-reply.is-ai")?.textContent).toMatch(/^Claude · .+Done$/);
  // Leaving the slide closes the note, which writes its text to slide "a", although "b" is the
  // current slide by then.
  studio.setCurrentSlide("b");
  expect(stored()[0].text).toBe("abbc");
  expect(document.querySelector(".pvs-sticker")).toBeNull();
});

test("a dragged dot moves without opening, and keeps its size at any zoom", async () => {
  mount(sticker({ x: 100, y: 100 }));
  await userEvent.dragAndDrop(button("Sticker 1"), document.querySelector(".pvs-surface")!);
  // The drop is at the middle of the surface, x = 480, but the dot was grabbed at its own middle,
  // so the sticker's corner ends up about half a dot further left. A precision of -1 accepts less
  // than 5 either way.
  expect(stored()[0].x).toBeCloseTo(469, -1);
  expect(document.querySelector(".pvs-sticker-note")).toBeNull();
  await userEvent.click(button("Zoom in"));
  await expect.poll(() => button("Sticker 1").element().getBoundingClientRect().width).toBeCloseTo(22, 0);
});

test.each([100, 360, 400])(
  "a long thread at y = %d leaves its newest reply and the reply box in sight",
  async (y) => {
    await page.viewport(900, 600);
    const replies = Array.from({ length: 12 }, (_, i) => ({
      id: `r${i}`,
      author: "ai" as const,
      text: `Answer ${i}`,
      createdAt: "",
    }));
    mount(sticker({ x: 400, y, replies }));
    await userEvent.click(button("Sticker 1"));
    // Asks the browser what is hit at the middle of the part. A part under a bar fails, and so
    // does one outside the window, where `elementFromPoint` gives null.
    const isOnTop = (selector: string) => {
      const target = document.querySelector(selector)!;
      const { x, y, width, height } = target.getBoundingClientRect();
      return target.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    };
    const parts = [".pvs-sticker-who", ".pvs-sticker-reply:last-child", ".pvs-sticker-replybox"];
    // Polled, because the note is shifted only when the resize observer reports its size.
    await expect.poll(() => parts.filter(isOnTop)).toEqual(parts);
  },
);
