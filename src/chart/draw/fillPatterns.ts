import {
  type ChartSpec,
  FILL_PATTERN_KINDS,
  type FillPatternKind,
  pointKey,
} from "../../kernel/model/chartModel";
import { createSvgElement, ownerSvgOf } from "./svgElements";

const DEFS_CLASS = "pv-pattern-defs";
const TILE_PX = 8;

const LINES: Record<Exclude<FillPatternKind, "dots">, readonly string[]> = {
  diagonal: ["M0,8 L8,0", "M-2,2 L2,-2", "M6,10 L10,6"],
  antidiagonal: ["M0,0 L8,8", "M-2,6 L2,10", "M6,-2 L10,2"],
  horizontal: ["M0,4 L8,4"],
  vertical: ["M4,0 L4,8"],
};

/** The pattern of a point, else of its series; nothing for a flat fill. */
export function fillPatternOf(
  spec: ChartSpec,
  seriesId: string,
  categoryIndex?: number,
): FillPatternKind | undefined {
  const ofPoint =
    categoryIndex === undefined ? undefined : spec.points?.[pointKey(seriesId, categoryIndex)]?.pattern;
  const kind = ofPoint ?? spec.series?.[seriesId]?.pattern;
  return FILL_PATTERN_KINDS.find((known) => known === kind);
}

/**
 * The paint for a hatched or dotted mark: lines of the colour on white, from a pattern that is made once in
 * the element's SVG. Outside an SVG it is the plain colour.
 */
export function patternFill(
  element: Element | null | undefined,
  kind: FillPatternKind,
  color: string,
): string {
  const svg = ownerSvgOf(element);
  if (!svg) return color;
  const id = patternId(kind, color);
  if (!svg.querySelector(`#${id}`)) {
    const defs = svg.querySelector(`defs.${DEFS_CLASS}`) ?? createDefs(svg);
    const pattern = createSvgElement("pattern", {
      id,
      patternUnits: "userSpaceOnUse",
      width: TILE_PX,
      height: TILE_PX,
    });
    pattern.append(
      createSvgElement("rect", { width: TILE_PX, height: TILE_PX, fill: "#ffffff" }),
      ...patternMarks(kind, color),
    );
    defs.append(pattern);
  }
  return `url(#${id})`;
}

/** The elements of one tile of the pattern. */
function patternMarks(kind: FillPatternKind, color: string): SVGElement[] {
  if (kind === "dots") return [createSvgElement("circle", { cx: 4, cy: 4, r: 1.6, fill: color })];
  return LINES[kind].map((d) =>
    createSvgElement("path", {
      d,
      stroke: color,
      "stroke-width": 1.5,
      "stroke-linecap": "square",
      fill: "none",
    }),
  );
}

/** Tells colours apart by every sign but the "#" of hex colours, as the pattern counts for the whole page. */
function patternId(kind: FillPatternKind, color: string): string {
  const name = color
    .replace(/^#/, "")
    .replace(/[^A-Za-z0-9]/g, (sign) => `_${sign.charCodeAt(0).toString(16)}_`);
  return `pvpat-${kind}-${name}`;
}

function createDefs(svg: SVGSVGElement): SVGDefsElement {
  const defs = createSvgElement("defs", { class: DEFS_CLASS });
  svg.prepend(defs);
  return defs;
}
