/*
 * Builds the page on which one style is viewed and edited, and keeps its parts in step. The header
 * and the row of tabs are created once and updated in place, while the content below is rebuilt
 * whenever a tab is selected or asks for a refresh. The header and the tabs share the one style
 * object of the draft: they change it directly and then save. Saving through the tabs' context
 * redraws the header but not the content, so a tab whose own view must change calls `refresh` too.
 * The selected tab is stored in `tabContext`, from which the content is drawn.
 */
import type { ProfileBuilder } from "../../deck/profile";
import type { Style } from "../../deck/style/styleSchema";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { isTextEntry } from "../../ui/focus/focus";
import { studioIcon } from "../../ui/icons/studioIcon";
import type { StyleDraft } from "../editing/styleDraft";
import { colorSwatch, focusAndSelect, iconButton, pill, plainButton, textInput } from "../widgets/controls";
import { openStyleMenu } from "./styleMenu";
import {
  currentStyleTab,
  STYLE_TABS,
  type StyleTabContext,
  type StyleTabId,
  setStyleTab,
} from "./tabContext";
import { deckTemplatesTab } from "./tabs/deckTemplatesTab";
import { mappingTab } from "./tabs/mappingTab";
import { overviewTab } from "./tabs/overviewTab";
import { slideTemplatesTab } from "./tabs/slideTemplatesTab";
import { mountSourcesTab } from "./tabs/sourcesTab";
import { themeElementsTab } from "./tabs/themeElementsTab";
import { writingTab } from "./tabs/writingTab";

/** Actions that read the style wait for its pending save. All do nothing if the style was deleted. */
export interface StyleActions {
  isActive(id: string): boolean;
  isDeckInStyle(style: Style): boolean;
  setDefault(id: string): void;
  duplicate(id: string): Promise<void>;
  remove(id: string): Promise<void>;
  newDeck(id: string): Promise<void>;
  applyToDeck(id: string): Promise<void>;
}

interface StyleDetailOptions extends Pick<StyleTabContext, "toast" | "useTemplate"> {
  draft: StyleDraft;
  actions: StyleActions;
  buildFromSite: ProfileBuilder | null;
  back(): void;
}

/**
 * `hero` is the header within `el`. Put `el` into the document before calling `startRenaming`, as
 * a field outside it can't take the focus.
 */
export interface StyleDetail {
  el: HTMLElement;
  hero: HTMLElement;
  startRenaming(): void;
}

