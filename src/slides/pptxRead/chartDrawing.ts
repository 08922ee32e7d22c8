// Text boxes, lines and pictures that were drawn inside a chart. They are in a part of their own, each in an anchor
// with the area of the chart that it covers.
import { xmlAttr, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { readShapeBox, type ShapeBox } from "./frames";
import type { PackagePart, PackageReader } from "./packageReader";

export interface PlacedTree {
  /** The shapes are its children. */
  tree: XmlElement;
  /** Converts the coordinates in which the shapes are written to the stage. */
  transform: DOMMatrix;
}

export function chartDrawing(chart: PackagePart | undefined, reader: PackageReader): PackagePart | undefined {
  return chart && reader.linked(chart, xmlAttr(xmlChild(chart.root, "userShapes"), "r:id"));
}

/** `chart`: the box of the chart, in whose coordinates `transform` begins. */
export function anchoredShapes(drawing: PackagePart, chart: ShapeBox, transform: DOMMatrix): PlacedTree[] {
  return xmlChildren(drawing.root).flatMap((anchor) => {
    const own = writtenBox(anchor);
    const from = anchorPoint(xmlChild(anchor, "from"), chart);
    const to = anchorPoint(xmlChild(anchor, "to"), chart);
    if (!own || !from) return [];
    // An anchor without an end leaves the shape as large as it is.
    const scale = (covered: number, written: number) => (to && written > 0 ? covered / written : 1);
    const placed = transform
      .translate(from.x, from.y)
      .scale(scale((to?.x ?? 0) - from.x, own.w), scale((to?.y ?? 0) - from.y, own.h))
      .translate(-own.x, -own.y);
    return [{ tree: anchor, transform: placed }];
  });
}

/** The box that the shape in an anchor has in its own words. */
function writtenBox(anchor: XmlElement): ShapeBox | undefined {
  for (const shape of xmlChildren(anchor)) {
    const properties = xmlChild(shape, "spPr") ?? xmlChild(shape, "grpSpPr") ?? shape;
    const box = readShapeBox(xmlChild(properties, "xfrm"));
    if (box) return box;
  }
  return undefined;
}

/** Anchors count in shares of the chart. */
function anchorPoint(point: XmlElement | null, chart: ShapeBox): { x: number; y: number } | undefined {
  const [x, y] = ["x", "y"].map((name) => Number.parseFloat(xmlChild(point, name)?.textContent ?? ""));
  return Number.isFinite(x) && Number.isFinite(y)
    ? { x: chart.x + x * chart.w, y: chart.y + y * chart.h }
    : undefined;
}
