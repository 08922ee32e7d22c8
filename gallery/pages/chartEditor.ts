/*
 * Hosts one chart editor at a time on a mock slide and plays the part of the surrounding
 * application. Options are built anew for each mount from the model and the last saved frame.
 * Saving and discarding both end in another mount, which disposes the editor before it. Callbacks
 * that need no answer write to a short log, and the buttons call the methods that an editor cannot
 * trigger from inside.
 */
import type { Rect } from "../../src/base/rect";
import { Chart } from "../../src/chartEditor/chart";
import type { ChartEditSession } from "../../src/chartEditor/core/session";
import type { ChartMountOptions } from "../../src/chartEditor/mountOptions";
import type { ToolbarAnchor } from "../../src/chartToolbar/host";
import { chartStarters } from "../../src/kernel/factory/chartStarters";
import { CHART_TYPES, type ChartModel } from "../../src/kernel/model/chartModel";
import { FEATURE_FLAG_NAMES } from "../../src/platform/featureFlags";
import { element } from "../../src/ui/element";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { BUSINESS_CHARTS } from "../businessCharts";

const SLIDE: Rect = { x: 0, y: 0, width: 960, height: 540 };
/**
 * Distance in slide pixels within which a moved chart jumps to the horizontal centre.
 */
const SNAP_PX = 6;

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { width: 960px; margin: 0 auto; padding: 20px 0 48px; font: 13px/1.5 var(--pv-font-sans); color: #0f172a; }
.controls { display: flex; gap: 8px; }
.controls > * { font: inherit; }
.slide { position: relative; height: 540px; margin: 96px 0 72px; background: #fff; box-shadow: 0 1px 4px #0002; }
.layer { position: absolute; inset: 0; }
/* The format bar hides the knobs that turn the frame and its labels. */
#host .pv-has-fbar :is(.pv-rotate-handle, .pv-label-rotate, .pv-label-rotate-stem) { display: block !important; }
.calls { color: #475569; white-space: pre-wrap; }
.pictures img { max-width: 460px; margin: 12px 20px 0 0; border: 1px solid #e2e5ea; background: #fff; }
`;

/**
 * The chart editor with all options and flags enabled. Its calls to the host are listed under the slide.
 * `?starter=line` opens a starter, `?business=waterfall` a filled chart; `&rotation=20` turns it and `&panel` opens
 * the properties.
 */
export function show(host: HTMLElement) {
  injectStyle("gallery-chart-editor", CSS);
  const parameters = new URLSearchParams(location.search);
  const starters = element("select", "", ...chartStarters.map(({ id, label }) => new Option(label, id)));
  const layer = element("div", "layer");
  const calls = element("div", "calls");
  const pictures = element("div", "pictures");
  // Outlives the mounted editor, so a history kept from one chart can be restored after another
  // has opened.
  let kept: ChartEditSession | undefined;
  // Actions that only a host can start.
  const actions: Record<string, () => void> = {
    "Save as template": () => chart.editor.commands.saveTemplate(),
    "Apply a template": () => chart.editor.commands.applyTemplate(),
    "Point at Apply": () => chart.pulseCommitButton(),
    "Apply has failed": () => chart.setApplyFailed(true),
    "Keep the history": () => {
      kept = chart.getSession();
    },
    "Restore it": () => kept && chart.restoreSession(kept),
    "Layout rectangle": () => tell("getLayoutRect")(chart.getLayoutRect()),
  };
  const buttons = Object.entries(actions).map(([label, onclick]) =>
    Object.assign(element("button", "", label), { onclick }),
  );
  host.append(
    element("div", "controls", starters, ...buttons),
    element("div", "slide", layer),
    calls,
    pictures,
  );

  const lines: string[] = [];
  const tell =
    (name: string) =>
    (...values: unknown[]) => {
      // The newest call comes first. Each line is cut at 150 characters and eight are displayed,
      // so a large model cannot flood the page.
      lines.unshift(`${name} ${values.map((value) => JSON.stringify(value)).join(" ")}`.slice(0, 150));
      calls.textContent = lines.slice(0, 8).join("\n");
    };
  // An unknown `starter` leaves the select without a match, and the first starter is built
  // instead.
  const starterModel = () =>
    (chartStarters.find(({ id }) => id === starters.value) ?? chartStarters[0]).build();
  // The previous picture stays in place until the new export has finished.
  const showPicture = async () => {
    const picture = element("img");
    picture.src = await chart.getExportDataURL();
    pictures.replaceChildren(picture);
  };

  // Above the chart, the bar would cover the knob that turns it.
  let anchor: ToolbarAnchor = "slide";
  // The frame for the next mount. Without `rotation` in the address, Number(null) gives 0.
  let saved = {
    rect: { x: 200, y: 110, width: 560, height: 330 },
    rotation: Number(parameters.get("rotation")),
  };
  let chart: Chart;
  const options = (model: ChartModel): ChartMountOptions => ({
    ...model,
    ...saved,
    mount: layer,
    designReferenceSize: saved.rect,
    preserveInitialRect: true,
    rotatable: true,
    dragBounds: () => SLIDE,
    // For a chart 560 wide the centre is at x 200, so any x from 194 to 206 becomes 200. The
    // vertical position is left alone.
    moveSnap: (rect) => {
      const centred = (SLIDE.width - rect.width) / 2;
      return Math.abs(rect.x - centred) <= SNAP_PX ? { ...rect, x: centred } : rect;
    },
    metaText: ({ width, height }) => `${Math.round(width)} × ${Math.round(height)} @2×`,
    featureFlags: Object.fromEntries(FEATURE_FLAG_NAMES.map((name) => [name, true])),
    getDocumentColors: () => ["#0F766E", "#B45309", "#BE123C"],
    showFeedbackButton: true,
    placedOnHost: true,
    offerSaveAsImage: true,
    openPanel: parameters.has("panel"),
    readAgendaSections: async () => undefined,
    getToolbarAnchor: () => anchor,
    onToolbarAnchorChange(next) {
      anchor = next;
    },
    // Opens again from what was saved, with the history.
    onSave({ route }) {
      // Pending layout has to be flushed before the frame is read, or the saved rectangle could be
      // out of date. Model and session are then taken from the old editor before open() disposes
      // it.
      tell("onSave")(route);
      chart.flushPendingLayout();
      saved = { rect: chart.getRect(), rotation: chart.getRotation() };
      open(chart.getModel(), chart.getSession());
    },
    // Returns to the model this mount began with and passes no session, so the history starts
    // afresh.
    onDiscard: () => open(model),
    onDelete: tell("onDelete"),
    onLeave: tell("onLeave"),
    onEdit: tell("onEdit"),
    onShortcut: tell("onShortcut"),
    onSelectionChange: tell("onSelectionChange"),
    onPopupOpen: tell("onPopupOpen"),
    onRecommendation: tell("onRecommendation"),
    onDetachedLegendsChange: tell("onDetachedLegendsChange"),
    onAskAi: tell("onAskAi"),
    onOpenGuide: tell("onOpenGuide"),
    // Skips the choice of a template and applies a fixed chart at once.
    openTemplateLibrary: () => chart.applyTemplate({ model: BUSINESS_CHARTS.clusteredBar }),
    onSaveAsTemplate: ({ name, category, visibility }) =>
      tell("onSaveAsTemplate")(name, category, visibility),
    onCopyFallback: () => void showPicture(),
  });
  // The first call finds no editor yet, hence the optional dispose. Later calls must dispose
  // first, because both editors would otherwise share the same layer.
  function open(model: ChartModel, session?: ChartEditSession) {
    chart?.dispose();
    chart = Chart.mount({ ...options(model), session });
    // For inspecting the editor in the browser's console.
    Object.assign(window, { chart });
  }

  // Setting the value by script fires no change event, so the first chart is opened explicitly
  // below.
  starters.value = parameters.get("starter") ?? chartStarters[0].id;
  starters.addEventListener("change", () => open(starterModel()));
  layer.addEventListener("pointerdown", (press) => {
    // Presses inside the chart bubble up to here too; only those on the bare slide count.
    if (press.target === layer) tell("dismissTransient")(chart.dismissTransient(press));
  });
  // Looking the type up in the list turns an unknown name into undefined, and the starter is used.
  const business = CHART_TYPES.find((type) => type === parameters.get("business"));
  open(business ? BUSINESS_CHARTS[business] : starterModel());
}
