// node scripts/smoke.mjs: runs the built application for real, on a virtual display of its own,
// and does the main things that a user does. Each entry of STEPS is one of them; they share one run.
import assert from "node:assert/strict";
import { once } from "node:events";
import { readFileSync, readlinkSync } from "node:fs";
import { join } from "node:path";
import { buildStale } from "./build.mjs";
import { ensureSetup } from "./setup.mjs";
import { writeScript } from "./standIns/script.mjs";

const OPEN_SLIDE = ".pvs-surface .pvr-slide";
const CHART_EDITOR = "[data-qd-chart-root]";
const HOME = ".pvs-hm";
const DECK = { name: "Annual review", title: "Prices carry the margin", chart: ".pvs-surface .pvr-el svg" };

const SALES = {
  storyline: "Sales are strongest in the north.",
  slide: { title: "North sells the most", bullets: ["Seven against five"], archetype: "chart-full" },
  chart: {
    chart_type: "clusteredBar",
    table: { categories: ["North", "South"], series: [{ name: "Sales" }], values: [[7, 5]] },
  },
};

const writeStoryline = {
  op: "updateElement",
  slideId: "{{match.1}}",
  elementId: "notes",
  patch: { text: SALES.storyline },
};
const layOut = (slideId, wireframe, content) => ({
  tool: "apply_archetype",
  args: {
    slideId,
    wireframe,
    archetype: SALES.slide.archetype,
    content: { title: SALES.slide.title, ...content },
  },
});

/** The scripted agent's part in each step of the deck flow. */
const DECK_WRITER = [
  { when: "Storyline slide id: (\\S+)\\.", steps: [{ tool: "apply_ops", args: { ops: [writeStoryline] } }] },
  {
    when: "into an outline",
    steps: [{ tool: "set_outline", args: { title: "Sales", slides: [SALES.slide] } }, { text: "Outlined." }],
  },
  { when: "into a wireframe", steps: [{ tool: "get_deck" }, layOut("{{result.slides.1.id}}", true)] },
  { when: "for real", steps: [layOut("{{context.slideId}}", false, { chart: SALES.chart })] },
  { when: "Touch nothing else", steps: [{ text: "Left as it is." }] },
  { steps: [{ tool: "start_deck_flow", args: { brief: "A deck on our sales" } }] },
];

