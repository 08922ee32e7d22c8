/*
 * Puts the Home page together: the hero with its composer, a place for the setup banner, the tiles
 * for new decks and the recent decks with their search. Text typed into the search is kept in an
 * object that the caller owns, and the composer's draft in the unsent text, so both can be
 * restored when the page is built again. A submitted brief goes to the host, which builds the
 * deck.
 */
import { unsentText } from "../../platform/unsentText";
import { element } from "../../ui/element";
import { studioIcon } from "../../ui/icons/studioIcon";
import { createHero } from "./hero";
import type { HomeHost } from "./homeHost";
import { createNewTiles } from "./newTiles";
import { searchField } from "./pageParts";
import { createRecentDecks, type RecentDecks } from "./recentDecks";

interface HomePageOptions {
  /** Outlives the page, which changes it in place. */
  typed: { search: string };
  /** While true, changes of the styles are ignored: a running analysis saves them often. */
  isPaused(): boolean;
  signal: AbortSignal;
}

export interface HomePageView {
  readonly el: HTMLElement;
  /** The place of the setup banner. */
  readonly welcome: HTMLElement;
  readonly decks: RecentDecks;
  /** Puts the caret into the composer. */
  focus(): void;
}

/** Changes from elsewhere update the tiles and cards in place, so that they never interrupt the user's typing. */
export function createHomePage(host: HomeHost, { typed, isPaused, signal }: HomePageOptions): HomePageView {
  const composer = createComposer(host.buildDeck);
  const welcome = element("div", "pvs-hm-welcome");
  // Starts with the kept search, the same text that the field below shows.
  const decks = createRecentDecks(host, typed.search, signal);
  const search = searchField("Search decks", typed.search, (text) => {
    typed.search = text;
    decks.filter(text);
  });
  const el = element(
    "div",
    "pvs-hm-panel pvs-hm-panel--wide pvs-hm-home",
    createHero(composer.el, signal),
    welcome,
    section("New", createNewTiles(host, isPaused, signal)),
    section("Recent", decks.el, search),
  );
  // Without `preventScroll`, focusing the composer could make the browser scroll the page.
  return { el, welcome, decks, focus: () => composer.input.focus({ preventScroll: true }) };
}

function section(heading: string, content: HTMLElement, ...tools: HTMLElement[]): HTMLElement {
  const head = element("div", "pvs-hm-head", element("h2", "", heading), ...tools);
  return element("section", "pvs-hm-section", head, content);
}

function createComposer(onSubmit: (brief: string) => void) {
  const unsent = unsentText("storyline");
  const input = element("textarea", "pvs-hm-composer-input");
  Object.assign(input, {
    rows: 3,
    placeholder: "Describe the deck or chart you want to create",
    ariaLabel: "Deck storyline",
    value: unsent.read(),
  });
  const send = element("button", "pvs-hm-send", studioIcon("arrowUp", 18));
  Object.assign(send, { type: "submit", ariaLabel: "Create deck", title: "Create deck" });
  const form = element("form", "pvs-hm-composer", input, send);

  const showReady = () => {
    send.disabled = input.value.trim() === "";
  };
  input.addEventListener("input", () => {
    unsent.write(input.value);
    showReady();
  });
  input.addEventListener("keydown", (event) => {
    // Keeps typing away from key handlers further up, such as shortcuts.
    event.stopPropagation();
    // Shift+Enter stays a line break, and an Enter that confirms composed characters doesn't
    // submit.
    if (event.key !== "Enter" || event.shiftKey || event.isComposing) return;
    event.preventDefault();
    // Unlike `submit()`, this fires the submit event, where the brief is handled.
    form.requestSubmit();
  });
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    const brief = input.value.trim();
    // Needed besides the disabled button, since Enter requests a submit without going through it.
    if (!brief) return;
    // Setting the value fires no input event, so the draft and the button are updated by hand. All
    // this happens before `onSubmit`, so a brief that is handed over doesn't come back as a draft.
    input.value = "";
    unsent.write("");
    showReady();
    onSubmit(brief);
  });
  showReady();
  return { el: form, input };
}
