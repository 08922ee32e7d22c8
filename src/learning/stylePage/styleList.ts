/*
 * Shows the styles as a grid of cards and rebuilds it only when something visible on them has
 * changed or their entrance is to be played. Each draw reduces the styles to plain facts, compares
 * these as JSON with those last drawn, and builds the pictures and cards from the facts alone.
 * Cards therefore hold no style, just an id that they pass to the actions. The pictures are also
 * kept by style id, so that a caller can find the one that belongs to a style's page.
 */
import { countNoun } from "../../base/words";
import { styleName } from "../../deck/style/styleName";
import type { Style } from "../../deck/style/styleSchema";
import { resolveFontFamily } from "../../slides/fonts/fontNames";
import { requestWebFonts } from "../../slides/fonts/webFonts";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { studioIcon, studioIconHtml } from "../../ui/icons/studioIcon";
import { colorSwatch, pill, plainButton, staggerEntrance } from "../widgets/controls";
import type { StyleActions } from "./styleDetail";
import { type MenuEntry, openStyleMenu } from "./styleMenu";

interface ListActions extends StyleActions {
  /** `from` is the picture that turns into the page's header. */
  open(id: string, how: { from: HTMLElement; isRenaming: boolean }): void;
  create(): Promise<void>;
}

/**
 * The grid is empty until the first `draw`. A redraw replaces the pictures, so ask `pictureOf`
 * again instead of keeping its result; it is undefined for a style that isn't drawn.
 */
export interface StyleList {
  el: HTMLElement;
  draw(styles: readonly Style[], options?: { isEntering: boolean }): void;
  pictureOf(styleId: string): HTMLElement | undefined;
}

/** All that a card shows. */
type CardFacts = ReturnType<typeof cardFacts>;

export function createStyleList(actions: ListActions): StyleList {
  const grid = element("div", "pvs-st-list");
  const create = createButton({
    variant: "primary",
    icon: studioIconHtml("plus", 14),
    label: "New style",
    onClick: () => void actions.create(),
  });
  const pictures = new Map<string, HTMLElement>();
  let drawn = "";

  return {
    el: element("div", "", element("header", "pvs-st-listhead", element("h1", "", "Styles"), create), grid),
    draw(styles, { isEntering } = { isEntering: false }) {
      // Whether a style is the default isn't part of the style, so it is added to the facts;
      // otherwise a new default would leave the old badge in place.
      const facts = styles.map((style) => cardFacts(style, actions.isActive(style.id)));
      // An analysis stores its style every second; the cards must not lose the focus or their menu to that.
      const key = JSON.stringify(facts);
      // An entrance is drawn even with equal facts, as it needs new cards to animate.
      if (!isEntering && key === drawn) return;
      drawn = key;
      // Without this, the pictures of deleted styles would still be found.
      pictures.clear();
      grid.classList.toggle("is-settled", !isEntering);
      grid.replaceChildren(
        ...facts.map((fact, index) => {
          // The picture is made apart from its card because both the map and the card's `open`
          // need this very element.
          const picture = stylePicture(fact);
          pictures.set(fact.id, picture);
          const card = styleCard(fact, picture, actions);
          staggerEntrance(card, index);
          return card;
        }),
      );
    },
    pictureOf: (styleId) => pictures.get(styleId),
  };
}

/**
 * Whatever a card shows must come from here, or a change to it won't cause a redraw. The reverse
 * holds too: replacing three slide templates by three others leaves the count, and so the card, as
 * it is. The same goes for a seventh series colour, since six are shown.
 */
function cardFacts(style: Style, isDefault: boolean) {
  const { id, theme, elements, slideTemplates, deckTemplates, sources } = style;
  const counts = [
    countNoun(slideTemplates.length, "slide template"),
    countNoun(deckTemplates.length, "deck template"),
    countNoun(sources.length, "source deck"),
  ];
  return {
    id,
    name: styleName(style),
    theme,
    series: elements.chart.seriesColors.slice(0, 6),
    counts,
    isDefault,
  };
}

function stylePicture({ theme, series, isDefault }: CardFacts): HTMLElement {
  requestWebFonts([theme.fontHeading, theme.fontBody]);
  const sample = (className: string, text: string, font: string, color: string) => {
    const el = element("span", className, text);
    Object.assign(el.style, { fontFamily: resolveFontFamily(font).css, color });
    return el;
  };
  const picture = element(
    "div",
    "pvs-st-art",
    sample("pvs-st-aa", "Aa", theme.fontHeading, theme.colors.text),
    sample("", "Body text", theme.fontBody, theme.colors.muted),
    element("span", "pvs-st-band", ...series.map(colorSwatch)),
  );
  picture.style.background = theme.colors.background;
  // The badge sits inside the picture, so it is part of what `open` passes on as `from`.
  if (isDefault) picture.append(pill("Default", "primary"));
  return picture;
}

function styleCard({ id, name, counts }: CardFacts, picture: HTMLElement, actions: ListActions): HTMLElement {
  // Callers wrap this in a function of their own, so that no event or other argument is taken for
  // `isRenaming`.
  const open = (isRenaming = false) => actions.open(id, { from: picture, isRenaming });
  // The button and the right click open the same entries; removing is passed to the menu
  // separately.
  const entries: MenuEntry[] = [
    ["Open", "folder", () => open()],
    ["New deck", "plus", () => void actions.newDeck(id)],
    ["Set as default", "check", () => actions.setDefault(id)],
    ["Rename", "edit", () => open(true)],
    ["Duplicate", "copy", () => void actions.duplicate(id)],
  ];
  const remove = () => void actions.remove(id);
  const more = plainButton("pvs-hm-more", () => openStyleMenu(more, entries, remove), studioIcon("more", 16));
  more.ariaLabel = "Style actions";
  // Separators stand only between the counts: three counts give five children, two of them plain
  // text.
  const meta = counts.flatMap((count, i) => [...(i > 0 ? [" · "] : []), element("span", "", count)]);
  const card = element(
    "div",
    "pvs-st-card-s",
    picture,
    more,
    element("div", "pvs-hm-deck-title", name),
    element("div", "pvs-st-card-meta", ...meta),
  );
  // A div takes no focus by itself; `tabIndex` lets the keyboard reach it, and the listener for
  // Enter below does what a click does.
  Object.assign(card, { tabIndex: 0, role: "group", ariaLabel: name });
  card.dataset.style = id;
  // Clicks on the button bubble up to the card and would open the page behind the menu. The path
  // also covers clicks that land on the icon inside the button.
  card.addEventListener("click", (event) => !event.composedPath().includes(more) && open());
  // Enter on the focused button bubbles up as well, so only the card's own key press counts.
  card.addEventListener("keydown", ({ key, target }) => key === "Enter" && target === card && open());
  card.addEventListener("contextmenu", (event) => {
    // Keeps the browser's own menu from appearing along with this one, which opens at the pointer
    // instead of at the button.
    event.preventDefault();
    openStyleMenu({ x: event.clientX, y: event.clientY }, entries, remove);
  });
  return card;
}
