// A picture made of markup sees none of the page's fonts: those it uses travel inside it.
import { dataUrlOfBlob } from "../../platform/dataUrls";

const FETCH_TIMEOUT_MS = 4000;

/** The font-face rules that the texts of a drawing need, with their files inside; empty when there are none. */
export async function pageFontFaceCss(drawing: Element): Promise<string> {
  const lists = fontListsIn(drawing);
  if (lists.length === 0) return "";
  const characters = [...new Set(drawing.textContent)].map((character) => character.codePointAt(0) ?? 0);
  const sheets = await Promise.all([...document.styleSheets].map(fontFacesOf));
  const faces = sheets
    .flat()
    .filter(({ style }) => coversAny(style.getPropertyValue("unicode-range"), characters));
  // Every byte of a picture is parsed while the page waits: fallbacks stay out, and so does a face that two sheets have.
  const offered = new Set(faces.map(({ style }) => familyName(style)));
  const used = lists.map((families) => families.find((family) => offered.has(family)));
  const needed = faces.filter(({ style }) => used.includes(familyName(style)));
  const rules = await Promise.all(needed.map(withFilesInside));
  return [...new Set(rules)].filter(Boolean).join("\n");
}

/** Each list of families that an element names, in lower case. */
function fontListsIn(drawing: Element): string[][] {
  const lists = [drawing, ...drawing.querySelectorAll("[font-family], [style]")].flatMap((element) => {
    if (!(element instanceof HTMLElement || element instanceof SVGElement)) return [];
    const { style } = element;
    // Bullets get their fonts through custom properties.
    const custom = [...style]
      .filter((name) => name.startsWith("--"))
      .map((name) => style.getPropertyValue(name));
    return [style.fontFamily || element.getAttribute("font-family") || "", ...custom].filter(Boolean);
  });
  return [...new Set(lists)].map((list) => list.split(",").map(bareName));
}

const bareName = (family: string) =>
  family
    .trim()
    .replace(/^["']|["']$/g, "")
    .toLowerCase();

const familyName = (style: FontFaceRule["style"]) => bareName(style.getPropertyValue("font-family"));

/** Whether a list such as "U+0-FF, U+4??" holds one of the characters. Without a list, a font is for all. */
function coversAny(ranges: string, characters: readonly number[]): boolean {
  if (!ranges) return true;
  return ranges.split(",").some((range) => {
    const [first, last = first] = range.trim().replace(/^u\+/i, "").split("-");
    const from = Number.parseInt(first.replaceAll("?", "0"), 16);
    const to = Number.parseInt(last.replaceAll("?", "F"), 16);
    return characters.some((character) => character >= from && character <= to);
  });
}

interface FontFaceRule {
  cssText: string;
  style: CSSFontFaceRule["style"];
  /** Base of the relative addresses in the rule. */
  base: string;
}

async function fontFacesOf(sheet: CSSStyleSheet): Promise<FontFaceRule[]> {
  const base = sheet.href ?? document.baseURI;
  const rules = readableRules(sheet) ?? (await foreignRules(base));
  return rules
    .filter((rule) => rule instanceof CSSFontFaceRule)
    .map(({ cssText, style }) => ({ cssText, style, base }));
}

/** Nothing for a sheet from another address, whose rules a page may not read. */
function readableRules(sheet: CSSStyleSheet): CSSRule[] | undefined {
  try {
    return [...sheet.cssRules];
  } catch {
    return undefined;
  }
}

const foreignRules = keptWhenLoaded(async (address: string): Promise<CSSRule[]> => {
  const sheet = new CSSStyleSheet();
  await sheet.replace(await (await fetchFile(address)).text());
  return [...sheet.cssRules];
}, []);

/** Nothing when none of the rule's files can be had. */
async function withFilesInside({ cssText, base }: FontFaceRule): Promise<string | undefined> {
  const references = new Set([...cssText.matchAll(FILE_REFERENCE)].map(([, address]) => address));
  const files = new Map<string, string>();
  for (const reference of references) {
    const file = reference.startsWith("data:")
      ? reference
      : await fetchFontDataUrl(new URL(reference, base).href);
    if (!file) continue;
    if (file !== reference) await unpackFont(file);
    files.set(reference, file);
  }
  if (files.size === 0) return undefined;
  return cssText.replace(FILE_REFERENCE, (whole, address: string) => {
    const file = files.get(address);
    return file ? `url("${file}")` : whole;
  });
}

const FILE_REFERENCE = /url\(\s*["']?([^"')]+)["']?\s*\)/g;

const fetchFontDataUrl = keptWhenLoaded(async (address: string): Promise<string | undefined> => {
  const file = await (await fetchFile(address)).blob();
  const dataUrl = await dataUrlOfBlob(file.type ? file : new Blob([file], { type: "font/woff2" }));
  // A file that is no font is left out.
  await unpackFont(dataUrl);
  return dataUrl;
}, undefined);

/**
 * Pictures are drawn without waiting for the fonts inside them, unless the page has just loaded the same files: the
 * browser forgets them after some minutes.
 */
async function unpackFont(dataUrl: string) {
  unpackedFonts.set(dataUrl, await new FontFace("pv-embedded", `url("${dataUrl}")`).load());
}

const unpackedFonts = new Map<string, FontFace>();

async function fetchFile(address: string): Promise<Response> {
  const response = await fetch(address, { signal: AbortSignal.timeout(FETCH_TIMEOUT_MS) });
  if (!response.ok) throw new Error(`${address}: HTTP ${response.status}`);
  return response;
}

/** Loads each address once for the life of the page. A failed one gives `fallback`, and is tried again next time. */
function keptWhenLoaded<Content>(load: (address: string) => Promise<Content>, fallback: Content) {
  const loads = new Map<string, Promise<Content>>();
  return (address: string): Promise<Content> => {
    const started =
      loads.get(address) ??
      load(address).catch((error) => {
        console.warn("[chart export] a font is left out of the picture", error);
        loads.delete(address);
        return fallback;
      });
    loads.set(address, started);
    return started;
  };
}
