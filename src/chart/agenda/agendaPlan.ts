/*
 * Turns the table and the settings of an agenda into a plan that doesn't depend on the text scale.
 * Rows are first filtered and grouped into chapters; a look with the shared styles and colors is
 * then built once, and each row is styled from it. Highlighting affects rows, whole boxes and
 * tints in different ways, depending on whether the chapters stand in boxes. Layout functions read
 * the plan for every scale and scale its styles themselves.
 */
import type {
  AgendaNumbering,
  AgendaSeparators,
  AgendaSpec,
  ChartSpec,
  LabelsSpec,
  Table,
  TableSeries,
} from "../../kernel/model/chartModel";
import { agendaColumns } from "../../kernel/values/agendaColumns";
import { type AgendaGrid, layoutAgendaGrid } from "../../models/agenda/agendaGrid";
import {
  agendaGroups,
  agendaHighlightRows,
  agendaLevel,
  visibleAgendaRows,
} from "../../models/agenda/agendaModel";
import { agendaNumberLabels } from "../../models/agenda/agendaNumbers";
import { inkOn, readableInk } from "../inks";
import type { Viewport } from "../layout/renderModel";
import { agendaRowColors, blockTint } from "./agendaColors";
import { AGENDA_MARGIN, type AgendaRowLayout } from "./agendaLayoutTypes";
import { type AgendaTextStyle, agendaTextStyle, scaledTextStyle } from "./agendaText";

/** What an agenda shows, before a text scale is chosen. */
export interface AgendaPlan {
  readonly table: Table;
  /** Width of the area within the margins. */
  readonly width: number;
  readonly height: number;
  readonly isBlocks: boolean;
  /** Every chapter stands in a filled box. */
  readonly hasBoxes: boolean;
  readonly numbering: AgendaNumbering;
  readonly markerShape: "circle" | "square";
  /** Some chapter has its number in a marker. */
  readonly hasMarkers: boolean;
  /** Rules between the chapters of a list. */
  readonly separators?: AgendaSeparators;
  /**
   * Set only for boxes whose separators are configured; such boxes then stand without a gap.
   */
  readonly boxOutline?: AgendaSeparators;
  /** Distance between boxes, in parts of the title size. */
  readonly boxGapEm: number;
  /** Shown table columns by their place. */
  readonly columns: Readonly<Record<ColumnPlace, readonly number[]>>;
  /** The styles of chapter titles and of cells. */
  readonly title: AgendaTextStyle;
  readonly detail: AgendaTextStyle;
  /** Chapters with their visible rows, none of them empty. */
  readonly groups: readonly AgendaGroupPlan[];
  /**
   * Its cells match groups by index.
   */
  readonly grid: AgendaGrid;
}

type ColumnPlace = "left" | "page" | "right" | "below";

export interface AgendaGroupPlan {
  readonly rows: readonly AgendaRowPlan[];
  /**
   * Color of the box or, without boxes, a tint of the accent.
   */
  readonly fill: string;
}

export interface AgendaRowPlan {
  readonly id: string;
  /**
   * Position in the table's series, hidden rows included; it also finds the number and the cells
   * of the row.
   */
  readonly index: number;
  readonly name: string;
  readonly link?: string;
  readonly level: number;
  /** Size of the row's texts against those of a chapter. */
  readonly sizeFactor: number;
  readonly title: AgendaTextStyle;
  readonly detail: AgendaTextStyle;
  readonly number: string;
  /**
   * Applies to a plain number; one in a marker takes the marker's text color instead.
   */
  readonly numberStyle: Pick<AgendaTextStyle, "color" | "weight">;
  /** Absent: the number is plain text. A marker that isn't drawn keeps its room. */
  readonly marker?: { readonly fill: string; readonly textColor: string; readonly isDrawn: boolean };
  readonly isHighlighted: boolean;
  readonly isMuted: boolean;
}

/**
 * A chapter title of 28 gives 24 at level 2 and 20 at level 3. The factors also weigh how the
 * height is shared out.
 */
const SIZE_FACTORS = { 1: 1, 2: 24 / 28, 3: 20 / 28 } as const;

