import type { Rect } from "../../base/rect";
import { FormatControls, type FormatControlsHost } from "../../chartToolbar/numberFormat/formatControls";
import { element, withAttributes } from "../../ui/element";
import { injectLabelFormatChipStyles } from "./labelFormatChipStyles";

const MARGIN_PX = 8;

/** The number format and the tokens of the label that is being typed, in a small panel beside it. */
export class LabelFormatChip {
  readonly #host = withAttributes(element("div", "pv-label-format-chip"), { "data-qd-no-drag": "true" });
  readonly #controls: FormatControls;

  constructor(label: FormatControlsHost) {
    injectLabelFormatChipStyles();
    this.#controls = new FormatControls(label);
    this.#host.append(this.#controls.numberRow, this.#controls.contentRow);
    this.#host.addEventListener("pointerdown", (press) => press.stopPropagation());
    this.#host.addEventListener("mousedown", (press) => {
      press.stopPropagation();
      // A press between the controls would take the focus from the label, and end its edit.
      if (!(press.target instanceof HTMLInputElement)) press.preventDefault();
    });
    document.body.append(this.#host);
  }

  /** Reads the format anew and stands above this client rectangle, or below it where there is no room. */
  show({ x, y, height }: Rect) {
    const host = this.#host;
    host.classList.add("is-open");
    this.#controls.sync();
    this.#controls.setActive(true);
    const above = y - host.offsetHeight - MARGIN_PX;
    const top = above < MARGIN_PX ? y + height + MARGIN_PX : above;
    const inside = (at: number, room: number) => `${Math.max(MARGIN_PX, Math.min(at, room - MARGIN_PX))}px`;
    Object.assign(host.style, {
      top: inside(top, innerHeight - host.offsetHeight),
      left: inside(x, innerWidth - host.offsetWidth),
    });
  }

  hide() {
    this.#controls.closeScaleMenu();
    this.#controls.setActive(false);
    this.#host.classList.remove("is-open");
  }

  dispose() {
    this.#controls.dispose();
    this.#host.remove();
  }
}

export const isFormatChipElement = (target: Element) =>
  target.closest(".pv-label-format-chip, .pv-fmt-tip, .pv-fmt-scale-menu") !== null;
