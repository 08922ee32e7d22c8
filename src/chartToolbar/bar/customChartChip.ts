// Stands first in the bar of a custom chart: names it, flags one that failed to draw, and leads to the chat.
import type { ChartSpec } from "../../kernel/model/chartModel";
import { customSpecFaults } from "../../models/custom/customRules";
import { element, withAttributes } from "../../ui/element";
import { rovingFocus } from "../../ui/focus/focus";
import type { IconName } from "../../ui/icons";
import { dismissOn } from "../../ui/popups/dismiss";
import { positionTip } from "../../ui/popups/placement";
import { cancelAnimations, playPopupExit } from "../../ui/popups/popupMotion";
import type { AskAiRequest } from "../host";
import { isKeyboardClick, plainButton, setText } from "./button";
import { customPanelSections } from "./customChartPanel";
import { injectCustomChartStyles } from "./customChartStyles";
import { iconSlot } from "./icons";

export interface CustomChartChipOptions {
  /** The chart's frame, in which the drawing lies. */
  host: HTMLElement;
  /**
   * Called anew for each use, so the chip keeps no copy of the spec that could grow old.
   */
  getSpec(): ChartSpec;
  /**
   * Without it the rows that ask AI are still listed, but do nothing except close the menu.
   */
  onAskAi?(request?: AskAiRequest): void;
}

export interface CustomChartChip {
  /**
   * The caller puts it into the page. It stays hidden until a `sync` finds a custom chart.
   */
  readonly root: HTMLElement;
  /** Shows the chip for a custom chart, and hides it for any other. */
  sync(): void;
  dispose(): void;
}

const CONVERT_TO_NATIVE_PROMPT =
  "Convert this to the closest native Plovinta chart type, keeping the data, title and footnote.";
const EXPLANATION =
  "Plovinta has no native type for this chart. Change it by asking AI or by editing the data.";

/**
 * The menu and the panel share one chip and the state in `opened`, so at most one of them is open.
 * Their content is built anew at each opening, from the spec and the drawing as they are then.
 * `sync` starts the watch for drawing errors, and `hide` ends it.
 */