/** A style's own page: its name and actions above a row of tabs. */
export function mountStyleDetail(options: StyleDetailOptions): StyleDetail {
  const { draft, toast, useTemplate, buildFromSite } = options;
  const header = createHeader(options);
  const content = element("div", "pvs-st-content");
  const tabButtons = STYLE_TABS.map(({ id, label }) => {
    const button = plainButton("pvs-tab", () => selectTab(id), label);
    button.role = "tab";
    // `selectTab` and `openSection` find a tab's button by this value.
    button.dataset.tab = id;
    return button;
  });
  const tabs = element("div", "pvs-tabs", ...tabButtons);
  tabs.role = "tablist";
  const el = element("div", "pvs-st-detail", header.el, tabs, content);
  // Keys typed into a field stop bubbling here, so that listeners further out don't take them for
  // shortcuts. Listeners inside the page, such as the one for Enter on the name, have run by then.
  el.addEventListener("keydown", (event) => isTextEntry(event.target) && event.stopPropagation());

  const context: StyleTabContext = {
    style: draft.style,
    host: el,
    // The content is left alone, so that the field being edited keeps its focus and caret.
    save() {
      draft.save();
      header.draw();
    },
    // The class marks content that is redrawn in place; `selectTab` takes it off again for a newly
    // opened tab.
    refresh() {
      content.classList.add("is-settled");
      drawContent();
    },
    toast,
    useTemplate,
  };
  // Functions rather than elements, so that a tab is built when it is shown and from the style as
  // it is then. The type demands a builder for each tab id.
  const builders: Record<StyleTabId, () => HTMLElement> = {
    overview: () => overviewTab(context, buildFromSite),
    sources: () => mountSourcesTab(context, header.draw, openSection),
    mapping: () => mappingTab(context),
    slides: () => slideTemplatesTab(context),
    decks: () => deckTemplatesTab(context),
    writing: () => writingTab(context),
    theme: () => themeElementsTab(context),
  };

  function selectTab(id: StyleTabId) {
    // The id must be stored first, because `drawContent` reads it back. The draft catches up
    // before the header and the content are drawn, so that both show the style as that call leaves
    // it.
    setStyleTab(id);
    draft.catchUp();
    for (const button of tabButtons) {
      const isActive = button.dataset.tab === id;
      button.classList.toggle("is-active", isActive);
      button.ariaSelected = String(isActive);
    }
    header.draw();
    content.classList.remove("is-settled");
    drawContent();
  }

  /** The pressed link was removed; focusing the row of tabs scrolls it into view. */
  function openSection(id: StyleTabId) {
    selectTab(id);
    tabButtons.find(({ dataset }) => dataset.tab === id)?.focus();
  }

  function drawContent() {
    // The old tab's elements are thrown away with whatever was typed but not stored in them; what
    // should outlast a redraw belongs in the style or outside the tab.
    content.replaceChildren(builders[currentStyleTab()]());
  }

  // The first drawing takes the same path as a click. It has to come after `context` and
  // `builders`, which can't be read before their declarations have run.
  selectTab(currentStyleTab());
  return { el, hero: header.el, startRenaming: () => focusAndSelect(header.name) };
}

/** Drawing updates it in place: an analysis redraws it twice a second, while the user may be typing the name. */
function createHeader({ draft: { style, save }, actions, back }: StyleDetailOptions) {
  // The id is read once, but `draw` reads the other properties from this same object each time, so
  // changes must be made to it in place. `save` is called without its draft and must not depend on
  // `this`.
  const { id } = style;
  const band = element("span", "pvs-st-band");
  const name = textInput(
    "pvs-ln-inline pvs-st-title",
    { label: "Style name", placeholder: "Untitled style" },
    (text) => {
      style.name = text;
      save();
    },
  );
  // While an input method is composing, Enter confirms the characters and must not leave the
  // field.
  name.addEventListener("keydown", ({ key, isComposing }) => key === "Enter" && !isComposing && name.blur());
  const badge = pill("Default", "primary");
  const setDefault = createButton({
    label: "Set as default",
    onClick() {
      actions.setDefault(id);
      draw();
    },
  });
  const use = createButton({
    label: "Use on this deck",
    // The redraw waits until the style is applied, since only then can `isDeckInStyle` disable the
    // button.
    onClick: () => void actions.applyToDeck(id).then(draw),
  });
  const newDeck = createButton({
    variant: "primary",
    label: "New deck",
    onClick: () => void actions.newDeck(id),
  });
  const more = iconButton("more", "Style actions", () =>
    openStyleMenu(
      more,
      [["Duplicate", "copy", () => void actions.duplicate(id)]],
      () => void actions.remove(id),
    ),
  );

  function draw() {
    band.replaceChildren(...style.elements.chart.seriesColors.slice(0, 8).map(colorSwatch));
    // Writing a different value moves the caret to the end, so the field is left alone as long as
    // it agrees with the style.
    if (name.value !== style.name) name.value = style.name;
    badge.hidden = !actions.isActive(id);
    // Either the badge or the button is visible: for the default style `badge.hidden` is false,
    // which hides the button.
    setDefault.hidden = !badge.hidden;
    use.disabled = actions.isDeckInStyle(style);
  }

  const el = element(
    "header",
    "pvs-st-hero",
    plainButton("pvs-st-back", back, studioIcon("chevronLeft", 14), "Styles"),
    band,
    name,
    element("div", "pvs-st-actions", badge, setDefault, use, newDeck, more),
  );
  return { el, name, draw };
}
