// Draws a Gantt chart. `layoutGantt.ts` places rows, columns and timeline, `ganttScene.ts` adds the styles, and the
// functions listed in `ganttShapes` below turn them into `GanttShape` records, in px from the chart's left edge and
// from the bottom of its title. `ganttLabels.ts` computes the labels that can be moved; they are drawn last, over all
// shapes.
// A new part is a function that returns shapes, put into `ganttShapes` where it belongs in painting order.

import { select } from "d3-selection";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { ownerSvgOf } from "../draw/svgElements";
import type { RenderModel } from "../layout/renderModel";
import { attachGanttCrosshair } from "./ganttCrosshair";
import { attachGanttDrag } from "./ganttDrag";
import { registerGanttLayout } from "./ganttHit";
import { paintGanttLabels } from "./ganttLabels";
import { ganttMarks } from "./ganttMarks";
import { type GanttScene, ganttScene } from "./ganttScene";
import { type GanttShape, joinShapes } from "./ganttShapes";
import { itemShapes } from "./paintGanttBars";
import { footerMilestoneShapes, laneBracketShapes, rowBracketShapes } from "./paintGanttRanges";
import { cornerShapes, dividerShape, rowShades, rowShapes, textColumnShapes } from "./paintGanttTable";
import {
  horizonShapes,
  scaleShapes,
  separatorShapes,
  shadeEdges,
  shadeShapes,
  timelineArea,
  weekendShapes,
} from "./paintGanttTimeline";

/** Draws everything of a Gantt chart but the labels that can be moved. */
export function paintGantt(marks: ChartLayer, model: RenderModel) {
  const group = ensureLayerGroup(marks, "pv-gantt-group");
  const scene = ganttScene(model);
  joinShapes(group, scene ? ganttShapes(scene) : []);
  if (!scene) return;
  const { layout, captionTop } = scene;
  group.attr("transform", captionTop ? `translate(0,${captionTop})` : null);
  registerGanttLayout(ownerSvgOf(marks.node()), { layout, captionTop });
  attachGanttCrosshair(group, scene);
  attachGanttDrag(group, {
    chart: scene,
    repaint: () => {
      paintGantt(marks, model);
      paintGanttLabels(overlaysOf(marks), model);
    },
  });
}

/** The layer that the labels stand in, beside that of the marks. */
const overlaysOf = (marks: ChartLayer): ChartLayer =>
  select(marks.node()?.parentElement ?? null).select<SVGGElement>("g.pv-overlays");

/** Later shapes lie on top. */
function ganttShapes(scene: GanttScene): GanttShape[] {
  const marks = ganttMarks(scene);
  return [
    timelineArea(scene),
    ...rowShades(scene),
    ...weekendShapes(scene),
    ...shadeShapes(scene),
    ...rowShapes(scene),
    ...textColumnShapes(scene),
    ...separatorShapes(scene),
    ...shadeEdges(scene),
    ...scaleShapes(scene),
    ...cornerShapes(scene),
    dividerShape(scene),
    ...itemShapes(scene, marks),
    ...rowBracketShapes(scene, marks),
    ...footerMilestoneShapes(scene),
    ...laneBracketShapes(scene),
    ...horizonShapes(scene),
  ];
}
