/*
 * Lets the user pick a format, runs the export and shows its progress and outcome, all in one
 * bottom sheet whose content is replaced at each step. The form leads to run, which shows the
 * progress and then the result or the failure, from where a retry enters run again. These steps
 * share the chosen format, the notes option and whether the sheet is still open. Since an export
 * outlives the sheet, its outcome goes to a toast if the sheet has closed by then.
 */
import { withoutStorylineSlides } from "../../deck/model/slideReads";
import { desktopBridge } from "../../platform/desktopBridge";
import { exportPrefs } from "../../platform/userState";
import { type ButtonVariant, createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { type IconName, iconSvg } from "../../ui/icons";
import { studioIcon, studioIconHtml } from "../../ui/icons/studioIcon";
import { detectPlatform } from "../../ui/platform";
import { openBottomSheet } from "../../ui/popups/sheetDialog";
import { EXPORT_TARGETS, type ExportTarget } from "../shell/studioApi";
import type { StudioController } from "../studioController";
import { exportErrorText, runExport } from "./deckExport";
import { isUnconnected, openPage, toastExported, toastFailure } from "./exportReports";
import type { ExportResult } from "./saveFile";

/**
 * The Record type demands an entry for each export target. The order here has no effect: the
 * buttons follow EXPORT_TARGETS.
 */
const TARGETS: Readonly<Record<ExportTarget, { label: string; icon: IconName }>> = {
  pptx: { label: "PowerPoint", icon: "pptx" },
  slides: { label: "Google Slides", icon: "googleSlides" },
  pdf: { label: "PDF", icon: "pdf" },
};

export function createExportButton(controller: StudioController): HTMLButtonElement {
  const button = createButton({
    variant: "primary",
    className: "pvs-btn pvs-export",
    label: "Export",
    onClick: () => void controller.afterEditing(() => openExportDialog(controller)),
  });
  button.append(studioIcon("chevronDown", 14));
  return button;
}

/** The export continues if the dialog is closed; a message then shows its result. */
export function openExportDialog(controller: StudioController): void {
  const offered = EXPORT_TARGETS.filter((target) => target !== "slides" || canReachSlides(controller));
  // The remembered format may not be on offer now, such as Google Slides when there is neither an
  // exporter nor a way to connect one. The first format offered is then chosen.
  let target = offered.find((each) => each === exportPrefs.get("target")) ?? offered[0]!;
  // Anything but "1" counts as off, also when nothing was stored yet.
  let stickersAsNotes = exportPrefs.get("notes") === "1";
  let isOpen = true;
  const { dialog, close } = openBottomSheet(controller.root, "Export deck", "pvs-export-dlg", () => {
    isOpen = false;
  });
  choose();

  // Draws the whole form anew from the current format, so a click on another format also adds or
  // removes the notes option.
  function choose() {
    const targets = element("div", "pvs-targets");
    targets.role = "radiogroup";
    targets.ariaLabel = "Format";
    targets.append(...offered.map(targetButton));
    const go = action("Export", run, "primary", "pvs-export-go");
    const hasStickers = controller.deck.slides.some(({ stickers }) => stickers.length > 0);
    // Only the PowerPoint export reads this option, and without stickers it would change nothing.
    const options = target === "pptx" && hasStickers ? [notesOption()] : [];
    dialog.replaceChildren(heading("Export deck"), targets, ...options, actions(go, action("Cancel", close)));
    // Comes after replaceChildren, as a button outside the document can't take the focus. Enter
    // then starts the export.
    go.focus();
  }

  function targetButton(offer: ExportTarget) {
    const isChosen = offer === target;
    const { icon, label } = TARGETS[offer];
    const button = element("button", `pvs-target${isChosen ? " is-on" : ""}`);
    button.type = "button";
    button.role = "radio";
    button.ariaChecked = String(isChosen);
    // This markup is put together from the constants in TARGETS. Text from the deck must not go in
    // this way, as it would be parsed as HTML.
    button.innerHTML = `${studioIconHtml(icon, 22)}<b>${label}</b>`;
    button.addEventListener("click", () => {
      target = offer;
      choose();
    });
    return button;
  }

  function notesOption() {
    const label = "Stickers as speaker notes";
    const option = element("div", "pvs-dlg-option");
    const toggle = element("button", "pvs-toggle");
    toggle.type = "button";
    toggle.role = "switch";
    toggle.ariaLabel = label;
    toggle.ariaChecked = toggle.ariaPressed = String(stickersAsNotes);
    toggle.addEventListener("click", () => {
      stickersAsNotes = !stickersAsNotes;
      // Stored at once, so it is kept even if the user then cancels, and exportDeckWithToasts
      // reads it too. The format is stored only when an export starts.
      exportPrefs.set("notes", stickersAsNotes ? "1" : "0");
      toggle.ariaChecked = toggle.ariaPressed = String(stickersAsNotes);
    });
    option.append(label, toggle);
    return option;
  }

  // Serves both "Export" and "Retry", and takes the format and the option as they stand at that
  // moment.
  async function run() {
    exportPrefs.set("target", target);
    if (target === "slides" && !controller.slidesExporter) {
      close();
      // Called for its message with the "Set up" action; its answer is already known from the
      // condition above.
      isUnconnected(controller, target);
      return;
    }
    const cancelling = new AbortController();
    // Only the Google Slides export listens to the signal, so only it gets a cancel button.
    const progress = showProgress(target === "slides" ? cancelling : null);
    try {
      const result = await runExport(controller, target, { stickersAsNotes }, progress, cancelling.signal);
      // The user has cancelled and the sheet is gone, so a result that still arrives is dropped
      // without a toast. The catch below does the same for the AbortError with which a cancelled
      // export normally ends.
      if (cancelling.signal.aborted) return;
      // Without a result, the user cancelled or the browser's print dialog took over: an open
      // sheet closes, and a closed one needs no message.
      if (isOpen && result) showDone(result);
      else if (isOpen) close();
      else if (result) toastExported(controller, result);
    } catch (error) {
      if (cancelling.signal.aborted) return;
      if (isOpen) showFailure(error);
      else toastFailure(controller, error);
    }
  }

  function showProgress(cancelling: AbortController | null) {
    const bar = element("div", "pvs-progress is-indeterminate");
    const fill = element("i");
    bar.append(fill);
    const status = element("p", "pvs-dlg-note", "Starting");
    status.role = "status";
    dialog.replaceChildren(heading("Exporting"), bar, status);
    if (cancelling) {
      // Cancelling aborts as well as closes. Closing the sheet in another way leaves the signal
      // alone, and the export goes on.
      const cancel = () => {
        cancelling.abort();
        close();
      };
      dialog.append(actions(action("Cancel", cancel)));
    }
    // The button that had the focus has just been removed, so the focus is kept inside the dialog.
    dialog.focus();
    return (text: string, fraction?: number) => {
      status.textContent = text;
      bar.classList.toggle("is-indeterminate", fraction === undefined);
      // Without a fraction the inline width is cleared and the style sheet decides. Once all
      // charts of a PowerPoint export are drawn the fraction is 0.85, which gives 85%.
      fill.style.width = fraction === undefined ? "" : `${Math.round(Math.min(1, fraction) * 100)}%`;
    };
  }

  function showDone(result: ExportResult) {
    const deck = withoutStorylineSlides(controller.deck);
    const count = deck.slides.length;
    const { label } = TARGETS[target];
    // A result with an address carries the deck's title as its name, which the heading shows
    // already, so the name is listed only for files.
    const facts = [`${count} slide${count === 1 ? "" : "s"}`, label, ...(result.url ? [] : [result.name])];
    const mark = element("span", "pvs-ok-mark");
    mark.append(studioIcon("check", 22));
    const done = element("div", "pvs-dlg-done");
    done.append(mark, heading(`Exported ${deck.title}`), element("p", "pvs-dlg-note", facts.join(" · ")));
    const buttons = [...resultActions(controller, result), action("Close", close)];
    const row = actions(...buttons);
    row.classList.add("is-center");
    dialog.replaceChildren(done, row);
    // There is at least the "Close" button, so the first one exists even if the result offers no
    // action.
    buttons[0]!.focus();
  }

  function showFailure(error: unknown) {
    console.error("[studio] export failed", error);
    const reason = element("p", "pvs-dlg-note is-error", exportErrorText(error));
    reason.role = "alert";
    const retry = action("Retry", run, "primary");
    dialog.replaceChildren(heading("Export failed"), reason, actions(retry, action("Close", close)));
    retry.focus();
  }
}

/** An agent creates the presentation, or the user can be led to connecting one. */
function canReachSlides({ slidesExporter, relayOpener }: StudioController): boolean {
  return slidesExporter !== null || relayOpener !== null;
}

/**
 * The first action that applies wins: open the address, then open the saved file through the
 * desktop bridge, then download again. The main action comes first in the list, because showDone
 * focuses the first button.
 */
function resultActions(
  controller: StudioController,
  { url, path, again }: ExportResult,
): HTMLButtonElement[] {
  if (url) return [action("Open in Google Slides", () => openPage(url), "primary", "", "external")];
  const bridge = desktopBridge();
  if (path && bridge) {
    const folder = detectPlatform() === "mac" ? "Show in Finder" : "Show in folder";
    const open = async () => {
      // Resolves to the reason if the file can't be opened; an empty answer counts as success.
      const refusal = await bridge.openPath(path);
      if (refusal) controller.toast(`The file could not be opened: ${refusal}`);
    };
    return [
      action("Open", open, "primary", "", "external"),
      action(folder, () => void bridge.showInFolder(path), "secondary", "", "folder"),
    ];
  }
  return again ? [action("Download again", again, "primary")] : [];
}

function action(
  label: string,
  onClick: () => void,
  variant: ButtonVariant = "secondary",
  className = "",
  icon?: IconName,
): HTMLButtonElement {
  const markup = icon && iconSvg(icon, { size: 14, stroke: 2 });
  // The trim removes the blank that an empty className leaves behind.
  return createButton({ label, variant, icon: markup, className: `pvs-btn ${className}`.trim(), onClick });
}

function actions(...buttons: HTMLElement[]): HTMLElement {
  const row = element("div", "pvs-dlg-actions");
  row.append(...buttons);
  return row;
}

const heading = (text: string) => element("h2", "", text);
