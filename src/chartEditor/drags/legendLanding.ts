import type { Rect } from "../../base/rect";
import type { LegendGroupBox } from "../../chartView/drag/legendBoxes";
import { type LegendDrop, legendDrop, legendSurroundings } from "../../chartView/drag/legendDrop";
import { plotBox } from "../../chartView/drag/plotRect";
import { renderLegendDock } from "../../chartView/overlay/legendDock";
import type { DetachedLegendRect } from "../../kernel/model/chartModel";
import type { Stage } from "../core/editorCore";
import { clampRectInto } from "../core/frame/frameGeometry";
import { mountToHost } from "../core/hostView";
import type { Editor } from "../editor";

/** The place where a legend is dropped: an edge of the plot, or a free place in the host's units. */
export interface LegendLanding {
  dock?: LegendDrop["dock"];
  detached?: DetachedLegendRect;
}

export interface LegendDock {
  /** Shows where a legend that is dragged to this box would land. */
  show(box: Rect): LegendLanding;
  hide(): void;
}

/** Starts one drag: of a legend group or, without one, of a series label that starts a new group. */
export function openLegendDock(
  { core: { stage }, options, bar }: Editor,
  group?: LegendGroupBox,
): LegendDock | undefined {
  const { chart } = stage;
  const surroundings = legendSurroundings(chart.view, group?.id);
  if (!surroundings) return undefined;
  const plot = plotBox(surroundings.scales.plot);
  return {
    show(box) {
      const drop = legendDrop(surroundings, box, options.featureFlags?.detachedLegend === true);
      const { dock } = drop;
      const floating = dock ? undefined : floatingPlace(stage, drop.ghost, group?.spillPx ?? 0);
      const [frame, canvas] = [chart.getContentBounds(), drop.canvas].map(chart.rectFromHint);
      renderLegendDock(chart.view, {
        ...drop,
        plot,
        leaving: group?.id,
        arrow: dock?.arrow,
        ...(floating && { ghost: floating.ghost, ghostRotation: -stage.box.getRotation() }),
      });
      if (frame && canvas) bar.shiftCluster(canvas.right - frame.right, canvas.bottom - frame.bottom);
      return { dock, detached: floating?.detached };
    },
    hide() {
      renderLegendDock(chart.view, null);
      bar.shiftCluster(0, 0);
    },
  };
}

/** Keeps a floating legend on the slide. The returned ghost shows where it will be. */
function floatingPlace(
  stage: Stage,
  ghost: Rect,
  spillPx: number,
): { ghost: Rect; detached: DetachedLegendRect } | undefined {
  const { hostView, scale } = stage;
  const corner = stage.chartToHost(ghost);
  if (!corner) return undefined;
  const size = mountToHost(
    { ...ghost, width: (ghost.width + spillPx) * scale, height: ghost.height * scale },
    hostView,
  );
  const wanted = { ...corner, width: Math.ceil(size.width), height: Math.ceil(size.height) };
  const kept = clampRectInto(wanted, mountToHost(stage.box.getBounds(), hostView));
  const placed = { x: Math.round(kept.x), y: Math.round(kept.y) };
  const landed = stage.hostToChart(placed) ?? ghost;
  return {
    ghost: { ...ghost, x: landed.x, y: landed.y },
    detached: { xPx: placed.x, yPx: placed.y, width: wanted.width, height: wanted.height },
  };
}
