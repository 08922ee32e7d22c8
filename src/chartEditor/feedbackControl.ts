import { errorMessage } from "../base/errorMessage";
import { fieldsOf } from "../base/fieldsOf";
import type { ChartModel } from "../kernel/model/chartModel";
import { extensionContextAlive, sendToExtensionWorker } from "../platform/extension/extensionRuntime";
import { debugLog } from "../ui/debugState";
import { element } from "../ui/element";
import { iconSvg } from "../ui/icons";
import { CONTROLS_LOG_SCOPE, frameButton, shieldFromFrame } from "./data/frameControls";

const FAILURE = "Unable to submit feedback.";

/** A button on the frame that lets the user send a note, with the chart, to the browser extension. */
export function createFeedbackControl(frame: HTMLElement, { getModel }: { getModel(): ChartModel }) {
  const toggle = frameButton("Give Feedback");
  toggle.classList.add("qd-feedback-btn");
  const close = element("button", "qd-feedback-close", "×");
  Object.assign(close, { type: "button", ariaLabel: "Close feedback" });
  const text = element("textarea", "qd-feedback-textarea");
  Object.assign(text, { placeholder: "Share your feedback", ariaLabel: "Feedback message" });
  const send = element("button", "qd-feedback-send");
  Object.assign(send, { type: "button", ariaLabel: "Send feedback" });
  send.innerHTML = iconSvg("arrowUp", { size: 22, stroke: 2.5 });
  const panel = element("div", "qd-feedback-panel", close, text, send);
  const error = element("div", "qd-feedback-error");
  error.role = "alert";
  const root = frame.appendChild(element("div", "qd-feedback-root", toggle, panel, error));
  shieldFromFrame(root, "Feedback control pointerdown");

  const setOpen = (isOpen: boolean) => {
    error.textContent = "";
    panel.hidden = !isOpen;
    toggle.ariaExpanded = String(isOpen);
    if (isOpen) requestAnimationFrame(() => text.focus());
  };
  const setBusy = (isBusy: boolean) => {
    for (const control of [toggle, close, text, send]) control.disabled = isBusy;
  };
  const submit = async () => {
    if (send.disabled) return;
    const feedback = text.value.trim();
    if (feedback === "") {
      error.textContent = "Feedback cannot be empty.";
      text.focus();
      return;
    }
    error.textContent = "";
    setBusy(true);
    const failure = await sendFeedback(feedback, getModel());
    setBusy(false);
    if (failure) {
      error.textContent = failure;
    } else {
      text.value = "";
      setOpen(false);
    }
  };
  const onClick = (button: HTMLElement, logMessage: string, act: () => void) =>
    button.addEventListener("click", () => {
      debugLog(CONTROLS_LOG_SCOPE, logMessage);
      act();
    });

  onClick(toggle, "Feedback toggle click", () => setOpen(toggle.ariaExpanded !== "true"));
  onClick(close, "Feedback close click", () => setOpen(false));
  onClick(send, "Feedback submit click", submit);
  text.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    void submit();
  });
  setOpen(false);
  return { dispose: () => root.remove() };
}

/** Returns why it failed, or nothing. */
async function sendFeedback(feedback: string, model: ChartModel): Promise<string | undefined> {
  if (!extensionContextAlive()) return "Feedback submission is unavailable in this environment.";
  try {
    const message = { type: "QD_SUBMIT_FEEDBACK", feedback, model };
    const { ok, error } = fieldsOf(await sendToExtensionWorker(message, { timeoutMessage: FAILURE }));
    if (ok === true) return undefined;
    return (typeof error === "string" && error.trim()) || FAILURE;
  } catch (error) {
    return errorMessage(error) || FAILURE;
  }
}
