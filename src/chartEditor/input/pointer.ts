/*
 * Routes presses, clicks, double-clicks and context clicks on the chart through ordered lists of
 * rules, where the first rule that returns true ends the search. The event's target is resolved to
 * a part by `hitAt` before the rules run, so they share one view of what was hit. Hovering takes a
 * separate path, from the renderer's own mouse events straight to `selection.hover`.
 */
import { parseGraphicId } from "../../chart/graphicId";
import type { EditorCore } from "../core/editorCore";
import type { Editor } from "../editor";
import { CLICK_RULES, CONTEXT_MENU_RULES, DOUBLE_CLICK_RULES } from "./clicks";
import { handleOutsidePress, PRESS_RULES } from "./presses";
import { consume, offer, type PointerInput, type Rule } from "./rules";

/** Hands what the pointer does on the chart to the rules, and keeps the hover. */
export function listenToPointer(editor: Editor) {
  const { core } = editor;
  const { stage, selection, signal } = core;
  // Inside the frame's content, so that the rules see a press before the frame does.
  const drawing = stage.chart.getDom();
  const route = <Event extends MouseEvent>(rules: readonly Rule<PointerInput<Event>>[], event: Event) => {
    const { target } = event;
    return target instanceof Element && offer(rules, editor, { event, target, hit: hitAt(core, target) });
  };

  drawing.addEventListener(
    "pointerdown",
    (press) => {
      // Comes before the button check, so that a press of any button gives the editor the keyboard
      // focus.
      stage.root.focus({ preventScroll: true });
      if (press.button !== 0) return;
      // The browser would select text.
      if (press.shiftKey) press.preventDefault();
      route(PRESS_RULES, press);
    },
    { signal },
  );
  drawing.addEventListener("click", (event) => route(CLICK_RULES, event), { signal });
  drawing.addEventListener("dblclick", (event) => route(DOUBLE_CLICK_RULES, event) && consume(event), {
    signal,
  });
  stage.box.content.addEventListener(
    "contextmenu",
    (event) => {
      consume(event);
      route(CONTEXT_MENU_RULES, event);
    },
    { signal },
  );
  // Capturing lets this see a press before handlers further down can stop it.
  document.addEventListener("pointerdown", (press) => handleOutsidePress(editor, press), {
    signal,
    capture: true,
  });

  const moves = stage.chart.getZr();
  moves.on("mousemove", ({ event, target }) =>
    selection.hover(stage.chart.graphicIdFromTarget(target), { x: event.clientX, y: event.clientY }),
  );
  moves.on("globalout", () => selection.hover(undefined));
}

/**
 * Gives nothing when the target has no graphic id, the id can't be parsed or the selection doesn't
 * know the part. Rules then treat the place as empty chart.
 */
function hitAt({ stage, selection }: EditorCore, target: Element): PointerInput["hit"] {
  const id = stage.chart.graphicIdFromTarget(target);
  if (id === undefined) return undefined;
  const part = parseGraphicId(id);
  const context = selection.parts.get(id)?.context;
  return part && context && { id, part, context };
}
