import type { Rect } from "../../base/rect";
import { ellipsize } from "../../kernel/text/ellipsis";
import type { AgendaGridCell } from "../../models/agenda/agendaGrid";
import { graphicId } from "../graphicId";
import {
  type BlockFrame,
  type BlockHead,
  type BlockSub,
  type BlockTexts,
  fitBlockTexts,
} from "./agendaBlockTexts";
import {
  AGENDA_MARGIN,
  type AgendaRowLayout,
  type AgendaShape,
  type AgendaTextLine,
  type ScaledAgenda,
} from "./agendaLayoutTypes";
import { bulletLine, cellLine, titleTexts } from "./agendaLines";
import { type AgendaMetrics, agendaMetrics, detailLineHeight, titleLineHeight } from "./agendaMetrics";
import { placeAgendaNumber } from "./agendaNumber";
import { type AgendaGroupPlan, type AgendaPlan, emptyRowLayout } from "./agendaPlan";
import { agendaTextWidth, effectiveFontSize } from "./agendaText";

/** Every chapter as a tile of a grid: its number and page on top, then its title, details and further rows. */
export function layoutAgendaBlocks(plan: AgendaPlan, scale: number): ScaledAgenda {
  const metrics = agendaMetrics(plan, scale);
  const { grid, width, height } = plan;
  const gap = plan.hasBoxes ? metrics.boxGap : 12;
  const columnPitch = (width + gap) / grid.columns;
  const rowHeight = Math.max(0, (height + gap) / grid.rows - gap);
  const frame = blockFrame(plan, metrics, rowHeight);
  const boxOf = ({ column, row, columnSpan }: AgendaGridCell): Rect => ({
    x: AGENDA_MARGIN + column * columnPitch,
    y: AGENDA_MARGIN + row * (rowHeight + gap),
    width: columnSpan * columnPitch - gap,
    height: rowHeight,
  });
  const blocks = plan.groups.map((group, i) => {
    const box = boxOf(grid.cells[i]);
    return { group, box, texts: fitBlockTexts(plan, metrics, frame, group, box.width) };
  });
  return {
    layout: {
      rows: blocks.flatMap(({ group, box, texts }) => blockRows(plan, metrics, frame, group, box, texts)),
      separators: [],
      height: grid.rows * (rowHeight + gap) - gap,
      scale,
      columnPitch,
    },
    overflow: Math.max(...blocks.map(({ texts }) => texts.overflow)),
  };
}

function blockFrame(plan: AgendaPlan, metrics: AgendaMetrics, height: number): BlockFrame {
  const { numbering, hasMarkers } = plan;
  const headNumber = { ...metrics.number, size: 1.6 * metrics.title.size };
  const numberHeight = numbering === "none" ? 0 : 1.25 * headNumber.size;
  return {
    height,
    bandHeight: numbering === "bullet" ? 0 : Math.max(numberHeight, hasMarkers ? metrics.markerHeight : 0),
    headNumber,
    textGap: 6 * metrics.scale,
  };
}

function blockRows(
  plan: AgendaPlan,
  metrics: AgendaMetrics,
  frame: BlockFrame,
  { rows, fill }: AgendaGroupPlan,
  box: Rect,
  { head, subs, inset, headRoom }: BlockTexts,
): AgendaRowLayout[] {
  const tile: AgendaShape = {
    kind: "tile",
    ...box,
    fill,
    graphicId: graphicId.agendaItem(rows[0].id),
    ...(plan.hasBoxes && { radius: 0, outline: plan.boxOutline }),
  };
  const x = box.x + inset;
  const right = box.x + box.width - inset;
  let y = box.y + inset + headRoom;
  const drawn: AgendaRowLayout[] = [];
  if (head) {
    const band = { x, y: box.y + inset, width: right - x, height: frame.bandHeight };
    const number = frame.bandHeight > 0 ? headNumber(plan, metrics, frame, head, band, box) : undefined;
    const texts = headTexts(plan, frame, head, x, y);
    drawn.push({
      ...emptyRowLayout(head.row, box),
      shapes: number?.shapes ?? [],
      lines: [...(number?.lines ?? []), ...headPage(head, band), ...texts.lines],
    });
    y = texts.bottom + frame.textGap;
  }
  for (const sub of subs) {
    const { shapes, lines, bottom } = subTexts(metrics, sub, x, right, y);
    // Even the smallest texts can be too many for a low block.
    const isInside = bottom <= box.y + box.height + 1;
    drawn.push({ ...emptyRowLayout(sub.row, box), shapes, lines: isInside ? lines : [] });
    y = bottom + metrics.itemGap;
  }
  drawn[0].shapes.unshift(tile);
  return drawn;
}

