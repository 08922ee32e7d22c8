// Texts in page tests measure the same on every machine: the families that charts, slides and the
// interface name first are loaded from packages, whatever the machine has installed.

import arimoUrl from "@fontsource/arimo/files/arimo-latin-400-normal.woff2?url";
import arimoBoldUrl from "@fontsource/arimo/files/arimo-latin-700-normal.woff2?url";
import carlitoUrl from "@fontsource/carlito/files/carlito-latin-400-normal.woff2?url";
import carlitoBoldUrl from "@fontsource/carlito/files/carlito-latin-700-normal.woff2?url";
import interUrl from "@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url";

const faces: [family: string, url: string, weight: string][] = [
  ["Aptos", carlitoUrl, "400"],
  ["Aptos", carlitoBoldUrl, "700"],
  ["Calibri", carlitoUrl, "400"],
  ["Calibri", carlitoBoldUrl, "700"],
  ["Arial", arimoUrl, "400"],
  ["Arial", arimoBoldUrl, "700"],
  ["Inter Variable", interUrl, "100 900"],
];

await Promise.all(
  faces.map(async ([family, url, weight]) => {
    document.fonts.add(await new FontFace(family, `url(${url})`, { weight }).load());
  }),
);

// Test files follow each other in one browser profile: none may find the decks and styles of the one before.
localStorage.clear();
for (const { name } of await indexedDB.databases()) if (name) indexedDB.deleteDatabase(name);
