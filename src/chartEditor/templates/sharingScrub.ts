// The copy of a chart that others may see: it keeps the shape, and gives away neither numbers nor names.

import { plainCopy } from "../../base/plainCopy";
import {
  type Annotation,
  type AxisSpec,
  type Cell,
  type ChartModel,
  isNumericCell,
  type Table,
} from "../../kernel/model/chartModel";
import { roundTo } from "../../kernel/model/numberFormat";
import { isScatterLike } from "../../kernel/values/pointTable";
import { relabelForSharing } from "./sharingNames";

export interface ScrubOptions {
  rescale: boolean;
  relabel: boolean;
}

/** Whatever the options, the copy has no link to the user's spreadsheet, and nothing of what the chart once was. */
export function scrubForSharing(model: ChartModel, { rescale, relabel }: ScrubOptions): ChartModel {
  const copy = plainCopy(model);
  copy.spec.data = { kind: "embedded" };
  delete copy.spec.chosen;
  delete copy.spec.former;
  if (rescale) rescaleForSharing(copy);
  if (relabel) relabelForSharing(copy);
  return copy;
}

/** Makes the largest figure 100. The numbers of Gantt charts and agendas are no figures. */
function rescaleForSharing({ table, spec }: ChartModel) {
  const factor = rescaleFactor(table);
  if (factor === 1 || spec.type === "gantt" || spec.type === "agenda") return;
  const scaled = (value: number) => roundTo(value * factor, 1);
  for (const cells of [...figureRows(table), table.totals ?? []]) {
    cells.forEach((cell, index) => {
      if (isNumericCell(cell)) cells[index] = scaled(Number(cell));
    });
  }
  // The x axis of a line chart counts its categories, which stay.
  const isScaled = (axis: string | undefined) => axis !== "x" || isScatterLike(spec.type);
  for (const annotation of spec.annotations ?? []) rescaleAnnotation(annotation, scaled, isScaled);
  for (const name of ["x", "y", "y2"] as const)
    if (isScaled(name)) rescaleAxisRange(spec.axes?.[name], scaled);
  if (spec.harveyBall?.maxOverride) spec.harveyBall.maxOverride = scaled(spec.harveyBall.maxOverride);
}

function rescaleAnnotation(
  annotation: Annotation,
  scaled: (value: number) => number,
  isScaled: (axis: string | undefined) => boolean,
) {
  switch (annotation.type) {
    case "refLine":
      annotation.y = scaled(annotation.y);
      return;
    case "axisBreak":
      if (!isScaled(annotation.axis)) return;
      annotation.from = scaled(annotation.from);
      annotation.to = scaled(annotation.to);
      return;
    case "delta":
    case "cagr":
    case "level":
    case "connector":
    case "trendline":
      return;
    default:
      // A new kind belongs to the first cases if it stores anything in the unit of the figures.
      annotation satisfies never;
  }
}

function rescaleFactor(table: Table): number {
  const figures = figureRows(table).flat().filter(isNumericCell);
  const largest = figures.reduce<number>((most, cell) => Math.max(most, Math.abs(Number(cell))), 0);
  return largest > 0 ? 100 / largest : 1;
}

const figureRows = ({ values, series }: Table): Cell[][] => [
  ...values,
  ...series.flatMap(({ x = [], sizes = [] }) => [x, sizes]),
];

function rescaleAxisRange(axis: AxisSpec | undefined, scaled: (value: number) => number) {
  if (axis?.min !== undefined) axis.min = scaled(axis.min);
  if (axis?.max !== undefined) axis.max = scaled(axis.max);
  // A step in the old units would reveal their size, and stretch the axis to it.
  delete axis?.ticks?.step;
}
