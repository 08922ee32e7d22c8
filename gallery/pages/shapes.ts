/*
 * Writes a page of SVG figures as one string, one figure per preset name. `figure` combines a
 * shared look with the preset and leaves the drawing to the markup function of the slide renderer.
 */
import type { ShapeElement } from "../../src/deck/model/schemas";
import { PRESET_NAMES } from "../../src/slides/geometry/presetShapes";
import { shapeSvgMarkup } from "../../src/slides/render/shapeSvg";

const SIZE = { w: 84, h: 56 };
const look: Omit<ShapeElement, "preset"> = {
  kind: "shape",
  id: "shape",
  x: 0,
  y: 0,
  ...SIZE,
  shape: "rect",
  fill: "#dbeafe",
  stroke: "#1d4ed8",
  strokeWidth: 1.25,
};

/** Every preset shape, drawn as slides draw them. */
export function show(host: HTMLElement) {
  host.innerHTML = `<style>
    .shapes { display: grid; grid-template-columns: repeat(auto-fill, 116px); gap: 22px 12px; }
    figure { display: grid; gap: 12px; margin: 0; justify-items: center; font-size: 10px; color: #64748b; }
    svg { overflow: visible; }
  </style><div class="shapes">${PRESET_NAMES.map(figure).join("")}</div>`;
}

function figure(preset: string): string {
  const size = `width="${SIZE.w}" height="${SIZE.h}"`;
  // Only `preset` differs between figures. `look` takes its width and height from `SIZE`, as the
  // svg does, so the two agree.
  return `<figure><svg ${size}>${shapeSvgMarkup({ ...look, preset })}</svg>${preset}</figure>`;
}
