import type { ChartSpec, NumberFormat } from "../../kernel/model/chartModel";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";

/** The header of a sheet of points, whose texts are also the first titles of the axes. */
export const POINT_HEADER = ["", "X Axis", "Y Axis", "", ""];

/** Settings of the axes that can be read from a sheet of points. */
export interface PointAxes {
  /** How the x values were typed, if with any sign. */
  xFormat?: NumberFormat;
  /** The header row, if there is one. */
  headers?: readonly string[];
}

/** Axes that nobody has named or formatted follow the sheet. Changes the spec in place. */
export function followPointAxes({ axes }: ChartSpec, { xFormat, headers = POINT_HEADER }: PointAxes): void {
  for (const [axis, column] of [[axes?.x, 1] as const, [axes?.y, 2] as const]) {
    if (headers[column] && axis?.title?.text === POINT_HEADER[column]) axis.title.text = headers[column];
  }
  const format = axes?.x?.labels?.format;
  if (!axes?.x || !xFormat || format === "sheet" || !isEmptyRecord(format)) return;
  const { prefix, suffix, magnitude } = xFormat;
  axes.x.labels = { ...axes.x.labels, format: withoutUnset({ prefix, suffix, magnitude }) };
}
