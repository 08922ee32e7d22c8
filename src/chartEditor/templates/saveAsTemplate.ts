import type { ChartModel } from "../../kernel/model/chartModel";
import { openSettledChartHost } from "../../slides/render/chartHost";
import type { EditorCore, Stage } from "../core/editorCore";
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
  /** All that others may get, with its own picture. A private template has neither. */
  sharedModel?: ChartModel;
  sharedPreviewDataUrl?: string;
}

const PREVIEW = { pixelRatio: 1 };

/** Asks the user how to keep the chart. Resolves to nothing when the dialog is cancelled or the editor closes. */
export async function askToSaveAsTemplate(
  { stage, signal }: EditorCore,
  model: ChartModel,
  returnFocus: HTMLElement | undefined,
): Promise<TemplateSaveRequest | undefined> {
  const previewDataUrl = await stage.chart.getDataURL(PREVIEW).catch(withoutPicture);
  const answer =
    !signal.aborted && (await openSaveTemplateDialog({ model, previewDataUrl, returnFocus, signal }));
  if (!answer) return undefined;
  const { name, category, visibility } = answer;
  const request = { name, category, visibility, model, previewDataUrl };
  if (visibility === "private") return request;
  const sharedModel = scrubForSharing(model, answer);
  return {
    ...request,
    sharedModel,
    sharedPreviewDataUrl: await pictureOf(sharedModel, stage).catch(withoutPicture),
  };
}

/** A picture of another chart at this one's size. */
async function pictureOf(model: ChartModel, { chart }: Stage): Promise<string> {
  const { width, height } = chart.getContentBounds();
  const host = await openSettledChartHost({ ...model, w: width, h: height }, chart);
  try {
    return await host.chart.getDataURL(PREVIEW);
  } finally {
    host.dispose();
  }
}

function withoutPicture(error: unknown): string {
  console.warn("[chart editor] a template's picture could not be made", error);
  return "";
}
