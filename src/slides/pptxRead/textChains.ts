// Finds the look of a text. A shape's text only has its own differences. All other settings are looked up, in this
// order, in the shape's list styles, in its placeholders on the layout and master, and in the master's text styles or,
// for other shapes, in the presentation's defaults.

import type { TextBoxStyle } from "../../deck/model/schemas";
import { xmlChild, xmlChildren, xmlLocalName, xmlNumAttr } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import type { OoxmlPalette } from "./colors";
import type { ImportContext } from "./importContext";
import type { StagePlacement } from "./stagePlacement";

/** Which of the master's text styles applies; none does to "free" text, which fills no placeholder. */
export type TextClass = "title" | "body" | "other" | "free";

export interface TextContext {
  palette: OoxmlPalette;
  stage: StagePlacement;
  masterRoot?: XmlElement;
  defaultTextStyle: XmlElement | null;
  /** Settings that the style of a shape or table gives to text without its own. */
  defaultRun: { color?: string; bold?: boolean; typeface?: string };
}

export interface TextChains {
  body: XmlElement[];
  /** List styles of the shape and the placeholders it inherits from. */
  ownLists: XmlElement[];
  /** The list styles that all texts of the class share. */
  sharedLists: XmlElement[];
}

export function textContext(context: ImportContext, defaultRun: TextContext["defaultRun"] = {}): TextContext {
  const { palette, stage, master, defaultTextStyle } = context;
  return { palette, stage, masterRoot: master?.root, defaultTextStyle, defaultRun };
}

/** `inheritedShapes`: the placeholders that a body inherits from, nearest first. */
export function textChains(
  body: XmlElement | null,
  inheritedShapes: readonly XmlElement[],
  textClass: TextClass,
  { masterRoot, defaultTextStyle }: TextContext,
): TextChains {
  const bodies = [body, ...inheritedShapes.map((shape) => xmlChild(shape, "txBody"))];
  const masterStyle = xmlChild(masterRoot, "txStyles", `${textClass}Style`);
  const sharedLists = {
    title: [masterStyle ?? defaultTextStyle],
    body: [masterStyle ?? defaultTextStyle],
    other: [masterStyle, defaultTextStyle],
    free: [defaultTextStyle],
  };
  return {
    body: existing(bodies.map((each) => xmlChild(each, "bodyPr"))),
    ownLists: existing(bodies.map((each) => xmlChild(each, "lstStyle"))),
    sharedLists: existing(sharedLists[textClass]),
  };
}

/** The properties that list styles give to paragraphs of a level. */
export function levelProperties(lists: readonly XmlElement[], level: number): XmlElement[] {
  return existing(lists.map((list) => xmlChild(list, `lvl${level + 1}pPr`)));
}

/** Returns the first result along a chain. */
export function inherited<T>(
  chain: readonly XmlElement[],
  read: (element: XmlElement) => T | null | undefined,
): T | undefined {
  for (const element of chain) {
    const value = read(element);
    if (value !== undefined && value !== null) return value;
  }
  return undefined;
}

export function inheritedNumber(chain: readonly XmlElement[], attribute: string): number | undefined {
  return inherited(chain, (element) => xmlNumAttr(element, attribute));
}

const AUTOFITS = new Map<string, TextBoxStyle["autofit"]>([
  ["normAutofit", "shrink"],
  ["spAutoFit", "resize"],
  ["noAutofit", "none"],
]);

export function autofitOf({ body }: TextChains): TextBoxStyle["autofit"] {
  return inherited(body, (properties) =>
    xmlChildren(properties)
      .map((child) => AUTOFITS.get(xmlLocalName(child)))
      .find(Boolean),
  );
}

/** The value whose weights add up to most; the first one met where several do. */
export function weightedMode<T>(pairs: Iterable<readonly [value: T, weight: number]>): T | undefined {
  const sums = new Map<T, number>();
  for (const [value, weight] of pairs) sums.set(value, (sums.get(value) ?? 0) + weight);
  let best: T | undefined;
  let most = -1;
  for (const [value, sum] of sums) {
    if (sum <= most) continue;
    most = sum;
    best = value;
  }
  return best;
}

function existing(elements: readonly (XmlElement | null)[]): XmlElement[] {
  return elements.filter((element) => element !== null);
}
