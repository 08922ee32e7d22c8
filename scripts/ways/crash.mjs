import { once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import {
  CHART_EDITOR,
  goToFirstFigure,
  HOME,
  newDeck,
  OPEN_SLIDE,
  press,
  SLIDE_CHART,
  stickNote,
  writeOnSlide,
} from "../userMoves.mjs";

/** Text typed longer ago than this must be restored after a crash. */
const NOTED_AFTER_MS = 1300;

/** Each gets a text, which it leaves open, and has a place where the next start shows it. */
const EDITORS = {
  "a slide's text": [
    async (page, text) => {
      await page.locator(OPEN_SLIDE).getByText("Margin").dblclick();
      await page.keyboard.type(text);
    },
    OPEN_SLIDE,
  ],
  "an open chart": [(page, text) => typeFigure(page, `${text}\n`), SLIDE_CHART],
  "a datasheet's cell": [typeFigure, SLIDE_CHART],
  "a review note": [stickNote, ".pvs-sticker-preview"],
};

export const steps = {
  "a deck with a chart and a text": async ({ studio }) => {
    const page = await newDeck(await studio(), "Annual review");
    await page.getByRole("button", { name: "Waterfall" }).click();
    await press(page, "Apply");
    await page.locator(CHART_EDITOR).waitFor({ state: "detached" });
    await writeOnSlide(page, "Margin");
  },
};
for (const [index, [name, [type, place]]] of Object.entries(EDITORS).entries())
  steps[`what is typed into ${name} outlives the application's process`] = async (hidden) => {
    const page = await hidden.studio();
    const text = String(701 + index);
    await type(page, text);
    await wait(NOTED_AFTER_MS);
    const ended = once(page.context().browser(), "disconnected");
    hidden.application.kill("SIGKILL");
    await ended;
    hidden.start();
    const reopened = await hidden.studio();
    await reopened.locator(`${HOME} .pvs-hm-deck`).click();
    await reopened.locator(HOME).waitFor({ state: "hidden" });
    await reopened.locator(place).getByText(text).first().waitFor({ state: "attached" });
  };

async function typeFigure(page, text) {
  await page.locator(SLIDE_CHART).dblclick();
  await goToFirstFigure(page);
  await page.keyboard.type(text);
}
