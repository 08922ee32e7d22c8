/** The tokens whose colour doesn't depend on the palette. */
export const NAMED_COLOR_TOKENS: Readonly<Record<string, string>> = {
  "pv:muted": "#CBD5E1",
  "pv:ink": "#0F172A",
  "pv:pos": "#16A34A",
  "pv:neg": "#DC2626",
};

/** The colours that a custom chart can name: those of the palette by number, and a few with a meaning. */
export const COLOR_TOKENS: readonly string[] = [
  ...["pv:1", "pv:2", "pv:3", "pv:4", "pv:5", "pv:6", "pv:7", "pv:8"],
  ...Object.keys(NAMED_COLOR_TOKENS),
];
