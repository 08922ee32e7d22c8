// Describes a candidate's look in a few words, to distinguish components of one kind.

import { maxBy } from "../../base/lists";
import { frameArea } from "../../deck/components/geometry";
import type { ShapeElement, SlideElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { unitElements } from "./congruence";
import { isHairlineRule, isPainted, paintKey } from "./elementTraits";
import type { ComponentCandidate } from "./findCandidates";

/**
 * Reference points for the nearest match. The names go into variant keys and component names, so
 * moving a point can split or merge variants.
 */
const NAMED_COLOURS: readonly (readonly [name: string, red: number, green: number, blue: number])[] = [
  ["black", 20, 20, 20],
  ["white", 255, 255, 255],
  ["grey", 150, 150, 150],
  ["navy", 10, 40, 110],
  ["blue", 40, 110, 220],
  ["teal", 30, 150, 160],
  ["green", 60, 170, 100],
  ["yellow", 240, 200, 60],
  ["orange", 240, 140, 40],
  ["red", 210, 50, 60],
  ["pink", 240, 150, 180],
  ["purple", 120, 70, 170],
  ["light blue", 170, 215, 235],
];

/** Equal for candidates that make one component, if they are of one kind. */
export function variantKey(candidate: ComponentCandidate): string {
  // Just the first item of a repeat counts, so rows of three and of four cards get the same key.
  const elements = unitElements(candidate);
  const shape = mainShape(elements);
  const look = shape && [
    shape.path ? "path" : shape.shape,
    colourName(shape.fill) || "nofill",
    paintKey(shape.stroke) ? "stroke" : "plain",
  ];
  const hasPicture = elements.some(({ kind }) => kind === "image" || kind === "icon");
  // A row of blue outlined cards with text gives "x|rect,blue,stroke|nopic"; "-" stands for no
  // repeat, "text" for no main shape.
  return [candidate.rep?.axis ?? "-", look?.join(",") ?? "text", hasPicture ? "pic" : "nopic"].join("|");
}

/** Such as "blue filled" or "row". */
export function lookLabel({ els, rep }: ComponentCandidate): string {
  const shape = mainShape(els);
  if (!shape) return rep ? { x: "row", y: "column" }[rep.axis] : "plain";
  // White counts as unfilled, so a white card with a black outline is "black outlined".
  const isFilled = !["", "#ffffff"].includes(paintKey(shape.fill));
  return (isFilled ? `${colourName(shape.fill)} filled` : `${colourName(shape.stroke)} outlined`).trim();
}

/** The nearest of a few everyday colours; empty for anything but "#rrggbb" and "rgb(…)". */
export function colourName(color: string | undefined = ""): string {
  const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color);
  // Alpha is ignored: "rgba(0,0,0,0)" gives 0, 0, 0 and is called black.
  const channels = hex
    ? hex.slice(1).map((pair) => Number.parseInt(pair, 16))
    : /^rgba?\((\d+),\s*(\d+),\s*(\d+)/.exec(color)?.slice(1).map(Number);
  if (!channels) return "";
  const [r, g, b] = channels;
  // The squared distance is negated because `maxBy` looks for the largest value. For "#2a6fdb"
  // (42, 111, 219), blue scores -(4 + 1 + 1) = -6.
  return (
    maxBy(
      NAMED_COLOURS,
      ([, red, green, blue]) => -((r - red) ** 2 + (g - green) ** 2 + (b - blue) ** 2),
    )?.[0] ?? ""
  );
}

function mainShape(elements: readonly SlideElement[]): ShapeElement | undefined {
  // Thin separators are painted too; without the second test, a text with a rule would be keyed by
  // its line instead of as "text".
  const shapes = elementsOfKind(elements, "shape").filter(
    (shape) => isPainted(shape) && !isHairlineRule(shape),
  );
  return maxBy(shapes, frameArea);
}
