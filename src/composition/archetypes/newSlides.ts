import type { Slide, Theme } from "../../deck/model/schemas";
import { chartPaletteFromTheme, chartRulesFromStyle } from "../../deck/style/chartRules";
import { presentStyle } from "../../deck/style/presentStyle";
import type { Style } from "../../deck/style/styleSchema";
import { renderArchetype } from "./renderArchetype";

/** The elements of a slide to start from, with sample charts, tables and figures. `stored` is the deck's own style. */
export function archetypeStarter(
  id: string,
  theme: Theme,
  stored?: Style,
): Pick<Slide, "archetype" | "elements"> {
  const style = stored && presentStyle(stored);
  const { series, ownRamp, isRanked, singleColor } = style ? chartRulesFromStyle(style) : {};
  // All but the colours of charts follows the theme.
  const palette = {
    ...chartPaletteFromTheme(theme),
    isRanked,
    singleColor,
    ...(ownRamp && series && { series, ownRamp }),
  };
  const elements = renderArchetype(
    id,
    { title: "Slide title" },
    { theme, palette, textLooks: style?.elements.text, wireframe: true, pageNumber: "{page}" },
  );
  return { archetype: id, elements };
}
