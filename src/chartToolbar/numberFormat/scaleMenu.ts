/*
 * Builds a listbox of scale factors in the page body, below its trigger, and lives only while its
 * abort controller does. A pick, a dismissal and the caller all close it by aborting that
 * controller, and the abort handler alone removes the element and resets the trigger's expanded
 * state. The menu keeps no choice of its own: the picked magnitude goes to `onPick`.
 */
import { element } from "../../ui/element";
import { rovingFocus } from "../../ui/focus/focus";
import { dismissOn } from "../../ui/popups/dismiss";
import { computeFixedPosition, viewportOf } from "../../ui/popups/placement";
import { stopEvent } from "../../ui/stopEvent";
import { formatButton } from "./formatButton";
import { SCALE_STEPS, scaleLabel } from "./formatSteps";

export interface ScaleMenuOptions {
  trigger: HTMLElement;
  current: number;
  onPick: (step: number) => void;
}

/** Opens the list of scale factors under its trigger. Aborting the returned controller closes it. */
export function openScaleMenu({ trigger, current, onPick }: ScaleMenuOptions): AbortController {
  const session = new AbortController();
  const { signal } = session;
  const options = SCALE_STEPS.map((step) => {
    const pick = () => {
      onPick(step);
      // Focus is moved first: an inline editor closes when the focused element is removed.
      trigger.focus({ preventScroll: true });
      session.abort();
    };
    const option = formatButton("pv-fmt-scale-option", pick, scaleLabel(step));
    option.role = "option";
    option.ariaSelected = String(step === current);
    option.classList.toggle("is-active", step === current);
    return option;
  });
  const menu = element("div", "pv-fmt-scale-menu", ...options);
  menu.role = "listbox";
  menu.ariaLabel = "Scale";
  document.body.append(menu);
  // The menu has to be in the page by now, as its offset sizes would be 0 before.
  const { left, top } = computeFixedPosition({
    anchor: trigger.getBoundingClientRect(),
    panel: { width: menu.offsetWidth, height: menu.offsetHeight },
    viewport: viewportOf(menu),
    prefer: "below",
    gap: 4,
  });
  Object.assign(menu.style, { left: `${left}px`, top: `${top}px` });

  trigger.ariaExpanded = "true";
  signal.addEventListener("abort", () => {
    menu.remove();
    trigger.ariaExpanded = "false";
  });
  dismissOn({
    panel: menu,
    opener: trigger,
    signal,
    onDismiss: (reason) => {
      // The focus goes back only on Escape from inside the menu; on any other dismissal it is left
      // alone.
      if (reason === "escape" && menu.contains(document.activeElement))
        trigger.focus({ preventScroll: true });
      session.abort();
    },
  });
  rovingFocus(menu, ".pv-fmt-scale-option", signal);
  menu.addEventListener("keydown", stopEvent, { signal });
  // A magnitude that isn't listed, such as 4, gives index -1; no option is then marked, and the
  // first one gets the focus.
  (options[SCALE_STEPS.indexOf(current)] ?? options[0]).focus({ preventScroll: true });
  return session;
}
