// Switches a deck to a company style, leaving alone what its user chose by hand.

import { plainCopy, samePlain } from "../../base/plainCopy";
import { applyChartFont } from "../../kernel/model/chartFont";
import { type ChartSpec, seriesColorValue } from "../../kernel/model/chartModel";
import { setLegendPosition } from "../../kernel/model/legendGroups";
import { isAccentRef, type Palette, paletteColor, seriesColor } from "../../kernel/model/palette";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import { patchSeriesSpec } from "../../kernel/model/specOverrides";
import { fitTable } from "../components/tableFit";
import { neededTextHeight } from "../components/textFit";
import { applyOps, type DeckOp } from "../deckOps";
import {
  type ChartElement,
  type ColorSource,
  type Deck,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type SlideElement,
  type TableElement,
  type TextBoxStyle,
  type TextElement,
  type TextRole,
  type Theme,
} from "../model/schemas";
import { elementsOfKind } from "../model/slideReads";
import {
  type ColorMap,
  chartFrameColors,
  HEADING_ROLES,
  recolorValue,
  themeChangeOps,
  themeColorMap,
} from "../themeOps";
import { presentStyle } from "./presentStyle";
import type { ElementStyles, Style } from "./styleSchema";

const LEGEND_PLACES = { right: "rt", top: "tc", bottom: "bc" } as const;

type LearnedLook = NonNullable<Style["learned"]>;

/** What a deck has of its new style already. It is left alone, even where a slide departs from it. */
type SettledLook = ElementStyles & {
  /** The colours in which its charts are drawn, if they aren't the learned ones. */
  series?: Palette;
};

interface StyleSwitch {
  before: Theme;
  style: Style;
  previous: Pick<Style, "theme" | "elements"> | undefined;
  settled: SettledLook | undefined;
  colors: ColorMap;
}

/** What the bullets of a list are drawn with. */
const BULLET_KEYS = ["bulletStyle", "bulletChar", "bulletFont"];
/** Frames are drawn for how their text stands in them. Other margins would shrink words that just fit. */
const FRAME_KEYS = ["inset", "wrap", "valign", "autofit"];
/** A slide has one text of these roles. Those of others stand side by side, and stay alike. */
const SINGLE_ROLES: readonly TextRole[] = ["title", "subtitle", "tracker", "source", "footer"];
/** A full frame by the estimate, which is high for lists with small empty lines. */
const FULL_FRAME = 1.25;
/** Slides set these themselves, so a value may be their own although the previous style has the same. */
const SLIDE_KEYS = [...FRAME_KEYS, "fontWeight", "lineHeight", "bullets"];
/** The same goes for the alignment of page numbers and the capitals of labels. */
const SLIDE_ROLES: readonly TextRole[] = ["footer", "label", "tracker"];
/** The share of a company's titles that have its usual font or colour at least, however much they vary. */
const LEAST_TITLES = 0.2;

/** `former` is the style that the deck has followed: values that came from it are replaced. */
export function applyStyleOps(deck: Deck, stored: Style, former?: Style): DeckOp[] {
  const style = presentStyle(stored);
  const previous = former && presentStyle(former);
  const { learned } = style;
  if (learned && isCompanyDeck(deck, style.sources, learned)) {
    const { series } = deck.theme.colors;
    const asLearned = { ...deck, theme: learned.theme };
    return [
      ...backgroundOps(deck, learned.theme),
      ...restylingOps(asLearned, style, learned, { ...learned.elements, series }),
    ];
  }
  return restylingOps(deck, style, previous, deck.styleId === style.id ? learned?.elements : undefined);
}

/** The file's slides without a background of their own keep that of the deck's theme. */
function backgroundOps({ slides, theme }: Deck, next: Theme): DeckOp[] {
  const { background } = theme.colors;
  if (background.toLowerCase() === next.colors.background.toLowerCase()) return [];
  return slides
    .filter((slide) => !slide.background && !slide.archetype)
    .map(({ id }) => ({ op: "updateSlide", slideId: id, patch: { background } }));
}

function restylingOps(
  deck: Deck,
  style: Style,
  previous: StyleSwitch["previous"],
  settled: SettledLook | undefined,
): DeckOp[] {
  const ops: DeckOp[] = [
    { op: "setDeck", patch: { styleId: style.id } },
    ...themeChangeOps(deck, { ...plainCopy(style.theme), footer: nextFooter(deck, style, previous) }),
  ];
  const themed = applyOps(deck, ops).deck;
  const change: StyleSwitch = {
    before: deck.theme,
    style,
    previous,
    settled,
    colors: settled
      ? correctedColorMap(deck.theme, style, settled)
      : chartColorMap(deck.theme, style, previous),
  };
  for (const [i, slide] of themed.slides.entries()) {
    for (const [k, element] of slide.elements.entries()) {
      const patch = elementPatch(element, deck.slides[i].elements[k], slide.elements, change);
      if (patch) ops.push({ op: "updateElement", slideId: slide.id, elementId: element.id, patch });
    }
  }
  return ops;
}

