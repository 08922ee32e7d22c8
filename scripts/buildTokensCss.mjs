// The style sheet file that small pages link: the design tokens, a document base and the buttons.
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { build } from "esbuild";
import { pageBundle } from "./bundle.mjs";

/** Writes the sheet to `file`, such as "dist/app/tokens.css". */
export async function buildTokensCss(file) {
  const { outputFiles } = await build(
    pageBundle({ entryPoints: ["src/ui/style/pageStyles.ts"], write: false, sourcemap: false }),
  );
  const { PAGE_STYLES } = await import(`data:text/javascript,${encodeURIComponent(outputFiles[0].text)}`);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, PAGE_STYLES);
}
