// Exports that report through messages of the Studio, without a dialog.
import { exportPrefs } from "../../platform/userState";
import type { ExportTarget } from "../shell/studioApi";
import type { StudioController } from "../studioController";
import { exportErrorText, NO_SLIDES_EXPORTER, runExport } from "./deckExport";
import type { ExportResult } from "./saveFile";

export async function exportDeckWithToasts(controller: StudioController, target: ExportTarget) {
  if (isUnconnected(controller, target)) return;
  controller.toast("Exporting");
  try {
    const options = { stickersAsNotes: exportPrefs.get("notes") === "1" };
    const result = await controller.afterEditing(() =>
      runExport(controller, target, options, () => undefined),
    );
    if (result) toastExported(controller, result);
  } catch (error) {
    toastFailure(controller, error);
  }
}

/** Returns true if no agent can create the presentation, after telling the user how to change that. */
export function isUnconnected(controller: StudioController, target: ExportTarget): boolean {
  if (target !== "slides" || controller.slidesExporter) return false;
  controller.toast(NO_SLIDES_EXPORTER, { label: "Set up", run: () => controller.openRelaySetup() });
  return true;
}

export function toastExported(controller: StudioController, { name, url }: ExportResult) {
  controller.toast(`Exported ${name}`, url ? { label: "Open deck", run: () => openPage(url) } : undefined);
}

export function toastFailure(controller: StudioController, error: unknown) {
  console.error("[studio] export failed", error);
  controller.toast(`Export failed: ${exportErrorText(error)}`);
}

/** Opens in the system's browser, as the desktop window shows no other pages. */
export function openPage(url: string) {
  window.open(url, "_blank", "noopener");
}
