// Two checks examine a slide that an agent has built from a template: this one its looks, `layoutCheck` its geometry.
// Neither changes the slide. If a finding can be corrected mechanically, it has a fix; the others are sent to the
// agent.

import type { Rgb } from "../../base/colorMeasures";
import { cutText } from "../../base/words";
import { hasWords, isFixable, textStyleOf, withFontSize } from "../../deck/components/elementWords";
import { withWholeText } from "../../deck/components/fitTexts";
import { center, frameOf, frameOverlap, roundedFrame } from "../../deck/components/geometry";
import { withRoleTextStyle, withShapeTextStyle } from "../../deck/components/learnedLooks";
import { fitElementText, textCapacity } from "../../deck/components/textFit";
import { hasBullets } from "../../deck/model/bullets";
import type {
  Frame,
  ShapeElement,
  Slide,
  SlideElement,
  TextBoxStyle,
  TextElement,
  TextRole,
  Theme,
} from "../../deck/model/schemas";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { BODY_ROLES, templateRoleStyle } from "../templates/roleStyles";
import { isComponentElement } from "../templates/templateParts";
import { SMALL_PRINT, templateFontSizes } from "../templates/textBudgets";
import { checkChrome } from "./chromeCheck";
import { paletteReplacement } from "./colors";
import { fontKey, styleFonts, stylePalette } from "./companyLooks";
import {
  compareBullets,
  compareTextStyle,
  fixFields,
  TEXT_PROPERTIES,
  type TextProperty,
} from "./compareText";
import { matchTemplateShape, matchTemplateText, memberInPlace, memberOfSamePart } from "./counterparts";
import { mergedTextFixes, type StyleArea, type StyleFinding } from "./styleFindings";

/**
 * Built once per slide by `checkSlideStyle` and handed on unchanged, so the palette, the fonts and
 * the row sizes are worked out a single time.
 */
interface Check {
  slide: Slide;
  template: SlideTemplate;
  style: Style;
  theme: Theme;
  /** False on an agenda, which dims all sections but the current one. */
  comparesColors: boolean;
  /** Font sizes of texts in the template's look, by id: the texts of one row shrink together. */
  fontSizes: ReadonlyMap<string, number | undefined>;
  palette: readonly Rgb[];
  /**
   * Holds keys made by `fontKey`, so a font name has to go through that function before it is
   * looked up here.
   */
  fonts: ReadonlySet<string>;
}

/** What the words of an element are compared with. */
interface Expectation {
  area: StyleArea;
  /**
   * Undefined counts as an empty look.
   */
  look: TextBoxStyle | undefined;
  properties: readonly TextProperty[];
  /** Bullets are compared too, as those of a box of this role. */
  bulletRole?: TextRole;
  /** Any of the company's fonts will do. */
  isLenient?: boolean;
}

/**
 * Capitals and line height are left out for words in shapes.
 */
const SHAPE_PROPERTIES = TEXT_PROPERTIES.filter((name) => name !== "uppercase" && name !== "lineHeight");
/** A shorter text is a figure or a label, and may have any size. */
const SHORTEST_BODY_TEXT = 15;
const QUOTED_LENGTH = 120;

/** `theme` is the deck's. A slide that the user has edited is the user's business. */
export function checkSlideStyle(
  slide: Slide,
  template: SlideTemplate,
  style: Style,
  { theme = style.theme }: { theme?: Theme } = {},
): StyleFinding[] {
  // This skips the chrome check as well, so an edited slide yields no findings at all.
  if (slide.status === "edited") return [];
  const check: Check = {
    slide,
    template,
    style,
    theme,
    comparesColors: template.kind !== "agenda",
    fontSizes: templateFontSizes(slide, template),
    palette: stylePalette(style, template, theme),
    fonts: styleFonts(style, template),
  };
  // `isFixable` narrows the element checks alone. `checkChrome` gets the whole slide, as chrome
  // can also be missing from it.
  return [
    ...slide.elements.filter(isFixable).flatMap((element) => checkElement(element, check)),
    ...checkChrome(slide, template, style),
  ];
}

/**
 * Members of a component are compared with the template's component, other elements with its boxes
 * and the palette. A text without words yields nothing, and a shape with blank text is checked for
 * its colours alone.
 */
function checkElement(element: SlideElement, check: Check): StyleFinding[] {
  if (element.kind === "text") {
    if (!hasWords(element)) return [];
    return isComponentElement(element) ? checkMemberText(element, check) : checkText(element, check);
  }
  const words = element.kind === "shape" && element.text?.trim() ? checkShapeWords(element, check) : [];
  // The fill and stroke of a component's member are not held against the palette here.
  return isComponentElement(element) ? words : [...words, ...checkDrawingColors(element, check)];
}

