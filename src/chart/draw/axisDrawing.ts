import { select } from "d3-selection";
import type { AxisSpec } from "../../kernel/model/chartModel";
import { lineStroke } from "../../kernel/model/styles";
import { TICK_LINE_HEIGHT_EM } from "../../kernel/text/categoryLabels";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId } from "../graphicId";
import {
  axisLabelFontSize,
  axisLabelsVisible,
  axisLineVisible,
  axisTicksVisible,
  tickLengthPx,
} from "../layout/axisParts";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_WEIGHT } from "../textDefaults";
import { haloAttributes } from "./labels";
import type { ChartLayer } from "./layers";
import { ensurePart, translation } from "./svgElements";
import { writeTextSpans } from "./svgText";
import { type Attributes, joinByKey, setAttributes, withoutTransitions } from "./transitions";

/** The side of the plot that an axis stands on. */
export type AxisSide = "bottom" | "top" | "left" | "right";

/** One axis, ready to draw. */
export interface AxisDrawing {
  /** A class of its group. */
  key: AxisClass;
  graphicId: GraphicId;
  side: AxisSide;
  /** Position of the axis: y for axes under and over the plot, x for those beside it. */
  place: number;
  /** Ends of the axis line. */
  from: number;
  to: number;
  /** Position of the axis line, if it runs at the value 0 and not at `place`. */
  baseline?: number;
  axis: AxisSpec | undefined;
  ticks: readonly AxisTick[];
  /** Font size of the labels, if it isn't the axis' own. */
  fontSize?: number;
  /** Distance between tick marks and labels. */
  padding: number;
  /** Turn of the labels in degrees: upwards, downwards. */
  rotation?: 0 | 90 | 270;
  /** Ticks glide to their new places; categories are set there at once. */
  glides: boolean;
}

export interface AxisTick {
  key: string;
  /** Position along the axis in px. */
  at: number;
  /** None for a tick without a label. */
  lines: readonly string[];
  /** Id of the label. */
  graphicId?: GraphicId;
}

export type AxisClass =
  | "pv-axis-x"
  | "pv-axis-y-left"
  | "pv-axis-y-right"
  | "pv-axis-horizontal-category"
  | "pv-axis-horizontal-value-bottom"
  | "pv-axis-horizontal-value-top";

/** Draws these axes, whose labels may have a halo, and removes all others from the layer. */
export function drawAxisGroups(layer: ChartLayer, drawings: readonly AxisDrawing[], halo?: string) {
  const groups = joinByKey(layer, "g.pv-axis", drawings);
  groups.each(function (drawing) {
    const { key, place } = drawing;
    setAttributes(this, {
      class: `pv-axis ${key}`,
      transform: translation(isBeside(drawing) ? { x: place, y: 0 } : { x: 0, y: place }),
      [GRAPHIC_ID_ATTRIBUTE]: drawing.graphicId,
    });
    drawAxisLine(this, drawing);
    if (drawing.glides) drawTicks(this, drawing, halo);
    else withoutTransitions(() => drawTicks(this, drawing, halo));
  });
}

const isBeside = ({ side }: AxisDrawing) => side === "left" || side === "right";

/** The direction away from the plot. */
const outward = ({ side }: AxisDrawing) => (side === "bottom" || side === "right" ? 1 : -1);

function drawAxisLine(group: SVGGElement, drawing: AxisDrawing) {
  const { from, to, place, baseline, axis } = drawing;
  // Half a pixel keeps a thin line sharp on screens that have no finer ones.
  const offset =
    baseline === undefined ? (devicePixelRatio > 1 ? 0 : 0.5 * outward(drawing)) : baseline - place;
  setAttributes(ensurePart(group, "path", "domain"), {
    d: isBeside(drawing) ? `M${offset},${from}V${to}` : `M${from},${offset}H${to}`,
    fill: "none",
    ...lineAttributes(axis),
    display: axisLineVisible(axis) ? null : "none",
    [GRAPHIC_ID_ATTRIBUTE]: drawing.graphicId,
  });
}

function drawTicks(group: SVGGElement, drawing: AxisDrawing, halo: string | undefined) {
  const { axis } = drawing;
  const besideAxis = isBeside(drawing);
  const length = tickLengthPx(axis) * outward(drawing);
  const mark: Attributes = {
    x2: besideAxis ? length : null,
    y2: besideAxis ? null : length,
    ...lineAttributes(axis),
    display: axisTicksVisible(axis) ? null : "none",
    [GRAPHIC_ID_ATTRIBUTE]: drawing.graphicId,
  };
  const style = axis?.labels?.style;
  const look: Attributes = {
    fill: style?.color || "#000",
    "font-size": drawing.fontSize ?? axisLabelFontSize(axis),
    "font-family": style?.fontFamily || DEFAULT_FONT_FAMILY,
    "font-weight": style?.fontWeight || DEFAULT_FONT_WEIGHT,
    ...haloAttributes(halo),
  };
  const showsLabels = axisLabelsVisible(axis);
  joinByKey(select<SVGGElement, unknown>(group), "g.tick", drawing.ticks, ({ at }) => ({
    transform: translation(besideAxis ? { x: 0, y: at } : { x: at, y: 0 }),
  })).each(function (tick) {
    setAttributes(ensurePart(this, "line", "pv-tick-mark"), mark);
    const text = ensurePart(this, "text", "pv-tick-label");
    const isShown = showsLabels && tick.lines.some((line) => line !== "");
    const { x, ...place } = labelPlace(drawing, tick.lines.length);
    setAttributes(text, {
      x,
      ...place,
      ...look,
      display: isShown ? null : "none",
      [GRAPHIC_ID_ATTRIBUTE]: tick.graphicId,
    });
    writeLabel(text, tick.lines, x);
  });
}

function lineAttributes(axis: AxisSpec | undefined): Attributes {
  const { stroke, strokeWidth, strokeDasharray } = lineStroke(axis?.line?.style, 1);
  return { stroke, "stroke-width": strokeWidth, "stroke-dasharray": strokeDasharray };
}

/** Labels begin at the axis; several lines are centred on the tick where they run across the axis. */
function labelPlace(drawing: AxisDrawing, lineCount: number) {
  const { side, rotation, axis, padding } = drawing;
  const distance = tickLengthPx(axis) + padding;
  const extraEm = (lineCount - 1) * TICK_LINE_HEIGHT_EM;
  const centred = `${0.32 - extraEm / 2}em`;
  if (isBeside(drawing)) {
    const anchor = side === "right" ? "start" : "end";
    return { x: distance * outward(drawing), y: 0, dy: centred, "text-anchor": anchor, transform: null };
  }
  if (rotation) {
    // Turned by 90 they read upwards, so a bottom axis has their ends and a top axis their beginnings.
    const readsAway = (rotation === 90) === (side === "top");
    return {
      x: readsAway ? distance : -distance,
      y: 0,
      dy: centred,
      "text-anchor": readsAway ? "start" : "end",
      transform: `rotate(${rotation === 90 ? -90 : 90})`,
    };
  }
  return {
    x: 0,
    y: distance * outward(drawing),
    dy: side === "top" ? `${-extraEm}em` : "0.71em",
    "text-anchor": "middle",
    transform: null,
  };
}

function writeLabel(text: SVGTextElement, lines: readonly string[], x: number) {
  if (lines.length > 1) {
    writeTextSpans(text, lines, (index) => ({ x, dy: index === 0 ? null : `${TICK_LINE_HEIGHT_EM}em` }));
    return;
  }
  const line = lines[0] ?? "";
  if (text.childElementCount > 0 || text.textContent !== line) text.textContent = line;
}
