// npm run counts [-- SUBJECT…] [COMMIT] [--all KIND] [--seed 2] [--cases 500]
// Counts how many invented cases come out as they are meant, with this code and with that of COMMIT.
//
// Each file of counts/ is a subject: it exports CASES, their usual number, and judge(random, index), which invents a
// case, tries it with the code under src/, and returns its findings (counts/support/finding.ts). A subject is bundled
// for Chromium and runs in several pages at once. For another commit, today's inventions are laid over that commit's
// sources: both answer the same questions. The same seed invents the same cases.
import { execFileSync, spawnSync } from "node:child_process";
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
const MOST_LINES = 60;

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { all: { type: "string" }, seed: { type: "string", default: "1" }, cases: { type: "string" } },
});
const subjects = readdirSync(join(ROOT, "counts")).flatMap((file) => file.match(/^(\w+)\.ts$/)?.[1] ?? []);
const wanted = subjects.filter((name) => positionals.includes(name));
const [commit, ...more] = positionals.filter((name) => !subjects.includes(name));
if (more.length > 0 || (commit && !isCommit(commit))) {
  console.error(`counts/ has ${subjects.join(", ")}. Beside them, one commit can be named.`);
  process.exit(2);
}

// All scripts are bundled first: a count doesn't notice edits that are made while it runs.
const names = wanted.length > 0 ? wanted : subjects;
const scripts = await bundles(ROOT);
const formerScripts = commit && (await atCommit(commit, bundles));
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  for (const [i, name] of names.entries()) {
    const now = await findings(scripts[i]);
    report(name, now, formerScripts && (await findings(formerScripts[i])));
  }
} finally {
  await browser.close();
}

function isCommit(name) {
  const args = ["rev-parse", "--verify", "--quiet", `${name}^{commit}`];
  return spawnSync("git", args, { cwd: ROOT }).status === 0;
}

/** Calls `use` with a folder that has the sources of a commit and today's inventions. */
async function atCommit(name, use) {
  const folder = mkdtempSync(join(tmpdir(), "plovinta-counts-"));
  execFileSync("git", ["worktree", "add", "--detach", "--force", folder, name], { cwd: ROOT, stdio: "pipe" });
  try {
    for (const path of INVENTIONS) {
      rmSync(join(folder, path), { recursive: true, force: true });
      cpSync(join(ROOT, path), join(folder, path), { recursive: true });
    }
    return await use(folder);
  } finally {
    execFileSync("git", ["worktree", "remove", "--force", folder], { cwd: ROOT });
  }
}

/** A script for each subject, with the code in a folder. */
function bundles(folder) {
  const bundle = (name) => {
    const contents = `export * from "./${name}"; export { randomFrom } from "../gallery/sweep/random";`;
    return bundleForPage({ stdin: { contents, resolveDir: join(folder, "counts") } }, folder);
  };
  return Promise.all(names.map(bundle));
}

/** What came of each case. */
async function findings(script) {
  const cases = [];
  let next = 0;
  const work = async () => {
    const page = await openScriptPage(browser, script);
    const usual = await page.evaluate("import('/script.js').then(({ CASES }) => CASES)");
    while (next < Number(options.cases ?? usual)) {
      const index = next++;
      cases[index] = await page.evaluate(judgeCase, { index, seed: Number(options.seed) });
    }
    await page.close();
  };
  await Promise.all(Array.from({ length: availableParallelism() }, work));
  return cases;
}

/** Runs in the page. */
async function judgeCase({ index, seed }) {
  const { judge, randomFrom } = await import("/script.js");
  try {
    return await judge(randomFrom(seed * 1_000_003 + index), index);
  } catch (error) {
    return [{ kind: "without an error", about: `case ${index}`, wrong: `${error.stack ?? error}` }];
  }
}

function isRight({ wrong }) {
  return !wrong;
}

/** Prints a line for each kind, then examples of what only COMMIT has right; or all that is wrong in the wanted kinds. */
function report(subject, now, then) {
  const sides = then ? [now, then] : [now];
  const found = sides.map((side) => side.flat());
  const kinds = [...new Set(found.flat().map(({ kind }) => kind))].sort();
  if (options.all !== undefined) {
    for (const kind of kinds.filter((name) => name.includes(options.all)))
      printExamples(
        kind,
        found[0].filter((each) => each.kind === kind && !isRight(each)),
      );
    return;
  }
  const rows = kinds.map((kind) => ({
    name: `  ${kind}`,
    counts: found.map((all) => tally(all.filter((each) => each.kind === kind))),
  }));
  if (rows.some(isWorse)) process.exitCode = 1;
  const cases = sides.map((side) => side.filter(({ length }) => length > 0));
  const whole = cases.map((side) => tally(side.map((all) => ({ wrong: !all.every(isRight) }))));
  printCounts([{ name: `${subject}: cases without a fault`, counts: whole }, ...withoutFlawless(rows)]);
  if (then) printWorse(kinds, now, then);
}

function tally(findings) {
  return { right: findings.filter(isRight).length, all: findings.length };
}

function isWorse({ counts }) {
  const [now, then = now] = counts.map(({ right, all }) => (all > 0 ? right / all : 0));
  return now < then;
}

/** Of many kinds, those that are always right share a line. */
function withoutFlawless(rows) {
  if (rows.length <= MOST_LINES) return rows;
  const flawless = rows.filter(({ counts }) => counts.every(({ right, all }) => right === all));
  const sum = (side) => flawless.reduce((all, { counts }) => all + counts[side].all, 0);
  const counts = rows[0].counts.map((_, side) => ({ right: sum(side), all: sum(side) }));
  return [
    ...rows.filter((row) => !flawless.includes(row)),
    { name: `  ${flawless.length} other kinds`, counts },
  ];
}

function printCounts(rows) {
  const width = Math.max(...rows.map(({ name }) => name.length)) + 2;
  const print = (name, cells, remark = "") =>
    console.log(name.padEnd(width) + cells.map((cell) => cell.padStart(16)).join("") + remark);
  console.log();
  print("", ["now", ...(commit ? [commit] : [])]);
  for (const row of rows)
    print(
      row.name,
      row.counts.map(({ right, all }) => `${right} of ${all}`),
      isWorse(row) ? "  worse" : "",
    );
}

function printWorse(kinds, now, then) {
  // A case may be judged in several kinds.
  const shown = new Set();
  for (const kind of kinds) {
    const ofKind = (findings = []) => findings.filter((each) => each.kind === kind);
    const worse = now.flatMap((findings, index) => {
      const former = ofKind(then[index]);
      const own = ofKind(findings).filter((each, i) => !isRight(each) && former[i] && isRight(former[i]));
      return shown.has(index) ? [] : own.map((each) => ({ ...each, index }));
    });
    const examples = worse.sort((a, b) => a.about.length - b.about.length).slice(0, SHOWN_EXAMPLES);
    for (const { index } of examples) shown.add(index);
    printExamples(`${kind}, right with ${commit}`, examples);
  }
}

function printExamples(title, cases) {
  if (cases.length > 0) console.log(`\n${title}`);
  for (const { about, wrong } of cases)
    console.log(`\n    ${about.replaceAll("\n", "\n    ")}\n  → ${wrong.replaceAll("\n", "\n    ")}`);
}
