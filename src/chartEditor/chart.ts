// The editor of one chart, in place on its host's page. `core/` holds the document, the history and the frame; each
// feature has a folder of its own over it; `input/` hands presses and keys to the features, and `wiring/` connects
// them to the toolbar. The editor never writes to its host's document: it reports through the mount options.

import type { Point, Rect, Size } from "../base/rect";
import { withoutTransitions } from "../chart/draw/transitions";
import { restartAnimation } from "../chartToolbar/bar/button";
import type { FloatingBar } from "../chartToolbar/bar/floatingBar";
import type { CommitRoute } from "../chartToolbar/commands/commitRoutes";
import { PopupManager } from "../chartToolbar/popups/popupManager";
import type { D3ChartAdapter } from "../chartView/chartView";
import type { ImageExportOptions } from "../chartView/export/chartImage";
import type { ChartModel, ChartSpec, Table } from "../kernel/model/chartModel";
import { debugLog } from "../ui/debugState";
import { eventHasTag } from "../ui/popups/dismiss";
import { syncAgendaOnOpen } from "./agenda/deckSync";
import { createAgendaItemMenu } from "./agenda/itemMenu";
import { createAgendaGrips } from "./agenda/spanDrag";
import { exportDataURL, legendGroupDataURL } from "./chartExport";
import { createEditorCore, type MountedCore } from "./core/createEditorCore";
import { isUsableSize } from "./core/designSize";
import type { HostView } from "./core/editorCore";
import { rerenderFromSheet } from "./core/edits";
import { mountToHost } from "./core/hostView";
import { type DetachedLegendPlacement, withMeasuredLegends } from "./core/legendState";
import type { ChartEditSession } from "./core/session";
import { attachSheetControl } from "./data/chartData";
import type { Editor, EditorFeatures } from "./editor";
import { injectEditorStyles } from "./editorStyles";
import { createFeedbackControl } from "./feedbackControl";
import { mountLinkedBadge, warnIfBackgroundIsPainted } from "./frameDecor";
import { showGanttSpanHandle } from "./gantt/spanDrag";
import { closeGanttMenuOnChange } from "./gantt/timelineMenu";
import { showHandles } from "./handles/shownHandles";
import { listenToKeys } from "./input/keys";
import { endTyping, writeTyping } from "./input/outlyingParts";
import { listenToPointer } from "./input/pointer";
import { ringGripsOf } from "./input/ringGrips";
import { watchCustomMarkClicks } from "./markDraft";
import type { ChartMountOptions } from "./mountOptions";
import { showAnnotationTips } from "./selection/annotationTips";
import { createClickMemory } from "./selection/clickMemory";
import { showHighlights } from "./selection/highlights";
import { withTemplate } from "./templates/applyTemplate";
import { createBar } from "./wiring/bar";
import { createCommands } from "./wiring/commands";
import { createPlacement } from "./wiring/placement";
import { createPopup } from "./wiring/popup";
import { selectionInfo } from "./wiring/selectionInfo";
import { createTextEditors } from "./wiring/texts";

const ATTENTION_MS = 1200;

/**
 * The editor of one chart; its `chart` is the chart view, which draws. Rectangles are in mount coordinates, models
 * in sheet order. Nothing may be called after `dispose`.
 */
export class Chart {
  readonly chart: D3ChartAdapter;
  /** For tests and the gallery; a host needs only the methods. */
  readonly editor: Editor;

  readonly #core: MountedCore;
  #attentionTimer: number | undefined;

  static mount(options: ChartMountOptions): Chart {
    return new Chart(options);
  }

