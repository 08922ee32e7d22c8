// npm run counts [-- SUBJECT…] [COMMIT] [--all KIND] [--seed 2] [--cases 500]
// Counts how many invented cases come out as they are meant, with this code and with that of COMMIT.
//
// Each file of counts/ is a subject: it exports CASES, their usual number, and judge(random, index), which invents a
// case, tries it with the code under src/, and returns its findings (counts/support/finding.ts). A subject is bundled
// for Chromium and runs in several pages at once. For another commit, today's inventions are laid over that commit's
// sources: both answer the same questions. The same seed invents the same cases.
import { execFileSync } from "node:child_process";
import { cpSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { availableParallelism, tmpdir } from "node:os";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { findChromium } from "./chromium.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

ensureSetup();
const { chromium } = await import("playwright");
const { bundleForPage, openScriptPage } = await import("./scriptPage.mjs");

const INVENTIONS = ["counts", "gallery/sweep"];
const SHOWN_EXAMPLES = 3;

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { all: { type: "string" }, seed: { type: "string", default: "1" }, cases: { type: "string" } },
});
const subjects = readdirSync(join(ROOT, "counts")).flatMap((file) => file.match(/^(\w+)\.ts$/)?.[1] ?? []);
const wanted = subjects.filter((name) => positionals.includes(name));
const [commit, ...unknown] = positionals.filter((name) => !subjects.includes(name));
if (unknown.length > 0) {
  console.error(`counts/ has ${subjects.join(", ")}; beside them, name one commit.`);
  process.exit(2);
}

const former = commit && checkOut(commit);
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  for (const subject of wanted.length > 0 ? wanted : subjects) {
    const now = await findings(subject, ROOT);
    report(subject, now, former && (await findings(subject, former)));
  }
} finally {
  await browser.close();
  if (former) removeCheckout(former);
}

/** Returns a folder with the sources of a commit and today's inventions. */
function checkOut(name) {
  const folder = mkdtempSync(join(tmpdir(), "plovinta-counts-"));
  execFileSync("git", ["worktree", "add", "--detach", "--force", folder, name], { cwd: ROOT, stdio: "pipe" });
  for (const path of INVENTIONS) {
    rmSync(join(folder, path), { recursive: true, force: true });
    cpSync(join(ROOT, path), join(folder, path), { recursive: true });
  }
  return folder;
}

function removeCheckout(folder) {
  execFileSync("git", ["worktree", "remove", "--force", folder], { cwd: ROOT });
}

/** The findings of all cases, with the code in a folder. */
async function findings(subject, folder) {
  const contents = `export * from "./${subject}"; export { randomFrom } from "../gallery/sweep/random";`;
  const script = await bundleForPage({ stdin: { contents, resolveDir: join(folder, "counts") } }, folder);
  const found = [];
  let next = 0;
  const work = async () => {
    const page = await openScriptPage(browser, script);
    const count = Number(
      options.cases ?? (await page.evaluate("import('/script.js').then(({ CASES }) => CASES)")),
    );
    while (next < count) {
      const index = next++;
      found[index] = await page.evaluate(judgeCase, { index, seed: Number(options.seed) });
    }
    await page.close();
  };
  await Promise.all(Array.from({ length: availableParallelism() }, work));
  // The same case is found again among those of the other commit by its place.
  return found.flatMap((all, index) =>
    all.map((finding, i) => {
      const place = all.slice(0, i).filter(({ kind }) => kind === finding.kind).length;
      return { ...finding, id: `${index} ${finding.kind} ${place}` };
    }),
  );
}

/** Runs in the page. */
async function judgeCase({ index, seed }) {
  const { judge, randomFrom } = await import("/script.js");
  try {
    return await judge(randomFrom(seed * 1_000_003 + index), index);
  } catch (error) {
    return [{ kind: "cases without an error", about: `case ${index}`, wrong: `${error.stack ?? error}` }];
  }
}

function report(subject, now, then) {
  const kinds = [...new Set([...now, ...(then ?? [])].map(({ kind }) => kind))].sort();
  if (options.all === undefined) printCounts(subject, kinds, [now, ...(then ? [then] : [])]);
  const rightThen = new Set(then?.filter(({ wrong }) => !wrong).map(({ id }) => id));
  for (const kind of kinds.filter((each) => each.includes(options.all ?? ""))) {
    const wrong = now.filter((each) => each.kind === kind && each.wrong);
    wrong.sort((a, b) => a.about.length - b.about.length);
    if (options.all === undefined)
      printExamples(
        `${kind}, right with ${commit}`,
        wrong.filter(({ id }) => rightThen.has(id)).slice(0, SHOWN_EXAMPLES),
      );
    else printExamples(kind, wrong);
  }
}

/** A line for each kind: right, of how many, with each side's code. */
function printCounts(subject, kinds, sides) {
  const width = Math.max(46, ...kinds.map((kind) => kind.length + 2));
  const printRow = (name, cells, ...remarks) =>
    console.log([name.padEnd(width), ...cells.map((cell) => cell.padStart(16)), ...remarks].join(""));
  const printCount = (name, isCounted) => {
    const counts = sides.map((side) => {
      const counted = side.filter(isCounted);
      return { right: counted.filter(({ wrong }) => !wrong).length, all: counted.length };
    });
    const [now, then = now] = counts.map(({ right, all }) => right / all);
    const isWorse = now < then || (Number.isNaN(now) && then > 0);
    const cells = counts.map(({ right, all }) => `${right} of ${all}`);
    printRow(name, cells, isWorse ? "  worse" : "");
    return isWorse;
  };
  printRow(`\n${"".padEnd(width)}`, ["now", commit ?? ""]);
  printCount(subject, () => true);
  for (const kind of kinds) if (printCount(`  ${kind}`, (each) => each.kind === kind)) process.exitCode = 1;
}

function printExamples(title, cases) {
  if (cases.length > 0) console.log(`\n${title}`);
  for (const { about, wrong } of cases)
    console.log(`\n    ${about.replaceAll("\n", "\n    ")}\n  → ${wrong.replaceAll("\n", "\n    ")}`);
}
