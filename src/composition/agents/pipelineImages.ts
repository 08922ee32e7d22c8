// Pictures that wait, for the length of one question, for the agent to fetch them with get_pipeline_image.

import type { ActionResult } from "../../agent/tools/toolTypes";

const dataUrls = new Map<string, string>();
let count = 0;

/** Takes a PNG or JPEG data address and returns its id. */
export function registerPipelineImage(dataUrl: string): string {
  const id = `pi${++count}`;
  dataUrls.set(id, dataUrl);
  return id;
}

export function releasePipelineImage(id: string): void {
  dataUrls.delete(id);
}

export function pipelineImageResult(id: string): ActionResult {
  const dataUrl = dataUrls.get(id);
  if (dataUrl === undefined) return { ok: false, error: `no pipeline image "${id}"` };
  const mimeType = dataUrl.startsWith("data:image/jpeg;") ? "image/jpeg" : "image/png";
  return { ok: true, content: [{ type: "image", mimeType, data: dataUrl.slice(dataUrl.indexOf(",") + 1) }] };
}
