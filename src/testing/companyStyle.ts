// A company's style with slide templates and a deck layout, for tests and benchmarks of the deck flow.
import { builtinComponents } from "../composition/components/styleComponents";
import { instantiateComponent } from "../deck/components/instantiate";
import type { ComponentKindId } from "../deck/components/kinds";
import type { ItemContent } from "../deck/components/model";
import { shape, text } from "../deck/components/samples";
import { DEFAULT_THEME } from "../deck/model/factories";
import type { Frame, SlideElement, TextBoxStyle, TextRole, Theme } from "../deck/model/schemas";
import { newStyle } from "../deck/style/newStyle";
import type { SlideTemplate, Style } from "../deck/style/styleSchema";
import { placeholder } from "./slideElements";
import { templateOf } from "./slideTemplates";

const GREEN = "#0b4f4a";
const INK = "#1f2933";
const GREY = "#66737d";

/**
 * Only fonts and colours differ from the default theme; sizes and the rest are taken over.
 */
const THEME: Theme = {
  ...DEFAULT_THEME,
  fontHeading: "Georgia",
  fontBody: "Arial",
  colors: {
    background: "#ffffff",
    text: INK,
    muted: GREY,
    accent: GREEN,
    rule: "#d5dcda",
    series: [GREEN, "#3d9489", "#a7d0c9", "#c9962e"],
  },
};

/**
 * Spread into the elements that belong to the page itself, such as rule, running text and page
 * number, and not to a slide's content.
 */
const MASTER = { layer: "master", locked: true } as const;
const HEADING: TextBoxStyle = { fontFamily: "Georgia", fontSize: 22, fontWeight: 400, color: GREEN };
const BODY: TextBoxStyle = { fontSize: 14, color: INK };
const POINTS: TextBoxStyle = { ...BODY, bullets: true, bulletStyle: "dash", paraSpacing: 10 };
const SMALL: TextBoxStyle = { fontSize: 9, color: GREY };

/**
 * Joins two lists: the slide templates and a deck template whose steps refer to them by id.
 * Renaming a template means changing its step as well, and the section of a step must be one of
 * `sections`.
 */
export function companyStyle(): Style {
  // Steps without a section, such as the cover and the agenda, stand outside the sections of the
  // deck.
  const step = (templateId: string, kind: string, purpose: string, section?: string) => ({
    templateId,
    kind,
    purpose,
    section,
  });
  return newStyle({
    id: "style-harbour",
    name: "Harbour Partners",
    theme: THEME,
    slideTemplates: slideTemplates(),
    sources: [{ id: "source", name: "Ferry fleet review.pptx", kind: "pptx", slideCount: 9, addedAt: "" }],
    deckTemplates: [
      {
        id: "board",
        name: "Board paper",
        usage: "Asks a board for a decision.",
        sections: ["Findings", "Plan"],
        dividers: true,
        sequence: [
          step("cover", "cover", "Open the deck"),
          step("agenda", "agenda", "List the sections"),
          step("divider", "section-divider", "Open a section"),
          step("chart", "chart-with-comments", "Show the trend", "Findings"),
          step("cards", "three-column", "Name the causes", "Findings"),
          step("icons", "text-page", "List the measures", "Plan"),
          step("steps", "process", "Lay out the steps", "Plan"),
          step("end", "end", "Close the deck"),
        ],
      },
    ],
  });
}

/**
 * Builds the templates from two kinds of page: `green` for cover, divider and end, with a coloured
 * background and a short mark, and `white` for content, with the page frame around it. The order
 * is that of the deck template's steps.
 */
