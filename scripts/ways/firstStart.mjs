/*
 * Walks a new user from the sign-in through the setup to a first deck, with a sample presentation
 * as the source of the company's style. Each step picks up the screen that the one before left,
 * and the restart falls between handing in the presentation and learning from it. The company name
 * typed at the start comes back in the style's name, and the sample's band colour in the slide
 * templates.
 */
import { SAMPLE, writeSamplePresentation } from "../samplePresentation.mjs";
import { HOME } from "../userMoves.mjs";

/**
 * Without `exact`, a name also fits buttons that merely contain it; of several, the last in the
 * page is taken.
 */
const pressIn = (page, within, name) => page.locator(within).getByRole("button", { name }).last().click();

export const steps = {
  "the first start signs in and leads into the setup, which takes a presentation": async (hidden) => {
    const page = await hidden.studio({ withSetup: true });
    for (const name of ["Start", "Continue without an agent"]) await pressIn(page, HOME, name);
    await page.getByLabel("Company name").fill("Nordhavn");
    await pressIn(page, HOME, "Continue");
    await page.locator(".pvs-ob-drop input").setInputFiles(await writeSamplePresentation(hidden.folder));
    await pressIn(page, ".pvs-ob-foot", "Analyse");
    await page.locator(".pvs-ob-block").waitFor();
  },
  "a restart doesn't lose it, and a style is learned": async ({ restart, studio }) => {
    await restart();
    const page = await studio();
    await pressIn(page, ".pvs-ob-head", "Analyse");
    await page.getByText("3 slides from 1 deck").waitFor();
    for (const name of ["Review", "Looks right"]) await pressIn(page, ".pvs-ob-foot", name);
  },
  "a new deck starts in that style": async ({ studio }) => {
    const page = await studio();
    await pressIn(page, ".pvs-ob-foot", "Blank slide");
    await page.locator(HOME).waitFor({ state: "hidden" });
    await page.getByLabel("Deck style").getByText("Nordhavn Corporate").waitFor();
  },
  "its slide templates wear the company's band": async ({ studio }) => {
    const page = await studio();
    await page.getByLabel("Home", { exact: true }).click();
    await pressIn(page, HOME, "Styles");
    await page.getByRole("group", { name: "Nordhavn Corporate" }).getByText("1 source deck").click();
    await page.locator(HOME).getByText("Slide templates", { exact: true }).first().click();
    // The `i` ignores case, as the digits of a colour may be written either way.
    await page.locator(`${HOME} .pvr-slide [fill="#${SAMPLE.bandColor}" i]`).first().waitFor();
  },
};
