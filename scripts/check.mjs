// npm run check [-- PATH…]: types, lint, format and layers; with paths, only what is wrong in them.
import { spawn } from "node:child_process";
import { join } from "node:path";
import { findLayerFaults } from "./layers.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

ensureSetup();
/**
 * Faults are matched by how their line starts, so "./src/ui/" has to become "src/ui" first.
 */
const paths = process.argv.slice(2).map((path) => path.replace(/^\.\//, "").replace(/\/$/, ""));
const concerns = (line) => paths.length === 0 || paths.some((path) => line.startsWith(path));

// Pages are checked without Node's types and processes without the document's; tests may use both.
const PROJECTS = ["tsconfig.json", "tsconfig.pages.json", "tsconfig.processes.json"];

/**
 * The compiler checks whole projects whatever the paths are, and its faults are filtered
 * afterwards; the linter takes the paths itself.
 */
const [types, lint] = await Promise.all([
  Promise.all(
    PROJECTS.map((project) =>
      run(join(ROOT, "node_modules", ".bin", "tsc"), ["-p", project, "--pretty", "false"]),
    ),
  ),
  run(join(ROOT, "node_modules", ".bin", "biome"), [
    "check",
    "--max-diagnostics=60",
    "--no-errors-on-unmatched",
    ...paths,
  ]),
]);
/**
 * Indented lines explain the fault above them, so the text is split only where a line starts
 * without a space. The set drops a fault that several projects report.
 */
const typeFaults = [...new Set(types.flatMap(({ text }) => text.trim().split(/\n(?=\S)/)))].filter(
  (fault) => fault && concerns(fault),
);
const layerFaults = findLayerFaults(ROOT).filter(concerns);

if (typeFaults.length) console.error(typeFaults.join("\n"));
if (lint.status !== 0) console.error(lint.text.trim());
if (layerFaults.length) console.error(layerFaults.join("\n"));
/**
 * The compiler's status is left out, because faults outside the wanted paths set it too.
 */
const failed = typeFaults.length > 0 || lint.status !== 0 || layerFaults.length > 0;
console.log(failed ? "check failed" : "check passed: types, lint, format, layers");
process.exit(failed ? 1 : 0);

/**
 * Never rejects: a command that can't start gives status 1 and the error as its text. It waits for
 * "close" rather than "exit", as output may still arrive after the exit.
 */
function run(command, args) {
  return new Promise((done) => {
    const child = spawn(command, args, { cwd: ROOT, shell: process.platform === "win32" });
    let text = "";
    child.stdout.on("data", (data) => (text += data));
    child.stderr.on("data", (data) => (text += data));
    child.on("error", (error) => done({ status: 1, text: String(error) }));
    child.on("close", (status) => done({ status, text }));
  });
}
