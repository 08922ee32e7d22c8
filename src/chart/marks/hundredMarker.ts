import type { Rect } from "../../base/rect";
import { showsHundredMarker } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { ensurePart } from "../draw/svgElements";
import { type Attributes, setAttributes, transitionsRun } from "../draw/transitions";
import { inkOn } from "../inks";
import { valueAxisBandPx } from "../layout/axisBands";
import { barGroupWidth, hundredPercentY } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { legendFontSize } from "../layout/sideSeriesLabels";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";

const GROUP_CLASS = "pv-hundred-marker";
const COLOR = "#000";

const LEFT_FONT_SIZE = 14;
const RIGHT_FONT_SIZE = 12;
/** Distance from the outer columns to the texts. */
const LEFT_TEXT_PX = 11.4;
const RIGHT_TEXT_PX = 24;
/** Distance from the 100 % line down to the text on the left. */
const LEFT_DROP_PX = 7.6;
/** Distance from the marker down to a series name. */
const NAME_GAP_PX = 3;

/** Marks the height of 100 % beside the first and the last column. */
export function paintHundredMarker(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  const y = hundredMarkerY(model, scales);
  const group =
    y !== undefined && ensureLayerGroup(overlays, GROUP_CLASS).attr("pointer-events", "none").node();
  if (!group) {
    overlays.select(`g.${GROUP_CLASS}`).remove();
    return;
  }
  const half = barGroupWidth(model, scales) / 2;
  const left = scales.xCat(0) - half;
  const right = scales.xCat(model.categories.length - 1) + half;
  const tip = right + 4;
  const sizes = fontSizes(model);
  const animated = transitionsRun();
  const color = inkOn(model.ground, COLOR);
  const drawText = (side: "left" | "right", content: string, attributes: Attributes) => {
    const text = ensurePart(group, "text", `${GROUP_CLASS}-${side}`);
    const look = { "dominant-baseline": "middle", fill: color, "font-family": DEFAULT_FONT_FAMILY };
    setAttributes(text, { ...look, ...attributes }, animated);
    text.textContent = content;
  };
  const drawPath = (name: "slash" | "arrow", attributes: Attributes) =>
    setAttributes(
      ensurePart(group, "path", `${GROUP_CLASS}-${name}`),
      { stroke: color, ...attributes },
      animated,
    );

  const display = hasText(model, "left") ? null : "none";
  const displayRight = hasText(model, "right") ? null : "none";
  drawText("left", "100%=", {
    x: left - LEFT_TEXT_PX,
    y: y + LEFT_DROP_PX,
    "text-anchor": "end",
    "font-size": sizes.left,
    display,
  });
  drawPath("slash", {
    d: `M${left - 9.4},${y + 7.5}L${left - 3.1},${y}`,
    fill: "none",
    "stroke-width": 0.5,
    display,
  });
  drawPath("arrow", {
    d: `M${tip + 16},${y}L${tip},${y}M${tip + 5},${y - 2.2}L${tip},${y}L${tip + 5},${y + 2.2}Z`,
    fill: color,
    "stroke-width": 0.75,
    display: displayRight,
  });
  drawText("right", "100%", {
    x: right + RIGHT_TEXT_PX,
    y,
    "text-anchor": "start",
    "font-size": sizes.right,
    display: displayRight,
  });
}

/** A value axis shows the same, or leaves no room. */
const hasText = (model: RenderModel, side: "left" | "right") =>
  valueAxisBandPx(model, side === "left" ? "y" : "y2") === 0;

/** How far the marker reaches beyond the first or the last column. */
export function hundredMarkerReach(model: RenderModel, side: "left" | "right"): number {
  if (!showsHundredMarker(model.spec) || !hasText(model, side)) return 0;
  const sizes = fontSizes(model);
  return side === "right"
    ? RIGHT_TEXT_PX + estimateTextWidth("100%", sizes.right)
    : LEFT_TEXT_PX + estimateTextWidth("100%=", sizes.left);
}

/** The lower end of the marker on one side of the columns. Series names may be there too. */
export function hundredMarkerBottom(
  model: RenderModel,
  scales: ChartScales,
  side: "start" | "end",
): number | undefined {
  const y = hundredMarkerY(model, scales);
  if (y === undefined) return undefined;
  const sizes = fontSizes(model);
  return y + (side === "start" ? LEFT_DROP_PX + sizes.left / 2 : sizes.right / 2) + NAME_GAP_PX;
}

/** The places of the marker beside the last and the first column. */
export function hundredMarkerBoxes(model: RenderModel, scales: ChartScales): Rect[] {
  const y = hundredMarkerY(model, scales);
  if (y === undefined) return [];
  const half = barGroupWidth(model, scales) / 2;
  const sizes = fontSizes(model);
  const reach = { left: hundredMarkerReach(model, "left"), right: hundredMarkerReach(model, "right") };
  const boxes = [
    {
      x: scales.xCat(model.categories.length - 1) + half,
      y: y - sizes.right / 2,
      width: reach.right,
      height: sizes.right,
    },
    {
      x: scales.xCat(0) - half - reach.left,
      y: y + LEFT_DROP_PX - sizes.left / 2,
      width: reach.left,
      height: sizes.left,
    },
  ];
  return boxes.filter(({ width }) => width > 0);
}

/** No larger than the names of the segments beside the marker. */
function fontSizes(model: RenderModel) {
  const scale = Math.min(1, legendFontSize(model) / LEFT_FONT_SIZE);
  return { left: scale * LEFT_FONT_SIZE, right: scale * RIGHT_FONT_SIZE };
}

const hundredMarkerY = (model: RenderModel, scales: ChartScales) =>
  showsHundredMarker(model.spec) ? hundredPercentY(model, scales) : undefined;
