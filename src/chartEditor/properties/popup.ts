// The property panel of an editor: docked beside the chart, it shows whatever is selected.

import { drawnGanttScaleKinds } from "../../chart/gantt/ganttHit";
import { graphicId } from "../../chart/graphicId";
import { CompactEditorPopup } from "../../chartToolbar/properties/compactEditorPopup";
import type { EditorNode, PropertyHost } from "../../chartToolbar/properties/editorContext";
import { isLabelFamily, labelNodeParts } from "../../chartToolbar/properties/labelPaths";
import { contextForPath } from "../../chartToolbar/properties/modelTyping";
import type { ModelPath } from "../../chartView/chartViewState";
import type { EditorCore, Step } from "../core/editorCore";
import { recordSpecRecentColor } from "../core/edits";
import { editTarget, labelItemKeyOfPath, multiEditPaths } from "../core/selectedParts";
import { selectAllScope } from "../selection/selectAll";
import { drawnAxisDecimals } from "./axisDecimals";
import { applyColorRange, colorRangeEnds, rampTargets } from "./colorRange";
import { changeFormats } from "./labelFormats";
import { modelAccess } from "./modelAccess";
import { setValueAtPath } from "./modelPaths";

/** Single labels lie at spec.points.KEY.label and spec.labels.items.KEY. */
const LABEL_DEPTH = 4;

export interface PropertyPopup {
  /** Opens the panel for the selection; without one, that of the chart's texts. */
  editFocusedElement(): void;
  /** Moves the keyboard into the open panel. Closing the panel gives it back. */
  focus(): void;
  /** Opens beside the given button, whatever is selected. */
  openGanttCalendarEditor(anchor: HTMLElement): void;
  isOpen(): boolean;
  /** Writes what is being typed into the panel and leaves it open. For `document.modelAfter` only. */
  writeTyping(): void;
  /** The selection stays. Returns false when the panel wasn't open. */
  close(): boolean;
}

export interface PropertyPopupOptions extends Pick<PropertyHost, "getDocumentColors" | "labelInlineEdit"> {
  /** The panel has opened, or shows another selection. */
  onOpen(path: ModelPath): void;
}

export function createPropertyPopup(
  core: EditorCore,
  { onOpen, ...host }: PropertyPopupOptions,
): PropertyPopup {
  const { document, selection, stage } = core;
  const colorRange = createColorRange(core);
  const access = modelAccess({
    document,
    editPaths: cachedEditPaths(core),
    palette: () => stage.palette,
    ground: stage.chart.ground,
  });
  const popup = new CompactEditorPopup({
    ...host,
    ...colorRange,
    ...access,
    onChange(path, value) {
      access.onChange(path, value);
      const ofKind = pathOfLabelKind(core, path);
      if (ofKind) document.edit((draft) => setValueAtPath(draft, ofKind, value));
    },
    onFormatChange(path, change) {
      access.onFormatChange(path, change);
      const ofKind = pathOfLabelKind(core, path);
      if (ofKind) document.edit((draft) => changeFormats(draft, [ofKind], change));
    },
    beginStep: () => document.beginStep(),
    getRecentColors: () => document.drawn.spec.recentColors ?? [],
    onRecordRecentColor: (color) => recordSpecRecentColor(core, color),
    drawnAxisDecimals: (axis) => drawnAxisDecimals(core, axis),
    drawnGanttScales: () => drawnGanttScaleKinds(stage.chart.view.svg),
    resolveLabelFill(path) {
      const key = labelItemKeyOfPath(document.drawn.spec, path);
      const id = key === undefined ? selection.primary?.id : graphicId.labelItem(key);
      return id !== undefined && stage.chart.labelFillActive(id);
    },
  });
  const endColorRange = () => colorRange.onColorRangeSession(false);
  let rebindFrame: number | undefined;
  let showsSelection = true;

  function show(): ModelPath {
    showsSelection = true;
    const node = selectedNode(core);
    const dock = () => ({
      chart: stage.root.getBoundingClientRect(),
      selection: selection.primary && stage.chart.rectForGraphicId(selection.primary.id),
    });
    popup.open(node.path, { context: node, dock, cleanupAnchor: endColorRange });
    return node.path;
  }

  function editFocusedElement() {
    selection.cancelLabelTyping();
    const { focused, primary } = selection;
    if (primary && primary !== focused[0])
      selection.set([primary, ...focused.filter((part) => part !== primary)]);
    cancelRebind();
    endColorRange();
    onOpen(show());
  }

  function cancelRebind() {
    if (rebindFrame !== undefined) cancelAnimationFrame(rebindFrame);
    rebindFrame = undefined;
  }

  core.on("selection", () => {
    if (!popup.isOpen()) return;
    rebindFrame ??= requestAnimationFrame(() => {
      rebindFrame = undefined;
      if (popup.isOpen() && selection.typing?.kind !== "label") editFocusedElement();
    });
  });
  // After an undo another annotation may stand in the selected one's place.
  core.on("rendered", () => popup.isOpen() && (showsSelection ? show() : popup.rerender()));
  core.on("frame", () => popup.isOpen() && popup.rerender());
  core.signal.addEventListener("abort", () => {
    cancelRebind();
    popup.dispose();
  });

  return {
    editFocusedElement,
    focus: () => popup.focus(),
    openGanttCalendarEditor(anchorElement) {
      popup.close();
      showsSelection = false;
      popup.open(["spec", "gantt", "calendar"], { anchorElement });
    },
    isOpen: () => popup.isOpen(),
    writeTyping: () => popup.writeTyping(),
    close() {
      const wasOpen = popup.isOpen();
      popup.close();
      return wasOpen;
    },
  };
}

function selectedNode({ selection: { primary }, document }: EditorCore): EditorNode {
  return primary
    ? { ...primary.context, ...editTarget(primary) }
    : contextForPath(document.drawn, ["spec", "text"]);
}

/**
 * With all labels of a kind selected, an edit goes to the kind's own settings, so that it also applies to labels
 * without room and to those of later data.
 */
function pathOfLabelKind({ document, selection }: EditorCore, path: ModelPath): ModelPath | undefined {
  const isWholeKind = selection.focused.length > 1 && selectAllScope(selection) === undefined;
  const label = isWholeKind ? labelNodeParts(document.drawn.spec, path) : undefined;
  return label?.single && isLabelFamily(label.kind)
    ? ["spec", "labels", label.kind, ...path.slice(LABEL_DEPTH)]
    : undefined;
}

/** Cached, as every row needs them and a selection may hold thousands of points. */
function cachedEditPaths({ selection }: EditorCore): () => readonly ModelPath[] {
  let known = { focused: selection.focused, paths: multiEditPaths(selection) };
  return () => {
    if (known.focused !== selection.focused)
      known = { focused: selection.focused, paths: multiEditPaths(selection) };
    return known.paths;
  };
}

/** All that is picked while the range's panel is open is one undo step. */
function createColorRange({ document, selection }: EditorCore) {
  const targets = () => rampTargets(document.drawn, selection.focused);
  let session: Step | undefined;
  return {
    canColorRange: () => targets().length > 1,
    colorRangeEnds: () => colorRangeEnds(document.drawn.table, targets()),
    onColorRange: (low, high) => document.edit((draft) => applyColorRange(draft, targets(), low, high)),
    onColorRangeSession(isActive) {
      if (isActive === (session !== undefined)) return;
      const ended = session;
      session = isActive ? document.beginStep() : undefined;
      ended?.commit();
    },
  } satisfies Partial<PropertyHost>;
}
