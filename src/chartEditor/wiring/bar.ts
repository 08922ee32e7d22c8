// Each file here gives one part of the editor (format bar, commands, property panel, text editors) the functions that
// it asks for, so that these parts needn't import each other. `chart.ts` calls them in turn.

import { graphicId } from "../../chart/graphicId";
import { PAPER } from "../../chart/inks";
import { createFloatingBar, type FloatingBar } from "../../chartToolbar/bar/floatingBar";
import type { ChartCommands } from "../../chartToolbar/commands/chartCommands";
import type { FloatingBarHost } from "../../chartToolbar/host";
import { axisBreakEntries } from "../../kernel/values/axisBreakValues";
import { setTableCell } from "../../models/gantt/ganttEdits";
import type { EditorCore } from "../core/editorCore";
import { updateSpec } from "../core/edits";
import { multiEditPaths } from "../core/selectedParts";
import type { EditorFeatures } from "../editor";
import { buildGanttCalendarActions, buildGanttScaleActions } from "../gantt/scales";
import { valueAxisGripsEnd } from "../handles/valueAxis";
import { canDeleteFocusedElement, deleteFocusedElement } from "../input/deletions";
import { drawnAxisDecimals } from "../properties/axisDecimals";
import { applyLabelFormat, labelFormatScopes } from "../properties/labelFormats";
import { startRecommendations } from "../recommendations";
import { buildFocusedActions } from "../selection/actions";
import { moveFocused } from "../selection/moves";
import { selectAllScope, selectAllStep } from "../selection/selectAll";
import { beginCaptionTypedEdit } from "../text/captionEdits";

/** Fills what the format bar needs of the editor. A feature adds its members here. */
export function createBar(editor: EditorFeatures, commands: ChartCommands): FloatingBar {
  // `core` holds the document, history, selection and stage that most members below read; `popup`
  // and the captions' text editor come from the features around it.
  const { core, options, popup } = editor;
  const { document, history, selection, stage } = core;
  // The options below are evaluated while `bar` is still unassigned. The callback given to
  // `startRecommendations` reads `bar`, so it may run only once `createFloatingBar` has returned;
  // called straight away, it would throw a ReferenceError.
  const bar: FloatingBar = createFloatingBar({
    ...chartMembers(core),
    root: stage.root,
    card: stage.box.card,
    commands,
    // Passed as a function, like the members below that read the history or the document, so that
    // the bar gets the state at the time of its call and not a copy from when it was built.
    focused: () => selection.focused,
    focusedActions: () => buildFocusedActions(editor),
    canDeleteFocused: () => canDeleteFocusedElement(editor),
    deleteFocused: () => deleteFocusedElement(editor),
    editFocused() {
      // Asked before the popup opens, since opening it can move the focus. A button that was
      // reached by keyboard matches `:focus-visible`; then the focus is sent into the popup.
      const isByKeyboard = stage.root.querySelector("button:focus-visible") !== null;
      popup.editFocusedElement();
      if (isByKeyboard) popup.focus();
    },
    moveFocused: (what, step) => moveFocused(core, what, step),
    selectAllScope: () => selectAllScope(selection),
    selectAll: () => selectAllStep(selection),
    // `endStep` is handed on as `onClosed`, so a step that goes on with typing in a caption ends
    // when that text editor closes.
    ganttScaleActions: () =>
      buildGanttScaleActions(core, commands.ganttScalesAutomatic, (id, endStep) =>
        beginCaptionTypedEdit(core, editor.captions, id, { onClosed: endStep }),
      ),
    undo: () => history.undo(),
    redo: () => history.redo(),
    canUndo: () => history.canUndo,
    canRedo: () => history.canRedo,
    slideRect: () => stage.slideRectInViewport(),
    clusterFloor: options.getControlsFloor,
    handlesEnd: () => valueAxisGripsEnd(core),
    barCeiling: options.getControlsCeiling,
    getModel: () => document.drawn,
    getSheetTable: () => document.sheet.table,
    documentColors: options.getDocumentColors,
    getAnchor: options.getToolbarAnchor,
    onAnchorChange: options.onToolbarAnchorChange,
    staysClear: options.featureFlags?.barsStayClear,
    onRecommendationClicked: startRecommendations(editor, (target) => bar.setRecommendation(target)),
    askAi: options.onAskAi,
    openGuide: options.featureFlags?.guideBook ? options.onOpenGuide : undefined,
  });
  // This handler and `destroy` below are passed unbound, so neither may rely on `this` being the
  // bar.
  core.on("selection", bar.onSelection);
  core.signal.addEventListener("abort", bar.destroy);
  return bar;
}

/**
 * The members that need the core alone. `satisfies` gives the parameters their types but keeps the
 * exact set of members, so the compiler can still tell in `createBar` whether a required one is
 * absent.
 */
function chartMembers(core: EditorCore) {
  const { document, selection, stage } = core;
  return {
    updateSpec: (change) => updateSpec(core, change),
    beginStep: () => document.beginStep(),
    setTableValue: (row, column, value) =>
      document.edit(({ table }) => setTableCell(table, row, column, value)),
    ground: () => stage.chart.ground ?? PAPER,
    labelFormatScopes: (path) => labelFormatScopes(document.drawn.spec, path, multiEditPaths(selection)),
    applyLabelFormat: (path, scope, chosen) =>
      document.edit((draft) => applyLabelFormat(draft, path, scope, chosen)),
    labelFillActive: (key) => stage.chart.labelFillActive(graphicId.labelItem(key)),
    drawnAxisDecimals: (axis) => drawnAxisDecimals(core, axis),
    // The bar names a break by its index among the annotations, the chart by `breakIndex`; the
    // entry holds both. The result is undefined if no break has that index.
    axisBreakRangeForStyle(annotationIndex, style) {
      const entry = axisBreakEntries(document.drawn.spec).find(({ index }) => index === annotationIndex);
      return entry && stage.chart.axisBreakRangeForStyle(entry.breakIndex, style);
    },
    ganttCalendarActions: () => buildGanttCalendarActions(core),
  } satisfies Partial<FloatingBarHost>;
}
