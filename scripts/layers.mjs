// Which folder may import which, and that no files import each other in a circle.
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { dirname, join, relative, resolve, sep } from "node:path";

/** From bottom to top. Folders on one line don't import each other. */
const LAYERS = [
  ["base"],
  ["platform"],
  ["kernel", "ui"],
  ["models"],
  ["chart"],
  ["chartView"],
  ["deck"],
  ["chartInput"],
  ["slides"],
  ["sheetGrid"],
  ["chartToolbar"],
  ["chartEditor"],
  ["agent"],
  ["chat"],
  ["composition"],
  ["learning"],
  ["studio"],
];
/**
 * Numbers the rows from the bottom: base is 0, platform 1, kernel and ui both 2. A missing entry
 * means that a folder stands outside the ladder.
 */
const LEVELS = new Map(LAYERS.flatMap((folders, level) => folders.map((folder) => [folder, level])));
/** Outside the ladder: these import what they need of it, and it imports none of them. */
const HOSTS = ["desktop", "service", "src/relay", "gallery", "bench", "counts"];
/**
 * Matches `from "x"`, `import "x"` and `import("x")`; the first group is the imported name.
 */
const IMPORT = /\b(?:from|import)\s*\(?\s*["']([^"']+)["']/g;

/** Returns one line for each import that goes to a higher folder, leaves the pages' world, or closes a circle. */
export function findLayerFaults(root) {
  const files = ["src", "desktop", "service", "gallery", "bench", "counts"].flatMap((folder) =>
    sourceFiles(join(root, folder)),
  );
  const graph = new Map(files.map((file) => [file, importsOf(file)]));
  const faults = [];
  for (const [file, imports] of graph) {
    const from = relative(root, file).split(sep).join("/");
    if (!isListed(from)) faults.push(`${from}: its folder has no place in scripts/layers.mjs`);
    for (const { target, name } of imports) {
      const fault = importFault(root, from, target, name);
      if (fault) faults.push(`${from}: ${fault}`);
    }
  }
  for (const circle of findCircles(graph)) {
    const names = circle.map((file) => relative(root, file).split(sep).join("/"));
    faults.push(`${names[0]}: imports itself in a circle: ${[...names, names[0]].join(" → ")}`);
  }
  return faults;
}

function importFault(root, from, target, name) {
  // Undefined for files outside the ladder, such as those of desktop/ or src/relay/.
  const level = LEVELS.get(folderOf(from));
  const isTest = /\.test\.ts$/.test(from);
  // Tests and their helpers may import anything, but they stay in the graph, so circles through
  // them still count.
  if (isTest || from.startsWith("src/testing/")) return null;
  const to = target && relative(root, target).split(sep).join("/");
  // Stands before the check of `level`, so desktop, service and src/relay are held to this rule
  // too.
  if (to?.startsWith("src/testing/") && !/^(gallery|bench|counts)\//.test(from))
    return `imports ${to}, which is only for tests`;
  // Hosts end here: the rules below are for folders of the ladder.
  if (level === undefined) return null;
  // Without a target the name is a package or a path that led to no file. Only Node's own modules
  // are refused here.
  if (!to) return name.startsWith("node:") ? `a page module can't use ${name}` : null;
  if (HOSTS.some((host) => to.startsWith(`${host}/`))) return `imports ${to}, which is not for pages`;
  // From models (3), an import of ui (2) passes and one of chart (4) fails. Kernel and ui share
  // level 2, so neither may import the other. The negated comparison lets a folder without a level
  // through, because `undefined >= 3` is false.
  const isSameOrLower = folderOf(to) === folderOf(from) || !(LEVELS.get(folderOf(to)) >= level);
  return isSameOrLower ? null : `imports upward: ${to}`;
}

function folderOf(path) {
  return path.match(/^src\/([^/]+)\//)?.[1];
}

function isListed(path) {
  return !path.startsWith("src/") || LEVELS.has(folderOf(path)) || /^src\/(relay|testing)\//.test(path);
}

function importsOf(file) {
  // Block comments go first, so that an import quoted in one is not counted.
  const text = readFileSync(file, "utf8").replace(/\/\*[\s\S]*?\*\//g, "");
  return [...text.matchAll(IMPORT)].map(([, name]) => ({ name, target: resolveFile(file, name) }));
}

function resolveFile(from, name) {
  if (!name.startsWith(".")) return null;
  const base = resolve(dirname(from), name);
  // A folder can have the very name that is imported, so existing is not enough: only a file ends
  // the search.
  const found = [base, `${base}.ts`, join(base, "index.ts")].find(
    (path) => existsSync(path) && statSync(path).isFile(),
  );
  return found ?? null;
}

function sourceFiles(folder) {
  if (!existsSync(folder)) return [];
  return readdirSync(folder, { withFileTypes: true, recursive: true })
    .filter((entry) => entry.isFile() && entry.name.endsWith(".ts"))
    .map((entry) => join(entry.parentPath ?? entry.path, entry.name));
}

/** One circle for each group of files that reach each other. */
function findCircles(graph) {
  // No entry means not visited, "open" means on the current path, and "done" means that all its
  // imports were followed.
  const state = new Map();
  const circles = [];
  const path = [];
  const visit = (file) => {
    state.set(file, "open");
    path.push(file);
    for (const { target } of graph.get(file) ?? []) {
      // Packages and files that were not collected have no imports to follow.
      if (!target || !graph.has(target)) continue;
      // An open target closes a circle that starts where it stands on the path. With a → b → c → b
      // the path is [a, b, c], so the circle is [b, c].
      if (state.get(target) === "open") circles.push(path.slice(path.indexOf(target)));
      else if (!state.has(target)) visit(target);
    }
    path.pop();
    state.set(file, "done");
  };
  for (const file of graph.keys()) if (!state.has(file)) visit(file);
  return circles;
}
