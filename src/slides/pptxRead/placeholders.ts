// Shapes of a slide that fill a placeholder of its layout, which in turn follows one of the master.

import type { TextElement, TextRole } from "../../deck/model/schemas";
import { xmlAttr, xmlChild, xmlChildren, xmlLocalName } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { readShapeBox, type ShapeBox } from "./frames";
import type { ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";
import type { TextClass } from "./textChains";

export interface Placeholder {
  /** The type as written; "obj" if there is none. */
  type: string;
  idx?: string;
}

/** Undefined for a shape that fills none. */
export function placeholderOf(shape: XmlElement): Placeholder | undefined {
  const properties = xmlChildren(shape).find((child) => xmlLocalName(child).startsWith("nv"));
  const element = xmlChild(properties, "nvPr", "ph");
  return element ? { type: xmlAttr(element, "type") ?? "obj", idx: xmlAttr(element, "idx") } : undefined;
}

/** The placeholders that a shape inherits from, nearest first. */
export function inheritedShapes(
  placeholder: Placeholder | undefined,
  { layout, master }: Pick<ImportContext, "layout" | "master">,
): XmlElement[] {
  if (!placeholder) return [];
  const found = [findLayoutPlaceholder(layout, placeholder), findMasterPlaceholder(master, placeholder)];
  return found.filter((shape) => shape !== undefined);
}

/** A shape's own position or, without one, that of a placeholder from which it inherits. */
export function inheritedBox(shape: XmlElement, inherited: readonly XmlElement[]): ShapeBox | undefined {
  for (const each of [shape, ...inherited]) {
    const box = readShapeBox(xmlChild(each, "spPr", "xfrm"));
    if (box) return box;
  }
  return undefined;
}

/** The placeholder of the same slot. */
function findLayoutPlaceholder(
  layout: PackagePart | undefined,
  { type, idx }: Placeholder,
): XmlElement | undefined {
  const candidates = placeholderShapes(layout);
  const isSpecial = type !== "obj" && type !== "body";
  const match =
    candidates.find(
      ([, each]) => (idx !== undefined && each.idx === idx) || (isSpecial && each.type === type),
    ) ??
    (idx === undefined ? candidates.find(([, each]) => slotType(each) === slotType({ type })) : undefined);
  return match?.[0];
}

/** Masters have one placeholder of a kind. */
export function findMasterPlaceholder(
  master: PackagePart | undefined,
  placeholder: Placeholder,
): XmlElement | undefined {
  return placeholderShapes(master).find(([, each]) => slotType(each) === slotType(placeholder))?.[0];
}

export function placeholderShapes(
  part: PackagePart | undefined,
): [shape: XmlElement, placeholder: Placeholder][] {
  return xmlChildren(xmlChild(part?.root, "cSld", "spTree"), "sp").flatMap((shape) => {
    const placeholder = placeholderOf(shape);
    return placeholder ? [[shape, placeholder] as [XmlElement, Placeholder]] : [];
  });
}

function slotType({ type }: Placeholder): string {
  if (type === "ctrTitle") return "title";
  return type === "subTitle" || type === "obj" ? "body" : type;
}

export function textClassOf(placeholder: Placeholder | undefined): TextClass {
  if (!placeholder) return "free";
  if (slotType(placeholder) === "title") return "title";
  return isFooter(placeholder) ? "other" : "body";
}

export function roleOf(placeholder: Placeholder | undefined): TextRole {
  if (!placeholder) return "body";
  if (slotType(placeholder) === "title") return "title";
  if (placeholder.type === "subTitle") return "subtitle";
  return isFooter(placeholder) ? "footer" : "body";
}

function isFooter({ type }: Placeholder): boolean {
  return ["sldNum", "ftr", "dt"].includes(type);
}

/** A placeholder in the form that decks store. */
export function placeholderRef({ type, idx }: Placeholder): NonNullable<TextElement["ph"]> {
  const number = idx === undefined ? Number.NaN : Number(idx);
  return Number.isInteger(number) ? { type, idx: number } : { type };
}
