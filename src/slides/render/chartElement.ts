import { refitChart, settleChart } from "../../chartView/fitChart";
import type { ChartElement, Slide, Theme } from "../../deck/model/schemas";
import { fontsArriving } from "../fonts/webFonts";
import { type ChartColors, chartColorsOn, groundArriving } from "./chartColors";
import { type ChartHost, openFittedChartHost } from "./chartHost";

/**
 * Draws a chart on a slide. `settled` resolves once everything that loads later is drawn too: a custom chart, the
 * chart's font, or a picture under it.
 */
export function renderChartElement(
  element: ChartElement,
  slide: Slide,
  theme: Theme,
): { node: HTMLElement; settled?: Promise<void> } {
  const node = document.createElement("div");
  node.className = "pvr-chart";
  const draw = () => drawChart(node, element, chartColorsOn(slide, theme, element));
  const drawn = draw();
  return { node, settled: groundArriving(slide, element)?.then(draw) ?? drawn };
}

function drawChart(node: HTMLElement, element: ChartElement, colors: ChartColors): Promise<void> | undefined {
  const key = cacheKey(element, colors);
  const kept = drawings.get(key);
  if (kept !== undefined) {
    keepDrawing(key, kept);
    showMarkup(node, kept);
    return undefined;
  }
  const showUntilFontsArrive = ({ markup, fonts }: EarlyDrawing) => {
    showMarkup(node, markup);
    return fonts.then(() => drawChart(node, element, colors));
  };
  const early = earlyDrawings.get(key);
  if (early) return showUntilFontsArrive(early);
  const sized = { ...element, w: Math.round(element.w), h: Math.round(element.h) };
  let host: ChartHost;
  try {
    host = openFittedChartHost(sized, colors);
  } catch (error) {
    console.error("[deck render] chart failed", error);
    keepDrawing(key, "");
    return undefined;
  }
  const markup = host.chart.toSvgString();
  const fonts = fontsArriving(markup);
  if (fonts) {
    host.dispose();
    const drawing = { markup, fonts: fonts.then(() => earlyDrawings.delete(key)) };
    earlyDrawings.set(key, drawing);
    return showUntilFontsArrive(drawing);
  }
  showMarkup(node, markup);
  if (element.spec.type !== "custom") {
    host.dispose();
    keepDrawing(key, markup);
    return undefined;
  }
  return settleChart(host.chart, sized.w, sized.h)
    .then(() => {
      const complete = host.chart.toSvgString();
      keepDrawing(key, complete);
      showMarkup(node, complete);
    })
    .catch((error) => console.error("[deck render] custom chart failed", error))
    .finally(() => host.dispose());
}

export interface ChartResizer {
  /** Lays the chart in this element's node out anew for the size. */
  resize(node: HTMLElement, w: number, h: number): void;
  dispose(): void;
}

/** Redraws a chart while its frame is dragged; nothing for custom charts, which would come too late. */
export function createChartResizer(element: ChartElement, colors: ChartColors): ChartResizer | null {
  if (element.spec.type === "custom") return null;
  let host: ChartHost | undefined;
  try {
    host = openFittedChartHost(element, colors);
  } catch (error) {
    console.error("[deck render] chart reflow failed", error);
    return null;
  }
  return {
    resize(node, w, h) {
      const body = node.querySelector<HTMLElement>(".pvr-chart");
      if (!host || !body) return;
      refitChart(host.chart, Math.max(MIN_SIZE, Math.round(w)), Math.max(MIN_SIZE, Math.round(h)));
      showMarkup(body, host.chart.toSvgString());
    },
    dispose() {
      host?.dispose();
      host = undefined;
    },
  };
}

const MIN_SIZE = 24;
const CACHE_SIZE = 48;

/** Markup by everything that shapes it, the one used last at the end. */
const drawings = new Map<string, string>();

/** A chart that was fitted to texts in a stand-in font, which are wider or narrower. */
interface EarlyDrawing {
  markup: string;
  fonts: Promise<unknown>;
}

/** Keyed like `drawings`. Each is kept until its fonts have loaded. */
const earlyDrawings = new Map<string, EarlyDrawing>();

const cacheKey = ({ table, spec, w, h }: ChartElement, colors: ChartColors) =>
  JSON.stringify([Math.round(w), Math.round(h), colors, table, spec]);

function keepDrawing(key: string, markup: string) {
  drawings.delete(key);
  drawings.set(key, markup);
  const [oldest] = drawings.keys();
  if (drawings.size > CACHE_SIZE) drawings.delete(oldest);
}

let shown = 0;

/**
 * Patterns and clips are found by ids, and the first of an id in the page counts: were it in a hidden slide,
 * all others would lose their fill. So every copy gets ids of its own.
 */
function showMarkup(node: HTMLElement, markup: string) {
  shown += 1;
  node.innerHTML = markup.replace(TAG, (tag) => tag.replace(ID_START, `$1chart${shown}-`));
}

/** Texts lie between tags, and stay as they are. */
const TAG = /<(?:[^>"]|"[^"]*")*>/g;
const ID_START = /(\sid="|\bhref="#|url\((?:&quot;)?#)/g;
