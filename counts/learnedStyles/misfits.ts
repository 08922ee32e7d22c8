// Compares a learned style, and what new slides show in it, with the company's look. Only what is beyond doubt counts.
import { contrastRatio, looksAlike } from "../../src/base/color";
import { archetypeStarter, deckStyleOps } from "../../src/composition/archetypes/newSlides";
import { templateRoleStyle } from "../../src/composition/templates/roleStyles";
import { companyTable } from "../../src/composition/templates/tableLook";
import { applyOps } from "../../src/deck/deckOps";
import { DEFAULT_THEME, newDeck, newSlide } from "../../src/deck/model/factories";
import type { Slide, TextBoxStyle, TextElement, TextRole, Theme } from "../../src/deck/model/schemas";
import { elementsOfKind } from "../../src/deck/model/slideReads";
import { deckFromStyle } from "../../src/deck/style/newStyle";
import { presentStyle } from "../../src/deck/style/presentStyle";
import type { Style } from "../../src/deck/style/styleSchema";
import { seriesColor } from "../../src/kernel/model/palette";
import { effectiveFontSize, newTextElement } from "../../src/studio/elements/elementFactories";
import type { Company } from "./companyDeck";

const LEAST_READABLE = 2.5;

/** `isRight` tells whether the company has what is shown. */
export type Check = readonly [kind: string, isRight: boolean, shown: unknown, company: unknown];

export function checksOf(style: Style, company: Company): Check[] {
  const present = presentStyle(style);
  return [
    ...learnedLook(present, company),
    ...newSlides(style, present, company),
    ...tables(present, company),
    ...templates(present, company),
  ];
}

const isColor = (color: string | undefined, wanted: readonly string[]) =>
  wanted.some((other) => looksAlike(color ?? "", `#${other}`, 14));
const isSize = (size: number | undefined, wanted: readonly number[]) =>
  wanted.some((other) => Math.abs((size ?? 0) - other) <= 1);
/** Sizes that are no small print. */
const leastSize = ({ textSizes }: Company) => Math.min(14, ...textSizes) - 1;

function shownText({ role, style }: { role: TextRole; style: TextBoxStyle }, theme: Theme) {
  return {
    font: style.fontFamily || (role === "title" ? theme.fontHeading : theme.fontBody),
    size: effectiveFontSize({ role, style }, theme),
    color: style.color ?? theme.colors.text,
  };
}

/** Whether a title looks like the company's titles, and another text like its texts. */
function textCheck(
  kind: string,
  text: Pick<TextElement, "role" | "style">,
  theme: Theme,
  company: Company,
): Check {
  const { look, textSizes } = company;
  const { titleSize, titleColor, ink, fonts, variesSizes } = look;
  const { font, size, color } = shownText(text, theme);
  const titleSizes = variesSizes ? [titleSize, titleSize - 4] : [titleSize];
  const [family, sizes, own] =
    text.role === "title" ? [fonts[0], titleSizes, titleColor] : [fonts[1], textSizes, ink];
  const isRight = font === family && isSize(size, sizes) && isColor(color, [own]);
  return [kind, isRight, [font, size, color], [family, sizes, own]];
}

function learnedLook({ theme, elements }: Style, company: Company): Check[] {
  const { look } = company;
  const { accent, background, muted, series, text } = theme.colors;
  const { chart } = elements;
  const brands = look.accents.slice(0, look.decoration === "bottom band" ? 2 : 1);
  const drawn = chartColors(company);
  const isInOrder = (colors: readonly string[]) => drawn.every((color, i) => isColor(colors[i], [color]));
  const isBold = (elements.text.title?.fontWeight ?? 400) >= 600;
  const hasSmallPrint = look.nameAt !== "none" || look.hasNumbers;
  const texts = (["title", "body", "bullets"] as const).map((role) =>
    textCheck(`learned: ${role}`, { role, style: elements.text[role] ?? {} }, theme, company),
  );
  return [
    ...texts,
    ["learned: weight of titles", isBold === look.isTitleBold, isBold, look.isTitleBold],
    ["learned: background", isColor(background, [look.ground]), background, look.ground],
    ["learned: text colour", isColor(text, [look.ink]), text, look.ink],
    // A grey title is a muted text, too.
    [
      "learned: muted colour",
      !hasSmallPrint || isColor(muted, [look.muted, look.titleColor]),
      muted,
      look.muted,
    ],
    ["learned: accent", isColor(accent, brands), accent, brands],
    ["learned: chart colours", isInOrder(series) && isInOrder(chart.seriesColors ?? []), series, drawn],
    [
      "learned: text size of charts",
      isSize(chart.fontSize, [look.chartSize]),
      chart.fontSize,
      look.chartSize,
    ],
  ];
}

