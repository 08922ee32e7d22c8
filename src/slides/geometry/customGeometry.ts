// Free-form outlines and connector lines of presentation files.

import { type GuideReader, readGuides } from "./guides";
import {
  type AdjustReader,
  ooxmlAngleToRadians,
  xmlAttr,
  xmlChild,
  xmlChildren,
  xmlLocalName,
  xmlNumAttr,
} from "./ooxmlXml";
import { PathBuilder, type PathPoint, type ShapePath } from "./shapePath";
import type { TextArea } from "./textAreas";
import type { XmlElement } from "./xmlTree";

/** The outline that an a:custGeom element spells out or computes; undefined when it has none. */
export function customGeometryPath(
  custGeom: XmlElement | null | undefined,
  w: number,
  h: number,
  flipX = false,
  flipY = false,
): ShapePath | undefined {
  if (!custGeom) return undefined;
  // An outline without measures of its own is written in the file's units.
  const [width, height] = writtenSize(custGeom, w, h);
  const guide = readGuides(custGeom, width, height);
  const paths = xmlChildren(xmlChild(custGeom, "pathLst"), "path").map((element) => {
    const path = new PathBuilder(xmlNumAttr(element, "w") || width, xmlNumAttr(element, "h") || height);
    for (const command of xmlChildren(element)) drawCommand(path, command, guide);
    return path.done(undefined, undefined, flipX, flipY);
  });
  return paths.filter((path) => path !== "").join(" ") || undefined;
}

/** The area for text that an a:custGeom element names, in a box of w × h; undefined without one. */
export function customTextArea(custGeom: XmlElement, w: number, h: number): TextArea | undefined {
  const area = xmlChild(custGeom, "rect");
  const [width, height] = writtenSize(custGeom, w, h);
  const guide = readGuides(custGeom, width, height);
  const [left, right] = ["l", "r"].map((side) => (guide(xmlAttr(area, side)) / width) * w);
  const [top, bottom] = ["t", "b"].map((side) => (guide(xmlAttr(area, side)) / height) * h);
  // Many files name an area without any room, and programs show the text all the same.
  return right - left > 1 && bottom - top > 1 ? [left, top, right, bottom] : undefined;
}

/** The size of the shape in the file's units. */
function writtenSize(custGeom: XmlElement, w: number, h: number): [width: number, height: number] {
  const size = xmlChild(custGeom.parentElement, "xfrm", "ext");
  return [xmlNumAttr(size, "cx") || w || 1, xmlNumAttr(size, "cy") || h || 1];
}

function drawCommand(path: PathBuilder, command: XmlElement, guide: GuideReader) {
  const points = xmlChildren(command, "pt").map(
    (point): PathPoint => [guide(xmlAttr(point, "x")), guide(xmlAttr(point, "y"))],
  );
  const [a, b, c] = points;
  switch (xmlLocalName(command)) {
    case "moveTo":
      if (a) path.M(...a);
      break;
    case "lnTo":
      if (a) path.L(...a);
      break;
    case "cubicBezTo":
      if (c) path.C(...a, ...b, ...c);
      break;
    case "quadBezTo":
      if (b) path.Q(...a, ...b);
      break;
    case "arcTo":
      drawArcTo(path, command, guide);
      break;
    case "close":
      path.Z();
      break;
  }
}

function drawArcTo(path: PathBuilder, command: XmlElement, guide: GuideReader) {
  const number = (name: string) => guide(xmlAttr(command, name));
  path.arcTo(
    number("wR"),
    number("hR"),
    ooxmlAngleToRadians(number("stAng")),
    ooxmlAngleToRadians(number("swAng")),
  );
}

/** A bent or curved connector from the top left of its box to the bottom right; undefined for other names. */
export function connectorPath(
  name: string,
  adjust: AdjustReader,
  w: number,
  h: number,
  flipX: boolean,
  flipY: boolean,
): ShapePath | undefined {
  const path = new PathBuilder(w, h);
  const part = (guide: string) => adjust(guide, 50000) / 100000;
  const x1 = w * part("adj1");
  const y1 = h * part("adj2");
  const x3 = w * part("adj3");
  const bends: Record<string, PathPoint[]> = {
    bentConnector2: [[w, 0]],
    bentConnector3: [
      [x1, 0],
      [x1, h],
    ],
    bentConnector4: [
      [x1, 0],
      [x1, y1],
      [w, y1],
    ],
    bentConnector5: [
      [x1, 0],
      [x1, y1],
      [x3, y1],
      [x3, h],
    ],
  };
  if (Object.hasOwn(bends, name)) path.poly([[0, 0], ...bends[name], [w, h]], false);
  else if (name === "curvedConnector2") path.M(0, 0).C(w / 2, 0, w, h / 2, w, h);
  else if (/^curvedConnector[345]$/.test(name)) {
    path
      .M(0, 0)
      .C(x1 / 2, 0, x1, h / 4, x1, h / 2)
      .C(x1, (3 * h) / 4, (x1 + w) / 2, h, w, h);
  } else return undefined;
  return path.done(undefined, undefined, flipX, flipY);
}
