// Answers like the public web-font service, with the font packages that are installed here.
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { Refusal, type Route } from "./http";

/**
 * ES modules have no `require` of their own; this one looks packages up from this module's place.
 */
const { resolve } = createRequire(import.meta.url);
const WOFF2 = { "Content-Type": "font/woff2", "Cache-Control": "public, max-age=31536000" };

/**
 * `address` is called for each stylesheet request, so it needs an answer only then, not when the
 * routes are built.
 */
export function fontRoutes(address: () => string): Route[] {
  return [
    [
      "GET",
      /^\/fonts\/css2$/,
      ({ url }) => ({
        headers: { "Content-Type": "text/css; charset=utf-8" },
        body: url.searchParams
          .getAll("family")
          .flatMap((request) => familyRules(request, `${address()}/fonts/files`))
          .join("\n"),
      }),
    ],
    [
      "GET",
      /^\/fonts\/files\/([a-z0-9-]+)\/([a-z0-9-]+\.woff2)$/,
      ({ path: [font = "", file = ""] }) => {
        // The route's pattern lets no slash into `font` or `file`, so each stays one segment of
        // the path.
        const content = readPackageFile(font, `files/${file}`);
        if (!content) throw new Refusal(404, "This font isn't installed.");
        return { headers: WOFF2, body: content };
      },
    ],
  ];
}

/** Rules for a request such as "Open Sans:wght@400;700": none when the family isn't installed. */
function familyRules(request: string, files: string): string[] {
  const [family = "", axis = ""] = request.split(":");
  const font = family.toLowerCase().replaceAll(" ", "-");
  // The name is tested first, so one with dots or slashes never becomes part of a package path.
  const ranges = /^[a-z0-9-]+$/.test(font) && readPackageFile(font, "unicode.json");
  if (!ranges) return [];
  // Takes each run of digits: "wght@400;700" gives 400 and 700, a request without an axis gives
  // 400.
  const weights = axis.match(/\d+/g) ?? ["400"];
  return Object.entries<string>(JSON.parse(ranges.toString())).flatMap(([subset, range]) =>
    weights.flatMap((weight) => {
      const file = `${font}-${subset}-${weight}-normal.woff2`;
      // A weight that the package lacks for this subset gets no rule, so the stylesheet names only
      // files that can be read.
      if (!readPackageFile(font, `files/${file}`)) return [];
      return `/* ${subset} */
@font-face {
  font-family: '${family}';
  font-style: normal;
  font-weight: ${weight};
  font-display: swap;
  src: url(${files}/${font}/${file}) format('woff2');
  unicode-range: ${range};
}`;
    }),
  );
}

/**
 * An unknown package and a missing file both end as null, so callers need only one check.
 */
function readPackageFile(font: string, file: string): Buffer | null {
  try {
    return readFileSync(resolve(`@fontsource/${font}/${file}`));
  } catch {
    return null;
  }
}
