// node scripts/smoke.mjs [WAY…]: walks the ways of ways/ in the built application, on a virtual display.
// Each way is a new user's: it has a profile of its own, and its steps build on each other. Where a step fails,
// pictures of the windows are kept in dist/smoke.
import assert from "node:assert/strict";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { buildStale } from "./build.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

const WAYS = new URL("./ways/", import.meta.url);
const PICTURES = join(ROOT, "dist", "smoke");

ensureSetup();
await buildStale();
const { openHiddenWindow } = await import("./hiddenWindow.mjs");

const asked = process.argv.slice(2);
const names = asked.length > 0 ? asked : readdirSync(WAYS).map((file) => file.replace(/\.mjs$/, ""));
for (const name of names) await walk(name);

/** A way exports its `steps` by name, and the `agents` that are installed when Plovinta starts. */
async function walk(name) {
  const { steps, agents } = await import(new URL(`${name}.mjs`, WAYS));
  const hidden = await openHiddenWindow();
  if (agents) hidden.setAgents(agents);
  hidden.start();
  console.log(name);
  try {
    for (const [title, step] of Object.entries(steps)) {
      await step(hidden);
      assert.deepEqual(hidden.pageErrors, [], "The page threw");
      console.log(`  ✓ ${title}`);
    }
  } catch (error) {
    process.exitCode = 1;
    console.error(error);
    for (const file of await hidden.takePictures(join(PICTURES, name))) console.error(`See ${file}`);
  } finally {
    await hidden.close();
  }
}
