// A change of a deck's theme, carried through to the elements that follow it.

import { contrastRatio, mixColor, parseColor, readableInk, readableTextColor } from "../base/color";
import { plainCopy, samePlain } from "../base/plainCopy";
import { applyChartFont } from "../kernel/model/chartFont";
import { PICKED_BLACK } from "../kernel/model/styles";
import type { DeckOp, ThemePatch } from "./deckOps";
import type { Deck, SlideElement, TableCell, TextBoxStyle, TextRole, Theme } from "./model/schemas";

/** The roles whose font is the theme's heading font. */
export const HEADING_ROLES: readonly TextRole[] = ["title", "subtitle", "callout", "label"];

const FAINTEST_RULE = 1.22;
/** The share of the paper's colour in a tint. */
const TINT_PAPER = 0.93;

/** Maps an old colour in lower case to the new one. */
export type ColorMap = ReadonlyMap<string, string>;

/**
 * A theme may have one colour in several places, such as the accent among the series. What had that colour follows the
 * first of these.
 */
const FOLLOWED = {
  charts: ["series", "accent", "text", "muted"],
  words: ["text", "accent", "muted", "series"],
  fills: ["accent", "series", "text", "muted"],
} as const;
export type ColorMaps = Readonly<Record<keyof typeof FOLLOWED, ColorMap>>;

/** Sets the theme, and moves what had the old theme's colours, fonts, title size and footer to the new ones. */
export function themeChangeOps(deck: Deck, patch: ThemePatch): DeckOp[] {
  const before = deck.theme;
  const after = changedTheme(before, patch);
  const maps = themeColorMaps(before, after);
  const ops: DeckOp[] = [{ op: "setTheme", patch }];
  for (const slide of deck.slides) {
    for (const element of slide.elements) {
      const fields = changedFields(element, restyleElementForTheme(element, before, after, maps));
      if (fields) ops.push({ op: "updateElement", slideId: slide.id, elementId: element.id, patch: fields });
    }
  }
  return ops;
}

function changedTheme(theme: Theme, patch: ThemePatch): Theme {
  return { ...theme, ...patch, colors: { ...theme.colors, ...patch.colors } };
}

/** The element as it looks under the new theme. What doesn't change is shared with the one given. */
export function restyleElementForTheme(
  element: SlideElement,
  before: Theme,
  after: Theme,
  { charts, words, fills }: ColorMaps,
): SlideElement {
  const isChart = element.kind === "chart" || element.kind === "placeholder";
  const restyled = isChart
    ? { ...recolorValue(element, charts, chartFrameColors(charts, before, after)) }
    : { ...recolorValue(element, fills) };
  if (element.kind === "text" && restyled.kind === "text") {
    const font = HEADING_ROLES.includes(restyled.role) ? "fontHeading" : "fontBody";
    const style = { ...recolorValue(element.style, words), fill: restyled.style.fill };
    restyled.style = withThemeFont(style, before, after, font);
    if (restyled.role === "title" && restyled.style.fontSize === before.titleSize) {
      restyled.style = { ...restyled.style, fontSize: after.titleSize };
    }
    if (restyled.role === "footer" && restyled.text === before.footer) restyled.text = after.footer;
  } else if (element.kind === "shape" && restyled.kind === "shape" && element.textStyle) {
    restyled.textStyle = withThemeFont(recolorValue(element.textStyle, words), before, after, "fontBody");
  } else if (element.kind === "table" && restyled.kind === "table") {
    restyled.style = withThemeFont(recolorValue(element.style, words), before, after, "fontBody");
    if (element.cells) restyled.cells = recoloredCells(element.cells, words, fills);
  } else if (restyled.kind === "chart" && before.fontBody !== after.fontBody) {
    restyled.spec = plainCopy(restyled.spec);
    applyChartFont(restyled.spec, after.fontBody);
  }
  return restyled;
}

function recoloredCells(cells: Record<string, TableCell>, words: ColorMap, fills: ColorMap) {
  const recolored = Object.entries(cells).map(([key, { color, ...look }]) => {
    return [key, { ...recolorValue(look, fills), ...recolorValue({ color }, words) }];
  });
  return Object.fromEntries(recolored);
}

export function themeColorMaps(before: Theme, after: Theme): ColorMaps {
  return {
    charts: themeColorMap(before, after),
    words: themeColorMap(before, after, "words"),
    fills: themeColorMap(before, after, "fills"),
  };
}

/** Which colours a theme change replaces. Background and rule colours stay: too much else is white or grey. */
export function themeColorMap(
  before: Theme,
  after: Theme,
  follower: keyof ColorMaps = "charts",
): Map<string, string> {
  const pairs = FOLLOWED[follower].flatMap((part) =>
    part === "series"
      ? before.colors.series.map((color, i) => [color, after.colors.series[i]])
      : [[before.colors[part], after.colors[part]]],
  );
  pairs.push([
    accentTint(before.colors.accent, paperOf(before)),
    accentTint(after.colors.accent, paperOf(after)),
  ]);
  const colors = new Map<string, string>();
  const settled = new Set<string>();
  for (const [from, to] of pairs) {
    const key = from.toLowerCase();
    if (!isHexColor(from) || !to || !isHexColor(to) || settled.has(key)) continue;
    const isNew = key !== to.toLowerCase();
    if (isNew) colors.set(key, to);
    // The marks of charts follow whichever place has changed.
    if (isNew || follower !== "charts") settled.add(key);
  }
  // Black that was picked on paper of the other kind becomes one that turns light where it has to.
  const [ink, inkAfter] = [before, after].map(({ colors: { background } }) => readableTextColor(background));
  if (ink !== inkAfter) colors.set(PICKED_BLACK, "#000000");
  return colors;
}

