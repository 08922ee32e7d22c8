// Pages without the application around them, for scripts that are bundled from the sources.
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { build } from "esbuild";
import { DOCUMENT_FONT_STYLE, fontFile, pageBundle } from "./bundle.mjs";
import { ROOT } from "./setup.mjs";

/** `source` has the entryPoints or the stdin of esbuild. Packages are those of this tree, whatever the folder. */
export async function bundleForPage(source, folder = ROOT) {
  const { outputFiles } = await build(
    pageBundle({
      ...source,
      absWorkingDir: folder,
      nodePaths: [join(ROOT, "node_modules")],
      sourcemap: false,
      write: false,
      outfile: "script.js",
      loader: { ".woff2": "dataurl" },
    }),
  );
  return outputFiles[0].text;
}

/** Opens a page that can import the script as "/script.js". */
export async function openScriptPage(browser, script) {
  const page = await browser.newPage({ viewport: { width: 1400, height: 900 } });
  page.on("pageerror", (error) => console.error(error));
  // Answered here without a server. The page still counts as a secure one with storage of its own.
  await page.route("http://localhost/**", (route) => route.fulfill(answer(new URL(route.request().url()))));
  await page.goto("http://localhost/");
  await page.evaluate(() => Promise.all(Array.from(document.fonts, (face) => face.load())));
  return page;

  function answer({ pathname }) {
    if (pathname === "/script.js") return { contentType: "text/javascript", body: script };
    const font = pathname.startsWith("/fonts/") && fontFile(pathname.slice("/fonts/".length));
    if (font) return { contentType: "font/woff2", body: readFileSync(font) };
    if (pathname === "/")
      return {
        contentType: "text/html",
        body: `<!doctype html><meta charset=utf-8><style>${DOCUMENT_FONT_STYLE}</style><body>`,
      };
    return { status: 404 };
  }
}