export const DEFAULT_BOX_FILL = "#E8E8E8";
export const DEFAULT_SEPARATORS = { color: "rgba(0,0,0,0.12)", width: 1 };

/** The settings of an agenda, read once for all the text scales that are tried. */
export function planAgenda(table: Table, spec: ChartSpec, size: Viewport, ground: string): AgendaPlan {
  const agenda: AgendaSpec = spec.agenda ?? { source: "manual" };
  const rowIds = table.series.map(({ id }) => id);
  // Visibility is settled on all rows before grouping. A chapter whose own row is hidden but has
  // visible rows under it stays as a group, with the first of these at its head.
  const visible = new Set(visibleAgendaRows(rowIds, agenda));
  const visibleGroups = agendaGroups(rowIds, agenda)
    .map(({ head, subs }) => [head, ...subs].filter((row) => visible.has(row)))
    .filter((rows) => rows.length > 0);
  const look = agendaLook(table, spec, agenda, ground);
  const groups = visibleGroups.map((rows) => planGroup(rows, look));
  const { hasBoxes, title, detail } = look;
  // Three cases matter below. Undefined means the defaults: rules in a list, a gap between boxes.
  // Null turns rules off and lets boxes touch. An object changes the rules of a list, or outlines
  // boxes that touch.
  const { rowSeparators } = agenda;
  // The color is set last, so that one from rowSeparators also passes through readableInk instead
  // of replacing its result.
  const rule = (designed: AgendaSeparators & { color: string }): AgendaSeparators => ({
    ...designed,
    ...rowSeparators,
    color: readableInk("line", ground, rowSeparators?.color, designed.color),
  });
  return {
    table,
    width: Math.max(0, size.width - 2 * AGENDA_MARGIN),
    height: Math.max(0, size.height - 2 * AGENDA_MARGIN),
    isBlocks: agenda.layout === "blocks",
    hasBoxes,
    numbering: agenda.numbering ?? "padded",
    markerShape: agenda.marker === "circle" ? "circle" : "square",
    hasMarkers: groups.some(({ rows }) => rows.some(({ marker }) => marker?.isDrawn)),
    separators: hasBoxes || rowSeparators === null ? undefined : rule(DEFAULT_SEPARATORS),
    boxOutline: hasBoxes && rowSeparators ? rule({ color: "#000000", width: 3 }) : undefined,
    boxGapEm: hasBoxes && rowSeparators === undefined ? 3 / 28 : 0,
    columns: shownColumns(table, agenda),
    title,
    detail,
    groups,
    grid: layoutAgendaGrid(
      visibleGroups.map(([first]) => rowIds[first]),
      agenda,
    ),
  };
}

/** A row's layout with nothing drawn yet. */
export const emptyRowLayout = (
  { id, index, link, isHighlighted, isMuted }: AgendaRowPlan,
  bounds: AgendaRowLayout["bounds"],
): AgendaRowLayout => ({ id, index, link, isHighlighted, isMuted, bounds, shapes: [], lines: [] });

function shownColumns(table: Table, agenda: AgendaSpec): AgendaPlan["columns"] {
  const columns: Record<ColumnPlace, number[]> = { left: [], page: [], right: [], below: [] };
  // The index counts hidden columns too, as it is used to look up cells in the table. A column
  // without a place goes to the right.
  agendaColumns(table, agenda).forEach(({ place = "right", hidden }, column) => {
    if (!hidden) columns[place].push(column);
  });
  return columns;
}

/** The settings from which all rows are styled. */
interface AgendaLook {
  agenda: AgendaSpec;
  labels: LabelsSpec;
  series: readonly TableSeries[];
  /** One per row. */
  numbers: readonly string[];
  highlighted: ReadonlySet<number>;
  hasBoxes: boolean;
  accent: string;
  boxFill: string;
  ground: string;
  title: AgendaTextStyle;
  detail: AgendaTextStyle;
}

