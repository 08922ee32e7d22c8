/*
 * Checks how slides made from archetypes take on a style, and what they keep. The usual path is to
 * build a deck, let `deckStyleOps` work out the operations for a style, apply them, and compare
 * the result with a starter rendered directly in that style. The other cases cover user edits,
 * charts with data of their own, slides that came with a company's file, and slides that are only
 * planned.
 */
import { expect, test } from "vitest";
import { plainCopy } from "../../base/plainCopy";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import { newDeck, newSlide } from "../../deck/model/factories";
import { newOutlineSlide } from "../../deck/model/planningSlides";
import type { Slide, Theme } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { applyStyleOps, isInStyle } from "../../deck/style/applyStyle";
import { newStyle } from "../../deck/style/newStyle";
import type { Style } from "../../deck/style/styleSchema";
import { seriesColor } from "../../kernel/model/palette";
import { companyStyle } from "../../testing/companyStyle";
import { archetypeStarter, deckStyleOps } from "./newSlides";
import { renderArchetype } from "./renderArchetype";
import { SLIDE_ARCHETYPES } from "./slideArchetypes";

test("charts of new slides take a learned style's colours as the company uses them", () => {
  const style = companyStyle();
  style.sources = [{ id: "s", name: "Review", kind: "pptx", slideCount: 9, addedAt: "" }];
  style.elements.chart.seriesColors = [...style.theme.colors.series];
  style.elements.chart.singleColor = "#3d9489";
  const specOf = (id: string) =>
    elementsOfKind(archetypeStarter(id, style.theme, style).elements, "chart")[0].spec;
  // The first colour stands on the axis.
  const stack = Object.values(specOf("chart-full").series ?? {});
  // The entries stand in the order of the series, Contract before Spot, so the series drawn on the
  // axis is the second one.
  expect(stack.map(({ color }) => color)).toEqual([{ accent: 2 }, { accent: 1 }]);
  const totals = Object.values(specOf("bridge").points ?? {});
  // Two points of the sample bridge have a fill of their own, and both take `singleColor`.
  expect(totals.map(({ fill }) => fill)).toEqual(["#3d9489", "#3d9489"]);
});

/** A lecturer's style: large, centred titles in capitals, red bullets, and the legend below. */
function learnedStyle(): Style {
  const style = companyStyle();
  const { theme, elements } = style;
  style.sources = [{ id: "s", name: "Review", kind: "pptx", slideCount: 9, addedAt: "" }];
  // Larger than the layouts allow: `ElementBuilder` caps them, 44 to 24 for titles and 24 to 14
  // for body text.
  Object.assign(theme, { titleSize: 44, bodySize: 24 });
  elements.text = {
    title: { color: "#8a6d1f", fontFamily: "Georgia", fontSize: 44, align: "center", uppercase: true },
    bullets: { fontSize: 24, fontWeight: 700, bulletChar: "•", bulletColor: "#c00000" },
    body: { fontSize: 24, align: "center" },
  };
  // `toReversed` leaves the theme's own order alone, so the chart's colours and the theme's differ
  // in order and a mix-up would show.
  Object.assign(elements.chart, { legend: "bottom", seriesColors: theme.colors.series.toReversed() });
  Object.assign(elements.table, { fontSize: 18, headerColor: "#c00000" });
  // Comes last, so that what was learned includes all the settings made above.
  style.learned = plainCopy({ sourceThemes: [], theme, elements });
  return style;
}

// Runs once for each archetype, so a new layout is covered as soon as it is in the list.
test.each(SLIDE_ARCHETYPES.map(({ id }) => id))(
  "%s looks the same whether it was added before or after its style was chosen, or corrected",
  (id) => {
    const first = newStyle();
    const learned = learnedStyle();
    // A copy, because `learned` is still needed unchanged for the first round.
    const corrected = plainCopy(learned);
    Object.assign(corrected.theme, { fontHeading: "Verdana" });
    corrected.theme.colors.accent = "#1d4ed8";
    let deck = newDeck({ theme: first.theme, slides: [newSlide(archetypeStarter(id, first.theme, first))] });
    const change = (ops: DeckOp[]) => {
      // Each round starts from the result of the one before, so leftovers of an earlier style
      // would show up in a later comparison.
      deck = applyOps(deck, ops).deck;
    };
    // Pairs of the style to apply and the one before it. In the second pair the corrected style is
    // its own predecessor, although the deck still looks like `learned`, as when a style is
    // corrected in place. The third returns to the start.
    for (const [style, previous] of [
      [learned, first],
      [corrected, corrected],
      [first, corrected],
    ]) {
      change(deckStyleOps(deck, style, previous));
      expect(deck.slides[0].elements).toEqual(archetypeStarter(id, style.theme, style).elements);
    }
  },
);