/** The theme whose colours the deck's slides are drawn in: a file's own may be another. */
export function shownTheme(deck: Deck, { sources, learned }: Style): Theme {
  return learned && isCompanyDeck(deck, sources, learned) ? learned.theme : deck.theme;
}

/**
 * Whether the file's slides were drawn like those that the style was learned from, so that they have its look already.
 * Many files share a theme that comes with PowerPoint, and look different all the same.
 */
function isCompanyDeck(
  { title, styleId, theme, slides }: Deck,
  sources: Style["sources"],
  learned: LearnedLook,
): boolean {
  const isSource = sources.some(({ kind, name }) => kind === "deck" && name === title);
  // Decks made here share the theme of their style, too.
  if (styleId && !isSource) return false;
  if (!learned.sourceThemes.some((source) => samePlain(source, theme))) return false;
  const titles = slides
    .filter(({ archetype }) => !archetype)
    .flatMap(({ elements }) => elementsOfKind(elements, "text"))
    .filter(({ role }) => role === "title");
  const look = learned.elements.text.title;
  return (["fontFamily", "color"] as const).every(
    (field) =>
      titles.filter(({ style }) => style[field] === look?.[field]).length >= LEAST_TITLES * titles.length,
  );
}

/**
 * False for a deck whose style was corrected since `opsOf` applied it, and for one whose theme was changed by hand.
 */
export function isInStyle(deck: Deck, style: Style, opsOf = applyStyleOps): boolean {
  const { styleId, theme } = deck;
  const footer = style.theme.footer || theme.footer;
  if (styleId !== style.id || !samePlain(theme, { ...style.theme, footer })) return false;
  // Looks of texts, tables and charts may have been corrected without the theme.
  const { learned } = style;
  if (!learned || samePlain(learned.elements, style.elements)) return true;
  return samePlain(applyOps(deck, opsOf(deck, style, style)).deck.slides, deck.slides);
}

/** What a text of this role has from the theme on every slide, be it written in its style or not. */
function roleThemeDefault(theme: Theme, role: TextRole, key: string): string | number | undefined {
  if (key === "fontFamily") return HEADING_ROLES.includes(role) ? theme.fontHeading : theme.fontBody;
  if (key === "color") return theme.colors.text;
  if (key !== "fontSize") return undefined;
  if (role === "title") return theme.titleSize;
  // Paragraphs have many sizes, and one of them may be the theme's by chance: the last line of a cover, for example.
  return role === "bullets" ? theme.bodySize : undefined;
}

/** A style without a footer takes away that of the previous style, but not the words of the user. */
function nextFooter({ theme }: Deck, style: Style, previous: StyleSwitch["previous"]): string {
  return style.theme.footer || (theme.footer === previous?.theme.footer ? "" : theme.footer);
}

/** `started` is the element before the theme changed: its colours show which of them came from the theme. */
function elementPatch(
  themed: SlideElement,
  started: SlideElement,
  onSlide: readonly SlideElement[],
  change: StyleSwitch,
): Record<string, unknown> | undefined {
  if (themed.kind === "chart" && started.kind === "chart") {
    const spec = restyledChart(started, change);
    return samePlain(spec, themed.spec) ? undefined : { spec };
  }
  if (themed.kind === "text" && started.kind === "text") {
    const patch = fittingLook(started, { ...themed.style, ...textChanges(started, change) }, onSlide);
    return patch.h === undefined && samePlain(patch.style, themed.style) ? undefined : patch;
  }
  if (themed.kind !== "table" || started.kind !== "table") return undefined;
  const style = restyledTable(themed, started, onSlide, change);
  return samePlain(style, themed.style) ? undefined : { style };
}

