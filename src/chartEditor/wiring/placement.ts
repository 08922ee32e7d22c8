import { clamp } from "../../base/clamp";
import type { ChartAccess } from "../../chartToolbar/commands/chartAccess";
import { PlacementController } from "../../chartToolbar/commands/placementController";
import {
  type Anchor,
  type ChartSpec,
  isHorizontalSpec,
  isLineSpec,
  type Table,
} from "../../kernel/model/chartModel";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { barRatios } from "../../kernel/values/barRatios";
import { isScatterLike, numberOrNaN } from "../../kernel/values/pointTable";
import type { ClientPoint, EditorCore } from "../core/editorCore";
import { updateSpec } from "../core/edits";
import { placeGantt } from "../gantt/placement";
import type { ClickMemory } from "../selection/clickMemory";

export const chartAccess = (core: EditorCore): ChartAccess => ({
  getSpec: () => core.document.drawn.spec,
  getTable: () => core.document.drawn.table,
  updateSpec: (change) => updateSpec(core, change),
});

/** The controller that turns clicks into annotations while a tool is armed. */
export function createPlacement(core: EditorCore, clicks: ClickMemory): PlacementController {
  const { stage } = core;
  const placement = new PlacementController({
    ...chartAccess(core),
    host: stage.root,
    convertClickToValue(clientX, clientY) {
      const value = dataPointAt(core, { clientX, clientY })?.value;
      return Number.isFinite(value) ? value : undefined;
    },
    resolveAxisBreakAnchor(clientX, clientY) {
      const at = stage.clientToView({ clientX, clientY });
      return at && stage.chart.resolveAxisBreakClick(at);
    },
    axisBreakStubPx: (from, to) => stage.chart.axisBreakStubPx(from, to),
    anchorFromClientPoint: (point) => anchorFromClientPoint(core, point),
    placeGantt(tool, clientX, clientY) {
      if (placeGantt(core, tool, { clientX, clientY })) clicks.lastGanttPlacementAt = performance.now();
    },
  });
  core.on("rendered", () => placement.refresh());
  core.signal.addEventListener("abort", () => placement.dispose());
  return placement;
}

function dataPointAt({ stage, document }: EditorCore, point: ClientPoint) {
  const at = stage.clientToView(point);
  if (!at) return undefined;
  const [first, second] = stage.chart.convertFromPixel({}, at);
  return isHorizontalSpec(document.drawn.spec)
    ? { category: second, value: first }
    : { category: first, value: second };
}

/** The top of the nearest category; in a line chart, of the nearest line there, and among clustered bars of the nearest. */
function anchorFromClientPoint(core: EditorCore, point: ClientPoint): Anchor | undefined {
  const { table, spec } = core.document.drawn;
  const at = dataPointAt(core, point);
  if (isScatterLike(spec.type) || !at || !Number.isFinite(at.category)) return undefined;
  const categoryIndex = clamp(Math.round(at.category), 0, Math.max(0, table.categories.length - 1));
  const seriesId = isLineSpec(spec)
    ? nearestSeriesIdAtCategory(table, categoryIndex, at.value)
    : nearestBarSeriesId(table, spec, at.category - categoryIndex);
  return { categoryIndex, at: "top", ...(seriesId !== undefined && { seriesId }) };
}

/** `offset` is the distance from the middle of the category, as a share of its width. */
function nearestBarSeriesId({ series }: Table, spec: ChartSpec, offset: number): string | undefined {
  if (spec.type !== "clusteredBar") return undefined;
  const share = 0.5 + offset / barRatios(spec, series.length).clusterSpanRatio;
  const nearest = series[clamp(Math.floor(share * series.length), 0, series.length - 1)];
  // Clusters keep a place for a line, too.
  return nearest && seriesShape(spec, nearest.id) !== "line" ? nearest.id : undefined;
}

function nearestSeriesIdAtCategory(table: Table, categoryIndex: number, value: number): string | undefined {
  let nearest: { id?: string; distance: number } = { distance: Number.POSITIVE_INFINITY };
  table.series.forEach(({ id }, row) => {
    const distance = Math.abs(numberOrNaN(table.values[row]?.[categoryIndex]) - value);
    if (distance < nearest.distance) nearest = { id, distance };
  });
  return nearest.id;
}
