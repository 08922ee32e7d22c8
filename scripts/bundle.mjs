// The options that all bundles of page code share, and the fonts that pages load from /fonts/.
import { join } from "node:path";
import { ROOT } from "./setup.mjs";

const PACKAGES = join(ROOT, "node_modules");

export const FONT_FILES = {
  "InterVariable-latin.woff2": join(
    PACKAGES,
    "@fontsource-variable/inter/files/inter-latin-wght-normal.woff2",
  ),
  "GeistVariable-latin.woff2": join(
    PACKAGES,
    "@fontsource-variable/geist/files/geist-latin-wght-normal.woff2",
  ),
  "Arimo-latin.woff2": join(PACKAGES, "@fontsource/arimo/files/arimo-latin-400-normal.woff2"),
  "ArimoBold-latin.woff2": join(PACKAGES, "@fontsource/arimo/files/arimo-latin-700-normal.woff2"),
};

/** Charts and slides name fonts that a machine may not have. */
const DOCUMENT_FONTS = Object.entries({ Aptos: "carlito", Calibri: "carlito", Arial: "arimo" }).flatMap(
  ([family, font]) =>
    [400, 700].map((weight) => ({ family, weight, font, file: `${font}-latin-${weight}-normal.woff2` })),
);

/** With these faces, documents look the same on every machine. */
export const DOCUMENT_FONT_STYLE = DOCUMENT_FONTS.map(
  ({ family, weight, file }) =>
    `@font-face { font-family: ${family}; font-weight: ${weight}; src: url(/fonts/${file}); }`,
).join(" ");

/** The file that a page gets from /fonts/. */
export function fontFile(name) {
  const font = DOCUMENT_FONTS.find(({ file }) => file === name)?.font;
  return font ? join(PACKAGES, "@fontsource", font, "files", name) : FONT_FILES[name];
}

/** esbuild options of a page script. */
export function pageBundle(options) {
  return {
    absWorkingDir: ROOT,
    bundle: true,
    format: "esm",
    platform: "browser",
    target: "chrome120",
    // The writer of presentations imports these when it runs outside a page.
    external: ["node:fs", "node:https"],
    sourcemap: "linked",
    logLevel: "warning",
    ...options,
  };
}

/** Address of the compiler of custom charts, which pages load with the first such chart. */
export const VEGA_CHUNK_PATH = "/dist/vegaChunk.js";

export function vegaChunkBundle(options) {
  return pageBundle({ entryPoints: ["src/chart/custom/vegaChunk.ts"], minify: true, ...options });
}
