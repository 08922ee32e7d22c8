import { endpoints } from "../deck/session/endpoints";
import { type FontRequest, hostedFontWeights } from "./fontNames";

/** The font that pages show as "Inter". */
const APP_FONT_FILE = "/fonts/InterVariable-latin.woff2";

const requested = new Set<string>();

/** Asks the page to load the named fonts as far as the web-font service has them. */
export function requestWebFonts(names: Iterable<string>) {
  const url = webFontCssUrl(hostedFontWeights(names));
  if (!url || requested.has(url) || typeof document === "undefined") return;
  requested.add(url);
  const link = document.createElement("link");
  link.rel = "stylesheet";
  link.href = url;
  document.head.append(link);
}

/** Empty when nothing is requested. */
export function webFontCssUrl(request: FontRequest): string {
  if (request.size === 0) return "";
  const families = [...request].map(([family, weights]) => {
    const sorted = [...weights].sort((a, b) => a - b);
    return `family=${family.replaceAll(" ", "+")}:wght@${sorted.join(";")}`;
  });
  return `${endpoints.webFonts}?${families.join("&")}&display=swap`;
}

const inlined = new Map<string, Promise<string>>();

/** Font-face rules with their files inside, for pictures that are drawn outside the page. Empty on failure. */
export function inlineWebFontCss(names: Iterable<string>): Promise<string> {
  const url = webFontCssUrl(hostedFontWeights(names));
  if (!url) return Promise.resolve("");
  return keep(inlined, url, () => fetchInlineCss(url));
}

const embedded = new Map<string, Promise<string>>();

/** The font-face rule of Inter with its file inside. Empty on failure. */
export function embeddedFontCss(): Promise<string> {
  return keep(embedded, APP_FONT_FILE, async () => {
    const file = await fetchDataUrl(APP_FONT_FILE);
    return `@font-face { font-family: "Inter"; font-style: normal; font-weight: 100 900; src: url(${file}) format("woff2"); }`;
  });
}

/** Loads once for the life of the page; after a failure, again at the next call. */
function keep(
  store: Map<string, Promise<string>>,
  key: string,
  load: () => Promise<string>,
): Promise<string> {
  let css = store.get(key);
  if (!css) {
    css = load().catch((error) => {
      console.warn("[slides] fonts not embedded", error);
      store.delete(key);
      return "";
    });
    store.set(key, css);
  }
  return css;
}

async function fetchInlineCss(url: string): Promise<string> {
  const css = latinRules(await (await fetchFile(url)).text());
  const addresses = new Set([...css.matchAll(FILE_REFERENCE)].map(([, address]) => address));
  const files = new Map(
    await Promise.all([...addresses].map(async (address) => [address, await fetchDataUrl(address)] as const)),
  );
  return css.replace(FILE_REFERENCE, (_, address: string) => `url(${files.get(address)})`);
}

const FILE_REFERENCE = /url\(\s*["']?(https?:\/\/[^"')\s]+)["']?\s*\)/g;

/** The service names the character set of each rule in a comment before it. */
function latinRules(css: string): string {
  const rules = css.split(/(?=\/\*\s*[\w-]+\s*\*\/)/);
  return rules.filter((rule) => /^\/\*\s*latin(?:-ext)?\s*\*\//.test(rule)).join("\n");
}

async function fetchDataUrl(address: string): Promise<string> {
  const response = await fetchFile(address);
  const bytes = new Uint8Array(await response.arrayBuffer());
  let binary = "";
  for (let i = 0; i < bytes.length; i += 32768) {
    binary += String.fromCharCode(...bytes.subarray(i, i + 32768));
  }
  return `data:${response.headers.get("content-type") ?? "font/woff2"};base64,${btoa(binary)}`;
}

async function fetchFile(address: string): Promise<Response> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${address}: HTTP ${response.status}`);
  return response;
}