function slideTemplates(): SlideTemplate[] {
  const items = (...titles: string[]) =>
    titles.map((title) => ({ title, body: "As the last review found it" }));
  // White is set last and so wins over the colour in `style`. The large heading is green by itself
  // and would vanish on the green background.
  const onGreen = (role: TextRole, y: number, h: number, words: string, style: TextBoxStyle) =>
    box(role, { x: 72, y, w: 720, h }, words, { ...style, color: "#ffffff" });
  // Aligned to the bottom, so a title of one line and one of two both end at 170 + 116 = 286,
  // which is 14 above the mark at 300.
  const large: TextBoxStyle = { ...HEADING, fontSize: 36, valign: "bottom" };
  const mark = shape("mark", 72, 300, 64, 3, { fill: "#c9962e", strokeWidth: 0, ...MASTER });
  // `templateOf` gets no background, so it is set afterwards, on a copy of the template's slide.
  const green = (id: string, kind: string, usage: string, elements: SlideElement[]) => {
    const template = templateOf([mark, ...elements], { id, name: id, kind, usage });
    return { ...template, slide: { ...template.slide, background: GREEN } };
  };
  const white = (id: string, kind: string, usage: string, archetype: string, elements: SlideElement[]) =>
    templateOf([...pageFrame(), ...elements], { id, name: id, kind, usage, archetype });
  // Ends at 482 + 14 = 496, just above the rule of the page frame at 502. Content above it has to
  // end before 482.
  const source = box("source", { x: 48, y: 482, w: 864, h: 14 }, "Source: ferry accounts", SMALL);
  return [
    green("cover", "cover", "Opens a deck", [
      onGreen("title", 170, 116, "Ferry fleet review", large),
      onGreen("subtitle", 318, 30, "Board meeting, May", { fontSize: 16 }),
    ]),
    white("agenda", "agenda", "Lists the sections", "custom", [
      ...drawn("agenda-list", { x: 48, y: 130, w: 560, h: 200 }, items("Fleet", "Routes", "Crews")),
    ]),
    green("divider", "section-divider", "Opens a section", [onGreen("title", 170, 116, "Fleet", large)]),
    white("chart", "chart-with-comments", "A trend with comments", "chart-comments", [
      placeholder("chart", [48, 120, 560, 350], "chart", { label: "Chart: stackedBar" }),
      box("bullets", { x: 640, y: 130, w: 272, h: 330 }, "Ferries age\nFuel costs more", POINTS),
      source,
    ]),
    white("cards", "three-column", "Causes side by side", "summary3", [
      ...drawn("card-row", { x: 48, y: 130, w: 864, h: 260 }, items("Hulls", "Engines", "Cabins")),
      source,
    ]),
    white("icons", "text-page", "Measures with an icon each", "icon-list", [
      ...drawn("icon-list", { x: 48, y: 130, w: 864, h: 300 }, items("Paint", "Polish", "Repair")),
      source,
    ]),
    white("steps", "process", "Steps in order", "process", [
      ...drawn("process-chevrons", { x: 48, y: 150, w: 864, h: 220 }, items("Dock", "Refit", "Sail")),
      source,
    ]),
    green("end", "end", "Closes a deck", [onGreen("title", 170, 116, "Thank you", large)]),
  ];
}

/**
 * The title is the only part without `MASTER`, as its words belong to the slide. The left edge is
 * 48, and the right edge is 912 for rule, title and page number alike: 48 + 864 and 872 + 40.
 */
function pageFrame(): SlideElement[] {
  return [
    shape("rule", 48, 502, 864, 1, { shape: "line", stroke: THEME.colors.rule, ...MASTER }),
    text("running", 48, 510, 400, 14, "Ferry fleet review, May", { style: SMALL, ...MASTER }),
    text("page", 872, 510, 40, 14, "7", { style: { ...SMALL, align: "right" }, ...MASTER }),
    box("title", { x: 48, y: 40, w: 864, h: 60 }, "Old ferries cost more", HEADING),
  ];
}

/**
 * The role also serves as the element's id, so a slide can have only one box of each role.
 */
function box(role: TextRole, { x, y, w, h }: Frame, words: string, style: TextBoxStyle): SlideElement {
  return text(role, x, y, w, h, words, { role, style });
}

/**
 * Draws the style's lists and cards with the built-in components, in this company's theme, so they
 * consist of the same elements as inserted components. A kind that no built-in component has would
 * give an empty list and leave the template without that content.
 */
function drawn(kind: ComponentKindId, frame: Frame, items: ItemContent[]): SlideElement[] {
  return builtinComponents(THEME)
    .filter((component) => component.kind === kind)
    .flatMap((component) => instantiateComponent(component, frame, { items }, { theme: THEME }));
}
