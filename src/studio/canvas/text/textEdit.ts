// Editing a text where it stands: text boxes, the labels of shapes, and the notes of what is still to come.

import { frameOf } from "../../../deck/components/geometry";
import type { EditOp } from "../../../deck/deckOps";
import { hasBullets } from "../../../deck/model/bullets";
import type {
  PlaceholderElement,
  ShapeElement,
  Slide,
  SlideElement,
  TextBoxStyle,
  TextElement,
  Theme,
} from "../../../deck/model/schemas";
import { findElement, findSlide, isStorylineSlide, slideNumber } from "../../../deck/model/slideReads";
import { escapeRichText, richTextPlain } from "../../../deck/richText";
import { isLine } from "../../../slides/render/shapeSvg";
import { shrinkAgain } from "../../../slides/render/shrinkToFit";
import { addShapeLabel } from "../../../slides/render/textBody";
import { heightWithText } from "../../../slides/render/textBoxHeight";
import { DRAFT_MS } from "../../openEditors";
import type { CanvasParts } from "../canvasParts";
import { wrapWhenTooLong } from "./lineWrapping";
import { attachRichTextEditor } from "./richTextEditor";
import { caretBox } from "./textItems";

type EditableElement = TextElement | ShapeElement | PlaceholderElement;

interface EditTarget {
  element: EditableElement;
  node: HTMLElement;
  text: string;
  bulleted: boolean;
  style: TextBoxStyle;
}

/** Does nothing when the element isn't drawn or has no text to edit. */
export function openTextEdit(parts: CanvasParts, elementId: string, selectAll: boolean): void {
  const { controller, view, field } = parts;
  controller.editors.end();
  const slide = controller.slide();
  const element = slide && findElement(slide, elementId);
  const box = parts.nodeFor(elementId);
  const target = element && box && editTarget(element, box, controller.deck.theme);
  if (!slide || !target) return;
  const { node, text, bulleted, style } = target;
  const shrinks = style.autofit === "shrink";
  const listening = new AbortController();
  const { signal } = listening;
  const end = parts.begin("text");
  const steps = controller.liveEdit();
  let draftTimer: number | undefined;

  node.classList.add("is-editing");
  const { overflow } = node.style;
  if (!shrinks) node.style.overflow = "visible";
  const updateWrapping = wrapWhenTooLong(node, style);
  let wraps = false;
  const editor = attachRichTextEditor(node, {
    text,
    bulleted,
    style,
    theme: controller.deck.theme,
    page: slideNumber(controller.deck, slide),
    zoom: () => view.zoom,
    selectAll,
    onInput: () => {
      wraps = updateWrapping();
      if (shrinks) shrinkAgain(node);
      if (element.kind === "text") {
        const h = heightWithText(element, withEdit(element, editResult()), controller.deck.theme);
        parts.previewBoxes(new Map([[elementId, { ...frameOf(element), h }]]));
      }
      const caret = caretBox();
      if (caret) view.reveal(caret);
      draftTimer ??= window.setTimeout(() => keepDraft(), DRAFT_MS);
    },
  });
  const before = editor.text();

  const editResult = (): EditResult => {
    const typed = editor.text();
    const stylePatch = { ...editor.stylePatch(), ...(wraps && { wrap: true }) };
    const hasChanged = typed !== before || Object.keys(stylePatch).length > 0;
    return { text: typed === before ? text : typed, stylePatch, hasChanged };
  };
  /** Replaces what this edit wrote before. Returns false if there is nothing to write. */
  const write = (result: EditResult): boolean => {
    // Words that were typed and deleted again leave no trace, unless others have changed the deck since they were
    // written: they are still in it then.
    const hasChanged = result.hasChanged || !steps.cancel();
    let isWritten = false;
    steps.run(() => {
      const op = editOp(parts, slide, target, { ...result, hasChanged });
      isWritten = op !== undefined && controller.apply([op]) !== null;
    });
    return isWritten;
  };
  /** Writes the unfinished text into the deck, so that it is stored even if the page is closed during the edit. */
  const keepDraft = () => {
    draftTimer = undefined;
    if (document.activeElement !== node || editor.popupOpen()) return;
    const result = editResult();
    if (result.text.trim() !== "") write(result);
  };
  const finish = (focusTaker?: EventTarget | null) => {
    if (signal.aborted) return;
    listening.abort();
    leaveList();
    clearTimeout(draftTimer);
    const result = editResult();
    editor.detach();
    node.classList.remove("is-editing");
    node.style.overflow = overflow;
    end(() => write(result) || parts.paint());
    // Whatever the user has turned to keeps the focus.
    if (!focusTaker) field.focus({ preventScroll: true });
  };
  const leaveList = controller.editors.add({
    end: () => {
      finish();
      return true;
    },
  });
  node.addEventListener("blur", ({ relatedTarget }) => editor.popupOpen() || finish(relatedTarget), {
    signal,
  });
  document.addEventListener(
    "focusin",
    ({ target }) => target === node || editor.popupOpen() || finish(target),
    {
      signal,
    },
  );
  node.addEventListener(
    "keydown",
    (event) => {
      event.stopPropagation();
      const commits = event.key === "Escape" || (event.key === "Enter" && (event.metaKey || event.ctrlKey));
      if (!commits || event.isComposing) return;
      event.preventDefault();
      finish();
    },
    { signal },
  );
}

