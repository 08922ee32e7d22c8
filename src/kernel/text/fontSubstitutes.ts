/** By the family in lower case. */
const FONT_SUBSTITUTES = new Map([
  ["arial", "Arimo"],
  ["helvetica", "Arimo"],
  ["helvetica neue", "Arimo"],
  ["calibri", "Carlito"],
  ["calibri light", "Carlito"],
  ["cambria", "Caladea"],
  ["times new roman", "Tinos"],
  ["courier new", "Cousine"],
  ["aptos", "Inter"],
  ["aptos display", "Inter"],
  ["segoe ui", "Open Sans"],
  ["verdana", "DejaVu Sans"],
  ["georgia", "Gelasio"],
]);

/** A free font of the same or similar measures, for machines that lack the named one. */
export function fontSubstitute(family: string): string | undefined {
  return FONT_SUBSTITUTES.get(family.toLowerCase());
}
