import { RESTORE_KEY_ATTRIBUTE } from "../../src/chart/draw/ghostLabels";
import { parseGraphicId } from "../../src/chart/graphicId";
import { applyCategoryOrder, categoryOrderPermutation } from "../../src/kernel/values/categoryOrder";
import type { ChartFault } from "./chartFault";
import type { DrawnMark } from "./drawnMarks";
import type { DrawnText } from "./drawnTexts";
import type { RandomChart } from "./randomChart";

/** Figures that say something else than the table, stand on another bar, or are left out though there is room. */
export function figureFaults(
  chart: RandomChart,
  texts: readonly DrawnText[],
  marks: readonly DrawnMark[],
  svg: SVGSVGElement,
): ChartFault[] {
  return [
    ...texts.flatMap((text) => wrongFigure(chart, text)),
    ...texts.flatMap((text) => strayFigure(text, marks)),
    ...missingFigures(svg, marks),
    ...repeatedTicks(texts),
  ];
}

const UNITS: Record<string, number> = { k: 1e3, M: 1e6, B: 1e9, "%": 0.01 };

/** Reads "1.8M"; nothing for a text with other words in it. */
function readFigure(text: string): { value: number; precision: number } | undefined {
  const [, sign, digits, unit] = /^([-+−]?)([\d,]*\.?\d+)([kMB%]?)$/.exec(text) ?? [];
  if (!digits) return undefined;
  const factor = UNITS[unit] ?? 1;
  const decimals = digits.split(".")[1]?.length ?? 0;
  const value = Number(digits.replaceAll(",", "")) * factor;
  return { value: /[-−]/.test(sign) ? -value : value, precision: 0.501 * factor * 10 ** -decimals };
}

/** Compares the values of bars and lines with their cells. Shares and totals are sums of many. */
function wrongFigure(chart: RandomChart, { id, text, lines }: DrawnText): ChartFault[] {
  const part = parseGraphicId(id);
  if (part?.kind !== "valueLabel" || part.family === "totals") return [];
  const { table, spec } = applyCategoryOrder(chart, categoryOrderPermutation(chart.table, chart.spec));
  if (!["stackedBar", "clusteredBar", "line", "waterfall"].includes(spec.type)) return [];
  const cell = table.values[table.series.findIndex((series) => series.id === part.seriesId)]?.[part.index];
  const figure = readFigure(text);
  if (!figure || typeof cell !== "number") return [];
  const isOff = Math.abs(Math.abs(figure.value) - Math.abs(cell)) > figure.precision;
  return isOff ? [{ kind: "figure wrong", detail: `"${text}" for ${cell}`, at: lines[0] }] : [];
}

/**
 * Finds values on the segment of another series, which would be read as its value unless a line or a box shows where
 * they belong.
 */
function strayFigure({ id, text, lines, element }: DrawnText, marks: readonly DrawnMark[]): ChartFault[] {
  const part = parseGraphicId(id);
  if (part?.kind !== "valueLabel" || part.family !== "segments" || element.previousElementSibling) return [];
  const [{ minX, maxX, minY, maxY }] = lines;
  const [x, y] = [(minX + maxX) / 2, (minY + maxY) / 2];
  const under = marks.filter(
    (mark) => mark.isBar && x > mark.minX && x < mark.maxX && y > mark.minY && y < mark.maxY,
  );
  const key = `${part.seriesId}:${part.index}`;
  if (under.length === 0 || under.some((mark) => mark.id.endsWith(`:${key}`))) return [];
  return [{ kind: "figure wrong", detail: `"${text}" of ${key} on ${under[0].id}`, at: lines[0] }];
}

/** Values that were left out although there is room for them. */
function missingFigures(svg: SVGSVGElement, marks: readonly DrawnMark[]): ChartFault[] {
  const bars = marks.filter(({ isBar }) => isBar);
  const isLying = svg.querySelector(".pv-axis-horizontal-category") !== null;
  return [...svg.querySelectorAll(`[${RESTORE_KEY_ATTRIBUTE}]`)].flatMap((ghost): ChartFault[] => {
    const key = ghost.getAttribute(RESTORE_KEY_ATTRIBUTE) ?? "";
    const place = ghost.getBoundingClientRect();
    const [widthPx, heightPx] = [place.width - GHOST_EXTRA_PX.width, place.height - GHOST_EXTRA_PX.height];
    const [, index] = /^totals::(\d+)$/.exec(key) ?? [];
    const mark = bars.find(({ id }) => id.endsWith(index ? `:${index}` : key.replace("segments", "")));
    const isClustered = svg.querySelector(".pv-bar-cluster") !== null;
    const sidePx = mark && (isLying ? mark.maxY - mark.minY : mark.maxX - mark.minX);
    if (isClustered && sidePx)
      return sidePx > LEAST_LINE_PX ? [{ kind: "figure missing", detail: key, at: mark }] : [];
    const isWide = mark !== undefined && mark.maxX - mark.minX >= widthPx + 2;
    const isHigh = mark !== undefined && mark.maxY - mark.minY >= heightPx;
    const hasRoom = index ? (isLying && isHigh) || isWide : isWide && isHigh;
    return hasRoom ? [{ kind: "figure missing", detail: key, at: mark }] : [];
  });
}

/** Line height of the smallest readable text. */
const LEAST_LINE_PX = 9;

/** The additional size of a hidden label's place, for the sign that restores it. */
const GHOST_EXTRA_PX = { width: 33, height: 8 };

function repeatedTicks(texts: readonly DrawnText[]): ChartFault[] {
  const ticks = texts.filter(({ id }) => /^axis:y2?:cat:/.test(id));
  return ticks.flatMap((tick, i): ChartFault[] => {
    const isRepeated = ticks
      .slice(0, i)
      .some((other) => other.text === tick.text && other.id.slice(0, 7) === tick.id.slice(0, 7));
    return isRepeated
      ? [{ kind: "figure wrong", detail: `tick "${tick.text}" twice`, at: tick.lines[0] }]
      : [];
  });
}
