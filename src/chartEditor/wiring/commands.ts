import { drawnGanttScaleKinds } from "../../chart/gantt/ganttHit";
import type { FloatingBar } from "../../chartToolbar/bar/floatingBar";
import { type ChartCommands, createChartCommands } from "../../chartToolbar/commands/chartCommands";
import type { CommitCallbacks } from "../../chartToolbar/commands/commitRoutes";
import { PopupManager } from "../../chartToolbar/popups/popupManager";
import { commitAgendaModel, previewAgenda, toggleHideOthers } from "../agenda/items";
import { dataCommands } from "../data/chartData";
import { editHarveyGrid } from "../data/harveyGrid";
import type { EditorFeatures } from "../editor";
import { addGanttTodayLine } from "../gantt/placement";
import { ganttInsertRow } from "../gantt/rows";
import { ganttScaleFits } from "../gantt/scales";
import { endTyping } from "../input/outlyingParts";
import type { ChartSaveRequest } from "../mountOptions";
import { askToSaveAsTemplate } from "../templates/saveAsTemplate";
import { beginCaptionTypedEdit } from "../text/captionEdits";
import { chartAccess } from "./placement";

/** Fills what the command layer needs of the editor. A feature adds its callbacks here. */
export function createCommands(editor: EditorFeatures, getBar: () => FloatingBar): ChartCommands {
  const notify = (message: string) => getBar().showTransientMessage(message);
  const { core, options, placement, sheet, agendaTexts } = editor;
  const commands: ChartCommands = createChartCommands({
    ...chartAccess(core),
    ...commitCallbacks(editor),
    ...(sheet && dataCommands(core, sheet)),
    placement,
    featureFlags: options.featureFlags,
    readAgendaSections: options.readAgendaSections,
    beginStep: () => core.document.beginStep(),
    onCaptionAdded: (id, hasOwnText, endStep) =>
      beginCaptionTypedEdit(core, editor.captions, id, { hasOwnText, onClosed: endStep }),
    onHarveyGrid: (action) => editHarveyGrid(core, action),
    onAddGanttRow: () => ganttInsertRow(core, editor.captions),
    onAddGanttTodayLine: () => addGanttTodayLine(core, notify),
    onOpenGanttCalendar: editor.popup.openGanttCalendarEditor,
    ganttScaleFits: (kind) => ganttScaleFits(core, kind),
    drawnGanttScales: () => drawnGanttScaleKinds(core.stage.chart.view.svg),
    onAddAgendaItem: () => agendaTexts.agendaInsertItem(),
    onAgendaItemAction: (action, itemId) =>
      action === "insert" ? agendaTexts.agendaInsertChapterAfter(itemId) : toggleHideOthers(core, itemId),
    onEditAgendaNumber: (itemId) =>
      agendaTexts.beginNumberRun(itemId, () => getBar().focusItem("agenda-menu:numbering")),
    onAgendaModel: (model) => commitAgendaModel(core, model),
    onAgendaPreview: (agenda) => previewAgenda(core, agenda, commands.forgetAgendaPreview),
    onApplyTemplate: options.openTemplateLibrary,
    onSaveAsTemplate: options.onSaveAsTemplate && (() => void saveAsTemplate(editor, getBar())),
  });
  core.on("rendered", () => commands.sync());
  return commands;
}

async function saveAsTemplate(editor: EditorFeatures, bar: FloatingBar) {
  const { core, options, getModel } = editor;
  endTyping(editor);
  core.flush();
  const request = await askToSaveAsTemplate(
    core,
    getModel(),
    bar.itemElement("templates") ?? bar.itemElement("more"),
  );
  if (request) options.onSaveAsTemplate?.(request);
}

function commitCallbacks(editor: EditorFeatures): CommitCallbacks {
  const { core, options, getModel } = editor;
  const { onSave, onDiscard, onDelete, offerSaveAsImage, placedOnHost = false } = options;
  const closingPanel = (callback: (() => void) | undefined) =>
    callback &&
    (() => {
      endTyping(editor);
      PopupManager.closeAll();
      callback();
    });
  const save = (route?: ChartSaveRequest["route"]) =>
    closingPanel(
      onSave && (() => onSave({ chart: core.stage.chart, model: getModel(), ...(route && { route }) })),
    );
  return {
    onApply: save(),
    onApplyViaPaste: save("paste"),
    onApplyViaApi: save("api"),
    onApplyAsImage: offerSaveAsImage ? save("image") : undefined,
    onCancel: closingPanel(onDiscard),
    onDeleteChart: closingPanel(onDelete),
    canDeleteChart: () => placedOnHost,
    onCopyFallback: options.onCopyFallback,
  };
}
