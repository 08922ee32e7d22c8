import type { ShapeElement } from "../../deck/model/schemas";
import { PRESET_NAMES, presetTextArea } from "./presetShapes";
import type { TextArea } from "./textAreas";

type Adjusted = { name: string; adj?: Readonly<Record<string, number>> };

/**
 * The PowerPoint preset of a shape: its own or, for a built-in kind, the one with the proportions of that kind.
 * Undefined for shapes with an outline of their own.
 */
export function shapePreset(element: ShapeElement): Adjusted | undefined {
  const { preset, adj, path, shape, radius, w, h } = element;
  if (preset && PRESET_NAMES.includes(preset)) return { name: preset, adj };
  if (path) return undefined;
  const side = Math.min(w, h);
  const ofSide = (length: number) => (length / side) * 100000;
  switch (shape) {
    case "roundRect":
      return { name: shape, adj: { adj: Math.min(50000, ofSide(radius ?? Math.min(8, 0.18 * side))) } };
    case "chevron":
      return { name: shape, adj: { adj: ofSide(Math.min(h / 2, 0.3 * w)) } };
    case "arrowRight":
      return { name: "rightArrow", adj: { adj1: 50000, adj2: ofSide(Math.min(0.9 * h, 0.45 * w)) } };
    default:
      return { name: shape };
  }
}

/** The area for a shape's label; undefined if that is the whole box. */
export function shapeTextArea(element: ShapeElement): TextArea | undefined {
  const preset = shapePreset(element);
  return preset && presetTextArea(preset.name, preset.adj, element.w, element.h);
}
