/*
 * Replaces each mark that is filled with a pattern by a group of plain shapes, clipped to the
 * mark's outline. Marks are matched to patterns by the text of their fill; then the tiles that
 * cover the mark are worked out, and each part of the pattern becomes one element that draws it
 * for all those tiles.
 */
import { createSvgElement } from "../../chart/draw/svgElements";

/**
 * Counts on across calls, as the ids of clips must be unique in the whole document.
 */
let clipCount = 0;

/**
 * Draws hatched and dotted marks line by line. Printed as patterns, each of them would become a large picture
 * in the PDF. The marks must be laid out.
 */
export function drawPatterns(root: Element): void {
  const patterns = [...root.querySelectorAll("pattern")];
  const byFill = new Map(patterns.map((pattern) => [`url(#${pattern.id})`, pattern]));
  for (const mark of root.querySelectorAll<SVGGraphicsElement>("[fill^='url(#']")) {
    const pattern = byFill.get(mark.getAttribute("fill") ?? "");
    // A fill that refers to something else, such as a gradient, finds no pattern and stays as it
    // is.
    if (pattern) mark.replaceWith(drawnMark(mark, pattern));
  }
}

function drawnMark(mark: SVGGraphicsElement, pattern: SVGPatternElement): SVGElement {
  const { x, y, width, height } = mark.getBBox();
  const tile = { w: pattern.width.baseVal.value, h: pattern.height.baseVal.value };
  const corners: [x: number, y: number][] = [];
  // Tiles start at multiples of their size, not at the mark's edge. With x 10, width 12 and tiles
  // 8 wide, they start at 8 and 16.
  for (let left = Math.floor(x / tile.w) * tile.w; left < x + width; left += tile.w)
    for (let top = Math.floor(y / tile.h) * tile.h; top < y + height; top += tile.h)
      corners.push([left, top]);

  clipCount += 1;
  const id = `pvs-print-clip-${clipCount}`;
  const clip = createSvgElement("clipPath", { id });
  const area = createSvgElement("g", { "clip-path": `url(#${id})` });
  const outline = mark.cloneNode() as SVGElement;
  // The box was measured without the transform, so the group below carries it for all its
  // children. Left here, it would apply twice.
  outline.removeAttribute("transform");
  outline.setAttribute("fill", "none");
  clip.append(outline.cloneNode());
  for (const part of pattern.children) area.append(repeated(part, corners, { x, y, width, height }));

  const drawn = createSvgElement("g", {});
  const transform = mark.getAttribute("transform");
  if (transform) drawn.setAttribute("transform", transform);
  // The outline comes last, so that the mark's stroke lies over the pattern.
  drawn.append(clip, area, outline);
  return drawn;
}

/** One element that draws this part of every tile: the ground, lines or dots. */
function repeated(
  part: Element,
  corners: readonly [x: number, y: number][],
  ground: { x: number; y: number; width: number; height: number },
): SVGElement {
  // The ground is drawn once over the mark's whole box, and the clip cuts it to shape.
  if (part.localName === "rect")
    return createSvgElement("rect", { ...ground, fill: part.getAttribute("fill") ?? "none" });
  const line = part.localName === "circle" ? dotLine(part) : (part.cloneNode() as SVGElement);
  // Understands a single line of absolute points: "M0,0L8,8" at the corner 8,16 becomes
  // "M8,16L16,24". A second M within the part would turn into an L.
  const [, ...points] = (line.getAttribute("d") ?? "").split(/[ML]/);
  const lines = corners.map(([left, top]) =>
    points
      .map((point, i) => {
        const [x = 0, y = 0] = point.split(",").map(Number);
        return `${i === 0 ? "M" : "L"}${left + x},${top + y}`;
      })
      .join(""),
  );
  line.setAttribute("d", lines.join(""));
  return line;
}

/** A line without length has only its round ends. */
function dotLine(circle: Element): SVGElement {
  const [x, y, radius] = ["cx", "cy", "r"].map((name) => Number(circle.getAttribute(name)));
  return createSvgElement("path", {
    d: `M${x},${y}L${x},${y}`,
    stroke: circle.getAttribute("fill") ?? "none",
    "stroke-width": radius! * 2,
    "stroke-linecap": "round",
  });
}
