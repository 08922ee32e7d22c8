// The paragraphs of a text body, each piece of text with the look it ends up with.

import { LINE_SEPARATOR, MAX_BULLET_LEVEL } from "../../deck/model/bullets";
import {
  xmlAttr,
  xmlChild,
  xmlChildren,
  xmlDescendants,
  xmlLocalName,
  xmlNumAttr,
} from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { type Bullet, readBullet } from "./bulletStyles";
import { type OoxmlPalette, resolveOoxmlColor } from "./colors";
import { xmlFlag } from "./frames";
import { isSymbolFont, symbolGlyph, withSymbols } from "./symbolFonts";
import {
  autofitOf,
  inherited,
  inheritedNumber,
  levelProperties,
  type TextChains,
  type TextContext,
} from "./textChains";

export interface Paragraph {
  /** Its own properties first, then those of its level. */
  chain: XmlElement[];
  level: number;
  runs: TextRun[];
  bullet?: Bullet;
  isVisible: boolean;
  /** Characters, not counting line breaks. */
  length: number;
  /** Size of an empty line, in points of the file. */
  blankSize: number;
}

export interface TextRun {
  text: string;
  isBreak: boolean;
  /** In points of the file. */
  size: number;
  bold: boolean;
  italic: boolean;
  /** Undefined for the usual text colour. */
  color?: string;
  font?: string;
  sup: boolean;
  sub: boolean;
  caps: boolean;
  /** In points of the file. */
  letterSpacing: number;
}

const DEFAULT_SIZE = 18;

/**
 * Blank paragraphs at the end push up a text that doesn't hang from the top of its box, and hold a box open that fits
 * its text; elsewhere they are left out.
 */
export function readParagraphs(
  body: XmlElement | null,
  chains: TextChains,
  context: TextContext,
): Paragraph[] {
  const paragraphs = xmlChildren(body, "p").map((element) => {
    const properties = xmlChild(element, "pPr");
    const level = Math.min(MAX_BULLET_LEVEL, Math.max(0, xmlNumAttr(properties, "lvl") ?? 0));
    return readParagraph(properties, level, xmlChildren(element), chains, context);
  });
  const anchor = inherited(chains.body, (properties) => xmlAttr(properties, "anchor")) ?? "t";
  const isShaping = anchor !== "t" || autofitOf(chains) === "resize";
  if (isShaping && paragraphs.some(({ isVisible }) => isVisible)) return paragraphs;
  return paragraphs.slice(0, paragraphs.findLastIndex(({ isVisible }) => isVisible) + 1);
}

/** The look of a one-letter text in this place, or in this empty paragraph. */
export function sampleParagraph(
  level: number,
  chains: TextChains,
  context: TextContext,
  empty: XmlElement | null = null,
): Paragraph {
  const properties = xmlChild(empty, "pPr");
  const sample = readParagraph(properties, level, [], chains, context);
  const looks = runLooks(properties, level, chains);
  const run = readRun("x", xmlChild(empty, "endParaRPr"), looks, context);
  return { ...sample, runs: [run], isVisible: true, length: 1 };
}

function readParagraph(
  properties: XmlElement | null,
  level: number,
  content: readonly XmlElement[],
  chains: TextChains,
  context: TextContext,
): Paragraph {
  const levels = levelProperties([...chains.ownLists, ...chains.sharedLists], level);
  const chain = properties ? [properties, ...levels] : levels;
  const looks = runLooks(properties, level, chains);
  const runs: TextRun[] = [];
  for (const element of content) {
    const name = xmlLocalName(element);
    const own = xmlChild(element, "rPr");
    if (name === "br") {
      // A break looks like the text before it, or it would end the markup of that text.
      const look = runs.at(-1) ?? readRun("", own, looks, context);
      runs.push({ ...look, text: LINE_SEPARATOR, isBreak: true });
    } else if (name === "r" || name === "fld") {
      const isPageNumber = name === "fld" && xmlAttr(element, "type")?.startsWith("slidenum");
      const text = isPageNumber ? "{page}" : (xmlChild(element, "t")?.textContent ?? "");
      if (text) runs.push(readRun(text.replace(/\r?\n/g, " "), own, looks, context));
    }
  }
  return {
    chain,
    level,
    runs,
    bullet: readBullet(chain, context.palette),
    isVisible: runs.some(({ text }) => text.trim() !== ""),
    blankSize: runs[0]?.size ?? readRun("", content.find(isEndMark) ?? null, looks, context).size,
    length: runs.reduce((sum, { text, isBreak }) => sum + (isBreak ? 0 : text.length), 0),
  };
}

