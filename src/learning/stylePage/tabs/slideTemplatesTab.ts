/*
 * Shows the slide templates as a grid of cards, each of which opens a drawer for editing, using or
 * deleting that template. Cards and drawer are drawn from the result of `presentStyle`, while
 * edits go to the template in the style itself, matched by id. Typing in the drawer saves but
 * leaves the grid as it was; closing the drawer rebuilds the tab, so that the card shows the new
 * name and usage.
 */
import { countNoun } from "../../../base/words";
import { archetypeLabel } from "../../../composition/archetypes/slideArchetypes";
import { presentStyle } from "../../../deck/style/presentStyle";
import type { SlideTemplate } from "../../../deck/style/styleSchema";
import { slideThumbFrame } from "../../../slides/render/slideThumb";
import { createButton } from "../../../ui/controls/button";
import { element } from "../../../ui/element";
import { studioIconHtml } from "../../../ui/icons/studioIcon";
import { stopEvent } from "../../../ui/stopEvent";
import { iconButton, plainButton, staggerEntrance, textInput } from "../../widgets/controls";
import { slidePicture } from "../../widgets/slidePicture";
import type { StyleTabContext } from "../tabContext";
import { deleteWithUndo, emptyNote, fillFromLibrary, tabElement, templateName, writeTo } from "./tabParts";

/**
 * How long a closed drawer stays in the page with the class `is-leaving` before it is removed.
 */
const DRAWER_LEAVE_MS = 160;
const MOST_REFERENCES_SHOWN = 8;

export function slideTemplatesTab(context: StyleTabContext): HTMLElement {
  const { slideTemplates } = presentStyle(context.style);
  if (slideTemplates.length === 0)
    return tabElement("", emptyNote("No slide templates yet. Add decks under Sources & analysis."));
  const cards = slideTemplates.map((template, index) => templateCard(context, template, index));
  return tabElement("", element("div", "pvs-st-grid", ...cards));
}

/**
 * The card hands on only the id, so the drawer starts from the template as it is at the click, not
 * as it was when the grid was drawn.
 */
function templateCard(context: StyleTabContext, template: SlideTemplate, index: number): HTMLElement {
  const { id, slide, archetype, referenceIds, usage } = template;
  const meta = `${archetypeLabel(archetype)} · ${countNoun(referenceIds.length, "reference slide")}`;
  const card = plainButton(
    "pvs-st-tpl",
    () => openTemplateDrawer(context, id),
    slidePicture(slide, context.style.theme),
    element("span", "pvs-st-tpl-name", templateName(template)),
    element("span", "pvs-st-tpl-meta", meta),
  );
  if (usage) card.append(element("span", "pvs-st-tpl-usage", usage));
  card.dataset.template = id;
  staggerEntrance(card, index);
  return card;
}

function openTemplateDrawer(context: StyleTabContext, templateId: string): void {
  const { style, host } = context;
  // Looked up for each edit: a running analysis replaces the list.
  const find = () => style.slideTemplates.find(({ id }) => id === templateId);
  const shown = () => presentStyle(style).slideTemplates.find(({ id }) => id === templateId);
  const template = shown();
  // The template can have gone since the grid was drawn; then no drawer opens.
  if (!template) return;
  const write = (key: "name" | "usage", text: string) => writeTo(context, find() ?? template, key)(text);

  function close() {
    drawer.classList.add("is-leaving");
    setTimeout(() => drawer.remove(), DRAWER_LEAVE_MS);
  }
  // The rebuild comes before the lookup, because it replaces the cards. The focus goes to the card
  // of this template, so that keyboard users go on from where they opened the drawer.
  function closeAndRefresh() {
    close();
    context.refresh();
    const cards = [...host.querySelectorAll<HTMLElement>(".pvs-st-tpl")];
    cards.find(({ dataset }) => dataset.template === templateId)?.focus({ preventScroll: true });
  }

  const name = textInput(
    "pvs-ln-inline pvs-st-name",
    { label: "Template name", value: template.name },
    (text) => write("name", text),
  );
  const usage = element("textarea", "pvs-input");
  Object.assign(usage, { rows: 2, value: template.usage, placeholder: "When to use it", ariaLabel: "Usage" });
  usage.addEventListener("input", () => write("usage", usage.value));
  const use = createButton({
    variant: "primary",
    label: "Use on current slide",
    onClick() {
      // Looked up again, so that the slide gets the edits made since the drawer opened.
      context.useTemplate(shown() ?? template);
      closeAndRefresh();
    },
  });
  const remove = createButton({
    variant: "destructive-outline",
    icon: studioIconHtml("trash", 14),
    label: "Delete",
    onClick() {
      // `deleteWithUndo` has refreshed the tab already, so the drawer only needs closing.
      if (deleteWithUndo(context, ({ slideTemplates }) => slideTemplates, templateId, "Template deleted"))
        close();
    },
  });
  const drawer = element(
    "aside",
    "pvs-st-drawer",
    element("div", "pvs-st-drawer-head", name, iconButton("close", "Close", closeAndRefresh)),
    element(
      "div",
      "pvs-st-drawer-body",
      slideThumbFrame(template.slide, style.theme, "pvs-st-big"),
      usage,
      element("h3", "", "Reference slides"),
      referenceSlides(template),
    ),
    element("div", "pvs-st-drawer-foot", use, remove),
  );
  // A plain `aside` can't take the focus; the tabIndex of -1 lets the script focus it without
  // adding a tab stop.
  Object.assign(drawer, { ariaLabel: "Slide template", tabIndex: -1 });
  drawer.addEventListener("keydown", stopEvent);
  // Keeps a single drawer in the page. An earlier one goes at once, even in the middle of leaving.
  host.querySelector(".pvs-st-drawer")?.remove();
  host.append(drawer);
  drawer.focus({ preventScroll: true });
}

function referenceSlides({ referenceIds }: SlideTemplate): HTMLElement {
  return fillFromLibrary(element("div", "pvs-st-refs"), (entries) => {
    // Slides come in the library's order, not in that of `referenceIds`, and ids that the library
    // lacks are passed over. The limit applies after that: of 12 ids with 10 found, the first 8
    // are shown, though the card counts 12.
    const shown = entries.filter(({ id }) => referenceIds.includes(id)).slice(0, MOST_REFERENCES_SHOWN);
    if (shown.length === 0) return [emptyNote("No reference slides")];
    return shown.map(({ slide, theme, slideNo }) => slidePicture(slide, theme, slideNo));
  });
}
