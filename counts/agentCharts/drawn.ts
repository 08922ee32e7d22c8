// What a reader finds on the slide: each mark with its label, size, colour and place, and the words around them.
import { drawnTexts, isHidden } from "../../gallery/sweep/drawnTexts";
import { GRAPHIC_ID_ATTRIBUTE, graphicId, parseGraphicId } from "../../src/chart/graphicId";
import type { ChartElement } from "../../src/deck/model/schemas";
import { isHorizontalSpec } from "../../src/kernel/model/chartModel";
import { liveChart } from "../../src/testing/liveChart";

export interface Mark {
  isPoint: boolean;
  label?: string;
  fill: string;
  /** Length of a bar, height of a line's point, angle of a slice or area of a Mekko's segment. */
  size: number;
  /** Along the categories, and among the series of one category. */
  place: { category: number; series: number };
}

export type Drawn = ReturnType<typeof drawn>;
export type Arrow = Drawn["arrows"][number];

/** Slices have no series. */
export const markKey = (type: string, series: string, category: string) =>
  type === "donut" ? category : `${series} / ${category}`;

export function drawn({ table, spec, w, h }: ChartElement) {
  const box = document.body.appendChild(document.createElement("div"));
  const { svg } = liveChart(box, { table, spec }, { width: w, height: h }).view.view;
  const words = drawnTexts(svg);
  const textOf = (id: string) => words.find((each) => each.id === id)?.text;
  const textsAt = (ids: RegExp) => words.flatMap(({ id, text }) => (ids.test(id) ? [text] : []));
  const seriesOf = (id = "") => table.series.find((each) => each.id === id);
  const isLying = isHorizontalSpec(spec);

  const marks: Record<string, Mark> = {};
  for (const element of svg.querySelectorAll<SVGElement>(`[${GRAPHIC_ID_ATTRIBUTE}]`)) {
    const part = parseGraphicId(element.getAttribute(GRAPHIC_ID_ATTRIBUTE) ?? "");
    const fill = element.getAttribute("fill") ?? "none";
    if (part?.kind !== "mark" || ["none", "transparent"].includes(fill) || isHidden(element)) continue;
    const { mark, seriesId, index } = part;
    const { name = "", x: xValues } = seriesOf(seriesId) ?? {};
    const category = mark === "pie" ? name : `${xValues?.[index] ?? table.categories[index]}`;
    const isPoint = mark === "point" || mark === "scatter";
    const label = textOf((isPoint ? graphicId.pointLabel : graphicId.segmentLabel)(seriesId, index));
    const { left, top, width, height } = element.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    const [start, end] = (element.dataset.pvAngles ?? "").split(",").map(Number);
    const length = spec.type === "mekko" ? width * height : isLying ? width : height;
    const size = mark === "pie" ? end - start : isPoint ? -y : length;
    const isBeside = spec.type === "clusteredBar";
    const place = {
      category: mark === "pie" ? start : isLying ? y : x,
      series: isLying === isBeside ? y : x,
    };
    marks[markKey(spec.type, name, category)] ??= { isPoint, label, fill, size, place };
  }
  const arrows = (spec.annotations ?? []).flatMap((each, i) => {
    if (each.type !== "delta" && each.type !== "cagr") return [];
    const text = textOf(graphicId.annotation(i, each.type, "text"));
    const [from, to] = [each.from, each.to].map(({ categoryIndex }) => table.categories[categoryIndex]);
    const lone = table.series.length === 1 ? table.series[0].id : undefined;
    const series = seriesOf(each.comparedSeriesId ?? each.from.seriesId ?? lone)?.name;
    return text ? [{ from, to, series, text }] : [];
  });
  box.remove();
  return {
    marks,
    arrows,
    /** By category. */
    totals: Object.fromEntries(table.categories.map((name, i) => [name, textOf(graphicId.totalLabel(i))])),
    title: textOf("title"),
    captions: textsAt(/^(title|subtitle|footnote|axisTitle:.*)$/),
    /** Numbers along the value axes. */
    ticks: textsAt(/^axis:y/),
    texts: words.map(({ text }) => text),
  };
}
