// The look of a company's slides, measured from its reference slides: the theme (`measureTheme`), charts
// (`chartLook`), tables, and a text style for each role (`textLooks`).

import { clamp } from "../../base/clamp";
import { groupBy } from "../../base/lists";
import { countNoun, splitWords } from "../../base/words";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { frameOverlap } from "../../deck/components/geometry";
import { shapeTextClass } from "../../deck/components/learnedLooks";
import { bulletLevelStyle, parseBulletLine } from "../../deck/model/bullets";
import {
  type ShapeElement,
  type TableElement,
  TEXT_ROLES,
  type TextBoxStyle,
  type TextElement,
  type Theme,
} from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { defaultElementStyles } from "../../deck/style/newStyle";
import type { ElementStyles } from "../../deck/style/styleSchema";
import { isEmptyRecord } from "../../kernel/model/specOverrides";
import { lowerMedian, mostCommon, wholeMedian } from "../statistics";
import { readChartLook } from "./chartLook";
import { countAsOne, hexColor, isPaleGrey, lightness } from "./colorTraits";
import { contentSlides, linesOf, measureTheme, panelsOf, shapeFills, textsOf } from "./measureTheme";
import { type TextSample, textStyleOf } from "./textLooks";

/** Samples of code say nothing about how a company sets its text. */
const CODE_FONT = /courier|consol|mono|menlo|typewriter/i;
/** Shorter texts are labels. */
const LEAST_SENTENCE_WORDS = 3;
/** The share of the lines in lists from which other texts are more than remarks. */
const LEAST_RUNNING_SHARE = 0.5;

/** The share of a box that its words' own box covers. */
const LEAST_BOX_SHARE = 0.7;
/** The share of a deck's lines that are set smaller than its usual small print. */
const SMALL_PRINT_SHARE = 0.1;
const LARGEST_GROWTH = 1.8;
const SMALLEST_LABEL_SHARE = 0.7;

export interface LearnedTheme {
  theme: Theme;
  elements: ElementStyles;
  /** Lines for the run's log. */
  notes: string[];
}

export function learnTheme(slides: readonly SlideDescription[], base: Theme): LearnedTheme {
  const theme = measureTheme(slides, base);
  const charts = readChartLook(
    slides.map(({ slide }) => slide),
    base.colors.series,
  );
  theme.colors.accent = shownAccent(slides, theme, charts.chart.seriesColors);
  const defaults = defaultElementStyles(theme);
  const tables = slides.flatMap(({ slide }) => elementsOfKind(slide.elements, "table"));
  const shapeText = shapeTextLooks(slides);
  const elements: ElementStyles = {
    chart: Object.assign(chartLookOfShapes(slides, theme, defaults.chart), charts.chart),
    table: tableLook(tables, slides, defaults.table),
    text: roleLooks(slides, theme),
    ...(!isEmptyRecord(shapeText) && { shapeText }),
  };

  const { fontHeading, fontBody, colors } = theme;
  const roles = Object.entries(elements.text).map(
    ([role, look]) => `${role} ${look?.fontSize ?? "?"}pt${look?.uppercase ? " caps" : ""}`,
  );
  const notes = [
    ...charts.notes,
    `theme: ${fontHeading} / ${fontBody}, accent ${colors.accent}, ${countNoun(colors.series.length, "series colour")}`,
    ...(roles.length > 0 ? [`text roles: ${roles.join(", ")}`] : []),
    ...(tables.length > 0 ? [`tables: ${tables.length} read, ${elements.table.fontSize}pt`] : []),
  ];
  return { theme, elements, notes };
}

/** Where nothing is filled in the accent that came with the file, charts show the company's. */
function shownAccent(
  slides: readonly SlideDescription[],
  { colors: { accent, background } }: Theme,
  chartColors: readonly string[] = [],
): string {
  const shown = [...shapeFills(slides, background), ...chartColors];
  return shown.some((color) => countAsOne(color, accent)) ? accent : (chartColors[0] ?? accent);
}

/** For decks whose charts are drawn from shapes and labels. */
function chartLookOfShapes(slides: readonly SlideDescription[], theme: Theme, look: ElementStyles["chart"]) {
  const grey = shapeFills(slides, theme.colors.background).find(
    (fill) => isPaleGrey(fill, 0.6) && lightness(fill) < 0.92,
  );
  const labels = textsOf(contentSlides(slides)).filter(({ role }) => role === "label");
  const figureSize = besideText(look.fontSize, slides);
  // The labels of crowded drawings are no measure for figures beside the text of a lecture.
  const labelSize = lowerMedian(labels.map(({ style }) => style.fontSize));
  const hasUsualSize = labelSize !== undefined && labelSize >= SMALLEST_LABEL_SHARE * figureSize;
  return {
    ...look,
    mutedColor: grey ?? look.mutedColor,
    fontSize: clamp(hasUsualSize ? labelSize : figureSize, 5, 40),
  };
}