function checkText(text: TextElement, check: Check): StyleFinding[] {
  const area = text.role === "title" ? "title" : "text";
  const box = matchTemplateText(text, check.slide, check.template);
  const findings = box ? checkAgainstBox(text, box, area, check) : checkAddedText(text, area, check);
  // Overflow is measured with the corrected text style, not the present one: a text set at 10 that
  // fits, but is to become 14, has to be tested at 14. The findings must therefore be complete
  // before this call.
  return [...findings, ...checkOverflow({ ...text, style: { ...text.style, ...mergedTextFixes(findings) } })];
}

function checkAgainstBox(text: TextElement, box: TextElement, area: StyleArea, check: Check): StyleFinding[] {
  const look = boxLook(box, check);
  // One side with bullets is enough to compare them, so both missing and surplus bullets are
  // found. The box's role then sets the standard, whatever role the text has.
  const usesBullets = hasBullets(text.role, text.style) || hasBullets(box.role, look);
  const bulletRole = usesBullets ? box.role : undefined;
  const findings = compareWords(text, { area, look, properties: TEXT_PROPERTIES, bulletRole }, check);
  // Position matters for titles alone. Other texts may stand elsewhere than their box, and a title
  // passes from an overlap of 0.9 upwards.
  if (text.role !== "title" || frameOverlap(text, box) >= 0.9) return findings;
  // The rounded numbers are for display; the correction below takes the exact frame of the box.
  const [expected, actual] = [box, text].map((frame) => Object.values(roundedFrame(frame)).join(","));
  const fix = { set: frameOf(box) };
  return [...findings, { elementId: text.id, area, property: "frame", expected, actual, fix }];
}

/** A text for which the template has no box. */
function checkAddedText(text: TextElement, area: StyleArea, check: Check): StyleFinding[] {
  const isBody = BODY_ROLES.includes(text.role);
  // "Revenue" has 7 characters and is compared by font alone, while "Revenue by region" has 17 and
  // must have the role's size too, if its role is a body role.
  const properties: TextProperty[] =
    isBody && text.text.trim().length >= SHORTEST_BODY_TEXT ? ["fontFamily", "fontSize"] : ["fontFamily"];
  // With no box to copy from, the look comes from the style's rules for the role.
  const look = templateRoleStyle(check.style, check.slide, text.role);
  const findings = [
    ...compareWords(text, { area, look, properties, isLenient: true }, check),
    ...checkColor(text, "text color", text.style.color, (color) => ({ text: { color } }), check),
  ];
  // It is enough that the middle of the text lies in some element of the template. The master
  // layer doesn't count, because a background there that fills the slide would give every text a
  // place.
  const hasPlace = check.template.slide.elements.some(
    (element) => element.layer !== "master" && holdsCenterOf(element, text),
  );
  // Texts in other roles, neither body nor title, may stand outside the boxes.
  if (hasPlace || !(isBody || text.role === "title")) return findings;
  // Has no `fix`, so `openStyleFindings` passes it on to the agent, with the first words to
  // recognise the text by.
  const extra: StyleFinding = {
    elementId: text.id,
    area: "extra",
    property: `${text.role} box`,
    expected: "inside the layout's boxes",
    actual: "outside",
    text: cutText(text.text, QUOTED_LENGTH),
  };
  return [...findings, extra];
}

/**
 * Tests the text in a slightly larger box than it has: one of 400 by 100 is tried as 416 by 112.
 * Text that can't wrap, be it by its style or as a single word, is not tested, nor is small print.
 */
function checkOverflow(text: TextElement): StyleFinding[] {
  const canWrap = text.style.wrap !== false && /\s/.test(text.text.trim());
  if (!canWrap || SMALL_PRINT.includes(text.role)) return [];
  // Heights are estimated, so the box gets the benefit of the doubt.
  if (!fitElementText({ ...text, w: text.w * 1.04, h: text.h * 1.1 + 2 }).overflow) return [];
  // The capacity is that of the real box, without the tolerance, so a text rewritten to this
  // budget has some room to spare.
  const budget = textCapacity(text);
  return [
    {
      elementId: text.id,
      area: "overflow",
      property: text.role,
      expected: `fits (~${budget.chars} chars)`,
      actual: "overflows",
      text: cutText(text.text, QUOTED_LENGTH),
      budget,
    },
  ];
}

/**
 * A text box at the same place in the template's component sets every text property. Failing that,
 * a member of the same part sets the font, and without either there is nothing to compare with.
 */
function checkMemberText(text: TextElement, check: Check): StyleFinding[] {
  const area = "component";
  const box = memberInPlace(text, check.template);
  if (box?.kind === "text") {
    return compareWords(text, { area, look: boxLook(box, check), properties: TEXT_PROPERTIES }, check);
  }
  const samePart = memberOfSamePart(text, check.template);
  return samePart ? compareFont(text, area, textStyleOf(samePart), check) : [];
}

