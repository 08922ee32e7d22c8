/*
 * Times a chart view through edits, resizes and PNG export, and then charts rendered as slide
 * elements. The edits leave a drawn chart in the view, which the resizes and pictures then work
 * on. The slide charts don't use that view.
 */
import { withoutTransitions } from "../src/chart/draw/transitions";
import type { D3ChartAdapter } from "../src/chartView/chartView";
import { createChartView } from "../src/chartView/createChartView";
import { DEFAULT_THEME, newSlide } from "../src/deck/model/factories";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { renderChartElement } from "../src/slides/render/chartElement";
import { growingBars } from "./support/largeCharts";
import { medianMs } from "./support/measure";

const SIZE = { width: 960, height: 540 };
const callbacks = { onGraphicElement: () => {} };

/** The cost of a chart's edit with everything that depends on it, and of its pictures. */
export async function run() {
  // Two models with different values take turns, so that each edit finds other values on the
  // screen.
  const charts = [1, 1.1].map(growingBars);
  const view = createChartView(document.body, SIZE);
  const elements = () => view.view.svg.querySelectorAll("*").length;
  let round = 0;
  const edit = await medianMs(() => show(view, charts[round++ % 2]), 40);
  // The width switches between 960 and 961, which is enough for every step to bring a new size.
  const resize = await medianMs(() => view.resize({ width: SIZE.width + (round++ % 2) }), 40);
  // Ratio 6 gives 5760 × 3240 pixels, about 18.7 million.
  const png = (pixelRatio: number) => medianMs(() => view.getDataURL({ pixelRatio }), 3);
  const slides = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12].map((i) => growingBars(1 + i / 100));
  let slide = 0;
  return [
    { name: `an edit of ${elements()} elements`, goalMs: 16, ms: edit },
    { name: "a step of a resize", goalMs: 16, ms: resize },
    { name: "PNG at ratio 2", ms: await png(2) },
    { name: "PNG at ratio 6, 19 megapixels", ms: await png(6) },
    {
      name: "a chart fitted into its frame on a slide",
      ms: await medianMs(() => {
        // The counter goes up before the width is read, so the first frame is 481 wide. When the
        // twelve charts come round again, their frames are wider than before, so no pair of chart
        // and size repeats.
        const { table, spec } = slides[slide++ % slides.length];
        renderChartElement(
          { kind: "chart", id: "c", x: 0, y: 0, w: 480 + slide, h: 270, table, spec },
          newSlide(),
          DEFAULT_THEME,
        );
      }, 20),
    },
  ];
}

/** Without its animation, which would only spread the work. */
const show = (view: D3ChartAdapter, { table, spec }: ChartModel) =>
  withoutTransitions(() => view.renderFromModel(table, spec, callbacks));
