import { deltaBetween, movedBy, type Point } from "../../base/rect";
import { type LegendGroupBox, legendDragInfo } from "../../chartView/drag/legendBoxes";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { legendGroups, putLegendGroup, relocateLegendGroup } from "../../kernel/model/legendGroups";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import type { Drag } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";
import type { Editor } from "../editor";
import { type LegendLanding, openLegendDock } from "./legendLanding";

/** Moves a legend to another edge of the plot, onto the slide, or back. */
export function beginLegendDrag(editor: Editor, groupId: string, from: Point): Drag | undefined {
  const { core } = editor;
  const group = legendDragInfo(core.stage.chart.view)?.groups.find(({ id }) => id === groupId);
  const dock = group && openLegendDock(editor, group);
  if (!dock) return undefined;
  let landing: LegendLanding = {};
  return {
    move(to) {
      landing = dock.show(movedBy(group.box, deltaBetween(from, to)));
    },
    drop() {
      dock.hide();
      if (landing.dock || landing.detached) commitDragDrop(core, (spec) => moveLegend(spec, group, landing));
    },
    cancel: dock.hide,
  };
}

function moveLegend(
  spec: ChartSpec,
  { id, box, seriesIds }: LegendGroupBox,
  { dock, detached }: LegendLanding,
) {
  const group = legendGroups(spec).find((each) => each.id === id);
  if (!group) return;
  putLegendGroup(spec, { ...relocateLegendGroup(group, dock, box), ...(detached && { detached }) });
  // A legend also lists the series whose names don't fit beside the plot. A group that no series refers to isn't kept.
  setSeriesLabelPlace(spec, seriesIds, "legend", id);
}
