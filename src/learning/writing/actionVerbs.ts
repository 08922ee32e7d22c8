/**
 * Tells whether a word is one of a fixed list of verbs, in its base form or a regular inflection.
 * A word that isn't listed itself is cut back by each ending rule in turn, and one hit is enough.
 * Irregular forms such as "grew" aren't found.
 */
const ACTION_VERBS: ReadonlySet<string> = new Set(
  `accelerate achieve add address adopt align allocate analyse analyze avoid beat boost build buy capture change
  choose close combine complete consolidate continue cut deliver demand deploy develop diversify double drive drop
  eliminate enable enter exceed exit expand extend fall fix focus fund gain generate grow halve hedge hold identify
  improve increase invest launch lead lift limit lose maintain make manage meet migrate move offset open optimise
  optimize outperform own pay plan prioritise prioritize protect raise reach rebuild recover reduce reinforce remain
  remove replace require reset reshape restore retain return rise scale secure sell shift shrink simplify slow split
  stabilise stabilize start stay stop streamline strengthen support switch take target test trim triple turn unlock
  use widen win`.split(/\s+/),
);

/** The ways in which an inflected form may lead back to its verb. */
const STEMS: readonly (readonly [ending: RegExp, replacement: string])[] = [
  [/ie[sd]$/, "y"],
  [/e[sd]$/, ""],
  [/[sd]$/, ""],
  [/ing$/, ""],
  [/ing$/, "e"],
  [/(.)\1(?:ed|ing)$/, "$1"],
];

export function isActionVerb(word: string): boolean {
  const letters = word.toLowerCase().replace(/[^a-z]/g, "");
  if (letters.length < 3) return false;
  // "cutting" becomes "cutt" and "cutte", then "cut" by the doubled-letter rule, which is listed.
  // A rule that doesn't match leaves the word as it was.
  return (
    ACTION_VERBS.has(letters) || STEMS.some(([ending, by]) => ACTION_VERBS.has(letters.replace(ending, by)))
  );
}
