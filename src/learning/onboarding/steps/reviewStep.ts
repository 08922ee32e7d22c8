/*
 * Shows what each style has learned and lets the user rename templates and switch writing rules on
 * or off. Every style gets one StyleDraft that lives as long as the step; the inputs change the
 * draft's style in place and call its save. Drawing rebuilds the area for the picked style only,
 * while flushing covers all drafts. Pending edits are flushed when the user switches tabs, goes on
 * or leaves the step.
 */
import { countNoun } from "../../../base/words";
import { styleStore } from "../../../deck/storage/styleStore";
import { presentStyle } from "../../../deck/style/presentStyle";
import { switchControl } from "../../../ui/controls/fields";
import { element } from "../../../ui/element";
import { StyleDraft } from "../../editing/styleDraft";
import { colorSwatch, textInput } from "../../widgets/controls";
import { slidePicture } from "../../widgets/slidePicture";
import { loadSetupStyles, onboardingButton, redrawRow, stepBody, stepFooter, styleTabs } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";

const SAVE_DELAY_MS = 400;
const NOTHING_ANALYSED = "Nothing was analysed yet. Go back to add reference decks and run the analysis.";

export function reviewStep(api: WizardApi): OnboardingScreen {
  const tabs = element("div", "pvs-ob-tabs");
  tabs.hidden = true;
  const area = element("div", "pvs-ob-review");
  let drafts: StyleDraft[] = [];
  const flush = () => Promise.all(drafts.map((draft) => draft.flush()));

  function pick(index: number) {
    void flush();
    api.patch({ picked: index });
    draw(index);
  }

  function draw(picked: number) {
    tabs.hidden = drafts.length < 2;
    redrawRow(
      tabs,
      styleTabs(
        drafts.map(({ style }) => style),
        picked,
        pick,
      ),
    );
    const draft = drafts.at(picked);
    // Undefined without a draft, so the note also appears when no style was loaded. A style
    // without templates shows the note above its rules and colors.
    const isLearned = draft && draft.style.slideTemplates.length + draft.style.deckTemplates.length > 0;
    area.replaceChildren(
      ...(isLearned ? [] : [element("p", "pvs-ln-note", NOTHING_ANALYSED)]),
      ...(draft
        ? [...slideTemplates(draft), ...deckTemplates(draft), writingRules(draft), themeColors(draft)]
        : []),
    );
  }

  async function load() {
    const { styles, picked } = await loadSetupStyles(api);
    // The drafts are kept when the tab changes, so an edit is still there when the user returns to
    // that style.
    drafts = styles.map((style) => new StyleDraft(styleStore(), style, SAVE_DELAY_MS));
    draw(picked);
  }

  void load();
  // The finish step loads the styles from the store, so it is opened only after the flush.
  const next = onboardingButton("Looks right", "primary", () => void flush().then(() => api.go("finish")));
  return {
    el: stepBody(
      "What was learned",
      [tabs, area],
      stepFooter(() => api.go("analyse"), next),
    ),
    // Covers the ways out that don't flush by themselves, such as "Back".
    dispose: () => void flush(),
  };
}

/**
 * Here and in the functions below, save is taken off the draft and called on its own, so it has to
 * work without its object as "this".
 */
function slideTemplates({ style, save }: StyleDraft): HTMLElement[] {
  const shown = presentStyle(style).slideTemplates;
  const tiles = style.slideTemplates.map((template, i) => {
    const name = nameInput("Template name", template, save);
    // Pictures and templates are matched by index, so presentStyle has to keep their order and
    // number. The name is edited on the style's own template, not on the presented one.
    const tile = element("div", "pvs-ob-tile", slidePicture(shown[i].slide, style.theme), name);
    tile.dataset.template = template.id;
    return tile;
  });
  return tiles.length > 0 ? [section(countNoun(tiles.length, "slide template"), "pvs-ob-tiles", tiles)] : [];
}

function deckTemplates({ style, save }: StyleDraft): HTMLElement[] {
  const rows = style.deckTemplates.map((template) => {
    const sections = element("span", "pvs-ln-note", template.sections.join(" · "));
    return element("div", "pvs-ob-story", nameInput("Deck template name", template, save), sections);
  });
  return rows.length > 0 ? [section(countNoun(rows.length, "deck template"), "pvs-ob-rows", rows)] : [];
}

function writingRules({ style: { writing }, save }: StyleDraft): HTMLElement {
  const rows = writing.rules.map((rule) => {
    const toggle = switchControl(rule.on, rule.rule, (isOn) => {
      rule.on = isOn;
      save();
    });
    return element("div", "pvs-ob-rule", toggle, element("span", "", rule.rule));
  });
  // The heading counts only the rules that are on: with 5 rules of which 2 are off, it counts 3,
  // and all 5 are listed.
  return section(countNoun(writing.rules.filter(({ on }) => on).length, "writing rule"), "pvs-ob-rows", rows);
}

function themeColors({ style }: StyleDraft): HTMLElement {
  const { accent, text, muted, background, series } = style.theme.colors;
  const swatches = [accent, text, muted, background, ...series].map((title) =>
    Object.assign(colorSwatch(title), { title }),
  );
  return section("Theme", "pvs-ob-swatches", swatches);
}

function section(heading: string, className: string, items: HTMLElement[]): HTMLElement {
  return element("section", "", element("h3", "", heading), element("div", className, ...items));
}

/**
 * Takes the object rather than its name, because the typed text is written back to it; a copy
 * passed here would lose the edit.
 */
function nameInput(label: string, named: { name: string }, save: () => void): HTMLElement {
  return textInput("pvs-ln-inline", { label, value: named.name }, (text) => {
    named.name = text;
    save();
  });
}
