/*
 * Checks that two browser profiles with the same session end up with the same decks, although
 * their saving is interrupted. The setup bundles a Studio page, serves it from a local server, and
 * starts the service that both profiles save to. The test then goes through `STEPS`, in which the
 * profiles take turns at editing and are killed or cut off from the network. At the end both must
 * hold the same decks, with each edit in one of them.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import { build } from "esbuild";
import { type Browser, type BrowserContext, chromium, type Page } from "playwright";
import { afterAll, beforeAll, expect, test } from "vitest";
import { findChromium } from "../../../scripts/chromium.mjs";
import { openAccounts } from "../../../service/accounts";
import { type RunningService, startService } from "../../../service/server";

/**
 * One turn of one profile: an edit with `draw`, a pause, an edit with `write`, a pause, and then
 * `end`. Without `end` the profile stays as it is, online or offline.
 */
interface Step {
  on: "desk" | "laptop";
  /** After each of two edits: saves wait for a pause of 400 ms. */
  pauseMs: number;
  end?: "is killed" | "goes offline" | "goes online";
}

/**
 * Being offline lasts until the same profile goes online. The desk goes offline after its first
 * turn, so its second one is made offline, and the pause of 450 ms lets a save come due there. A
 * kill 30 ms after an edit comes before that edit's save.
 */
const STEPS: Step[] = [
  { on: "laptop", pauseMs: 30, end: "is killed" },
  { on: "desk", pauseMs: 10, end: "goes offline" },
  { on: "laptop", pauseMs: 10 },
  { on: "desk", pauseMs: 450, end: "goes online" },
  { on: "laptop", pauseMs: 100, end: "goes offline" },
  { on: "desk", pauseMs: 30, end: "is killed" },
  { on: "laptop", pauseMs: 30, end: "goes online" },
];
const WITHIN = { timeout: 40_000, interval: 50 };

let folder: string;
let service: RunningService;
let pages: Server;
let browser: Browser;
let pageAddress: string;

beforeAll(async () => {
  // Not awaited yet, so that the browser starts while the script is being bundled.
  const launched = chromium.launch({ executablePath: findChromium() ?? undefined });
  folder = await mkdtemp(join(tmpdir(), "plovinta-profiles-"));
  const entryPoints = ["src/testing/savedStudio.ts"];
  const bundled = await build({ entryPoints, bundle: true, format: "esm", write: false });
  const script = bundled.outputFiles[0]!.text;
  // Filled in last, because the two servers need each other's address: the service wants the
  // origin of the pages, and the page wants the address of the service. The handler reads the
  // variable at each request, so it only has to be set before the first page opens.
  let start = "";
  pages = createServer(({ url }, response) => {
    if (url === "/studio.js") response.setHeader("content-type", "text/javascript").end(script);
    else response.setHeader("content-type", "text/html").end(start);
  });
  // Port 0 lets the system choose a free one, which is read back below.
  await new Promise<void>((done) => pages.listen(0, "127.0.0.1", done));
  pageAddress = `http://127.0.0.1:${(pages.address() as AddressInfo).port}`;
  service = await startService({ folder: join(folder, "service"), appOrigin: pageAddress });
  // Opened on the service's own folder, so that the session made here is one the service knows.
  const accounts = await openAccounts(join(folder, "service"));
  const session = JSON.stringify(await accounts.startSession(accounts.local));
  const { accessToken } = JSON.parse(session);
  const headers = { apikey: accounts.publicKey, authorization: `Bearer ${accessToken}` };
  await fetch(`${service.address}/rest/v1/rpc/warm_up`, { method: "POST", headers, body: "{}" }); // makes the database
  browser = await launched;
  // `session` is JSON already; the second `JSON.stringify` makes it a string literal for the
  // script. The plain script runs before the module, which is deferred, so the session is stored
  // before the Studio starts.
  start = `<!doctype html><link rel="icon" href="data:,"><body><script>
    plovintaService = { siteOrigin: "${service.address}", isLocal: true };
    localStorage.setItem("ve-rorizu:auth", ${JSON.stringify(session)});
  </script><script type="module" src="/studio.js"></script>`;
});