test("a style leaves the words, places and colours that the user gave a layout", () => {
  const first = newStyle();
  const slide = newSlide(archetypeStarter("chart-comments", first.theme, first));
  const deck = newDeck({ theme: first.theme, slides: [slide] });
  // Touches words, place and look, but only two fields of the look, so that the rest can still
  // follow the style.
  const patch = { text: "Grow in the north", x: 60, style: { color: "#7c3aed", italic: true } };
  const edits: DeckOp[] = [{ op: "updateElement", slideId: slide.id, elementId: "comments", patch }];
  const edited = applyOps(deck, edits).deck;
  const style = learnedStyle();
  const { slides } = applyOps(edited, deckStyleOps(edited, style, first)).deck;
  const [comments, fresh] = [
    slides[0].elements,
    archetypeStarter("chart-comments", style.theme, style).elements,
  ].map((elements) => elementsOfKind(elements, "text").find(({ id }) => id === "comments"));
  // The look is merged on its own. Spreading `patch` alone would replace the whole `style` by its
  // two fields, and the font of the new style would be missing from the expectation.
  expect(comments).toEqual({ ...fresh, ...patch, style: { ...fresh?.style, ...patch.style } });
});

function chartSlide(archetype: string, chart_type: string, values: unknown[][], theme: Theme): Slide {
  // Names are made up from the shape of the data: `[[10], [8], [5]]` gives one category, "Year 1",
  // and three series, "Lane 1" to "Lane 3".
  const categories = values[0].map((_, i) => `Year ${i + 1}`);
  const series = values.map((_, i) => ({ name: `Lane ${i + 1}` }));
  const content = { title: "Freight", chart: { chart_type, table: { categories, series, values } } };
  return newSlide({ archetype, elements: renderArchetype(archetype, content, { theme }) });
}

function seriesColors({ elements }: Slide, theme: Theme) {
  const [{ spec, table }] = elementsOfKind(elements, "chart");
  // Resolves the colour of each series from spec, table and theme together, so the tests don't
  // depend on where a colour is stored.
  return table.series.map(({ id }) => seriesColor(spec, table, id, theme.colors.series));
}

// Three series against the sample's two, and six steps against the sample's five.
test.each([
  ["chart-full", "stackedBar", [[10], [8], [5]]],
  ["bridge", "waterfall", [[18, 11, 6, -4, 3, "total"]]],
])("on %s, a %s chart with other parts than the sample doesn't get its colours", (id, chart_type, values) => {
  const first = newStyle();
  const style = learnedStyle();
  style.elements.chart.singleColor = "#c00000";
  const slide = chartSlide(id, chart_type, values, first.theme);
  const deck = newDeck({ theme: first.theme, slides: [slide] });
  const { slides, theme } = applyOps(deck, deckStyleOps(deck, style, first)).deck;
  const colors = seriesColors(slides[0], theme);
  // No two series share a colour. The bridge has a single series, so for it the check of the
  // points below is the one that counts.
  expect(new Set(colors).size).toBe(colors.length);
  // Both totals of a bridge.
  const [{ spec }] = elementsOfKind(slides[0].elements, "chart");
  // One fill for both, or none at all, passes; two different ones would mean that a sample's
  // colour landed on another bar.
  expect(new Set(Object.values(spec.points ?? {}).map(({ fill }) => fill)).size).toBeLessThan(2);
});

test("in a company's own file, its slides stay and those that were added take the style", () => {
  const style = learnedStyle();
  const series = ["#9f2936", "#666666", "#000000", "#f07f09"];
  const theme = { ...style.theme, colors: { ...style.theme.colors, text: "#000000", series } };
  // The deck below uses this same theme, which makes its file one that the style was learned from.
  style.learned?.sourceThemes.push(theme);
  const look = style.elements.text.title;
  // Has the style's title look except for the size, 50 instead of 44, and its slide names no
  // archetype. It has to come through unchanged.
  const own = { id: "own", kind: "text", role: "title", x: 0, y: 0, w: 400, h: 60, text: "Ferries" } as const;
  const slides = [
    newSlide({ elements: [{ ...own, style: { ...look, fontSize: 50 } }] }),
    newSlide(archetypeStarter("chart-comments", theme)),
    chartSlide("chart-full", "stackedBar", [[10], [8], [5]], theme),
  ];
  const deck = newDeck({ theme, slides });
  const [kept, added, withOwnSeries] = applyOps(deck, deckStyleOps(deck, style)).deck.slides;
  expect(kept.elements).toEqual(slides[0].elements);
  expect(added.elements).toEqual(archetypeStarter("chart-comments", style.theme, style).elements);
  // The three lanes take the second to the fourth series colour of the style; the first is left
  // out.
  expect(seriesColors(withOwnSeries, style.theme)).toEqual(style.theme.colors.series.slice(1));
});

test("a deck is in its style although a corrected look of tables isn't that of its layouts", () => {
  const style = learnedStyle();
  const { theme, id } = style;
  const deck = newDeck({
    theme,
    styleId: id,
    slides: [newSlide(archetypeStarter("options-table", theme, style))],
  });
  // Changed only after the slide was rendered with 18, and nothing is applied in between.
  style.elements.table.fontSize = 16;
  expect(isInStyle(deck, style, deckStyleOps)).toBe(true);
});

test("a planned slide that only names its layout has its own look in each style", () => {
  const { theme } = newStyle();
  const plan = newOutlineSlide({ title: "Grow", bullets: ["North"], archetype: "chart-comments" }, theme);
  const deck = newDeck({ theme, slides: [plan] });
  // With no rendered layout to redo, the result is just the general style operations.
  expect(deckStyleOps(deck, learnedStyle())).toEqual(applyStyleOps(deck, learnedStyle()));
});
