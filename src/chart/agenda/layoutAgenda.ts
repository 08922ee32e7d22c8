// Lays out an agenda, in chart coordinates. `planAgenda` reads the settings once. `layoutAgendaList` or
// `layoutAgendaBlocks` then places all shapes and lines of text, again for each text scale that is tried.
// `paintAgenda.ts` joins the result to SVG and computes nothing.

import type { ChartSpec, Table } from "../../kernel/model/chartModel";
import { splitCharacters } from "../../kernel/text/textMeasure";
import { PAPER } from "../inks";
import type { Viewport } from "../layout/renderModel";
import { layoutAgendaBlocks } from "./agendaBlocks";
import type { AgendaLayout, AgendaRowLayout, AgendaTextLine, ScaledAgenda } from "./agendaLayoutTypes";
import { layoutAgendaList } from "./agendaList";
import { type AgendaPlan, planAgenda } from "./agendaPlan";
import { TOLERANCE } from "./agendaRowTexts";
import { agendaTextWidth } from "./agendaText";

const SMALLEST_FONT = 6;

/** Places every shape and line of text. One scale for all texts makes them fit the chart. */
export function layoutAgenda(table: Table, spec: ChartSpec, size: Viewport, ground = PAPER): AgendaLayout {
  if (table.series.length === 0) return { rows: [], separators: [], height: 0, scale: 1 };
  const layout = fitScale(planAgenda(table, spec, size, ground));
  return { ...layout, rows: layout.rows.map(clipLines) };
}

/** The largest scale at which everything fits or, where there are too many details, all titles. */
function fitScale(plan: AgendaPlan): AgendaLayout {
  const { title, detail, columns } = plan;
  const least = leastScale(Math.min(title.size, detail.size));
  const fitting = fittingScale(plan, least);
  if (fitting) return layoutAt(plan, fitting).layout;
  const leastOfTitles = leastScale(title.size);
  const titlesAlone = { ...plan, columns: { ...columns, below: [] } };
  return layoutAt(plan, Math.min(least, fittingScale(titlesAlone, leastOfTitles) ?? leastOfTitles)).layout;
}

const leastScale = (fontSize: number) => Math.min(1, SMALLEST_FONT / Math.max(1, fontSize));

const layoutAt = (plan: AgendaPlan, scale: number): ScaledAgenda =>
  plan.isBlocks ? layoutAgendaBlocks(plan, scale) : layoutAgendaList(plan, scale);

/** The largest scale from the least one on at which nothing overflows, if there is one. */
function fittingScale(plan: AgendaPlan, least: number): number | undefined {
  const fits = (scale: number) => layoutAt(plan, scale).overflow <= TOLERANCE;
  if (fits(1)) return 1;
  if (!fits(least)) return undefined;
  let [low, high] = [least, 1];
  for (let halving = 0; halving < 12; halving++) {
    const middle = (low + high) / 2;
    if (fits(middle)) low = middle;
    else high = middle;
  }
  return low;
}

/** Cuts what still runs out of the row's bounds. */
function clipLines(row: AgendaRowLayout): AgendaRowLayout {
  return {
    ...row,
    lines: row.lines.flatMap((line) => {
      const room = roomFor(line, row.bounds) + TOLERANCE;
      const text = agendaTextWidth(line.text, line.style) <= room ? line.text : cutText(line, room);
      return text === undefined ? [] : [{ ...line, text }];
    }),
  };
}

function roomFor({ x, anchor }: AgendaTextLine, bounds: AgendaRowLayout["bounds"]): number {
  const before = x - bounds.x;
  const after = bounds.x + bounds.width - x;
  return { start: after, middle: 2 * Math.min(before, after), end: before }[anchor];
}

function cutText({ text, style }: AgendaTextLine, room: number): string | undefined {
  const characters = splitCharacters(text.replace(/…$/, ""));
  while (characters.length > 0) {
    const cut = `${characters.join("").trimEnd()}…`;
    if (cut !== "…" && agendaTextWidth(cut, style) <= room) return cut;
    characters.pop();
  }
  return undefined;
}
