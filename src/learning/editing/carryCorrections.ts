// A colour, font or size that is corrected on a style's page was learned in many places: in the looks of texts, charts
// and tables, and in templates, components and layouts. Whatever had the former value follows.

import { samePlain } from "../../base/plainCopy";
import { withFontSize } from "../../deck/components/elementWords";
import { type SlideElement, TEXT_ROLES, type TextBoxStyle, type TextRole } from "../../deck/model/schemas";
import { roleThemeDefault } from "../../deck/style/applyStyle";
import type { Style } from "../../deck/style/styleSchema";
import { type ColorMap, type ColorMaps, recolorValue, restyleElementForTheme } from "../../deck/themeOps";

export type StyleLooks = Pick<Style, "theme" | "elements">;

/** Changes the style in place. `former` is a copy of its looks before the correction. */
export function carryCorrections(style: Style, former: StyleLooks): void {
  const { theme, elements, slideTemplates, components, layouts = [], textDefaults = {} } = style;
  if (samePlain(former, { theme, elements })) return;
  const colors = correctedColors(former, style);

  function restyled(element: SlideElement): SlideElement {
    const next = restyleElementForTheme(element, former.theme, theme, colors);
    const size = next.kind === "text" && correctedSize(next, former, style);
    return size ? withFontSize(next, size) : next;
  }
  const restyledAll = (list: SlideElement[]) => list.map(restyled);
  function restyledLook(role: TextRole, look: TextBoxStyle): TextBoxStyle {
    const sample = restyled({ id: role, kind: "text", role, x: 0, y: 0, w: 1, h: 1, text: "", style: look });
    return sample.kind === "text" ? sample.style : look;
  }

  const { chart, table, text, shapeText } = elements;
  for (const role of TEXT_ROLES) if (text[role]) text[role] = restyledLook(role, text[role]);
  for (const look of ["label", "card"] as const)
    if (shapeText?.[look]) shapeText[look] = restyledLook("body", shapeText[look]);
  const { seriesColors } = chart;
  Object.assign(chart, recolorValue(chart, colors.charts), { seriesColors });
  if (chart.highlightColor === former.theme.colors.accent) chart.highlightColor = theme.colors.accent;
  if (chart.fontFamily === former.theme.fontBody) chart.fontFamily = theme.fontBody;
  const hasThemeRule = table.ruleColor === former.theme.colors.rule;
  Object.assign(table, recolorValue(table, colors.words), hasThemeRule && { ruleColor: theme.colors.rule });

  for (const { slide } of slideTemplates) {
    slide.elements = restyledAll(slide.elements);
    if (slide.background === former.theme.colors.background) slide.background = theme.colors.background;
  }
  for (const { fixed, item } of components) {
    fixed.splice(0, fixed.length, ...restyledAll(fixed));
    if (item) item.elements = restyledAll(item.elements);
  }
  for (const placeholder of layouts.flatMap(({ placeholders }) => placeholders))
    placeholder.style = restyledLook(placeholder.role, placeholder.style);
  if (textDefaults.title) textDefaults.title = restyledLook("title", textDefaults.title);
  if (textDefaults.body) textDefaults.body = restyledLook("body", textDefaults.body);
  if (textDefaults.other) textDefaults.other = restyledLook("source", textDefaults.other);
}

/** Both the theme and the role's look say how large a text is. */
function correctedSize(
  { role, style }: { role: TextRole; style: TextBoxStyle },
  former: StyleLooks,
  present: StyleLooks,
): number | undefined {
  const sizesOf = ({ theme, elements }: StyleLooks) => [
    elements.text[role]?.fontSize,
    roleThemeDefault(theme, role, "fontSize"),
  ];
  const sizes = sizesOf(present);
  const corrected = sizesOf(former).flatMap((size, i) =>
    size === style.fontSize && sizes[i] !== size ? sizes[i] : [],
  );
  return corrected.map(Number).at(0);
}

/** A colour may have been learned as several values: the first of them that uses it decides whether it changes. */
function correctedColors(former: StyleLooks, present: StyleLooks): ColorMaps {
  const [before, after] = [former, present].map(({ theme, elements: { chart } }) => {
    const { accent, text, muted, rule } = theme.colors;
    return {
      accent: [accent],
      text: [text, muted],
      rule: [rule],
      series: [chart.mutedColor, ...chart.seriesColors],
    };
  });
  function changes(...values: (keyof typeof before)[]): ColorMap {
    const colors = new Map<string, string>();
    for (const value of values) {
      for (const [i, color] of before[value].entries()) {
        const key = color.toLowerCase();
        if (!colors.has(key)) colors.set(key, after[value].at(i) ?? color);
      }
    }
    return colors;
  }
  const fills = new Map(changes("accent", "text", "series", "rule"));
  // Outlines and shadows are black as well.
  for (const ink of before.text) if (!before.accent.includes(ink)) fills.delete(ink.toLowerCase());
  return {
    words: changes("text", "accent", "series", "rule"),
    fills,
    charts: changes("series", "accent", "text", "rule"),
  };
}
