import { type ChartSpec, cellNumber, type Table } from "../../kernel/model/chartModel";
import { fixedText } from "../../kernel/model/numberFormat";

const NUMBER = /\d[\d,]*(?:\.\d+)?/g;

/** A text in the middle of a ring that gives the sum of its slices goes on doing so. Changes the spec in place. */
export function followCentre({ donut }: ChartSpec, previous: Table, table: Table): void {
  if (!donut?.centerLabel) return;
  const [before, now] = [previous, table].map(({ values }) =>
    values.reduce((sum, [cell]) => sum + cellNumber(cell), 0),
  );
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
