// The sweep draws random charts (`randomChart.ts`) as a slide does, and looks in the drawn SVG for what a client would
// complain about: texts over each other or over marks, missing names, wrong figures, sizes and colours that are hard to
// read. `sweep.page.test.ts` counts the faulty ones; the gallery's `sweep?seed=…` shows one of them.

import { contrastRatio } from "../../src/base/color";
import { type Extent, extentOf, growRect, rectOf } from "../../src/base/rect";
import { DEFAULT_FONT_SIZE } from "../../src/chart/textDefaults";
import { DEFAULT_PALETTE } from "../../src/kernel/model/palette";
import { openFittedChartHost } from "../../src/slides/render/chartHost";
import type { ChartFault } from "./chartFault";
import { type DrawnMark, drawnMarks } from "./drawnMarks";
import { type DrawnText, drawnTexts } from "./drawnTexts";
import { figureFaults } from "./figureFaults";
import { missingNames } from "./missingNames";
import type { RandomChart } from "./randomChart";

export interface SweptChart {
  chart: RandomChart;
  faults: ChartFault[];
}

const LEAST_SCALE = 0.75;
const LEAST_TEXT_PX = 6.5;
const LEAST_PLOT_SHARE = 0.15;
const LEAST_CONTRAST = 2;
/** Marks end on whole pixels, and have outlines. */
const EDGE_PX = 2;

/** Draws a chart as a slide does, and looks for what makes it unfit for a client. */
export function sweepChart(chart: RandomChart): SweptChart {
  const host = openFittedChartHost(chart, { palette: DEFAULT_PALETTE, ground: chart.ground });
  try {
    const { svg } = host.chart.view;
    const texts = drawnTexts(svg);
    const plot = plotOnScreen(svg, host.chart.getScales()?.plot);
    const marks = drawnMarks(svg, plot);
    const bounds = host.chart.getContentBounds();
    const scale = Math.min(1, chart.w / bounds.width, chart.h / bounds.height);
    const faults = [
      ...textsOverTexts(texts),
      ...textsOnMarks(texts, marks),
      ...marksOutside(marks, plot),
      ...missingNames(chart, texts, marks).filter(() => !hasLargeTexts(chart)),
      ...figureFaults(chart, texts, marks, svg).filter(
        ({ kind }) => kind !== "figure missing" || !hasLargeTexts(chart),
      ),
      ...sizeFaults(chart, texts, plot, scale),
      ...faintTexts(texts, marks, chart.ground),
    ];
    const origin = svg.getBoundingClientRect();
    return { chart, faults: faults.map((fault) => withPlace(fault, origin)) };
  } finally {
    host.dispose();
  }
}

/** Texts that the user has made larger may be left out for want of room, and leave little of it to the plot. */
const hasLargeTexts = ({ spec }: Pick<RandomChart, "spec">) => (spec.text?.size ?? 0) > DEFAULT_FONT_SIZE;

function withPlace(fault: ChartFault, { left, top }: DOMRect): ChartFault {
  const { at } = fault;
  if (!at) return fault;
  return {
    ...fault,
    at: { minX: at.minX - left, maxX: at.maxX - left, minY: at.minY - top, maxY: at.maxY - top },
  };
}

function plotOnScreen(
  svg: SVGSVGElement,
  plot: { left: number; right: number; top: number; bottom: number } | undefined,
): Extent | undefined {
  const matrix = svg.getScreenCTM();
  if (!plot || !matrix) return undefined;
  const start = new DOMPoint(plot.left, plot.top).matrixTransform(matrix);
  const end = new DOMPoint(plot.right, plot.bottom).matrixTransform(matrix);
  return { minX: start.x, minY: start.y, maxX: end.x, maxY: end.y };
}

const overlap = (a: Extent, b: Extent) => ({
  across: Math.min(a.maxX, b.maxX) - Math.max(a.minX, b.minX),
  down: Math.min(a.maxY, b.maxY) - Math.max(a.minY, b.minY),
});

export function textsOverTexts(texts: readonly DrawnText[]): ChartFault[] {
  const lines = texts.flatMap(({ lines: own }, owner) => own.map((line) => ({ line, owner })));
  return lines.flatMap(({ line, owner }, i) =>
    lines.slice(0, i).flatMap((other): ChartFault[] => {
      const { across, down } = overlap(line, other.line);
      if (other.owner === owner || across <= 1 || down <= 1) return [];
      return [{ kind: "text over text", detail: `"${line.text}" on "${other.line.text}"`, at: line }];
    }),
  );
}

