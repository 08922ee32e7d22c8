import type { AgendaColumn } from "../model/chartModel";
import type { MigrationStep } from "./oldModel";

const PLACES: Readonly<Record<string, AgendaColumn["place"]>> = {
  description: "below",
  time: "left",
  page: "page",
};

/** Columns say where they stand, not what they hold. */
export const columnPlaces: MigrationStep = {
  applies: ({ spec }) =>
    spec.type === "agenda" && !!spec.agenda?.columns?.some((column) => typeof column?.kind === "string"),
  run({ spec: { agenda } }) {
    if (!agenda) return;
    agenda.columns = agenda.columns?.map((column) => {
      if (typeof column?.kind !== "string") return column;
      const { kind, place: _, ...others } = column;
      const place = Object.hasOwn(PLACES, kind) ? PLACES[kind] : undefined;
      return place ? { ...others, place } : others;
    });
  },
};

/** Several rows can be highlighted. */
export const activeRow: MigrationStep = {
  applies: ({ spec }) => spec.type === "agenda" && !!spec.agenda && "active" in spec.agenda,
  run({ spec: { agenda } }) {
    if (!agenda) return;
    if (typeof agenda.active === "string" && agenda.active !== "") agenda.highlight = [agenda.active];
    delete agenda.active;
  },
};

export const twoColumnLayout: MigrationStep = {
  applies: ({ spec }) => spec.type === "agenda" && spec.agenda?.layout === "twoColumn",
  run({ spec: { agenda } }) {
    if (agenda) Object.assign(agenda, { layout: "list", grid: { columns: 2 } });
  },
};

/** The number of rows follows from that of the chapters. */
export const gridColumns: MigrationStep = {
  applies: ({ spec }) => {
    const { columns, rows } = spec.agenda?.grid ?? {};
    return spec.type === "agenda" && columns !== undefined && rows !== undefined;
  },
  run({ spec: { agenda } }) {
    if (agenda?.grid) agenda.grid = { columns: agenda.grid.columns };
  },
};