/** The number, at the left of the band. */
function headNumber(
  plan: AgendaPlan,
  metrics: AgendaMetrics,
  { headNumber: style }: BlockFrame,
  { row }: BlockHead,
  band: Rect,
  box: Rect,
) {
  const at = { x: band.x + (row.marker ? metrics.markerWidth / 2 : 0), y: band.y + band.height / 2 };
  return placeAgendaNumber(plan, metrics, row, at, style, box, "start");
}

/** The page number, at the right of the band or, without a band, beside the title. */
function headPage({ row, page, detail }: BlockHead, band: Rect): AgendaTextLine[] {
  if (!page) return [];
  const y = band.y + (band.height || detailLineHeight(detail)) / 2;
  return [cellLine(row, page, detail, band.x + band.width, y, "end")];
}

function headTexts(
  { numbering }: AgendaPlan,
  { textGap }: BlockFrame,
  { row, title, detail, indent, titleLines, detailLines }: BlockHead,
  x: number,
  top: number,
): { lines: AgendaTextLine[]; bottom: number } {
  const bullet = numbering === "bullet" ? [bulletLine(row, title, x, top)] : [];
  const titles = titleTexts(row, title, titleLines, x + indent, top);
  const titleBottom = top + titleLines.length * titleLineHeight(title);
  if (detailLines.length === 0) return { lines: [...bullet, ...titles], bottom: titleBottom };
  const height = detailLineHeight(detail);
  const detailTop = titleBottom + textGap;
  const details = detailLines.map((line, i) =>
    cellLine(row, line, detail, x + indent, detailTop + (i + 0.5) * height, "start"),
  );
  return { lines: [...bullet, ...titles, ...details], bottom: detailTop + details.length * height };
}

function subTexts(
  { scale, indent: bulletIndent }: AgendaMetrics,
  { row, title, detail, indent, titleLines, meta, page }: BlockSub,
  left: number,
  right: number,
  top: number,
): { shapes: AgendaShape[]; lines: AgendaTextLine[]; bottom: number } {
  const x = left + indent;
  const bulletX = x - bulletIndent;
  const lines = [bulletLine(row, title, bulletX, top), ...titleTexts(row, title, titleLines, x, top)];
  let bottom = top + titleLines.length * titleLineHeight(title);
  if (meta || page) {
    const y = bottom + detailLineHeight(detail) / 2;
    const pageWidth = page ? agendaTextWidth(page.text, detail) + 16 * scale : 0;
    if (page) lines.push(cellLine(row, page, detail, right, y, "end"));
    if (meta) {
      const text = ellipsize(meta.text, right - x - pageWidth, effectiveFontSize(detail));
      lines.push(cellLine(row, { ...meta, text }, detail, x, y, "start"));
    }
    bottom += detailLineHeight(detail);
  }
  const area: AgendaShape = {
    kind: "hit",
    x: bulletX,
    y: top,
    width: right - bulletX,
    height: bottom - top,
    fill: "transparent",
    graphicId: graphicId.agendaItem(row.id),
  };
  return { shapes: [area], lines, bottom };
}