export function createCustomChartChip({ host, getSpec, onAskAi }: CustomChartChipOptions): CustomChartChip {
  injectCustomChartStyles();
  const label = element("span", "pv-custom-label");
  const chip = plainButton("pv-tb-btn pv-custom-chip", { "aria-haspopup": "menu", "aria-expanded": "false" });
  chip.append(iconSlot("aiMark"), label, iconSlot("chevronDown"));
  const menu = withAttributes(element("div", "pv-legend-menu pv-custom-menu"), { role: "menu" });
  const panel = withAttributes(element("div", "pv-legend-menu pv-custom-panel"), {
    role: "dialog",
    "aria-label": "Spec and history",
  });
  const root = element("div", "pv-legend-wrap pv-custom-wrap", chip, menu, panel);
  root.hidden = true;
  let opened: { popup: HTMLElement; listening: AbortController } | undefined;

  const drawnError = () => host.querySelector(".pv-custom-error");
  const markError = () => chip.classList.toggle("has-error", drawnError() !== null);
  // A custom chart is drawn some time after the render that asked for it.
  const drawing = new MutationObserver(markError);

  // Undefined means that no error is drawn. Broken rules are named in preference to the text in
  // the drawing, which serves when the spec breaks none. The result can be an empty string, so
  // callers have to compare with undefined.
  function errorText(): string | undefined {
    const error = drawnError();
    if (!error) return undefined;
    const { custom } = getSpec();
    const broken = custom ? customSpecFaults(custom.spec).map(({ message }) => message) : [];
    const lines = [...error.querySelectorAll("tspan")].map(({ textContent }) => textContent);
    return (broken.length > 0 ? broken : lines).join("\n");
  }

  function row(text: string, icon: IconName, run: () => void, className = "") {
    const classes = `pv-legend-pos-item pv-item-icon ${className}`.trim();
    const button = plainButton(classes, { role: "menuitem" }, iconSlot(icon), element("span", "", text));
    button.addEventListener("click", (event) => {
      // Closing comes first: the row for the panel opens it in `run`, and a later close would shut
      // it again. After a key press the focus returns to the chip.
      close(isKeyboardClick(event));
      run();
    });
    return button;
  }

  function openMenu(focusesFirst: boolean) {
    const error = errorText();
    const send = (draft: string) => () => onAskAi?.({ draft, send: true });
    const fix = row(
      "Ask AI to fix",
      "wrench",
      send(`This chart failed to render. Fix it.\n${error}`),
      "is-fix",
    );
    menu.replaceChildren(
      element("p", "pv-custom-why", EXPLANATION),
      ...(error === undefined ? [] : [fix]),
      row("Ask AI to change it", "chat", () => onAskAi?.()),
      row("Convert to a native chart", "swap", send(CONVERT_TO_NATIVE_PROMPT)),
      row("Spec and history", "code", () => {
        panel.replaceChildren(...customPanelSections(getSpec().custom));
        open(panel);
      }),
    );
    // The menu has to be open before an item can take the focus, as an element with `display:
    // none` cannot.
    rovingFocus(menu, "[role=menuitem]", open(menu));
    if (focusesFirst) menu.querySelector("button")?.focus({ preventScroll: true });
  }

  /** The signal ends when the popup closes. */
  function open(popup: HTMLElement): AbortSignal {
    close();
    cancelAnimations(popup);
    popup.classList.add("is-open");
    // Measured after `is-open` is set, since a popup that is not displayed has no size.
    positionTip(chip, popup, { prefer: "above", align: "start" });
    showExpanded(true);
    opened = { popup, listening: new AbortController() };
    const { signal } = opened.listening;
    // Escape gives the focus back to the chip; for other reasons it is left where the user put it.
    dismissOn({ panel: popup, opener: chip, signal, onDismiss: (reason) => close(reason === "escape") });
    return signal;
  }

  function close(focusesChip = false) {
    if (!opened) return;
    const { popup, listening } = opened;
    // Cleared before the abort and the exit, so that a further call to `close` returns at once.
    opened = undefined;
    listening.abort();
    // The class goes when the exit has played; removing it now would hide the popup without one.
    playPopupExit(popup, () => popup.classList.remove("is-open"));
    showExpanded(false);
    if (focusesChip) chip.focus({ preventScroll: true });
  }

  function showExpanded(isOpen: boolean) {
    root.classList.toggle("is-open", isOpen);
    chip.ariaExpanded = String(isOpen);
  }

  chip.addEventListener("click", (event) => {
    event.stopPropagation();
    if (opened) close();
    else openMenu(isKeyboardClick(event));
  });
  chip.addEventListener("keydown", (event) => {
    if (event.key !== "ArrowDown") return;
    event.preventDefault();
    // A menu opened by mouse has not taken the focus, so the arrow key moves into it. An open
    // panel gives way to the menu.
    if (opened?.popup === menu) menu.querySelector("button")?.focus({ preventScroll: true });
    else openMenu(true);
  });

  function hide() {
    drawing.disconnect();
    close();
  }

  return {
    root,
    sync() {
      const { type, custom } = getSpec();
      // `toggleAttribute` returns whether the attribute is now present: true means that the chart
      // is not a custom one.
      if (root.toggleAttribute("hidden", type !== "custom")) return hide();
      const name = custom?.label?.trim();
      // A label of " Sankey " gives "Custom · Sankey"; a blank or missing one gives "Custom
      // chart".
      setText(label, name ? `Custom · ${name}` : "Custom chart");
      markError();
      // Observing the same element again replaces the earlier registration, so repeated syncs do
      // not add up.
      drawing.observe(host, { childList: true, subtree: true });
    },
    dispose() {
      hide();
      root.remove();
    },
  };
}
