// npm run trial                  opens Plovinta on this display, in a sealed environment that is gone afterwards
// npm run trial -- SCRIPT.mjs    starts it on a hidden display and hands it to the script's default export
//                                (see hiddenWindow.mjs); the script's export `env` adds variables
import { spawn } from "node:child_process";
import { once } from "node:events";
import { resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { buildStale } from "./build.mjs";
import { createSealedEnvironment } from "./sealedEnvironment.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

const DISPLAY_VARIABLES = ["DISPLAY", "XAUTHORITY", "WAYLAND_DISPLAY", "XDG_RUNTIME_DIR"];

ensureSetup();
await buildStale();
const [script] = process.argv.slice(2);
await (script ? runScript(script) : runByHand());
process.exit();

async function runScript(file) {
  const { default: run, env } = await import(pathToFileURL(resolve(file)).href);
  const { openHiddenWindow } = await import("./hiddenWindow.mjs");
  const hidden = await openHiddenWindow();
  Object.assign(hidden.env, env);
  hidden.start();
  try {
    await run(hidden);
  } catch (error) {
    process.exitCode = 1;
    console.error(error);
  } finally {
    await hidden.close();
  }
}

async function runByHand() {
  const { env, remove } = await createSealedEnvironment();
  for (const name of DISPLAY_VARIABLES) if (process.env[name]) env[name] = process.env[name];
  // Control-C reaches the application too; its folder is removed once it has ended.
  process.on("SIGINT", () => undefined);
  const args = ["dist/desktop/main.js", "--dev"];
  await once(spawn(process.execPath, args, { cwd: ROOT, env, stdio: "inherit" }), "exit");
  await remove();
}
