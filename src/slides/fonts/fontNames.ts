// Slides name fonts as presentations do: "Calibri", "Roboto Light". These functions say how a page draws such a
// name and which family it asks the web-font service for.
import type { Slide, SlideElement, Theme } from "../../deck/model/schemas";
import { fontSubstitute } from "../../kernel/text/fontSubstitutes";

export interface ResolvedFont {
  /** A list for the CSS property font-family. */
  css: string;
  /** Read from a name such as "Roboto Light". */
  weight?: number;
  /** The family that the web-font service has. */
  google?: string;
}

/** Weights by family, in the order in which the families were met. */
export type FontRequest = Map<string, Set<number>>;

const WEIGHT_SUFFIXES: [RegExp, number][] = [
  [/\s+(?:thin|hairline)$/i, 100],
  [/\s+(?:extra|ultra) ?light$/i, 200],
  [/\s+light$/i, 300],
  [/\s+medium$/i, 500],
  [/\s+(?:semi|demi) ?bold$/i, 600],
  [/\s+(?:extra|ultra) ?bold$/i, 800],
  [/\s+(?:black|heavy)$/i, 900],
];

const HOSTED_FONT_FAMILIES = new Set(
  `Inter, Inter Tight, Roboto, Roboto Condensed, Roboto Mono, Rubik, Exo 2, Open Sans, Lato, Montserrat, Poppins,
  Source Sans 3, Work Sans, DM Sans, IBM Plex Sans, Nunito, Nunito Sans, Playfair Display, Merriweather, Lora,
  Barlow, Manrope, Space Grotesk, Arimo, Carlito, Caladea, Tinos, Cousine, Gelasio, Oswald, Raleway, PT Sans,
  Noto Sans, Fira Sans, Mulish, Karla, Libre Franklin, Public Sans, Heebo, Outfit`.split(/,\s+/),
);

const resolved = new Map<string, ResolvedFont>();

export function resolveFontFamily(name: string): ResolvedFont {
  let font = resolved.get(name);
  if (!font) {
    font = resolveFont(name.trim());
    resolved.set(name, font);
  }
  return font;
}

function resolveFont(name: string): ResolvedFont {
  const { family, weight } = splitWeight(name);
  const substitute = fontSubstitute(family);
  const hosted = HOSTED_FONT_FAMILIES.has(family) ? family : substitute;
  const stack = new Set([family, substitute, "Inter", "Arial", "sans-serif"]);
  const font: ResolvedFont = {
    css: [...stack]
      .filter((entry) => entry !== undefined)
      .map(cssName)
      .join(", "),
  };
  if (weight) font.weight = weight;
  // Inter comes with the application.
  if (hosted && hosted !== "Inter") font.google = hosted;
  return font;
}

/** Whether the web-font service has the family, so that a page shows it on any computer. */
export function isWebFont(name: string): boolean {
  return HOSTED_FONT_FAMILIES.has(splitWeight(name).family);
}

/** Only families that come in these weights lose the word: "Arial Black" is a font of its own. */
function splitWeight(name: string): { family: string; weight?: number } {
  for (const [suffix, weight] of WEIGHT_SUFFIXES) {
    const family = name.replace(suffix, "");
    if (family !== name && HOSTED_FONT_FAMILIES.has(family)) return { family, weight };
  }
  return { family: name };
}

/** Generic families, such as sans-serif, only count without quotes. */
function cssName(name: string): string {
  return /^[a-z-]+$/.test(name) ? name : `"${name.replace(/["\\]/g, "\\$&")}"`;
}

export function hostedFontWeights(names: Iterable<string>): FontRequest {
  const request: FontRequest = new Map();
  for (const name of names) {
    const { google, weight } = resolveFontFamily(name);
    if (!google) continue;
    const weights = request.get(google) ?? new Set([400, 700]);
    if (weight) weights.add(weight);
    request.set(google, weights);
  }
  return request;
}

/** Every font that a slide names, its theme's first. */
export function slideFontFamilies(slide: Pick<Slide, "elements">, theme: Theme): Set<string> {
  const names = [theme.fontHeading, theme.fontBody, ...slide.elements.flatMap(elementFonts)];
  return new Set(names.filter((name) => name !== undefined));
}

function elementFonts(element: SlideElement): (string | undefined)[] {
  switch (element.kind) {
    case "text":
      return [element.style.fontFamily, ...runFonts(element.text)];
    case "shape":
      return [element.textStyle?.fontFamily, ...runFonts(element.text ?? "")];
    case "table":
      return [element.style.fontFamily, ...element.rows.flat().flatMap(runFonts)];
    default:
      return [];
  }
}

/** The fonts in the inline markup of a text. */
function runFonts(text: string): string[] {
  return text.includes("f=") ? [...text.matchAll(/f=([^,:{}]+)/g)].map(([, font]) => font.trim()) : [];
}