/** Words that fitted their frame, or stood above something in it, still do, if need be in a smaller size. */
function fittingLook(
  element: TextElement,
  style: TextBoxStyle,
  onSlide: readonly SlideElement[],
): { style: TextBoxStyle; h?: number } {
  const { x, y, w, h } = element;
  const height = (look: TextBoxStyle) => neededTextHeight({ ...element, style: look }, element.text);
  const [before, after] = [height(element.style), height(style)];
  const isTop = (style.valign ?? "top") === "top";
  const room = isTop ? Math.min(h, nextBelow({ x, w, end: y + before }, onSlide) - y) : h;
  const runsOut = before <= FULL_FRAME * h && after > Math.max(before, room);
  if (!runsOut || style.autofit === "resize") return { style };
  return { style: { ...style, autofit: "shrink" }, ...(room < h && { h: room }) };
}

/** Maps the colours of charts under the previous style or theme to those of the new style. */
function chartColorMap(before: Theme, style: Style, previous: StyleSwitch["previous"]): ColorMap {
  const chart = style.elements.chart;
  const old = previous?.elements.chart;
  const pairs = [
    ...chart.seriesColors.flatMap((color, i) => [
      [old?.seriesColors[i], color],
      [before.colors.series[i], color],
    ]),
    [old?.highlightColor, chart.highlightColor],
    [before.colors.accent, chart.highlightColor],
    [old?.mutedColor, chart.mutedColor],
    ...themeColorMap(before, style.theme),
  ];
  const colors = new Map<string, string>();
  for (const [from, to] of pairs) {
    // A colour that stays the same is settled too. Otherwise a later pair would move it, and a style applied
    // a second time would swap colours.
    const key = from?.toLowerCase();
    if (key && to && !colors.has(key)) colors.set(key, to.toLowerCase() === key ? key : to);
  }
  for (const [from, to] of colors) if (from === to) colors.delete(from);
  return colors;
}

/** For charts that have the style's colours already, so that only later corrections change them. */
function correctedColorMap(
  before: Theme,
  { elements: { chart }, theme }: Style,
  settled: SettledLook,
): ColorMap {
  const { seriesColors, highlightColor, mutedColor } = settled.chart;
  const colors = new Map(themeColorMap(before, theme));
  const pairs = [
    ...seriesColors.map((color, i) => [color, chart.seriesColors[i]]),
    [highlightColor, chart.highlightColor],
    [mutedColor, chart.mutedColor],
  ];
  for (const [from, to] of pairs) {
    const isStillUsed = chart.seriesColors.some((color) => color.toLowerCase() === from.toLowerCase());
    if (to && !isStillUsed && !colors.has(from.toLowerCase())) colors.set(from.toLowerCase(), to);
  }
  return colors;
}

function restyledChart(element: ChartElement, { before, style, previous, settled, colors }: StyleSwitch) {
  const own = settled?.series ? withFixedColors(element, settled.series, before.colors.series) : element.spec;
  const spec = recolorValue(plainCopy(own), colors, chartFrameColors(colors, before, style.theme));
  const { fontFamily, legend } = style.elements.chart;
  const { fontBody } = style.theme;
  if (fontBody !== before.fontBody) applyChartFont(spec, fontBody);
  if (fontFamily && fontFamily !== fontBody && fontFamily !== settled?.chart.fontFamily)
    applyChartFont(spec, fontFamily);
  const { legend: oldLegend = "right" } = (settled ?? previous?.elements)?.chart ?? {};
  if (legend !== oldLegend && spec.legend) {
    const seriesIds = element.table.series.map(({ id }) => id);
    // Bridges and charts whose legend was hidden by hand do without one in every style.
    if (legend === "none" || oldLegend === "none")
      setSeriesLabelPlace(spec, seriesIds, legend === "none" ? "hidden" : "legend");
    if (legend !== "none") setLegendPosition(spec, LEGEND_PLACES[legend]);
  }
  return spec;
}

/** The chart with colours in place of slots that have another colour in the palette `after`. */
function withFixedColors({ spec, table }: ChartElement, before: Palette, after: Palette): ChartSpec {
  const fixed = fixedColors(plainCopy(spec), before, after);
  for (const { id } of table.series) {
    const color = seriesColor(spec, table, id, before);
    if (!seriesColorValue(spec, id) && color !== seriesColor(spec, table, id, after))
      patchSeriesSpec(fixed, id, { color });
  }
  return fixed;
}

function fixedColors<T>(value: T, before: Palette, after: Palette): T;
function fixedColors(value: unknown, before: Palette, after: Palette): unknown {
  if (isAccentRef(value)) {
    const color = paletteColor(before, value.accent);
    return color === paletteColor(after, value.accent) ? value : color;
  }
  if (Array.isArray(value)) return value.map((item: unknown) => fixedColors(item, before, after));
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, field]) => [key, fixedColors(field, before, after)]),
  );
}

