// The open deck as a PowerPoint file, a PDF or a Google Slides presentation. The slide that holds the brief
// is never exported.

import { GOOGLE_AUTH_REQUIRED } from "../../agent/tools/toolTypes";
import type { ChartElement, Deck, IconElement, Slide, Theme } from "../../deck/model/schemas";
import { slideNumber, withoutStorylineSlides } from "../../deck/model/slideReads";
import { loadDeckRecord } from "../../deck/storage/deckStorage";
import { referredBlobs } from "../../platform/cloud/blobRefs";
import { desktopBridge } from "../../platform/desktopBridge";
import { webFontsLoaded } from "../../slides/fonts/webFonts";
import { parseIconId } from "../../slides/icons/iconIds";
import { findIcon, iconRenderOptions, iconSvgMarkup } from "../../slides/icons/iconLibrary";
import { type ChartDrawing, drawChart } from "../../slides/imageExport";
import { settledChartColors } from "../../slides/render/chartColors";
import { renderSlide, whenSlideReady } from "../../slides/render/slideRenderer";
import { element } from "../../ui/element";
import type { ExportTarget } from "../shell/studioApi";
import type { StudioController } from "../studioController";
import { drawPatterns } from "./printPatterns";
import { type ExportResult, exportFileName, saveExportFile } from "./saveFile";

export interface ExportOptions {
  /** Open review notes go into the speaker notes; for PowerPoint. */
  stickersAsNotes: boolean;
}

/** `fraction` is between 0 and 1, and absent if the duration isn't known. */
export type ExportProgress = (text: string, fraction?: number) => void;

export const NO_SLIDES_EXPORTER = "Connect the relay to export to Google Slides";
const SLIDES_SIGNIN_HINT_MS = 8000;
const PPTX_TYPE = "application/vnd.openxmlformats-officedocument.presentationml.presentation";
const PAGE = { widthIn: 13.333, heightIn: 7.5 };
/** Share of the charts in the duration of an export. */
const CHARTS_SHARE = 0.85;

type Exporter = (
  controller: StudioController,
  progress: ExportProgress,
  options: ExportOptions,
  signal?: AbortSignal,
) => Promise<ExportResult | null>;

const EXPORTERS: Readonly<Record<ExportTarget, Exporter>> = {
  pptx: (controller, progress, options) => exportDeckPptx(controller, options, progress),
  pdf: exportDeckPdf,
  slides: (controller, progress, _, signal) => exportDeckToSlides(controller, progress, signal),
};

/** Null when the user cancelled, or when the browser's print dialog took over. */
export async function runExport(
  controller: StudioController,
  target: ExportTarget,
  options: ExportOptions,
  progress: ExportProgress,
  signal?: AbortSignal,
): Promise<ExportResult | null> {
  const missing = withoutStorylineSlides(controller.deck).slides.findIndex(
    (slide) => referredBlobs(slide).length > 0,
  );
  if (missing >= 0) {
    loadDeckRecord(controller.deck.id); // asks for its pictures once more, if nobody does any longer
    throw new Error(
      `A picture on slide ${missing + 1} hasn't reached this device yet. Export again in a moment, or replace it.`,
    );
  }
  return EXPORTERS[target](controller, progress, options, signal);
}

export function exportErrorText(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error ?? "");
  if (message === GOOGLE_AUTH_REQUIRED) return "Sign in to Google in Chrome, then retry";
  return message || "Export failed";
}

export async function exportDeckPptx(
  controller: StudioController,
  { stickersAsNotes }: ExportOptions,
  progress: ExportProgress,
): Promise<ExportResult | null> {
  const deck = withoutStorylineSlides(controller.deck);
  const total = deck.slides.flatMap(({ elements }) => elements).filter(({ kind }) => kind === "chart").length;
  let done = 0;
  progress(total > 0 ? "Rendering charts" : "Writing slides", 0);
  const { exportPptx } = await import("../../slides/pptxWrite/exportPptx");
  const charts = chartDrawer(deck.theme);
  const data = await exportPptx(deck, {
    stickersAsNotes,
    async chartPng(chart, slide) {
      const png = await (await charts.draw(chart, slide)).exportPng();
      done += 1;
      progress(`Rendering charts ${done} of ${total}`, (done / total) * CHARTS_SHARE);
      return png;
    },
    chartSvg: async (chart, slide) => (await charts.draw(chart, slide)).svg(),
    iconSvg: iconSvgForExport,
  }).finally(charts.dispose);
  progress("Saving file", 0.95);
  return saveExportFile({
    name: exportFileName(deck.title, "pptx"),
    data: new Uint8Array(data),
    type: PPTX_TYPE,
    extension: "pptx",
  });
}

