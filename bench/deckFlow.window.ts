/*
 * Times the generation of six slides in the studio window while a scripted agent does the
 * building. The agent's script is written before the window starts; then a style and a wireframe
 * deck are stored, and the interface is clicked through to the confirmation. The measurement runs
 * as a promise inside the page while Playwright is disconnected, and a second connection collects
 * its result once the agent's log has gone quiet.
 */
import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "playwright";
import { type Reply, readLog, writeScript } from "../scripts/standIns/script.mjs";
import { newOutlineSlide } from "../src/deck/model/planningSlides";
import { deckFromStyle } from "../src/deck/style/newStyle";
import type { Style } from "../src/deck/style/styleSchema";
import { companyStyle } from "../src/testing/companyStyle";
import { watched } from "./support/watched";
import { type HiddenWindow, storeDecks } from "./support/window";

const STYLE = companyStyle();
/**
 * One slide is made per id. The message that generate waits for names six slides, so both must
 * change together.
 */
const TEMPLATE_IDS = ["chart", "chart", "chart", "cards", "icons", "steps"];
const BULLETS = [
  "Price list: one for all teams",
  "Truck sharing: with two partners",
  "Monthly report: by lane",
];
/**
 * The slide is given as a placeholder, so the same replies can serve every slide.
 */
const ON_SLIDE = { slideId: "{{context.slideId}}" };
const CHART = {
  frame: { x: 48, y: 120, w: 560, h: 350 },
  chart_type: "stackedBar",
  table: {
    categories: ["2022", "2023", "2024", "2025"],
    series: [{ name: "Contract" }, { name: "Spot" }],
    values: [
      [182, 194, 201, 214],
      [64, 71, 83, 78],
    ],
  },
};
const LOOK = [
  { tool: "get_deck" },
  { tool: "get_slide", args: ON_SLIDE },
  { tool: "render_slide", args: ON_SLIDE },
];
/**
 * The patterns are strings, hence the doubled backslashes: the first one looks for literal
 * parentheses around the word.
 */
const REPLIES: Reply[] = [
  { when: "\\(placeholder\\)", steps: [{ tool: "add_chart", args: { ...ON_SLIDE, ...CHART } }, ...LOOK] },
  { when: "^(Build|Review) slide", steps: LOOK },
];

/** The real window while a scripted agent builds and reviews six slides of a company's templates, three at once. */
export async function run(hidden: HiddenWindow & { folder: string }) {
  writeScript(hidden.folder, { claude: { replies: REPLIES } });
  hidden.start();
  const page = await hidden.studio();
  await storeStyle(page, STYLE);
  const slides = TEMPLATE_IDS.map((templateId) =>
    newOutlineSlide({ title: "Repricing restores the margin", bullets: BULLETS, templateId }, STYLE.theme),
  );
  await storeDecks(page, [{ ...deckFromStyle(STYLE), mode: "flow", phase: "wireframe", slides }]);
  await page.locator(".pvs-hm .pvs-card-frame").first().click();
  // Waits until the style's name is shown for the deck, so the generation doesn't begin before the
  // stored style is there.
  await page.getByLabel("Deck style").getByText(STYLE.name).waitFor();
  await page.getByText("Grid", { exact: true }).click();
  await page.getByPlaceholder("Ask about this deck").waitFor();
  await page.locator(".pvs-continue").click();
  await page.getByRole("dialog").waitFor();
  // Both functions are inserted as source text, so they must not use imports or constants of their
  // modules. The void lets evaluate return at once, while the promise stays reachable under a
  // global name.
  await page.evaluate(`void (globalThis.generation = (${watched})(${generate}))`);
  // While Playwright listens, the page decodes every response a second time.
  await page.context().browser()?.close();
  await untilAgentRests(hidden.folder);
  const reattached = await hidden.studio();
  // Evaluating the global name waits for the promise, so this also covers a generation still
  // running, and it rejects if generate threw.
  const { ms, longestMs } = await reattached.evaluate<{ ms: number; longestMs: number }>("generation");
  return [
    { name: "generate six slides with a scripted agent", ms },
    { name: "the longest block meanwhile", ms: longestMs, goalMs: 100 },
  ];
}

async function untilAgentRests(folder: string) {
  // Returns once five seconds pass without a new log entry. With 12 entries, then 15, then 15
  // again, it stops after the third reading. Starting at -1 makes it wait once even when the log
  // is empty.
  for (let entries = -1; entries < readLog(folder).length; await wait(5000)) entries = readLog(folder).length;
}

/** Stored like a style that was made before signing in, which the Studio moves into the account when it next loads. */
async function storeStyle(page: Page, style: Style) {
  await page.locator(".pvs-hm-home").waitFor();
  await page.evaluate(
    (record) =>
      new Promise((resolve) => {
        const opening = indexedDB.open("pvs-styles", 1);
        // Runs when the database doesn't exist yet and creates the store that the write below
        // needs.
        opening.onupgradeneeded = () => opening.result.createObjectStore("styles", { keyPath: "id" });
        opening.onsuccess = () => {
          const transaction = opening.result.transaction("styles", "readwrite");
          transaction.objectStore("styles").put(JSON.parse(record));
          // Resolves when the transaction is complete, not merely when the put was accepted.
          transaction.oncomplete = () => resolve(null);
        };
      }),
    JSON.stringify(style),
  );
}

/** Runs in the page, from the confirmation to the message that all slides are built. */
async function generate() {
  document.querySelector<HTMLElement>(".pvs-confirm-dlg button")?.click();
  // Looks ten times a second for up to two minutes, so the measured time can be about 100 ms too
  // long.
  for (let waitedMs = 0; waitedMs < 120_000; waitedMs += 100) {
    if (document.querySelector(".pv-snackbar__label")?.textContent === "Generated 6 slides") return;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  throw new Error("The slides weren't generated");
}