const STEPS = {
  "the first start signs in and leads into the setup, which can be left for Home": async ({ studio }) => {
    const page = await studio({ withSetup: true });
    await page.getByRole("button", { name: "Start" }).click();
    await page.getByRole("button", { name: "Continue without an agent" }).click();
    await page.getByLabel("Company name").fill("Nordhavn");
    await page.getByRole("button", { name: "Continue" }).click();
    await page.getByRole("heading", { name: "Reference decks" }).waitFor();
    await page.getByRole("button", { name: "Skip setup" }).click();
    await page.getByText("No decks yet").waitFor();
  },
  "a new deck gets a name, a title and a chart": async ({ studio }) => {
    const page = await studio();
    await page.getByRole("button", { name: "Blank slide" }).click();
    await page.locator(HOME).waitFor({ state: "hidden" });
    await page.getByLabel("Deck title").fill(DECK.name);
    await page.getByRole("button", { name: "Waterfall" }).click();
    await page.locator(CHART_EDITOR).waitFor();
    await page.keyboard.press("Escape");
    await page.keyboard.press("t");
    const slide = await page.locator(".pvs-surface").boundingBox();
    await page.mouse.click(slide.x + slide.width * 0.1, slide.y + slide.height * 0.08);
    await page.keyboard.type(DECK.title);
    await page.keyboard.press("Escape");
    await page.locator(DECK.chart).waitFor();
  },
  "after a restart the deck opens from Home": async ({ restart, studio }) => {
    await restart();
    const page = await openDeck(await studio());
    await page.locator(DECK.chart).waitFor();
    assert.equal(await page.getByLabel("Deck title").inputValue(), DECK.name);
    assert.match(await page.locator(OPEN_SLIDE).first().innerText(), new RegExp(DECK.title));
  },
  "an application that is told to end keeps what is being typed": async (hidden) => {
    const page = await hidden.studio();
    await page.locator(OPEN_SLIDE).getByText(DECK.title).first().dblclick();
    await page.keyboard.press("Control+End");
    await page.keyboard.type(" again");
    hidden.application.kill("SIGTERM");
    await once(hidden.application, "exit");
    hidden.start();
    const reopened = await openDeck(await hidden.studio());
    await reopened.locator(OPEN_SLIDE).getByText(`${DECK.title} again`).first().waitFor();
  },
  "so is a chart that is being edited": async (hidden) => {
    const page = await hidden.studio();
    const widthOnSlide = (studio) => studio.locator(DECK.chart).evaluate((svg) => svg.clientWidth);
    const before = await widthOnSlide(page);
    await page.locator(DECK.chart).dblclick();
    const handle = await page.locator(`${CHART_EDITOR} [data-handle="e"]`).boundingBox();
    await page.mouse.move(handle.x + 4, handle.y + 4);
    await page.mouse.down();
    await page.mouse.move(handle.x - 100, handle.y, { steps: 3 });
    await page.mouse.up();
    await hidden.restart();
    assert.ok(
      (await widthOnSlide(await openDeck(await hidden.studio()))) < before - 50,
      "The resize is lost",
    );
  },
  "a chart follows its datasheet, and keeps the cell that is being typed": async (hidden) => {
    const page = await hidden.studio();
    await page.locator(DECK.chart).dblclick();
    await page.getByRole("button", { name: "Data", exact: true }).click();
    for (const key of ["ArrowDown", "ArrowRight"]) await page.keyboard.press(key);
    await page.keyboard.type("=C2*3");
    await page.keyboard.press("Tab");
    await page.locator(CHART_EDITOR).getByText("100", { exact: true }).waitFor();
    await page.keyboard.type("12.5");
    await hidden.restart();
    const reopened = await openDeck(await hidden.studio());
    await reopened.locator(DECK.chart).getByText("37.5", { exact: true }).waitFor();
  },
  "a review note that is being typed is kept as well": async (hidden) => {
    const page = await hidden.studio();
    await page.keyboard.press("s");
    await page.locator(".pvs-surface").click({ position: { x: 300, y: 200 } });
    await page.keyboard.type("Check the source");
    await hidden.restart();
    const reopened = await openDeck(await hidden.studio());
    await reopened.locator(".pvs-sticker-preview").getByText("Check the source").waitFor();
  },
  "the deck becomes a PowerPoint file and a PDF": async ({ studio, folder }) => {
    const page = await studio();
    for (const format of ["PowerPoint", "PDF"]) {
      await page.getByRole("button", { name: "Export", exact: true }).click();
      await page.getByRole("radio", { name: format }).click();
      await page.getByRole("dialog").getByRole("button", { name: "Export" }).click();
      await page.getByText(`Exported ${DECK.name}`).waitFor();
      await page.getByRole("button", { name: "Close" }).click();
    }
    const parts = unzipSync(readFileSync(join(folder, `${DECK.name}.pptx`)));
    assert.match(strFromU8(parts["ppt/slides/slide1.xml"]), new RegExp(DECK.title));
    assert.ok(
      Object.keys(parts).some((name) => /^ppt\/media\/.+\.svg$/.test(name)),
      "The chart is missing",
    );
    const pdf = readFileSync(join(folder, `${DECK.name}.pdf`), "latin1");
    assert.equal(pdf.match(/\/Type\s*\/Page\b/g)?.length, 1);
  },
  "a style is learned from that file, which a restart of the setup doesn't lose": async (hidden) => {
    let page = await hidden.studio();
    const press = (name, within = HOME) => page.locator(within).getByRole("button", { name }).last().click();
    await page.getByLabel("Home", { exact: true }).click();
    for (const name of ["Setup", "Start", "Continue without an agent", "Skip this step"]) await press(name);
    await page.locator(".pvs-ob-drop input").setInputFiles(join(hidden.folder, `${DECK.name}.pptx`));
    await press("Analyse", ".pvs-ob-foot");
    await page.locator(".pvs-ob-block").waitFor();
    await hidden.restart();
    page = await hidden.studio();
    await press("Analyse", ".pvs-ob-head");
    await page.getByText("1 slide from 1 deck").waitFor();
    for (const name of ["Review", "Looks right", "Blank slide"]) await press(name, ".pvs-ob-foot");
    await page.locator(HOME).waitFor({ state: "hidden" });
    await page.getByLabel("Home", { exact: true }).click();
    await press("Styles");
    await page.getByRole("group", { name: "Nordhavn Corporate" }).getByText("1 source deck").waitFor();
    await press("Home");
    await openDeck(page);
  },
  "signing out ends at the sign-in, which waits for the user": async ({ studio }) => {
    const page = await studio();
    const signInWindow = page.context().waitForEvent("page");
    await page.getByRole("button", { name: "More", exact: true }).click();
    await page.getByRole("menuitem", { name: "Sign out" }).click();
    const signIn = (await signInWindow).getByRole("link", { name: "Continue as" });
    await signIn.waitFor();
    assert.equal(await page.locator(HOME).count(), 0);
    await signIn.click({ noWaitAfter: true });
    await openDeck(page);
  },
  "the page saves a file, and may open no other": async ({ studio, folder }) => {
    const page = await studio();
    const path = await page.evaluate(() =>
      plovintaDesktop.saveFile({ data: new Uint8Array([80, 86, 0, 255]), defaultName: "Deck.pptx" }),
    );
    assert.equal(path, join(folder, "Deck.pptx"));
    assert.deepEqual([...readFileSync(path)], [80, 86, 0, 255]);
    assert.equal(await page.evaluate(() => plovintaDesktop.openPath("/etc/hostname")), "");
  },
  "a window with a bridge never leaves the application": async ({ studio }) => {
    const page = await studio();
    await page.evaluate(() => {
      location.href = "http://127.0.0.1:9/elsewhere";
    });
    await page.waitForTimeout(300);
    assert.match(page.url(), /desktop\/index\.html$/);
    assert.equal(await page.evaluate(async () => (await fetch("/..%2f..%2fpackage.json")).status), 403);
  },
  "the relay finds an agent, and lets the window in again after a pause": async ({ studio, folder }) => {
    writeScript(folder, { claude: {} });
    const snapshot = await (await studio()).evaluate(async () => {
      const { relay } = plovintaDesktop;
      const { token } = await relay.info();
      await relay.setPaused(true);
      await relay.setPaused(false);
      const address = `http://127.0.0.1:${(await relay.info()).port}/v1`;
      await fetch(`${address}/status?refresh`);
      const read = async () =>
        (await fetch(`${address}/snapshot`, { headers: { authorization: `Bearer ${token}` } })).json();
      // The window takes a second to notice that the relay has forgotten it.
      for (let tries = 0; tries < 100 && (await read()).clients.length === 0; tries++)
        await new Promise((resume) => setTimeout(resume, 150));
      return read();
    });
    assert.equal(snapshot.defaultProvider, "claude");
    assert.equal(snapshot.clients.length, 1);
  },
  "the chat's agent adds a chart, which the user undoes": async (hidden) => {
    const args = { slideId: "{{context.currentSlideId}}", ...SALES.chart };
    const steps = [{ tool: "add_chart", args }, { text: "North leads." }];
    writeScript(hidden.folder, { claude: { replies: [{ steps }] } });
    const page = await hidden.studio();
    // The window opened before an agent was installed.
    await page.locator(".pv-chat-gate").getByRole("button", { name: "Retry" }).click();
    await page.getByPlaceholder("Ask about this deck").fill("Chart our sales");
    await page.keyboard.press("Enter");
    await page.getByText("North leads.").waitFor();
    const label = page.locator(OPEN_SLIDE).getByText("South");
    await label.waitFor();
    await page.getByRole("button", { name: "Undo" }).click();
    await label.waitFor({ state: "detached" });
  },
  "a brief typed on Home becomes a deck": async ({ studio, folder }) => {
    writeScript(folder, { claude: { replies: DECK_WRITER } });
    const page = await studio();
    await page.getByRole("button", { name: "Home", exact: true }).click();
    await page.getByLabel("Deck storyline").fill("A deck on our sales");
    await page.getByRole("button", { name: "Create deck" }).click();
    await page.locator(OPEN_SLIDE).getByText(SALES.storyline).waitFor();
    for (const step of ["Outline", "Wireframe", "Generate"]) {
      await page.locator(".pvs-continue:enabled", { hasText: step }).click();
    }
    await page.getByRole("dialog").getByRole("button", { name: "Generate" }).click();
    // The style that was learned above opens its decks with a cover.
    await page.getByText("Generated 2 slides").first().waitFor();
    await page.locator(".pvs-card").getByText("South").last().waitFor();
  },
  "an outside client pairs, and after a pause of the relay it and the chat go on": async (hidden) => {
    writeScript(hidden.folder, { claude: { replies: [{ steps: [{ text: "Still here." }] }] } });
    const page = await hidden.studio();
    async function call(path, body, token = "") {
      const { port } = await page.evaluate(() => plovintaDesktop.relay.info());
      return fetch(`http://127.0.0.1:${port}/v1${path}`, {
        headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
        ...(body && { method: "POST", body: JSON.stringify(body) }),
      });
    }
    const { pairingId, code } = await (
      await call("/pair", { clientName: "Ledger", surface: "sheets" })
    ).json();
    const sheet = page.getByRole("dialog", { name: "Ledger wants to connect" });
    await sheet.getByText(`Code ${code}`).waitFor();
    await sheet.getByRole("button", { name: "Allow" }).click();
    const { token } = await (await call(`/pair/${pairingId}`)).json();

    await page.evaluate(() => plovintaDesktop.relay.setPaused(true));
    await page.locator(".pv-chat-gate").waitFor();
    await page.evaluate(() => plovintaDesktop.relay.setPaused(false));
    assert.equal((await call("/clients", { surface: "sheets" }, token)).status, 200);
    assert.equal((await call("/snapshot", undefined, token)).status, 403);
    await page.locator(".pv-chat-gate").waitFor({ state: "hidden" });
    await page.getByPlaceholder("Ask about this deck").fill("Are you there?");
    await page.keyboard.press("Enter");
    await page.getByText("Still here.").waitFor();
  },
  "a second start brings the window forward and ends": async ({ studio, startAgain }) => {
    // Each window has its own; it outlasts a reload.
    await (await studio()).evaluate(() => sessionStorage.setItem("smoke", "same window"));
    assert.equal(await startAgain(), 0);
    assert.equal(await (await studio()).evaluate(() => sessionStorage.getItem("smoke")), "same window");
  },
  "closing the window leaves the application running": async ({ studio, startAgain, application }) => {
    await (await studio()).close();
    await new Promise((resolve) => setTimeout(resolve, 1000));
    assert.equal(application.exitCode, null);
    assert.equal(await startAgain(), 0);
    await openDeck(await studio());
  },
  "a browser that is killed comes back, and one that was left behind isn't in the way": async (hidden) => {
    const lock = readlinkSync(join(hidden.folder, "Plovinta/browser/SingletonLock"));
    process.kill(Number(lock.split("-").at(-1)), "SIGKILL");
    await (await openDeck(await hidden.studio())).locator(DECK.chart).waitFor();
    hidden.application.kill("SIGKILL");
    await once(hidden.application, "exit");
    hidden.start();
    await (await openDeck(await hidden.studio())).locator(DECK.chart).waitFor();
  },
  "SIGTERM ends it in order within five seconds": async ({ application }) => {
    const ended = new Promise((resolve) => application.on("exit", resolve));
    application.kill("SIGTERM");
    const late = new Promise((resolve) => setTimeout(resolve, 5500, "still running after 5 s"));
    assert.equal(await Promise.race([ended, late]), 0);
  },
};

async function openDeck(page) {
  await page.locator(HOME).getByText(DECK.name, { exact: true }).click();
  await page.locator(HOME).waitFor({ state: "hidden" });
  return page;
}

ensureSetup();
await buildStale();
const { strFromU8, unzipSync } = await import("fflate");
const { openHiddenWindow } = await import("./hiddenWindow.mjs");

const hidden = await openHiddenWindow();
hidden.start();
try {
  for (const [name, step] of Object.entries(STEPS)) {
    await step(hidden);
    console.log(`✓ ${name}`);
  }
} catch (error) {
  process.exitCode = 1;
  console.error(error);
} finally {
  await hidden.close();
}
