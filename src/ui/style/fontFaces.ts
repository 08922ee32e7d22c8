// The two variable fonts that Plovinta brings along. Documents know Inter by its plain name.
import { installStyles } from "./installStyles";

const FACES = [
  { family: "Inter Variable", file: "fonts/InterVariable-latin.woff2" },
  { family: "Inter", file: "fonts/InterVariable-latin.woff2" },
  { family: "Geist Variable", file: "fonts/GeistVariable-latin.woff2" },
];

/** Only there when the page runs as part of a browser extension. */
declare const chrome: { runtime?: { getURL?: (path: string) => string } } | undefined;

export function injectFontFaces(doc: Document = document) {
  if (doc.getElementById("pv-font-faces")) return;
  const rules = FACES.map(
    ({ family, file }) =>
      `@font-face { font-family: "${family}"; src: url("${fontAddress(file)}") format("woff2"); font-weight: 100 900; font-style: normal; font-display: swap; }`,
  );
  installStyles(doc, "pv-font-faces", rules.join("\n"));
}

function fontAddress(file: string) {
  const runtime = typeof chrome === "undefined" ? undefined : chrome.runtime;
  return runtime?.getURL ? runtime.getURL(file) : `/${file}`;
}
