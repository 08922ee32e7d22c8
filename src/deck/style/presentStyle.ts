// What was learned is stored as it was learned, and a correction on a style's page changes only its own value. Whoever
// shows or uses a style's templates, components and looks takes them from here, where the corrections reach them.

import { plainCopy } from "../../base/plainCopy";
import { withFontSize } from "../components/elementWords";
import { type SlideElement, TEXT_ROLES, type TextBoxStyle, type TextRole } from "../model/schemas";
import { chartFrameColors, recolorValue, restyleElementForTheme, themeColorMaps } from "../themeOps";
import type { Style } from "./styleSchema";

/** The style with all that was learned in its present colours, fonts and text sizes. */
export function presentStyle(stored: Style): Style {
  const { learned, theme } = stored;
  if (!learned) return stored;
  const before = learned.theme;
  const maps = themeColorMaps(before, theme);
  const looks = [learned.elements.text, stored.elements.text];

  function restyled(element: SlideElement): SlideElement {
    const next = restyleElementForTheme(element, before, theme, maps);
    if (element.kind !== "text") return next;
    const [former, size] = looks.map((look) => look[element.role]?.fontSize);
    return size && size !== former && element.style.fontSize === former ? withFontSize(next, size) : next;
  }
  function restyledLook(role: TextRole, look: TextBoxStyle): TextBoxStyle {
    const sample = restyled({ id: role, kind: "text", role, x: 0, y: 0, w: 1, h: 1, text: "", style: look });
    return sample.kind === "text" ? sample.style : look;
  }

  const style = plainCopy(stored);
  const { elements, slideTemplates, components, layouts = [], textDefaults = {} } = style;
  const { chart, table, text, shapeText = {} } = elements;
  for (const role of TEXT_ROLES) if (text[role]) text[role] = restyledLook(role, text[role]);
  for (const look of ["label", "card"] as const)
    if (shapeText[look]) shapeText[look] = restyledLook("body", shapeText[look]);
  // The others have controls of their own.
  const { singleColor, lineColor, namedColors, labelColor, axisColor } = chart;
  Object.assign(
    chart,
    recolorValue({ singleColor, lineColor, namedColors }, maps.charts),
    recolorValue({ labelColor, axisColor }, chartFrameColors(maps.charts, before, theme)),
    chart.fontFamily === before.fontBody && { fontFamily: theme.fontBody },
  );
  table.headerFill = recolorValue({ headerFill: table.headerFill }, maps.fills).headerFill;

  for (const { slide } of slideTemplates) {
    slide.elements = slide.elements.map(restyled);
    if (slide.background === before.colors.background) slide.background = theme.colors.background;
  }
  for (const component of components) {
    component.fixed = component.fixed.map(restyled);
    if (component.item) component.item.elements = component.item.elements.map(restyled);
  }
  for (const placeholder of layouts.flatMap(({ placeholders }) => placeholders))
    placeholder.style = restyledLook(placeholder.role, placeholder.style);
  if (textDefaults.title) textDefaults.title = restyledLook("title", textDefaults.title);
  if (textDefaults.body) textDefaults.body = restyledLook("body", textDefaults.body);
  if (textDefaults.other) textDefaults.other = restyledLook("source", textDefaults.other);
  return style;
}