afterAll(async () => {
  // The browser goes first, so that no page is still talking to the servers when they close. The
  // folder goes last, because the service keeps its data there.
  await browser.close();
  pages.close();
  await service.close();
  await rm(folder, { recursive: true, force: true });
});

/** A browser profile, which outlives its page. */
class Profile {
  /**
   * After `kill` this is a closed page, so `start` has to be called before anything else.
   */
  private page!: Page;

  constructor(private readonly context: BrowserContext) {}

  async start() {
    this.page = await this.context.newPage();
    await this.page.goto(pageAddress);
    // The methods below call `savedStudio` and would fail before the script has set it.
    await this.page.waitForFunction(() => globalThis.savedStudio);
  }

  /** Ends the page's process, which gets no chance to do anything more. */
  async kill() {
    // Waited for from before the crash is requested, so that the event can't be missed.
    const ended = this.page.waitForEvent("crash");
    const devtools = await this.context.newCDPSession(this.page);
    devtools.send("Page.crash").catch(() => undefined); // is never answered
    await ended;
    await this.page.close();
  }

  /**
   * Holds for the whole context, and so also for the page that `start` opens after a kill.
   */
  setOffline = (isOffline: boolean) => this.context.setOffline(isOffline);
  open = (deckId: string) => this.page.evaluate((id) => globalThis.savedStudio!.open(id), deckId);
  write = (text: string) => this.page.evaluate((written) => globalThis.savedStudio!.write(written), text);
  draw = (text: string) => this.page.evaluate((drawn) => globalThis.savedStudio!.draw(drawn), text);
  decks = () => this.page.evaluate(() => globalThis.savedStudio!.decks());
}

test("two profiles that go offline and are killed while they save end with the same decks and every edit", async () => {
  const desk = new Profile(await browser.newContext());
  const laptop = new Profile(await browser.newContext());
  const profiles = [desk, laptop];
  await Promise.all(profiles.map((profile) => profile.start()));

  await desk.write("edit 0");
  await expect.poll(async () => Object.keys(await laptop.decks()).length, WITHIN).toBe(1);
  const [deckId = ""] = Object.keys(await laptop.decks());
  // Both profiles now work on the same deck, which is what makes their edits collide.
  await laptop.open(deckId);

  // "edit 0" is already written. The seven steps make two edits each, numbered 1 to 14, so this
  // ends at 15 and `made` lists "edit 0" to "edit 14".
  let edits = 1;
  for (const step of STEPS) {
    const profile = step.on === "desk" ? desk : laptop;
    await profile.draw(`edit ${edits++}`);
    await wait(step.pauseMs);
    await profile.write(`edit ${edits++}`);
    await wait(step.pauseMs);
    if (step.end === "is killed") {
      await profile.kill();
      await profile.start();
    } else if (step.end) await profile.setOffline(step.end === "goes offline");
  }

  for (const profile of profiles) await profile.setOffline(false);
  const made = Array.from({ length: edits }, (_, edit) => `edit ${edit}`);
  // Both results come from one reading, since neither is enough alone: two equal profiles could
  // have lost the same edit. The texts of one profile suffice, because the other has to be equal
  // to it.
  const found = async () => {
    const [here, there] = await Promise.all(profiles.map((profile) => profile.decks()));
    const texts = new Set(Object.values(here!).flatMap((deck) => deck.texts));
    return { isSame: isDeepStrictEqual(here, there), lost: made.filter((edit) => !texts.has(edit)) };
  };
  await expect.poll(found, WITHIN).toEqual({ isSame: true, lost: [] });
  const titles = Object.entries(await desk.decks()).flatMap(([id, { title }]) =>
    id === deckId ? [] : [title],
  );
  // At least one collision must have left a copy; with none, the loop below would check nothing.
  expect(titles.length).toBeGreaterThan(0);
  // Matches "Untitled deck (conflicted copy)" as well as "Untitled deck (conflicted copy 2)", but
  // not a copy of a copy with the suffix twice.
  for (const title of titles) expect(title).toMatch(/^Untitled deck \(conflicted copy( \d+)?\)$/);
}, 120_000);
