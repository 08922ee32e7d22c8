// Editing a text where it stands: text boxes, the labels of shapes, and the notes of what is still to come.

import { samePlain } from "../../../base/plainCopy";
import { frameOf } from "../../../deck/components/geometry";
import type { EditOp } from "../../../deck/deckOps";
import { hasBullets } from "../../../deck/model/bullets";
import type {
  PlaceholderElement,
  ShapeElement,
  SlideElement,
  TextBoxStyle,
  TextElement,
  Theme,
} from "../../../deck/model/schemas";
import { findElement, isStorylineSlide, slideNumber } from "../../../deck/model/slideReads";
import { escapeRichText, richTextPlain } from "../../../deck/richText";
import { isLine } from "../../../slides/render/shapeSvg";
import { shrinkAgain } from "../../../slides/render/shrinkToFit";
import { addShapeLabel } from "../../../slides/render/textBody";
import { frameWithText } from "../../../slides/render/textBoxHeight";
import { EditedElement } from "../../editedElement";
import { DRAFT_MS } from "../../openEditors";
import type { CanvasParts } from "../canvasParts";
import { wrapWhenTooLong } from "./lineWrapping";
import { attachRichTextEditor } from "./richTextEditor";
import { caretBox } from "./textItems";

type EditableElement = TextElement | ShapeElement | PlaceholderElement;

type Place = NonNullable<EditedElement<EditableElement>["present"]>;

interface EditTarget {
  element: EditableElement;
  node: HTMLElement;
  bulleted: boolean;
  style: TextBoxStyle;
}

/** Does nothing when the element isn't drawn or has no text to edit. */
export function openTextEdit(parts: CanvasParts, elementId: string, selectAll: boolean): void {
  const { controller, view, field } = parts;
  // Must come first: ending another edit may write to the deck, and the slide and element are read
  // from it below.
  controller.editors.end();
  const slide = controller.slide();
  const element = slide && findElement(slide, elementId);
  const box = parts.nodeFor(elementId);
  const target = element && box && editTarget(element, box, controller.deck.theme);
  if (!slide || !target) return;
  const { node, bulleted, style } = target;
  const text = textOf(target.element);
  const shrinks = style.autofit === "shrink";
  const listening = new AbortController();
  const { signal } = listening;
  const end = parts.begin("text");
  const edited = new EditedElement(controller, slide, target.element);
  let draftTimer: number | undefined;

  node.classList.add("is-editing");
  const { overflow } = node.style;
  // Lets typed text that outgrows the box stay in sight; `finish` puts the old value back.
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
      // Comes first, since `editResult` reads `wraps` and the text is shrunk in the layout that
      // this leaves.
      wraps = updateWrapping();
      if (shrinks) shrinkAgain(node);
      if (element.kind === "text") {
        // Only a preview of the frame: it starts from the element as it was at opening, and the
        // deck is untouched until `write`.
        const grown = frameWithText(element, withEdit(element, editResult()), controller.deck.theme);
        parts.previewBoxes(new Map([[elementId, { ...frameOf(element), ...grown }]]));
      }
      const caret = caretBox();
      if (caret) view.reveal(caret);
      // A running timer isn't restarted, so steady typing is still written at intervals instead of
      // waiting for a pause.
      draftTimer ??= window.setTimeout(() => keepDraft(), DRAFT_MS);
    },
  });
  // The editor's own markup of the unchanged text may differ from the deck's. Comparing with this
  // keeps such a difference from counting as an edit, and `editResult` then returns the deck's
  // text.
  const before = editor.text();
  let written: EditResult = { text, stylePatch: {}, hasChanged: false };

  const editResult = (): EditResult => {
    const typed = editor.text();
    // Until now the wrapping was only a matter of the page; this takes it into the deck when the
    // lines have become too long.
    const stylePatch = { ...editor.stylePatch(), ...(wraps && { wrap: true }) };
    const hasChanged = typed !== before || Object.keys(stylePatch).length > 0;
    return { text: typed === before ? text : typed, stylePatch, hasChanged };
  };
  /** Writes what was typed since the last time. Returns false if there is nothing to write. */
  const write = (result: EditResult): boolean => {
    const isTyped = !samePlain(result, written);
    written = result;
    // Words that were typed and deleted again leave no trace, unless others have changed the deck since they were
    // written: they are still in it then.
    const hasChanged = isTyped && (result.hasChanged || !edited.cancel());
    const { known, present } = edited;
    if (hasChanged) {
      // True when the element's text in the deck now differs from the one known to this edit, so
      // that writing would replace other words.
      const isReplacing = present !== undefined && textOf(present.element) !== textOf(known);
      return edited.write((place) => editOps(place, result, controller.deck.theme), isReplacing);
    }
    // With nothing to write, a text box that is empty is removed, such as one opened and left
    // without a word.
    return present !== undefined && isEmptied(present, textOf(present.element)) && remove(present);
  };
  const remove = ({ slide, element }: Place) =>
    controller.apply([{ op: "removeElement", slideId: slide.id, elementId: element.id }]) !== null;
  /** Writes the unfinished text into the deck, so that it is stored even if the page is closed during the edit. */
  const keepDraft = () => {
    draftTimer = undefined;
    if (document.activeElement !== node || editor.popupOpen()) return;
    const result = editResult();
    // A blank text waits for the end of the edit: written now, it could remove the box under the
    // caret.
    if (result.text.trim() !== "") write(result);
  };
  const finish = (focusTaker?: EventTarget | null) => {
    if (signal.aborted) return;
    // From here on the guard above holds, so focus events set off by the steps below can't finish
    // the edit twice.
    listening.abort();
    leaveList();
    clearTimeout(draftTimer);
    const result = editResult();
    editor.detach();
    node.classList.remove("is-editing");
    node.style.overflow = overflow;
    // Writing comes after the editor has let go of the node. If nothing was written, the slide is
    // painted again to drop what the edit left on the page.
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
  // The popover's controls may take the focus, which must not end the edit.
  node.addEventListener("blur", ({ relatedTarget }) => editor.popupOpen() || finish(relatedTarget), {
    signal,
  });
  // Catches focus that lands elsewhere after a blur was passed over for the popover.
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
      // Keys don't reach handlers further up the page; the editor's own listener sits on this same
      // node and still gets them.
      event.stopPropagation();
      // Plain Enter is left to the editor for a new paragraph. While an input method composes,
      // Escape and Enter belong to it.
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
    const { style, role } = element;
    return node ? { element, node, style, bulleted: hasBullets(role, style) } : undefined;
  }
  if (element.kind === "shape" && !isLine(element)) {
    const node =
      box.querySelector<HTMLElement>(".pvr-shape-label") ??
      addShapeLabel(box, { ...element, text: "" }, theme);
    const { textStyle: style = {} } = element;
    return { element, node, style, bulleted: style.bullets === true };
  }
  if (element.kind === "placeholder") {
    const node = box.querySelector<HTMLElement>(".pvr-ph");
    return node ? { element, node, style: {}, bulleted: false } : undefined;
  }
  return undefined;
}