/** The size of figures in a deck that has shown none yet: that of its small print, which is larger in a lecture. */
function besideText(usualSize: number, slides: readonly SlideDescription[]): number {
  const texts = textsOf(contentSlides(slides)).filter(({ role }) => role === "body" || role === "bullets");
  const sizes = differentSentences(texts)
    .flatMap(({ text, style }) =>
      text.split("\n").map((line) => bulletLevelStyle(style, parseBulletLine(line).level).fontSize),
    )
    .filter((size) => size !== undefined)
    .sort((a, b) => a - b);
  const smallPrint = sizes[Math.floor(SMALL_PRINT_SHARE * sizes.length)] ?? usualSize;
  // The words of drawings may be smaller still, but a chart stands beside a list.
  const listSize = lowerMedian(
    texts.flatMap(({ role, style }) => (role === "bullets" ? style.fontSize : [])),
  );
  const wanted = Math.max(smallPrint, (listSize ?? 0) / 2);
  return Math.round(clamp(wanted, usualSize, LARGEST_GROWTH * usualSize));
}

function tableLook(
  tables: readonly TableElement[],
  slides: readonly SlideDescription[],
  look: ElementStyles["table"],
): ElementStyles["table"] {
  return {
    ...look,
    fontSize:
      wholeMedian(
        tables.map(({ style }) => style.fontSize),
        6,
        24,
      ) ?? besideText(look.fontSize, slides),
    headerFill: mostCommon(tables.map(headerFillOf)) ?? look.headerFill,
    headerColor: mostCommon(tables.map(({ style }) => style.headerColor)) ?? look.headerColor,
    ruleColor: mostCommon(tables.map(({ style }) => style.ruleColor)) ?? look.ruleColor,
  };
}

/** Undefined for tables without names, which are drawings. */
function headerFillOf({ rows: [names = []], cells }: TableElement): string | undefined {
  return mostCommon(
    names.flatMap((name, column) =>
      name.trim() ? (hexColor(cells?.[`0,${column}`]?.fill) ?? "transparent") : [],
    ),
  );
}

function roleLooks(slides: readonly SlideDescription[], { colors }: Theme): ElementStyles["text"] {
  const written = (list: readonly SlideDescription[]) =>
    textsOf(list).filter(({ text }) => text.trim() !== "");
  const [content, all] = [written(contentSlides(slides)), written(slides)];
  const looks = looksOf(TEXT_ROLES, (role) => {
    const ofRole = (texts: readonly TextElement[]) => texts.filter((text) => text.role === role);
    const samples = ofRole(content).length >= 2 ? ofRole(content) : ofRole(all);
    return role === "body" ? paragraphs(samples, content) : samples;
  });
  // Titles that were broken by hand and labels in drawings say nothing about longer texts, which would run off the slide.
  for (const look of Object.values(looks)) delete look.wrap;
  for (const look of [looks.body, looks.bullets]) {
    // Words in other colours are marked, or stand in coloured boxes.
    if (look?.color) look.color = colors.text;
    // The words of drawings are centred in their boxes.
    if (look?.align === "center") delete look.align;
  }
  return looks;
}

/** Beside lists that say nearly everything, other texts are remarks: paragraphs then look like the points. */
function paragraphs(texts: readonly TextElement[], content: readonly TextElement[]): TextElement[] {
  const running = runningText(texts);
  const lists = content.filter(({ role }) => role === "bullets");
  const areRemarks = running.length < LEAST_RUNNING_SHARE * lists.flatMap(linesOf).length;
  return (areRemarks ? lists : running).map((text) => ({
    ...text,
    style: { ...text.style, bullets: false },
  }));
}

/** What stands on the master is the company's name or legal small print. */
function runningText(texts: readonly TextElement[]): TextElement[] {
  const own = texts.filter(({ layer }) => layer !== "master");
  const sentences = differentSentences(own);
  const prose = sentences.filter(({ style }) => !CODE_FONT.test(style.fontFamily ?? ""));
  return [prose, sentences].find(({ length }) => length >= 2)?.flatMap(linesOf) ?? own;
}

/** Drawings are full of short labels that count as body text and look like none. */
function differentSentences(texts: readonly TextElement[]): TextElement[] {
  const byWords = groupBy(texts, (text) => elementPlainText(text).trim());
  return [...byWords].flatMap(([words, [first]]) =>
    splitWords(words).length >= LEAST_SENTENCE_WORDS ? first : [],
  );
}

function shapeTextLooks(slides: readonly SlideDescription[]) {
  const panels = slides.flatMap((slide) => {
    const [shapes, texts] = [panelsOf([slide]), textsOf([slide])];
    return [...shapes, ...shapes.flatMap((shape) => wordedBox(shape, texts) ?? [])];
  });
  return looksOf(["label", "card"], (textClass) =>
    panels
      .filter((shape) => shapeTextClass(shape) === textClass)
      .flatMap(({ textStyle: style, text = "" }) => (style ? { style, text } : [])),
  );
}

/** Many drawings have the words of their boxes in text boxes on top. */
function wordedBox(shape: ShapeElement, texts: readonly TextElement[]): ShapeElement | undefined {
  if (shape.text?.trim()) return undefined;
  const words = texts.find((text) => frameOverlap(text, shape) > LEAST_BOX_SHARE);
  return words && { ...shape, text: words.text, textStyle: words.style };
}

/** A look for each key that has at least two samples. */
function looksOf<Key extends string>(keys: readonly Key[], samplesOf: (key: Key) => TextSample[]) {
  const looks: { [K in Key]?: TextBoxStyle } = {};
  for (const key of keys) {
    const samples = samplesOf(key);
    const look = samples.length >= 2 ? textStyleOf(samples) : {};
    if (!isEmptyRecord(look)) looks[key] = look;
  }
  return looks;
}
