/*
 * Times the get_deck tool on a deck of 100 slides, filled in turn with the rendered layouts of the
 * archetypes. The deck and the tools are set up once, and the calls share them.
 */
import { ARCHETYPE_SAMPLES } from "../src/composition/archetypes/archetypeSamples";
import { renderArchetype } from "../src/composition/archetypes/renderArchetype";
import { SLIDE_ARCHETYPES } from "../src/composition/archetypes/slideArchetypes";
import { newSlide } from "../src/deck/model/factories";
import { newStyle } from "../src/deck/style/newStyle";
import { studioToolsOn } from "../src/testing/studioTools";
import { medianMs } from "./support/measure";

export async function run() {
  const layouts = SLIDE_ARCHETYPES.map(({ id }) => renderArchetype(id, ARCHETYPE_SAMPLES[id]));
  const slides = Array.from({ length: 100 }, (_, i) => newSlide({ elements: layouts[i % layouts.length] }));
  // Only the tool's call function is needed; the style is a new one without settings.
  const { call } = studioToolsOn({ deck: { slides }, style: newStyle() });
  return [{ name: "get_deck on 100 slides", goalMs: 50, ms: await medianMs(() => call("get_deck"), 20) }];
}
