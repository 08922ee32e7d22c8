// Slide templates for tests.
import { newSlide } from "../deck/model/factories";
import type { SlideElement } from "../deck/model/schemas";
import type { SlideTemplate } from "../deck/style/styleSchema";

/**
 * `more` is spread last, so a `slide` in it replaces the new one together with the given elements.
 */
export function templateOf(elements: SlideElement[], more: Partial<SlideTemplate> = {}): SlideTemplate {
  const described = { id: "template", name: "Template", usage: "", archetype: "custom", grid: "" };
  return { ...described, slide: newSlide({ elements }), referenceIds: [], ...more };
}
