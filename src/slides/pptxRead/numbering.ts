// The numbers and letters that a file's program counts out before paragraphs. Lists of a deck count 1, 2, 3; all
// others are written into the text.
import { romanNumeral } from "../../base/romanNumeral";
import { itemNumbers } from "../../deck/model/bullets";
import type { Bullet } from "./bulletStyles";

export interface Counted {
  level: number;
  bullet?: Bullet;
  isVisible: boolean;
}

/** The bullet or number before each paragraph: "a)", "IV.", "•"; undefined where there is none. */
export function writtenBullets(paragraphs: readonly Counted[]): (string | undefined)[] {
  const counts: { type: string; start: number; count: number }[] = [];
  return paragraphs.map(({ level, bullet, isVisible }) => {
    if (!isVisible) return undefined;
    // Deeper levels count anew below the next item.
    counts.length = Math.min(counts.length, level + 1);
    if (bullet?.kind !== "auto") {
      counts.length = Math.min(counts.length, level);
      return bullet && (bullet.char ?? "•");
    }
    const { type, start } = bullet.numbering ?? { type: "arabicPeriod", start: 1 };
    const last = counts[level];
    const isSetAnew = start !== 1 && start !== last?.start;
    const count = last?.type === type && !isSetAnew ? last.count + 1 : start;
    counts[level] = { type, start, count };
    return numberText(type, count);
  });
}

export interface ListLine {
  level: number;
  /** The line has no bullet of the list. */
  plain: boolean;
  /** What stands before a numbered line in the file. */
  number?: string;
}

/** The number with which a list of the deck begins to show the same numbers; undefined if none of them does. */
export function firstNumber(lines: readonly ListLine[]): number | undefined {
  const first = Number.parseInt(lines.find(({ level, number }) => level === 0 && number)?.number ?? "1", 10);
  const numbers = itemNumbers(lines, { firstNumber: first });
  return lines.every(({ number }, i) => !number || number === `${numbers[i]}.`) ? first : undefined;
}

/** `type` as files name it: "alphaLcParenR" for "a)". */
function numberText(type: string, count: number): string {
  const number = numeral(type, count);
  if (type.endsWith("ParenBoth")) return `(${number})`;
  if (type.endsWith("ParenR")) return `${number})`;
  return type.endsWith("Plain") ? number : `${number}.`;
}

function numeral(type: string, count: number): string {
  if (type.startsWith("alpha")) return inCase(type, letters(count));
  return type.startsWith("roman") ? inCase(type, romanNumeral(count).toLowerCase()) : String(count);
}

const inCase = (type: string, text: string) => (/^[a-z]+Uc/.test(type) ? text.toUpperCase() : text);

/** a to z, then aa, bb and so on. */
function letters(count: number): string {
  const letter = String.fromCharCode(97 + ((count - 1) % 26));
  return letter.repeat(Math.ceil(count / 26));
}
