/*
 * Rates a set of decks by its number of decks, slides and charts, and shows the result as a bar, a
 * label and three counts. Each call of show sums the decks afresh and replaces the figures.
 */
import { countNoun } from "../../../base/words";
import { element } from "../../../ui/element";
import type { DeckStats } from "../../runs/droppedDecks";
import { meanOf } from "../../statistics";
import { progressBar } from "../../widgets/controls";

/** Enough material for a good analysis. */
const ENOUGH = { decks: 3, slides: 100, charts: 10 };

/** Shows how much the decks give an analysis to learn from. */
export function createQualityMeter(): { el: HTMLElement; show(decks: readonly DeckStats[]): void } {
  const bar = progressBar("Quality of the decks");
  const stats = element("div", "pvs-ob-stats");
  const el = element("div", "pvs-ob-meter", bar.el, stats);
  return {
    el,
    show(decks) {
      const total = (key: keyof DeckStats) => decks.reduce((sum, deck) => sum + deck[key], 0);
      const counts = { deck: decks.length, slide: total("slides"), chart: total("charts") };
      const { fill, label } = deckSetQuality(counts.deck, counts.slide, counts.chart);
      bar.fill(fill);
      el.dataset.quality = label;
      // The keys serve twice: as the noun to count and, with an "s", as the figure's data-stat.
      const figures = Object.entries(counts).map(([noun, count]) => {
        const figure = element("span", "", countNoun(count, noun));
        figure.dataset.stat = `${noun}s`;
        return figure;
      });
      stats.replaceChildren(element("b", "", label), ...figures);
    },
  };
}

export function deckSetQuality(
  decks: number,
  slides: number,
  charts: number,
): { fill: number; label: string } {
  if (decks === 0) return { fill: 0, label: "Add decks" };
  const shares = [decks / ENOUGH.decks, slides / ENOUGH.slides, charts / ENOUGH.charts];
  // Each share is capped at 1, so that plenty of one thing can't make up for another. Example: 9
  // decks, 900 slides and no charts give 1, 1 and 0, a mean of 0.667 and "Fair".
  const fill = meanOf(shares.map((share) => Math.min(1, share)));
  return { fill, label: fill >= 0.9 ? "Strong" : fill >= 0.5 ? "Fair" : "Thin" };
}
