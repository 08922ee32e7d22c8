import type { Point } from "../../base/rect";
import { element } from "../../ui/element";

/** In client pixels. */
export interface FocusBox {
  left: number;
  top: number;
  width: number;
  height: number;
  kind?: string;
  /** Degrees about its centre. */
  rotation?: number;
}

/** Below and right of the pointer, clear of its arrow. */
const TIP_OFFSET: Point = { x: 4, y: 22 };

/** The boxes around selected axes, and the tip that follows the pointer. Both lie over the whole page. */
export class FocusOverlay {
  readonly #layer = element("div", "pv-focus-layer");
  readonly #tip = element("div", "pv-hover-tip");

  constructor() {
    this.#tip.hidden = true;
    document.body.append(this.#layer, this.#tip);
  }

  sync(boxes: readonly FocusBox[]) {
    const isShown = ({ left, top, width, height }: FocusBox) =>
      Number.isFinite(left) && Number.isFinite(top) && width > 0 && height > 0;
    this.#layer.replaceChildren(...boxes.filter(isShown).map(boxElement));
  }

  /** No lines hide it. */
  setTip(lines: readonly string[] | undefined, point?: Point) {
    const tip = this.#tip;
    tip.hidden = !lines?.length;
    if (!lines?.length) return;
    const text = lines.join("\n");
    if (tip.dataset.text !== text) {
      tip.dataset.text = text;
      tip.replaceChildren(...lines.map((line) => element("div", "", line)));
    }
    if (point) this.moveTip(point);
  }

  moveTip({ x, y }: Point) {
    if (this.#tip.hidden) return;
    Object.assign(this.#tip.style, { left: px(x + TIP_OFFSET.x), top: px(y + TIP_OFFSET.y) });
  }

  dispose() {
    this.#layer.remove();
    this.#tip.remove();
  }
}

function boxElement({ left, top, width, height, kind, rotation }: FocusBox): HTMLElement {
  const box = element("div", kind ? `pv-focus-box pv-focus-box--${kind}` : "pv-focus-box");
  Object.assign(box.style, {
    left: px(left),
    top: px(top),
    width: px(Math.max(1, width)),
    height: px(Math.max(1, height)),
    rotate: rotation ? `${rotation}deg` : "",
  });
  return box;
}

const px = (length: number) => `${Math.round(length)}px`;
