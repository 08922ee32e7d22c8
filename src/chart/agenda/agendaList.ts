/*
 * Lays out an agenda as chapters stacked in grid columns, at one given text scale. The shared
 * frame comes first, then the texts of each row are fitted to it, as their heights decide whether
 * boxes can stand compactly and where the slots lie. Each slot then yields its rows, hit areas,
 * separator and box. The layout goes back together with the largest overflow, from which a caller
 * can tell whether the scale fits.
 */
import type { Rect } from "../../base/rect";
import { ellipsize } from "../../kernel/text/ellipsis";
import { graphicId } from "../graphicId";
import {
  AGENDA_MARGIN,
  type AgendaLayout,
  type AgendaRowLayout,
  type AgendaSeparatorLine,
  type AgendaShape,
  type AgendaTextLine,
  type ScaledAgenda,
} from "./agendaLayoutTypes";
import { bulletLine, cellLine, titleTexts } from "./agendaLines";
import { groupWeight, type ListFrame, listFrame } from "./agendaListFrame";
import { DETAIL_GAP, fitListItem, type ListItem } from "./agendaListItem";
import { type AgendaMetrics, agendaMetrics, detailLineHeight, titleLineHeight } from "./agendaMetrics";
import { type NumberLayout, placeAgendaNumber } from "./agendaNumber";
import { type AgendaGroupPlan, type AgendaPlan, emptyRowLayout } from "./agendaPlan";
import { TOLERANCE } from "./agendaRowTexts";
import { agendaTextWidth, effectiveFontSize } from "./agendaText";

/** The chapters one under the other, in one grid column or several. */
export function layoutAgendaList(plan: AgendaPlan, scale: number): ScaledAgenda {
  const metrics = agendaMetrics(plan, scale);
  const frame = listFrame(plan, metrics);
  const groups = plan.groups.map((group) => {
    const items = group.rows.map((row) => fitListItem(plan, metrics, frame, row));
    // The gaps are the start value of the sum below: three rows of 20 with gaps of 2 make 64.
    const gaps = (items.length - 1) * metrics.itemGap;
    return { group, items, height: items.reduce((sum, { height }) => sum + height, gaps) };
  });
  const slots = listSlots(plan, metrics, frame, groups);
  const layout: AgendaLayout = {
    rows: slots.flatMap((slot) => slotRows(plan, metrics, frame, slot)),
    separators: slots.flatMap((slot) => separatorAbove(plan, frame, slot)),
    height: plan.height,
    scale,
  };
  // Side columns can lack width while each row has enough height, so both count. A single title
  // column that is too narrow makes the whole overflow infinite.
  const overflow = Math.max(
    frame.missingWidth,
    ...slots.flatMap(({ items }) => items.map((item) => item.overflow)),
  );
  // Side columns hang on the edges of the full column width, so boxes shrink only without them.
  // All slots share isCompact, and the first one speaks for them; a plan without chapters has no
  // slot and stays as it is.
  const isNarrow =
    plan.hasBoxes && slots[0]?.isCompact && plan.grid.columns === 1 && frame.sides.length === 0;
  return { layout: isNarrow ? narrowedToText(layout, frame) : layout, overflow };
}

interface ListGroup {
  group: AgendaGroupPlan;
  items: ListItem[];
  /** Height of the texts. */
  height: number;
}

/** The part of a grid column that a chapter has for itself. */
interface ListSlot extends ListGroup {
  x: number;
  /**
   * Slots of a column touch: the bottom of one is the top of the next. Gaps between boxes are
   * taken out of the slots later, in boxTile.
   */
  top: number;
  bottom: number;
  isFirst: boolean;
  isLast: boolean;
  /** Boxes are as high as their texts need, and stand together in the middle. */
  isCompact: boolean;
}

