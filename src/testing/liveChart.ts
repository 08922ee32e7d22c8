// A drawn chart that property panels can edit, without the chart editor around it.
import { Listeners } from "../base/listeners";
import { plainCopy } from "../base/plainCopy";
import { withoutTransitions } from "../chart/draw/transitions";
import { modelAccess } from "../chartEditor/properties/modelAccess";
import type { EditorNode } from "../chartToolbar/properties/editorContext";
import { contextForPath } from "../chartToolbar/properties/modelTyping";
import type { GraphicContext, ModelPath } from "../chartView/chartViewState";
import { createChartView } from "../chartView/createChartView";
import type { ChartModel } from "../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../kernel/model/palette";

export interface ChartPart {
  /** Such as "AxisSpec y". */
  readonly name: string;
  readonly node: EditorNode;
  /** Id of the drawn part; absent for settings of the whole chart. */
  readonly graphicId?: string;
}

export function liveChart(container: HTMLElement, start: ChartModel, size = { width: 720, height: 420 }) {
  const view = createChartView(container, size);
  const contexts = new Map<string, GraphicContext>();
  const onRender = new Listeners("Live chart");
  const document = {
    drawn: start,
    edit(change: (draft: ChartModel) => void) {
      const draft = plainCopy(document.drawn);
      change(draft);
      show(draft);
    },
  };
  const selection: { editPaths: ModelPath[] } = { editPaths: [] };
  const show = (model: ChartModel) => {
    document.drawn = model;
    contexts.clear();
    const { table, spec } = plainCopy(model);
    withoutTransitions(() =>
      view.renderFromModel(table, spec, {
        onGraphicElement: ({ item, context }) => contexts.set(item.id, context),
      }),
    );
    onRender.emit();
  };
  show(start);

  return {
    view,
    document,
    selection,
    contexts,
    onRender,
    show,
    access: modelAccess({ document, editPaths: () => selection.editPaths, palette: () => DEFAULT_PALETTE }),
    /** One part for each panel that the chart has. */
    parts: () => partsOf(document.drawn, contexts),
  };
}

function partsOf(model: ChartModel, contexts: ReadonlyMap<string, GraphicContext>): ChartPart[] {
  const parts = new Map<string, ChartPart>();
  const add = (name: string, node: EditorNode, graphicId?: string) =>
    parts.has(name) || parts.set(name, { name, node, graphicId });
  for (const [id, context] of contexts) {
    // An automatic connector has no settings until the editor makes it one of the user's.
    if (context.path.at(-1) === "annotations") continue;
    add(partName(model, context), context, id);
    const group = context.focusGroup && { ...context, ...context.focusGroup };
    if (group) add(partName(model, group), group, id);
  }
  add("Chart text", contextForPath(model, ["spec", "text"]));
  if (model.spec.gantt) add("GanttCalendar", contextForPath(model, ["spec", "gantt", "calendar"]));
  return [...parts.values()];
}

/** Parts of one type differ by their axis, their kind of label, their shape or the kind of their cell. */
function partName(
  { table, spec }: ChartModel,
  { type, path, selectionGroup, seriesIndex = -1, categoryIndex }: GraphicContext,
): string {
  const seriesId = table.series[seriesIndex]?.id;
  const details = [
    /^(label|axis):/.test(selectionGroup) && selectionGroup.replace(/^\w+:/, ""),
    type === "Label" && path[1] === "labels" && path.length === 3 && "all",
    type.endsWith("Spec") && spec.series?.[seriesId]?.shape,
    type === "GanttTextCell" && spec.gantt?.cellKinds?.[`${seriesId}:${categoryIndex}`],
  ];
  return [type, ...details.filter(Boolean)].join(" ");
}