/** Only values may lie on bars, and labels of arrows, which have a box of their own. */
function textsOnMarks(texts: readonly DrawnText[], marks: readonly DrawnMark[]): ChartFault[] {
  const bars = marks.filter(({ isBar }) => isBar);
  return texts
    .filter(({ id }) => !/^(label|annotation|refLine)/.test(id))
    .flatMap(({ lines }) => lines)
    .flatMap((line): ChartFault[] => {
      const isCovered = bars.some((bar) => {
        const { across, down } = overlap(line, bar);
        return across > EDGE_PX && down > EDGE_PX;
      });
      return isCovered ? [{ kind: "text on marks", detail: `"${line.text}"`, at: line }] : [];
    });
}

function marksOutside(marks: readonly DrawnMark[], plot: Extent | undefined): ChartFault[] {
  if (!plot) return [];
  const room = extentOf(growRect(rectOf(plot), EDGE_PX));
  return marks
    .filter(({ id }) => !id.startsWith("bubble") && !id.startsWith("scatter"))
    .filter(
      ({ minX, maxX, minY, maxY }) =>
        minX < room.minX || maxX > room.maxX || minY < room.minY || maxY > room.maxY,
    )
    .map((mark) => ({ kind: "marks outside the plot", detail: mark.id, at: mark }));
}

/** Texts that take the size which is set for the whole chart. */
const hasChartSize = /^(axis|label|legend|annotation|refLine)/;

function sizeFaults(
  { w, h, spec }: RandomChart,
  texts: readonly DrawnText[],
  plot: Extent | undefined,
  scale: number,
): ChartFault[] {
  const faults: ChartFault[] = [];
  if (scale < LEAST_SCALE) faults.push({ kind: "shrunk", detail: `to ${Math.round(100 * scale)} %` });
  const { size } = spec.text ?? {};
  const other = texts.find(
    ({ id, fontSize }) =>
      size && !hasLargeTexts({ spec }) && hasChartSize.test(id) && Math.abs(fontSize - size) > 0.01,
  );
  if (other)
    faults.push({ kind: "size not as set", detail: `"${other.text}" in ${other.fontSize} px, not ${size}` });
  const smallest = Math.min(...texts.map(({ fontSize }) => scale * fontSize));
  if (smallest < LEAST_TEXT_PX) faults.push({ kind: "small text", detail: `${smallest.toFixed(1)} px` });
  const share = plot
    ? Math.min((scale * (plot.maxX - plot.minX)) / w, (scale * (plot.maxY - plot.minY)) / h)
    : 1;
  if (share < LEAST_PLOT_SHARE && !hasLargeTexts({ spec })) {
    faults.push({ kind: "no room for the plot", detail: `${Math.round(100 * share)} % of the frame` });
  }
  return faults;
}

/** Slices and bubbles choose the colour of the texts on them, but their boxes don't show what is under a text. */
function faintTexts(texts: readonly DrawnText[], marks: readonly DrawnMark[], ground: string): ChartFault[] {
  return texts.flatMap(({ element, text, lines }): ChartFault[] => {
    const [at] = lines;
    const [x, y] = [(at.minX + at.maxX) / 2, (at.minY + at.maxY) / 2];
    const mark = marks.findLast(
      ({ minX, maxX, minY, maxY }) => x >= minX && x <= maxX && y >= minY && y <= maxY,
    );
    const ownGround = boxBehind(element);
    if (!ownGround && mark && (!mark.isBar || mark.fill.startsWith("url"))) return [];
    const under = ownGround ?? mark?.fill ?? ground;
    const ink = element.getAttribute("fill") ?? "#000";
    if (contrastRatio(ink, under) >= LEAST_CONTRAST) return [];
    return [{ kind: "ink on its own colour", detail: `"${text}" in ${ink} on ${under}`, at }];
  });
}

/** The colour of the box, bubble or rim that a label brings along. */
const boxBehind = (text: Element) =>
  text.getAttribute("stroke") ??
  text.parentElement?.querySelector(':scope > [class$="label-bg"]')?.getAttribute("fill") ??
  undefined;
