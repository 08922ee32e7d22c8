/*
 * Kills the application while something is being typed, and checks that the next start still has
 * it. EDITORS pairs a way of typing with a place to look, the loop below turns each pair into a
 * step, and a last step checks the opposite, that a cancelled edit stays away. All share the deck
 * that the first step makes, and each crash leaves a new start running for the step after it.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import {
  CHART_EDITOR,
  goToFirstFigure,
  HOME,
  newDeck,
  OPEN_SLIDE,
  openDeck,
  press,
  SLIDE_CHART,
  stickNote,
  typeAxisTitle,
  waitForAgent,
  writeOnSlide,
} from "../userMoves.mjs";

/** Text typed longer ago than this must be restored after a crash. */
const NOTED_AFTER_MS = 1300;
/**
 * The crash follows Cancel this closely, so the noted edit has to be withdrawn much faster than
 * NOTED_AFTER_MS.
 */
const WITHDRAWN_AFTER_MS = 100;

const DECK = "Annual review";

const NOTE = ".pvs-sticker-preview";
const STORYLINE = "Deck storyline";
const MESSAGE = "Ask about this deck";

export const agents = { claude: { replies: [] } };

/** Each gets a text, which it leaves open, and a place where the next start shows it: a selector, or a field's name. */
const EDITORS = {
  "a slide's text": [
    async (page, text) => {
      await page.locator(OPEN_SLIDE).getByText("Margin").dblclick();
      await page.keyboard.type(text);
    },
    { in: OPEN_SLIDE },
  ],
  "an open chart": [(page, text) => typeFigure(page, `${text}\n`), { in: SLIDE_CHART }],
  "a datasheet's cell": [typeFigure, { in: SLIDE_CHART }],
  "a chart's panel": [(page, text) => typeAxisTitle(page, "Fixed Costs", text), { in: SLIDE_CHART }],
  "a review note": [stickNote, { in: NOTE }],
  "a reply to it": [
    async (page, text) => {
      await openNote(page);
      await page.getByLabel("Reply").fill(text);
    },
    { field: "Reply", open: openNote },
  ],
  "the chat": [
    async (page, text) => {
      await waitForAgent(page);
      await page.getByLabel(MESSAGE).fill(text);
    },
    { field: MESSAGE },
  ],
  "Home's storyline": [
    async (page, text) => {
      await press(page, "Home");
      await page.getByLabel(STORYLINE).fill(text);
    },
    { field: STORYLINE, open: (page) => press(page, "Home") },
  ],
};

export const steps = {
  "a deck with a chart and a text": async ({ studio }) => {
    const page = await newDeck(await studio(), DECK);
    await page.getByRole("button", { name: "Waterfall" }).click();
    await press(page, "Apply");
    await page.locator(CHART_EDITOR).waitFor({ state: "detached" });
    await writeOnSlide(page, "Margin");
  },
};
// Object.entries keeps the order of writing, so the review note exists before the reply to it is
// typed.
for (const [index, [name, [type, shown]]] of Object.entries(EDITORS).entries())
  steps[`what is typed into ${name} outlives the application's process`] = async (hidden) => {
    // Each editor has its own number, from 701 for the slide's text to 708 for Home's storyline.
    // It suits a cell as well as a text, and what an earlier step left can't pass for it.
    const text = String(701 + index);
    await type(await hidden.studio(), text);
    await wait(NOTED_AFTER_MS);
    const page = await openDeck(await crash(hidden), DECK);
    if (shown.in) await page.locator(shown.in).getByText(text).first().waitFor({ state: "attached" });
    else {
      // `open` is given where the field is out of sight once the deck is open.
      await shown.open?.(page);
      assert.equal(await page.getByLabel(shown.field).inputValue(), text);
    }
  };
steps["a chart's edit that was cancelled right before it stays cancelled"] = async (hidden) => {
  const page = await hidden.studio();
  // The step before ends on Home, where it looked for the storyline.
  if (await page.locator(HOME).isVisible()) await openDeck(page, DECK);
  await typeFigure(page, "799\n");
  // Gives the edit time to be noted, so that Cancel has something to withdraw.
  await wait(NOTED_AFTER_MS);
  await press(page, "Cancel");
  await wait(WITHDRAWN_AFTER_MS);
  const reopened = await openDeck(await crash(hidden), DECK);
  // Without a drawn chart, a slide that is still loading would also count 0.
  await reopened.locator(SLIDE_CHART).first().waitFor();
  assert.equal(await reopened.locator(SLIDE_CHART).getByText("799").count(), 0);
};

/** Returns the next start's page. */
async function crash(hidden) {
  const page = await hidden.studio();
  // Listened for before the kill, so that the event can't be missed; the new start then waits
  // until the old browser's connection has ended.
  const ended = once(page.context().browser(), "disconnected");
  hidden.application.kill("SIGKILL");
  await ended;
  hidden.start();
  return hidden.studio();
}

async function openNote(page) {
  await press(page, "Sticker 1");
}

async function typeFigure(page, text) {
  await page.locator(SLIDE_CHART).dblclick();
  await goToFirstFigure(page);
  // The cell stays open unless the text brings its own Enter: "702\n" completes the entry, "703"
  // leaves it unfinished.
  await page.keyboard.type(text);
}
