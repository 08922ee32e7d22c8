// The Studio's keyboard shortcuts. They are disabled while a chart, a text or a field is edited, or something covers
// the slide.

import { isTextEntry } from "../../ui/focus/focus";
import type { SlideCanvas } from "../canvas/slideCanvas";
import {
  copySelection,
  deleteSelection,
  duplicateSelection,
  groupSelection,
  nudgeSelection,
  pasteClipboard,
  reorderSelection,
  ungroupSelection,
} from "../elements/elementCommands";
import { expandToGroups } from "../elements/elementGroups";
import { pastePicture } from "../elements/pictures";
import type { StudioController } from "../studioController";
import type { StudioTool } from "../viewState";

export interface StudioKeyHooks {
  toggleGrid(): void;
  /** Moves to the previous or next slide, and stops at the ends. */
  stepSlide(delta: -1 | 1): void;
  /** Opens the sheet, or closes it. */
  showShortcuts(): void;
  /** A chart editor is open, or a sheet or page covers the slide. */
  blocked(): boolean;
  goHome(): void;
  focusChat(): void;
}

/** The commands of the tool palette that have a key. */
export interface PaletteCommands {
  openChart(): void;
  insertTable(): void;
  insertHarvey(): void;
  openIcon(): void;
  openAlign(): void;
}

type Commands = Partial<Record<string, () => void>>;

const TOOL_KEYS: Readonly<Record<string, StudioTool>> = {
  v: "select",
  t: "text",
  r: "rect",
  o: "ellipse",
  l: "line",
  s: "sticker",
  "shift+c": "chevron",
};
const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  arrowleft: [-1, 0],
  arrowright: [1, 0],
  arrowup: [0, -1],
  arrowdown: [0, 1],
};
/** Marks the system's clipboard as holding elements of the Studio, which keeps them itself. */
const ELEMENTS_TYPE = "application/x-plovinta-elements";
const NO_PLACE_FOR_TEXT = "Open a text, a cell or a datasheet to paste into it";
const ZOOM_STEP = 1.2;

