// npm run build: the desktop process into dist/desktop, and all that its pages load into dist/app.
import { cpSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { basename, join, relative } from "node:path";
import { fileURLToPath } from "node:url";
import { FONT_FILES, pageBundle, vegaChunkBundle } from "./bundle.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

const DIST = join(ROOT, "dist");
const APP = join(DIST, "app");
const STAMPS = join(DIST, "stamps");
const STUDIO_START = "src/studio/start/startRenderer.ts";
/** No page loads these entries. They cut the start into a few pieces, so that one is parsed while the next arrives. */
const START_PIECES = {
  model: "src/deck/model/schemas.ts",
  thumbs: "src/slides/render/slideThumb.ts",
  canvas: "src/studio/canvas/slideCanvas.ts",
  home: "src/studio/home/mountHome.ts",
};

/** Each part has its bundle or build function, and lists sources that the bundle doesn't include. */
const PARTS = {
  process: {
    bundle: {
      entryPoints: { main: "desktop/main.ts" },
      outdir: "dist/desktop",
      platform: "node",
      target: "node20",
      packages: "external",
      splitting: true,
    },
  },
  pageBridge: {
    bundle: {
      entryPoints: { pageBridge: "desktop/pageBridge.ts", menuBridge: "desktop/menuBar/menuBridge.ts" },
      outdir: "dist/desktop",
      format: "iife",
      sourcemap: false,
    },
  },
  studio: {
    bundle: {
      entryPoints: { studio: STUDIO_START, ...START_PIECES },
      outdir: "dist/app/desktop/dist",
      plugins: [startInOneChunk(join(ROOT, STUDIO_START))],
      splitting: true,
      minify: true,
    },
    sources: () => filesOf("desktop/pages"),
    build: copyPages,
  },
  smallWindows: {
    bundle: {
      entryPoints: {
        menuBar: "desktop/menuBar/popoverPage.ts",
        relaySetup: "src/chat/setupWindow/startSetupWindow.ts",
        question: "src/ui/questions/questionPage.ts",
      },
      outdir: "dist/app/desktop/dist",
      minify: true,
    },
  },
  vegaChunk: { bundle: vegaChunkBundle({ outdir: "dist/app/dist" }) },
  fonts: { sources: () => ["scripts/bundle.mjs"], build: copyFonts },
  tokens: {
    sources: () => filesOf("src/ui"),
    build: async () => (await import("./buildTokensCss.mjs")).buildTokensCss(join(APP, "tokens.css")),
  },
  database: {
    sources: () => ["service/database/emptyDatabase.mjs"],
    build: async () => (await import("../service/database/emptyDatabase.mjs")).buildEmptyDatabase(),
  },
  icons: {
    sources: () => ["scripts/buildIconData.mjs"],
    build: async () => (await import("./buildIconData.mjs")).buildIconData(APP),
  },
};

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  ensureSetup();
  await buildStale();
}

/** Builds the parts whose sources have changed since they were built. With nothing to do it takes no time. */
export async function buildStale() {
  const changeTimes = new Map();
  const stale = Object.keys(PARTS).filter((name) => isStale(name, changeTimes));
  if (stale.length === 0) return;
  await Promise.all(
    stale.map(async (name) => {
      const startedAt = Date.now();
      const sources = await buildPart(PARTS[name]);
      mkdirSync(STAMPS, { recursive: true });
      writeFileSync(join(STAMPS, `${name}.json`), JSON.stringify({ startedAt, sources }));
    }),
  );
}

/** Builds everything, and again whatever changes, until the process ends. */
export async function buildAndWatch() {
  const { context } = await import("esbuild");
  await buildStale();
  for (const { bundle } of Object.values(PARTS))
    if (bundle) await (await context(pageBundle(bundle))).watch();
}

/** `changeTimes` keeps what has been looked up: the parts share many sources. */
function isStale(name, changeTimes) {
  try {
    const { startedAt, sources } = JSON.parse(readFileSync(join(STAMPS, `${name}.json`), "utf8"));
    const known = [...sources, "package-lock.json", "scripts/build.mjs"];
    return known.some((file) => {
      if (!changeTimes.has(file)) changeTimes.set(file, statSync(`${ROOT}/${file}`).mtimeMs);
      return changeTimes.get(file) > startedAt;
    });
  } catch {
    return true; // never built, or a source has gone
  }
}

async function buildPart({ bundle, sources, build }) {
  const found = sources?.() ?? [];
  if (!bundle) {
    await build();
    return found;
  }
  const esbuild = await import("esbuild");
  const { metafile } = await esbuild.build({ ...pageBundle(bundle), metafile: true });
  await build?.(metafile);
  // Packages only change together with the lock file, and what a plugin makes up ("name:path") is no file.
  return [...found, ...Object.keys(metafile.inputs).filter((file) => !/node_modules|:/.test(file))];
}

/**
 * Code is split by who imports it, which would cut the start into some fifty scripts, each a request of its own.
 * When all that is loaded later imports the whole start, the start stays in one piece. Passes on no default export.
 */
function startInOneChunk(start) {
  const namespace = "later";
  return {
    name: "start in one chunk",
    setup(build) {
      build.onResolve({ filter: /^\./, namespace: "file" }, ({ kind, path, resolveDir }) => {
        if (kind !== "dynamic-import" || resolveDir.includes("node_modules")) return undefined;
        return { namespace, path: relative(ROOT, join(resolveDir, path)) };
      });
      build.onLoad({ filter: /./, namespace }, ({ path }) => ({
        contents: `import ${JSON.stringify(start)}; export * from ${JSON.stringify(join(ROOT, path))};`,
        resolveDir: ROOT,
      }));
    },
  };
}

/** The Studio's page names all scripts that it starts with: found one by one, each would wait for the one before. */
function copyPages({ outputs }) {
  const pages = join(APP, "desktop");
  cpSync(join(ROOT, "desktop/pages"), pages, { recursive: true });
  const first = new Set(["dist/app/desktop/dist/studio.js"]);
  for (const script of first)
    for (const { path, kind } of outputs[script].imports) if (kind === "import-statement") first.add(path);
  const links = [...first].map((path) => `<link rel="modulepreload" href="dist/${basename(path)}" />`);
  const page = join(pages, "index.html");
  writeFileSync(page, readFileSync(page, "utf8").replace("</title>", `$&\n    ${links.join("\n    ")}`));
}

function copyFonts() {
  mkdirSync(join(APP, "fonts"), { recursive: true });
  for (const [name, file] of Object.entries(FONT_FILES)) cpSync(file, join(APP, "fonts", name));
}

function filesOf(folder) {
  return readdirSync(join(ROOT, folder), { withFileTypes: true, recursive: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(ROOT, join(entry.parentPath ?? entry.path, entry.name)));
}
