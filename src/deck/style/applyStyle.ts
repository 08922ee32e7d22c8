// Switches a deck to a company style, leaving alone what its user chose by hand.

import { plainCopy, samePlain } from "../../base/plainCopy";
import { applyChartFont } from "../../kernel/model/chartFont";
import { setLegendPosition } from "../../kernel/model/legendGroups";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import { applyOps, type DeckOp } from "../deckOps";
import type {
  ChartElement,
  Deck,
  SlideElement,
  TableElement,
  TextElement,
  TextRole,
  Theme,
} from "../model/schemas";
import { type ColorMap, HEADING_ROLES, recolorValue, themeChangeOps, themeColorMap } from "../themeOps";
import type { Style } from "./styleSchema";

const LEGEND_PLACES = { right: "rt", top: "tc", bottom: "bc" } as const;

interface StyleSwitch {
  before: Theme;
  style: Style;
  previous: Style | undefined;
  colors: ColorMap;
}

/** `previous` is the style that the deck has followed: values that came from it are replaced. */
export function applyStyleOps(deck: Deck, style: Style, previous?: Style): DeckOp[] {
  const ops: DeckOp[] = [
    { op: "setDeck", patch: { styleId: style.id } },
    ...themeChangeOps(deck, { ...plainCopy(style.theme), footer: nextFooter(deck, style, previous) }),
  ];
  const themed = applyOps(deck, ops).deck;
  const change: StyleSwitch = {
    before: deck.theme,
    style,
    previous,
    colors: chartColorMap(deck.theme, style, previous),
  };
  for (const [i, slide] of themed.slides.entries()) {
    for (const [k, element] of slide.elements.entries()) {
      const patch = elementPatch(element, deck.slides[i].elements[k], change);
      if (patch) ops.push({ op: "updateElement", slideId: slide.id, elementId: element.id, patch });
    }
  }
  return ops;
}

/** False for a deck whose style was corrected since it was applied, and for one whose theme was changed by hand. */
export function isInStyle({ styleId, theme }: Deck, style: Style): boolean {
  const footer = style.theme.footer || theme.footer;
  return styleId === style.id && samePlain(theme, { ...style.theme, footer });
}

/** The value that a text of this role has from the theme, when its style is silent. */
export function roleThemeDefault(theme: Theme, role: TextRole, key: string): string | number | undefined {
  if (key === "fontFamily") return HEADING_ROLES.includes(role) ? theme.fontHeading : theme.fontBody;
  if (key === "color") return theme.colors.text;
  if (key !== "fontSize") return undefined;
  if (role === "title") return theme.titleSize;
  return role === "body" || role === "bullets" ? theme.bodySize : undefined;
}

/** A style without a footer takes away that of the previous style, but not the words of the user. */
function nextFooter({ theme }: Deck, style: Style, previous: Style | undefined): string {
  return style.theme.footer || (theme.footer === previous?.theme.footer ? "" : theme.footer);
}

/** `started` is the element before the theme changed: its colours show which of them came from the theme. */
function elementPatch(
  themed: SlideElement,
  started: SlideElement,
  change: StyleSwitch,
): Record<string, unknown> | undefined {
  if (themed.kind === "chart" && started.kind === "chart") {
    const spec = restyledChart(started, change);
    return samePlain(spec, themed.spec) ? undefined : { spec };
  }
  if (themed.kind !== "table" && themed.kind !== "text") return undefined;
  const style = themed.kind === "table" ? restyledTable(themed, change) : restyledText(themed, change);
  return samePlain(style, themed.style) ? undefined : { style };
}

/** Maps the colours of charts under the previous style or theme to those of the new style. */
function chartColorMap(before: Theme, style: Style, previous: Style | undefined): ColorMap {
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

function restyledChart(element: ChartElement, { before, style, previous, colors }: StyleSwitch) {
  const spec = recolorValue(plainCopy(element.spec), colors);
  const { fontFamily, legend } = style.elements.chart;
  const { fontBody } = style.theme;
  if (fontBody !== before.fontBody) applyChartFont(spec, fontBody);
  if (fontFamily && fontFamily !== fontBody) applyChartFont(spec, fontFamily);
  if (legend !== (previous?.elements.chart.legend ?? "right") && spec.legend) {
    const seriesIds = element.table.series.map(({ id }) => id);
    setSeriesLabelPlace(spec, seriesIds, legend === "none" ? "hidden" : "legend");
    if (legend !== "none") setLegendPosition(spec, LEGEND_PLACES[legend]);
  }
  return spec;
}

function restyledTable({ style: own }: TableElement, { before, style, previous }: StyleSwitch) {
  const { table } = style.elements;
  const old = previous?.elements.table;
  const follows = <T>(value: T | undefined, sources: readonly (T | undefined)[]) =>
    value === undefined || sources.includes(value);
  const restyled = { ...own };
  if (follows(own.headerColor, [old?.headerColor, before.colors.muted, style.theme.colors.muted])) {
    restyled.headerColor = table.headerColor;
  }
  if (follows(own.ruleColor, [old?.ruleColor, before.colors.rule, style.theme.colors.rule])) {
    restyled.ruleColor = table.ruleColor;
  }
  if (follows(own.fontSize, [old?.fontSize, 11, 13])) restyled.fontSize = table.fontSize;
  return restyled;
}

function restyledText({ role, style: own }: TextElement, { before, style, previous }: StyleSwitch) {
  const changes = Object.entries(style.elements.text[role] ?? {}).filter(([key]) => {
    const value: unknown = Reflect.get(own, key);
    const sources: unknown[] = [
      Reflect.get(previous?.elements.text[role] ?? {}, key),
      roleThemeDefault(before, role, key),
      roleThemeDefault(style.theme, role, key),
    ];
    return value === undefined || sources.some((source) => samePlain(source, value));
  });
  return { ...own, ...Object.fromEntries(changes) };
}
