// A bulleted text box has one bullet a line: leading tabs give its level, a word joiner after them leaves the
// bullet out.
import type { TextBoxStyle, TextRole, Theme } from "./schemas";

/** Marks a line of a bulleted box that has no bullet. */
export const PLAIN_LINE_MARK = "\u2060";
/** Breaks a line inside a paragraph. */
export const LINE_SEPARATOR = "\u2028";
export const MAX_BULLET_LEVEL = 8;
/** Additional indent of each level, unless the style sets its own. */
export const BULLET_LEVEL_STEP = 18;
export const DEFAULT_BULLET_HANG = 13;

/** Where no level has a glyph of its own, `slides/render/slideStyles.ts` draws bullets as shapes instead. */
export const BULLET_GLYPHS: Readonly<Record<NonNullable<TextBoxStyle["bulletStyle"]>, string>> = {
  circle: "•",
  square: "▪",
  dash: "–",
  number: "1.",
  none: "",
};

export interface BulletLine {
  level: number;
  text: string;
  /** The line has no bullet. */
  plain: boolean;
}

/** How one bullet level looks. `bullet` is where the bullet stands, `hang` the way from there to the text. */
export interface BulletLook {
  bullet: number;
  hang: number;
  fontSize?: number;
  char?: string;
  color?: string;
  font?: string;
  size?: number;
}

export function parseBulletLine(line: string): BulletLine {
  const tabs = line.length - line.replace(/^\t+/, "").length;
  const rest = line.slice(tabs);
  const plain = rest.startsWith(PLAIN_LINE_MARK);
  return { level: Math.min(tabs, MAX_BULLET_LEVEL), text: plain ? rest.slice(1) : rest, plain };
}

export function bulletLine(level: number, text: string): string {
  return "\t".repeat(Math.min(Math.max(level, 0), MAX_BULLET_LEVEL)) + text;
}

/**
 * The numbers that a numbered list shows. Each level counts by itself, and anew below every shallower line; lines
 * without a bullet have no number. The outermost level may begin later than with 1.
 */
export function itemNumbers(
  lines: readonly Pick<BulletLine, "level" | "plain">[],
  { firstNumber = 1 }: Pick<TextBoxStyle, "firstNumber"> = {},
): (number | undefined)[] {
  const counts = [firstNumber - 1];
  return lines.map(({ level, plain }) => {
    counts.length = Math.min(counts.length, level + 1);
    if (plain) return undefined;
    counts[level] = (counts[level] ?? 0) + 1;
    return counts[level];
  });
}

/** Whether a level shows numbers: levels with a glyph of their own show that in numbered lists too. */
export function showsNumbers(style: TextBoxStyle | undefined, level: number): boolean {
  return style?.bulletStyle === "number" && !bulletLevelStyle(style, level).char;
}

export function hasBullets(role: TextRole, style: TextBoxStyle | undefined): boolean {
  return role === "bullets" || style?.bullets === true;
}

export function bulletLevelStyle(style: TextBoxStyle | undefined, level: number): BulletLook {
  const own = level > 0 ? style?.levels?.[level - 1] : undefined;
  const base = style?.bulletIndent ?? 0;
  return {
    bullet: level > 0 ? (own?.indent ?? base + BULLET_LEVEL_STEP * level) : base,
    hang: own?.hang ?? style?.indent ?? DEFAULT_BULLET_HANG,
    fontSize: own?.fontSize ?? style?.fontSize,
    char: own?.bulletChar ?? style?.bulletChar,
    color: own?.bulletColor ?? style?.bulletColor,
    font: own?.bulletFont ?? style?.bulletFont,
    size: own?.bulletSize ?? style?.bulletSize,
  };
}

export function resolveBulletColor(
  style: Pick<TextBoxStyle, "bulletColor" | "color"> | undefined,
  theme: Theme,
): string {
  const choice = style?.bulletColor ?? "text";
  if (choice === "text") return style?.color ?? theme.colors.text;
  if (choice === "accent" || choice === "muted") return theme.colors[choice];
  return choice;
}