/** Colours that every chart of the company shows. Pale greys are for what stays in the background. */
function chartColors({ look: { accents, chartKinds, seriesCount } }: Company): string[] {
  const isPale = (color: string) => looksAlike(`#${color}`, "#aaaaaa", 24);
  return chartKinds.includes("focus") ? [] : accents.slice(0, seriesCount).filter((color) => !isPale(color));
}

/** Texts and built-in layouts on slides that are begun in the style, and in another one that gives way to it. */
function newSlides(style: Style, present: Style, company: Company): Check[] {
  const box = { x: 100, y: 200, w: 400, h: 60 };
  const slidesIn = (theme: Theme, own?: Style) => [
    newSlide({ elements: [newTextElement(theme, box, "The plant costs EUR 8.5m")] }),
    ...["summary3", "chart-full"].map((id) =>
      newSlide({ status: "built", ...archetypeStarter(id, theme, own) }),
    ),
  ];
  const begun = newDeck({ theme: structuredClone(DEFAULT_THEME), slides: slidesIn(DEFAULT_THEME) });
  const switched = applyOps(begun, deckStyleOps(begun, style)).deck;
  const { theme } = deckFromStyle(style);
  const byAgent = (["title", "body", "bullets"] as const).map((role) => {
    const text = { role, style: templateRoleStyle(present, undefined, role) };
    return textCheck(`an agent's ${role}`, text, present.theme, company);
  });
  return [
    ...slideChecks("new slides", slidesIn(theme, style), theme, company),
    ...slideChecks("slides that change their style", switched.slides, switched.theme, company),
    ...byAgent,
  ];
}

function slideChecks(
  kind: string,
  [typed, summary, full]: readonly Slide[],
  theme: Theme,
  company: Company,
): Check[] {
  const { ink, titleColor, fonts, accents } = company.look;
  const textsOf = ({ elements }: Slide, ...roles: TextRole[]) =>
    elementsOfKind(elements, "text").flatMap((text) =>
      roles.includes(text.role) ? shownText(text, theme) : [],
    );
  const titles = textsOf(summary, "title");
  const texts = [...textsOf(typed, "body"), ...textsOf(summary, "body", "bullets")];
  const areTitles = titles.every(({ color, font }) => isColor(color, [titleColor]) && font === fonts[0]);
  const areTexts = texts.every(({ color, size }) => isColor(color, [ink]) && size >= leastSize(company));
  const [{ spec, table }] = elementsOfKind(full.elements, "chart");
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, theme.colors.series) ?? "");
  const own = colors.filter((color) => isColor(color, accents)).length;
  return [
    [`${kind}: titles`, areTitles, titles, [titleColor, fonts[0]]],
    [`${kind}: texts`, areTexts, texts, [ink, leastSize(company)]],
    [`${kind}: charts`, own >= (chartColors(company).length > 1 ? colors.length : 1), colors, accents],
  ];
}

function tables(present: Style, { kinds, look, headFill }: Company): Check[] {
  const table = kinds.includes("table") && companyTable(present);
  if (!table) return [];
  const [head, cell] = [0, 1].map((row) => table.cells?.[`${row},1`] ?? table.cells?.[`${row},0`]);
  const fill = head?.fill?.startsWith("#") ? head.fill : undefined;
  const size = cell?.fontSize ?? table.style.fontSize;
  return [
    ["tables: text size", isSize(size, [look.tableSize]), size, look.tableSize],
    ["tables: header", headFill ? isColor(fill, [headFill]) : !fill, fill, headFill],
  ];
}

function templates({ slideTemplates, theme }: Style, company: Company): Check[] {
  return slideTemplates.flatMap(({ kind, slide }) => {
    const texts = elementsOfKind(slide.elements, "text").filter(({ layer }) => layer !== "master");
    const shapes = elementsOfKind(slide.elements, "shape").filter(({ fill }) => fill?.startsWith("#"));
    return texts.flatMap((text): Check[] => {
      const [x, y] = [text.x + text.w / 2, text.y + text.h / 2];
      const under = shapes.findLast(
        (each) => x > each.x && x < each.x + each.w && y > each.y && y < each.y + each.h,
      );
      const own = text.style.fill?.startsWith("#") ? text.style.fill : undefined;
      const ground = own ?? under?.fill ?? slide.background ?? theme.colors.background;
      const { color } = shownText(text, theme);
      const isReadable = contrastRatio(color, ground) >= LEAST_READABLE;
      // A cover has a look of its own.
      const hasUsualLook = kind !== "cover" && (text.role === "title" || text.role === "bullets");
      return [
        ["templates: words can be read", isReadable, color, ground],
        ...(hasUsualLook ? [textCheck(`templates: ${text.role}`, text, theme, company)] : []),
      ];
    });
  });
}