/** A chart is drawn once for its two pictures, which are asked for one after the other. */
function chartDrawer(theme: Theme) {
  let last: { chart: ChartElement; slide: Slide; drawing: ChartDrawing } | undefined;
  const dispose = () => {
    last?.drawing.dispose();
    last = undefined;
  };
  return {
    async draw(chart: ChartElement, slide: Slide): Promise<ChartDrawing> {
      if (last?.chart === chart && last.slide === slide) return last.drawing;
      dispose();
      const drawing = await drawChart(chart, await settledChartColors(slide, theme, chart));
      last = { chart, slide, drawing };
      return drawing;
    },
    dispose,
  };
}

/** The SVG file of an icon; empty if its library doesn't have it. */
async function iconSvgForExport(icon: IconElement): Promise<string> {
  const id = parseIconId(icon.iconId);
  const record = id && (await findIcon(id.library, id.name));
  if (!record) return "";
  const svg = iconSvgMarkup(record, iconRenderOptions(id.library, icon));
  return svg.replace("<svg", '<svg xmlns="http://www.w3.org/2000/svg"');
}

async function exportDeckPdf(
  controller: StudioController,
  progress: ExportProgress,
): Promise<ExportResult | null> {
  const deck = withoutStorylineSlides(controller.deck);
  progress("Preparing slides");
  const { pages, ready } = printPages(deck);
  // First in the page: what refers to a gradient or clip by its id finds the one that is printed.
  document.body.prepend(pages);
  const pageTitle = document.title;
  document.title = deck.title; // the file's own title
  try {
    await ready;
    const bridge = desktopBridge();
    if (!bridge) {
      progress("Waiting for the print dialog");
      await printed();
      return null;
    }
    const data = await bridge.printToPdf(PAGE);
    progress("Saving file", 0.95);
    return await saveExportFile({
      name: exportFileName(deck.title, "pdf"),
      data,
      type: "application/pdf",
      extension: "pdf",
    });
  } finally {
    document.title = pageTitle;
    pages.remove();
  }
}

async function exportDeckToSlides(
  controller: StudioController,
  progress: ExportProgress,
  signal?: AbortSignal,
): Promise<ExportResult> {
  const { slidesExporter, deck } = controller;
  if (!slidesExporter) throw new Error(NO_SLIDES_EXPORTER);
  progress("Exporting to Google Slides…");
  const hint = setTimeout(() => progress("Waiting for Google sign-in in Chrome"), SLIDES_SIGNIN_HINT_MS);
  const cancelled = new Promise<never>((_, reject) => {
    const cancel = () => reject(new DOMException("Cancelled", "AbortError"));
    if (signal?.aborted) cancel();
    else signal?.addEventListener("abort", cancel, { once: true });
  });
  try {
    const created = await Promise.race([slidesExporter(withoutStorylineSlides(deck)), cancelled]);
    return { name: deck.title, url: created?.url };
  } finally {
    clearTimeout(hint);
  }
}

/** One page for each slide, for the print rules of the Studio's style sheet. */
function printPages(deck: Deck): { pages: HTMLElement; ready: Promise<unknown> } {
  const pages = element("div", "pvs-print");
  const slides = deck.slides.map((slide) => {
    const node = renderSlide(slide, deck.theme, { mode: "static", page: slideNumber(deck, slide) });
    pages.append(element("div", "pvs-print-page", node));
    return node;
  });
  const ready = async () => {
    await Promise.all(slides.map(whenSlideReady));
    await webFontsLoaded();
    // A picture that can't be read stays empty on paper as on screen.
    await Promise.allSettled([...pages.querySelectorAll("img")].map((image) => image.decode()));
    drawPatterns(pages);
  };
  return { pages, ready: ready() };
}

/** The browser's print dialog has closed. */
function printed(): Promise<void> {
  return new Promise((resolve) => {
    window.addEventListener("afterprint", () => resolve(), { once: true });
    window.print();
  });
}