/** Returns a function that unbinds them. */
export function bindStudioKeys(
  controller: StudioController,
  canvas: Pick<SlideCanvas, "zoomBy" | "fit" | "startTextEdit">,
  palette: PaletteCommands,
  hooks: StudioKeyHooks,
): () => void {
  const end = new AbortController();
  const { signal } = end;

  const zoomIn = () => canvas.zoomBy(ZOOM_STEP);
  const zoomOut = () => canvas.zoomBy(1 / ZOOM_STEP);
  const fit = () => canvas.fit();
  const anywhere: Commands = {
    "?": hooks.showShortcuts,
    "mod+shift+h": hooks.goHome,
    "mod+k": hooks.focusChat,
    "mod+z": () => controller.undo(),
    "mod+shift+z": () => controller.redo(),
    "mod+y": () => controller.redo(),
    "mod+a": () => {
      getSelection()?.removeAllRanges();
      if (controller.state.view === "slide") controller.select(selectableIds(controller));
    },
    g: hooks.toggleGrid,
  };
  const onSlide: Commands = {
    "mod+d": () => duplicateSelection(controller),
    "mod+g": () => groupSelection(controller),
    "mod+shift+g": () => ungroupSelection(controller),
    "mod+]": () => reorderSelection(controller, "forward"),
    "mod+shift+]": () => reorderSelection(controller, "front"),
    "mod+[": () => reorderSelection(controller, "backward"),
    "mod+shift+[": () => reorderSelection(controller, "back"),
    "mod+=": zoomIn,
    "mod++": zoomIn,
    "mod+-": zoomOut,
    "mod+0": fit,
    "=": zoomIn,
    "+": zoomIn,
    "-": zoomOut,
    "0": fit,
    pageup: () => hooks.stepSlide(-1),
    pagedown: () => hooks.stepSlide(1),
    c: () => palette.openChart(),
    b: () => palette.insertTable(),
    h: () => palette.insertHarvey(),
    i: () => palette.openIcon(),
    a: () => palette.openAlign(),
  };

  function commandOf(event: KeyboardEvent): (() => void) | undefined {
    const chord = chordOf(event);
    if (event.altKey && /^(shift\+)?[a-z]$/.test(chord)) return undefined;
    const command = anywhere[chord];
    if (command || controller.state.view !== "slide") return command;
    const tool = TOOL_KEYS[chord];
    if (tool) return () => controller.setState({ tool });
    return onSlide[chord] ?? selectionCommand(chord, event);
  }

  /** The command of a key for the selected elements. */
  function selectionCommand(chord: string, { target }: KeyboardEvent): (() => void) | undefined {
    const selected = controller.elements();
    const [only] = selected;
    const [key, isFar] = chord.startsWith("shift+") ? [chord.slice(6), true] : [chord, false];
    const arrow = ARROWS[key];
    if (!only) return undefined;
    if (arrow) {
      const [dx, dy] = arrow.map((step) => step * (isFar ? 10 : 1)) as [number, number];
      return () => nudgeSelection(controller, dx, dy);
    }
    if (chord === "delete" || chord === "backspace") return () => deleteSelection(controller);
    const isEditable = selected.length === 1 && (only.kind === "text" || only.kind === "shape");
    if (chord === "enter" && isEditable && !isControl(target))
      return () => canvas.startTextEdit(only.id, false);
    return undefined;
  }

  const rests = (event: Event) => event.defaultPrevented || isTextEntry(event.target) || hooks.blocked();

  document.addEventListener(
    "keydown",
    (event) => {
      if (rests(event)) return;
      if (event.key === "Escape") {
        stepBack(controller);
        return;
      }
      const command = commandOf(event);
      if (!command) return;
      event.preventDefault(); // a field that opens and takes the focus must not receive the letter
      command();
    },
    { signal },
  );

  // Without this, Ctrl+Z could undo typing in a field that the user left long ago.
  document.addEventListener(
    "beforeinput",
    (event) => {
      const isForgotten = event.target !== document.activeElement;
      if (isForgotten && event.inputType.startsWith("history")) event.preventDefault();
    },
    { signal, capture: true },
  );

  const copy = (event: ClipboardEvent) => {
    if (rests(event) || controller.state.view !== "slide" || hasSelectedText()) return;
    if (!copySelection(controller)) return;
    event.clipboardData?.setData(ELEMENTS_TYPE, "1");
    event.preventDefault();
    if (event.type === "cut") deleteSelection(controller);
  };
  // Without selected text, menus may copy only when this event is handled.
  document.addEventListener("beforecopy", (event) => event.preventDefault(), { signal });
  document.addEventListener("copy", copy, { signal });
  document.addEventListener("cut", copy, { signal });
  document.addEventListener(
    "paste",
    (event) => {
      if (rests(event) || controller.state.view !== "slide") return;
      event.preventDefault();
      const { clipboardData } = event;
      const types = clipboardData?.types ?? [];
      // The system's clipboard is newer than the elements copied here.
      if (!clipboardData || types.length === 0 || types.includes(ELEMENTS_TYPE)) pasteClipboard(controller);
      else if (!pastePicture(controller, clipboardData)) controller.toast(NO_PLACE_FOR_TEXT);
    },
    { signal },
  );
  return () => end.abort();
}

/** Enter presses it. */
function isControl(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest("button, a, [role='button']") !== null;
}

/** "mod" means Command or Ctrl. Shift is included only if the key is the same with and without it. */
function chordOf({ key, metaKey, ctrlKey, shiftKey }: KeyboardEvent): string {
  const name = { "{": "[", "}": "]" }[key] ?? key.toLowerCase();
  const shift = shiftKey && /^([a-z]+|[[\]])$/.test(name);
  return `${metaKey || ctrlKey ? "mod+" : ""}${shift ? "shift+" : ""}${name}`;
}

/** Each press of Escape leaves one state: the tool, the open sticker, the selection, the deck flow. */
function stepBack(controller: StudioController): void {
  const { view, tool, openSticker, selection } = controller.state;
  const slide = controller.slide();
  if (view !== "slide") controller.closeDeckFlow();
  else if (tool !== "select") controller.setState({ tool: "select" });
  else if (openSticker) controller.setState({ openSticker: null });
  else if (selection.length > 0) {
    const groups = slide ? expandToGroups(slide, selection) : [];
    controller.select(groups.length > selection.length ? groups : []);
  } else controller.closeDeckFlow();
}

/** The layout's chrome can't be selected. */
function selectableIds(controller: StudioController): string[] {
  const elements = controller.slide()?.elements ?? [];
  return elements.filter(({ layer }) => layer !== "master").map(({ id }) => id);
}

/** Text of a panel or of the chat that the user is copying. */
function hasSelectedText(): boolean {
  const selection = getSelection();
  return selection !== null && !selection.isCollapsed && selection.toString().trim() !== "";
}
