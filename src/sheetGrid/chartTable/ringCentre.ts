import { type ChartSpec, cellNumber, type Table } from "../../kernel/model/chartModel";
import { fixedText, isPercentFormat } from "../../kernel/model/numberFormat";
import { NO_MOVES } from "../../kernel/values/tableMoves";
import { notationPowers } from "./figures";

const NUMBER = /\d[\d,]*(?:\.\d+)?/g;

/**
 * A text in the middle of a ring that gives the sum of its slices goes on doing so, in its own unit also if they come in
 * another. Shares of that sum don't change it. Changes the spec in place.
 */
export function followCentre(spec: ChartSpec, previous: Table, table: Table, moves = NO_MOVES): void {
  const { donut } = spec;
  if (!donut?.centerLabel || table.formats?.flat().some(isPercentFormat)) return;
  const [before, sum] = [previous, table].map(({ values }) =>
    values.reduce((sum, [cell]) => sum + cellNumber(cell), 0),
  );
  const now = sum / 10 ** notationPowers(spec, previous, table, moves).y;
  if (before === now || before === 0) return;
  const followed = (text: string) =>
    text.replace(NUMBER, (number) => {
      const [decimals, grouping] = [number.split(".")[1]?.length ?? 0, number.includes(",")];
      const isSum = number === fixedText(before, decimals, grouping);
      return isSum ? fixedText(now, decimals, grouping || Math.abs(before) < 1000) : number;
    });
  const { value, caption } = donut.centerLabel;
  donut.centerLabel = {
    ...donut.centerLabel,
    value: followed(value),
    ...(caption !== undefined && { caption: followed(caption) }),
  };
}
