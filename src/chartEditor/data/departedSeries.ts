import type { ChartModel, SeriesSpec, Table } from "../../kernel/model/chartModel";

/** Keeps the looks of series whose rows were emptied, for when the grid's undo or a retyped row brings them back. */
export class DepartedSeries {
  readonly #overrides = new Map<string, SeriesSpec>();

  /** Call it before each table is applied. Returns the chart with the overrides of the series that come back. */
  restore({ table: present, spec }: ChartModel, next: Table): ChartModel {
    const ids = new Set(next.series.map(({ id }) => id));
    const returning = [...this.#overrides].filter(([id]) => ids.has(id));
    for (const [id] of returning) this.#overrides.delete(id);
    for (const [id, override] of Object.entries(spec.series ?? {})) {
      if (!ids.has(id)) this.#overrides.set(id, override);
    }
    const series = { ...spec.series, ...Object.fromEntries(returning) };
    return { table: present, spec: returning.length > 0 ? { ...spec, series } : spec };
  }

  forget(): void {
    this.#overrides.clear();
  }
}
