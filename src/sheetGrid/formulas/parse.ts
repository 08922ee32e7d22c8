import { isFigure } from "../figureText";

export type SheetError = "#ERROR!" | "#DIV/0!" | "#REF!" | "#CYCLE!";

/** Ends the evaluation of a formula; the cell shows the code. */
export class FormulaError extends Error {
  override readonly name = "FormulaError";
  readonly code: SheetError;

  constructor(code: SheetError) {
    super(code);
    this.code = code;
  }
}

const SINGLE_CHAR_TOKENS = {
  "+": "PLUS",
  "-": "MINUS",
  "*": "STAR",
  "/": "SLASH",
  "(": "LPAREN",
  ")": "RPAREN",
  ",": "COMMA",
  ":": "COLON",
} as const;

export interface FormulaToken {
  type: "NUM" | "IDENT" | (typeof SINGLE_CHAR_TOKENS)[keyof typeof SINGLE_CHAR_TOKENS];
  value: string;
}

const WORD = /[\p{L}\d]*\p{L}[\p{L}\d]*\(?/gu;
const CELL_OR_FUNCTION = /^(?:[A-Z]+\d+|[A-Z]+\()$/i;

/** "+A1" is a formula like "=A1", while "+5%" is a figure, and "+Price", "= EBIT 25" and "+/– %" are names. */
export function isFormula(raw: string): boolean {
  if (raw[0] !== "=" && raw[0] !== "+") return false;
  if (raw[0] === "+" && (isFigure(raw) || /^\+\s*[^\s\p{L}\d(-]/u.test(raw))) return false;
  const words = /^(?:\+|.\s)/.test(raw) ? (raw.match(WORD) ?? []) : [];
  return words.every((word) => CELL_OR_FUNCTION.test(word));
}

/** `body` is the formula without its first character. Throws a `FormulaError` at a stray character. */
export function tokenize(body: string): FormulaToken[] {
  return Array.from(body.matchAll(/(\d+(?:\.\d+)?)|([A-Za-z][A-Za-z\d]*)|\S/g), ([value, number, name]) => {
    if (number) return { type: "NUM", value };
    if (name) return { type: "IDENT", value };
    if (isOperator(value)) return { type: SINGLE_CHAR_TOKENS[value], value };
    throw new FormulaError("#ERROR!");
  });
}

/** Completes "=SUM(A1:A3". Texts that are no formula stay as they are. */
export function closeUnbalancedParens(raw: string): string {
  if (!isFormula(raw)) return raw;
  const open = raw.split("(").length - raw.split(")").length;
  return raw + ")".repeat(Math.max(0, open));
}

const isOperator = (char: string): char is keyof typeof SINGLE_CHAR_TOKENS => char in SINGLE_CHAR_TOKENS;
