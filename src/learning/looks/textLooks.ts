/*
 * Boils many measured text boxes down to one typical style. Numbers come from a rounded median,
 * choices such as colour or alignment from the most common value, and switches such as capitals or
 * bullets from the share of boxes that agree. When enough samples are bulleted, a bullet look is
 * built from those boxes alone, level by level, and its indents are then corrected from the
 * outermost level inwards.
 */
import { plainCopy } from "../../base/plainCopy";
import { roundToStep } from "../../base/roundToStep";
import { bulletLevelStyle } from "../../deck/model/bullets";
import type { TextBoxStyle, TextLevel } from "../../deck/model/schemas";
import { richTextPlain } from "../../deck/richText";
import { lowerMedian, mostCommon, shareWhere } from "../statistics";

export interface TextSample {
  style: TextBoxStyle;
  text: string;
}

const MOST = 0.6;

/** The usual look of these texts. It holds only the fields for which something was found. */
export function textStyleOf(samples: readonly TextSample[]): TextBoxStyle {
  const styles = samples.map(({ style }) => style);
  // Zero and missing spacing are dropped before the median, so 0, 0 and 1.2 give 1.2. The absolute
  // value keeps negative spacing in.
  const spacing = (field: "letterSpacing" | "paraSpacing" | "spaceBefore") =>
    roundedMedian(valuesOf(styles, field).filter((value = 0) => Math.abs(value) > 0.05));
  // Capitals count whether they were typed or set by the style, but one of the two must reach the
  // share alone: 3 of 5 is enough, while 2 typed and 2 others set is not.
  const isUppercase =
    shareWhere(samples, ({ text }) => isAllCaps(text)) >= MOST ||
    shareWhere(styles, ({ uppercase }) => !!uppercase) >= MOST;
  // Below this share no bullet field is added, as spreading false adds nothing.
  const isBulleted = shareWhere(styles, ({ bullets }) => !!bullets) >= MOST;
  return plainCopy({
    fontSize: roundedMedian(valuesOf(styles, "fontSize"), 0.5),
    fontWeight: usual(styles, "fontWeight"),
    color: usual(styles, "color"),
    fontFamily: usual(styles, "fontFamily"),
    align: usual(styles, "align"),
    valign: usual(styles, "valign"),
    // Having none is a choice too: a few boxes that grow with their words mustn't make all titles do so.
    autofit: isOftenSet(styles, "autofit") ? usual(styles, "autofit") : undefined,
    lineHeight: lowerMedian(valuesOf(styles, "lineHeight")),
    uppercase: isUppercase || undefined,
    letterSpacing: spacing("letterSpacing"),
    paraSpacing: spacing("paraSpacing"),
    spaceBefore: spacing("spaceBefore"),
    inset: usualInset(styles),
    wrap: shareWhere(styles, ({ wrap }) => wrap === false) > 0.5 ? false : undefined,
    ...(isBulleted && bulletLook(styles.filter(({ bullets }) => bullets))),
  });
}

/**
 * Needs at least one letter from A to Z, so "2024" is not in capitals but "Q3 2024" is.
 */
function isAllCaps(text: string): boolean {
  const plain = richTextPlain(text);
  return /[a-z]/i.test(plain) && plain === plain.toUpperCase();
}

/**
 * At least half of the boxes must have an inset: 2 of 4 will do, 2 of 5 won't. Each side has its
 * own median, so the four together may match no single box.
 */
function usualInset(styles: readonly TextBoxStyle[]): TextBoxStyle["inset"] {
  const insets = valuesOf(styles, "inset").filter((inset) => inset !== undefined);
  if (insets.length === 0 || insets.length < styles.length / 2) return undefined;
  const side = (i: number) => roundedMedian(insets.map((inset) => inset[i])) ?? 0;
  return [side(0), side(1), side(2), side(3)];
}

function bulletLook(styles: readonly TextBoxStyle[]): TextBoxStyle {
  const depth = styles.reduce((deepest, { levels = [] }) => Math.max(deepest, levels.length), 0);
  // A list without level i adds nothing to it, so deep levels rest on fewer lists.
  const levels = Array.from({ length: depth }, (_, i) =>
    levelLook(styles.flatMap((style) => style.levels?.[i] ?? [])),
  );
  const look: TextBoxStyle = {
    bullets: true,
    bulletStyle: isOftenSet(styles, "bulletStyle") ? usual(styles, "bulletStyle") : undefined,
    bulletChar: isOftenSet(styles, "bulletChar") ? usual(styles, "bulletChar") : undefined,
    bulletFont: usual(styles, "bulletFont"),
    bulletColor: usual(styles, "bulletColor"),
    bulletSize: roundedMedian(valuesOf(styles, "bulletSize")),
    indent: roundedMedian(valuesOf(styles, "indent")),
    // Most lists begin at the edge of their box and so have no indent of their own.
    bulletIndent: roundedMedian(styles.map(({ bulletIndent = 0 }) => bulletIndent)) || undefined,
  };
  return { ...look, levels: depth > 0 ? steppedLevels(levels, look) : undefined };
}

/** Medians of different slides may put a level's bullets left of the text above it, where they show no level. */
export function steppedLevels(levels: readonly TextLevel[], look: TextBoxStyle): TextLevel[] {
  // Each level is measured against the levels already corrected, so a raised indent also pushes
  // the deeper ones. If the bullet above is at 10 with a hang of 8, an indent of 12 becomes 18 and
  // one of 25 stays.
  const stepped: TextLevel[] = [];
  for (const [i, level] of levels.entries()) {
    const above = bulletLevelStyle({ ...look, levels: stepped }, i);
    const { indent } = level;
    stepped.push(
      indent === undefined ? level : { ...level, indent: Math.max(indent, above.bullet + above.hang) },
    );
  }
  return stepped;
}

function levelLook(levels: readonly TextLevel[]): TextLevel {
  const usualText = (field: "color" | "bulletChar" | "bulletColor" | "bulletFont") =>
    mostCommon(valuesOf(levels, field).filter(Boolean));
  return {
    indent: roundedMedian(valuesOf(levels, "indent")),
    hang: roundedMedian(valuesOf(levels, "hang")),
    fontSize: roundedMedian(valuesOf(levels, "fontSize")),
    bulletSize: roundedMedian(valuesOf(levels, "bulletSize")),
    color: usualText("color"),
    bulletChar: usualText("bulletChar"),
    bulletColor: usualText("bulletColor"),
    bulletFont: usualText("bulletFont"),
  };
}

/**
 * A record without the field still yields an undefined entry, which callers filter out or pass on.
 */
function valuesOf<T, Field extends keyof T>(records: readonly T[], field: Field): T[Field][] {
  return records.map((record) => record[field]);
}

/**
 * An explicit false counts as set.
 */
function isOftenSet(styles: readonly TextBoxStyle[], field: keyof TextBoxStyle): boolean {
  return shareWhere(styles, (style) => style[field] !== undefined) >= 0.5;
}

function usual<Field extends keyof TextBoxStyle>(styles: readonly TextBoxStyle[], field: Field) {
  return mostCommon(valuesOf(styles, field));
}

function roundedMedian(values: readonly (number | undefined)[], step = 0.1): number | undefined {
  const median = lowerMedian(values);
  return median === undefined ? undefined : roundToStep(median, step);
}
