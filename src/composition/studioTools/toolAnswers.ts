// Answers are JSON, which leaves out the fields that are undefined.

import type { ActionResult } from "../../agent/tools/toolTypes";

export function errorResult(error: string): ActionResult {
  return { ok: false, error };
}

export function pictureResult(text: string, pngDataUrl: string): ActionResult {
  const data = pngDataUrl.slice(pngDataUrl.indexOf(",") + 1);
  return {
    ok: true,
    content: [
      { type: "text", text },
      { type: "image", data, mimeType: "image/png" },
    ],
  };
}
