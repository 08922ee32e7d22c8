/*
 * Draws a sheet of generated charts and marks what is wrong with them. The query gives the seeds;
 * randomChart turns them into charts, sweepChart finds their faults, and figureOf draws a chart
 * again with its faults outlined and listed. The summary counts everything swept, so it stays the
 * same when `faulty` hides the charts without a fault.
 */
import { rectOf } from "../../src/base/rect";
import { DEFAULT_THEME, newSlide } from "../../src/deck/model/factories";
import { renderChartElement } from "../../src/slides/render/chartElement";
import { element } from "../../src/ui/element";
import { injectStyle } from "../../src/ui/style/injectStyle";

import { randomChart } from "../sweep/randomChart";
import { type SweptChart, sweepChart } from "../sweep/sweepChart";

const CSS = `
body { margin: 0; background: #eef0f3; font-size: 12px; }
#host { padding: 16px; }
#host p { margin: 0 0 12px; }
.sheet { display: flex; flex-wrap: wrap; gap: 12px; align-items: flex-start; }
figure { margin: 0; padding: 12px; }
.drawing { position: relative; }
.pvr-chart { width: 100%; height: 100%; }
.pvr-chart > svg { display: block; width: 100%; height: 100%; overflow: visible; }
.drawing > i { position: absolute; outline: 1.5px solid #e11d48; }
figcaption { max-width: 100%; margin-top: 8px; color: #64748b; line-height: 1.4; }
figcaption b { display: block; color: #e11d48; font-weight: 500; }
`;

/**
 * Random charts as slides draw them, with what a client would send back. `?seed=17,204` shows single ones, `?from=300&count=100`
 * others; with `&faulty` only those that have a fault, with `&type=mekko` one type.
 */
export async function show(host: HTMLElement) {
  injectStyle("gallery-sweep", CSS);
  const parameters = new URLSearchParams(location.search);
  const first = Number(parameters.get("from") ?? 0);
  const count = Number(parameters.get("count") ?? 60);
  // `seed` wins over `from` and `count`. Without any of them the seeds are 0 to 59; from 300 with
  // a count of 100 they are 300 to 399.
  const seeds =
    parameters.get("seed")?.split(",").map(Number) ?? Array.from({ length: count }, (_, i) => first + i);
  const summary = host.appendChild(element("p"));
  const sheet = host.appendChild(element("div", "sheet"));
  const type = parameters.get("type");
  // The type is known only once a chart is made, so `count` is the number of seeds tried, not of
  // charts shown: 60 seeds with `type=mekko` leave 4.
  const swept = seeds
    .map(randomChart)
    .filter(({ spec }) => !type || spec.type === type)
    .map(sweepChart);
  // Inserted only now, as the browser lays out the whole page for each chart that is measured.
  sheet.append(...swept.filter(({ faults }) => faults.length > 0 || !parameters.has("faulty")).map(figureOf));
  summary.textContent = summaryOf(swept);
}

function summaryOf(swept: readonly SweptChart[]): string {
  const faulty = swept.filter(({ faults }) => faults.length > 0);
  const counts = new Map<string, number>();
  for (const { chart, faults } of faulty) {
    // The set counts a chart once for a kind, however often the fault occurs in it. A line chart
    // with two small texts adds 1 to "line" and 1 to "small text".
    for (const key of new Set([chart.spec.type, ...faults.map(({ kind }) => kind)])) {
      counts.set(key, (counts.get(key) ?? 0) + 1);
    }
  }
  const list = [...counts].sort(([, a], [, b]) => b - a).map(([key, number]) => `${key} ${number}`);
  return `${faulty.length} of ${swept.length} charts have a fault: ${list.join(", ")}`;
}

function figureOf({ chart, faults }: SweptChart): HTMLElement {
  const { seed, w, h, ground, settings, spec } = chart;
  const figure = element("figure");
  figure.style.background = ground;
  const { node } = renderChartElement(
    { id: `c${seed}`, kind: "chart", x: 0, y: 0, ...chart },
    newSlide({ background: ground }),
    DEFAULT_THEME,
  );
  const drawing = figure.appendChild(element("div", "drawing", node));
  drawing.style.cssText = `width: ${w}px; height: ${h}px`;
  const caption = figure.appendChild(element("figcaption"));
  caption.style.width = `${w}px`;
  caption.append(`${seed} ${spec.type} ${w} × ${h}. ${settings.join("; ")}`);
  for (const { kind, detail, at } of faults) {
    caption.append(element("b", "", `${kind}: ${detail}`));
    const svg = drawing.querySelector("svg");
    // A fault without a place, such as a missing name, is only listed in the caption.
    if (!at || !svg) continue;
    const { width, height } = svg.viewBox.baseVal;
    // The drawing keeps its proportions and is centred in the box, so outlines need the same scale
    // and margin. With a box of 880 × 400 and a viewBox of 440 × 400, the scale is 1 and the left
    // margin 220.
    const scale = Math.min(w / width, h / height);
    const box = rectOf(at);
    const left = (w - scale * width) / 2 + scale * box.x;
    const top = (h - scale * height) / 2 + scale * box.y;
    drawing.appendChild(element("i")).style.cssText =
      `left: ${left}px; top: ${top}px; width: ${scale * box.width}px; height: ${scale * box.height}px`;
  }
  return figure;
}
