// "More Options…": the panel with all settings of the selected part of a chart. This is the folder's entry; the form
// inside is `popupEditor`. Call `rerender` after every render and change of selection, and the rows stay true.
import { samePlain } from "../../base/plainCopy";
import type { ModelPath } from "../../chartView/chartViewState";
import { useColorSession } from "../colors/recentColors";
import { PopupManager, type PopupShowOptions } from "../popups/popupManager";
import type { EditorNode, PropertyHost } from "./editorContext";
import { contextForPath } from "./modelTyping";
import { documentOf, PopupEditor } from "./popupEditor";

export type CompactEditorPopupOptions = PropertyHost;

export interface CompactEditorOpenOptions {
  /** The chart view's description of the selected part; without it, the path is typed from the document. */
  context?: EditorNode;
  anchorElement?: Element | null;
  anchorRectProvider?: PopupShowOptions["anchorRect"];
  /** Called when the popup closes, but not when another request takes its place. */
  cleanupAnchor?: () => void;
  /** Docks the popup beside the chart, where a press outside leaves it open. */
  dock?: PopupShowOptions["dock"];
}

export class CompactEditorPopup {
  private readonly manager = new PopupManager();
  private readonly colorSession = `cs-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`;
  private shown: { node: EditorNode; editor: PopupEditor } | undefined;

  constructor(private readonly host: CompactEditorPopupOptions) {}

  /** A docked popup stays where it is and swaps its rows; opened again on the same part, it keeps them. */
  open(path: ModelPath, options: CompactEditorOpenOptions = {}): boolean {
    const {
      context = contextForPath(documentOf(this.host), path),
      anchorElement,
      anchorRectProvider,
      cleanupAnchor,
      dock,
    } = options;
    const node = { ...context, path: [...path], value: this.host.getValue(path) ?? context.value };
    const onClose = () => {
      this.shown?.editor.dispose();
      this.shown = undefined;
      cleanupAnchor?.();
    };
    useColorSession(this.colorSession);
    const staysDocked = dock !== undefined && this.manager.isDocked();
    if (staysDocked && this.shown && isSamePart(this.shown.node, node)) {
      this.manager.replaceContent(this.shown.editor.el, { onClose });
      this.rerender();
    } else if (staysDocked) {
      // Parts of the same type keep the scroll position, so that the same row stays visible.
      if (this.shown?.node.type !== node.type) this.shown?.editor.el.parentElement?.scrollTo(0, 0);
      this.manager.replaceContent(this.build(node), { onClose });
    } else {
      const content = this.build(node);
      this.manager.show({
        content,
        anchor: anchorElement,
        anchorRect: anchorRectProvider,
        dock,
        onClose,
        className: "qd-popup--compact-editor",
      });
    }
    return true;
  }

  isOpen(): boolean {
    return this.shown !== undefined;
  }

  focus(): void {
    this.manager.focus();
  }

  /** Brings the rows up to date with the document and the selection, and places the popup again. */
  rerender(): void {
    this.shown?.editor.sync();
    this.manager.refreshPosition();
  }

  /** Writes what is being typed into the panel, for a copy of the document. */
  writeTyping(): void {
    this.shown?.editor.writeTyping();
  }

  /** Builds the open panel anew. */
  refresh(): void {
    if (this.shown) this.manager.replaceContent(this.build(this.shown.node));
  }

  close(): void {
    this.manager.close();
  }

  dispose(): void {
    this.manager.dispose();
  }

  private build(node: EditorNode): HTMLElement {
    const editor = new PopupEditor({
      ...this.host,
      node,
      onChange: (path, value) => {
        this.host.onChange(path, value);
        // Queued, so that the rows are up to date after the write.
        queueMicrotask(() => this.manager.refreshPosition());
      },
      onActionRun: () => this.close(),
    });
    this.shown?.editor.dispose();
    this.shown = { node, editor };
    return editor.el;
  }
}

function isSamePart(a: EditorNode, b: EditorNode): boolean {
  const identity = ({ path, type, seriesIndex, instanceIndex }: EditorNode) => [
    path,
    type,
    seriesIndex,
    instanceIndex,
  ];
  return samePlain(identity(a), identity(b));
}
