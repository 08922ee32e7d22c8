/*
 * Builds the row of tiles that start a new deck. The row is returned at once with its two fixed
 * tiles, and the template tiles follow when the style store has been read. Each change the store
 * reports replaces the template tiles, except while `isPaused` says otherwise. The abort of
 * `signal` ends the subscription and makes a read that is still under way leave the row alone.
 */
import { styleStore } from "../../deck/storage/styleStore";
import type { DeckTemplate, Style } from "../../deck/style/styleSchema";
import { emptyThumbFrame, slideThumb } from "../../slides/render/slideThumb";
import { element } from "../../ui/element";
import { studioIcon } from "../../ui/icons/studioIcon";
import { deckTemplateSlides } from "../decks/newDecks";
import type { HomeHost } from "./homeHost";

/**
 * Also the total given to each thumbnail, whatever the template holds: one with two slides shows
 * them as 1 and 2 of 3.
 */
const FANNED_SLIDES = 3;

/** The ways to start a deck: blank, with the deck builder, or from a deck template of the active style. */
export function createNewTiles(host: HomeHost, isPaused: () => boolean, signal: AbortSignal): HTMLElement {
  const row = element(
    "div",
    "pvs-hm-tiles",
    tile("Blank slide", "", [studioIcon("plus", 22)], () => host.newBlank()),
    tile("Build a deck", "is-ai", [studioIcon("aiMark", 22, "pvs-aimark")], () => host.buildDeck()),
  );
  // Remembered so that a new read removes just these and leaves the two fixed tiles in place.
  let templateTiles: HTMLElement[] = [];

  async function showTemplates() {
    try {
      const styles = await styleStore().all();
      if (signal.aborted) return;
      // Falls back to the first style if the active id matches none. Without styles this is
      // undefined, and the row keeps only its fixed tiles.
      const style = styles.find(({ id }) => id === styleStore().activeId()) ?? styles.at(0);
      for (const old of templateTiles) old.remove();
      templateTiles = style?.deckTemplates.map((template) => templateTile(host, style, template)) ?? [];
      row.append(...templateTiles);
    } catch (error) {
      console.warn("[studio] the styles can't be read:", error);
    }
  }

  // A change during a pause is skipped, not queued: the tiles stay as they are until the next
  // change after it. The first read below doesn't ask `isPaused`.
  const unsubscribe = styleStore().subscribe(() => !isPaused() && void showTemplates());
  signal.addEventListener("abort", unsubscribe);
  void showTemplates();
  return row;
}

function templateTile(host: HomeHost, style: Style, template: DeckTemplate): HTMLElement {
  const minis = deckTemplateSlides(style, template)
    .slice(0, FANNED_SLIDES)
    .map((slide, index) => {
      const frame = emptyThumbFrame("pvs-hm-mini");
      frame.append(slideThumb(slide, style.theme, { n: index + 1, total: FANNED_SLIDES }));
      return frame;
    });
  const label = `New ${template.name}`;
  const open = () => host.fromDeckTemplate(style, template);
  // A template without slides has nothing to fan out and gets an icon instead.
  if (minis.length > 0) return tile(label, "is-fan", minis, open);
  return tile(
    label,
    "is-lone",
    [element("span", "pvs-card-frame pvs-hm-mini", studioIcon("layers", 22))],
    open,
  );
}

function tile(label: string, look: string, art: HTMLElement[], onClick: () => void): HTMLButtonElement {
  const artBox = element("span", "pvs-hm-tile-art", ...art);
  const button = element(
    "button",
    `pvs-hm-tile ${look}`.trim(),
    artBox,
    element("span", "pvs-hm-tile-label", label),
  );
  button.type = "button";
  button.addEventListener("click", onClick);
  return button;
}
