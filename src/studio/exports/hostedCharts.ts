// Charts on the web service, where other pages show them by their address.

import type { ChartModel } from "../../kernel/model/chartModel";
import { endpoints } from "../../platform/session/endpoints";
import { getAccessToken } from "../../platform/session/session";

export interface HostedChartUpload {
  model: Pick<ChartModel, "table" | "spec">;
  pngDataUrl: string;
}

/** A hosted chart as the service returns it. */
export interface HostedChart {
  /**
   * Unknown, as the answer is parsed JSON that nobody has checked. Callers must test the type
   * before use, as createHostedChart does.
   */
  id?: unknown;
  model?: unknown;
}

const READ_TIMEOUT_MS = 15_000;

/** Resolves to the id of the new chart. */
export async function createHostedChart(chart: HostedChartUpload): Promise<string> {
  const { id } = await upload("POST", endpoints.hostedCharts, chart);
  if (typeof id !== "string") throw new Error("The web service hosted the chart without telling its id");
  return id;
}

/**
 * The id is split off because it belongs in the address; the rest becomes the body.
 */
export function updateHostedChart({
  id,
  ...chart
}: HostedChartUpload & { id: string }): Promise<HostedChart> {
  return upload("PUT", chartAddress(id), chart);
}

/** Anyone may read a hosted chart. */
export async function getHostedChart(id: string): Promise<HostedChart> {
  // The limit also covers reading the body, since the signal stays tied to the response.
  const signal = AbortSignal.timeout(READ_TIMEOUT_MS);
  return answerOf(await fetch(chartAddress(id), { credentials: "omit", signal }));
}

/** The public picture. */
export function hostedChartPngUrl(id: string): string {
  return `${chartAddress(id)}.png`;
}

async function upload(method: "POST" | "PUT", address: string, { model, pngDataUrl }: HostedChartUpload) {
  // "data:image/png;base64,AAAA" gives "AAAA". Without the separator, or with nothing after it,
  // the upload fails before a token is asked for.
  const [, pngBase64] = pngDataUrl.split("base64,");
  if (!pngBase64) throw new Error("Chart image is not a base64 data URL.");
  const token = await getAccessToken();
  if (!token) throw new Error("Sign in to host a chart");
  const headers = { "Content-Type": "application/json", Authorization: `Bearer ${token}` };
  const body = JSON.stringify({ model, pngBase64, embed: true });
  return answerOf(await fetch(address, { method, headers, body }));
}

async function answerOf(response: Response): Promise<HostedChart> {
  // Read as text first, because a body can be read only once and a refusal may not be JSON. An
  // empty body of a successful answer becomes an empty object.
  const text = await response.text();
  if (response.ok) return text ? JSON.parse(text) : {};
  const { status, statusText } = response;
  throw new Error(`Plovinta API ${status}: ${refusalIn(text) ?? `${status} ${statusText}`}`);
}

/**
 * Prefers the error field of a JSON answer, then the plain text. Undefined, for JSON without an
 * error or an empty body, makes the caller fall back to the status.
 */
function refusalIn(text: string): string | undefined {
  try {
    const { error } = JSON.parse(text);
    return error ? String(error) : undefined;
  } catch {
    return text || undefined;
  }
}

function chartAddress(id: string): string {
  // Encoded so that an id with a slash stays one segment of the path.
  return `${endpoints.hostedCharts}/${encodeURIComponent(id)}`;
}
