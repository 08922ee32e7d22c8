/*
 * Turns a render model into the shapes, fills and labels of a donut or pie, and paints them into
 * an SVG layer. Geometry comes first: the layout and slices give the ring, then each slice gets
 * its path, paint and shift, and label placement uses the same shift so that texts follow their
 * slice. Painting reads that geometry, joins slices and callout lines into a group moved to the
 * centre, and draws the labels into the layer itself, since they are in chart coordinates.
 */
import { arc } from "d3-shape";
import type { Point } from "../../base/rect";
import type { DonutSpec, FillPatternKind, LineStyle, NumberFormat } from "../../kernel/model/chartModel";
import { inferColumnFormat } from "../../kernel/model/inheritedFormat";
import { fixedText, isPercentFormat, roundFigure } from "../../kernel/model/numberFormat";
import { fillPatternOf, patternFill } from "../draw/fillPatterns";
import { drawGhostLabels } from "../draw/ghostLabels";
import { joinLabelGroups } from "../draw/labels";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { createSvgElement, translation } from "../draw/svgElements";
import { joinByKey } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { inkOn } from "../inks";
import { donutLayout } from "../layout/donutPlot";
import { memoByRenderModel } from "../layout/memoByModel";
import type { RenderModel } from "../layout/renderModel";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";
import { type DonutLabels, donutLabels } from "./donutLabels";
import { type DonutSlice, donutHolePercent, donutSlices, pointAtAngle } from "./donutSlices";
import type { DonutRing } from "./insideSliceLabels";
import { dashArray, markPaint } from "./markPaint";

/** How far a slice is moved out, in parts of the radius. */
export const EXPLODE_SHARE = 0.1;
const EMPTY_SLICE_FILL = "#CBD5E1";
const CENTRE_COLOR = "#111";
const CENTRE_FONT_SIZE = 16;

/** A slice as it is drawn around the centre of the donut. */
export interface DonutSector extends DonutSlice {
  d: string;
  fill: string;
  pattern?: FillPatternKind;
  outline?: LineStyle;
  /** Moves a slice out of the ring. */
  shift: Point;
}

export interface DonutGeometry extends DonutRing, DonutLabels {
  cx: number;
  cy: number;
  total: number;
  /**
   * False when there are no series at all; `sectors` is then empty too.
   */
  isEmpty: boolean;
  sectors: DonutSector[];
}

/** Everything that is drawn of a donut. Labels are in chart coordinates. */
export const donutGeometry = memoByRenderModel((model): DonutGeometry => {
  const { cx, cy, radius } = donutLayout(model, model);
  const { slices, total, isEmpty } = donutSlices(model);
  // The hole is limited to 90 percent, so it stays smaller than the donut: a radius of 100 with a
  // hole of 60 percent gives an inner radius of 60.
  const ring = { outerRadius: radius, innerRadius: (radius * donutHolePercent(model.spec)) / 100 };
  // d3's default accessors read `startAngle` and `endAngle` straight from the slice. Both count
  // clockwise from 12 o'clock, so no conversion is needed. The path is centred on 0,0.
  const path = arc<DonutSlice>()
    .innerRadius(ring.innerRadius)
    .outerRadius(ring.outerRadius)
    .cornerRadius(Math.max(0, model.spec.cornerRadius ?? 0));

  // An exploded slice moves along its middle angle: with a radius of 100 and a middle angle of a
  // quarter turn it goes 10 to the right. Slices of an empty donut stay in the ring whatever their
  // settings.
  const shiftOf = ({ key, midAngle }: DonutSlice): Point =>
    !isEmpty && model.spec.points?.[key]?.exploded
      ? pointAtAngle(midAngle, EXPLODE_SHARE * radius)
      : { x: 0, y: 0 };
  const sectors = slices.map((slice): DonutSector => {
    const { fill, outline } = markPaint(model, slice.series, 0, slice.key);
    return {
      ...slice,
      d: path(slice) ?? "",
      fill: isEmpty ? EMPTY_SLICE_FILL : fill,
      pattern: isEmpty ? undefined : fillPatternOf(model.spec, slice.series.id, 0),
      outline,
      shift: shiftOf(slice),
    };
  });
  // Labels need the shifted centre in chart coordinates; the sectors carry only `shift`, because
  // their group already stands at `cx`, `cy`.
  const centreOf = (slice: DonutSlice) => {
    const { x, y } = shiftOf(slice);
    return { x: cx + x, y: cy + y };
  };
  return { cx, cy, ...ring, total, isEmpty, sectors, ...donutLabels(model, ring, centreOf) };
});

