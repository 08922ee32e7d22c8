/*
 * Edits the company facts and the style name in a form that survives leaving the step. Typing,
 * chips and facts from the website change one company object; changed then writes the whole form
 * to the unsent text and redraws. On opening, the first style of the setup is loaded, and only
 * then is unsent text put over it, if it was typed over that same state. Continuing updates that
 * style or creates one, clears the unsent text and goes on to the decks.
 */
import { errorMessage } from "../../../base/errorMessage";
import { fieldsOf } from "../../../base/fieldsOf";
import { parseJson } from "../../../base/parseJson";
import { plainCopy } from "../../../base/plainCopy";
import { TONE_CHOICES } from "../../../deck/profile";
import { styleStore } from "../../../deck/storage/styleStore";
import { newStyle, unknownCompany } from "../../../deck/style/newStyle";
import type { CompanyFacts } from "../../../deck/style/styleSchema";
import { unsentText } from "../../../platform/unsentText";
import { element } from "../../../ui/element";
import {
  applySiteFacts,
  offeredTones,
  toggleTone,
  UNITS_EXAMPLE,
  WEBSITE_EXAMPLE,
} from "../../editing/companyFacts";
import { StyleDraft } from "../../editing/styleDraft";
import { textInput } from "../../widgets/controls";
import { choiceChip, onboardingButton, redrawRow, stepBody, stepFooter } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";

const UNIT_CHOICES = ["EUR m", "USD m", "GBP m", "DKK m"];
const TEXT_FIELDS = ["name", "website", "industry", "units"] as const;

