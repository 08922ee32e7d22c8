/*
 * Has a scripted agent chart the sales from the chat, then stops its run, undoes the edit and
 * restarts the application. The agent is only made available in the middle of the first step, so
 * that the chat shows its gate before. The later steps go on with the same deck and conversation,
 * in this order.
 */
import assert from "node:assert/strict";
import { ask, newDeck, OPEN_SLIDE, openDeck, press, SALES_CHART } from "../userMoves.mjs";

const DECK = "Sales";
const onOpenSlide = { slideId: "{{context.currentSlideId}}" };
/**
 * The wait of two minutes holds the run open after its text, so that the later step still finds a
 * run to stop.
 */
const replies = [
  {
    steps: [
      { tool: "add_chart", args: { ...onOpenSlide, ...SALES_CHART } },
      { text: "North leads." },
      { waitMs: 120_000 },
    ],
  },
];
const chartLabel = (page) => page.locator(OPEN_SLIDE).getByText("South");

export const steps = {
  "the chat waits for an agent, and finds one that was installed meanwhile": async (hidden) => {
    const page = await newDeck(await hidden.studio(), DECK);
    const gate = page.locator(".pv-chat-gate");
    await gate.getByText("Not installed").first().waitFor();
    hidden.setAgents({ claude: { replies } });
    await press(gate, "Retry");
    await gate.waitFor({ state: "hidden" });
  },
  "the agent adds a chart while its answer streams": async ({ studio }) => {
    const page = await studio();
    await ask(page, "Chart our sales");
    await page.getByText("North leads.").waitFor();
    await chartLabel(page).waitFor();
  },
  "the user stops the run and undoes its edit": async ({ studio }) => {
    const page = await studio();
    await press(page, "Stop");
    await page.getByText("Stopped", { exact: true }).waitFor();
    await press(page, "Undo");
    await chartLabel(page).waitFor({ state: "detached" });
  },
  "the conversation is there after a restart": async ({ restart, studio }) => {
    await restart();
    const page = await openDeck(await studio(), DECK);
    await page.getByText("North leads.").waitFor();
    // count() doesn't wait, so the conversation has to show first; the undone chart mustn't come
    // back with it.
    assert.equal(await chartLabel(page).count(), 0);
  },
};
