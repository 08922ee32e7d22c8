// Editing a chart on its slide: when the editor opens, and what is written into the deck when it closes.

import { DEFAULT_FONT_FAMILY } from "../../chart/textDefaults";
import type { SlideCanvas } from "../canvas/slideCanvas";
import type { StudioController } from "../studioController";
import { findChart } from "./chartOps";
import { readShellPrefs, writeShellPrefs } from "./shellPrefs";
import type { EditorCallbacks, SlideChartEditor } from "./slideChartEditor";

export interface ChartEditHost {
  /** Does nothing while a chart is open, and for an id that names no chart of the current slide. */
  open(elementId: string): Promise<void>;
  /** Resolves when the deck is written. A chart whose write is refused stays open. */
  close(save?: boolean): Promise<void>;
  isOpen(): boolean;
}

export interface ChartEditHooks {
  onOpenChange(isOpen: boolean): void;
  hasChat(): boolean;
  openChat(): void;
  /** Aborting it closes the editor without saving. */
  signal: AbortSignal;
}

/** A save that waits for the pictures of detached legends. */
interface PendingWrite {
  done: Promise<void>;
  /** Writes with the pictures that are ready. A second call has no effect. */
  finish(): void;
}

type EditorModule = typeof import("./slideChartEditor");

export function createChartEditHost(
  controller: StudioController,
  canvas: SlideCanvas,
  { onOpenChange, hasChat, openChat, signal }: ChartEditHooks,
): ChartEditHost {
  let module: EditorModule | undefined;
  let editor: SlideChartEditor | undefined;
  let writing: PendingWrite | undefined;
  let leaveList = () => {};
  /** The chart's slide isn't shown any more: the editor closes even if its changes are refused. */
  let mustClose = false;
  let anchor = readShellPrefs().toolbarAnchor ?? "slide";

  async function load(): Promise<EditorModule> {
    module ??= await import("./slideChartEditor");
    module.injectEditorStyles();
    return module;
  }

  async function open(elementId: string) {
    try {
      if (writing) await writing.done;
      const { SlideChartEditor } = module ?? (await load());
      if (editor || signal.aborted || controller.state.view !== "slide") return;
      controller.editors.end();
      const slide = controller.slide();
      const chart = findChart(slide, elementId);
      if (!slide || !chart) return;
      editor = new SlideChartEditor(controller, canvas, { slide, chart }, editorCallbacks());
      mustClose = false;
      leaveList = controller.editors.add({ end, held: () => editor?.held() ?? [] });
      onOpenChange(true);
      editor.show();
    } catch (error) {
      console.error("[studio] the chart editor could not be opened", error);
      controller.toast("This chart could not be opened for editing");
    }
  }

  function editorCallbacks(): EditorCallbacks {
    return {
      onSave: leave,
      onDiscard: () => void close(false),
      onLeave: leave,
      getToolbarAnchor: () => anchor,
      onToolbarAnchorChange(toolbarAnchor) {
        anchor = toolbarAnchor;
        writeShellPrefs({ toolbarAnchor });
      },
      onAskAi: hasChat()
        ? (draft) => {
            openChat();
            if (draft) controller.chatDraftListeners.emit(draft);
          }
        : undefined,
    };
  }

  /**
   * If there are no detached legends, the deck is written before this returns, as a press outside continues with the
   * new slide.
   */
  async function close(save = true) {
    if (!editor) return;
    if (!save) unmount();
    else if (!writing) write(editor);
    await writing?.done;
  }

  function write(closing: SlideChartEditor) {
    const edited = closing.finish();
    const pictures = new Map<string, string>();
    const finish = () => {
      if (writing?.finish !== finish) return;
      // A chart that comes back with its slide changes the current slide, which mustn't write it once more.
      const isWritten = closing.write(edited, pictures);
      writing = undefined;
      if (isWritten || mustClose) unmount();
      else closing.resume();
    };
    const made = edited.legends.map(async ({ id }) => {
      const picture = await closing.legendPicture(id);
      if (picture) pictures.set(id, picture);
    });
    writing = { finish, done: Promise.all(made).then(finish) };
    if (made.length === 0) finish();
  }

  function unmount() {
    const closed = editor;
    if (!closed) return;
    editor = undefined;
    writing = undefined;
    leaveList();
    // Called first, so that the Studio's bars have their sizes again when the canvas positions them.
    onOpenChange(false);
    closed.dispose();
  }

  function leave() {
    if (editor && !writing) void close(editor.hasUnsavedChanges());
  }

  function leaveForGood() {
    mustClose = true;
    leave();
  }

  /** Writes an edited chart. A deck or window that is closing can't wait for legends: they keep their pictures. */
  function end(atOnce: boolean): boolean | Promise<boolean> {
    if (atOnce) leaveForGood();
    else leave();
    if (atOnce) writing?.finish();
    const isClosed = () => editor === undefined;
    return writing ? writing.done.then(isClosed) : isClosed();
  }

  /**
   * After an agent or the deck's undo has changed or deleted the chart, the editor would still show the old one. It
   * stays open only if the user has edited the chart meanwhile; the user's version then wins.
   */
  function followDeck() {
    if (editor?.isOutdated() && !writing && !editor.hasUnsavedChanges()) unmount();
  }

  const releases = [
    controller.on("deck", followDeck),
    controller.on("state", (changed) => {
      if (changed.includes("slideId") || changed.includes("view")) leaveForGood();
    }),
    controller.on("store", unmount),
  ];
  const preload = requestIdleCallback(() => {
    // The editor fits a chart to its texts once, and needs their font for that.
    const fonts = ["400", "700"].map((weight) => document.fonts.load(`${weight} 1em ${DEFAULT_FONT_FAMILY}`));
    Promise.all([load(), ...fonts]).catch((error) =>
      console.warn("[studio] the chart editor could not be loaded", error),
    );
  });
  signal.addEventListener("abort", () => {
    cancelIdleCallback(preload);
    for (const release of releases) release();
    unmount();
  });

  return { open, close, isOpen: () => editor !== undefined };
}
