// What painters draw with: the layers of a chart's SVG are here, `joinByKey` and its animation in `transitions.ts`,
// labels in `labels.ts`. Axes, legends, captions and grid lines, which most charts share, have their painters in this
// folder.

import { type Selection, select } from "d3-selection";

export const SVG_NS = "http://www.w3.org/2000/svg";

/** Marks parts that exist only while editing; exports drop them. */
export const EDITOR_ONLY_CLASS = "pv-editor-only";
/** With the value "ignore", keeps an element and all in it out of the measured content bounds. */
export const BOUNDS_ATTRIBUTE = "data-pv-bounds";

/** The group of all annotations in the overlays; each kind has a group of its own in it. */
export const ANNOTATIONS_CLASS = "pv-annotations";

export type ChartLayer = Selection<SVGGElement, unknown, null, undefined>;

/** The groups of a chart's SVG, in painting order: each lies above the ones before it. */
export interface ChartLayers {
  root: ChartLayer;
  background: ChartLayer;
  grid: ChartLayer;
  /** Bars, segments, lines, areas, points and slices. */
  marks: ChartLayer;
  axes: ChartLayer;
  axisBreaks: ChartLayer;
  /** The selection frame around the plot. */
  plotFrame: ChartLayer;
  /** Annotations, captions, attached legends, data labels and series labels. */
  overlays: ChartLayer;
  /** Detached legends, seen only while editing. */
  legends: ChartLayer;
  /** Focus rings, handles and drop targets. */
  focus: ChartLayer;
}

/** Builds the layer tree of a chart view; called once per view. */
export function createChartLayers(svg: SVGSVGElement): ChartLayers {
  const root = select(svg).append("g").attr("class", "pv-root");
  const layer = (className: string) => root.append("g").attr("class", className);
  const editorLayer = (className: string) =>
    layer(`${className} ${EDITOR_ONLY_CLASS}`).attr(BOUNDS_ATTRIBUTE, "ignore");
  return {
    root,
    background: layer("pv-background"),
    grid: layer("pv-grid"),
    marks: layer("pv-marks"),
    axes: layer("pv-axes"),
    axisBreaks: layer("pv-axis-breaks"),
    plotFrame: editorLayer("pv-plot-frame-layer"),
    overlays: layer("pv-overlays"),
    legends: editorLayer("pv-legends"),
    focus: editorLayer("pv-focus"),
  };
}

/** The group of this class anywhere inside the layer, or a new one at the layer's end. */
export function ensureLayerGroup(layer: ChartLayer, className: string): ChartLayer {
  const found = layer.select<SVGGElement>(`g.${className}`);
  return found.empty() ? layer.append("g").attr("class", className) : found;
}

const raisedGroups = new WeakSet<Element>();

/**
 * A group above everything in the layer but other raised groups, which keep the order in which they were made.
 * What has come above it moves, not the group: the browser lays out all that is in a moved group anew.
 */
export function raisedLayerGroup(layer: ChartLayer, className: string): ChartLayer {
  const group = ensureLayerGroup(layer, className);
  const node = group.node()!;
  raisedGroups.add(node);
  let above = node.nextElementSibling;
  while (above) {
    const next = above.nextElementSibling;
    if (!raisedGroups.has(above)) node.before(above);
    above = next;
  }
  return group;
}
