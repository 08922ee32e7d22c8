// The fonts that come with Plovinta. Documents refer to Inter by its plain name.
import { installStyles } from "./installStyles";

const VARIABLE = "100 900";

const FACES = [
  { family: "Inter Variable", file: "fonts/InterVariable-latin.woff2", weight: VARIABLE },
  { family: "Inter", file: "fonts/InterVariable-latin.woff2", weight: VARIABLE },
  { family: "Geist Variable", file: "fonts/GeistVariable-latin.woff2", weight: VARIABLE },
];

/** Charts are laid out for Arial's widths. In a system's wider fallback font their texts would collide. */
const ARIAL_SUBSTITUTES = [
  { family: "Arial", file: "fonts/Arimo-latin.woff2", weight: "400" },
  { family: "Arial", file: "fonts/ArimoBold-latin.woff2", weight: "700" },
];

/** Exists only when the page runs as part of a browser extension. */
declare const chrome: { runtime?: { getURL?: (path: string) => string } } | undefined;

export function injectFontFaces(doc: Document = document) {
  if (doc.getElementById("pv-font-faces")) return;
  const rules = [...FACES, ...(hasArial(doc) ? [] : ARIAL_SUBSTITUTES)].map(
    ({ family, file, weight }) =>
      `@font-face { font-family: "${family}"; src: url("${fontAddress(file)}") format("woff2"); font-weight: ${weight}; font-style: normal; font-display: swap; }`,
  );
  installStyles(doc, "pv-font-faces", rules.join("\n"));
}

function hasArial(doc: Document): boolean {
  const context = doc.createElement("canvas").getContext("2d");
  if (!context) return true;
  const widthIn = (families: string) => {
    context.font = `20px ${families}`;
    return context.measureText("illi").width;
  };
  return widthIn("Arial, monospace") !== widthIn("monospace");
}

function fontAddress(file: string) {
  const runtime = typeof chrome === "undefined" ? undefined : chrome.runtime;
  return runtime?.getURL ? runtime.getURL(file) : `/${file}`;
}
