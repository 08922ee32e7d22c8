import { mountStudio } from "../../src/studio/shell/mountStudio";
import { CONSULTING_DECK } from "../consultingDeck";

/** The whole Studio window with a deck that isn't kept. */
export function show(host: HTMLElement) {
  host.id = "app";
  host.removeAttribute("style");
  mountStudio(host, { deck: CONSULTING_DECK, storage: false });
}
