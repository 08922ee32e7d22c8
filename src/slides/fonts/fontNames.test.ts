/*
 * Pins down how a font name from a slide becomes a CSS family list, a weight and a family to
 * request. The table tests resolveFontFamily alone; the second test chains slideFontFamilies,
 * hostedFontWeights and webFontCssUrl, from a slide to the address of its style sheet.
 */
import { expect, test } from "vitest";
import { DEFAULT_THEME } from "../../deck/model/factories";
import { hostedFontWeights, resolveFontFamily, slideFontFamilies } from "./fontNames";
import { webFontCssUrl } from "./webFonts";

// The weight word is found in any case, but the family left over must match the hosted set
// exactly: "open sans" doesn't, so that name stays whole and gets no weight.
test.each([
  ["Roboto Light", { css: '"Roboto", "Inter", "Arial", sans-serif', weight: 300, google: "Roboto" }],
  [
    "Open Sans SemiBold",
    { css: '"Open Sans", "Inter", "Arial", sans-serif', weight: 600, google: "Open Sans" },
  ],
  ["open sans semibold", { css: '"open sans semibold", "Inter", "Arial", sans-serif' }],
  ["Arial Black", { css: '"Arial Black", "Inter", "Arial", sans-serif' }],
  ["Calibri", { css: '"Calibri", "Carlito", "Inter", "Arial", sans-serif', google: "Carlito" }],
  [" Inter ", { css: '"Inter", "Arial", sans-serif' }],
  ["Aptos", { css: '"Aptos", "Inter", "Arial", sans-serif' }],
  ["serif", { css: 'serif, "Inter", "Arial", sans-serif' }],
  ['A"; color: red', { css: '"A\\"; color: red", "Inter", "Arial", sans-serif' }],
])("%s", (name, font) => expect(resolveFontFamily(name)).toEqual(font));

test("a slide asks for the fonts of its theme, its boxes and its runs, each once", () => {
  const frame = { id: "t", x: 0, y: 0, w: 10, h: 10 };
  const fonts = slideFontFamilies(
    {
      elements: [
        { kind: "text", ...frame, role: "body", text: "{12,f=Montserrat Medium:a}", style: {} },
        {
          kind: "table",
          ...frame,
          rows: [["{f=Segoe UI:b}"]],
          header: false,
          style: { fontFamily: "Futura" },
        },
      ],
    },
    DEFAULT_THEME,
  );
  expect([...fonts]).toEqual(["Inter", "Arial", "Montserrat Medium", "Futura", "Segoe UI"]);
  // Arial is requested as Arimo and Segoe UI as Open Sans. Medium adds 500 to the usual 400 and
  // 700.
  expect(webFontCssUrl(hostedFontWeights(fonts))).toMatch(
    /\?family=Arimo:wght@400;700&family=Montserrat:wght@400;500;700&family=Open\+Sans:wght@400;700&display=swap$/,
  );
  expect(webFontCssUrl(hostedFontWeights(["Inter", "Futura"]))).toBe("");
});
