// Labels, annotations, legends and captions are moved by dragging them. Each `begin…Drag` function asks the chart view
// for the possible places, lets it draw a preview on every move, and writes the document once, at the drop.

import type { Point } from "../../base/rect";
import type { Drag } from "../core/editorCore";
import type { Editor } from "../editor";
import type { PointerInput } from "../input/rules";
import { beginAnnotationLabelDrag, beginAnnotationOffsetDrag } from "./annotation";
import { beginAxisTitleDrag, beginCaptionDrag } from "./caption";
import { beginLabelDrag } from "./label";
import { beginLevelDrag, beginRefLineLabelDrag } from "./lanes";
import { beginLegendDrag } from "./legend";
import { beginRefLineDrag } from "./refLine";
import { beginSeriesLabelDrag } from "./seriesLabel";

type Hit = NonNullable<PointerInput["hit"]>;
type BeginDrag = (from: Point) => Drag | undefined;

const ANNOTATION_LABELS = ".pv-annotation-label, .pv-trendline-label";

export function dragPart(editor: Editor, { event, target, hit }: PointerInput<PointerEvent>): boolean {
  const begin = hit && dragOf(editor, hit, target.closest(ANNOTATION_LABELS) !== null);
  if (begin) beginDragTracking(editor, event, begin);
  return begin !== undefined;
}

/** The cross on the ring of a selected label drags it as the label itself does. */
export function moveCrossGrip(editor: Editor, hit: Hit) {
  const hasCross = ["valueLabel", "sliceName", "seriesLabel", "legendEntry"].includes(hit.part.kind);
  const begin = hasCross ? dragOf(editor, hit) : undefined;
  return begin && { onMove: (press: PointerEvent) => beginDragTracking(editor, press, begin) };
}

function dragOf(editor: Editor, { id, part }: Hit, isOnLabel = false): BeginDrag | undefined {
  const { core } = editor;
  switch (part.kind) {
    case "valueLabel":
    case "sliceName":
      return (from) => beginLabelDrag(core, id, from);
    case "gantt":
      if (part.part !== "shadeLabel" && part.part !== "footerLabel") return undefined;
      return (from) => beginLabelDrag(core, id, from);
    case "seriesLabel":
    case "legendEntry":
      return (from) => beginSeriesLabelDrag(editor, part.seriesId, from);
    case "legendGroup":
      return (from) => beginLegendDrag(editor, part.groupId, from);
    case "caption":
      return () => beginCaptionDrag(core, part.caption);
    case "axisTitle":
      return () => beginAxisTitleDrag(core, part.axis);
    case "annotation":
      return annotationDragOf(editor, part.index, part.piece, isOnLabel);
    default:
      return undefined;
  }
}

function annotationDragOf(
  { core }: Editor,
  index: number,
  piece: string,
  isOnLabel: boolean,
): BeginDrag | undefined {
  if (isOnLabel && !piece.startsWith("level")) return (from) => beginAnnotationLabelDrag(core, index, from);
  const annotation = core.document.drawn.spec.annotations?.[index];
  switch (annotation?.type) {
    case "delta":
    case "cagr":
      return (from) => beginAnnotationOffsetDrag(core, index, from);
    case "level":
      return () => beginLevelDrag(core, index);
    case "refLine":
      return () => (piece.startsWith("label") ? beginRefLineLabelDrag : beginRefLineDrag)(core, index);
    case "connector":
    case "trendline":
    case "axisBreak":
      return undefined;
    default:
      annotation satisfies undefined;
      return undefined;
  }
}

/** While a part is dragged, the frame doesn't cut off what stands outside it: the part, its slots, a tooltip. */
function beginDragTracking({ core }: Editor, press: PointerEvent, begin: BeginDrag) {
  const { stage } = core;
  core.gestures.track(press, (from) => {
    core.flush();
    stage.chart.settle();
    const drag = begin(from);
    if (!drag) return undefined;
    stage.setOverhang("candidateDots", true);
    const ending = (end: () => void) => () => {
      stage.setOverhang("candidateDots", false);
      end();
    };
    return { ...drag, drop: ending(drag.drop), cancel: ending(drag.cancel) };
  });
}
