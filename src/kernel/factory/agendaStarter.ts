import type { AgendaSpec, ChartModel, Table } from "../model/chartModel";
import { agendaChartSpec, DEFAULT_ACCENT_COLOR } from "./chartDefaults";
import { liveTweaks } from "./liveTweaks";

const CHAPTERS = [
  "Situation and objectives",
  "Market assessment",
  "Strategic options",
  "Recommendation and roadmap",
  "Next steps",
];

/** The agenda that a new one starts with. */
export function agendaStarterModel(): ChartModel {
  const agenda: AgendaSpec = {
    columns: [{ place: "below" }],
    source: "manual",
    accent: DEFAULT_ACCENT_COLOR,
  };
  const spec = agendaChartSpec(agenda);
  const look = liveTweaks.choice("agendaStarterStyle", {
    label: "Agenda starter style",
    group: "Agenda",
    options: ["plain", "boxes"],
    default: "boxes",
  });
  if (look === "boxes") {
    agenda.style = "boxes";
    agenda.numbering = "bullet";
    spec.labels = { ...spec.labels, categories: { visible: true, style: { fontSize: 28 } } };
  }
  return { table: starterTable(), spec };
}

/** The agenda without unchanged starter rows, before the deck's sections replace them. */
export function dropStarterRows(model: ChartModel): ChartModel {
  const { table, spec } = model;
  if (spec.agenda?.source === "deck") return model;
  const starter = starterTable();
  const isUntouched = ({ id, name }: { id: string; name: string }, row: number) => {
    const starterRow = starter.series.findIndex((each) => each.id === id && each.name === name);
    const cells = table.values[row] ?? [];
    const starterCells = starter.values[starterRow];
    return starterCells?.length === cells.length && starterCells.every((cell, i) => cell === cells[i]);
  };
  const kept = table.series.flatMap((series, row) => (isUntouched(series, row) ? [] : [row]));
  if (kept.length === table.series.length) return model;
  return {
    table: {
      ...table,
      series: kept.map((row) => table.series[row]),
      values: kept.map((row) => table.values[row] ?? []),
    },
    spec: { ...spec, data: { kind: "embedded" } },
  };
}

function starterTable(): Table {
  return {
    corner: "Item",
    categories: ["Description"],
    series: CHAPTERS.map((name, i) => ({ id: `i${i + 1}`, name })),
    values: CHAPTERS.map(() => [""]),
    textColumns: [0],
  };
}
