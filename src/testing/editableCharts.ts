// Charts that have, between them, every kind of part that can be selected.

import { withAnnotationDefaults } from "../kernel/factory/annotationDefaults";
import { chartStarters } from "../kernel/factory/chartStarters";
import { nthWeekStart } from "../kernel/factory/ganttSample";
import type { Annotation, ChartModel } from "../kernel/model/chartModel";

/**
 * Makes both ends of an annotation from category indexes that count from 0, so `between(0, 3)`
 * runs from the first category to the fourth.
 */
const between = (from: number, to: number) => ({ from: { categoryIndex: from }, to: { categoryIndex: to } });
const SHOWN_AXIS = { line: {}, ticks: {}, grid: { visible: true }, labels: {} };

/** A new document on every call. */
export const EDITABLE_CHARTS: Readonly<Record<string, () => ChartModel>> = {
  stackedBar: variant("bar", ({ spec }) => {
    spec.title = { text: "Gamma carries the growth" };
    spec.subtitle = { text: "Revenue, € million" };
    spec.footnote = { text: "Source: annual reports" };
    spec.axes = { ...spec.axes, y: { ...SHOWN_AXIS, title: { text: "Revenue" } } };
  }),
  annotations: variant("bar", ({ spec }) => {
    const annotations: Annotation[] = [
      { type: "cagr", ...between(0, 3) },
      { type: "delta", ...between(1, 2) },
      { type: "level", ...between(2, 3) },
      { type: "refLine", y: 12 },
      { type: "connector", ...between(0, 1) },
      { type: "axisBreak", from: 2, to: 3 },
    ];
    // The defaults are worked out against `spec`, so this comes after the annotations are listed
    // and replaces whatever the starter had.
    spec.annotations = annotations.map((annotation) => withAnnotationDefaults(annotation, spec));
  }),
  stackedBar100: variant("bar100"),
  clusteredBar: variant("clusteredBar", ({ spec }) => {
    spec.legend = { label: {}, groups: [{ id: "legend", position: "tl" }] };
  }),
  horizontalBar: variant("column", ({ spec }) => {
    spec.orientation = "right";
  }),
  barsAndLine: variant("bar", ({ table, spec }) => {
    // Rows of `values` are series and columns are categories, so this leaves the second series
    // without a number in the second category.
    table.values[1][1] = "";
    spec.series = { B: { shape: "line", axis: "y2", marker: "circle" } };
    // `grid` stands after the spread, so its empty settings replace the visible grid of
    // `SHOWN_AXIS`.
    spec.axes = { ...spec.axes, y: { ...SHOWN_AXIS, grid: {} } };
  }),
  line: variant("line", ({ table, spec }) => {
    table.values[0][2] = "";
    spec.series = { A: { marker: "circle" } };
    spec.labels = { ...spec.labels, points: { visible: true } };
  }),
  scatter: variant("scatter", ({ spec }) => {
    spec.annotations = [{ type: "trendline", seriesId: "A", equation: true }];
  }),
  bubble: variant("bubble"),
  waterfall: variant("waterfall"),
  mekko: variant("mekko"),
  donut: variant("donut", ({ spec }) => {
    spec.labels = { ...spec.labels, categories: { visible: true } };
    // The inner spread keeps what the starter sets for S1; only its label is replaced.
    spec.series = { ...spec.series, S1: { ...spec.series?.S1, label: { place: "end" } } };
  }),
  harveyBall: variant("harveyBall", (model) => {
    // Replaces the starter's table whole, with one row of three values for each of the two series.
    // The largest value is 4, the same as `maxOverride` below.
    model.table = {
      categories: ["Cost", "Reach", "Speed"],
      series: ["Build", "Buy"].map((name) => ({ id: name, name })),
      values: [
        [3, 2, 1],
        [1, 4, 3],
      ],
    };
    model.spec.harveyBall = { maxOverride: 4 };
    delete model.spec.axes;
  }),
  gantt: variant("gantt", ({ table, spec: { gantt } }) => {
    if (!gantt?.calendar) return;
    // TypeScript doesn't carry the check of `calendar` above into this closure, hence the
    // fallback, which isn't reached in practice.
    const week = (number: number) => nthWeekStart(gantt.calendar?.start ?? "", number);
    const owners = ["Finance", "", "x", "50", "IT", ""];
    table.categories.push("Owner");
    // 3 is the index of the "Owner" column just added, which holds only while the starter has
    // three columns before it. The row cells, the column kinds and the keys of `cellKinds` below
    // must agree with it.
    table.textColumns?.push(3);
    // Each row takes the owner at its own index, so the list above needs an entry for every row,
    // if only an empty one.
    table.values = table.values.map((cells, row) => [...cells, owners[row]]);
    gantt.columns?.push({ kind: "text" });
    gantt.cellKinds = { "r3:3": "checkbox", "r4:3": "harvey" };
    // Wide enough for its label inside the plan.
    gantt.shades = gantt.shades?.map((shade) => ({ ...shade, to: week(12) }));
    gantt.brackets = [
      { id: "pilot", from: week(2), to: week(5), label: { template: [{ kind: "text", text: "Pilot" }] } },
    ];
  }),
  agenda: variant("agenda", ({ table, spec }) => {
    table.values[0] = ["Where we stand"];
    // Drops the starter's agenda settings altogether, whereas `agendaBlocks` below spreads them
    // and changes only some.
    spec.agenda = {
      columns: [{ place: "below" }],
      source: "deck",
      links: { i1: { slideId: "s1", deckTitle: "Starting point" } },
    };
    spec.labels = { ...spec.labels, categories: { visible: true, style: { fontSize: 18 } } };
  }),
  agendaBlocks: variant("agenda", ({ spec }) => {
    spec.agenda = { ...spec.agenda, source: "manual", layout: "blocks", style: "boxes", numbering: "padded" };
    spec.labels = { ...spec.labels, categories: { visible: true, style: { fontSize: 18 } } };
  }),
};

/**
 * The starter is looked up when the returned function is called, so an unknown id throws there and
 * not while the module loads. `change` edits the built model in place and its return value is
 * ignored. Being a function declaration, this is hoisted and can be used in the table above.
 */
function variant(starterId: string, change?: (model: ChartModel) => void): () => ChartModel {
  return () => {
    const model = chartStarters.find(({ id }) => id === starterId)?.build();
    if (!model) throw new Error(`There is no chart starter "${starterId}".`);
    change?.(model);
    return model;
  };
}
