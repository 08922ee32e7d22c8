import type { Slide, Theme } from "../../deck/model/schemas";
import { chartRulesFromStyle } from "../../deck/style/chartRules";
import type { Style } from "../../deck/style/styleSchema";
import { renderArchetype } from "./renderArchetype";

/** The elements of a slide to start from, with sample charts, tables and figures. `style` is the deck's own. */
export function archetypeStarter(
  id: string,
  theme: Theme,
  style?: Style,
): Pick<Slide, "archetype" | "elements"> {
  const looks = style && { palette: chartRulesFromStyle(style), textLooks: style.elements.text };
  const elements = renderArchetype(
    id,
    { title: "Slide title" },
    { theme, ...looks, wireframe: true, pageNumber: "{page}" },
  );
  return { archetype: id, elements };
}
