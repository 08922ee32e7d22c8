import type { ChartSpec, Table } from "../../kernel/model/chartModel";

/** Names that the program gives to balls. They say nothing, and a chart of a lone ball begins without them. */
const AUTOMATIC_NAME = /^(?:Rating|(?:Row|Col) \d+)?$/;

/** The names of rows and columns show from when the user first gives any. Changes the spec in place. */
export function showGivenNames(spec: ChartSpec, previous: Table, table: Table): void {
  const isFirstGiven = (namesOf: (table: Table) => readonly string[]) => {
    const isGiven = (name: string) => !AUTOMATIC_NAME.test(name.trim());
    return namesOf(table).some(isGiven) && !namesOf(previous).some(isGiven);
  };
  const { showXAxis, showYAxis } = spec.harveyBall ?? {};
  if (showXAxis === false && isFirstGiven(({ categories }) => categories)) {
    spec.harveyBall = { ...spec.harveyBall, showXAxis: true };
  }
  if (showYAxis === false && isFirstGiven(({ series }) => series.map(({ name }) => name))) {
    spec.harveyBall = { ...spec.harveyBall, showYAxis: true };
  }
}
