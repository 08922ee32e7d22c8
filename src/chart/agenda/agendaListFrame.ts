/*
 * Divides the width of a list into grid columns, and each of these into side columns, numbers and
 * titles. Side columns are fitted first and then placed from both edges inwards; the title gets
 * what is left between them. The height of a chapter follows from the fullest grid column, so that
 * all columns share one measure.
 */
import type { TextAnchor } from "../labels/labelDatum";
import { type AgendaMetrics, widestNumber } from "./agendaMetrics";
import type { AgendaPlan } from "./agendaPlan";
import { fitSideColumns, type SideColumn } from "./agendaSideColumns";

/** Measures that all grid columns of a list share. x counts from the left edge of a grid column. */
export interface ListFrame {
  columnWidth: number;
  columnGap: number;
  /** Distance between the edge of a grid column and its texts. */
  inset: number;
  /** Space kept free between the texts of two chapters. */
  groupGap: number;
  /** Height of a chapter without further rows. */
  chapterHeight: number;
  numberX: number;
  numberWidth: number;
  titleX: number;
  titleWidth: number;
  sides: PlacedSideColumn[];
  /** The room that side columns lack. */
  missingWidth: number;
}

export interface PlacedSideColumn extends SideColumn {
  x: number;
  anchor: TextAnchor;
}

export function listFrame(plan: AgendaPlan, metrics: AgendaMetrics): ListFrame {
  const { width, hasBoxes, grid } = plan;
  const { scale, boxGap } = metrics;
  const inset = hasBoxes ? metrics.boxInset : 0;
  // A width of 800 in two columns gives min(40, 60) = 40, and columns of 380.
  const columnGap = hasBoxes ? boxGap : Math.min(40, 0.15 * (width / grid.columns));
  const columnWidth = Math.max(0, (width - (grid.columns - 1) * columnGap) / grid.columns);
  const contentWidth = Math.max(0, columnWidth - 2 * inset);
  const numberWidth = listNumberWidth(plan, metrics);
  // In bullet numbering the width is a whole indent, which already holds the distance to the
  // title.
  const titleOffset = numberWidth > 0 && plan.numbering !== "bullet" ? numberWidth + 16 * scale : numberWidth;
  const gap = Math.min(16 * scale, 0.04 * contentWidth);
  const { columns, missing } = fitSideColumns(plan, metrics, { contentWidth, numberWidth: titleOffset, gap });

  let left = inset;
  const leftSides = columns
    .filter(({ place }) => place === "left")
    .map((column): PlacedSideColumn => {
      const x = left;
      left += column.width + gap;
      return { ...column, x, anchor: "start" };
    });
  let right = columnWidth - inset;
  // Placed from the right edge inwards, hence last column first; the order is turned back when the
  // sides are joined.
  const rightSides = columns
    .filter(({ place }) => place !== "left")
    .toReversed()
    .map((column): PlacedSideColumn => {
      const end = right;
      right -= column.width + gap;
      return column.place === "page"
        ? { ...column, x: end, anchor: "end" }
        : { ...column, x: end - column.width, anchor: "start" };
    });
  const titleX = left + titleOffset;
  return {
    columnWidth,
    columnGap,
    inset,
    groupGap: hasBoxes ? 2 * inset + boxGap : 12 * scale,
    chapterHeight: plan.height / heaviestColumn(plan),
    numberX: left,
    numberWidth,
    titleX,
    titleWidth: Math.max(0, right - titleX),
    sides: [...leftSides, ...rightSides.toReversed()],
    missingWidth: missing,
  };
}

/** Rows share the height by their text size. */
export const groupWeight = ({ rows }: AgendaPlan["groups"][number]): number =>
  rows.reduce((sum, { sizeFactor }) => sum + sizeFactor, 0);

/**
 * In one column, a chapter with two rows of level 2 weighs 1 + 2 * 24 / 28 = 2.71 and a lone
 * chapter 1. At a height of 380 the unit is then 380 / 3.71, about 102.
 */
function heaviestColumn({ groups, grid }: AgendaPlan): number {
  const weights = new Array<number>(grid.columns).fill(0);
  groups.forEach((group, i) => {
    weights[grid.cells[i].column] += groupWeight(group);
  });
  return Math.max(...weights);
}

function listNumberWidth(plan: AgendaPlan, metrics: AgendaMetrics): number {
  if (plan.numbering === "bullet") {
    // Rows of lower levels bring their own bullets, so without a visible chapter row no room is
    // kept.
    return plan.groups.some(({ rows }) => rows[0].level === 1) ? metrics.indent : 0;
  }
  return Math.max(widestNumber(plan, metrics.number), plan.hasMarkers ? metrics.markerWidth : 0);
}
