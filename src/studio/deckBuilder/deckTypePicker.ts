/*
 * Builds the button that names the deck type in force and opens a menu to change it. One list of
 * options serves both uses: the label takes the option that is on, and a picked row applies that
 * option's patch to the deck. The list depends on the deck and its style, so both the deck event
 * and the style store lead to a refresh.
 */
import { DECK_ARCHETYPES } from "../../composition/archetypes/deckArchetypes";
import type { Deck } from "../../deck/model/schemas";
import { styleStore } from "../../deck/storage/styleStore";
import type { DeckTemplate } from "../../deck/style/styleSchema";
import { element } from "../../ui/element";
import { studioIcon } from "../../ui/icons/studioIcon";
import { openPopover } from "../../ui/popups/popover";
import { barButton, choiceItem, toggled } from "../shell/barParts";
import type { StudioController } from "../studioController";

export interface DeckTypeOption {
  name: string;
  /** The option in force. */
  on: boolean;
  /** An undefined value clears its field. */
  patch: { deckTemplateId: string | undefined; archetype: string | undefined };
}

const AUTO = "Auto";

/** Chooses the deck template or archetype that the deck builder follows; shown until the outline is done. */
export function mountDeckTypePicker(controller: StudioController, signal?: AbortSignal): HTMLButtonElement {
  const options = () => {
    // The deck's own style comes first, then the active one; with neither, the template list is
    // empty and the archetypes are offered.
    const style = styleStore().peek(controller.deck.styleId) ?? styleStore().peekActive();
    return deckTypeOptions(controller.deck, style?.deckTemplates ?? []);
  };
  const openMenu = () => {
    const rows = options().map(({ name, on, patch }) =>
      choiceItem(name, on, () => controller.afterEditing((deck) => deck.apply([{ op: "setDeck", patch }]))),
    );
    openPopover(button, element("div", "", ...rows), { className: "pvs-menu", placement: "below" });
  };
  const button = barButton({
    className: "pvs-style-switch pvs-deck-type",
    name: "Deck type",
    onClick: toggled(openMenu),
  });
  const label = element("span", "pvs-style-name");
  button.append(label, studioIcon("chevronDown", 12));

  const refresh = () => {
    const { mode, phase } = controller.deck;
    button.hidden = mode !== "flow" || (phase !== "storyline" && phase !== "outline");
    // No option is on when the deck has an archetype that isn't listed, for example one set while
    // the style has templates; the label then falls back to Auto.
    const name = options().find(({ on }) => on)?.name ?? AUTO;
    if (label.textContent !== name) label.textContent = name;
  };
  controller.on("deck", refresh);
  const unsubscribe = styleStore().subscribe(refresh);
  signal?.addEventListener("abort", unsubscribe);
  refresh();
  return button;
}

/** The built-in archetypes are offered only to a style without deck templates. */
export function deckTypeOptions(
  { deckTemplateId, archetype }: Pick<Deck, "deckTemplateId" | "archetype">,
  templates: readonly Pick<DeckTemplate, "id" | "name">[],
): DeckTypeOption[] {
  // An id that matches none of the style's templates counts as no template, so without an
  // archetype Auto is on.
  const hasTemplate = templates.some(({ id }) => id === deckTemplateId);
  // Spread into each patch, so picking a template also drops the archetype, and the other way
  // round.
  const cleared = { deckTemplateId: undefined, archetype: undefined };
  const auto = { name: AUTO, on: !hasTemplate && !archetype, patch: cleared };
  const types =
    templates.length > 0
      ? templates.map(({ id, name }) => ({
          name,
          on: id === deckTemplateId,
          patch: { ...cleared, deckTemplateId: id },
        }))
      : DECK_ARCHETYPES.map(({ id, name }) => ({
          name,
          on: id === archetype,
          patch: { ...cleared, archetype: id },
        }));
  return [auto, ...types];
}
