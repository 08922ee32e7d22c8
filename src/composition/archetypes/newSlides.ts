// What a new slide with a built-in layout looks like in a style, and how those that were added before get the same look.

import { mergeEdits } from "../../base/mergeEdits";
import { samePlain } from "../../base/plainCopy";
import { textStyleOf, withTextStyle } from "../../deck/components/elementWords";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import type { Deck, Slide, SlideElement, Theme } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { applyStyleOps, shownTheme } from "../../deck/style/applyStyle";
import { chartPaletteFromTheme, chartRulesFromStyle } from "../../deck/style/chartRules";
import { presentStyle } from "../../deck/style/presentStyle";
import type { Style } from "../../deck/style/styleSchema";
import { restyleElementForTheme, themeColorMaps } from "../../deck/themeOps";
import { type RenderArchetypeOptions, renderArchetype } from "./renderArchetype";
import { getArchetype } from "./slideArchetypes";

/** The elements of a slide to start from, with sample charts, tables and figures. `style` is the deck's own, as stored. */
export function archetypeStarter(
  id: string,
  theme: Theme,
  style?: Style,
): Pick<Slide, "archetype" | "elements"> {
  return { archetype: id, elements: starterElements(id, theme, style && presentStyle(style)) };
}

function starterElements(
  id: string,
  theme: Theme,
  style: Style | undefined,
  tracker: Pick<RenderArchetypeOptions, "section" | "sections"> = {},
): SlideElement[] {
  const { series, ownRamp, isRanked, singleColor } = style ? chartRulesFromStyle(style) : {};
  // All but the colours of charts follows the theme.
  const palette = {
    ...chartPaletteFromTheme(theme),
    isRanked,
    singleColor,
    ...(ownRamp && series && { series, ownRamp }),
  };
  return renderArchetype(
    id,
    { title: "Slide title" },
    { theme, palette, textLooks: style?.elements.text, wireframe: true, pageNumber: "{page}", ...tracker },
  );
}

/**
 * Switches a deck to a style. Whatever slides with a built-in layout still have of it becomes what a new slide has.
 * `previous` is the style that the deck has followed.
 */
export function deckStyleOps(deck: Deck, style: Style, previous?: Style): DeckOp[] {
  const ops = applyStyleOps(deck, style, previous);
  const restyled = applyOps(deck, ops).deck;
  const maps = themeColorMaps(deck.theme, restyled.theme);
  const themed = (element: SlideElement) => restyleElementForTheme(element, deck.theme, restyled.theme, maps);
  const followed = previous && presentStyle({ ...previous, theme: deck.theme });
  const present = presentStyle(style);
  const isCompanyFile = shownTheme(deck, style) !== deck.theme;

  const layoutOps = deck.slides.flatMap((slide, i): DeckOp[] => {
    const { id, archetype = "", section, status, templateId } = slide;
    // Planned slides, and those from a company's template, only name a layout.
    if (!getArchetype(archetype) || status === "outline" || templateId) return [];
    const labels = elementsOfKind(slide.elements, "text").filter(({ role }) => role === "tracker");
    const tracker = { section, sections: labels.map(({ text }) => text) };
    const [before, after] = [
      starterElements(archetype, deck.theme, followed, tracker),
      starterElements(archetype, restyled.theme, present, tracker),
    ];
    const elements = slide.elements.map((element, k) => {
      const [drawn, fresh] = [before, after].map((list) => partOf(list, element));
      if (drawn && fresh) return mergeEdits(themed(drawn), themed(asChosen(element, drawn)), fresh);
      // The charts that a company's file came with are in its style already, but not those of layouts.
      const isLayoutChart = element.kind === "chart" && before.some((part) => part.id === element.id);
      return isCompanyFile && isLayoutChart ? themed(element) : restyled.slides[i].elements[k];
    });
    return samePlain(elements, restyled.slides[i].elements)
      ? []
      : [{ op: "setElements", slideId: id, elements }];
  });
  return [...ops, ...layoutOps];
}

/** A colour that was kept readable in the style before is still the one that the layout had chosen. */
function asChosen(element: SlideElement, drawn: SlideElement): SlideElement {
  const { color, colorSource } = textStyleOf(element) ?? {};
  const chosen = textStyleOf(drawn)?.color;
  const isChosen = colorSource?.shown === color && colorSource?.color === chosen;
  return colorSource && isChosen
    ? withTextStyle(element, { color: chosen, colorSource: undefined })
    : element;
}

/** What the layout draws for this element. A list may have more items than the layout's sample. */
function partOf(drawn: readonly SlideElement[], element: SlideElement): SlideElement | undefined {
  const { id, kind } = element;
  const find = (partId: string) => drawn.find((part) => part.id === partId && part.kind === kind);
  const part = find(id) ?? find(id.replace(/-\d+$/, ""));
  return samePlain(coloredParts(part), coloredParts(element)) ? part : undefined;
}

/** What a chart has colours for. Those of the layout's sample would be mixed with others on a chart that has more. */
function coloredParts(element: SlideElement | undefined): string[] | undefined {
  if (element?.kind !== "chart") return undefined;
  const { spec, table } = element;
  return [spec.type, ...table.series.map(({ id }) => id), ...Object.keys(spec.points ?? {})];
}
