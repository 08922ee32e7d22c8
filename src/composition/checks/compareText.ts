// Compares two text looks property by property, with the tolerances below which nobody sees a difference.

import { BULLET_GLYPHS, bulletLevelStyle, hasBullets, resolveBulletColor } from "../../deck/model/bullets";
import type { TextBoxStyle, TextRole, Theme } from "../../deck/model/schemas";
import { isSameColor } from "./colors";
import { fontKey } from "./companyLooks";

/**
 * Sets an expected text style against an actual one and returns a row per property, with both
 * values as text and a verdict. `comparer` binds the pair and does the shared work: it reads a
 * value from each side, with defaults filled in, and applies a test of agreement. For a property
 * that fails, `fixFields` picks the fields to take over from the expected style.
 */
export const TEXT_PROPERTIES = [
  "fontFamily",
  "fontSize",
  "fontWeight",
  "color",
  "align",
  "valign",
  "uppercase",
  "lineHeight",
  "inset",
] as const;

export type TextProperty = (typeof TEXT_PROPERTIES)[number];
/**
 * These rows come from `compareBullets` and can't be requested from `compareTextStyle`.
 */
type BulletProperty = "bullets" | "bulletChar" | "bulletColor" | "hang" | "bulletIndent";

export interface StyleComparison {
  property: TextProperty | BulletProperty;
  /** Both as they are shown to a reader. */
  expected: string;
  actual: string;
  /**
   * Judged on the values themselves, not on the texts above, so line heights shown as 1.3 and 1.2
   * still pass.
   */
  pass: boolean;
}

export interface StylePair {
  expected: TextBoxStyle;
  actual: TextBoxStyle;
}

type Shown = string | number | boolean | undefined;

/**
 * These fields shape the glyph together: without a `bulletChar`, the glyph follows from
 * `bulletStyle`. A fix therefore replaces them as a set.
 */
const GLYPH_FIELDS = ["bulletStyle", "bulletChar", "bulletFont", "bulletSize"] as const;
const HANG_FIELDS = ["indent", "levels"] as const;

/** `isTitle` decides which of the theme's fonts a style without one has. */
export function compareTextStyle(
  pair: StylePair,
  properties: readonly TextProperty[],
  theme: Theme,
  isTitle: boolean,
): StyleComparison[] {
  const themeFont = isTitle ? theme.fontHeading : theme.fontBody;
  const compare = comparer(pair);
  // Functions, so that only the requested properties are computed.
  const comparisons: Record<TextProperty, () => StyleComparison> = {
    fontFamily: () =>
      compare(
        "fontFamily",
        (style) => style.fontFamily ?? themeFont,
        (a, b) => fontKey(a) === fontKey(b),
      ),
    // An expected style without a size accepts every size. An actual one without a size counts as
    // 12, so 12.5 passes against it and 13 fails.
    fontSize: () =>
      compare(
        "fontSize",
        (style) => style.fontSize,
        (a, b) => a === undefined || isWithin(0.5)(a, b ?? 12),
      ),
    // Only the side of 600 matters: 400 and 500 agree, 500 and 600 don't. `>=` binds tighter than
    // `===`, so two booleans are compared.
    fontWeight: () =>
      compare(
        "fontWeight",
        (style) => style.fontWeight ?? 400,
        (a, b) => a >= 600 === b >= 600,
      ),
    color: () => compare("color", (style) => style.color ?? theme.colors.text, isSameColor),
    align: () => compare("align", (style) => style.align ?? "left"),
    valign: () => compare("valign", (style) => style.valign ?? "top"),
    uppercase: () => compare("uppercase", (style) => style.uppercase ?? false),
    lineHeight: () => compare("lineHeight", (style) => style.lineHeight ?? 1.3, isWithin(0.1)),
    inset: () => compareInsets(pair),
  };
  return properties.map((property) => comparisons[property]());
}

/** Both sides are read as boxes of the given role. */
export function compareBullets(pair: StylePair, role: TextRole, theme: Theme): StyleComparison[] {
  const compare = comparer(pair);
  const switched = compare("bullets", (style) => (hasBullets(role, style) ? "on" : "off"));
  // Without bullets on both sides there is no glyph, colour or indent to compare. If both are off,
  // this single row passes.
  if (switched.expected === "off" || switched.actual === "off") return [switched];
  return [
    switched,
    compare("bulletChar", (style) => style.bulletChar ?? BULLET_GLYPHS[style.bulletStyle ?? "circle"]),
    compare("bulletColor", (style) => resolveBulletColor(style, theme), isSameColor),
    compare("hang", (style) => bulletLevelStyle(style, 0).hang, isWithin(1)),
    compare("bulletIndent", (style) => bulletLevelStyle(style, 0).bullet, isWithin(1)),
  ];
}

/** The fields of the expected style that correct a property. Fields that it leaves unset are present as undefined. */
export function fixFields(property: StyleComparison["property"], expected: TextBoxStyle): TextBoxStyle {
  return Object.fromEntries(fixKeys(property).map((key) => [key, expected[key]]));
}

function fixKeys(property: StyleComparison["property"]): readonly (keyof TextBoxStyle)[] {
  // Switching bullets on or off takes over their whole look, as the rows for its parts are absent
  // in that case.
  if (property === "bullets")
    return ["bullets", ...GLYPH_FIELDS, "bulletIndent", "bulletColor", ...HANG_FIELDS];
  if (property === "bulletChar") return GLYPH_FIELDS;
  // `hang` is derived, not stored, so its fix sets the fields behind it. The remaining properties
  // are fields themselves.
  return property === "hang" ? HANG_FIELDS : [property];
}

/**
 * The default test, `Object.is`, suits the plain values in `Shown`. Arrays would fail it even with
 * equal items, so insets have their own comparison.
 */
function comparer({ expected, actual }: StylePair) {
  return <Value extends Shown>(
    property: StyleComparison["property"],
    read: (style: TextBoxStyle) => Value,
    agree: (expected: Value, actual: Value) => boolean = Object.is,
  ): StyleComparison => {
    const [a, b] = [read(expected), read(actual)];
    return { property, expected: shown(a), actual: shown(b), pass: agree(a, b) };
  };
}

function compareInsets(pair: StylePair): StyleComparison {
  // An unset inset equals four zeros, and each side may differ by 1.
  const [expected, actual] = [pair.expected, pair.actual].map(({ inset }) => inset ?? [0, 0, 0, 0]);
  return {
    property: "inset",
    expected: expected.map(shown).join(" "),
    actual: actual.map(shown).join(" "),
    pass: expected.every((side, i) => isWithin(1)(side, actual[i])),
  };
}

/** Slightly more than the tolerance, since 1.3 − 1.2 is above 0.1 in binary. */
function isWithin(tolerance: number): (a: number, b: number) => boolean {
  return (a, b) => Math.abs(a - b) <= tolerance + 1e-9;
}

function shown(value: Shown): string {
  // Rounds to two decimals, so 0.1 + 0.2 shows as 0.3.
  if (typeof value === "number") return String(Math.round(value * 100) / 100);
  return value === undefined || value === "" ? "-" : String(value);
}
