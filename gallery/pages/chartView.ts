/*
 * Mounts one chart view in a resizable stage and keeps its size, its readout and its exported
 * pictures up to date. A newly chosen type passes through `draw`, which renders the model and then
 * fits it; a resize enters the same path at `fitStage`, so both end in one delayed export.
 * Hovering and the marquee write to the same text block, and whichever came last stands there.
 */
import { rectOf } from "../../src/base/rect";
import type { D3ChartAdapter } from "../../src/chartView/chartView";
import type { ChartViewCallbacks, GraphicContext } from "../../src/chartView/chartViewState";
import { createChartView, renderChartInView } from "../../src/chartView/createChartView";
import { settleChart } from "../../src/chartView/fitChart";
import { drawMarquee } from "../../src/chartView/overlay/marquee";
import { CHART_TYPES, type ChartType } from "../../src/kernel/model/chartModel";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { trackDrag } from "../../src/ui/trackDrag";
import { BUSINESS_CHARTS } from "../businessCharts";

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { max-width: 1340px; margin: 0 auto; padding: 28px 32px 48px; font: 13px/1.5 Inter, sans-serif; color: #0f172a; }
select { margin-bottom: 12px; font: inherit; }
.stage { box-sizing: border-box; width: 860px; height: 440px; padding: 20px; overflow: hidden; resize: both;
  background: #fff; border: 1px solid #cbd5e1; border-radius: 8px; }
.part { min-height: 40px; margin: 10px 0 24px; color: #475569; }
.part b { color: #0f172a; font-weight: 600; }
.exports { display: grid; grid-template-columns: repeat(3, 1fr); gap: 20px; }
figure { margin: 0; padding: 12px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
figure img { display: block; max-width: 100%; }
figcaption { margin-bottom: 8px; color: #475569; }
`;

/**
 * One chart in a host that can be resized, the part under the pointer or those in a marquee, and the files that the chart becomes.
 * `?type=waterfall` starts with another chart.
 */
export function show(host: HTMLElement) {
  injectStyle("gallery-chart-view", CSS);
  const types = host.appendChild(document.createElement("select"));
  types.append(...CHART_TYPES.map((type) => new Option(type)));
  const stage = host.appendChild(block("stage"));
  const part = host.appendChild(block("part"));
  const pictures = host.appendChild(block("exports"));

  // Measuring needs the injected CSS and a stage that is already in the document, because `roomIn`
  // reads computed padding and client sizes.
  const view = createChartView(stage, roomIn(stage));
  const callbacks: ChartViewCallbacks = {
    // Handlers are assigned as properties, so a repeated call for the same element replaces them
    // instead of adding more.
    onGraphicElement({ item, context }) {
      item.onmouseover = () => part.replaceChildren(...describe(item.id, context));
      item.onmouseout = () => part.replaceChildren("Point at a part of the chart.");
    },
  };
  const showExports = async () => {
    const svg = new Blob([view.toSvgString()], { type: "image/svg+xml" });
    // The arguments are awaited before `replaceChildren` runs, so the old pictures stay until all
    // three new ones are decoded.
    pictures.replaceChildren(
      await picture("PNG", await view.getDataURL({ pixelRatio: 2 })),
      await picture("JPEG", await view.getDataURL({ type: "jpeg", pixelRatio: 2 })),
      await picture("SVG", URL.createObjectURL(svg)),
    );
  };
  let exporting: number | undefined;
  // Restarts the export timer once the chart has settled. Fits that settle at 0, 100 and 200 ms
  // lead to a single export at 500 ms.
  const fitStage = async () => {
    const { width, height } = roomIn(stage);
    view.resize({ width, height });
    await settleChart(view, width, height);
    clearTimeout(exporting);
    exporting = window.setTimeout(showExports, 300);
  };
  const draw = () => {
    const { table, spec } = BUSINESS_CHARTS[types.value as ChartType];
    renderChartInView(view, table, spec, callbacks);
    return fitStage();
  };

  // Needs the options added above. Setting the value from code fires no `change` event, hence the
  // direct call of `draw` at the end.
  types.value = new URLSearchParams(location.search).get("type") ?? "stackedBar";
  types.addEventListener("change", draw);
  view.getDom().addEventListener("pointerdown", (press) => dragMarquee(view, press, part));
  new ResizeObserver(fitStage).observe(stage);
  part.append("Point at a part of the chart.");
  draw();
}

function dragMarquee(chart: D3ChartAdapter, press: PointerEvent, caught: HTMLElement) {
  const { focus } = chart.view.layers;
  const from = chart.screenToLocal(press.clientX, press.clientY);
  press.preventDefault();
  trackDrag(press, {
    onMove({ clientX, clientY }) {
      const to = chart.screenToLocal(clientX, clientY);
      if (!from || !to) return;
      // Sorting lets a drag go in any direction: from (200, 80) to (50, 120) gives x 50 to 200 and
      // y 80 to 120. Without the comparator, numbers would sort as text, 100 before 20.
      const [x, x2] = [from.x, to.x].sort((a, b) => a - b);
      const [y, y2] = [from.y, to.y].sort((a, b) => a - b);
      drawMarquee(focus, rectOf({ minX: x, minY: y, maxX: x2, maxY: y2 }));
      // Tested afresh on each move, so parts that the marquee leaves drop out of the list.
      const ids = chart.allGraphicIds().filter((id) => chart.marqueeHit(id, { x, y, x2, y2 }));
      caught.textContent = ids.join(", ");
    },
    onEnd: () => drawMarquee(focus, undefined),
  });
}

/**
 * `clientWidth` includes the padding but not the border: 860 - 2 - 40 leaves 818. The left padding
 * counts for all sides, so the stage needs equal padding all round.
 */
function roomIn(stage: HTMLElement) {
  const { paddingLeft } = getComputedStyle(stage);
  const padding = 2 * Number.parseFloat(paddingLeft);
  return { width: stage.clientWidth - padding, height: stage.clientHeight - padding };
}

function describe(id: string, { path, type, value }: GraphicContext) {
  const name = document.createElement("b");
  name.textContent = id;
  // `JSON.stringify` returns undefined for an undefined value, which would otherwise appear as the
  // word "undefined".
  return [
    name,
    `  ${type} at ${path.join(" › ")}`,
    document.createElement("br"),
    JSON.stringify(value) ?? "",
  ];
}

async function picture(name: string, address: string) {
  const figure = document.createElement("figure");
  const image = new Image();
  image.src = address;
  // The natural size is known only after loading, and the caption needs it.
  await image.decode();
  const caption = document.createElement("figcaption");
  caption.textContent = `${name}, ${image.naturalWidth} × ${image.naturalHeight}`;
  figure.append(caption, image);
  return figure;
}

function block(className: string) {
  const created = document.createElement("div");
  created.className = className;
  return created;
}
