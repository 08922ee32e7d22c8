import { endpoints } from "../../platform/session/endpoints";
import { type FontRequest, hostedFontWeights } from "./fontNames";

/** An export doesn't wait any longer for fonts. */
const PATIENCE_MS = 4000;

/** Promises by the address of a style sheet; each settles when the sheet is loaded or has failed. */
const requested = new Map<string, Promise<void>>();

/** Asks the page to load the named fonts as far as the web-font service has them. */
export function requestWebFonts(names: Iterable<string>) {
  const url = webFontCssUrl(hostedFontWeights(names));
  if (!url || requested.has(url) || typeof document === "undefined") return;
  const link = document.createElement("link");
  link.rel = "stylesheet";
  link.href = url;
  requested.set(
    url,
    new Promise((resolve) => {
      link.onload = link.onerror = () => resolve();
    }),
  );
  document.head.append(link);
}

/** The page has all fonts that were requested so far, or they won't come in time. */
export function webFontsLoaded(): Promise<unknown> {
  const loaded = Promise.all(requested.values()).then(() => document.fonts.ready);
  return Promise.race([loaded, new Promise((resolve) => setTimeout(resolve, PATIENCE_MS))]);
}

/** Settles when the fonts that this markup names, and that are still on their way, have come or failed. */
export function fontsArriving(markup: string): Promise<unknown> | undefined {
  if (document.fonts.status !== "loading") return undefined;
  const awaited = [...document.fonts].filter(
    ({ status, family }) => status === "loading" && markup.includes(family),
  );
  return awaited.length > 0 ? Promise.allSettled(awaited.map(({ loaded }) => loaded)) : undefined;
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
