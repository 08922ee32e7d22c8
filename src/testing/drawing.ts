/*
 * Turns a drawn chart into sorted lines of text, one for each shape that isn't hidden, so that two
 * drawings can be compared as strings.
 */
import { colorText, parseColor } from "../base/color";

/** What can be seen of the chart, whatever the order of its elements and the notation of its colours. */
export function drawing(svg: SVGSVGElement): string {
  const shapes = [
    ...svg.querySelectorAll("rect, path, line, circle, ellipse, polygon, polyline, text, tspan"),
  ];
  const lines = shapes.flatMap((shape) => {
    if (shape.closest('[display="none"]')) return [];
    // With a stroke width of "0", or a stroke that is absent or "none", no outline shows, so the
    // stroke attributes are dropped below and can't make two drawings differ.
    const hasStroke =
      shape.getAttribute("stroke-width") !== "0" && (shape.getAttribute("stroke") ?? "none") !== "none";
    const attributes = [...shape.attributes].flatMap(({ name, value }) => {
      if (/^(data-|class$|style$)/.test(name) || (name.startsWith("stroke") && !hasStroke)) return [];
      if (name === "font-weight" && value === "normal") return [];
      const color = parseColor(value);
      return [`${name}=${color ? colorText(color) : value}`];
    });
    return [
      `${shape.parentElement?.getAttribute("transform")} ${attributes.sort().join(" ")} ${shape.textContent}`,
    ];
  });
  return lines.sort().join("\n");
}
