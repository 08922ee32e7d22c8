/*
 * Builds the tab that edits a style's deck templates, one card for each with text fields and a
 * strip of its steps. Fields write straight into the style's own objects through `writeTo`, which
 * saves without redrawing, so typing is never interrupted. Adding a template, deleting one or
 * altering its sequence changes the list in place, then saves, then has the page build the tab
 * anew. That rebuild throws the old elements away, so the code afterwards looks up the new ones
 * under `host` to put the focus back.
 */
import { newId } from "../../../deck/model/schemas";
import { presentStyle } from "../../../deck/style/presentStyle";
import type { DeckTemplate, Style } from "../../../deck/style/styleSchema";
import { createButton } from "../../../ui/controls/button";
import { selectControl } from "../../../ui/controls/fields";
import { element } from "../../../ui/element";
import { studioIconHtml } from "../../../ui/icons/studioIcon";
import { focusAndSelect, iconButton, textInput } from "../../widgets/controls";
import { slidePicture } from "../../widgets/slidePicture";
import type { StyleTabContext } from "../tabContext";
import { deleteWithUndo, emptyNote, tabElement, templateName, writeTo } from "./tabParts";

/** The storylines: each a sequence of slide templates. */
export function deckTemplatesTab(context: StyleTabContext): HTMLElement {
  // Cards take their templates from `context.style` itself, so that an edit in a card lands in the
  // object that gets saved.
  const cards = context.style.deckTemplates.map((template) => deckTemplateCard(context, template));
  const add = createButton({
    variant: "primary",
    className: "pvs-btn pvs-btn--primary pvs-st-addtpl",
    icon: studioIconHtml("plus", 14),
    label: "New deck template",
    onClick: () => addDeckTemplate(context),
  });
  return tabElement(
    "pvs-st-stack",
    add,
    ...(cards.length > 0 ? cards : [emptyNote("No deck templates yet.")]),
  );
}

/**
 * The new template goes to the end of the list and its card to the end of the tab, which is why
 * `:last-child` finds it. The lookup must follow `refresh`, as the card doesn't exist before.
 */
function addDeckTemplate({ style, host, save, refresh }: StyleTabContext): void {
  style.deckTemplates.push({
    id: newId("dt"),
    name: "New deck template",
    usage: "",
    sections: [],
    sequence: [],
  });
  save();
  refresh();
  const name = host.querySelector<HTMLInputElement>(".pvs-st-deckcard:last-child .pvs-st-name");
  if (name) focusAndSelect(name);
}

function deckTemplateCard(context: StyleTabContext, template: DeckTemplate): HTMLElement {
  const { id, name, usage, sections, sequence } = template;
  const shown = presentStyle(context.style);
  // `deleteWithUndo` gets a function instead of the list, so that an undo puts the template back
  // into the list that the style has by then.
  const remove = () =>
    deleteWithUndo(context, ({ deckTemplates }) => deckTemplates, id, "Deck template deleted");
  // Turns the typed text into a list: "Intro, , Results," becomes ["Intro", "Results"], and an
  // empty field gives an empty list. The field isn't redrawn, so a comma just typed stays in it.
  const setSections = (text: string) =>
    writeTo(
      context,
      template,
      "sections",
    )(
      text
        .split(",")
        .map((part) => part.trim())
        .filter(Boolean),
    );
  const card = element(
    "section",
    "pvs-st-card pvs-st-deckcard",
    element(
      "div",
      "pvs-st-deckhead",
      textInput(
        "pvs-ln-inline pvs-st-name",
        { label: "Deck template name", value: name },
        writeTo(context, template, "name"),
      ),
      iconButton("trash", "Delete deck template", remove),
    ),
    textInput(
      "pvs-input",
      { label: "Usage", placeholder: "When to use it", value: usage },
      writeTo(context, template, "usage"),
    ),
    textInput(
      "pvs-input",
      { label: "Sections", placeholder: "Sections, comma separated", value: sections.join(", ") },
      setSections,
    ),
    element(
      "div",
      "pvs-st-strip",
      ...sequence.map((_, index) => stepItem(context, template, index, shown)),
      stepAdder(context, template),
    ),
  );
  // Lets `sequenceChanged` find this card again after a rebuild, when the old element is gone.
  card.dataset.deckTemplate = id;
  return card;
}