function checkShapeWords(shape: ShapeElement, check: Check): StyleFinding[] {
  const { template, style } = check;
  const isMember = isComponentElement(shape);
  const area = isMember ? "component" : "shape";
  const companyLook = withShapeTextStyle(undefined, shape, style.elements.shapeText);
  // A member is looked up within its component, a free shape among the template's shapes.
  const original = isMember ? memberInPlace(shape, template) : matchTemplateShape(shape, template);
  if (original?.kind !== "shape") {
    const samePart = isMember ? memberOfSamePart(shape, template) : undefined;
    // Without a matching shape, size, weight and colour have no standard, so the font alone is
    // compared.
    return compareFont(shape, area, samePart ? textStyleOf(samePart) : companyLook, check);
  }
  // On another fill, the words may need another colour.
  const properties = SHAPE_PROPERTIES.filter((name) => name !== "color" || shape.fill === original.fill);
  // The template shape's own style wins over the company's look, which fills in what the shape
  // leaves open.
  return compareWords(shape, { area, look: { ...companyLook, ...original.textStyle }, properties }, check);
}

/**
 * Icons have one colour to check, shapes a fill and a stroke. Elements of other kinds yield
 * nothing.
 */
function checkDrawingColors(element: SlideElement, check: Check): StyleFinding[] {
  // `field` is both the name shown in the finding and the key that the correction sets, so it must
  // be a real field of the element.
  const checkField = (field: "fill" | "stroke" | "color", color: string) =>
    checkColor(
      element,
      `${element.kind} ${field}`,
      color,
      (nearest) => ({ set: { [field]: nearest } }),
      check,
    );
  if (element.kind === "icon") return checkField("color", element.color);
  if (element.kind !== "shape") return [];
  // A stroke without width is not drawn, so its colour doesn't matter.
  const stroke = element.strokeWidth > 0 ? checkField("stroke", element.stroke) : [];
  return [...checkField("fill", element.fill), ...stroke];
}

function checkColor(
  { id: elementId }: SlideElement,
  property: string,
  actual: string | undefined,
  fixFor: (nearest: string) => StyleFinding["fix"],
  { comparesColors, palette }: Check,
): StyleFinding[] {
  // The replacement is verdict and correction in one: none means that the colour may stay. Agendas
  // and missing colours end here too.
  const nearest = comparesColors && actual && paletteReplacement(actual, palette);
  if (!nearest) return [];
  return [
    { elementId, area: "palette", property, expected: "palette or neutral", actual, fix: fixFor(nearest) },
  ];
}

/**
 * Any company font passes; `look` merely says which one to set if the present font is none of
 * them.
 */
function compareFont(
  element: TextElement | ShapeElement,
  area: StyleArea,
  look: TextBoxStyle | undefined,
  check: Check,
): StyleFinding[] {
  return compareWords(element, { area, look, properties: ["fontFamily"], isLenient: true }, check);
}

function compareWords(
  element: TextElement | ShapeElement,
  { area, look = {}, properties, bulletRole, isLenient }: Expectation,
  { theme, comparesColors, fonts, fontSizes }: Check,
): StyleFinding[] {
  // Words that are too long for the template's size are rightly set smaller, and those beside them too.
  const expected = element.kind === "text" ? fittedLook(element, look, fontSizes.get(element.id)) : look;
  const pair = { expected, actual: textStyleOf(element) ?? {} };
  const compared = properties.filter((name) => comparesColors || name !== "color");
  // Comparisons that pass are dropped, then fonts that leniency allows. Each one left becomes a
  // finding whose correction is read from `expected`, so a font size is set to the fitted value
  // and not to the template's.
  return [
    ...compareTextStyle(pair, compared, theme, element.kind === "text" && element.role === "title"),
    ...(bulletRole ? compareBullets(pair, bulletRole, theme) : []),
  ]
    .filter(({ pass }) => !pass)
    .filter(({ property, actual }) => !(isLenient && property === "fontFamily" && fonts.has(fontKey(actual))))
    .map(({ pass, ...comparison }) => ({
      elementId: element.id,
      area,
      ...comparison,
      fix: { text: fixFields(comparison.property, expected) },
    }));
}

/**
 * The template's look with the size at which these words fit their own frame. With a template size
 * of 14, a fit at 12 and a row at 11, the result is 11; without a row size it is 12.
 */
function fittedLook(
  text: TextElement,
  look: TextBoxStyle,
  sizeInRow = Number.POSITIVE_INFINITY,
): TextBoxStyle {
  // Without a size in the look there is nothing to shrink.
  if (!look.fontSize) return look;
  const designed = { ...text, style: look };
  const { fontSize = look.fontSize } = fitElementText(withWholeText(designed)).el.style;
  return withFontSize(designed, Math.min(fontSize, sizeInRow)).style;
}

/**
 * The company's style for the role, overridden by what the box itself sets.
 */
function boxLook(box: TextElement, { style }: Check): TextBoxStyle {
  return { ...withRoleTextStyle({}, box.role, style.elements.text), ...box.style };
}

/**
 * The edges count as inside.
 */
function holdsCenterOf({ x, y, w, h }: Frame, inner: Frame): boolean {
  const point = center(inner);
  return point.x >= x && point.x <= x + w && point.y >= y && point.y <= y + h;
}
