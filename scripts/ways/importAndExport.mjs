/*
 * Brings a sample presentation into the Studio, changes a figure in its chart and looks into the
 * exported file. The steps work on one open deck in turn, so the export has to hold both the
 * imported titles and the new figure.
 */
import assert from "node:assert/strict";
import { SAMPLE, writeSamplePresentation } from "../samplePresentation.mjs";
import {
  CHART_EDITOR,
  chartsOf,
  exportPowerPoint,
  goToFirstFigure,
  newDeck,
  OPEN_SLIDE,
  press,
  showSlide,
} from "../userMoves.mjs";

export const steps = {
  "a presentation is imported": async ({ studio, folder }) => {
    const page = await newDeck(await studio(), "Scratch");
    // Waited for before the menu is used, since the click on its item already opens the chooser.
    const choosing = page.waitForEvent("filechooser");
    await press(page, "More");
    await page.getByRole("menuitem", { name: "Import PowerPoint" }).click();
    await (await choosing).setFiles(await writeSamplePresentation(folder));
    await page.getByText("Imported 3 slides").first().waitFor();
  },
  "its chart takes a new figure": async ({ studio }) => {
    const page = await studio();
    await showSlide(page);
    await page.locator(`${OPEN_SLIDE} svg`, { hasText: "2024" }).dblclick();
    await goToFirstFigure(page);
    await page.keyboard.type("47");
    await page.keyboard.press("Enter");
    await page.locator(CHART_EDITOR).getByText("47", { exact: true }).waitFor();
    await press(page, "Apply");
  },
  "the export holds the slides and the new figure": async ({ studio, folder }) => {
    const page = await studio();
    const files = await exportPowerPoint(page, folder, await page.getByLabel("Deck title").inputValue());
    for (const [index, title] of SAMPLE.titles.entries()) {
      // Titles count from 0 and files from 1: the first title belongs in slide1.xml.
      assert.ok(files[`ppt/slides/slide${index + 1}.xml`].includes(title), `"${title}" is missing`);
    }
    // The brackets ask for an element's whole text, so 147 wouldn't pass for 47.
    assert.match(chartsOf(files), />47</);
    assert.doesNotMatch(chartsOf(files), />41</);
  },
};