/** Saves and redraws. The focus returns to the control of the same name, on the item at this position. */
function sequenceChanged(
  { host, save, refresh }: StyleTabContext,
  { id }: DeckTemplate,
  position: number,
): void {
  // Read before the redraw, which removes the focused control from the page.
  const label = document.activeElement?.ariaLabel;
  save();
  refresh();
  const card = [...host.querySelectorAll<HTMLElement>(".pvs-st-deckcard")].find(
    ({ dataset }) => dataset.deckTemplate === id,
  );
  // The strip holds the steps in order and then the adder, so a position equal to the number of
  // steps means the adder. Having no buttons inside, the adder gets the focus itself.
  const item = card?.querySelectorAll<HTMLElement>(".pvs-st-strip > *")[position];
  const control = [...(item?.querySelectorAll("button") ?? [])].find(({ ariaLabel }) => ariaLabel === label);
  (control ?? item)?.focus();
}

function stepItem(
  context: StyleTabContext,
  deckTemplate: DeckTemplate,
  index: number,
  { theme, slideTemplates }: Style,
): HTMLElement {
  // The buttons below keep the `index` of this drawing. It stays right because each change to the
  // sequence redraws the tab.
  const { sequence } = deckTemplate;
  const step = sequence[index];
  // Undefined once the slide template was deleted. The step then stays in the sequence with an
  // empty frame, and shows its picture again if the deletion is undone.
  const template = slideTemplates.find(({ id }) => id === step.templateId);

  function remove() {
    sequence.splice(index, 1);
    // After a removal, this position holds the next step, or the adder if the last one went.
    sequenceChanged(context, deckTemplate, index);
  }
  function moveTo(position: number) {
    if (position < 0 || position >= sequence.length) return;
    // The inner `splice` runs first, so `position` counts in the shortened list. Moving A from 0
    // to 1 in [A, B, C] leaves [B, C], then gives [B, A, C].
    sequence.splice(position, 0, ...sequence.splice(index, 1));
    sequenceChanged(context, deckTemplate, position);
  }

  const purpose = { label: "Slide purpose", placeholder: "Purpose", value: step.purpose };
  return element(
    "div",
    "pvs-st-strip-item",
    template
      ? slidePicture(template.slide, theme, index + 1)
      : element("div", "pvs-card-frame pvs-st-missing"),
    element("b", "", `${index + 1}. ${template ? templateName(template) : "Removed template"}`),
    textInput("pvs-input pvs-st-purpose", purpose, writeTo(context, step, "purpose")),
    element(
      "div",
      "pvs-st-steptools",
      iconButton("chevronLeft", "Move earlier", () => moveTo(index - 1), 14),
      iconButton("chevronRight", "Move later", () => moveTo(index + 1), 14),
      iconButton("close", "Remove from sequence", remove, 14),
    ),
  );
}

/**
 * The first choice is a prompt with an empty id. Picking a template redraws the strip, so the new
 * control shows the prompt again and the same template can be added twice in a row.
 */
function stepAdder(context: StyleTabContext, deckTemplate: DeckTemplate): HTMLElement {
  const { sequence } = deckTemplate;
  const choices = context.style.slideTemplates.map((template) => ({
    id: template.id,
    label: templateName(template),
  }));
  const prompt = { id: "", label: choices.length > 0 ? "Add a slide" : "No slide templates" };
  const select = selectControl("Add slide template", "", [prompt, ...choices]);
  select.classList.add("pvs-st-addstep");
  select.disabled = choices.length === 0;
  select.addEventListener("change", () => {
    sequence.push({ templateId: select.value, purpose: "" });
    // The length is read after the push: with two steps before, it is 3, the adder's new position,
    // so the user can go on adding.
    sequenceChanged(context, deckTemplate, sequence.length);
  });
  return select;
}
