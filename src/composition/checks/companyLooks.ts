// The colours and fonts that a company uses anywhere, and so may stand on any of its slides.

import type { Rgb } from "../../base/colorMeasures";
import type { Theme } from "../../deck/model/schemas";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { componentGroupId } from "../templates/templateParts";
import { colorToRgb } from "./colors";

/**
 * Gathers the colours and fonts that occur in a style, a template and a theme. `textsUnder` walks
 * the nested sources and keeps the strings stored under listed keys, which then become RGB values
 * or font keys. A font must go through `fontKey` before it is looked up in the resulting set.
 */
const COLOR_KEYS = new Set([
  "color",
  "background",
  "text",
  "muted",
  "accent",
  "rule",
  "series",
  "seriesColors",
  "highlightColor",
  "mutedColor",
  "labelColor",
  "axisColor",
  "singleColor",
  "lineColor",
  "fill",
  "stroke",
  "bulletColor",
  "headerFill",
  "headerColor",
  "ruleColor",
  "namedColors",
]);
const FONT_KEYS = new Set(["fontFamily", "fontHeading", "fontBody", "bulletFont"]);
/**
 * Expects lower case and a space in front, so a family named just "black" keeps its name.
 */
const WEIGHT_WORD =
  /\s+(?:thin|(?:extra ?)?light|regular|medium|(?:semi ?|demi ?|extra ?)?bold|black|heavy)$/;

export function stylePalette(style: Style, template: SlideTemplate, theme: Theme): Rgb[] {
  const groupIds = new Set(template.slide.elements.map(({ groupId }) => groupId));
  const sources = [
    style.theme.colors,
    theme.colors,
    style.elements,
    style.textDefaults,
    style.layouts?.find(({ id }) => id === template.layoutId),
    template.slide,
    template.agenda,
    style.components.filter(({ id }) => groupIds.has(componentGroupId(id))),
  ];
  const { seriesColors, namedColors = {} } = style.elements.chart;
  // Items of an array have their index as key, and named colours their name. `textsUnder` would
  // miss both, so they are added directly.
  const texts = new Set([
    ...textsUnder(COLOR_KEYS, sources),
    ...style.theme.colors.series,
    ...seriesColors,
    ...Object.values(namedColors),
  ]);
  // Theme tokens and other texts that `colorToRgb` can't read drop out here.
  return [...texts].map(colorToRgb).filter((rgb) => rgb !== undefined);
}

/** Fonts by their `fontKey`. */
export function styleFonts(style: Style, template: SlideTemplate): Set<string> {
  const { theme, elements, textDefaults, layouts, components } = style;
  const sources = [elements.text, elements.shapeText, textDefaults, layouts, components, template.slide];
  const names = [theme.fontHeading, theme.fontBody, elements.chart.fontFamily];
  return new Set([...names, ...textsUnder(FONT_KEYS, sources)].map(fontKey));
}

/** Equal for font lists that begin with the same family, in whatever weight. */
export function fontKey(fontFamily: string): string {
  const [first] = fontFamily.split(",");
  // `"Inter Semi Bold", Arial` becomes `inter`. Lower-casing has to precede the weight pattern.
  return first.replace(/["']/g, "").trim().toLowerCase().replace(WEIGHT_WORD, "");
}

/** All texts stored under one of the keys, at any depth. */
function textsUnder(keys: ReadonlySet<string>, value: unknown, found = new Set<string>()): Set<string> {
  if (typeof value !== "object" || value === null) return found;
  for (const [key, field] of Object.entries(value)) {
    // Objects and arrays are searched whatever their key, while numbers and null end at the first
    // check.
    if (typeof field !== "string") textsUnder(keys, field, found);
    else if (keys.has(key)) found.add(field);
  }
  return found;
}
