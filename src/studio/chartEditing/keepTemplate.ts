import { plainCopy } from "../../base/plainCopy";
import type { TemplateSaveRequest } from "../../chartEditor/templates/saveAsTemplate";
import type { Frame } from "../../deck/model/schemas";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { StudioController } from "../studioController";
import { saveChartTemplate, TemplateLibraryError } from "../templates/templateClient";

/** Stores a chart as a layout on the web service, with its place on the slide, and shows the user the result. */
export async function keepTemplate(controller: StudioController, request: TemplateSaveRequest, frame: Frame) {
  const {
    name,
    category,
    visibility,
    model,
    previewDataUrl,
    sharedModel,
    sharedPreviewDataUrl = "",
  } = request;
  try {
    await saveChartTemplate({
      name,
      category,
      visibility,
      frame,
      own: { model: withLegendsAttached(model), previewDataUrl },
      shared: sharedModel && {
        model: withLegendsAttached(sharedModel),
        previewDataUrl: sharedPreviewDataUrl,
      },
    });
    controller.toast(`Saved "${name}" as a template`);
  } catch (error) {
    console.error("[studio] a template could not be saved", error);
    const isSignedOut = error instanceof TemplateLibraryError && error.status === 401;
    controller.toast(isSignedOut ? "Sign in to save a template" : `Could not save "${name}" as a template`);
  }
}

/** On a slide, a detached legend is a separate picture, but a template contains only the chart. */
function withLegendsAttached(model: ChartModel): ChartModel {
  const copy = plainCopy(model);
  for (const group of copy.spec.legend?.groups ?? []) delete group.detached;
  return copy;
}
