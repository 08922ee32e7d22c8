// Texts whose paragraphs have bullets or different indents become lists. A list has one indent for each level, so a
// paragraph that was indented individually gets the level with that indent.
import { BULLET_LEVEL_STEP, MAX_BULLET_LEVEL } from "../../deck/model/bullets";
import type { TextBoxStyle, TextLevel } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { clampValue } from "../geometry/shapePath";
import { type BoxLook, sizesDiffer, stageSize, usualTextColor } from "./boxLook";
import { type Bullet, bulletStyleOf } from "./bulletStyles";
import { emuToStage } from "./importContext";
import { firstNumber } from "./numbering";
import { type Paragraph, sampleParagraph, type TextRun } from "./paragraphs";
import { inheritedNumber, type TextChains, type TextContext, weightedMode } from "./textChains";

export interface ListLayout {
  style: TextBoxStyle;
  levels: ReadonlyMap<Paragraph, number>;
  /** The paragraphs whose bullet or number the list shows by itself. */
  marked: ReadonlySet<Paragraph>;
}

/** PowerPoint shows so many levels of a master's text. */
const MASTER_LEVELS = 5;
const LEVEL_FIELDS = [
  ...(["indent", "hang", "fontSize", "color"] as const),
  ...(["bulletChar", "bulletColor", "bulletFont", "bulletSize"] as const),
];
/** Places that differ by less are the same. */
const PLACE_STEP = 2;

/** How far right of its box's edge a text begins whose paragraphs all have the same distance; nothing for lists. */
export function sharedIndent(visible: readonly Paragraph[], context: TextContext): number | undefined {
  if (visible.some(({ bullet }) => bullet)) return undefined;
  const lefts = visible.map((paragraph) => placeOf(paragraph, context).indent ?? 0);
  const [least, most] = [Math.min(...lefts), Math.max(...lefts)];
  return visible.length === 0 || most - least < PLACE_STEP ? (lefts[0] ?? 0) : undefined;
}

/** How far the first line of most text without bullets stands before the other lines. */
export function hangingLines(visible: readonly Paragraph[], { stage }: TextContext): number | undefined {
  const hangs = visible
    .filter(({ bullet }) => !bullet)
    .map(({ chain, length }) => {
      const textLeft = emuToStage(inheritedNumber(chain, "marL") ?? 0, stage);
      const firstLine = emuToStage(inheritedNumber(chain, "indent") ?? 0, stage);
      // No line begins left of its box.
      return [clampValue(0, roundTo(Math.min(-firstLine, textLeft), 1), 200), length] as const;
    });
  return weightedMode(hangs) || undefined;
}

/** `labels`: what stands before each of the paragraphs in the file. */
export function layOutList(
  paragraphs: readonly Paragraph[],
  labels: readonly (string | undefined)[],
  look: BoxLook,
  chains: TextChains,
  context: TextContext,
): ListLayout {
  const bulleted = paragraphs
    .filter(({ bullet, isVisible }) => bullet && isVisible)
    .toSorted((a, b) => a.level - b.level);
  const numbered = bulleted.find(({ bullet }) => bullet?.kind === "auto");
  if (numbered) {
    const list = layOutBullets(paragraphs, numbered, look, chains, context);
    const first = firstNumber(
      paragraphs.map((paragraph, i) => {
        const number = paragraph.bullet?.kind === "auto" ? labels[i] : undefined;
        return { level: list.levels.get(paragraph) ?? 0, plain: !list.marked.has(paragraph), number };
      }),
    );
    if (first) return { ...list, style: { ...list.style, firstNumber: first > 1 ? first : undefined } };
  }
  // Numbers that the list can't count become part of the text.
  const usual = bulleted.find(({ bullet }) => bullet?.kind === "char") ?? bulleted[0];
  const { marked, ...list } = layOutBullets(paragraphs, usual, look, chains, context);
  return { ...list, marked: new Set([...marked].filter(({ bullet }) => bullet?.kind === "char")) };
}