function editTarget(element: SlideElement, box: HTMLElement, theme: Theme): EditTarget | undefined {
  if (element.kind === "text") {
    const node = box.querySelector<HTMLElement>(".pvr-text");
    const { text, style, role } = element;
    return node ? { element, node, text, style, bulleted: hasBullets(role, style) } : undefined;
  }
  if (element.kind === "shape" && !isLine(element)) {
    const node =
      box.querySelector<HTMLElement>(".pvr-shape-label") ??
      addShapeLabel(box, { ...element, text: "" }, theme);
    const { text = "", textStyle: style = {} } = element;
    return { element, node, text, style, bulleted: style.bullets === true };
  }
  if (element.kind === "placeholder") {
    const node = box.querySelector<HTMLElement>(".pvr-ph");
    const text = escapeRichText([element.label, ...element.notes].join("\n"));
    return node ? { element, node, text, style: {}, bulleted: false } : undefined;
  }
  return undefined;
}

interface EditResult {
  text: string;
  stylePatch: Partial<TextBoxStyle>;
  hasChanged: boolean;
}

/** The change to the element as it is by now, on the slide where the edit began. */
function editOp(
  { controller }: CanvasParts,
  { id: slideId }: Slide,
  { element: { id: elementId } }: EditTarget,
  { text, stylePatch, hasChanged }: EditResult,
): EditOp | undefined {
  const slide = findSlide(controller.deck, slideId);
  const element = slide && findElement(slide, elementId);
  if (!slide || !element) return undefined;
  const staysEmpty = isStorylineSlide(slide) || slide.status === "outline";
  if (element.kind === "text" && text.trim() === "" && !staysEmpty) {
    return { op: "removeElement", slideId, elementId };
  }
  if (!hasChanged) return undefined;
  const update = (patch: Record<string, unknown>): EditOp => ({
    op: "updateElement",
    slideId,
    elementId,
    patch,
  });
  const hasStyle = Object.keys(stylePatch).length > 0;
  if (element.kind === "placeholder") {
    const [label, ...notes] = richTextPlain(text).split("\n");
    return update({ label, notes: notes.filter((note) => note.trim() !== "") });
  }
  if (element.kind === "shape") return update({ text, ...(hasStyle && { textStyle: stylePatch }) });
  if (element.kind !== "text") return undefined;
  const h = heightWithText(element, withEdit(element, { text, stylePatch }), controller.deck.theme);
  return update({ text, ...(hasStyle && { style: stylePatch }), ...(h !== element.h && { h }) });
}

function withEdit(
  element: TextElement,
  { text, stylePatch }: Pick<EditResult, "text" | "stylePatch">,
): TextElement {
  return { ...element, text, style: { ...element.style, ...stylePatch } };
}
