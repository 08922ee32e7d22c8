// npm run gallery                                  serves the pages of gallery/pages on a loopback address
// npm run gallery -- --shot FILE.png --page NAME   takes a picture of one; --size 1280x800, --wait MILLISECONDS
// A page may take parameters: --page 'charts?type=waterfall'
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { createServer } from "node:http";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { findChromium } from "./chromium.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

ensureSetup();
/**
 * These imports wait until ensureSetup has run; static ones would be loaded before it.
 */
const { build } = await import("esbuild");
const { DOCUMENT_FONT_STYLE, fontFile, pageBundle, VEGA_CHUNK_PATH, vegaChunkBundle } = await import(
  "./bundle.mjs"
);
const { buildIconData } = await import("./buildIconData.mjs");

const { values: options } = parseArgs({
  options: {
    shot: { type: "string" },
    page: { type: "string" },
    size: { type: "string", default: "1280x800" },
    wait: { type: "string", default: "600" },
    port: { type: "string" },
  },
});

const PAGES = join(ROOT, "gallery", "pages");
const server = createServer((request, response) => {
  // Only the pathname chooses the answer. A query such as ?type=waterfall stays in the tab's
  // address, where the page can read it. Whatever fails in answer becomes a 500 with the error as
  // text.
  answer(new URL(request.url ?? "/", "http://localhost").pathname)
    .then(([type, body]) =>
      response.writeHead(200, { "content-type": type, "cache-control": "no-store" }).end(body),
    )
    .catch((error) => response.writeHead(500, { "content-type": "text/plain" }).end(String(error)));
});
/**
 * For a picture, port 0 lets the system pick a free one, so it can be taken while a gallery is
 * open on 4600. The address is therefore read from the server once it listens.
 */
const port = Number(options.port ?? (options.shot ? 0 : 4600));
await new Promise((listening) => server.listen(port, "127.0.0.1", listening));
const address = `http://127.0.0.1:${server.address().port}`;

/**
 * Parameters are cut off for this check only; takePicture opens the page with them. Without --page
 * the name is empty, and the run ends with the list of pages.
 */
const [asked] = (options.page ?? "").split("?");
if (options.shot && !pageNames().includes(asked)) {
  console.error(`The gallery has no page "${asked}". It has: ${pageNames().join(", ")}.`);
  process.exitCode = 1;
  server.close();
} else if (options.shot) {
  process.exitCode = await takePicture();
  // With the server closed the process can end by itself, with the exit code set above.
  server.close();
} else {
  console.log(`The gallery is open at ${address}`);
}

async function answer(path) {
  if (path === "/")
    return [
      "text/html",
      page(
        pageNames()
          .map((name) => `<p><a href="/${name}">${name}</a></p>`)
          .join(""),
      ),
    ];
  // Slides ask the web-font service for their fonts; here they show those below.
  if (path === "/fonts/css2") return ["text/css", ""];
  // Has to follow the test for /fonts/css2, which starts the same way.
  if (path.startsWith("/fonts/")) return ["font/woff2", readFileSync(fontFile(path.slice("/fonts/".length)))];
  if (path.startsWith("/icons/data/")) return ["application/json", readFileSync(iconDataFile(path))];
  if (path === VEGA_CHUNK_PATH) {
    const { outputFiles } = await build(vegaChunkBundle({ write: false, sourcemap: false }));
    return ["text/javascript", outputFiles[0].contents];
  }
  // Both "/charts" and "/charts.js" give the name "charts": the first is answered with a document,
  // whose script tag then asks for the second.
  const name = path.slice(1).replace(/\.js$/, "");
  if (!pageNames().includes(name)) throw new Error(`no gallery page ${name}`);
  if (!path.endsWith(".js"))
    return ["text/html", page(`<main id="host"></main><script type="module" src="/${name}.js"></script>`)];
  // The fonts are loaded before show is called, so that text is laid out with its final faces from
  // the start.
  const contents = `import { show } from "./${name}";
    await Promise.all(Array.from(document.fonts, (face) => face.load()));
    await show(document.getElementById("host"));`;
  // Bundled anew for each request, so a reload shows the latest edits.
  const { outputFiles } = await build(
    pageBundle({
      stdin: { contents, resolveDir: PAGES, loader: "ts" },
      sourcemap: "inline",
      write: false,
      outfile: "page.js",
      loader: { ".woff2": "dataurl" },
    }),
  );
  return ["text/javascript", outputFiles[0].contents];
}

function iconDataFile(path) {
  const appRoot = join(ROOT, "dist", "gallery");
  // The data is built only while generation.json is missing; later requests and runs use what lies
  // in dist/gallery.
  if (!existsSync(join(appRoot, "icons/data/generation.json"))) buildIconData(appRoot);
  return join(appRoot, path);
}

function pageNames() {
  // Read at each call, so a new page appears without a restart.
  return readdirSync(PAGES)
    .filter((file) => file.endsWith(".ts"))
    .map((file) => file.slice(0, -3));
}

function page(body) {
  // The empty icon keeps browsers from asking for /favicon.ico, which would be answered with a
  // 500.
  return `<!doctype html><meta charset="utf-8"><link rel="icon" href="data:,"><title>Plovinta gallery</title>
<style>${DOCUMENT_FONT_STYLE} body { margin: 24px; font: 14px/1.5 "Inter Variable", sans-serif; }</style>${body}`;
}

/**
 * Returns the exit code: 1 after an uncaught error in the page, though the picture is still taken,
 * else 0. Messages to console.error are printed but don't count as a failure.
 */
async function takePicture() {
  const { chromium } = await import("playwright");
  const [width, height] = options.size.split("x").map(Number);
  const browser = await chromium.launch({ executablePath: findChromium() });
  const tab = await browser.newPage({ viewport: { width, height } });
  let failed = 0;
  tab.on("pageerror", (error) => {
    failed = 1;
    console.error(error.stack ?? error);
  });
  tab.on("console", (message) => {
    if (message.type() === "error") console.error(message.text());
  });
  await tab.goto(`${address}/${options.page}`);
  // The load event can come before a page has finished drawing, so the picture waits a fixed time
  // longer.
  await tab.waitForTimeout(Number(options.wait));
  await tab.screenshot({ path: options.shot, fullPage: true });
  await browser.close();
  return failed;
}
