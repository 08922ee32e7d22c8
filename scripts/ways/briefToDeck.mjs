/*
 * Takes one deck from a brief to exported files, with an agent whose answers are scripted.
 * `agents` pairs patterns for the incoming prompts with the tool calls to make, and the steps
 * drive the page until the results of these calls show. Their order matters: the second step
 * reviews the slide that the first generated, and the third looks for the title that the second
 * put in.
 */
import assert from "node:assert/strict";
import {
  chartsOf,
  exportPdf,
  exportPowerPoint,
  OPEN_SLIDE,
  press,
  SALES_CHART,
  showSlide,
  stickNote,
  waitForAgent,
} from "../userMoves.mjs";

const STORYLINE = "Sales are strongest in the north.";
const SLIDE = { title: "North sells the most", bullets: ["Seven against five"], archetype: "chart-full" };
/**
 * From SALES_CHART: 7 / 5 = 1.4, so North is 40 % above South.
 */
const SHARPER_TITLE = "North outsells South by 40 %";

const setText = (slideId, elementId, text) => ({
  tool: "apply_ops",
  args: { ops: [{ op: "updateElement", slideId, elementId, patch: { text } }] },
});
/**
 * `content` is spread last, so a title in it wins: applyNote's SHARPER_TITLE takes the place of
 * SLIDE.title, which the other calls keep.
 */
const layOut = (slideId, wireframe, content) => ({
  tool: "apply_archetype",
  args: { slideId, wireframe, archetype: SLIDE.archetype, content: { title: SLIDE.title, ...content } },
});
/**
 * The stickers are read a second time so that their list is the latest result again when
 * resolve_sticker takes its ids from result.0.
 */
const applyNote = [
  { tool: "read_stickers" },
  layOut("{{result.0.slideId}}", false, { title: SHARPER_TITLE, chart: SALES_CHART }),
  { tool: "read_stickers" },
  { tool: "resolve_sticker", args: { slideId: "{{result.0.slideId}}", stickerId: "{{result.0.stickerId}}" } },
];

/**
 * The entry without `when` is for the message that no pattern above it fits: the brief itself,
 * which starts the flow.
 */
const replies = [
  { when: "Storyline slide id: (\\S+)\\.", steps: [setText("{{match.1}}", "notes", STORYLINE)] },
  {
    when: "into an outline",
    steps: [{ tool: "set_outline", args: { title: "Sales", slides: [SLIDE] } }, { text: "Outlined." }],
  },
  { when: "into a wireframe", steps: [{ tool: "get_deck" }, layOut("{{result.slides.1.id}}", true)] },
  { when: "for real", steps: [layOut("{{context.slideId}}", false, { chart: SALES_CHART })] },
  { when: "from the stickers", steps: applyNote },
  { when: "Touch nothing else", steps: [{ text: "Left as it is." }] },
  { steps: [{ tool: "start_deck_flow", args: { brief: "A deck on our sales" } }] },
];

export const agents = { claude: { replies } };

const goOn = (page, step) => page.locator(".pvs-continue:enabled", { hasText: step }).click();

export const steps = {
  "a brief typed on Home becomes a deck": async ({ studio }) => {
    const page = await studio();
    await waitForAgent(page);
    await page.getByLabel("Deck storyline").fill("A deck on our sales");
    await press(page, "Create deck");
    await page.locator(OPEN_SLIDE).getByText(STORYLINE).waitFor();
    for (const step of ["Outline", "Wireframe", "Generate"]) await goOn(page, step);
    await page.getByRole("dialog").getByRole("button", { name: "Generate" }).click();
    await page.getByText("Generated 1 slide").first().waitFor();
    await page.locator(".pvs-card").getByText("South").last().waitFor();
  },
  "a review note is applied": async ({ studio }) => {
    const page = await studio();
    await page.locator(".pvs-card", { hasText: "South" }).click();
    await showSlide(page);
    await stickNote(page, "Say by how much");
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Apply 1 note" }).first().click();
    await page.getByText(SHARPER_TITLE).first().waitFor();
    // The new title alone isn't enough: the button goes once the note is resolved too.
    await page.getByRole("button", { name: "Apply 1 note" }).first().waitFor({ state: "hidden" });
  },
  "the deck becomes a PowerPoint file and a PDF": async ({ studio, folder }) => {
    const page = await studio();
    const files = await exportPowerPoint(page, folder, "Sales");
    assert.ok(files["ppt/slides/slide1.xml"].includes(SHARPER_TITLE), "The title is missing");
    assert.match(chartsOf(files), />South</);
    assert.equal(await exportPdf(page, folder, "Sales"), 1);
  },
};
