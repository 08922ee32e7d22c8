// The only list of words for thousands, millions and so on. Patterns and other lists are made from it.

const WORDS: readonly [power: number, english: string, others: string][] = [
  [3, "k thousand thousands", "t tsd tausend tys"],
  [6, "m mn million millions", "mio mln millionen"],
  [9, "b bn billion billions", "md mds mld mrd milliard milliards milliarden"],
  [12, "tn trillion trillions", "trn"],
];
const POWERS = new Map(
  WORDS.flatMap(([power, ...words]) =>
    words.flatMap((list) => list.split(" ").map((word): [string, number] => [word, power])),
  ),
);

/** These are for patterns that ignore the case. */
export const MAGNITUDE = `(?:${[...POWERS.keys()].join("|")})`;
export const ENGLISH_MAGNITUDE = `(?:${WORDS.map(([, english]) => english.replaceAll(" ", "|")).join("|")})`;
export const OTHER_MAGNITUDE = `(?:${WORDS.map(([, , others]) => others.replaceAll(" ", "|")).join("|")})`;

/** 6 for "m" and "Mio"; undefined for words that name no magnitude. A small "t" is a tonne. */
export const powerOf = (word: string): number | undefined =>
  word === "t" ? undefined : POWERS.get(word.toLowerCase());
