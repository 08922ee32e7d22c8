/*
 * Builds the small label that tells the user when a deck isn't stored as it should be. The caller
 * passes the present troubles to `show` at each change, and the same element is refilled or
 * hidden; nothing is remembered between calls.
 */
import { element } from "../../ui/element";
import { injectStyle } from "../../ui/style/injectStyle";
import type { SaveTrouble } from "./autosave";

/**
 * The `[hidden]` rule is needed because the class sets `display`, which would otherwise override
 * the browser's own hiding.
 */
const STYLE = `
.pvs-save-mark { display: inline-flex; align-items: center; gap: 6px; height: 24px; padding: 0 10px; border-radius: 12px;
  background: color-mix(in oklab, var(--pv-warning) 14%, var(--pv-surface)); color: var(--pv-foreground);
  font: var(--pv-weight-medium) var(--pv-text-xs) / 1 var(--pv-font-sans); white-space: nowrap; }
.pvs-save-mark[hidden] { display: none; }
.pvs-save-mark::before { content: ""; width: 6px; height: 6px; border-radius: 50%; background: var(--pv-warning); }
`;

/**
 * Being a `Record` over `SaveTrouble`, this fails to compile when a new kind of trouble has no
 * text.
 */
const TEXTS: Record<SaveTrouble, (title: string) => { label: string; advice: string }> = {
  "not-kept": (title) => ({
    label: "Not saved",
    advice: `This device has no room for “${title}”. Free some space or delete old decks; saving is tried again by itself.`,
  }),
  offline: () => ({
    label: "On this device only",
    advice:
      "Plovinta can't reach its web service. Your decks are kept on this device and sent when it answers again; if it doesn't, restart Plovinta.",
  }),
  "too-large": (title) => ({
    label: "On this device only",
    advice: `“${title}” is too large for the cloud. Remove large pictures to have it on your other devices.`,
  }),
};

export interface SaveMark {
  readonly el: HTMLElement;
  /** Shows the first of the troubles, or nothing. */
  show(troubles: readonly { trouble: SaveTrouble; title: string }[]): void;
}

/** Stands in the top bar for as long as a deck isn't stored as it should be. */
export function createSaveMark(): SaveMark {
  injectStyle("pvs-save-mark-styles", STYLE);
  const el = element("span", "pvs-save-mark");
  el.role = "status";
  el.hidden = true;
  return {
    el,
    // The order of the list decides: with "not-kept" before "offline", the label reads "Not
    // saved". An empty list leaves `first` undefined, which hides the mark and clears its text and
    // tooltip.
    show([first]) {
      el.hidden = !first;
      const { label, advice } = first ? TEXTS[first.trouble](first.title) : { label: "", advice: "" };
      el.textContent = label;
      el.title = advice;
    },
  };
}
