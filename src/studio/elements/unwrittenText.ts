import { archetypeStarter } from "../../composition/archetypes/newSlides";
import { getArchetype } from "../../composition/archetypes/slideArchetypes";
import { DEFAULT_THEME } from "../../deck/model/factories";
import type { Slide, SlideElement } from "../../deck/model/schemas";
import { UNWRITTEN_TEXT } from "./elementFactories";

const starterTexts = new Map<string, ReadonlySet<string>>();

/** The element still says what it came with, alone or with its slide's layout: typing replaces all of it. */
export function isUnwritten(element: SlideElement, { archetype }: Pick<Slide, "archetype">): boolean {
  const text = "text" in element ? element.text : undefined;
  if (!text) return false;
  return text === UNWRITTEN_TEXT || (archetype !== undefined && textsOf(archetype).has(text));
}

function textsOf(archetype: string): ReadonlySet<string> {
  const known = starterTexts.get(archetype);
  if (known) return known;
  const elements = getArchetype(archetype) ? archetypeStarter(archetype, DEFAULT_THEME).elements : [];
  const texts = new Set(
    elements.flatMap((element) => ("text" in element && element.text ? [element.text] : [])),
  );
  starterTexts.set(archetype, texts);
  return texts;
}
