import { readFileSync } from "node:fs";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium } from "./scripts/chromium.mjs";

if (!process.env.PLOVINTA_SEALED)
  throw new Error("Run the tests with `npm test`, which keeps them away from this machine's own agents.");

// Headless Chromium reports no pointing device; without these settings "(hover: hover)" never matches.
const MOUSE_SETTINGS =
  "--blink-settings=primaryHoverType=2,availableHoverTypes=2,primaryPointerType=4,availablePointerTypes=4";

const NODE_PACKAGES = ["@electric-sql/pglite", "@jellybrick/dbus-next", "smol-toml", "ws"];
const PACKAGE_PARTS = ["@noble/hashes/sha2.js", "@noble/hashes/utils.js"];

// Bundled before the first page opens: a package found later would reload the page in the middle of a test.
const packages = Object.keys(JSON.parse(readFileSync("package.json", "utf8")).dependencies);
const pagePackages = [...packages.filter((name) => !NODE_PACKAGES.includes(name)), ...PACKAGE_PARTS];

// A busy machine is slow, not wrong: only a test that fails waits as long.
const patience = { testTimeout: 60_000, hookTimeout: 120_000, expect: { poll: { timeout: 20_000 } } };

const skipped = ["**/node_modules/**", "dist/**"];

export default defineConfig({
  test: {
    browser: { connectTimeout: 300_000 },
    projects: [
      {
        test: {
          name: "node",
          ...patience,
          include: ["**/*.test.ts"],
          exclude: ["**/*.page.test.ts", ...skipped],
          setupFiles: ["src/testing/patience.ts"],
          // The database client needs a WebSocket, which Node has without a flag only from 22 on.
          execArgv: ["--experimental-websocket"],
        },
      },
      {
        optimizeDeps: { include: pagePackages },
        test: {
          name: "page",
          ...patience,
          include: ["**/*.page.test.ts"],
          exclude: skipped,
          setupFiles: ["src/testing/patience.ts", "src/testing/pageSetup.ts"],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 1280, height: 800 },
            provider: playwright({
              launchOptions: { executablePath: findChromium() ?? undefined, args: [MOUSE_SETTINGS] },
            }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
    ],
  },
});
