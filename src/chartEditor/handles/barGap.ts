import { extentOf, type Point, unionExtent } from "../../base/rect";
import { isHorizontalChart, pointAcrossAxes } from "../../chart/layout/barGeometry";
import type { ChartScales } from "../../chart/layout/renderModel";
import { type BarGroupExtent, barGroupExtents } from "../../chartView/drag/barExtents";
import {
  barHalfWidth,
  gapRatioFromPointer,
  gapRatioToGapWidth,
  gapWidthToGapRatio,
  roundGapWidth,
} from "../../chartView/drag/barGap";
import {
  type BarGapGrip,
  type BarGapPreview,
  renderBarGapHandle,
} from "../../chartView/overlay/barGapHandle";
import type { ChartType } from "../../kernel/model/chartModel";
import { barRatios } from "../../kernel/values/barRatios";
import { detectPlatform } from "../../ui/platform";
import type { Drag, EditorCore } from "../core/editorCore";
import { updateSpec } from "../core/edits";
import { isShape } from "../selection/focusTargets";
import { HandleDrags, showTooltip } from "./handleDrag";

const TYPES: readonly ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar", "waterfall"];
const SAME_RATIO = 0.0001;

/** The group of bars that the selected ones belong to. */
interface BarColumn {
  scales: ChartScales;
  categoryIndex: number;
  /** Position of the grips along the value axis. */
  valuePx: number;
  gapRatio: number;
  /** The width of a group in bar widths. */
  barsPerGap: number;
}

export function barGapHandle(core: EditorCore): () => void {
  const { stage, document, gestures } = core;
  const drags = new HandleDrags(core);
  let isHinting = false;
  const hint = (at?: Point, lines?: string[]) => {
    if (at || isHinting) showTooltip(stage, at, lines);
    isHinting = at !== undefined;
  };
  return () => {
    if (drags.isRunning) return;
    hint();
    const column = selectedBarColumn(core);
    if (!column) return renderBarGapHandle(stage.chart.view, null);
    const lines = gapLines(column, column.gapRatio, document.drawn.spec.bars?.gapWidth === undefined);
    renderBarGapHandle(stage.chart.view, {
      grips: barGapGrips(column, column.gapRatio),
      horizontal: isHorizontalChart(column.scales),
      previews: [],
      onPointerDown: (_, press) => drags.track(press, (from) => beginBarGapDrag(core, from)),
      onHover: (_, event) =>
        gestures.isDragging || hint(event ? stage.clientToChart(event) : undefined, lines),
    });
  };
}

/** Outlines show the new width of all groups; the bars get it at the drop. */
function beginBarGapDrag(core: EditorCore, from: Point): Drag | undefined {
  const { stage } = core;
  const column = selectedBarColumn(core);
  if (!column) return undefined;
  const { scales, categoryIndex, barsPerGap } = column;
  const horizontal = isHorizontalChart(scales);
  const extents = barGroupExtents(stage.chart.view, horizontal);
  let { gapRatio } = column;
  const draw = (pointer: Point) => {
    const previews = [...extents].map(([index, extent]) => barGapPreview(column, gapRatio, index, extent));
    renderBarGapHandle(stage.chart.view, {
      grips: barGapGrips(column, gapRatio),
      horizontal,
      previews,
      dragging: true,
    });
    showTooltip(stage, pointer, gapLines(column, gapRatio, false));
  };
  draw(from);
  return {
    move(to, { ctrlKey, metaKey }) {
      const wanted = gapRatioFromPointer(
        horizontal ? to.y : to.x,
        scales.xCat(categoryIndex),
        scales.xCatBandwidth(),
      );
      const width = roundGapWidth(gapRatioToGapWidth(wanted, barsPerGap), ctrlKey || metaKey);
      gapRatio = gapWidthToGapRatio(width, barsPerGap);
      draw(to);
    },
    drop() {
      showTooltip(stage);
      if (Math.abs(gapRatio - column.gapRatio) <= SAME_RATIO) return;
      updateSpec(core, (spec) => {
        spec.bars = { ...spec.bars, gapWidth: gapPercent(column, gapRatio) };
      });
    },
    cancel: () => showTooltip(stage),
  };
}

/** Nothing unless all that is selected are marks of one category. */
function selectedBarColumn({ selection: { focused }, stage: { chart } }: EditorCore): BarColumn | undefined {
  const { renderModel: model, scales } = chart.view;
  const categoryIndex = focused[0]?.context.categoryIndex;
  if (!model || !scales || !TYPES.includes(model.spec.type) || categoryIndex === undefined) return undefined;
  if (!focused.every(({ context }) => isShape(context) && context.categoryIndex === categoryIndex))
    return undefined;
  const drawn = unionExtent(focused.flatMap(({ id }) => chart.localRectsForId(id)).map(extentOf));
  if (!drawn) return undefined;

  const zero = scales.toPixel(0, 0);
  const [low, high] = isHorizontalChart(scales) ? [drawn.minX, drawn.maxX] : [drawn.minY, drawn.maxY];
  const ratios = barRatios(model.spec, model.series.length);
  const bar = model.spec.type === "clusteredBar" ? ratios.clusterBarRatio : ratios.singleBarRatio;
  return {
    scales,
    categoryIndex,
    valuePx: Math.abs(high - zero) > Math.abs(low - zero) ? high : low,
    gapRatio: ratios.categoryGapRatio,
    barsPerGap: bar > 0 ? ratios.clusterSpanRatio / bar : 1,
  };
}

function barGapGrips({ scales, categoryIndex, valuePx }: BarColumn, gapRatio: number): BarGapGrip[] {
  const centre = scales.xCat(categoryIndex);
  const half = barHalfWidth(scales.xCatBandwidth(), gapRatio);
  return [
    { side: "lo", ...pointAcrossAxes(scales, centre - half, valuePx) },
    { side: "hi", ...pointAcrossAxes(scales, centre + half, valuePx) },
  ];
}

function barGapPreview(
  { scales, categoryIndex }: BarColumn,
  gapRatio: number,
  index: number,
  { min, max }: BarGroupExtent,
): BarGapPreview {
  const half = barHalfWidth(scales.xCatBandwidth(), gapRatio);
  const { x: width, y: height } = pointAcrossAxes(scales, 2 * half, max - min);
  const corner = pointAcrossAxes(scales, scales.xCat(index) - half, min);
  return { key: String(index), ...corner, width, height, active: index === categoryIndex };
}

const gapPercent = ({ barsPerGap }: BarColumn, gapRatio: number) =>
  Math.round(gapRatioToGapWidth(gapRatio, barsPerGap) * 100);

const gapLines = (column: BarColumn, gapRatio: number, isDefault: boolean) => [
  `Column Width (${isDefault ? "Default " : ""}${gapPercent(column, gapRatio)}% Gap)`,
  `(Hold the ${detectPlatform() === "mac" ? "Command" : "Ctrl"} key for finer control)`,
];
