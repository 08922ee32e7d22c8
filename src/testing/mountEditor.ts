// A chart editor for page tests, and a pointer to work it with.

import { onTestFinished } from "vitest";
import type { Point } from "../base/rect";
import { Chart } from "../chartEditor/chart";
import type { ChartMountOptions } from "../chartEditor/mountOptions";
import type { ChartModel } from "../kernel/model/chartModel";
import { detectPlatform } from "../ui/platform";

/** Opens a chart as the Studio does, 480 × 300 at scale 1. It is disposed when the test ends. */
export function mountEditor(model: ChartModel, options: Partial<ChartMountOptions> = {}) {
  const mount = document.body.appendChild(document.createElement("div"));
  mount.style.cssText = "position:fixed; left:0; top:0; width:960px; height:640px";
  const chart = Chart.mount({
    ...model,
    mount,
    rect: { x: 100, y: 120, width: 480, height: 300 },
    designReferenceSize: { width: 480, height: 300 },
    preserveInitialRect: true,
    ...options,
  });
  const { editor } = chart;
  onTestFinished(() => {
    if (!editor.core.signal.aborted) chart.dispose();
    mount.remove();
  });

  /** The last element of a drawn part, which lies on top. */
  const part = (id: string): Element => {
    const element = chart.chart.findGraphicElements(id).at(-1);
    if (!element)
      throw new Error(`"${id}" is not drawn. Drawn are: ${chart.chart.allGraphicIds().join(" ")}`);
    return element;
  };
  return { chart, editor, core: editor.core, mount, part };
}

export const nextFrame = () => new Promise(requestAnimationFrame);

export function centreOf(element: Element): Point {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
}

/** Presses an element, at its centre unless `at` says otherwise. `keys` are the modifiers, and the button. */
export function press(target: Element, keys: PointerEventInit = {}, at = centreOf(target)) {
  let pointer = at;
  const init = (more?: PointerEventInit): PointerEventInit => ({
    bubbles: true,
    cancelable: true,
    composed: true,
    pointerId: 1,
    clientX: pointer.x,
    clientY: pointer.y,
    ...keys,
    ...more,
  });
  const send = (type: string, more?: PointerEventInit) =>
    (target.isConnected ? target : document.body).dispatchEvent(new PointerEvent(type, init(more)));
  send("pointerdown");
  return {
    /** Moves to this distance from the press; resolves when the move has been handled. */
    async moveBy(dx: number, dy: number, more?: PointerEventInit) {
      pointer = { x: at.x + dx, y: at.y + dy };
      send("pointermove", more);
      await nextFrame();
    },
    /** Also sends the click that follows in a browser. */
    release() {
      send("pointerup");
      send("click", { detail: 1 });
    },
    cancel: () => send("pointercancel"),
  };
}

export const click = (target: Element, keys?: PointerEventInit, at?: Point) =>
  press(target, keys, at).release();

export async function drag(target: Element, dx: number, dy: number, keys?: PointerEventInit) {
  const pointer = press(target, keys);
  await pointer.moveBy(dx, dy);
  pointer.release();
}

export function contextClick(target: Element) {
  const { x, y } = centreOf(target);
  const init = { bubbles: true, cancelable: true, button: 2, clientX: x, clientY: y };
  target.dispatchEvent(new MouseEvent("contextmenu", init));
}

/** Takes "Delete", "shift+KeyT" or "mod+KeyA". Returns whether the key was taken. */
export function pressKey(keys: string, target: Element = document.body, more?: KeyboardEventInit): boolean {
  const names = keys.split("+");
  const code = names[names.length - 1];
  const event = new KeyboardEvent("keydown", {
    bubbles: true,
    cancelable: true,
    code,
    key: /^Key.$/.test(code) ? code[3].toLowerCase() : code,
    shiftKey: names.includes("shift"),
    altKey: names.includes("alt"),
    [detectPlatform() === "mac" ? "metaKey" : "ctrlKey"]: names.includes("mod"),
    ...more,
  });
  return !target.dispatchEvent(event);
}

/** Also sends the two clicks that precede it in a browser. */
export function doubleClick(target: Element, at = centreOf(target)) {
  const init = { bubbles: true, cancelable: true, clientX: at.x, clientY: at.y, detail: 2 };
  click(target, {}, at);
  target.dispatchEvent(new MouseEvent("click", init));
  target.dispatchEvent(new MouseEvent("dblclick", init));
}