function textOf(element: EditableElement): string {
  // Label and notes become one text, a line each: label `Sales` with notes `Q1` and `Q2` is edited
  // as three lines. They are escaped because they are plain text, not markup.
  if (element.kind === "placeholder") return escapeRichText([element.label, ...element.notes].join("\n"));
  return element.text ?? "";
}

interface EditResult {
  text: string;
  stylePatch: Partial<TextBoxStyle>;
  hasChanged: boolean;
}

/** Writes the text into the element as it is by now. */
function editOps(place: Place, { text, stylePatch }: EditResult, theme: Theme): EditOp[] {
  const { slide, element } = place;
  const target = { slideId: slide.id, elementId: element.id };
  if (isEmptied(place, text)) return [{ op: "removeElement", ...target }];
  const update = (patch: Record<string, unknown>): EditOp[] => [{ op: "updateElement", ...target, patch }];
  const hasStyle = Object.keys(stylePatch).length > 0;
  if (element.kind === "placeholder") {
    // The reverse of `textOf`: the first line is the label, and blank lines among the rest are
    // dropped.
    const [label, ...notes] = richTextPlain(text).split("\n");
    return update({ label, notes: notes.filter((note) => note.trim() !== "") });
  }
  if (element.kind === "shape") return update({ text, ...(hasStyle && { textStyle: stylePatch }) });
  const grown = frameWithText(element, withEdit(element, { text, stylePatch }), theme);
  // The frame goes along only if the height has changed, so an edit that keeps the height leaves
  // the frame in the deck alone.
  return update({ text, ...(hasStyle && { style: stylePatch }), ...(grown.h !== element.h && grown) });
}

/** A text box without text is deleted, but not one of a slide that is still to be written. */
function isEmptied({ slide, element }: Place, text: string): boolean {
  const staysEmpty = isStorylineSlide(slide) || slide.status === "outline";
  return element.kind === "text" && text.trim() === "" && !staysEmpty;
}

function withEdit(
  element: TextElement,
  { text, stylePatch }: Pick<EditResult, "text" | "stylePatch">,
): TextElement {
  return { ...element, text, style: { ...element.style, ...stylePatch } };
}