/** `usual` has the bullet of the list; levels may have other glyphs. */
function layOutBullets(
  paragraphs: readonly Paragraph[],
  usual: Paragraph | undefined,
  look: BoxLook,
  chains: TextChains,
  context: TextContext,
): ListLayout {
  const slots: (TextLevel | undefined)[] = [];
  const levels = new Map<Paragraph, number>();
  const visible = paragraphs.filter(({ isVisible }) => isVisible);
  const usedLevels = new Set(visible.map(({ level }) => level));
  const first = usual?.bullet;
  // Bullets first, as their look identifies their level.
  const bulleted = visible.filter(({ bullet }) => bullet);
  for (const paragraph of [...bulleted, ...visible.filter(({ bullet }) => !bullet)]) {
    const slot = levelLook(paragraph, first, look, context);
    const level = freeLevel(slots, usedLevels, paragraph, slot);
    slots[level] ??= slot;
    levels.set(paragraph, level);
  }
  // Blank lines belong to the line above.
  let lastLevel = 0;
  for (const paragraph of paragraphs) {
    lastLevel = levels.get(paragraph) ?? lastLevel;
    levels.set(paragraph, lastLevel);
  }
  const base = slots[0] ?? (usual && levelLook(usual, first, look, context));
  const styledLook = (level: number) => {
    const sample = sampleParagraph(level, chains, context);
    return sample.bullet ? levelLook(sample, first, look, context) : undefined;
  };
  for (let level = 1; level < MASTER_LEVELS; level++) {
    const [above, styled] = [slots[level - 1], styledLook(level)];
    if (above && styled) slots[level] ??= lookBelow(above, styled, styledLook(level - 1));
  }
  const deeper = slots.slice(1);
  const hasOwnMark = (paragraph: Paragraph) => {
    const level = levels.get(paragraph) ?? 0;
    const glyph = (level > 0 && slots[level]?.bulletChar) || first?.char;
    return glyph === glyphOf(paragraph.bullet, first);
  };
  return {
    levels,
    marked: new Set(bulleted.filter(hasOwnMark)),
    style: {
      bullets: true,
      bulletStyle: first ? bulletStyleOf(first) : "none",
      bulletChar: first?.char,
      bulletFont: first?.font,
      bulletSize: first && bulletSize(first),
      bulletColor: unless(first?.color ?? startColor(bulleted), look.color),
      indent: base?.hang,
      bulletIndent: base?.indent && base.indent > 0.1 ? base.indent : undefined,
      levels: deeper.length > 0 ? withUnusedLevels(deeper, base?.indent) : undefined,
    },
  };
}

/**
 * The look of a level without lines: what the list styles say for it, but for what the lines of the level above have of
 * their own.
 */
function lookBelow(above: TextLevel, styled: TextLevel, aboveStyled: TextLevel = {}): TextLevel {
  const followed = { ...above, indent: (above.indent ?? 0) + BULLET_LEVEL_STEP };
  const own = LEVEL_FIELDS.filter((field) => above[field] !== aboveStyled[field]);
  return withoutUnset({ ...styled, ...Object.fromEntries(own.map((field) => [field, followed[field]])) });
}

/**
 * Levels without a look of their own stand at usual steps from the first. If the last level is further in than that,
 * those below it follow it, so that users find them where they expect them.
 */
function withUnusedLevels(used: readonly (TextLevel | undefined)[], firstIndent = 0): TextLevel[] {
  const levels = Array.from(used, (level) => level ?? {});
  const last = levels[levels.length - 1];
  const { indent = 0 } = last;
  if (indent < firstIndent + BULLET_LEVEL_STEP * (levels.length + 1)) return levels;
  const below = Array.from({ length: MAX_BULLET_LEVEL - levels.length }, (_, i) => ({
    ...last,
    indent: indent + BULLET_LEVEL_STEP * (i + 1),
  }));
  return [...levels, ...below];
}

