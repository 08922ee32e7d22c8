// The design tokens: the one source of colours, shapes, type, shadows and motion for every style sheet.
import { injectFontFaces } from "./fontFaces";
import { installStyles } from "./installStyles";
import { ROLE_TOKENS } from "./tokens/roles";
import { BASE_TOKENS } from "./tokens/scales";

export const TOKENS_CSS = `:root {
${BASE_TOKENS.map(([name, value]) => `--pv-${name}: ${value};`).join("\n")}
}
:root {
${ROLE_TOKENS}
}
`;

/** Fonts and tokens, ahead of every other sheet so that those can override them. */
export function injectTokens(doc: Document = document) {
  injectFontFaces(doc);
  installStyles(doc, "pv-tokens", TOKENS_CSS, "first");
}
