import { isHorizontalChart, pointAcrossAxes } from "../../chart/layout/barGeometry";
import type { ChartScales, RenderModel, ValueDomain } from "../../chart/layout/renderModel";
import { dataRange } from "../../chart/layout/valueDomain";
import { axisDomainFromGrip, type ValueAxisEnd } from "../../chartView/drag/axisDomain";
import { renderValueAxisHandle, type ValueAxisHandleInput } from "../../chartView/overlay/valueAxisHandle";
import type { ChartModel, ChartType } from "../../kernel/model/chartModel";
import { labelKindFormat, resolveNumberFormat } from "../../kernel/model/inheritedFormat";
import { formatFigure, roundTo } from "../../kernel/model/numberFormat";
import { axisBreaksOn } from "../../kernel/values/axisBreakValues";
import type { Drag, EditorCore } from "../core/editorCore";
import { updateSpec } from "../core/edits";
import { isShape } from "../selection/focusTargets";
import { HandleDrags, showTooltip } from "./handleDrag";

const TYPES: readonly ChartType[] = ["stackedBar", "clusteredBar", "waterfall", "line"];
const DISTANCE_FROM_PLOT_PX = 12;
/** Distance from the middle of a grip to its edge. */
const GRIP_REACH_PX = 10;

export function valueAxisHandle(core: EditorCore): () => void {
  const { view } = core.stage.chart;
  const drags = new HandleDrags(core);
  const draw = (handles: ValueAxisHandleInput["handles"], scales: ChartScales) =>
    renderValueAxisHandle(view, {
      handles,
      horizontal: isHorizontalChart(scales),
      onPointerDown: (end, press) => drags.track(press, () => beginValueAxisDrag(core, end, draw)),
    });
  return () => {
    if (drags.isRunning) return;
    const scales = offersValueAxisGrips(core) && !drags.isOtherRunning && view.scales;
    if (scales) draw(valueAxisGrips(scales, domainOf(scales)), scales);
    else renderValueAxisHandle(view, null);
  };
}

/** The client y at which the grips under a horizontal chart end; nothing while there are none. */
export function valueAxisGripsEnd(core: EditorCore): number | undefined {
  const { chart } = core.stage;
  const scales = chart.view.scales;
  if (!scales || !isHorizontalChart(scales) || !offersValueAxisGrips(core)) return undefined;
  const y = scales.plot.bottom + DISTANCE_FROM_PLOT_PX + GRIP_REACH_PX;
  return chart.rectFromHint({ x: scales.plot.left, y, width: 0, height: 0 })?.y;
}

const offersValueAxisGrips = ({ document: { drawn }, selection: { focused } }: EditorCore) =>
  TYPES.includes(drawn.spec.type) &&
  axisBreaksOn(drawn.spec).length === 0 &&
  focused.length > 0 &&
  focused.every(({ context }) => isShape(context));

/** Only the grips move during the drag; the chart gets its new axis at the drop. */
function beginValueAxisDrag(
  core: EditorCore,
  end: ValueAxisEnd,
  draw: (handles: ValueAxisHandleInput["handles"], scales: ChartScales) => void,
): Drag | undefined {
  const { stage, document } = core;
  const { scales, renderModel } = stage.chart.view;
  if (!scales || !renderModel) return undefined;
  const domain = domainOf(scales);
  const range = scales.yLeft.range();
  const grabbed = end === "max" ? domain[1] : baseOf(domain);
  let value: number | undefined;
  return {
    move(to) {
      const wanted = axisDomainFromGrip(domain, range, end, grabbed, isHorizontalChart(scales) ? to.x : to.y);
      if (!wanted) return;
      value = allowedAxisEnd(renderModel, wanted, end, Math.abs(range[1] - range[0]));
      draw(valueAxisGrips(scales, end === "max" ? [domain[0], value] : [value, domain[1]], end), scales);
      const name = end === "max" ? "Maximum" : "Minimum";
      showTooltip(stage, to, [`Value Axis ${name}: ${axisValueText(document.drawn, value)}`]);
    },
    drop() {
      showTooltip(stage);
      if (value === undefined) return;
      updateSpec(core, (spec) => {
        spec.axes = { ...spec.axes, y: { ...spec.axes?.y, [end === "max" ? "max" : "min"]: value } };
      });
    },
    cancel: () => showTooltip(stage),
  };
}

/** The grips on an axis that spans `shown`. A dragged one stays with the value that it was grabbed at. */
function valueAxisGrips(scales: ChartScales, shown: ValueDomain, dragged?: ValueAxisEnd) {
  const drawn = domainOf(scales);
  const toPixel = scales.yLeft.copy().domain(shown);
  const across = isHorizontalChart(scales)
    ? scales.plot.bottom + DISTANCE_FROM_PLOT_PX
    : scales.plot.left - DISTANCE_FROM_PLOT_PX;
  const grip = (end: ValueAxisEnd, value: number) => ({
    end,
    ...pointAcrossAxes(scales, across, toPixel(value)),
  });
  return [grip("max", (dragged === "max" ? drawn : shown)[1]), grip("base", baseOf(drawn))];
}

/**
 * Rounds to what one pixel can distinguish, and limits the end so that no data is cut off and the axis doesn't start
 * above 0.
 */
function allowedAxisEnd(
  { table, spec, series }: RenderModel,
  [low, high]: ValueDomain,
  end: ValueAxisEnd,
  lengthPx: number,
): number {
  const [lowest, highest] = dataRange(table, spec, series);
  const limit = end === "max" ? highest : Math.min(0, lowest);
  const [min, max] = end === "max" ? [low, Math.max(high, limit)] : [Math.min(low, limit), high];
  const valuePerPx = (max - min) / Math.max(1, lengthPx) || 1;
  const decimals = Math.max(0, -Math.floor(Math.log10(Math.abs(valuePerPx))));
  const rounded = roundTo(end === "max" ? max : min, decimals);
  const overshoot = end === "max" ? limit - rounded : rounded - limit;
  // Sums of decimals are off in their last binary digits, which cuts nothing off.
  if (overshoot < Math.abs(valuePerPx) * 1e-6) return rounded;
  return roundTo(rounded + (end === "max" ? 1 : -1) * 10 ** -decimals, decimals);
}

function axisValueText({ table, spec }: ChartModel, value: number): string {
  const format = spec.axes?.y?.labels?.format ?? labelKindFormat(spec, "segments");
  return formatFigure(value, resolveNumberFormat(format, table), { forceZero: true });
}

function domainOf({ yLeft }: ChartScales): ValueDomain {
  const [low, high] = yLeft.domain();
  return [low, high];
}

/** On an axis that ends at 0, a grip there would cover the one of the maximum. */
const baseOf = ([low, high]: ValueDomain) => (low <= 0 && high > 0 ? 0 : low);
