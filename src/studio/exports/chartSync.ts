import type { DeckOp } from "../../deck/deckOps";
import type { ChartElement, Deck, Slide } from "../../deck/model/schemas";
import { chartToExportPng } from "../../slides/imageExport";
import { settledChartColors } from "../../slides/render/chartColors";
import type { StudioController } from "../studioController";
import { ChartSyncState, chartFingerprint } from "./chartSyncState";
import { createHostedChart, updateHostedChart } from "./hostedCharts";

/** Keeps the hosted copies of a Studio's charts up to date. */
export interface ChartSyncHandle {
  /** The id of the hosted copy of a chart of the current slide. It's made or brought up to date first. */
  link(chart: ChartElement): Promise<string>;
  /** Uploads the changed charts without waiting for a pause. */
  flush(): Promise<void>;
}

interface FoundChart {
  /** Elements of different slides may share an id; no two charts of a deck have the same key. */
  key: string;
  slide: Slide;
  chart: ChartElement;
}

/** Quiet time after the last change of a chart before it is uploaded. */
const CHART_SYNC_DEBOUNCE_MS = 2000;

const handles = new WeakMap<StudioController, ChartSyncHandle>();

/** The controller's sync, started when there is none yet. */
export function chartSyncFor(controller: StudioController): ChartSyncHandle {
  return handles.get(controller) ?? startChartSync(controller);
}

/** Once for each controller; it lasts as long as the page unless `signal` ends it. */
export function startChartSync(controller: StudioController, signal?: AbortSignal): ChartSyncHandle {
  const state = new ChartSyncState();
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** The last upload of each chart, by hosted id. The next one waits for it. */
  const uploads = new Map<string, Promise<unknown>>();
  const pendingLinks = new Map<string, Promise<string>>();
  /** Its charts are uploaded even after another deck was opened. */
  let deck = controller.deck;

  function observe() {
    deck = controller.deck;
    const charts = chartsOf(deck);
    const { dirty, strip, gone } = state.observe(
      charts.map(({ key, chart }) => ({
        key,
        hostedId: chart.hostedId,
        fingerprint: chart.hostedId ? chartFingerprint(chart) : "",
      })),
    );
    for (const key of gone) forgetTimer(key);
    for (const key of dirty) {
      forgetTimer(key);
      timers.set(
        key,
        setTimeout(() => void uploadPending(key), CHART_SYNC_DEBOUNCE_MS),
      );
    }
    const copies = charts.filter(({ key }) => strip.includes(key));
    if (copies.length > 0) controller.applyQuiet(copies.map((copy) => hostedIdOp(copy, null)));
  }

  function forgetTimer(key: string) {
    clearTimeout(timers.get(key));
    timers.delete(key);
  }

  async function uploadPending(key: string) {
    forgetTimer(key);
    const chart = findChart(deck, key)?.chart;
    if (!chart?.hostedId) return;
    await upload(key, chart, chart.hostedId).catch((error) => console.warn("[chart sync]", error));
  }

  /** The chart as it is now, after earlier uploads to the same copy have ended. */
  function upload(key: string, chart: ChartElement, hostedId: string): Promise<void> {
    const pictured = deck;
    const previous = uploads.get(hostedId) ?? Promise.resolve();
    const started = previous
      .catch(() => undefined)
      .then(async () => {
        const pngDataUrl = await pictureOf(pictured, key, chart);
        await updateHostedChart({ id: hostedId, model: modelOf(chart), pngDataUrl });
        state.markSynced(key, chartFingerprint(chart));
        observe(); // the chart may have changed, or changed back, meanwhile
      });
    uploads.set(hostedId, started);
    return started;
  }

  async function flush() {
    await Promise.all([...timers.keys()].map(uploadPending));
  }

  async function makeLink(key: string, given: ChartElement): Promise<string> {
    const chart = findChart(controller.deck, key)?.chart ?? given;
    if (chart.hostedId) {
      await upload(key, chart, chart.hostedId);
      return chart.hostedId;
    }
    const pngDataUrl = await pictureOf(controller.deck, key, chart);
    const id = await createHostedChart({ model: modelOf(chart), pngDataUrl });
    state.markSynced(key, chartFingerprint(chart));
    const present = findChart(controller.deck, key);
    if (present) controller.applyQuiet([hostedIdOp(present, id)]);
    return id;
  }

  function link(chart: ChartElement): Promise<string> {
    const key = chartKey(controller.slide()?.id, chart);
    const pending = pendingLinks.get(key);
    if (pending) return pending;
    const started = makeLink(key, chart).finally(() => pendingLinks.delete(key));
    pendingLinks.set(key, started);
    return started;
  }

  const releases = [
    controller.on("deck", observe),
    controller.on("store", () => {
      void flush();
      state.reset();
    }),
  ];
  document.addEventListener("visibilitychange", () => document.hidden && void flush(), { signal });
  window.addEventListener("pagehide", () => void flush(), { signal });
  signal?.addEventListener("abort", () => {
    for (const release of releases) release();
    void flush();
    handles.delete(controller);
  });
  observe();

  const handle = { link, flush };
  handles.set(controller, handle);
  return handle;
}

function chartsOf(deck: Deck): FoundChart[] {
  return deck.slides.flatMap((slide) =>
    slide.elements.flatMap((element) =>
      element.kind === "chart" ? [{ key: chartKey(slide.id, element), slide, chart: element }] : [],
    ),
  );
}

const chartKey = (slideId: string | undefined, { id }: ChartElement) => `${slideId}/${id}`;
const findChart = (deck: Deck, key: string) => chartsOf(deck).find((found) => found.key === key);

/** A chart that has left its slide stands on paper. */
async function pictureOf(deck: Deck, key: string, chart: ChartElement): Promise<string> {
  const { theme } = deck;
  const slide = findChart(deck, key)?.slide;
  const colors = slide ? settledChartColors(slide, theme, chart) : { palette: theme.colors.series };
  return chartToExportPng(chart, await colors);
}

function hostedIdOp({ slide, chart }: FoundChart, hostedId: string | null): DeckOp {
  return { op: "updateElement", slideId: slide.id, elementId: chart.id, patch: { hostedId } };
}

function modelOf({ table, spec }: ChartElement) {
  return { table, spec };
}
