import type { ChartInput } from "./chartInputTypes";

/** Checks the arguments of one chart. Throws a sentence that tells the sender what to change. */
export function parseCreateChartInput(args: unknown): ChartInput {
  throw new Error(`Not read yet: ${args}`);
}
