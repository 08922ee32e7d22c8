/*
 * Builds a bottom sheet from a constant table of shortcuts and toggles it. One module-level handle
 * tells whether a sheet is open, so a second call closes it, whichever host is passed. The sheet's
 * closing callback clears that handle and removes the key listener that lives as long as the
 * sheet.
 */
import { detectPlatform } from "../../ui/platform";
import { openBottomSheet } from "../../ui/popups/sheetDialog";

/**
 * A row with a third entry is shown only if the host has that feature: without a chat, "Ask the
 * agent" is left out.
 */
type Row = readonly [label: string, caps: string, needs?: "chat"];

/** Caps are separated by a middle dot; ⌘, ⇧ and ⌥ are replaced by the platform's own names. */
const SHORTCUT_SHEET: readonly { group: string; rows: readonly Row[] }[] = [
  {
    group: "Tools",
    rows: [
      ["Select", "V"],
      ["Text", "T"],
      ["Rectangle", "R"],
      ["Ellipse", "O"],
      ["Line", "L"],
      ["Chevron", "⇧ · C"],
      ["Sticker", "S"],
    ],
  },
  {
    group: "Insert",
    rows: [
      ["Chart", "C"],
      ["Table", "B"],
      ["Harvey ball", "H"],
      ["Icon", "I"],
      ["Align", "A"],
      ["Paste image", "⌘ · V"],
    ],
  },
  {
    group: "Edit",
    rows: [
      ["Undo", "⌘ · Z"],
      ["Redo", "⌘ · ⇧ · Z"],
      ["Copy, cut, paste", "⌘ · C / X / V"],
      ["Duplicate", "⌘ · D"],
      ["Group, ungroup", "⌘ · G / ⇧ G"],
      ["Select all", "⌘ · A"],
      ["Delete", "Delete"],
      ["Edit text", "Enter"],
      ["Nudge 1 px, 10 px", "Arrows · ⇧ Arrows"],
      ["Forward, backward", "⌘ · ] / ["],
      ["To front, to back", "⌘ · ⇧ · ] / ["],
      ["Deselect", "Esc"],
    ],
  },
  {
    group: "Drag",
    rows: [
      ["Lock to an axis", "⇧ · drag"],
      ["Keep proportions", "⇧ · resize"],
      ["Add to selection", "⇧ · click"],
      ["Skip snapping", "⌥ · drag"],
    ],
  },
  {
    group: "View",
    rows: [
      ["Grid or slide", "G"],
      ["Previous, next slide", "PgUp · PgDn"],
      ["Zoom in, out", "⌘ · + / -"],
      ["Fit", "⌘ · 0"],
      ["Pan", "Space · drag"],
      ["Home", "⌘ · ⇧ · H"],
      ["Toggle sidebar", "⌘ · \\"],
      ["Ask the agent", "⌘ · K", "chat"],
      ["This sheet", "?"],
    ],
  },
];

let openSheet: { close(): void } | undefined;

/** Opens the sheet over the Studio, with the keys that are available, or closes it. */
export function toggleShortcutSheet(host: HTMLElement, { hasChat }: { hasChat: boolean }): void {
  if (openSheet) {
    openSheet.close();
    return;
  }
  // Aborted in the closing callback, so that "?" is no longer caught here once the sheet is gone.
  const end = new AbortController();
  const { dialog, close } = openBottomSheet(host, "Keyboard shortcuts", "", () => {
    openSheet = undefined;
    end.abort();
  });
  openSheet = { close };
  dialog.innerHTML = `<h2>Keyboard shortcuts</h2><div class="pvs-sheet-cols">${SHORTCUT_SHEET.map(
    ({ group, rows }) => {
      const shown = rows.filter(([, , needs]) => !needs || hasChat);
      return `<section><h3>${group}</h3>${shown.map(rowHtml).join("")}</section>`;
    },
  ).join("")}</div>`;
  // Capturing on the document comes before handlers that listen on the way up. Without stopping
  // the event here, the same press could reach a shortcut that toggles the sheet again.
  document.addEventListener(
    "keydown",
    (event) => {
      if (event.key !== "?") return;
      event.preventDefault();
      event.stopPropagation();
      close();
    },
    { capture: true, signal: end.signal },
  );
}

function rowHtml([label, caps]: Row): string {
  // "⌘ · ⇧ · Z" becomes three caps, but "⌘ · C / X / V" two, because a slash doesn't separate.
  const keys = caps.split(" · ").map((cap) => `<kbd>${platformWords(cap)}</kbd>`);
  return `<div class="pvs-sheet-row"><span>${label}</span><span class="pvs-sheet-keys">${keys.join("")}</span></div>`;
}

function platformWords(cap: string): string {
  if (detectPlatform() === "mac") return cap;
  // A string pattern replaces the first match only, so one cap may hold each symbol once: "G / ⇧
  // G" becomes "G / Shift G".
  return cap.replace("⌘", "Ctrl").replace("⇧", "Shift").replace("⌥", "Alt");
}
