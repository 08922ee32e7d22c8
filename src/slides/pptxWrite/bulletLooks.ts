import {
  BULLET_GLYPHS,
  type BulletLine,
  bulletLevelStyle,
  itemNumbers,
  resolveBulletColor,
  showsNumbers,
} from "../../deck/model/bullets";
import type { TextBoxStyle, Theme } from "../../deck/model/schemas";
import type { BulletLook } from "./exportRecords";
import { exportTypeface, toPptxColor } from "./pptxUnits";

/** Stands for the small square of slides. The size is relative to the text. */
const SQUARE = { char: "■", size: 0.7 };

/** The first private character; each look of a deck gets the next one. */
const FIRST_CODE = 0xe000;

/** How the bullets of one level look. A number begins at `startAt` where the file's program would begin anew. */
export function bulletLook(
  looks: Map<string, BulletLook>,
  style: TextBoxStyle,
  level: number,
  theme: Theme,
  startAt = 1,
): BulletLook {
  const { bullet } = bulletLevelStyle(style, level);
  return knownLook(looks, bulletXml(style, level, theme, startAt), bullet, bulletHang(style, level));
}

/** A line without a bullet is indented like the bullets of its level. */
export function plainLineLook(
  looks: Map<string, BulletLook>,
  style: TextBoxStyle,
  level: number,
): BulletLook {
  return knownLook(looks, "<a:buNone/>", bulletLevelStyle(style, level).bullet, style.hanging ?? 0);
}

/**
 * PowerPoint counts the items of a level anew after a line without a bullet, slides count on: for each line, the
 * number that its run of items begins with.
 */
export function numberStarts(
  lines: readonly Pick<BulletLine, "level" | "plain">[],
  style?: TextBoxStyle,
): (number | undefined)[] {
  const numbers = itemNumbers(lines, style);
  const starts: (number | undefined)[] = [];
  return lines.map(({ level, plain }, i) => {
    starts.length = Math.min(starts.length, plain ? level : level + 1);
    if (plain) return undefined;
    starts[level] ??= numbers[i];
    return starts[level];
  });
}

/** Equal looks are one record. */
function knownLook(looks: Map<string, BulletLook>, xml: string, bullet: number, hang: number): BulletLook {
  const key = `${xml}|${bullet}|${hang}`;
  let known = looks.get(key);
  if (!known) {
    const code = (FIRST_CODE + looks.size).toString(16).toUpperCase();
    known = { code, xml, marL: bullet + hang, hang };
    looks.set(key, known);
  }
  return known;
}

function bulletXml(style: TextBoxStyle, level: number, theme: Theme, startAt: number): string {
  const look = bulletLevelStyle(style, level);
  const { bulletStyle = "circle" } = style;
  const glyph = bulletStyle === "square" ? SQUARE : { char: BULLET_GLYPHS[bulletStyle], size: 1 };
  const color = toPptxColor(resolveBulletColor({ ...style, bulletColor: look.color }, theme))?.color;
  const isNumber = showsNumbers(style, level);
  const size = look.size ?? (look.char || isNumber ? 1 : glyph.size);
  // The format allows from a quarter to four times the text's size.
  const percent = Math.round(Math.min(4, Math.max(0.25, size)) * 100000);
  const start = `<a:buClr><a:srgbClr val="${color ?? "0F172A"}"/></a:buClr><a:buSzPct val="${percent}"/>`;
  if (isNumber) {
    const first = startAt > 1 ? ` startAt="${startAt}"` : "";
    return `${start}<a:buFont typeface="+mj-lt"/><a:buAutoNum type="arabicPeriod"${first}/>`;
  }
  const char = characterReference(look.char ?? glyph.char);
  const font = look.font ? exportTypeface(look.font) : "Arial";
  return `${start}<a:buFont typeface="${font}"/><a:buChar char="${char}"/>`;
}

/** The way from a bullet to its text, as it is drawn on slides: wide glyphs and numbers have more room. */
function bulletHang(style: TextBoxStyle, level: number): number {
  const { hang, fontSize = 12 } = bulletLevelStyle(style, level);
  const isOwn = (style.levels?.[level - 1]?.hang ?? style.indent) !== undefined;
  if (showsNumbers(style, 0) && !isOwn) return 1.6 * fontSize;
  if (showsNumbers(style, level)) return Math.max(hang, 1.4 * fontSize);
  const isWide = style.bulletStyle === "dash" || hasGlyphs(style);
  return isWide && !isOwn ? Math.max(hang, fontSize) : hang;
}

/** One glyph of its own turns the bullets of every level into glyphs. */
function hasGlyphs({ bulletChar, levels }: TextBoxStyle): boolean {
  return Boolean(bulletChar || levels?.some((level) => level.bulletChar));
}

function characterReference(char: string): string {
  const code = char.codePointAt(0) ?? 0;
  const isAllowed = code >= 0x20 && (code < 0xd800 || code > 0xdfff) && code < 0xfffe;
  return `&#x${(isAllowed || code > 0xffff ? code : 0x2022).toString(16).toUpperCase()};`;
}