function listSlots(
  plan: AgendaPlan,
  { boxGap }: AgendaMetrics,
  { columnWidth, columnGap, groupGap, chapterHeight }: ListFrame,
  groups: readonly ListGroup[],
): ListSlot[] {
  // Cells are matched to chapters by index, so both lists must keep the same order.
  const columns = Array.from({ length: plan.grid.columns }, (_, column) =>
    groups.filter((_, i) => plan.grid.cells[i].column === column),
  );
  // A groupGap holds two insets and one boxGap, but n boxes have only n - 1 gaps between them, so
  // one boxGap is taken off. Heights of 40 and 60 with a groupGap of 25 and a boxGap of 3 give
  // 147.
  const compactHeight = (column: readonly ListGroup[]) =>
    column.reduce((sum, { height }) => sum + height + groupGap, -boxGap);
  // One column that is too high turns compact boxes off for all, so that neighbouring columns are
  // divided by the same rule.
  const isCompact =
    plan.hasBoxes && columns.every((column) => compactHeight(column) <= plan.height + TOLERANCE);
  return columns.flatMap((column, columnIndex) => {
    const x = AGENDA_MARGIN + columnIndex * (columnWidth + columnGap);
    let bottom = AGENDA_MARGIN;
    // The first compact box starts half a boxGap below its slot, so the slots start that much
    // higher. With a plan height of 400 and boxes of 147 in all, the first slot begins 125 below
    // the margin and its box 126.5, which leaves 126.5 under the last box.
    if (isCompact) bottom += (plan.height - compactHeight(column) - boxGap) / 2;
    return column.map((each, i): ListSlot => {
      const top = bottom;
      // Slots that aren't compact use the same weights as the room in fitListItem, so a chapter
      // whose rows don't overflow stays within its slot.
      bottom += isCompact ? each.height + groupGap : groupWeight(each.group) * chapterHeight;
      return { ...each, x, top, bottom, isFirst: i === 0, isLast: i === column.length - 1, isCompact };
    });
  });
}

function separatorAbove(
  { separators }: AgendaPlan,
  { columnWidth }: ListFrame,
  { x, top, isFirst }: ListSlot,
): AgendaSeparatorLine[] {
  // The first chapter of every grid column goes without a rule, not just the first of the agenda.
  return separators && !isFirst ? [{ x1: x, x2: x + columnWidth, y: top, style: separators }] : [];
}

/** The drawing of a chapter and its rows, in the middle of their slot. */
function slotRows(
  plan: AgendaPlan,
  metrics: AgendaMetrics,
  frame: ListFrame,
  slot: ListSlot,
): AgendaRowLayout[] {
  const { items, x, top, bottom, height } = slot;
  const width = frame.columnWidth;
  const box = { x, y: top, width, height: bottom - top };
  const areas = hitAreas(metrics, slot, width);
  // hitAreas starts from the same height; if only one of them changes, pointer areas and texts
  // drift apart.
  let y = (top + bottom - height) / 2;
  const rows = items.map((item, i): AgendaRowLayout => {
    const number = itemNumber(plan, metrics, frame, item, x, y, box);
    const texts = itemTexts(metrics, frame, item, x, y);
    y += item.height + metrics.itemGap;
    return {
      ...emptyRowLayout(item.row, { x, width }),
      shapes: [...areas[i], ...number.shapes],
      lines: [...number.lines, ...texts],
    };
  });
  // The tile goes before the other shapes of the first row, as it has to lie under everything in
  // the chapter.
  if (plan.hasBoxes) rows[0].shapes.unshift(boxTile(plan, metrics, slot, width));
  return rows;
}

/** Bullets stand at the first line of a row, numbers in the middle of all its lines. */
function itemNumber(
  plan: AgendaPlan,
  metrics: AgendaMetrics,
  { titleX, numberX, numberWidth }: ListFrame,
  item: ListItem,
  x: number,
  y: number,
  box: Rect,
): NumberLayout {
  const { row, title, firstLineHeight, heightBelow } = item;
  if (row.level > 1) {
    // The text of such a row is indented by level - 1 steps and its bullet by one step less, so a
    // bullet of level 2 stands where chapter titles begin.
    const bulletX = x + titleX + (row.level - 2) * metrics.indent;
    return { shapes: [], lines: [bulletLine(row, title, bulletX, titleTop(item, y))] };
  }
  if (plan.numbering === "bullet") {
    const at = { x: x + numberX, y: y + firstLineHeight / 2 };
    return placeAgendaNumber(plan, metrics, row, at, metrics.number, box, "start");
  }
  const at = { x: x + numberX + numberWidth / 2, y: y + (firstLineHeight + heightBelow) / 2 };
  return placeAgendaNumber(plan, metrics, row, at, metrics.number, box);
}