  private constructor(options: ChartMountOptions) {
    injectEditorStyles();
    const core = createEditorCore(options);
    this.#core = core;
    this.chart = core.stage.chart;

    const texts = createTextEditors(core);
    const clicks = createClickMemory(core);
    const popup = createPopup(core, options, texts.labels);
    const features: EditorFeatures = {
      ...texts,
      core,
      options,
      getModel: () => this.getModel(),
      placement: createPlacement(core, clicks),
      clicks,
      popup,
      agendaGrips: createAgendaGrips(core),
      agendaItemMenu: createAgendaItemMenu(core, texts.agendaTexts, popup),
      sheet: options.showSheetButton === false ? undefined : attachSheetControl(core),
    };
    const commands = createCommands(features, () => this.editor.bar);
    this.editor = { ...features, commands, bar: createBar(features, commands) };

    showHighlights(core, features.clicks, (part) => ringGripsOf(this.editor, part));
    showHandles(core);
    showAnnotationTips(core);
    showGanttSpanHandle(core);
    closeGanttMenuOnChange(core);
    mountLinkedBadge(core);
    if (options.showFeedbackButton) {
      core.signal.addEventListener("abort", createFeedbackControl(core.stage.root, features).dispose);
    }
    const { onAskAi } = options;
    if (onAskAi) watchCustomMarkClicks(this.chart.getDom(), (draft) => onAskAi({ draft }), core.signal);
    core.on("selection", () => options.onSelectionChange?.(selectionInfo(core.selection)));
    listenToPointer(this.editor);
    listenToKeys(this.editor);
    warnIfBackgroundIsPainted(core);
    void syncAgendaOnOpen(core, options.readAgendaSections);
  }

  /** The caller must not change it: its table and parts of its spec belong to the editor. */
  getModel(): ChartModel {
    const { document } = this.#core;
    document.settle();
    return this.#sized(document.sheet);
  }

  /**
   * The same with what is being typed, for a copy that outlives a crash. Nothing while the chart and its frame are as
   * they were at the beginning. The editor stays as it is.
   */
  getDraft(): ChartModel | undefined {
    const { document, history, session } = this.#core;
    const draft = document.modelAfter(() => writeTyping(this.editor));
    return session.hasMoved || !history.isBaseline(draft) ? this.#sized(draft) : undefined;
  }