function isEndMark(element: XmlElement): boolean {
  return xmlLocalName(element) === "endParaRPr";
}

/** The looks that the runs of a paragraph inherit, nearest first. A shape's or table's style comes between the two. */
interface RunLooks {
  near: XmlElement[];
  far: XmlElement[];
}

function runLooks(
  properties: XmlElement | null,
  level: number,
  { ownLists, sharedLists }: TextChains,
): RunLooks {
  const looksOf = (chain: readonly (XmlElement | null)[]) =>
    chain.map((each) => xmlChild(each, "defRPr")).filter((look) => look !== null);
  return {
    near: looksOf([properties, ...levelProperties(ownLists, level)]),
    far: looksOf(levelProperties(sharedLists, level)),
  };
}

function readRun(text: string, own: XmlElement | null, looks: RunLooks, context: TextContext): TextRun {
  const { palette, defaultRun } = context;
  const near = own ? [own, ...looks.near] : looks.near;
  const { far } = looks;
  const chain = [...near, ...far];
  const has = (name: string) => (element: XmlElement) =>
    element.attributes.has(name) ? xmlFlag(element, name) : undefined;
  const baseline = inheritedNumber(chain, "baseline") ?? 0;
  const typefaceOf = (look: XmlElement) => xmlAttr(xmlChild(look, "latin"), "typeface");
  const typeface = inherited(near, typefaceOf) ?? defaultRun.typeface ?? inherited(far, typefaceOf);
  return {
    text: shownText(text, own, typeface),
    isBreak: false,
    size: (inheritedNumber(chain, "sz") || DEFAULT_SIZE * 100) / 100,
    bold: inherited(near, has("b")) ?? defaultRun.bold ?? inherited(far, has("b")) ?? false,
    italic: inherited(chain, has("i")) ?? false,
    color: runColor(own, near, far, context),
    font: isSymbolFont(typeface) ? undefined : namedFont(typeface, palette),
    sup: baseline > 0,
    sub: baseline < 0,
    caps: inherited(chain, (look) => xmlAttr(look, "cap")) === "all",
    letterSpacing: (inheritedNumber(chain, "spc") ?? 0) / 100,
  };
}

/** Letters of a symbol font become the symbols that they show. */
function shownText(text: string, own: XmlElement | null, typeface: string | undefined): string {
  if (isSymbolFont(typeface)) return text.replace(/./gu, (char) => symbolGlyph(char, typeface) ?? char);
  // This font is for symbols alone.
  const symbolTypeface = xmlAttr(xmlChild(own, "sym"), "typeface");
  return isSymbolFont(symbolTypeface) ? withSymbols(text, symbolTypeface) : text;
}

/**
 * Links have the theme's link colour even if their text has another, unless the link itself says that it looks like
 * text.
 */
function runColor(
  own: XmlElement | null,
  near: readonly XmlElement[],
  far: readonly XmlElement[],
  { palette, defaultRun }: TextContext,
): string | undefined {
  const fill = (look: XmlElement) => textFillColor(look, palette);
  const link = xmlChild(own, "hlinkClick");
  const [ownColor] = xmlDescendants(link, "hlinkClr");
  const linkColor = link && xmlAttr(ownColor, "val") !== "tx" ? palette.scheme.get("hlink") : undefined;
  return linkColor?.toLowerCase() ?? inherited(near, fill) ?? defaultRun.color ?? inherited(far, fill);
}

/** Text has one colour here: the first of a gradient. */
function textFillColor(look: XmlElement, palette: OoxmlPalette): string | undefined {
  const solid = xmlChild(look, "solidFill");
  if (solid) return resolveOoxmlColor(solid, palette);
  return resolveOoxmlColor(xmlChild(look, "gradFill", "gsLst", "gs"), palette);
}

/** Names that begin with a plus refer to a font of the theme. */
function namedFont(typeface: string | undefined, { fonts }: OoxmlPalette): string | undefined {
  if (typeface === "+mj-lt") return fonts.major;
  if (typeface === "+mn-lt") return fonts.minor;
  return typeface?.startsWith("+") ? undefined : typeface || undefined;
}
