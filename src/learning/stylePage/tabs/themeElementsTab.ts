/*
 * Builds the tab in which a style's colours, fonts and sizes are edited beside a preview slide.
 * The cards keep no copy of the style: their controls hold references to objects inside it and
 * write there. A change is reported through the editor's `save`, which passes it on at once and
 * redraws the preview a little later. Each redraw renders a sample chart slide from the current
 * style and shows it as a thumbnail. The objects that the controls hold must stay the same ones
 * while the tab is open, or later edits would go to objects the style no longer has.
 */
import { debounce } from "../../../base/debounce";
import { ARCHETYPE_SAMPLES } from "../../../composition/archetypes/archetypeSamples";
import { renderArchetype } from "../../../composition/archetypes/renderArchetype";
import { FONT_CHOICES, newSlide } from "../../../deck/model/factories";
import type { Slide, Theme } from "../../../deck/model/schemas";
import { elementsOfKind } from "../../../deck/model/slideReads";
import { chartRulesFromStyle } from "../../../deck/style/chartRules";
import { presentStyle } from "../../../deck/style/presentStyle";
import type { Style } from "../../../deck/style/styleSchema";
import { slideThumbFrame } from "../../../slides/render/slideThumb";
import { colorField, numberField, selectField, switchControl, textField } from "../../../ui/controls/fields";
import { element } from "../../../ui/element";
import { iconButton } from "../../widgets/controls";
import type { StyleTabContext } from "../tabContext";
import { card, tabElement, writeTo } from "./tabParts";

/** `save` also redraws the preview. */
interface Editor {
  style: Style;
  save(): void;
}

/**
 * Limits only the add button. A style that arrives with more colours keeps and shows them all, and
 * nothing can be added until fewer than 10 are left.
 */
const MAX_SERIES_COLORS = 10;
/**
 * Used only when the list is empty; otherwise a new colour starts as a repeat of the last one.
 */
const FIRST_SERIES_COLOR = "#2563eb";
const PREVIEW_DELAY_MS = 120;
const PREVIEW_ARCHETYPE = "chart-comments";

const TEXT_SIZE_ROLES = [
  { role: "title", label: "Title" },
  { role: "subtitle", label: "Subtitle" },
  { role: "body", label: "Body" },
  { role: "bullets", label: "Bullets" },
  { role: "source", label: "Source" },
] as const;

const LEGEND_CHOICES = [
  { id: "right", label: "Right" },
  { id: "top", label: "Top" },
  { id: "bottom", label: "Bottom" },
  { id: "none", label: "None" },
] as const;

/** Colours, fonts and the looks of charts, tables and texts, beside a slide that shows them. */
export function themeElementsTab({ style, save }: StyleTabContext): HTMLElement {
  const preview = element("div", "pvs-st-preview");
  function drawPreview() {
    // Read anew at each redraw, because the cards change `style` in place and earlier results
    // wouldn't show the edits.
    const shown = presentStyle(style);
    preview.replaceChildren(slideThumbFrame(themePreviewSlide(shown), previewTheme(shown)));
  }
  const schedulePreview = debounce(drawPreview, PREVIEW_DELAY_MS);
  const editor: Editor = {
    style,
    // The inner `save` is the context's, since a method's name isn't in scope in its own body.
    // Saving is immediate; only the drawing waits until the edits pause for 120 ms.
    save() {
      save();
      schedulePreview();
    },
  };
  // Drawn directly and not through the debounce, so that the preview is already filled when the
  // tab appears.
  drawPreview();
  const cards = [themeCard, chartsCard, tablesCard, textSizesCard].map((build) => build(editor));
  return tabElement("pvs-st-themegrid", element("div", "pvs-st-stack", ...cards), preview);
}

/**
 * Gives the preview the chart's look: the chart's own font replaces the body font unless it is
 * empty, and the chart's colours replace the theme's series. Both levels are spread into new
 * objects, so the style's theme stays as it is.
 */
