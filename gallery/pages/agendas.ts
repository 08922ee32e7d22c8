/*
 * Draws a sheet of agenda charts, each in a figure with a caption. `show` starts with the
 * factory's starter model, then turns each entry of `SAMPLES` into a full chart model through
 * `agendaOf` and draws it at the entry's size or a default one. A sample states only what differs;
 * names, details, times and pages come from one shared list of topics, by position. Items get the
 * ids `i1`, `i2` and so on, which is how highlights, levels and spans refer to them.
 */
import { agendaStarterModel } from "../../src/kernel/factory/agendaStarter";
import type { AgendaColumn, AgendaSpec, ChartModel, LabelsSpec } from "../../src/kernel/model/chartModel";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { chartFigure } from "../chartFigure";

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { max-width: 1400px; margin: 0 auto; padding: 28px 32px 48px; }
.sheet { display: flex; flex-wrap: wrap; gap: 20px; }
figure { margin: 0; padding: 16px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
figcaption { margin-top: 10px; font-size: 12px; color: #64748b; }
figure > svg { display: block; }
`;

/**
 * The order within a tuple counts, since `agendaOf` takes it apart by position. There are twelve
 * topics, so a larger `count` still gives twelve items.
 */
const TOPICS: [title: string, detail: string, time: string, page: string][] = [
  ["Where we stand", "Results 2025 and outlook", "09:00", "3"],
  ["What the market asks for", "Customers, competitors, regulation", "09:20", "8"],
  ["Strategic options", "Three paths and what they cost", "10:00", "15"],
  ["Recommendation and roadmap", "The path we propose, and its first year", "10:45", "24"],
  ["Organisation", "Roles, locations and governance", "11:15", "31"],
  ["Next steps", "Decisions for today", "11:40", "36"],
  ["Financing", "Sources of capital until 2028", "13:00", "38"],
  ["Risks", "What could go wrong, and our answers", "13:20", "44"],
  ["Technology", "Platforms and data", "13:50", "49"],
  ["People", "Skills and hiring", "14:20", "55"],
  ["Communication", "Staff, customers, press", "14:50", "58"],
  ["Appendix", "Method and sources", "15:10", "61"],
];

/**
 * These replace only the titles. Description, time and page still come from the topic at the same
 * position, so a list of titles must not be longer than `TOPICS`.
 */
const LONG = [
  "Situation, objectives and guiding questions of the strategy review",
  "Assessment of the European market for industrial refrigeration, including regulation",
  "Internationalisierungsstrategie und Unternehmensorganisation",
  "Recommendation",
];

/**
 * Left out, `count` is 6, `columns` is empty and `size` is 600 by 340. `titles` takes precedence
 * over `count`.
 */
interface Sample {
  note: string;
  agenda: Partial<AgendaSpec>;
  count?: number;
  titles?: string[];
  columns?: ("Description" | "Time" | "Page" | "Owner")[];
  labels?: LabelsSpec;
  size?: [width: number, height: number];
}

/**
 * Levels by item id; items not listed keep the default. The highest id is `i6`, and the samples
 * that use it have seven items, so a further item follows the deepest level.
 */
const SUBS = { i2: 2, i3: 2, i5: 2, i6: 3 } as const;

/**
 * Ids in `highlight` and `span` have to lie within the sample's number of items: with the default
 * six, `i1` to `i6`.
 */
const SAMPLES: Sample[] = [
  { note: "3 chapters", agenda: {}, count: 3 },
  { note: "6 chapters, one highlighted", agenda: { highlight: ["i3"] }, columns: ["Description"] },
  { note: "12 chapters", agenda: {}, count: 12, columns: ["Page"] },
  { note: "12 in two columns", agenda: { grid: { columns: 2 } }, count: 12, columns: ["Description"] },
  { note: "circles, time and page", agenda: { marker: "circle" }, columns: ["Time", "Description", "Page"] },
  { note: "long names", agenda: { marker: "square", highlight: ["i2"] }, titles: LONG, columns: ["Page"] },
  { note: "levels", agenda: { levels: SUBS }, count: 7, columns: ["Page"] },
  {
    note: "levels and bullets",
    agenda: { levels: SUBS, numbering: "bullet" },
    count: 7,
    columns: ["Description"],
  },
  { note: "boxes", agenda: { style: "boxes", highlight: ["i2"], numbering: "decimal" }, columns: ["Page"] },
  { note: "boxes with levels", agenda: { style: "boxes", highlight: ["i4"], levels: SUBS }, count: 7 },
  {
    note: "boxes that touch",
    agenda: { style: "boxes", rowSeparators: { color: "#fff", width: 2 }, numbering: "roman" },
  },
  { note: "blocks", agenda: { layout: "blocks" }, count: 3, columns: ["Description", "Page"] },
  {
    note: "6 blocks, one highlighted",
    agenda: { layout: "blocks", highlight: ["i2"] },
    columns: ["Description"],
  },
  { note: "12 blocks", agenda: { layout: "blocks", marker: "circle" }, count: 12, columns: ["Page"] },
  {
    note: "blocks with levels",
    agenda: { layout: "blocks", levels: SUBS, marker: "circle" },
    count: 7,
    columns: ["Description", "Page"],
  },
  {
    note: "box blocks",
    agenda: { layout: "blocks", style: "boxes", highlight: ["i1"], span: { i1: 2 } },
    count: 5,
    columns: ["Description"],
  },
  { note: "long names in blocks", agenda: { layout: "blocks" }, titles: LONG, columns: ["Description"] },
  {
    note: "bullet blocks with pages",
    agenda: { layout: "blocks", numbering: "bullet" },
    count: 4,
    columns: ["Description", "Page"],
  },
  {
    note: "only the current chapter",
    agenda: { hideOthers: true, highlight: ["i4"], levels: SUBS },
    count: 7,
    columns: ["Description"],
  },
  { note: "small", agenda: {}, columns: ["Description"], size: [260, 150] },
  {
    note: "small, 12",
    agenda: { highlight: ["i4"] },
    count: 12,
    columns: ["Description", "Page"],
    size: [260, 200],
  },
  { note: "small blocks", agenda: { layout: "blocks" }, columns: ["Description"], size: [260, 150] },
  {
    note: "large text",
    agenda: { marker: "circle" },
    labels: { categories: { style: { fontSize: 28 } } },
    columns: ["Description"],
  },
];

/** Agendas as they stand on slides: lists and blocks, few chapters and many, wide frames and small ones. */
export function show(host: HTMLElement) {
  injectStyle("gallery-agendas", CSS);
  const sheet = host.appendChild(document.createElement("div"));
  sheet.className = "sheet";
  // The default size also applies when undefined is passed, as happens for samples without a
  // `size`.
  const add = (note: string, chart: ChartModel, [width, height] = [600, 340]) => {
    const figure = sheet.appendChild(document.createElement("figure"));
    // Comes before the caption is added, so that the caption follows whatever the drawing appends
    // to the figure.
    chartFigure(figure, { width, height })(chart);
    figure.appendChild(document.createElement("figcaption")).textContent = note;
  };
  add("a new agenda", agendaStarterModel());
  for (const sample of SAMPLES) add(sample.note, agendaOf(sample), sample.size);
}

/**
 * Where each column stands beside or below its item. The keys must match the column names that
 * `Sample` allows, because `agendaOf` looks them up by name.
 */
const PLACES: Record<string, AgendaColumn> = {
  Description: { place: "below" },
  Time: { place: "left" },
  Page: { place: "page" },
  Owner: { place: "right" },
};

/**
 * Builds table and spec from the same `columns` list, so that column n of the table and entry n of
 * `agenda.columns` describe the same thing. A sample's `labels` and `agenda` are spread last and
 * merge at the top level only: the large-text sample replaces the whole `categories` object, its
 * `visible` flag included.
 */
function agendaOf({ agenda, titles, count = 6, columns = [], labels }: Sample): ChartModel {
  // With `count` 3 and no titles, this gives the first three topics.
  const names = titles ?? TOPICS.slice(0, count).map(([title]) => title);
  return {
    table: {
      corner: "Item",
      categories: columns,
      series: names.map((name, i) => ({ id: `i${i + 1}`, name })),
      values: names.map((_, i) => {
        // Skips the title, which is already the series name. A position beyond the last topic
        // would throw here.
        const [, Description, Time, Page] = TOPICS[i];
        const cells = { Description, Time, Page, Owner: i % 2 ? "Ann Kowalski" : "Ben" };
        // Picks the cells in the sample's own column order: for Time, Description, Page the first
        // row is 09:00, its detail, 3. Without columns the row is an empty array.
        return columns.map((column) => cells[column]);
      }),
      textColumns: columns.map((_, i) => i),
    },
    spec: {
      version: "2.0.0",
      type: "agenda",
      data: { kind: "embedded" },
      labels: {
        categories: { visible: true, style: { fontSize: 18 } },
        points: { visible: true },
        ...labels,
      },
      agenda: { source: "manual", columns: columns.map((column) => PLACES[column]), ...agenda },
    },
  };
}