function agendaLook(
  { series }: Table,
  { labels = {} }: ChartSpec,
  agenda: AgendaSpec,
  ground: string,
): AgendaLook {
  const rowIds = series.map(({ id }) => id);
  // Numbers and highlights are worked out on all rows, hidden ones included, so that both can be
  // looked up by series index.
  return {
    agenda,
    labels,
    series,
    numbers: agendaNumberLabels(rowIds, agenda),
    highlighted: agendaHighlightRows(rowIds, agenda),
    hasBoxes: agenda.style === "boxes",
    accent: agenda.accent ?? "#2563EB",
    boxFill: agenda.boxFill ?? inkOn(ground, DEFAULT_BOX_FILL),
    ground,
    title: agendaTextStyle(labels.categories?.style),
    detail: agendaTextStyle(labels.points?.style),
  };
}

function planGroup(rows: readonly number[], look: AgendaLook): AgendaGroupPlan {
  const { highlighted, hasBoxes, accent, boxFill, ground } = look;
  // One highlighted row is enough to color the whole box of its chapter.
  const isHighlighted = rows.some((row) => highlighted.has(row));
  const boxColor = isHighlighted ? accent : boxFill;
  // Without boxes the tint is told when the highlight lies in another chapter; with no highlight
  // at all, no chapter counts as set back.
  return {
    rows: rows.map((row) => planRow(row, isHighlighted, look)),
    fill: hasBoxes ? boxColor : blockTint(accent, ground, highlighted.size > 0 && !isHighlighted),
  };
}

/**
 * Suppose a chapter has rows 0, 1 and 2 and only row 1 is highlighted. In boxes, all three stand
 * on the accent color with bold titles and none is muted. Without boxes, rows 0 and 2 are muted,
 * though their chapter counts as highlighted for its tint.
 */
function planRow(index: number, isGroupHighlighted: boolean, look: AgendaLook): AgendaRowPlan {
  const { agenda, labels, highlighted, hasBoxes } = look;
  const { id, name } = look.series[index];
  const level = agendaLevel(agenda, id);
  const sizeFactor = SIZE_FACTORS[level];
  const isHighlighted = highlighted.has(index);
  const isMuted = !hasBoxes && highlighted.size > 0 && !isHighlighted;
  const isOnAccent = hasBoxes && isGroupHighlighted;
  const ownStyle = labels.items?.[id]?.style;
  // A row's own style is laid over that of all titles before defaults are resolved, so it needs to
  // name only what differs. Details and the weight of numbers keep to the shared styles.
  const title = ownStyle ? agendaTextStyle({ ...labels.categories?.style, ...ownStyle }) : look.title;
  // The surface decides which colors the texts get, so it must agree with the fill that planGroup
  // chooses.
  const surface = isOnAccent ? "accentBox" : hasBoxes ? "box" : "slide";
  const colors = agendaRowColors(surface, isMuted, look, title.color);
  // The title's color and, on an accent box, its weight come after the scaled style, as they have
  // to win over it. A marker with an empty custom number isn't drawn but still exists, which keeps
  // placeAgendaNumber from falling back to plain text.
  return {
    id,
    index,
    name,
    link: agenda.links?.[id]?.slideId,
    level,
    sizeFactor,
    title: {
      ...scaledTextStyle(title, sizeFactor),
      color: colors.title,
      ...(isOnAccent && { weight: "bold" }),
    },
    detail: { ...scaledTextStyle(look.detail, sizeFactor), color: colors.detail },
    number: look.numbers[index],
    numberStyle: { color: colors.number, weight: hasBoxes && !isOnAccent ? look.title.weight : "bold" },
    marker:
      level === 1 && takesMarker(look, isHighlighted)
        ? {
            fill: colors.marker,
            textColor: colors.markerText,
            isDrawn: look.numbers[index] !== "" || agenda.numbering !== "custom",
          }
        : undefined,
    isHighlighted,
    isMuted,
  };
}

/** A highlighted chapter gets a marker even where the others show plain numbers. */
const takesMarker = ({ agenda, hasBoxes }: AgendaLook, isHighlighted: boolean) =>
  !hasBoxes && agenda.numbering !== "bullet" && (isHighlighted || (agenda.marker ?? "text") !== "text");
