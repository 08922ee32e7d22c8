import type { compileToSvg } from "./vegaChunk";

export interface VegaChunk {
  compileToSvg: typeof compileToSvg;
}

declare global {
  /** Address of the compiler of custom charts, if it isn't at its usual path. */
  var __plovintaVegaChunkUrl: string | undefined;
}

const CHUNK_PATH = "/dist/vegaChunk.js";

let loading: Promise<VegaChunk> | undefined;

/** The compiler is large: it loads with the first custom chart of a page, and serves all of them. */
export function loadCustomChartChunk(): Promise<VegaChunk> {
  loading ??= importChunk().catch((error) => {
    // The next chart tries again.
    loading = undefined;
    throw error;
  });
  return loading;
}

function customChartChunkUrl(): string {
  return globalThis.__plovintaVegaChunkUrl ?? CHUNK_PATH;
}

async function importChunk(): Promise<VegaChunk> {
  const url = new URL(customChartChunkUrl(), location.href);
  if (url.protocol !== location.protocol || url.host !== location.host) {
    throw new Error(
      `The custom-chart compiler must come from this page's own address, not from ${url.origin}.`,
    );
  }
  const chunk = await import(/* @vite-ignore */ url.href);
  if (typeof chunk.compileToSvg !== "function") throw new Error("vega-chunk did not export compileToSvg");
  return chunk;
}