function previewTheme({ theme, elements: { chart } }: Style): Theme {
  return {
    ...theme,
    fontBody: chart.fontFamily || theme.fontBody,
    colors: { ...theme.colors, series: [...chart.seriesColors] },
  };
}

/** Its chart has the colours and labels that new charts in this style get. */
function themePreviewSlide(style: Style): Slide {
  const options = {
    theme: previewTheme(style),
    palette: chartRulesFromStyle(style),
    textLooks: { title: style.elements.text.title },
    section: "Preview",
    sections: ["Preview"],
    pageNumber: 1,
  };
  const elements = renderArchetype(PREVIEW_ARCHETYPE, ARCHETYPE_SAMPLES[PREVIEW_ARCHETYPE], options);
  for (const text of elementsOfKind(elements, "text")) {
    // Only titles get a look from the style; for other roles `look` is undefined and spreading it
    // adds nothing. The look is spread over the rendered style, but the colour is then set back to
    // the rendered one, so a colour in the look has no effect here.
    const look = text.role === "title" ? style.elements.text.title : undefined;
    // The sample's texts are longer than a company with large type would write them.
    text.style = { ...text.style, ...look, color: text.style.color, autofit: "shrink" };
  }
  return newSlide({ status: "built", archetype: PREVIEW_ARCHETYPE, elements });
}

function themeCard(editor: Editor): HTMLElement {
  const { theme } = editor.style;
  const { colors } = theme;
  return card(
    "Theme",
    rows(
      colorRow(editor, "Accent", colors, "accent"),
      colorRow(editor, "Text", colors, "text"),
      colorRow(editor, "Muted", colors, "muted"),
      colorRow(editor, "Rule", colors, "rule"),
      colorRow(editor, "Background", colors, "background"),
    ),
    element(
      "div",
      "pvs-fld-2",
      fontSelect("Heading font", theme.fontHeading, writeTo(editor, theme, "fontHeading")),
      fontSelect("Body font", theme.fontBody, writeTo(editor, theme, "fontBody")),
      numberField("Title size", theme.titleSize, 12, 48, writeTo(editor, theme, "titleSize")),
      numberField("Body size", theme.bodySize, 8, 32, writeTo(editor, theme, "bodySize")),
    ),
    textField("Footer", theme.footer, writeTo(editor, theme, "footer")),
  );
}

function chartsCard(editor: Editor): HTMLElement {
  const { chart } = editor.style.elements;
  // The select hands over a plain string, and looking it up narrows it to one of the legend ids.
  // "top" is found and written; an unknown id such as "left" falls back to the legend set at that
  // moment, so the value doesn't change.
  const setLegend = (chosen: string) =>
    writeTo(editor, chart, "legend")(LEGEND_CHOICES.find(({ id }) => id === chosen)?.id ?? chart.legend);
  return card(
    "Charts",
    rows(
      row("Series", seriesRamp(editor)),
      colorRow(editor, "Highlight", chart, "highlightColor"),
      colorRow(editor, "Muted", chart, "mutedColor"),
    ),
    selectField("Legend", chart.legend, LEGEND_CHOICES, setLegend),
    rows(
      switchRow("Value labels", chart.valueLabels, writeTo(editor, chart, "valueLabels")),
      switchRow("Gridlines", chart.gridlines, writeTo(editor, chart, "gridlines")),
    ),
    numberField("Chart text size", chart.fontSize, 5, 40, writeTo(editor, chart, "fontSize")),
  );
}

function tablesCard(editor: Editor): HTMLElement {
  const { table } = editor.style.elements;
  return card(
    "Tables",
    rows(
      colorRow(editor, "Header colour", table, "headerColor"),
      colorRow(editor, "Rules", table, "ruleColor"),
      switchRow("Zebra rows", table.zebra, writeTo(editor, table, "zebra")),
    ),
    numberField("Table text size", table.fontSize, 5, 40, writeTo(editor, table, "fontSize")),
  );
}

