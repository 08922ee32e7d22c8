import type { ChartModel } from "../../kernel/model/chartModel";
import type { EditorCore } from "../core/editorCore";
import { openSaveTemplateDialog, type TemplateVisibility } from "./saveDialog";
import { scrubForSharing } from "./sharingScrub";

export interface TemplateSaveRequest {
  name: string;
  category: string;
  visibility: TemplateVisibility;
  /** The chart with the user's own data, in sheet order; only this user may see it. */
  model: ChartModel;
  /** A PNG of `model`; empty when none could be made. */
  previewDataUrl: string;
  /** All that others may get. A private template has none. */
  sharedModel?: ChartModel;
}

/** Asks the user how to keep the chart. Resolves to nothing when the dialog is cancelled or the editor closes. */
export async function askToSaveAsTemplate(
  { stage, signal }: EditorCore,
  model: ChartModel,
  returnFocus: HTMLElement | undefined,
): Promise<TemplateSaveRequest | undefined> {
  const previewDataUrl = await stage.chart.getDataURL({ pixelRatio: 1 }).catch(withoutPicture);
  const answer =
    !signal.aborted && (await openSaveTemplateDialog({ model, previewDataUrl, returnFocus, signal }));
  if (!answer) return undefined;
  const { name, category, visibility } = answer;
  const request = { name, category, visibility, model, previewDataUrl };
  return visibility === "private" ? request : { ...request, sharedModel: scrubForSharing(model, answer) };
}

function withoutPicture(error: unknown): string {
  console.warn("[chart editor] a template's picture could not be made", error);
  return "";
}
