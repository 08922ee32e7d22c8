import { slideSignature } from "../../composition/library/slideSignature";
import { PLACEHOLDER_TEXTS } from "../../composition/templates/placeholderTexts";
import { newId, type Slide } from "../../deck/model/schemas";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { fittingText } from "./templateText";

/** The cover of a company whose decks have none, made from the title page that their file offers. */
export function coverTemplate(titlePage: Slide): SlideTemplate {
  const elements = titlePage.elements.map((element) => {
    if (element.kind !== "text" || element.layer === "master") return element;
    const box = { ...element, text: PLACEHOLDER_TEXTS[element.role === "subtitle" ? "subtitle" : "title"] };
    return { ...box, text: fittingText(box) };
  });
  return {
    id: newId("tpl"),
    name: "Cover",
    usage: "Cover, from the company's master",
    archetype: "custom",
    kind: "cover",
    grid: slideSignature(titlePage).grid,
    slide: { ...titlePage, elements },
    referenceIds: [],
    pattern: false,
  };
}