export function paintDonut(marks: ChartLayer, model: RenderModel) {
  const { cx, cy, outerRadius, innerRadius, sectors, callouts, values, names } = donutGeometry(model);
  const group = ensureLayerGroup(marks, "pv-pie-group")
    .attr("transform", translation({ x: cx, y: cy }))
    .attr("data-pv-r", outerRadius)
    .attr("data-pv-inner", innerRadius);
  joinByKey(group, "path.pv-pie-slice", sectors, (sector) => {
    const { shift, outline, pattern, fill } = sector;
    return {
      d: sector.d,
      transform: shift.x !== 0 || shift.y !== 0 ? translation(shift) : null,
      fill: pattern ? patternFill(marks.node(), pattern, fill) : fill,
      stroke: outline?.color || "none",
      "stroke-width": outline?.width ?? 0,
      "stroke-dasharray": dashArray(outline),
      "data-pv-angles": `${sector.startAngle},${sector.endAngle}`,
      "data-pv-shift": `${shift.x},${shift.y}`,
      [GRAPHIC_ID_ATTRIBUTE]: graphicId.mark("pie", sector.series.id, 0),
    };
  });
  // Callout points are in chart coordinates but the group is translated, so the centre is taken
  // off again: with `cx` at 200, an x of 320 is written as 120.
  joinByKey(group, "polyline.pv-pie-leader", callouts, ({ points }) => ({
    points: points.map(({ x, y }) => `${x - cx},${y - cy}`).join(" "),
    fill: "none",
    stroke: inkOn(model.ground, "#666"),
    "stroke-width": 1,
  }));
  drawCentreText(group, model);

  // Ghosts are crowded values without an offset of their own. They are split off here so that they
  // are not drawn as normal labels as well.
  const ghosts = values.filter(({ ghost }) => ghost);
  drawGhostLabels(marks, "pv-pie-ghosts", "pv-pie-ghost", ghosts);
  const shown = values.filter(({ ghost }) => !ghost);
  joinLabelGroups(marks, "pv-pie-labels", "pv-pie-label", shown, model.ground);
  joinLabelGroups(marks, "pv-pie-name-labels", "pv-pie-name-label", names, model.ground);
}

interface CentreLine {
  text: string;
  y: number;
  size: number;
  weight: "bold" | "normal";
}

function drawCentreText(group: ChartLayer, model: RenderModel) {
  // The lines are built anew on each paint, so the old ones must go first or they would pile up.
  group.selectAll("text.pv-pie-center").remove();
  for (const { text, y, size, weight } of centreLines(model)) {
    const element = createSvgElement("text", {
      class: "pv-pie-center",
      y,
      "text-anchor": "middle",
      "dominant-baseline": "middle",
      "font-size": size,
      "font-weight": weight,
      "font-family": DEFAULT_FONT_FAMILY,
      fill: model.spec.donut?.centerLabel?.color || inkOn(model.ground, CENTRE_COLOR),
    });
    element.textContent = text;
    group.node()?.append(element);
  }
}

/** A label of the user's own replaces the computed text. Both need a hole. */
function centreLines(model: RenderModel): CentreLine[] {
  const { innerRadius, sectors, total } = donutGeometry(model);
  const { centerLabel, centerText } = model.spec.donut ?? {};
  if (innerRadius <= 0) return [];
  if (!centerLabel?.value) {
    const text = donutCenterText(centerText, sectors, total, inferColumnFormat(model.table));
    return text === undefined ? [] : [{ text, y: 0, size: CENTRE_FONT_SIZE, weight: "bold" }];
  }
  // The size follows the hole between 10 and 40: an inner radius of 50 gives 35. With a caption
  // the value moves up to -7, and the caption stands at 21 in size 12.25.
  const size = Math.max(10, Math.min(40, 0.7 * innerRadius));
  const caption = centerLabel.caption?.trim();
  const value: CentreLine = { text: centerLabel.value, y: caption ? -0.2 * size : 0, size, weight: "bold" };
  if (!caption) return [value];
  return [value, { text: caption, y: 0.6 * size, size: Math.max(7, 0.35 * size), weight: "normal" }];
}

/** The total of figures with this format, or the share of the largest slice. */
export function donutCenterText(
  mode: DonutSpec["centerText"],
  slices: readonly Pick<DonutSlice, "share">[],
  total: number,
  format?: NumberFormat,
): string | undefined {
  // Totals in a percent format are fractions, so 0.42 is passed on as 42 and gets a percent sign.
  if (mode === "total")
    return isPercentFormat(format) ? `${compactTotal(100 * total)}%` : compactTotal(total);
  if (mode !== "pct") return undefined;
  // The leading 0 keeps an empty list from giving minus infinity. A largest share of 0.456 reads
  // 46%.
  return `${Math.round(100 * Math.max(0, ...slices.map(({ share }) => share)))}%`;
}

/** A number short enough for the hole of a donut. */
export function compactTotal(value: number): string {
  if (!Number.isFinite(value)) return "0";
  // Millions must be tested before thousands, because they pass both tests. The sign is ignored,
  // so -2500 is shortened like 2500.
  if (Math.abs(value) >= 1_000_000) return `${fixedText(value / 1_000_000, 1, false)}M`;
  if (Math.abs(value) >= 1000) return `${fixedText(value / 1000, 1, false)}k`;
  return String(roundFigure(value, 2));
}
