// Shared by the buttons on a chart's frame.
import { debugLog } from "../../ui/debugState";
import { element } from "../../ui/element";
import { stopEvent } from "../../ui/stopEvent";
import { injectFrameControlStyles } from "./frameControlStyles";

export const CONTROLS_LOG_SCOPE = "ChartControls";

export function frameButton(label: string, title = label): HTMLButtonElement {
  injectFrameControlStyles();
  const button = element("button", "qd-sheets-btn", label);
  Object.assign(button, { type: "button", title, ariaLabel: label });
  button.dataset.label = label;
  return button;
}

/** Presses and clicks on the control neither drag nor select the frame. */
export function shieldFromFrame(control: HTMLElement, pressLogMessage: string): void {
  control.dataset.qdNoDrag = "true";
  control.addEventListener("pointerdown", () => debugLog(CONTROLS_LOG_SCOPE, pressLogMessage));
  for (const type of ["pointerdown", "mousedown", "click", "dblclick"])
    control.addEventListener(type, stopEvent);
}
