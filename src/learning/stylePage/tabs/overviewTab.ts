/*
 * Edits the facts about the company and the description of the style. Each text field writes its
 * value into the style and saves, with no redraw. The tone is a list of words, so it has chips
 * that redraw themselves, apart from the rest of the tab. Building from the website changes many
 * fields at once, and so it ends with a rebuild of the whole tab.
 */
import { errorMessage } from "../../../base/errorMessage";
import type { ProfileBuilder } from "../../../deck/profile";
import type { CompanyFacts } from "../../../deck/style/styleSchema";
import { createButton } from "../../../ui/controls/button";
import { textField } from "../../../ui/controls/fields";
import { element } from "../../../ui/element";
import {
  applySiteFacts,
  offeredTones,
  toggleTone,
  UNITS_EXAMPLE,
  WEBSITE_EXAMPLE,
} from "../../editing/companyFacts";
import { onEnter, plainButton, textInput } from "../../widgets/controls";
import type { StyleTabContext } from "../tabContext";
import { card, tabElement, writeTo } from "./tabParts";

/** The company behind the style. */
export function overviewTab(context: StyleTabContext, buildFromSite: ProfileBuilder | null): HTMLElement {
  const { style } = context;
  // Leaves out "tone", which is a list and not a text. The value is read once, so a change from
  // elsewhere shows only after a rebuild.
  const field = (
    label: string,
    key: Exclude<keyof CompanyFacts, "tone">,
    options?: Parameters<typeof textField>[3],
  ) => textField(label, style.company[key], (text) => writeTo(context, style.company, key)(text), options);
  const site = element("div", "pvs-st-site", field("Website", "website", { placeholder: WEBSITE_EXAMPLE }));
  if (buildFromSite) site.append(buildButton(context, buildFromSite));
  return tabElement(
    "pvs-st-overview",
    card(
      "",
      site,
      element("div", "pvs-fld-2", field("Company name", "name"), field("Industry", "industry")),
      field("Positioning", "positioning", { rows: 2 }),
      element("div", "pvs-fld", element("span", "", "Tone"), toneChips(context)),
      element(
        "div",
        "pvs-fld-2",
        field("Languages", "languages"),
        field("Units", "units", { placeholder: UNITS_EXAMPLE }),
      ),
      textField("Description", style.description, writeTo(context, style, "description"), {
        placeholder: "What this style is for",
      }),
    ),
  );
}

function buildButton(
  { style, save, refresh, toast }: StyleTabContext,
  buildFromSite: ProfileBuilder,
): HTMLElement {
  const button = createButton({ label: "Build from website", onClick: () => void build() });
  function setBusy(isBusy: boolean) {
    button.disabled = isBusy;
    button.classList.toggle("is-busy", isBusy);
  }
  // Trims the address for the request only; the stored one stays as typed. After success the
  // button isn't enabled again, since `refresh` replaces it with a new one. After a failure the
  // tab stays as it is, so the button must be released here.
  async function build() {
    const website = style.company.website.trim();
    if (!website) return toast("Add a website first");
    setBusy(true);
    try {
      const found = await buildFromSite(website);
      applySiteFacts(style.company, found);
      save();
      refresh();
    } catch (error) {
      toast(errorMessage(error) || "Could not read that site");
      setBusy(false);
    }
  }
  return button;
}

function toneChips({ style, save }: StyleTabContext): HTMLElement {
  const input = textInput("pvs-chip-add", { label: "Add a tone", placeholder: "Add" });
  // The input stays in place while chips come and go before it, so it keeps the focus when a word
  // is added.
  const chips = element("div", "pvs-chips", input);
  let words: HTMLElement[] = [];

  function draw() {
    // Redrawing replaces the chips, so the focus is kept by position: with the third chip focused,
    // this is 2 and the new third chip gets it. With none focused it is -1, which finds no chip
    // below.
    const focused = words.findIndex((chip) => chip.contains(document.activeElement));
    for (const chip of words) chip.remove();
    words = offeredTones(style.company).map((word) => {
      const isOn = style.company.tone.includes(word);
      const chip = plainButton(isOn ? "pvs-chip is-on" : "pvs-chip", () => toggle(word), word);
      chip.ariaPressed = String(isOn);
      return chip;
    });
    input.before(...words);
    words[focused]?.focus();
  }

  function toggle(word: string) {
    toggleTone(style.company, word);
    save();
    draw();
  }

  onEnter(input, (word) => {
    input.value = "";
    // A word that is already on is skipped, because toggling would turn it off.
    if (!style.company.tone.includes(word)) toggle(word);
  });
  draw();
  return chips;
}
