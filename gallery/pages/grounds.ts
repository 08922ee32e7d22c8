// Every kind of chart on the slides that people put them on: white, dark, coloured, a photograph, a dark card.
import { DEFAULT_THEME, newSlide } from "../../src/deck/model/factories";
import { newId, type SlideElement, type Theme } from "../../src/deck/model/schemas";
import { applyChartFont } from "../../src/kernel/model/chartFont";
import type { Annotation, ChartModel } from "../../src/kernel/model/chartModel";
import { takesAnnotations } from "../../src/kernel/model/chartModel";
import { isScatterLike } from "../../src/kernel/values/pointTable";
import { renderSlide } from "../../src/slides/render/slideRenderer";
import { BUSINESS_CHARTS } from "../businessCharts";

const DARK = "#101828";
const WHOLE = { x: 0, y: 0, w: 960, h: 540 };
/**
 * The keys are the names that `?ground=` takes. `under` is called once per slide, so every slide
 * gets elements with ids of its own.
 */
const GROUNDS: Record<string, { background?: string; under?: () => SlideElement[] }> = {
  white: {},
  dark: { background: DARK },
  blue: { background: "#1d4ed8" },
  sand: { background: "#fdf3dc" },
  grey: { background: "#6b7280" },
  picture: { under: () => [{ ...WHOLE, kind: "image", id: newId("el"), src: dusk(), fit: "cover" }] },
  card: {
    // The width after the spread replaces 960, so the card covers the left half: charts in the
    // left column, x 24 to 456, lie on it and those in the right column do not.
    under: () => [
      {
        ...WHOLE,
        w: 480,
        kind: "shape",
        id: newId("el"),
        shape: "rect",
        fill: DARK,
        stroke: "none",
        strokeWidth: 0,
      },
    ],
  },
};

/** `?ground=dark` shows one ground alone. */
export function show(host: HTMLElement) {
  const only = new URLSearchParams(location.search).get("ground");
  document.body.style.background = "#e9ecf1";
  host.style.cssText = "display:flex; flex-wrap:wrap; gap:16px; padding:16px";
  // Decorated once and then shared by all grounds; only the theme and what lies under the charts
  // change.
  const charts = Object.values(BUSINESS_CHARTS).map(decorated);
  for (const [name, { background, under }] of Object.entries(GROUNDS)) {
    if (only && only !== name) continue;
    // A ground without a colour of its own falls back to white, with the picture and the card too.
    const theme: Theme = {
      ...DEFAULT_THEME,
      colors: { ...DEFAULT_THEME.colors, background: background ?? "#ffffff" },
    };
    // Four charts make a slide, two by two. The one with `i` = 3 gets x = 24 + 464 = 488 and y =
    // 16 + 262 = 278, so it ends at 920 by 518, inside 960 by 540.
    for (let first = 0; first < charts.length; first += 4) {
      const elements = charts.slice(first, first + 4).map(
        ({ table, spec }, i): SlideElement => ({
          kind: "chart",
          id: newId("el"),
          x: 24 + 464 * (i % 2),
          y: 16 + 262 * Math.floor(i / 2),
          w: 432,
          h: 240,
          table,
          spec,
        }),
      );
      const slide = newSlide({ elements: [...(under?.() ?? []), ...elements] });
      host.append(renderSlide(slide, theme, { mode: "static", scale: 1 }));
    }
  }
}

const ANNOTATIONS: Annotation[] = [
  { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 2 } },
  { type: "refLine", y: 0, source: "mean" },
];

/** Adds captions, a legend and annotations, if the chart type has them. */
function decorated({ table, spec }: ChartModel): ChartModel {
  // The clone keeps the shared models in `BUSINESS_CHARTS` unchanged, since other pages draw them
  // as well. The table is passed on as it is.
  const decorated = structuredClone(spec);
  decorated.subtitle = { text: "in EUR m, 2021 to 2025" };
  decorated.footnote = { text: "Source: annual reports" };
  if (takesAnnotations(spec) && !isScatterLike(spec.type)) decorated.annotations = ANNOTATIONS;
  applyChartFont(decorated, DEFAULT_THEME.fontBody);
  return { table, spec: decorated };
}

/** A picture that is dark on the left and bright on the right. */
function dusk(): string {
  const canvas = document.createElement("canvas");
  [canvas.width, canvas.height] = [960, 540];
  const context = canvas.getContext("2d")!;
  // The colours turn between 0.45 and 0.55, which is x 432 to 528, so the change falls in the
  // middle of the slide, around the gap between the two columns of charts.
  const sky = context.createLinearGradient(0, 0, 960, 0);
  for (const [at, color] of [
    [0, "#0b1b34"],
    [0.45, "#27446b"],
    [0.55, "#c9d6e2"],
    [1, "#f6efe4"],
  ] as const)
    sky.addColorStop(at, color);
  context.fillStyle = sky;
  context.fillRect(0, 0, 960, 540);
  return canvas.toDataURL();
}
