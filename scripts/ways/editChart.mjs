/*
 * Makes a waterfall chart from its datasheet, adds a difference arrow and looks for both after a
 * restart. The first step leaves the editor open for the second, whose Apply closes it, and the
 * third reopens the deck by its name.
 */
import { CHART_EDITOR, goToFirstFigure, newDeck, openDeck, press, SLIDE_CHART } from "../userMoves.mjs";

const DECK = "Annual review";
/**
 * `exact` keeps "75" from being found in a longer text such as "750".
 */
const shown = (page, within, text) => page.locator(within).getByText(text, { exact: true }).waitFor();

export const steps = {
  "a new chart follows its datasheet": async ({ studio }) => {
    const page = await newDeck(await studio(), DECK);
    await page.getByRole("button", { name: "Waterfall" }).click();
    await goToFirstFigure(page);
    await page.keyboard.type("=C2*3");
    await page.keyboard.press("Tab");
    await shown(page, CHART_EDITOR, "100");
    await page.locator(".pv-sheet-panel__close").click();
  },
  "two clicks give it a difference arrow": async ({ studio }) => {
    const page = await studio();
    await page.getByRole("button", { name: "Add Delta" }).click();
    const bars = page.locator(`${CHART_EDITOR} .pv-waterfall-segment`);
    for (const bar of [bars.first(), bars.last()]) await bar.click({ position: { x: 12, y: 40 } });
    // The arrow compares 75 with 100, which the last step looks for too: 25 / 75 = 0.333, shown as
    // +33%.
    await shown(page, CHART_EDITOR, "+33%");
    await press(page, "Apply");
    await page.locator(CHART_EDITOR).waitFor({ state: "detached" });
  },
  "both are there after a restart": async ({ restart, studio }) => {
    await restart();
    const page = await openDeck(await studio(), DECK);
    for (const text of ["75", "100", "+33%"]) await shown(page, SLIDE_CHART, text);
  },
};
