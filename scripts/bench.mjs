// npm run bench [-- NAME…]   measures the subjects of bench/ and prints one table.
// A file exports run(): Promise<{ name, ms, goalMs?, document? }[]>; NAME.page.ts runs in a Chromium page, NAME.ts in
// Node; NAME.window.ts runs in Node as well and gets the real application (hiddenWindow.mjs). A document { name, base64 } is also converted by LibreOffice, where that is installed, for comparison.
import { spawnSync } from "node:child_process";
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { findChromium } from "./chromium.mjs";
import { sealThisProcess } from "./sealedEnvironment.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

ensureSetup();
/**
 * Comes before esbuild and Playwright are loaded. Static imports of them would be evaluated before
 * this call, so they have to stay dynamic.
 */
const sealed = await sealThisProcess();
const { build } = await import("esbuild");
const { chromium } = await import("playwright");
const { bundleForPage, openScriptPage } = await import("./scriptPage.mjs");

const SOURCES = join(ROOT, "bench");
const BUNDLES = join(ROOT, "dist", "bench");
const wanted = process.argv.slice(2);
const files = readdirSync(SOURCES).filter((file) => file.endsWith(".ts"));
/**
 * Names are compared without their endings, so one name selects the .ts, .page.ts and .window.ts
 * files that share it.
 */
const subjects = files.filter((file) => wanted.length === 0 || wanted.includes(subjectOf(file)));
if (subjects.length === 0) {
  console.error(`Nothing to measure. bench/ has: ${files.map(subjectOf).join(", ")}`);
  process.exit(1);
}

const rows = [];
// One subject at a time: side by side they would distort each other's times.
for (const file of subjects) {
  try {
    const results = await measure(file);
    // The loop also reaches the entries it pushes, but those carry no document, so it ends.
    for (const { document } of results) if (document) results.push(...convertDocument(document));
    for (const { name, ms, goalMs } of results) {
      rows.push([
        subjectOf(file),
        name,
        ms.toFixed(2),
        goalMs === undefined ? "" : String(goalMs),
        verdict(ms, goalMs),
      ]);
    }
  } catch (error) {
    // A failed subject gets a row and a failing exit code, and the others still run. One that is
    // only too slow leaves the exit code alone.
    process.exitCode = 1;
    rows.push([subjectOf(file), "failed", "", "", ""]);
    console.error(error);
  }
}
await sealed.remove();
printTable([["subject", "what", "ms", "goal", ""], ...rows]);

function subjectOf(file) {
  return file.replace(/(\.page|\.window)?\.ts$/, "");
}

/**
 * The longer endings are tested first, as both also end with .ts.
 */
function measure(file) {
  if (file.endsWith(".page.ts")) return runInPage(file);
  return file.endsWith(".window.ts") ? runWithWindow(file) : runInNode(file);
}

function verdict(ms, goalMs) {
  if (goalMs === undefined) return "";
  return ms <= goalMs ? "ok" : "too slow";
}

async function runWithWindow(file) {
  const { buildStale } = await import("./build.mjs");
  // Brings dist up to date first, so that the window doesn't open on an older build.
  await buildStale();
  const { openHiddenWindow } = await import("./hiddenWindow.mjs");
  const hidden = await openHiddenWindow();
  try {
    // Without this await, the finally block would close the window while the subject is still
    // running.
    return await runInNode(file, hidden);
  } finally {
    await hidden.close();
  }
}

async function runInNode(file, ...given) {
  mkdirSync(BUNDLES, { recursive: true });
  // The bundle lies below ROOT, so the packages left external are found in ROOT's node_modules.
  const outfile = join(BUNDLES, `${subjectOf(file)}.mjs`);
  await build({
    entryPoints: [join(SOURCES, file)],
    outfile,
    bundle: true,
    format: "esm",
    platform: "node",
    packages: "external",
    logLevel: "warning",
  });
  const { run } = await import(pathToFileURL(outfile).href);
  return run(...given);
}

async function runInPage(file) {
  const script = await bundleForPage({ entryPoints: [join(SOURCES, file)] });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await openScriptPage(browser, script);
    // Playwright waits for the promise and serializes its result, so run() has to return plain
    // data; a document travels as base64 text.
    return await page.evaluate("import('/script.js').then((subject) => subject.run())");
  } finally {
    await browser.close();
  }
}

function convertDocument({ name, base64 }) {
  // File, profile and output share a temporary folder, so the user's own LibreOffice profile isn't
  // touched and one removal clears all.
  const folder = mkdtempSync(join(tmpdir(), "plovinta-bench-"));
  try {
    const file = join(folder, name);
    writeFileSync(file, Buffer.from(base64, "base64"));
    const convert = () =>
      spawnSync("soffice", [
        `-env:UserInstallation=${pathToFileURL(join(folder, "profile"))}`,
        ...["--headless", "--convert-to", "odp", "--outdir", folder, file],
      ]);
    // The first start sets up a profile.
    if (convert().status !== 0) return [];
    const start = performance.now();
    convert();
    return [{ name: `${name} converted by LibreOffice`, ms: performance.now() - start }];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

function printTable(lines) {
  // The header counts too: "ms" over "3.20" and "118.45" makes a column 6 wide.
  const widths = lines[0].map((_, column) => Math.max(...lines.map((line) => line[column].length)));
  for (const line of lines) {
    const isNumber = (column) => column === 2 || column === 3;
    // Numbers are padded on the left, so the decimal points of the times line up.
    const cells = line.map((cell, i) => (isNumber(i) ? cell.padStart(widths[i]) : cell.padEnd(widths[i])));
    console.log(cells.join("  ").trimEnd());
  }
}
