import { type AxisBreakEdge, axisBreakDragGeometry } from "../../chartView/drag/axisBreakEdges";
import { renderAxisBreakHandle } from "../../chartView/overlay/axisBreakHandle";
import {
  type AxisBreakEntry,
  axisBreakCandidates,
  axisBreakEntries,
  dragAxisBreakEdge,
} from "../../kernel/values/axisBreakValues";
import type { ClientPoint, Drag, EditorCore } from "../core/editorCore";
import { focusedAnnotationIndex, onlySelected } from "../core/selectedParts";
import { annotationDeletion } from "../selection/deletion";
import { beginLiveEdit, HandleDrags, travelSince } from "./handleDrag";

export function axisBreakHandle(core: EditorCore): () => void {
  const { view } = core.stage.chart;
  const drags = new HandleDrags(core);
  const onPointerDown = (edge: AxisBreakEdge["edge"], press: PointerEvent) =>
    drags.track(press, () => beginAxisBreakDrag(core, edge, press, draw));
  function draw(ghostAlong?: number) {
    const selected = selectedAxisBreak(core);
    const geometry = selected && axisBreakDragGeometry(view, selected.breakIndex);
    renderAxisBreakHandle(
      view,
      geometry ? { ...geometry, dragging: drags.isRunning, ghostAlong, onPointerDown } : null,
    );
  }
  return () => draw();
}

function selectedAxisBreak({ selection, document }: EditorCore): AxisBreakEntry | undefined {
  const selected = onlySelected(selection) && focusedAnnotationIndex(selection);
  return axisBreakEntries(document.drawn.spec).find(({ index }) => index === selected);
}

/** Pulling an edge away from the cut brings hidden values back. A break that hides nothing more is deleted. */
function beginAxisBreakDrag(
  core: EditorCore,
  edge: AxisBreakEdge["edge"],
  press: ClientPoint,
  drawGhost: (along?: number) => void,
): Drag | undefined {
  const { stage, document } = core;
  const selected = selectedAxisBreak(core);
  const geometry = selected && axisBreakDragGeometry(stage.chart.view, selected.breakIndex);
  if (!selected || !geometry) return undefined;
  const { annotation, index } = selected;
  const { valuePerAlongPx, bandPx, stubPx } = geometry;
  const along = geometry.horizontal ? "x" : "y";
  const field = (edge === "lo") === valuePerAlongPx < 0 ? "to" : "from";
  const grabbed = Math[field === "to" ? "max" : "min"](annotation.from, annotation.to);
  const { table, spec } = document.drawn;
  const stops = axisBreakCandidates(spec, table, annotation.axis ?? "y", index) ?? [];
  const edit = beginLiveEdit(core);
  let isClosed = false;
  return {
    move(to, event) {
      const travel = travelSince(stage, press, to)[along];
      const value = grabbed - travel * valuePerAlongPx;
      const { collapsed, ...range } =
        Math.abs(travel) < 0.5
          ? { collapsed: false }
          : dragAxisBreakEdge(stops, annotation, field, value, Math.abs(valuePerAlongPx), bandPx, stubPx);
      isClosed = collapsed;
      edit.show(({ annotations }) => annotations?.splice(index, 1, { ...annotation, ...range }));
      drawGhost(stage.clientToChart(event)?.[along]);
    },
    drop() {
      if (isClosed) annotationDeletion(core)?.();
      edit.commit();
    },
    cancel: edit.cancel,
  };
}
