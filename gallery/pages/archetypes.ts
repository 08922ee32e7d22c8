/*
 * Draws each built-in layout as a static slide with its name beneath. The address decides the
 * content, the theme and whether a single layout is shown larger. Elements come from the starter
 * or from the samples, then pass through one slide renderer, so both kinds look alike in
 * everything but content.
 */
import { ARCHETYPE_SAMPLES } from "../../src/composition/archetypes/archetypeSamples";
import { archetypeStarter } from "../../src/composition/archetypes/newSlides";
import { renderArchetype } from "../../src/composition/archetypes/renderArchetype";
import { SLIDE_ARCHETYPES } from "../../src/composition/archetypes/slideArchetypes";
import { DEFAULT_THEME, newSlide } from "../../src/deck/model/factories";
import type { SlideElement, Theme } from "../../src/deck/model/schemas";
import { renderSlide } from "../../src/slides/render/slideRenderer";
import { CONSULTING_DECK } from "../consultingDeck";

/** The built-in slide layouts with sample content; `?new` shows them as they are added to a deck by hand. */
export function show(host: HTMLElement) {
  const parameters = new URLSearchParams(location.search);
  const isNew = parameters.has("new");
  const only = parameters.get("id");
  const scale = only ? 1.3 : 0.62;
  const theme = parameters.has("style") ? CONSULTING_DECK.theme : DEFAULT_THEME;
  // Must come before the loop, which looks up the sheet created here.
  host.innerHTML = `<style>
    body { background: #f1f5f9; }
    .sheet { display: flex; flex-wrap: wrap; gap: 24px; }
    figure { margin: 0; font-size: 12px; color: #64748b; }
    figure > div { box-shadow: 0 1px 6px #0f172a22; }
  </style><div class="sheet"></div>`;
  for (const { id, name } of SLIDE_ARCHETYPES) {
    if (only && id !== only) continue;
    const elements = isNew ? archetypeStarter(id, theme).elements : sampleElements(id, theme);
    const figure = document.createElement("figure");
    const page = { n: 3, total: 9 };
    figure.append(renderSlide(newSlide({ elements }), theme, { mode: "static", page, scale }), name);
    host.querySelector(".sheet")?.append(figure);
  }
}

/**
 * Samples are looked up by layout id. The current section must be one of the listed sections, and
 * the page number stays a placeholder in the elements.
 */
function sampleElements(id: string, theme: Theme): SlideElement[] {
  return renderArchetype(id, ARCHETYPE_SAMPLES[id], {
    theme,
    sections: ["Situation", "Diagnosis", "Options", "Plan"],
    section: "Diagnosis",
    pageNumber: "{page}",
  });
}