  #sized({ table, spec }: ChartModel): ChartModel {
    const { stage } = this.#core;
    const { width, height } = mountToHost(stage.layoutRect, stage.hostView);
    const size = { widthPx: Math.round(width), heightPx: Math.round(height) };
    return { table, spec: { ...withMeasuredLegends(spec, stage.detachedLegends(), stage), size } };
  }

  /** A spec of the chart's own type is laid over the present one, key by key. */
  rerender(table?: Table, spec?: ChartSpec) {
    rerenderFromSheet(this.#core, table, spec);
  }

  applyTemplate({ model }: { model: ChartModel }) {
    const { document } = this.#core;
    this.#core.flush();
    document.replace(withTemplate(document.sheet, model), { isUserEdit: false });
  }

  /** Draws the edits that wait, a cell being typed included, and ends all animation: the frame is final after this. */
  flushPendingLayout() {
    this.editor.sheet?.commitEdit();
    this.#core.document.endPreview();
    withoutTransitions(() => this.#core.flush());
    this.chart.settle();
  }

  /** Draws the chart again, also when nothing waits. */
  flushRender() {
    this.#core.renders.renderNow();
  }

  /** The frame: the box around all that is drawn. */
  getRect(): Rect {
    return this.#core.stage.box.getRect();
  }

  getLayoutRect(): Rect {
    return { ...this.#core.stage.layoutRect };
  }

  getRotation(): number {
    return this.#core.stage.box.getRotation();
  }

  /** Fits the chart into another frame. Where there is a design reference size, the frame's size replaces it. */
  setRect(rect: Rect) {
    this.#core.flush();
    this.#core.layout.setRect(rect);
  }

  /** The size of the frame in chart units. */
  setDesignReferenceSize(size: Size) {
    if (!isUsableSize(size)) return;
    this.#core.flush();
    this.#core.layout.setReferenceSize(size);
  }

  /** Call it when the host zooms or pans: chart and legends keep their places in its units. */
  setHostView(view: HostView) {
    this.#core.layout.setHostView(view);
  }

  getDetachedLegends(): DetachedLegendPlacement[] {
    return this.#core.stage.detachedLegends();
  }

  setDetachedLegendPosition(groupId: string, position: Point) {
    const { document, stage } = this.#core;
    const { x, y } = mountToHost({ ...position, width: 0, height: 0 }, stage.hostView);
    const placeOf = ({ spec }: ChartModel) => spec.legend?.groups?.find(({ id }) => id === groupId)?.detached;
    const present = placeOf(document.drawn);
    if (!present || (present.xPx === x && present.yPx === y)) return;
    document.edit((draft) => Object.assign(placeOf(draft) ?? {}, { xPx: x, yPx: y }), { isUserEdit: false });
  }

  getLegendGroupDataURL(groupId: string, options?: ImageExportOptions): Promise<string | null> {
    return legendGroupDataURL(this.#core.stage, groupId, options);
  }

  getExportDataURL(options?: ImageExportOptions): Promise<string> {
    this.flushPendingLayout();
    return exportDataURL(this.#core.stage, this.getDetachedLegends(), options);
  }

  /** Whether the chart or its frame differs from what editing began with. */
  hasUnsavedChanges(): boolean {
    this.flushPendingLayout();
    return this.#core.session.hasUnsavedChanges;
  }

  /** True from the first edit on, also after it was undone. */
  editedSinceMountNow(): boolean {
    this.#core.flush();
    return this.#core.session.isEditedSinceMount;
  }

  getSession(): ChartEditSession {
    this.#core.flush();
    return this.#core.session.snapshot();
  }

  restoreSession(session: ChartEditSession) {
    this.#core.session.restore(session);
    this.editor.commands.sync();
  }

  /** Writes what is being typed into the chart. A host calls it before it reads changes or saves. */
  endTyping() {
    endTyping(this.editor);
  }

  /** Selects an item of an agenda and opens its title, with all text selected. */
  editAgendaItem(itemId: string) {
    this.editor.agendaTexts.focusAgendaItem(itemId, { start: 0, end: Infinity });
  }

  deselectAll() {
    this.#core.selection.clear();
  }

  /** Closes menus and panels and clears the selection. Returns whether that, or the event itself, did anything. */
  dismissTransient(event: Event): boolean {
    const { selection } = this.#core;
    const { sheet } = this.editor;
    const dismissed = [
      eventHasTag(event, ["panel", "selection"]),
      this.editor.bar.closeMenu(),
      sheet?.isOpen(),
      this.editor.popup.close(),
      selection.focused.length > 0,
    ];
    sheet?.close();
    selection.clear();
    return dismissed.includes(true);
  }

  getFloatingBar(): FloatingBar {
    return this.editor.bar;
  }

  /** The Apply button. */
  commitButton(): HTMLElement | undefined {
    return this.editor.bar.itemElement("apply");
  }

  /** Tells the user that saving needs a click on Apply. */
  pulseCommitButton() {
    const button = this.commitButton();
    if (!button) return;
    restartAnimation(button, "pv-tb-attn");
    clearTimeout(this.#attentionTimer);
    this.#attentionTimer = window.setTimeout(() => button.classList.remove("pv-tb-attn"), ATTENTION_MS);
  }

  setApplyFailed(failed: boolean) {
    this.editor.commands.setApplyFailed(failed);
  }

  setCommitRoute(route: CommitRoute) {
    this.editor.commands.setCommitRoute(route);
  }

  dispose() {
    debugLog("Chart", "Dispose chart requested");
    clearTimeout(this.#attentionTimer);
    PopupManager.closeAll();
    this.editor.sheet?.dispose();
    this.#core.dispose();
    debugLog("Chart", "Dispose chart complete");
  }
}
