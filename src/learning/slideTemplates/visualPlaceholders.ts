// The placeholders for charts, pictures and tables on a template.

import { plainCopy } from "../../base/plainCopy";
import { pointLooksOf, seriesLooksOf } from "../../composition/studioTools/chartLooks";
import {
  type Frame,
  newId,
  type PlaceholderElement,
  type PlaceholderIntent,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type SlideElement,
  type TableCell,
  type TableElement,
} from "../../deck/model/schemas";
import { type ChartModel, isHorizontalSpec } from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import { hasSecondaryAxis, seriesShape, supportsComboSeries } from "../../kernel/model/seriesSettings";
import { stackOrderIndexes } from "../../kernel/values/stacks";

export const HORIZONTAL_BARS_NOTE = "horizontal bars (orientation horizontal)";

const LABELS: Record<PlaceholderIntent, string> = {
  chart: "Chart",
  harvey: "Chart",
  table: "Table",
  image: "Image",
  text: "Visual",
  visual: "Visual",
};
/**
 * Names beyond the eighth are left out of the note, but its count stays that of the whole chart:
 * 12 series read as "12 series: " and eight names.
 */
const MOST_SERIES_NAMES = 8;
const MOST_COLUMNS = 8;
const MOST_ROWS = 6;

/** `palette` has the theme colours of the element's slide. */
export function visualPlaceholder(
  element: SlideElement,
  frame: Frame,
  palette?: Palette,
): PlaceholderElement {
  // An element that is already a placeholder hands on just its intent; its id, label, notes and
  // tone are made anew.
  if (element.kind === "placeholder") return newPlaceholder(element.intent, frame);
  // Tables come out as "visual" here like the other kinds, because this function never returns a
  // table; `tableSkeleton` makes one that keeps its look.
  if (element.kind !== "chart") return newPlaceholder(element.kind === "image" ? "image" : "visual", frame);
  const label = `Chart: ${element.spec.type}`;
  const notes = [...chartSummaryNotes(element), ...chartShapeNotes(element)];
  // This returns before the looks are read, so a placeholder with the intent "harvey" carries a
  // label and notes but no `chartLook` or `chartItems`.
  if (element.spec.type === "harveyBall") return { ...newPlaceholder("harvey", frame), label, notes };
  const chartItems = pointLooksOf(element, palette);
  return {
    ...newPlaceholder("chart", frame),
    label,
    notes,
    chartLook: seriesLooksOf(element, palette),
    ...(chartItems && { chartItems }),
  };
}

export function newPlaceholder(intent: PlaceholderIntent, frame: Frame): PlaceholderElement {
  const tone = intent === "image" || intent === "visual" ? "ghost" : "blue";
  const place = withinSlide(frame);
  return { id: newId("ph"), kind: "placeholder", ...place, intent, label: LABELS[intent], notes: [], tone };
}

/** Pictures are often larger than their slide, which cuts them off. */
function withinSlide({ x, y, w, h }: Frame): Frame {
  // The right and bottom edges below are computed from the uncut `x` and `y`, so the part cut off
  // on the left also leaves the width. With x = -50 and w = 300 the box starts at 0 and is 250
  // wide. The minimum of 1 keeps a size positive when nothing of the frame is on the slide.
  const [left, top] = [Math.max(0, x), Math.max(0, y)];
  return {
    x: left,
    y: top,
    w: Math.max(1, Math.min(x + w, SLIDE_WIDTH) - left),
    h: Math.max(1, Math.min(y + h, SLIDE_HEIGHT) - top),
  };
}

/** The table's look with sample texts, cut to a size that can be read at a glance. */
export function tableSkeleton(table: TableElement, frame: Frame): TableElement {
  // `||` rather than `??`, so that a first row without cells gives three columns too, just as a
  // table without rows does.
  const columns = Math.min(MOST_COLUMNS, table.rows[0]?.length || 3);
  // Each kept row is filled to the full number of columns, even if its own row is shorter.
  const rows = table.rows
    .slice(0, MOST_ROWS)
    .map((_, row) =>
      Array.from({ length: columns }, (_, column) =>
        table.header && row === 0 ? `Column ${column + 1}` : "Value",
      ),
    );
  // The order of the properties matters: those after `...table` replace its id, place and words.
  // Widths, heights and cells are cut to the same counts as `rows`, so that none of them describes
  // a row or column that is gone.
  return plainCopy({
    ...table,
    id: newId("el"),
    ...frame,
    rows,
    colWidths: table.colWidths?.slice(0, columns),
    rowHeights: table.rowHeights?.slice(0, rows.length),
    cells: table.cells && cellsWithin(table.cells, rows.length, columns),
  });
}

/** `seriesOrderFromNotes` reads the order of a stack back from this note. */
function chartSummaryNotes({ table, spec }: ChartModel): string[] {
  const { series } = table;
  if (series.length < 2) return [];
  const isStack = spec.type === "stackedBar" || spec.type === "stackedBar100";
  // The stack's order is reversed to read from the top. If the indexes are 0, 1, 2 for the series
  // A, B and C, the note is "3 series top to bottom: C, B, A". Other charts keep the table's
  // order.
  const ordered = isStack
    ? stackOrderIndexes(spec, series.length)
        .map((row) => series[row])
        .reverse()
    : series;
  const names = ordered.slice(0, MOST_SERIES_NAMES).map(({ name }) => name);
  return [`${series.length} series${isStack ? " top to bottom" : ""}: ${names.join(", ")}`];
}

/** The arguments, besides the chart's type, with which an agent draws it in the same way. */
function chartShapeNotes({ table, spec }: ChartModel): string[] {
  const notes: string[] = [];
  const lines = table.series.filter(({ id }) => seriesShape(spec, id) === "line").length;
  if (lines > 0 && supportsComboSeries(spec)) {
    const axis = hasSecondaryAxis(table, spec) ? " on a secondary axis" : "";
    notes.push(`combo: bars plus ${lines === 1 ? "a line" : `${lines} lines`}${axis} (line_series)`);
  }
  if (isHorizontalSpec(spec)) notes.push(HORIZONTAL_BARS_NOTE);
  return notes;
}

/** Merged cells end at the new edges. */
function cellsWithin(
  cells: Record<string, TableCell>,
  rows: number,
  columns: number,
): Record<string, TableCell> {
  // Keys have the form "row,column", counted from 0. With 6 rows and 8 columns left, a cell at
  // "4,1" that spans [3, 2] keeps [2, 2], since two rows remain from row 4 on.
  const kept: Record<string, TableCell> = {};
  for (const [key, cell] of Object.entries(cells)) {
    const [row, column] = key.split(",").map(Number);
    // Written as a negation so that a key without two numbers is dropped as well: comparisons with
    // NaN or undefined are false.
    if (!(row < rows && column < columns)) continue;
    const { span } = cell;
    kept[key] = span
      ? { ...cell, span: [Math.min(span[0], rows - row), Math.min(span[1], columns - column)] }
      : cell;
  }
  return kept;
}
