// What a reader finds on the slide: each mark with its label, size, colour and place, and the words around them.
import type { ChartElement } from "../../src/deck/model/schemas";
import { isHorizontalSpec } from "../../src/kernel/model/chartModel";
import { liveChart } from "../../src/testing/liveChart";

export interface Mark {
  kind: "bar" | "point" | "slice";
  label?: string;
  /** Length of a bar, height of a line's point, angle of a slice or area of a Mekko's segment. */
  size: number;
  /** Along the categories, and across the series of one category. */
  place: { category: number; series: number };
  fill: string;
}

export interface Arrow {
  from: string;
  to: string;
  series?: string;
  text: string;
}

export interface Drawn {
  /** By series and category. */
  marks: Record<string, Mark>;
  totals: Record<string, string>;
  arrows: Arrow[];
  captions: Record<string, string>;
  /** Numbers along the value axes. */
  ticks: string[];
  texts: string[];
}

/** Slices have no series. */
export const markKey = (series: string, category: string) => (series ? `${series} / ${category}` : category);

export function drawn({ table, spec, w, h }: ChartElement): Drawn {
  const box = document.body.appendChild(document.createElement("div"));
  liveChart(box, { table, spec }, { width: w, height: h });
  const parts = [...box.querySelectorAll<SVGGraphicsElement>("[data-qd-graphic-id]")].flatMap((element) =>
    element.closest('[display="none"]') ? [] : [{ element, id: element.dataset.qdGraphicId ?? "" }],
  );
  const words = parts.filter(({ element }) => element.tagName === "text" && element.textContent);
  const textOf = (name: string) => words.find(({ id }) => id === name)?.element.textContent?.trim() ?? "";
  const names = new Map(table.series.map(({ id, name }) => [id, name]));
  const isRing = spec.type === "donut";
  const isLying = isHorizontalSpec(spec);

  const marks: Record<string, Mark> = {};
  for (const { element, id } of parts) {
    const [, kind, series, index] = id.match(/^(bar|waterfall|point|scatter|pie):(.+):(\d+)$/) ?? [];
    const fill = element.getAttribute("fill") ?? "";
    if (!kind || fill === "none" || fill === "transparent") continue;
    const name = names.get(series) ?? "";
    const x = table.series.find((each) => each.id === series)?.x?.[Number(index)];
    const category = x === undefined ? table.categories[Number(index)] : String(x);
    const key = isRing ? markKey("", name) : markKey(name, category);
    if (key in marks) continue;
    const { left, top, width, height } = element.getBoundingClientRect();
    const [across, down] = [left + width / 2, top + height / 2];
    const [start = 0, end = 0] = (element.dataset.pvAngles ?? "").split(/[ ,]+/).map(Number);
    const isPoint = kind === "point" || kind === "scatter";
    const length = isLying ? width : height;
    const size = isRing ? end - start : isPoint ? -down : spec.type === "mekko" ? width * height : length;
    const upright = { category: across, series: down };
    const place = isRing
      ? { category: start, series: 0 }
      : isLying
        ? { category: down, series: across }
        : upright;
    const label = textOf(`label:${isPoint ? "points" : "segments"}:${series}:${index}`) || undefined;
    marks[key] = { kind: isRing ? "slice" : isPoint ? "point" : "bar", label, size, place, fill };
  }
  const textsOf = (ids: string[][]): Record<string, string> =>
    Object.fromEntries(ids.map(([name, id]) => [name, textOf(id)]).filter(([, text]) => text));
  const arrows = (spec.annotations ?? []).flatMap((each, i) => {
    if (each.type !== "delta" && each.type !== "cagr") return [];
    const text = textOf(`annotation:${i}:${each.type}:text`);
    const [from, to] = [each.from, each.to].map(({ categoryIndex }) => table.categories[categoryIndex]);
    const series = names.get(each.comparedSeriesId ?? each.from.seriesId ?? "");
    return text ? [{ from, to, series, text }] : [];
  });
  const shown = [...box.querySelectorAll("text")].filter((text) => !text.closest('[display="none"]'));
  const texts = shown.map((text) => text.textContent?.trim() ?? "").filter(Boolean);
  const ticks = words
    .filter(({ id }) => id.startsWith("axis:y"))
    .map(({ element }) => element.textContent ?? "");
  const totals = textsOf(table.categories.map((name, i) => [name, `label:totals:${i}`]));
  const captions = textsOf(
    ["title", "subtitle", "footnote", "axisTitle:x", "axisTitle:y", "axisTitle:y2"].map((id) => [id, id]),
  );
  box.remove();
  return { marks, totals, arrows, captions, ticks, texts };
}
