import type { Slide, Theme } from "../../deck/model/schemas";
import { renderArchetype } from "./renderArchetype";

/** The elements of a slide to start from, with sample charts, tables and figures. */
export function archetypeStarter(id: string, theme: Theme): Pick<Slide, "archetype" | "elements"> {
  const elements = renderArchetype(
    id,
    { title: "Slide title" },
    { theme, wireframe: true, pageNumber: "{page}" },
  );
  return { archetype: id, elements };
}