/** Title, details and side texts of a row whose content starts at (x, y). */
function itemTexts(
  { scale }: AgendaMetrics,
  { titleX }: ListFrame,
  item: ListItem,
  x: number,
  y: number,
): AgendaTextLine[] {
  const { row, title, detail, indent, titleLines, detailLines, sideLines } = item;
  const textX = x + titleX + indent;
  const top = titleTop(item, y);
  const detailHeight = detailLineHeight(detail);
  const detailTop = top + titleLines.length * titleLineHeight(title) + DETAIL_GAP * scale;
  return [
    ...titleTexts(row, title, titleLines, textX, top),
    ...detailLines.map((line, i) =>
      cellLine(row, line, detail, textX, detailTop + (i + 0.5) * detailHeight, "start"),
    ),
    ...sideLines.flatMap(({ side, lines }) =>
      lines.map((text, i) => {
        // fitListItem has limited how many lines there are, but not their width, which is cut
        // here.
        const fitted = { column: side.column, text: ellipsize(text, side.width, effectiveFontSize(detail)) };
        return cellLine(
          row,
          fitted,
          detail,
          x + side.x,
          y + item.firstLineHeight / 2 + i * detailHeight,
          side.anchor,
        );
      }),
    ),
  ];
}

/** A marker can be higher than the first line, which then stands in the middle beside it. */
const titleTop = ({ firstLineHeight, title }: ListItem, y: number) =>
  y + (firstLineHeight - titleLineHeight(title)) / 2;

/**
 * Together they fill the slot: each row reaches half-way to its neighbours. What is left under the last of
 * several rows belongs to the chapter.
 */
function hitAreas(
  { itemGap }: AgendaMetrics,
  { items, x, top, bottom, height }: ListSlot,
  width: number,
): AgendaShape[][] {
  const area = (id: string, from: number, to: number): AgendaShape => ({
    kind: "hit",
    x,
    y: from,
    width,
    height: to - from,
    fill: "transparent",
    graphicId: graphicId.agendaItem(id),
  });
  // A slot from 0 to 100 with two rows of 20 and a gap of 2 has texts from 29 to 71. The first row
  // takes 0 to 50, the second 50 to 72, and 72 to 100 goes to the first row again.
  let from = top;
  let end = (top + bottom - height) / 2;
  return items.map(({ row, height: rowHeight }, i) => {
    end += rowHeight;
    const isAlone = items.length === 1;
    // Texts that overflow can reach beyond the slot. The limits keep an area inside it and its
    // height from turning negative.
    const to = isAlone ? bottom : Math.max(from, Math.min(bottom, end + itemGap / 2));
    const areas = [area(row.id, from, to)];
    if (i === items.length - 1 && bottom - to > TOLERANCE) areas.push(area(items[0].row.id, to, bottom));
    from = to;
    end += itemGap;
    return areas;
  });
}

function boxTile(
  { boxOutline }: AgendaPlan,
  { boxGap }: AgendaMetrics,
  { group, items, x, top, bottom, isFirst, isLast, isCompact }: ListSlot,
  width: number,
): AgendaShape {
  // Neighbours each give up half of the gap. Unless compact, the outer boxes stay flush with the
  // ends of their column: with a gap of 3, slots 0 to 100 and 100 to 200 get tiles 0 to 98.5 and
  // 101.5 to 200.
  const y = top + (isFirst && !isCompact ? 0 : boxGap / 2);
  return {
    kind: "tile",
    x,
    y,
    width,
    height: bottom - (isLast && !isCompact ? 0 : boxGap / 2) - y,
    fill: group.fill,
    graphicId: graphicId.agendaItem(items[0].row.id),
    radius: 0,
    outline: boxOutline,
  };
}

/** Boxes no wider than the longest text needs, in the middle of the agenda. */
function narrowedToText(layout: AgendaLayout, { columnWidth, inset }: ListFrame): AgendaLayout {
  const textEnd = Math.max(...layout.rows.flatMap(({ lines }) => lines.map(lineEnd)));
  // There is one grid column here, and it starts at the margin. With columnWidth 600, inset 10 and
  // texts ending at 308, the boxes become 310 wide and move right by 145.
  const width = Math.min(columnWidth, textEnd - AGENDA_MARGIN + inset);
  const shift = (columnWidth - width) / 2;
  if (!(shift > TOLERANCE)) return layout;
  // Tiles and hit areas take the new width, while number markers only move. Separators need no
  // shift, as a plan with boxes has none.
  return {
    ...layout,
    rows: layout.rows.map((row) => ({
      ...row,
      bounds: { x: row.bounds.x + shift, width },
      lines: row.lines.map((line) => ({ ...line, x: line.x + shift })),
      shapes: row.shapes.map((shape) => ({
        ...shape,
        x: shape.x + shift,
        width: shape.kind === "tile" || shape.kind === "hit" ? width : shape.width,
      })),
    })),
  };
}

function lineEnd({ text, x, anchor, style }: AgendaTextLine): number {
  // Only the part of the text to the right of its anchor point counts.
  const width = agendaTextWidth(text, style);
  return x + { start: width, middle: width / 2, end: 0 }[anchor];
}