/**
 * The colours for a chart's labels, axes and arrows: those in the theme's text or muted colour follow it, also where a
 * series has the same one. Many palettes hold black and grey.
 */
export function chartFrameColors(charts: ColorMap, before: Theme, after: Theme): ColorMap {
  const colors = new Map(charts);
  for (const part of ["muted", "text"] as const) {
    const [from, to] = [before, after].map((theme) => theme.colors[part].toLowerCase());
    if (from === to) colors.delete(from);
    else colors.set(from, to);
  }
  return colors;
}

/**
 * The value with its colours replaced, at any depth. Only fields that are named for a colour count: a text, cell
 * or name that reads "#2563eb" stays. Parts without a change are shared with the value given. `frame` has
 * the colours for the labels, axes and arrows of charts.
 */
export function recolorValue<T>(value: T, colors: ColorMap, frame?: ColorMap): T;
export function recolorValue(value: unknown, colors: ColorMap, frame = colors): unknown {
  return colors.size === 0 ? value : recolor(value, { colors, frame }, false);
}

/** The pale ground of cards and tiles in built-in layouts. */
export function accentTint(accent: string, paper = "#ffffff"): string {
  if (!parseColor(accent)) return "#f1f5f9";
  const tint = mixColor(accent, paper, TINT_PAPER).toLowerCase();
  // An accent in the colour of the paper would leave no cards to be seen.
  return tint === paper.toLowerCase()
    ? mixColor(readableTextColor(paper), paper, TINT_PAPER).toLowerCase()
    : tint;
}

/** The accent as a colour of words. The text colour takes its place where it can't be read on paper and tints. */
export function accentInk(theme: Theme): string {
  const { accent, text } = theme.colors;
  return readableInk(accentTint(accent, paperOf(theme)), [accent, text]);
}

/** The theme with a muted colour that can be read on its paper, and rules that can be seen there. */
export function legibleTheme(theme: Theme): Theme {
  const { colors } = theme;
  const paper = paperOf(theme);
  const muted = readableInk(paper, [colors.muted, colors.text]);
  const isLost = contrastRatio(colors.rule, paper) < FAINTEST_RULE;
  const rule = isLost ? mixColor(colors.text, paper, 0.75).toLowerCase() : colors.rule;
  return { ...theme, colors: { ...colors, muted, rule } };
}

/**
 * The colour that tints are mixed with: white or, in a dark theme, its background, so that light text stays readable.
 */
export function paperOf({ colors: { background } }: Theme): string {
  return readableTextColor(background) === "#fff" ? background : "#ffffff";
}

export function isHexColor(text: string): boolean {
  return /^#[0-9a-f]{6}$/i.test(text);
}

/** The fields of `after` that differ from `before`, as a patch; undefined when there are none. */
function changedFields(before: SlideElement, after: SlideElement): Record<string, unknown> | undefined {
  const changes = Object.entries(after).filter(([key, value]) => !samePlain(value, Reflect.get(before, key)));
  return changes.length > 0 ? Object.fromEntries(changes) : undefined;
}

/** Parts of a chart that are written and drawn in the theme's text and muted colours. */
const FRAME_PARTS = ["labels", "axes", "annotations"];
const COLOR_FIELD = /(?:colou?r|fill|stroke|background|border|palette|range|accent|highlight|muted)s?$/i;

function recolor(value: unknown, maps: Record<"colors" | "frame", ColorMap>, isColor: boolean): unknown {
  const { colors, frame } = maps;
  if (typeof value === "string") return isColor ? (colors.get(value.toLowerCase()) ?? value) : value;
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) {
    const items = value.map((item: unknown) => recolor(item, maps, isColor));
    return items.some((item, i) => item !== value[i]) ? items : value;
  }
  const changes = Object.entries(value)
    .map(([key, field]) => {
      // White under a label is paper, and not the white text of a dark theme.
      if (key === "background" && field === "#ffffff") return [key, field] as const;
      const inside = FRAME_PARTS.includes(key) ? { colors: frame, frame } : maps;
      return [key, recolor(field, inside, isColor || COLOR_FIELD.test(key))] as const;
    })
    .filter(([key, field]) => field !== Reflect.get(value, key));
  return changes.length > 0 ? { ...value, ...Object.fromEntries(changes) } : value;
}

/** `usual` is the theme's font for such texts. A small heading may be set in the other one, and a label too. */
function withThemeFont<Style extends Pick<TextBoxStyle, "fontFamily">>(
  style: Style,
  before: Theme,
  after: Theme,
  usual: "fontHeading" | "fontBody",
): Style {
  const fonts = [usual, "fontHeading", "fontBody"] as const;
  const font = fonts.find((name) => style.fontFamily === before[name]);
  return font && before[font] !== after[font] ? { ...style, fontFamily: after[font] } : style;
}