function restyledTable(
  element: TableElement,
  { style: started }: TableElement,
  onSlide: readonly SlideElement[],
  { before, style, previous, settled }: StyleSwitch,
) {
  const { style: own } = element;
  const { table } = style.elements;
  const old = previous?.elements.table;
  const chosen = { ...started, headerColor: chosenColor(started.headerColor, started.headerColorSource) };
  const follows = (key: "headerColor" | "ruleColor" | "fontSize", sources: readonly unknown[]) =>
    table[key] !== settled?.table[key] &&
    [undefined, old?.[key], settled?.table[key], ...sources].includes(chosen[key]);
  const { muted, rule } = before.colors;
  const { colors } = style.theme;
  return {
    ...own,
    ...(follows("headerColor", [muted, colors.muted]) && {
      headerColor: table.headerColor,
      // The former colour isn't the words' own any more.
      ...(table.headerColor !== started.headerColor && { headerColorSource: undefined }),
    }),
    ...(follows("ruleColor", [rule, colors.rule]) && { ruleColor: table.ruleColor }),
    ...(follows("fontSize", [11, 13]) &&
      hasRoomFor(table.fontSize, element, onSlide) && { fontSize: table.fontSize }),
  };
}

/** Larger letters make rows higher, which must not run into what stands below the table. */
function hasRoomFor(fontSize: number, table: TableElement, onSlide: readonly SlideElement[]): boolean {
  const { x, y, w, h, style } = table;
  if (fontSize <= (style.fontSize ?? 0)) return true;
  const end = Math.min(SLIDE_HEIGHT, nextBelow({ x, w, end: y + h }, onSlide));
  return !fitTable({ ...table, h: end - y, style: { ...style, fontSize } }).shrunk;
}

/** Where the next element begins below something that ends there; infinite if there is none. */
function nextBelow(
  { x, w, end }: { x: number; w: number; end: number },
  onSlide: readonly SlideElement[],
): number {
  const below = onSlide.filter((other) => other.y >= end && other.x < x + w && other.x + other.w > x);
  return Math.min(...below.map(({ y }) => y));
}

/** On a ground on which words couldn't be read, they are shown in another colour than the one chosen for them. */
function chosenColor(color: string | undefined, source: ColorSource | undefined): string | undefined {
  return source?.color && source.shown === color ? source.color : color;
}

function textChanges(element: TextElement, { before, style, previous, settled }: StyleSwitch) {
  const { role, style: shown, x, w } = element;
  const own = { ...shown, color: chosenColor(shown.color, shown.colorSource) };
  const isOnLeft = SINGLE_ROLES.includes(role) && x + w / 2 < 0.45 * SLIDE_WIDTH;
  const look = style.elements.text[role] ?? {};
  const settledLook = settled?.text[role] ?? {};
  const oldLook = Object.entries(previous?.elements.text[role] ?? {})
    // Slides write some words in the muted colour themselves. Paragraphs rather have it from their style.
    .filter(([, value]) => value !== before.colors.muted || role === "body" || role === "bullets");
  const old = Object.fromEntries(oldLook);
  const changes = Object.entries(look).filter(([key, wanted]) => {
    if (FRAME_KEYS.includes(key)) return false;
    // Centred in a box on the left, a cover's title would line up with nothing else.
    if (key === "align" && wanted !== "left" && isOnLeft) return false;
    if (samePlain(Reflect.get(settledLook, key), wanted)) return false;
    // The numbers of a list are the user's choice.
    if (own.bulletStyle === "number" && BULLET_KEYS.includes(key)) return false;
    const value: unknown = Reflect.get(own, key);
    const sources: unknown[] = [
      old[key],
      Reflect.get(settledLook, key),
      roleThemeDefault(before, role, key),
      roleThemeDefault(style.theme, role, key),
    ];
    return value === undefined || sources.some((source) => samePlain(source, value));
  });
  // What the next style says nothing about is as the theme has it.
  const leftovers = oldLook.filter(([key, value]) => {
    if (key in look || SLIDE_KEYS.includes(key) || SLIDE_ROLES.includes(role)) return false;
    // Only lists have the theme's size on every slide.
    return (key !== "fontSize" || role === "bullets") && samePlain(Reflect.get(own, key), value);
  });
  const fields = Object.fromEntries([
    ...leftovers.map(([key]) => [key, roleThemeDefault(style.theme, role, key)]),
    ...changes,
  ]);
  // The former colour isn't the words' own any more.
  return "color" in fields && fields.color !== shown.color ? { ...fields, colorSource: undefined } : fields;
}
