import { installStyles } from "./installStyles";
import { injectTokens } from "./tokens";

export { injectFontFaces } from "./fontFaces";

/** Installs a module's style sheet once per document, after the design tokens. Cheap to call on every build. */
export function injectStyle(id: string, css: string, doc: Document = document) {
  injectTokens(doc);
  installStyles(doc, id, css);
}
