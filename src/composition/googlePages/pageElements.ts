/*
 * Converts the objects of a parsed page or component into deck elements with frames on the stage.
 * Both entry points work out one fit and hand it, with the theme, to convertObject, which chooses
 * a converter by kind. The converters take their frames and sizes from that shared fit, so the
 * parts keep their proportions to each other. An object that yields undefined is left out, while a
 * chart or icon that can't be read keeps its place as a placeholder.
 */
import { clamp } from "../../base/clamp";
import { fieldsOf } from "../../base/fieldsOf";
import {
  elementSchemas,
  newId,
  type PlaceholderIntent,
  type ShapeType,
  type SlideElement,
  type TextBoxStyle,
  type Theme,
} from "../../deck/model/schemas";
import { escapeRichText } from "../../deck/richText";
import { roundTo } from "../../kernel/model/numberFormat";
import { hexToCssColor, makeIconId, parseIconDescriptor } from "../../slides/icons/iconIds";
import { cssColor, fillColor, isNoFill } from "./pageColors";
import {
  fitComponent,
  fitPage,
  lineFrame,
  objectFrame,
  objectScale,
  type PageFit,
  pointsOf,
  stageSize,
} from "./pageFit";
import {
  type ComponentModel,
  type PageDimension,
  type PageObject,
  type SlidesPage,
  tableTexts,
} from "./pageModel";

export interface PageConversionOptions {
  /** Resolves the page's theme colours. */
  theme: Theme;
  /** Chart models by hosted chart id, as the service sent them. A missing or unreadable one gives a placeholder. */
  charts?: ReadonlyMap<string, unknown>;
}

/**
 * What the converters share during one conversion; the fit is worked out once, before the first
 * object.
 */
interface Conversion extends PageConversionOptions {
  fit: PageFit;
}

/**
 * A shape type without an entry becomes a plain rectangle.
 */
const SHAPES: Partial<Record<string, ShapeType>> = {
  ROUND_RECTANGLE: "roundRect",
  ELLIPSE: "ellipse",
  TRIANGLE: "triangle",
  RIGHT_ARROW: "arrowRight",
  CHEVRON: "chevron",
  HOME_PLATE: "chevron",
  PENTAGON: "chevron",
};
const ALIGNS: Partial<Record<string, TextBoxStyle["align"]>> = {
  START: "left",
  CENTER: "center",
  END: "right",
};
const VALIGNS: Partial<Record<string, TextBoxStyle["valign"]>> = {
  TOP: "top",
  MIDDLE: "middle",
  BOTTOM: "bottom",
};
/**
 * An end arrow with one of these values counts as no arrow, just like a missing one.
 */
const NO_ARROW = ["NONE", "ARROW_STYLE_UNSPECIFIED"];
/**
 * The margin, in points, between a text box's edge and its words. A deck text element gets a frame
 * reduced by it, so the words stay where they were; a filled or outlined box keeps its full frame.
 */
const TEXT_BOX_INSET_PT = { x: 7.2, y: 3.6 };
// The limits of the deck's schema: a single value beyond them would have the whole insert refused.
const [MIN_FONT_SIZE, MAX_FONT_SIZE] = [4, 200];
const MAX_STROKE_WIDTH = 40;
/**
 * Keeps a line of weight zero, or a very thin one on a reduced page, visible.
 */
const MIN_LINE_WIDTH = 0.5;

/** Converts a page, fitted to the stage and centred. */
export function slidesPageToElements(
  page: SlidesPage,
  options: PageConversionOptions,
): { elements: SlideElement[]; background?: string } {
  const conversion = { ...options, fit: fitPage(page.page) };
  const background = fillColor(page.backgroundFill, options.theme);
  // The empty array makes flatMap skip objects that convert to nothing. The background key is left
  // out when the page has no colour of its own.
  return {
    elements: page.elements.flatMap((object) => convertObject(object, conversion) ?? []),
    ...(background && { background }),
  };
}

/** Converts a component, centred on the stage. Its charts become placeholders. */
export function componentModelToElements(model: ComponentModel, { theme }: { theme: Theme }): SlideElement[] {
  // No charts are passed on, so the lookup in convertChart finds nothing and its schema check
  // fails over to the placeholder.
  const conversion = { theme, fit: fitComponent(model) };
  return model.elements.flatMap((object) => convertObject(object, conversion) ?? []);
}

function convertObject(object: PageObject, conversion: Conversion): SlideElement | undefined {
  switch (object.kind) {
    case "shape":
      return convertShape(object, conversion);
    case "line":
      return convertLine(object, conversion);
    case "table":
      return convertTable(object, conversion.fit);
    case "image":
      // An empty title also gives "Image", which is why this isn't a check for undefined alone.
      return placeholder(object, conversion.fit, "image", object.alt?.title || "Image");
    case "chart":
      return convertChart(object, conversion);
    case "icon":
      return convertIcon(object, conversion);
  }
}

