// Replaces the names of a chart by neutral ones.

import {
  type Cell,
  type ChartModel,
  type GanttSpec,
  type Label,
  pointKey,
} from "../../kernel/model/chartModel";
import { agendaColumns } from "../../kernel/values/agendaColumns";
import { ganttColumnKinds } from "../../kernel/values/ganttItems";
import { genericCategoryName, isGenericName, neutral } from "./genericNames";

/**
 * Headers that say what a column is for, and nothing about the user. The whole header must match:
 * "Owner" does, "Owner of Titan" doesn't.
 */
const AGENDA_COLUMN_NAME_PATTERN =
  /^(description|details?|notes?|time|duration|owner|presenter|speaker|lead|status|pages?|slide)$/i;
/**
 * Matches "9:30 – 10:15", "45 min" and a bare "45", but not "45 minutes", which is treated as
 * text.
 */
const AGENDA_TIME_TEXT_PATTERN = /^[\d\s:.,/–—-]*(am|pm|h|mins?)?$/i;

/** Changes the model in place. */
export function relabelForSharing(model: ChartModel) {
  const { spec } = model;
  if (spec.type === "agenda") relabelAgendaForSharing(model);
  else if (spec.type === "gantt") relabelGantt(model);
  else relabelFigures(model);
  if (spec.gantt) relabelGanttExtras(spec.gantt);
}

function relabelSeries({ table }: ChartModel, word: string) {
  // Names change but ids stay, so settings and cell keys that refer to a series by id still find
  // it.
  table.series.forEach((series, index) => {
    series.name = neutral(series.name, `${word} ${index + 1}`);
  });
}

function relabelFigures(model: ChartModel) {
  const { table, spec } = model;
  relabelSeries(model, "Series");
  table.categories = table.categories.map(genericCategoryName);
  // A corner has no neutral word here: it is emptied unless its text is generic, such as a year.
  table.corner &&= neutral(table.corner, "");
  for (const series of table.series) series.pointLabels &&= series.pointLabels.map(genericCategoryName);
  const labels = spec.labels?.categories;
  // Labels set by hand are numbered like the categories, so at index 0 both "North" and its label
  // become "Category A".
  if (labels?.values) labels.values = labels.values.map(genericCategoryName);
}

function relabelAgendaForSharing(model: ChartModel) {
  const { table, spec } = model;
  // Worked out before the headers and cells change, from the table as the user wrote it.
  const columns = agendaColumns(table, spec.agenda);
  relabelSeries(model, "Item");
  table.categories = table.categories.map(neutralHeader);
  table.values = table.values.map((cells) =>
    cells.map((cell, column) => (columns[column]?.place === "page" ? cell : neutralCell(cell))),
  );
  if (!spec.agenda) return;
  spec.agenda.source = "manual";
  delete spec.agenda.links;
}

/** Dates, ticks and balls stay. */
function relabelGantt(model: ChartModel) {
  const { table, spec } = model;
  // The kinds must be known first, as they decide below which headers and cells are replaced.
  const kinds = ganttColumnKinds(table, spec.gantt);
  relabelSeries(model, "Activity");
  table.corner &&= neutral(table.corner, "Activity");
  table.categories = table.categories.map((header, column) =>
    kinds[column] === "text" ? neutralHeader(header, column) : header,
  );
  // A text cell with a kind of its own stays as it is. An activity without a row of values gets an
  // empty one.
  table.values = table.series.map(({ id }, row) =>
    (table.values[row] ?? []).map((cell, column) =>
      kinds[column] === "text" && !spec.gantt?.cellKinds?.[pointKey(id, column)] ? neutralCell(cell) : cell,
    ),
  );
}

function neutralHeader(header: string, index: number): string {
  // "Column 3" is already neutral and stays, even if the column has moved. "Budget" as the second
  // header becomes "Column 2".
  const stays = AGENDA_COLUMN_NAME_PATTERN.test(header.trim()) || /^Column \d+$/.test(header);
  return stays ? header : neutral(header, `Column ${index + 1}`);
}

/**
 * Tests the trimmed text but returns the cell itself, so a number stays a number. An empty text
 * counts as generic and stays empty.
 */
function neutralCell(cell: Cell): Cell {
  const text = String(cell).trim();
  return isGenericName(text) || AGENDA_TIME_TEXT_PATTERN.test(text) ? cell : "Text";
}

/**
 * The count includes entries without a label: if the first shade has none, the second is still
 * "Phase 2".
 */
function relabelGanttExtras({ shades, brackets, footer, calendar }: GanttSpec) {
  const relabel = (entries: readonly { label?: Label }[] | undefined, word: string) =>
    entries?.forEach(({ label }, index) => {
      if (label) relabelLabelText(label, `${word} ${index + 1}`);
    });
  relabel(shades, "Phase");
  relabel(brackets, "Period");
  relabel(footer?.milestones, "Milestone");
  for (const scale of Object.values(calendar?.scales ?? {})) scale.label &&= neutral(scale.label, "Label");
}

/** One text that gives something away replaces all texts of the label; its tokens stay. */
function relabelLabelText(label: Label, replacement: string) {
  label.text &&= neutral(label.text, replacement);
  // `filter` makes a new list of the same parts, so writing to them changes the label itself. For
  // a first phase, the texts "Q1" and "Launch" around a token both become "Phase 1"; with "Q1"
  // alone nothing changes.
  const texts = label.template?.filter((part) => part.kind === "text") ?? [];
  if (texts.some(({ text }) => !isGenericName(text))) for (const part of texts) part.text = replacement;
}
