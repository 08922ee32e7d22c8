/*
 * Ends the application from its menu, by a signal and by restarts while work is unfinished, then
 * opens the deck again and looks for that work. The first step makes the deck with its text and
 * chart, which later steps edit, so they need this order. The first two also check the exit
 * itself, and that no process stays behind.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import {
  ask,
  CHART_EDITOR,
  goToFirstFigure,
  newDeck,
  OPEN_SLIDE,
  openDeck,
  press,
  SALES_CHART,
  SLIDE_CHART,
  stickNote,
  typeAxisTitle,
  waitForAgent,
  writeOnSlide,
} from "../userMoves.mjs";

const DECK = "Annual review";
const MESSAGE = "Ask about this deck";
const TITLE = "Prices carry the margin";
/**
 * The five seconds that the signal's step names, with half a second to spare for the run's own
 * delays.
 */
const QUIT_LIMIT_MS = 5500;

const addChart = { tool: "add_chart", args: { slideId: "{{context.currentSlideId}}", ...SALES_CHART } };
/**
 * The wait of two minutes keeps the run unfinished when the quit comes; the text before it shows
 * that the chart's call is done.
 */
const replies = [{ steps: [addChart, { text: "Looking for more." }, { waitMs: 120_000 }] }];
export const agents = { claude: { replies, leavesChild: "detachedFromOutput" } };

export const steps = {
  "a quit during a run keeps the agent's edit, and leaves no process": async (hidden) => {
    const page = await newDeck(await hidden.studio(), DECK);
    await writeOnSlide(page, TITLE);
    await waitForAgent(page);
    await ask(page, "Chart our sales");
    await page.getByText("Looking for more.").waitFor();
    // Listened for before the click, as the process could be gone before a later listener is in
    // place.
    const ended = once(hidden.application, "exit");
    await press(page, "More");
    await page.getByRole("menuitem", { name: "Quit Plovinta" }).click({ noWaitAfter: true });
    // These are the exit event's code and signal. A process that SIGTERM had simply killed would
    // give [null, "SIGTERM"], so this asks for an orderly end in the signal's step too.
    assert.deepEqual(await ended, [0, null]);
    await assertNoProcessIsLeft(hidden.folder);
    hidden.start();
    await (await openDeck(await hidden.studio(), DECK)).locator(SLIDE_CHART).getByText("South").waitFor();
  },
  "a signal ends it within five seconds, and keeps the text that is being typed": async (hidden) => {
    const page = await hidden.studio();
    await page.locator(OPEN_SLIDE).getByText(TITLE).dblclick();
    await page.keyboard.press("Control+End");
    await page.keyboard.type(" again");
    const ended = once(hidden.application, "exit");
    hidden.application.kill("SIGTERM");
    // If the time runs out first, the race gives "still running" and the comparison fails with it.
    // ref: false keeps the unused timer from holding up the end of the run.
    const late = wait(QUIT_LIMIT_MS, "still running", { ref: false });
    assert.deepEqual(await Promise.race([ended, late]), [0, null]);
    await assertNoProcessIsLeft(hidden.folder);
    hidden.start();
    await (await openDeck(await hidden.studio(), DECK))
      .locator(OPEN_SLIDE)
      .getByText(`${TITLE} again`)
      .waitFor();
  },
  "so are a chart's new size and the cell that is being typed": async ({ studio, restart }) => {
    const page = await studio();
    const widthOnSlide = (within) => within.locator(SLIDE_CHART).evaluate((svg) => svg.clientWidth);
    const before = await widthOnSlide(page);
    await page.locator(SLIDE_CHART).dblclick();
    const handle = await page.locator(`${CHART_EDITOR} [data-handle="se"]`).boundingBox();
    await page.mouse.move(handle.x + 4, handle.y + 4);
    await page.mouse.down();
    // The pointer goes from x + 4 to x - 100, so 104 pixels to the left. The check at the end asks
    // for a loss of more than 50, which leaves room for a different scale on the slide.
    await page.mouse.move(handle.x - 100, handle.y, { steps: 3 });
    await page.mouse.up();
    await goToFirstFigure(page);
    // No Enter follows, so the cell is still open when the restart comes.
    await page.keyboard.type("12.5");
    await restart();
    const reopened = await openDeck(await studio(), DECK);
    await reopened.locator(SLIDE_CHART).getByText("12.5", { exact: true }).waitFor();
    assert.ok((await widthOnSlide(reopened)) < before - 50, "The resize is lost");
  },
  "and a title in the chart's panel, and a message that isn't sent": async (hidden) => {
    const page = await hidden.studio();
    await waitForAgent(page);
    // Filled in before the chart is opened, so the message waits unsent in its field while the
    // title is typed.
    await page.getByLabel(MESSAGE).fill("Add the");
    await typeAxisTitle(page, "North", "Regions");
    await hidden.restart();
    const reopened = await openDeck(await hidden.studio(), DECK);
    await reopened.locator(SLIDE_CHART).getByText("Regions").waitFor();
    await waitForAgent(reopened);
    assert.equal(await reopened.getByLabel(MESSAGE).inputValue(), "Add the");
  },
  "and a review note": async ({ studio, restart }) => {
    await stickNote(await studio(), "Check the source");
    await restart();
    const reopened = await openDeck(await studio(), DECK);
    await reopened.locator(".pvs-sticker-preview").getByText("Check the source").waitFor();
  },
};

/** All that Plovinta starts inherits its home folder, or has it in its arguments. */
async function assertNoProcessIsLeft(home) {
  const read = (id, file) => {
    try {
      return readFileSync(`/proc/${id}/${file}`, "latin1");
    } catch {
      // The process has ended, or belongs to another user.
      return "";
    }
  };
  // Looks at each process by itself and not at who started it, which also finds a child whose
  // parent has ended. The arguments are separated by zero bytes, replaced here to make a failure
  // readable.
  const left = () =>
    readdirSync("/proc")
      .filter((id) => /^\d+$/.test(id) && (read(id, "environ") + read(id, "cmdline")).includes(home))
      .map((id) => read(id, "cmdline").replaceAll("\0", " "));
  // Up to 50 waits of 100 ms give the processes about five seconds to end. The comparison looks
  // once more, and a failure lists what is left by its command line.
  for (let tries = 0; tries < 50 && left().length > 0; tries++) await wait(100);
  assert.deepEqual(left(), []);
}