function convertShape(object: PageObject<"shape">, conversion: Conversion): SlideElement | undefined {
  const { theme, fit } = conversion;
  const { shapeBackgroundFill, outline } = object.shapeProperties ?? {};
  // Undefined both for a fill that is absent and for one switched off. The two part again below:
  // switched off becomes "none", absent takes the accent colour.
  const fill = fillColor(shapeBackgroundFill, theme);
  const stroke = fillColor(outline?.outlineFill, theme);
  // Trimming serves the test for blank text; the text itself keeps its spaces. Escaping stops
  // signs such as * from being read as markup.
  const text = object.text?.text?.trim() ? escapeRichText(object.text.text) : undefined;
  const style = textStyle(object, conversion);

  // Without fill and outline nothing but the words is visible, so the box becomes a text element,
  // or nothing if it is blank. With either of them it becomes a shape that carries its text.
  if (object.shapeType === "TEXT_BOX" && !fill && !stroke) {
    if (!text) return undefined;
    const role = object.role === "title" || object.role === "subtitle" ? object.role : "body";
    return {
      id: newId("tx"),
      kind: "text",
      role,
      ...objectFrame(object, fit, TEXT_BOX_INSET_PT),
      text,
      style,
    };
  }
  // Without an outline colour the width is 0, whatever weight the page gives.
  return {
    id: newId("sh"),
    kind: "shape",
    shape: SHAPES[object.shapeType ?? ""] ?? "rect",
    ...objectFrame(object, fit),
    fill: isNoFill(shapeBackgroundFill) ? "none" : (fill ?? theme.colors.accent),
    stroke: stroke ?? "none",
    strokeWidth: stroke ? strokeWidth(outline?.weight, fit) : 0,
    ...(text && { text, textStyle: style }),
  };
}

/** The style of the first run and paragraph is used for the whole text. */
function textStyle({ text, shapeProperties }: PageObject<"shape">, { theme, fit }: Conversion): TextBoxStyle {
  const run = text?.runs?.[0]?.style ?? {};
  const fontSize = pointsOf(run.fontSize);
  const color = cssColor(run.foregroundColor?.opaqueColor, theme);
  const align = ALIGNS[text?.paragraphs?.[0]?.style?.alignment ?? ""];
  const valign = VALIGNS[shapeProperties?.contentAlignment ?? ""];
  // Keys are set just for what the page states, so the deck's defaults aren't overwritten with
  // undefined. A size of 18 points at a scale of 4/3 gives 24.
  return {
    ...(fontSize !== undefined && {
      fontSize: clamp(stageSize(fontSize, fit), MIN_FONT_SIZE, MAX_FONT_SIZE),
    }),
    ...(run.bold && { fontWeight: 700 }),
    ...(run.italic && { italic: true }),
    ...(run.fontFamily && { fontFamily: run.fontFamily }),
    ...(color && { color }),
    ...(align && { align }),
    ...(valign && { valign }),
  };
}

function strokeWidth(weight: PageDimension | null | undefined, fit: PageFit): number {
  // A missing weight counts as one point. The result is held between 0 and 40, the most the deck's
  // schema takes.
  return clamp(stageSize(pointsOf(weight) ?? 1, fit), 0, MAX_STROKE_WIDTH);
}

function convertLine(object: PageObject<"line">, { theme, fit }: Conversion): SlideElement {
  const { lineFill, weight, endArrow } = object.lineProperties ?? {};
  // Unlike a shape's outline, a line without a usable colour takes the theme's text colour, as it
  // would otherwise vanish.
  return {
    id: newId("sh"),
    kind: "shape",
    shape: endArrow && !NO_ARROW.includes(endArrow) ? "arrow" : "line",
    ...lineFrame(object, fit),
    fill: "none",
    stroke: fillColor(lineFill, theme) ?? theme.colors.text,
    strokeWidth: Math.max(MIN_LINE_WIDTH, strokeWidth(weight, fit)),
  };
}

function convertTable(object: PageObject<"table">, fit: PageFit): SlideElement {
  const { columnWidths, minRowHeights } = object;
  // Column widths and row heights are in the table's own units, so they need its scale as well as
  // the page's. A column of 60 points becomes 80 on a page scaled by 4/3.
  const scale = objectScale(object, fit);
  return {
    id: newId("tb"),
    kind: "table",
    ...objectFrame(object, fit),
    rows: tableTexts(object).map((cells) => cells.map(escapeRichText)),
    header: true,
    style: { raw: true },
    ...(columnWidths && { colWidths: columnWidths.map((width) => roundTo(width * scale.x, 2)) }),
    ...(minRowHeights && { rowHeights: minRowHeights.map((height) => roundTo(height * scale.y, 2)) }),
  };
}

function convertChart(object: PageObject<"chart">, { charts, fit }: Conversion): SlideElement {
  // The hosted model is of unknown shape and may be missing, so nothing in it is relied on before
  // the schema check.
  const { table, spec } = fieldsOf(charts?.get(object.remoteChartId ?? ""));
  const chart = { id: newId("ch"), kind: "chart", ...objectFrame(object, fit), table, spec };
  // safeParse reports a failure instead of throwing: data is then undefined, and the placeholder
  // takes the chart's frame.
  return elementSchemas.chart.safeParse(chart).data ?? placeholder(object, fit, "chart", "Chart");
}

function convertIcon(object: PageObject<"icon">, { theme, fit }: Conversion): SlideElement {
  // The icon's identity is read from its alt text. Other alt text, such as "Logo", gives a
  // placeholder.
  const icon = parseIconDescriptor(object.iconAlt);
  if (!icon) return placeholder(object, fit, "visual", "Icon");
  return {
    id: newId("ic"),
    kind: "icon",
    ...objectFrame(object, fit),
    iconId: makeIconId(icon.library, icon.name),
    color: hexToCssColor(icon.color) ?? theme.colors.accent,
    ...(icon.style && { iconStyle: icon.style }),
  };
}

function placeholder(
  object: PageObject,
  fit: PageFit,
  intent: PlaceholderIntent,
  label: string,
): SlideElement {
  // Uses the same frame as a converted object would, so the layout holds until the content is
  // supplied.
  const frame = objectFrame(object, fit);
  return { id: newId("ph"), kind: "placeholder", ...frame, intent, label, notes: [], tone: "ghost" };
}