function textSizesCard(editor: Editor): HTMLElement {
  const { theme, elements } = editor.style;
  const fields = TEXT_SIZE_ROLES.map(({ role, label }) => {
    // A role without a size of its own shows the one it takes from the theme: the title size for
    // "title", the body size for the other four. This is read once, when the card is built.
    const size = elements.text[role]?.fontSize ?? (role === "title" ? theme.titleSize : theme.bodySize);
    const setLook = writeTo(editor, elements.text, role);
    // The whole look is written and not just its size, because a role may have no look yet. With
    // none, choosing 28 gives { fontSize: 28 }; with one, its other properties are read at the
    // time of the change and kept.
    return numberField(label, size, 6, 72, (fontSize) => setLook({ ...elements.text[role], fontSize }));
  });
  return card("Text sizes", element("div", "pvs-fld-2", ...fields));
}

/** A colour that the theme has at the same position follows; adding and removing leave the theme alone. */
function seriesRamp({ style, save }: Editor): HTMLElement {
  // This is the style's own array, shared by all the handlers below, so it has to be changed in
  // place and never replaced.
  const colors = style.elements.chart.seriesColors;
  const themeColors = style.theme.colors.series;
  const add = iconButton("plus", "Add series colour", () =>
    resize([...colors, colors.at(-1) ?? FIRST_SERIES_COLOR]),
  );
  const remove = iconButton("minus", "Remove series colour", () => resize(colors.slice(0, -1)));
  const swatches = element("span", "pvs-st-ramp-colors");

  function resize(resized: string[]) {
    // Empties and refills the same array. With two colours a and b, adding calls splice(0, 2, a,
    // b, b). `resized` is always a new array, so emptying `colors` doesn't touch it.
    colors.splice(0, colors.length, ...resized);
    save();
    draw();
  }

  function draw() {
    // Each field remembers its index. That holds because every change of length draws the fields
    // again, while picking a colour doesn't, which leaves the field in use in place.
    const fields = colors.map((color, index) =>
      colorField(color, `Series ${index + 1}`, (picked) => {
        colors[index] = picked;
        // With three theme colours, a pick at index 2 changes both lists and one at index 3 only
        // the chart's. The check keeps the theme's list from growing.
        if (index < themeColors.length) themeColors[index] = picked;
        save();
      }),
    );
    swatches.replaceChildren(...fields);
    add.disabled = colors.length >= MAX_SERIES_COLORS;
    // The last colour can't be removed, so the buttons never empty the list.
    remove.disabled = colors.length <= 1;
  }

  draw();
  return element("div", "pvs-st-ramp", swatches, add, remove);
}

function fontSelect(label: string, font: string, onChange: (font: string) => void): HTMLElement {
  const usual: readonly string[] = FONT_CHOICES;
  // A font outside the usual choices is put first, so that the select has an option for the
  // current value.
  const fonts = usual.includes(font) ? usual : [font, ...usual];
  return selectField(
    label,
    font,
    fonts.map((id) => ({ id, label: id })),
    onChange,
  );
}

/**
 * `NoInfer` makes the compiler take Key from `key` alone. For "accent", `look` then only needs a
 * string at `accent`, and its other properties may have any type.
 */
function colorRow<Key extends string>(
  editor: Editor,
  label: string,
  look: Record<NoInfer<Key>, string>,
  key: Key,
) {
  return row(label, colorField(look[key], label, writeTo(editor, look, key)));
}

function switchRow(label: string, isOn: boolean, onChange: (isOn: boolean) => void): HTMLElement {
  return row(label, switchControl(isOn, label, onChange));
}

function row(label: string, control: HTMLElement): HTMLElement {
  return element("div", "pvs-st-row", element("span", "", label), control);
}

function rows(...children: HTMLElement[]): HTMLElement {
  return element("div", "", ...children);
}
