// npm start: installs and builds what is missing, then runs the application. With --dev it has developers' settings,
// with --watch it's built anew after each change.
import { buildAndWatch, buildStale } from "./build.mjs";
import { ensureSetup } from "./setup.mjs";

ensureSetup();
try {
  await (process.argv.includes("--watch") ? buildAndWatch() : buildStale());
} catch (error) {
  console.error(`Plovinta couldn't be built: ${error.message}`);
  process.exit(1);
}
await import("../dist/desktop/main.js");
