// Fonts that draw symbols in place of letters. Other computers may lack them, and only PowerPoint reads their letters
// so: texts get the characters that are these symbols in any font.

/** Fonts whose letters are drawn as symbols. */
export function isSymbolFont(typeface: string | undefined): boolean {
  return /^(?:wingdings|webdings|symbol)/i.test(typeface ?? "");
}

/** Replaces a character of a symbol font by one with the same look that other fonts have. */
export function symbolGlyph(char: string | undefined, typeface: string | undefined): string | undefined {
  if (!char) return undefined;
  const code = char.charCodeAt(0);
  const letter = isPrivate(char) ? String.fromCharCode(code - 0xf000) : char;
  return ALPHABETS.find(([name]) => name.test(typeface ?? ""))?.[1].get(letter);
}

/**
 * Replaces the symbols in a text whose ordinary letters are in another font. PowerPoint leaves the name of Wingdings on
 * words that were typed behind a symbol, where only a letter that stands alone is one.
 */
export function withSymbols(text: string, typeface: string | undefined): string {
  const isWingdings = !/^symbol/i.test(typeface ?? "");
  return text.replace(/(?<!\p{L})[^\0-~](?!\p{L})|[\uf000-\uf0ff]/gu, (char) =>
    isWingdings || isPrivate(char) ? (symbolGlyph(char, typeface) ?? char) : char,
  );
}

/** Some files write the letters of these fonts in a range without a meaning of its own. */
function isPrivate(char: string): boolean {
  return char >= "\uf000" && char <= "\uf0ff";
}

/** The alphabet of Symbol, from "!" to "~" and from the no-break space on. */
const SYMBOL_LETTERS = new Map([
  ...lettersFrom(
    0x21,
    "!∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλµνοπθρστυϖωξψζ{|}∼",
  ),
  ...lettersFrom(
    0xa0,
    "€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…|—↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪ 〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭",
  ),
]);

function lettersFrom(code: number, symbols: string): [string, string][] {
  return Array.from(symbols, (symbol, i) => [String.fromCharCode(code + i), symbol]);
}

// Of these fonts, the letters that stand for marks, bullets and arrowheads.
const WEBDINGS_LETTERS = lettersOf("3456acgnr", "◄►▲▼✓□■●✗");
const WINGDINGS_2_LETTERS = lettersOf("OPQRST\x97\x98\x99\x9a\x9b\xa0\xa1\xa2\xa3\xae", "✗✓☒☑☒☒●●○○○▪■■□◆");
const WINGDINGS_3_LETTERS = lettersOf("pqtu|}", "▲▼◄►◂▸");

function lettersOf(letters: string, symbols: string) {
  return new Map(Array.from(letters, (letter, i) => [letter, symbols[i]]));
}

const WINGDINGS_LETTERS = new Map([
  ["l", "●"],
  ["n", "■"],
  ["q", "❑"],
  ["§", "▪"],
  ["v", "❖"],
  ["Ø", "➢"],
  ["ü", "✓"],
  ["ˇ", "✓"],
  ["û", "✗"],
  ["¨", "◻"],
  ["o", "◻"],
  ["·", "•"],
  ["à", "→"],
  ["ß", "←"],
  ["á", "↑"],
  ["â", "↓"],
  ["è", "➔"],
  ["ç", "⇐"],
  ["ó", "⇔"],
  ["ð", "⇨"],
  ["J", "☺"],
  ["K", "😐"],
  ["L", "☹"],
  ["«", "★"],
  ...lettersOf("éêëìíîãäåæñòï", "↑↓↖↗↙↘↖↗↙↘⇧⇩⇦"),
  ...lettersOf("ýþ¡mtu", "☒☑○❍◆◆"),
]);

const ALPHABETS: readonly [name: RegExp, letters: ReadonlyMap<string, string>][] = [
  [/^symbol/i, SYMBOL_LETTERS],
  [/^webdings/i, WEBDINGS_LETTERS],
  [/^wingdings ?2/i, WINGDINGS_2_LETTERS],
  [/^wingdings ?3/i, WINGDINGS_3_LETTERS],
  [/^wingdings/i, WINGDINGS_LETTERS],
];
