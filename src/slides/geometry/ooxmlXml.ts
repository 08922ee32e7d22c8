// Reading parsed Office Open XML by local names. Every reader accepts a missing node, so that steps can be
// chained and one check at the end is enough.

import type { XmlElement } from "./xmlTree";

/** Files measure lengths in English Metric Units. */
export const EMU_PER_POINT = 12_700;

export type XmlNode = XmlElement | null | undefined;

/** Returns an adjust value of a preset shape in the preset's own units, or the default. */
export type AdjustReader = (name: string, defaultValue: number) => number;

/** The name without its prefix: "prstGeom" for a:prstGeom. */
export function xmlLocalName(element: XmlElement): string {
  return element.localName;
}

export function xmlChildren(node: XmlNode, name?: string): XmlElement[] {
  return node?.children.filter((child) => name === undefined || child.localName === name) ?? [];
}

/** The first child of the first name, in it the first of the second name, and so on. */
export function xmlChild(node: XmlNode, ...names: string[]): XmlElement | null {
  let found: XmlNode = node;
  for (const name of names) found = found?.children.find((child) => child.localName === name);
  return found ?? null;
}

/** Names are written as in the file, with their prefix: "r:embed". */
export function xmlAttr(element: XmlNode, name: string): string | undefined {
  return element?.attributes.get(name);
}

export function xmlNumAttr(element: XmlNode, name: string): number | undefined {
  const value = Number.parseFloat(xmlAttr(element, name) ?? "");
  return Number.isFinite(value) ? value : undefined;
}

/** Every element of that name below the node, in document order. */
export function xmlDescendants(node: XmlNode, name: string): XmlElement[] {
  const found: XmlElement[] = [];
  const search = ({ children }: XmlElement) => {
    for (const child of children) {
      if (child.localName === name) found.push(child);
      search(child);
    }
  };
  if (node) search(node);
  return found;
}

/** Reads the guides of an a:avLst. Computed guides are ignored. */
export function readAdjustValues(avLst: XmlNode): AdjustReader {
  const values = new Map<string, number>();
  for (const guide of xmlChildren(avLst, "gd")) {
    const name = xmlAttr(guide, "name");
    const value = /val\s+(-?\d+)/.exec(xmlAttr(guide, "fmla") ?? "")?.[1];
    if (name && value !== undefined) values.set(name, Number(value));
  }
  return (name, defaultValue) => values.get(name) ?? defaultValue;
}

/** Angles are written in 60000ths of a degree. */
export function ooxmlAngleToRadians(angle: number): number {
  return ((angle / 60000) * Math.PI) / 180;
}
