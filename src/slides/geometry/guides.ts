// The named lengths and angles that a free-form outline computes with. Angles are 60000ths of a degree.
import { ooxmlAngleToRadians, xmlAttr, xmlChild, xmlChildren } from "./ooxmlXml";
import type { XmlElement } from "./xmlTree";

/** Returns a number that is written out, or the guide of that name; 0 for others. */
export type GuideReader = (text: string | undefined) => number;

const TURN = 21_600_000;

/** `w` and `h`: the size of the shape, in the unit of the outline. */
export function readGuides(custGeom: XmlElement, w: number, h: number): GuideReader {
  const guides = new Map(builtInGuides(w, h));
  const read: GuideReader = (text = "") => {
    const known = guides.get(text) ?? sizeFraction(text, w, h) ?? Number.parseFloat(text);
    return Number.isFinite(known) ? known : 0;
  };
  for (const list of ["avLst", "gdLst"]) {
    for (const guide of xmlChildren(xmlChild(custGeom, list), "gd")) {
      const [operator, ...terms] = (xmlAttr(guide, "fmla") ?? "").trim().split(/\s+/);
      const [x = 0, y = 0, z = 0] = terms.map(read);
      guides.set(xmlAttr(guide, "name") ?? "", compute(operator, x, y, z));
    }
  }
  return read;
}

function builtInGuides(w: number, h: number): [string, number][] {
  return [
    ["l", 0],
    ["t", 0],
    ["r", w],
    ["b", h],
    ["w", w],
    ["h", h],
    ["hc", w / 2],
    ["vc", h / 2],
    ["ls", Math.max(w, h)],
    ["ss", Math.min(w, h)],
    ["cd2", TURN / 2],
    ["cd4", TURN / 4],
    ["cd8", TURN / 8],
    ["3cd4", (3 * TURN) / 4],
    ["3cd8", (3 * TURN) / 8],
    ["5cd8", (5 * TURN) / 8],
    ["7cd8", (7 * TURN) / 8],
  ];
}

/** "wd2" is half the width, "ssd8" an eighth of the shorter side. */
function sizeFraction(name: string, w: number, h: number): number | undefined {
  const [, side, divisor] = /^(w|h|ss)d(\d+)$/.exec(name) ?? [];
  if (!side) return undefined;
  return { w, h, ss: Math.min(w, h) }[side as "w"] / Number(divisor);
}

function compute(operator: string, x: number, y: number, z: number): number {
  const angle = ooxmlAngleToRadians;
  switch (operator) {
    case "val":
      return x;
    case "*/":
      return (x * y) / z;
    case "+-":
      return x + y - z;
    case "+/":
      return (x + y) / z;
    case "?:":
      return x > 0 ? y : z;
    case "abs":
      return Math.abs(x);
    case "at2":
      return (Math.atan2(y, x) / (2 * Math.PI)) * TURN;
    case "cat2":
      return x * Math.cos(Math.atan2(z, y));
    case "sat2":
      return x * Math.sin(Math.atan2(z, y));
    case "cos":
      return x * Math.cos(angle(y));
    case "sin":
      return x * Math.sin(angle(y));
    case "tan":
      return x * Math.tan(angle(y));
    case "max":
      return Math.max(x, y);
    case "min":
      return Math.min(x, y);
    case "mod":
      return Math.hypot(x, y, z);
    case "pin":
      return Math.min(Math.max(x, y), z);
    case "sqrt":
      return Math.sqrt(x);
    default:
      return 0;
  }
}