export function companyStep(api: WizardApi): OnboardingScreen {
  const company = unknownCompany();
  /** The form, until it is saved or skipped. */
  const unsent = unsentText("company");
  /** The style of an earlier visit. */
  let draft: StyleDraft | undefined;
  // While false, the style name follows the company name. Typing a style name or loading a stored
  // style sets it.
  let isStyleNamedByHand = false;
  let busyWith: "site" | "saving" | undefined;

  const input = (field: (typeof TEXT_FIELDS)[number], label: string, placeholder = "") =>
    formInput(field, label, placeholder, (text) => {
      company[field] = text;
      if (field === "name") proposeStyleName();
      changed();
    });
  const inputs = {
    name: Object.assign(input("name", "Company name"), { autofocus: true }),
    website: input("website", "Website", WEBSITE_EXAMPLE),
    industry: input("industry", "Industry"),
    units: input("units", "Units", UNITS_EXAMPLE),
  };
  const styleName = formInput("styleName", "Style name", "", () => {
    isStyleNamedByHand = true;
    changed();
  });
  const unitChips = element("div", "pvs-chips");
  const toneChips = element("div", "pvs-chips");
  const fill = onboardingButton("Fill from website", "plain", () => void fillFromWebsite());
  const next = onboardingButton("Continue", "primary", () => void saveAndContinue());

  function proposeStyleName() {
    if (!isStyleNamedByHand) styleName.value = defaultStyleName(company.name);
  }

  /** The state of the style that the form edits. Over a later one, what was typed isn't restored. */
  const basis = () => draft?.style.updatedAt ?? "";

  // The style name is stored as empty unless it was set by hand, which is how restoreUnsent tells
  // a typed name from a proposed one.
  function changed() {
    const typedName = isStyleNamedByHand ? styleName.value : "";
    unsent.write(JSON.stringify({ ...company, styleName: typedName, basis: basis() }));
    draw();
  }

  function restoreUnsent() {
    const typed = fieldsOf(parseJson(unsent.read()));
    const textOf = (value: unknown) => (typeof value === "string" ? value : "");
    // Stored text without a basis gives undefined, which differs even from the empty basis of a
    // form without a draft, so nothing is restored from it.
    if (typed.basis !== basis()) return;
    // The stored text may hold anything, so a value that isn't a string becomes an empty one.
    for (const field of [...TEXT_FIELDS, "positioning", "languages"] as const)
      company[field] = textOf(typed[field]);
    if (Array.isArray(typed.tone)) company.tone = typed.tone.map(textOf).filter(Boolean);
    isStyleNamedByHand = textOf(typed.styleName) !== "";
    if (isStyleNamedByHand) styleName.value = textOf(typed.styleName);
    else proposeStyleName();
    draw();
  }

  function draw() {
    // Writing to an input can move the caret, so a field that already shows the value is left
    // alone while the user types.
    for (const field of TEXT_FIELDS)
      if (inputs[field].value !== company[field]) inputs[field].value = company[field];
    const chip = (label: string, isOn: boolean, change: () => void) =>
      choiceChip(label, isOn, () => {
        change();
        changed();
      });
    // A second click on the chosen unit clears it: with "EUR m" set, "EUR m" gives an empty text
    // and "USD m" replaces it.
    const setUnits = (units: string) =>
      Object.assign(company, { units: company.units === units ? "" : units });
    redrawRow(
      unitChips,
      UNIT_CHOICES.map((units) => chip(units, company.units === units, () => setUnits(units))),
    );
    redrawRow(
      toneChips,
      offeredTones(company).map((word) =>
        chip(word, company.tone.includes(word), () => toggleTone(company, word)),
      ),
    );
    // A style needs both a company name and a style name; spaces alone don't count.
    next.disabled = busyWith === "saving" || !company.name.trim() || !styleName.value.trim();
    fill.disabled = busyWith === "site" || !company.website.trim();
    fill.textContent = busyWith === "site" ? "Reading site" : "Fill from website";
    fill.classList.toggle("is-busy", busyWith === "site");
  }

  // Runs a task while its button is disabled. An error becomes a toast, with the given failure
  // text used only if the error has no message, and the busy state is cleared on both paths.
  async function whileBusy(task: NonNullable<typeof busyWith>, failure: string, work: () => Promise<void>) {
    busyWith = task;
    draw();
    try {
      await work();
    } catch (error) {
      api.deps.toast(errorMessage(error) || failure);
    }
    busyWith = undefined;
    draw();
  }

  async function fillFromWebsite() {
    const build = api.deps.buildFromSite();
    if (!build) return api.deps.toast("Connect Claude Code or Codex first");
    await whileBusy("site", "Could not read the site", async () => {
      const found = await build(company.website.trim());
      // The chips compare tone words exactly, so words from the site first take the spelling of
      // the choices.
      applySiteFacts(company, { ...found, tone: found.tone?.map(asToneChoice) });
      proposeStyleName();
      changed();
    });
  }

  function saveAndContinue() {
    return whileBusy("saving", "The style can't be stored", async () => {
      const fields = { name: styleName.value.trim(), company: trimmed(company) };
      // A draft exists if the setup's first id was found in the store; that style is then changed
      // in place and keeps its id.
      if (draft) {
        Object.assign(draft.style, fields);
        await draft.saveNow();
      } else {
        const style = newStyle(fields);
        await styleStore().put(style);
        // The new style takes the first place. Example: if "a" in ["a", "b"] is no longer stored,
        // the list becomes the new id and "b".
        api.patch({ styleIds: [style.id, ...api.state().styleIds.slice(1)], picked: 0 });
      }
      // Reached only after the style was stored, so a failed save keeps what was typed.
      unsent.write("");
      api.go("decks");
    });
  }

  async function loadFirstStyle() {
    const [id] = api.state().styleIds;
    const style = id && (await styleStore().get(id));
    if (!style) return;
    draft = new StyleDraft(styleStore(), style);
    Object.assign(company, plainCopy(style.company));
    styleName.value = style.name;
    // Without this, a change of the company name would replace the stored style's name with a
    // proposed one.
    isStyleNamedByHand = true;
    draw();
  }

  const form = element(
    "div",
    "pvs-ob-form",
    captioned(inputs.name),
    element("div", "pvs-ob-site", captioned(inputs.website), fill),
    captioned(inputs.industry),
    element("div", "pvs-ob-units", captioned(inputs.units), unitChips),
    element("div", "pvs-fld", element("span", "", "Tone"), toneChips),
    captioned(styleName),
  );
  proposeStyleName();
  draw();
  // The order matters: basis reads the draft, so restoring before the style has loaded would
  // compare with an empty basis.
  void loadFirstStyle().then(restoreUnsent);
  const skip = onboardingButton("Skip this step", "ghost", () => {
    unsent.write("");
    api.go("decks");
  });
  return {
    el: stepBody(
      "Your company",
      [form],
      stepFooter(() => api.go("agent"), skip, next),
    ),
  };
}

/**
 * " Nord " gives "Nord Corporate"; an empty company name gives "Corporate", without the leading
 * space.
 */
function defaultStyleName(companyName: string): string {
  return `${companyName.trim()} Corporate`.trim();
}

function formInput(field: string, label: string, placeholder: string, onInput: (text: string) => void) {
  const input = textInput("pvs-input", { label, placeholder }, onInput);
  input.dataset.field = field;
  return input;
}

/**
 * The caption is the input's own ariaLabel, so the visible and the spoken label agree.
 */
function captioned(input: HTMLInputElement): HTMLElement {
  return element("label", "pvs-fld", element("span", "", input.ariaLabel ?? ""), input);
}

function asToneChoice(word: string): string {
  // Case is ignored in the search, and a word that matches no choice is kept as it is.
  return TONE_CHOICES.find((choice) => choice.toLowerCase() === word.toLowerCase()) ?? word;
}

/**
 * Trims the fields of TEXT_FIELDS only; tone, positioning and languages pass through as they are.
 */
function trimmed(company: CompanyFacts): CompanyFacts {
  const copy = plainCopy(company);
  for (const field of TEXT_FIELDS) copy[field] = copy[field].trim();
  return copy;
}