/** Bullets without a colour of their own have that of the first letter; a list shows it if all begin alike. */
function startColor(bulleted: readonly Paragraph[]): string | undefined {
  const [color, ...others] = new Set(bulleted.map(({ runs }) => runs[0]?.color));
  return others.length === 0 ? color : undefined;
}

/** Undefined for numbers. Pictures become dots. */
function glyphOf(bullet: Bullet | undefined, first: Bullet | undefined): string | undefined {
  return bullet?.kind === "char" && first?.kind === "auto" ? (bullet.char ?? "•") : bullet?.char;
}

/**
 * The paragraph's own level if that is free or looks the same, else one that does, else an unused one. Level 0 always
 * has the list's own bullet.
 */
function freeLevel(
  slots: readonly (TextLevel | undefined)[],
  usedLevels: ReadonlySet<number>,
  { level: own, bullet }: Paragraph,
  { indent, bulletChar }: TextLevel,
): number {
  const isAlike = (slot: TextLevel | undefined) =>
    slot !== undefined &&
    Math.abs((slot.indent ?? 0) - (indent ?? 0)) < PLACE_STEP &&
    (!bullet || slot.bulletChar === bulletChar);
  const isOpen = own > 0 || !bulletChar;
  if (isOpen && (!slots[own] || isAlike(slots[own]))) return own;
  const alike = slots.findIndex(isAlike);
  if (alike >= 0) return alike;
  const all = Array.from({ length: MAX_BULLET_LEVEL + 1 }, (_, level) => level);
  return all.find((level) => level > own && !slots[level] && !usedLevels.has(level)) ?? own;
}

/** Levels say only what is different about theirs. */
function levelLook(
  paragraph: Paragraph,
  first: Bullet | undefined,
  look: BoxLook,
  context: TextContext,
): TextLevel {
  const { bullet = first, runs } = paragraph;
  const usual = <T>(read: (run: TextRun) => T) =>
    weightedMode(runs.map((run) => [read(run), run.text.length] as const));
  const size = usual((run) => stageSize(run.size, context));
  const color = unless(
    usual((run) => run.color ?? usualTextColor(context)),
    look.color,
  );
  return withoutUnset({
    ...placeOf(paragraph, context),
    fontSize: size !== undefined && sizesDiffer(size, look.fontSize) ? size : undefined,
    color,
    bulletChar: unless(glyphOf(bullet, first), first?.char),
    // Bullets without a colour of their own have that of their text.
    bulletColor:
      unless(unless(bullet?.color, first?.color), look.color) ?? (bullet?.color ? undefined : color),
    bulletFont: unless(bullet?.font, first?.font),
    bulletSize: unless(bullet && bulletSize(bullet), first && bulletSize(first)),
  });
}

/** The indent of the bullet (or of the first line without one), and the distance from the bullet to its text. */
function placeOf({ chain, bullet }: Paragraph, { stage }: TextContext): Pick<TextLevel, "indent" | "hang"> {
  const marginLeft = inheritedNumber(chain, "marL");
  const textLeft = emuToStage(marginLeft ?? 0, stage);
  const firstLine = emuToStage(inheritedNumber(chain, "indent") ?? 0, stage);
  const hang = clampValue(0, -firstLine, 200);
  const indent = clampValue(0, roundTo(textLeft - hang, 1), 400);
  if (!bullet) return { indent };
  // Without room of its own a bullet would stand on the first letter.
  return { hang: roundTo(hang, 1) || undefined, indent: marginLeft === undefined ? undefined : indent };
}

function bulletSize({ size = 1 }: Bullet): number | undefined {
  return Math.abs(size - 1) > 0.02 ? clampValue(0.2, size, 3) : undefined;
}

function unless<T>(value: T | undefined, usual: T | undefined): T | undefined {
  return value === usual ? undefined : value;
}
