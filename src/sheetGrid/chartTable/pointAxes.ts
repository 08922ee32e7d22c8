import { samePlain } from "../../base/plainCopy";
import type { ChartSpec, NumberFormat } from "../../kernel/model/chartModel";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";

/** Where an axis has no title. */
export const POINT_HEADER = ["", "X Axis", "Y Axis", "", ""];

/** Settings of the axes that a sheet of points shows. */
export interface PointAxes {
  /** The sign and unit of the x values. */
  xFormat?: NumberFormat;
  /** The header row, with the titles of the axes. */
  headers?: readonly string[];
}

export function pointAxesOf({ axes }: ChartSpec): PointAxes {
  const format = axes?.x?.labels?.format;
  const hasSign = typeof format === "object" && (format.prefix || format.suffix);
  const titles = [undefined, axes?.x?.title?.text, axes?.y?.title?.text];
  return {
    headers: POINT_HEADER.map((header, column) => titles[column]?.trim() || header),
    ...(hasSign && { xFormat: format }),
  };
}

/**
 * What was typed or pasted over the titles and signs of the sheet becomes those of the axes. Changes the spec in place,
 * which still has those that the sheet was filled with.
 */
export function followPointAxes(spec: ChartSpec, { xFormat, headers }: PointAxes): void {
  const filled = pointAxesOf(spec);
  const { axes } = spec;
  for (const [axis, column] of [[axes?.x, 1] as const, [axes?.y, 2] as const]) {
    const header = headers?.[column]?.trim();
    if (header && header !== filled.headers?.[column] && axis?.title) axis.title.text = header;
  }
  const format = axes?.x?.labels?.format;
  if (!axes?.x || !xFormat || format === "sheet") return;
  const [before, now] = [filled.xFormat ?? {}, xFormat].map(({ prefix, suffix, magnitude }) =>
    withoutUnset({ prefix, suffix, magnitude }),
  );
  if (samePlain(before, now) || !(filled.xFormat || isEmptyRecord(format))) return;
  const { prefix: _, suffix: __, magnitude: ___, ...others } = format ?? {};
  axes.x.labels = { ...axes.x.labels, format: { ...others, ...now } };
}
