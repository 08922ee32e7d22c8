/*
 * Collects reference decks for each style of the setup, with a tab per style and a meter of how
 * much the decks offer. Loading picks a style, or creates one if none is left; switching tabs then
 * loads that style's decks. Adding and removing both go through changeDecks, which reads the saved
 * decks, changes them, saves the result and draws it. The picked index is also kept in the
 * wizard's state, so other steps open on the same style.
 */
import { plainCopy } from "../../../base/plainCopy";
import { countNoun } from "../../../base/words";
import { styleStore } from "../../../deck/storage/styleStore";
import { newStyle } from "../../../deck/style/newStyle";
import type { Style } from "../../../deck/style/styleSchema";
import { element } from "../../../ui/element";
import type { OnboardingDeck } from "../../runs/droppedDecks";
import { loadOnboardingDecks, saveOnboardingDecks } from "../../runs/onboardingDecks";
import { focusAndSelect, onEnter, textInput } from "../../widgets/controls";
import { createDeckIntake, deckRow, withDecks } from "../../widgets/deckIntake";
import { loadSetupStyles, onboardingButton, redrawRow, stepBody, stepFooter, styleTabs } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";
import { createQualityMeter } from "./qualityMeter";

export function decksStep(api: WizardApi): OnboardingScreen {
  let styles: Style[] = [];
  let picked = 0;
  // The names in the list as last drawn; a row whose name isn't among them is marked as new.
  let drawnNames = new Set<string>();
  const tabs = element("div", "pvs-ob-tabs");
  const list = element("div", "pvs-ln-decks");
  const meter = createQualityMeter();
  const analyse = onboardingButton("Analyse", "primary", () => api.go("analyse"));
  const { zone, picker } = createDeckIntake(async (reading) => {
    // Until loading ends, styles is empty and there would be no picked style to take the id from.
    await loading;
    // The user may turn to another style while the files are read.
    const styleId = styles[picked].id;
    const added = await reading;
    await changeDecks(styleId, (decks) => withDecks(decks, added));
  });
  zone.classList.add("pvs-ob-drop");

  async function load() {
    ({ styles, picked } = await loadSetupStyles(api));
    await (styles.length > 0 ? switchTo(picked) : addStyle({ name: "Corporate" }));
  }

  async function addStyle(fields: Partial<Style>) {
    const style = newStyle(fields);
    // Stored before its id is listed, because loadSetupStyles drops ids that the store doesn't
    // hold.
    await styleStore().put(style);
    styles = [...styles, style];
    api.patch({ styleIds: styles.map(({ id }) => id) });
    await switchTo(styles.length - 1);
  }

  async function switchTo(index: number) {
    picked = index;
    api.patch({ picked });
    picker.hidden = true;
    drawTabs();
    const { id } = styles[index];
    drawDecks(id, await loadOnboardingDecks(id));
  }

  async function changeDecks(styleId: string, change: (decks: OnboardingDeck[]) => OnboardingDeck[]) {
    const decks = change(await loadOnboardingDecks(styleId));
    // The save isn't awaited, so the list changes at once.
    void saveOnboardingDecks(styleId, decks);
    drawDecks(styleId, decks);
  }

  function drawTabs() {
    // Made anew on each draw, because askForName puts the input and "Add" in place of the button.
    // Drawing the tabs again is therefore also how the input is closed.
    const another = onboardingButton("Add another style", "ghost", () => askForName(another));
    redrawRow(tabs, [...styleTabs(styles, picked, (index) => void switchTo(index)), another]);
  }

  function askForName(place: HTMLElement) {
    const input = textInput("pvs-input", { label: "Style name", value: "Marketing" });
    function add(name: string) {
      // An empty name adds nothing and leaves the input open.
      if (!name) return;
      drawTabs(); // at once, so that a second press adds no second style
      // The new style starts with the company facts of the first one, so they needn't be entered
      // again.
      void addStyle({ name, company: plainCopy(styles[0].company) });
    }
    onEnter(input, add);
    input.addEventListener("keydown", ({ key }) => key === "Escape" && drawTabs());
    place.replaceWith(
      input,
      onboardingButton("Add", "primary", () => add(input.value.trim())),
    );
    focusAndSelect(input);
  }

  function drawDecks(styleId: string, decks: readonly OnboardingDeck[]) {
    // Decks are loaded asynchronously and may arrive after the user has turned to another tab,
    // where they would show under the wrong style.
    if (styleId !== styles[picked].id) return;
    const rows = decks.map((deck) => {
      const remove = () => void changeDecks(styleId, (all) => all.filter(({ name }) => name !== deck.name));
      const row = deckRow(deck.name, [deckNote(deck)], remove);
      row.classList.toggle("is-new", !drawnNames.has(deck.name));
      return row;
    });
    list.replaceChildren(...rows);
    drawnNames = new Set(decks.map(({ name }) => name));
    // Decks with an error stay listed with their message, but they count neither for the meter nor
    // for enabling "Analyse".
    const usable = decks.filter(({ error }) => !error);
    meter.show(usable);
    analyse.disabled = usable.length === 0;
  }

  meter.show([]);
  analyse.disabled = true;
  const loading = load();
  const hint = element("p", "pvs-ln-note pvs-ob-hint", "100-300 of your best slides");
  const skip = onboardingButton("Skip this step", "ghost", () => api.go("analyse"));
  const footer = stepFooter(() => api.go("company"), skip, analyse);
  return { el: stepBody("Reference decks", [tabs, zone, hint, picker, list, meter.el], footer) };
}

function deckNote({ error, slides, charts }: OnboardingDeck): HTMLElement {
  if (error) return element("span", "pvs-ln-note is-error", error);
  return element("span", "pvs-ln-note", `${countNoun(slides, "slide")} · ${countNoun(charts, "chart")}`);
}
