/*
 * Checks what the desktop process does around the page: signing out, saving files, limits on what
 * the page may load, second starts, closed windows and killed processes. The first step makes the
 * deck that findDeck looks for in later ones. findDeck picks it on Home, so it needs a window that
 * has just opened there.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { readFileSync, readlinkSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { HOME, newDeck, OPEN_SLIDE, openDeck, press, writeOnSlide } from "../userMoves.mjs";

const DECK = "Annual review";
const TITLE = "Prices carry the margin";

async function findDeck({ studio }) {
  const page = await openDeck(await studio(), DECK);
  await page.locator(OPEN_SLIDE).getByText(TITLE).waitFor();
}

export const steps = {
  "signing out ends at the sign-in, which waits for the user": async (hidden) => {
    const page = await newDeck(await hidden.studio(), DECK);
    await writeOnSlide(page, TITLE);
    // Listened for before the click that opens the window, since a later listener would miss the
    // event.
    const signInWindow = page.context().waitForEvent("page");
    await press(page, "More");
    await page.getByRole("menuitem", { name: "Sign out" }).click();
    const signIn = (await signInWindow).getByRole("link", { name: "Continue as" });
    await signIn.waitFor();
    assert.equal(await page.locator(HOME).count(), 0);
    // Doesn't wait for what the click sets off; findDeck waits for the Studio instead.
    await signIn.click({ noWaitAfter: true });
    await findDeck(hidden);
  },
  "the page saves a file, and may open no other": async ({ studio, folder }) => {
    const page = await studio();
    // Two at once, in several pieces each.
    const size = 1_200_000;
    const paths = await page.evaluate(
      (length) =>
        Promise.all(
          [3, 7].map((factor) => {
            // The factor gives each file its own bytes, so pieces that are mixed up between the
            // two show: byte 100 is 300 % 251 = 49 in Deck 3 and 700 % 251 = 198 in Deck 7. The
            // pattern repeats every 251 bytes, so a shift by a power of two shows as well.
            const data = Uint8Array.from({ length }, (_, i) => (i * factor) % 251);
            return plovintaDesktop.saveFile({ data, defaultName: `Deck ${factor}.pptx` });
          }),
        ),
      size,
    );
    assert.deepEqual(paths, [join(folder, "Deck 3.pptx"), join(folder, "Deck 7.pptx")]);
    for (const [i, factor] of [3, 7].entries()) {
      const bytes = readFileSync(paths[i]);
      assert.equal(bytes.length, size);
      assert.ok(bytes.every((byte, at) => byte === (at * factor) % 251));
    }
    assert.equal(await page.evaluate(() => plovintaDesktop.openPath("/etc/hostname")), "");
  },
  "a picture's address reaches the web service, and no other port of this machine": async ({ studio }) => {
    const page = await studio();
    const refused = await page.evaluate(async () => {
      const violation = new Promise((resolve) =>
        document.addEventListener("securitypolicyviolation", resolve),
      );
      // The promise keeps the first violation. The service's picture is requested first, so if it
      // were refused, its address would come back and not that of port 9.
      for (const address of [plovintaService.apiBase, "http://127.0.0.1:9"])
        new Image().src = `${address}/logo.png`;
      // Without a violation the race ends after ten seconds with undefined, and the assertion
      // fails where it would otherwise hang.
      return (await Promise.race([violation, new Promise((resolve) => setTimeout(resolve, 10_000))]))
        ?.blockedURI;
    });
    assert.equal(refused, "http://127.0.0.1:9/logo.png");
  },
  "a window with a bridge never leaves the application": async ({ studio }) => {
    const page = await studio();
    await page.evaluate(() => {
      location.href = "http://127.0.0.1:9/elsewhere";
    });
    // A navigation needs time to take effect; url() right after the assignment could still give
    // the old address.
    await page.waitForTimeout(300);
    assert.match(page.url(), /desktop\/index\.html$/);
    // With plain slashes the browser would shorten the path to /package.json before sending it;
    // %2f keeps the dots in.
    assert.equal(await page.evaluate(async () => (await fetch("/..%2f..%2fpackage.json")).status), 403);
  },
  "a second start brings the window forward and ends": async ({ studio, startAgain }) => {
    // Each window has its own; it outlasts a reload.
    await (await studio()).evaluate(() => sessionStorage.setItem("smoke", "same window"));
    assert.equal(await startAgain(), 0);
    assert.equal(await (await studio()).evaluate(() => sessionStorage.getItem("smoke")), "same window");
  },
  "closing the window leaves the application running": async (hidden) => {
    await (await hidden.studio()).close();
    // Leaves time for an exit that the closing might cause; exitCode is null as long as the
    // process runs.
    await wait(1000);
    assert.equal(hidden.application.exitCode, null);
    assert.equal(await hidden.startAgain(), 0);
    await findDeck(hidden);
  },
  "a browser that is killed comes back, and one that was left behind isn't in the way": async (hidden) => {
    // The lock is a link whose target ends in the browser's process id, such as my-host-4321. The
    // last piece is taken because the host's name may have hyphens too.
    const lock = readlinkSync(join(hidden.folder, "Plovinta/browser/SingletonLock"));
    const gone = (await hidden.studio()).waitForEvent("close");
    process.kill(Number(lock.split("-").at(-1)), "SIGKILL");
    await gone;
    await findDeck(hidden);
    const leftBehind = (await hidden.studio()).waitForEvent("close");
    hidden.application.kill("SIGKILL");
    await once(hidden.application, "exit");
    hidden.start();
    // Awaited after the new start, not before it: with only the application killed, its browser
    // can live on until then.
    await leftBehind;
    await findDeck(hidden);
  },
};
