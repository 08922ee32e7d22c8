import { archetypeStarter } from "../../composition/archetypes/newSlides";
import { SLIDE_ARCHETYPES } from "../../composition/archetypes/slideArchetypes";
import type { DeckOp } from "../../deck/deckOps";
import { styleStore } from "../../deck/storage/styleStore";
import { openPopover, popoverDivider, popoverItem, popoverTitle } from "../../ui/popups/popover";
import { laidOutStatus } from "../decks/newDecks";
import type { StudioController } from "../studioController";

/** Offers a blank slide and the built-in layouts. The new slide is the last, and becomes the current one. */
export function openNewSlideMenu(controller: StudioController, anchor: Element): void {
  const add = (slide: Record<string, unknown>) => {
    // The empty slide that a new deck comes with makes room for its first layout.
    const [first, second] = controller.deck.slides;
    const isReplaced = !second && first?.elements.length === 0 && "archetype" in slide;
    const ops: DeckOp[] = [{ op: "addSlide", slide }];
    if (isReplaced) ops.push({ op: "removeSlide", slideId: first.id });
    void controller.afterEditing((deck) => {
      const [slideId] = deck.apply(ops)?.created ?? [];
      if (slideId) controller.go(slideId);
    });
  };
  const menu = new DocumentFragment();
  menu.append(
    popoverTitle("New slide"),
    popoverItem("Blank", () => add({})),
    popoverDivider(),
    ...SLIDE_ARCHETYPES.map(({ id, name, slots }) => {
      const status = laidOutStatus(controller.deck);
      const insert = () => {
        const { theme, styleId } = controller.deck;
        add({ ...archetypeStarter(id, theme, styleStore().peek(styleId)), status });
      };
      return popoverItem(name, insert, {
        hint: `${slots.length} ${slots.length === 1 ? "block" : "blocks"}`,
      });
    }),
  );
  openPopover(anchor, menu, { className: "pvs-pop-arch" });
}
