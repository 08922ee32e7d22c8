import type { Slide, Theme } from "../../deck/model/schemas";
import { renderArchetype } from "./renderArchetype";
import type { ArchetypeContent } from "./slideArchetypes";

/** What stands in the texts of a slide until somebody writes them, where the slot's label alone says too little. */
const PROMPTS: ArchetypeContent = {
  title: "Slide title",
  comments: ["First comment", "Second comment", "Third comment"],
  block1: "What is wrong, in one sentence",
  block2: "What to do about it",
  block3: "What it is worth",
  topLeft: "Heading\nWhat belongs here",
  topRight: "Heading\nWhat belongs here",
  bottomLeft: "Heading\nWhat belongs here",
  bottomRight: "Heading\nWhat belongs here",
  callout: "What you recommend, and why",
  items: ["First point", "Second point", "Third point", "Fourth point"],
  icons: ["tb:target", "tb:chart-line", "tb:users", "tb:calendar"],
  takeaway: "The one thing to remember",
};

/** The elements of a slide to start from, with sample charts, tables and figures. */
export function archetypeStarter(id: string, theme: Theme): Pick<Slide, "archetype" | "elements"> {
  const elements = renderArchetype(id, PROMPTS, { theme, wireframe: true, pageNumber: "{page}" });
  return { archetype: id, elements };
}
