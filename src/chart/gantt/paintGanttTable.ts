/*
 * Draws what surrounds the bars as a table: shades, rules and names of the rows, the corner
 * header, the divider and the text columns. Positions come from the layout, and the unseen hit
 * areas are put before texts and glyphs so that these lie on top. In a compact chart the names,
 * rules and cell contents are dropped, but the hit areas remain. A text cell that spans rows is
 * drawn once, from its first row, and the cells it covers are skipped.
 */
import type { Point, Rect } from "../../base/rect";
import { type GanttCellKind, pointKey } from "../../kernel/model/chartModel";
import { ellipsize, fitsEllipsis } from "../../kernel/text/ellipsis";
import {
  ganttCellSpans,
  ganttCellText,
  harveyCellFraction,
  hasSeparatorAbove,
  isCheckedValue,
} from "../../models/gantt/ganttCells";
import { graphicId } from "../graphicId";
import { harveyCirclePath, harveyFillPath } from "../marks/harveyBallGeometry";
import {
  COLUMN_GAP,
  GANTT_PADDING,
  ganttRowCenter,
  ganttRowTop,
  ganttSpanRect,
  isCompactGantt,
  SPAN_MARKER_WIDTH,
} from "./ganttLayoutTypes";
import {
  BODY_TEXT,
  FRAME_RULE,
  type GanttScene,
  glyphScene,
  HEAD_TEXT,
  inkedRule,
  styleOnRow,
  THIN_RULE,
} from "./ganttScene";
import { type GanttShape, hitArea, line, shape, type Target, text, textBlock } from "./ganttShapes";
import { cellLines } from "./ganttTexts";
import { cellGlyphSize, cellTextRoom, rowIndent, rowNameLines } from "./layoutGantt";

/** Shades of rows. They lie under the shades of days, which cross all rows. */
export function rowShades({ table, gantt, layout }: GanttScene): GanttShape[] {
  const { frameRight, rowHeight: height } = layout;
  return table.series.flatMap(({ id }, row) => {
    const fill = gantt.rows?.[id]?.shade;
    // The shade runs across the whole frame, beyond the label column.
    const place = { x: GANTT_PADDING, y: ganttRowTop(layout, row), width: frameRight - GANTT_PADDING };
    return fill ? [shape(`row:${id}/shade`, "rect", { ...place, height, fill })] : [];
  });
}

/** Rules and names of the rows. */
export function rowShapes(scene: GanttScene): GanttShape[] {
  const { table, gantt, layout } = scene;
  const { frameRight, labelWidth, rowHeight, ruleGap } = layout;
  return table.series.flatMap(({ id, name }, row) => {
    // The row's own area starts here; a rule lies above it, in the gap between two rows.
    const y = ganttRowTop(layout, row);
    const target = { id: graphicId.gantt("row", id) };
    const shapes: GanttShape[] = [];
    // The first row has no neighbour above to be divided from.
    if (row > 0 && hasSeparatorAbove(gantt, id) && !isCompactGantt(layout)) {
      // The middle of the gap: with the row at 100 and a gap of 6 the rule lies at 97.
      const ruleY = y - ruleGap / 2;
      const style = gantt.calendar?.rowSeparators ?? { width: THIN_RULE };
      const ends = [GANTT_PADDING, frameRight].map((x) => ({ x, y: ruleY }));
      shapes.push(line(`row:${id}/rule`, ends[0], ends[1], inkedRule(scene, style)));
    }
    // A very narrow label column would give a negative width, which SVG does not allow. The area
    // is made even when the name is left out, so the row can still be pointed at.
    const area = { x: GANTT_PADDING, y, width: Math.max(0, labelWidth - 2), height: rowHeight };
    return [...shapes, hitArea(`row:${id}`, area, target), ...rowName(scene, row, id, name, target)];
  });
}

function rowName(scene: GanttScene, row: number, id: string, name: string, target: Target) {
  const { gantt, layout, styles } = scene;
  // The rows of a compact chart carry no names, only the hit area made by the caller.
  if (isCompactGantt(layout)) return [];
  const lines = rowNameLines(gantt, layout, id, name);
  // The indent moves the text but not the hit area, which starts at the padding for all rows.
  const at = { x: GANTT_PADDING + rowIndent(gantt, id), y: ganttRowCenter(layout, row) };
  return textBlock(
    `row:${id}`,
    lines,
    at,
    { style: styleOnRow(scene, id, styles.rows), color: BODY_TEXT },
    target,
  );
}

/** The header of the label column. */
export function cornerShapes({ table, layout, styles }: GanttScene): GanttShape[] {
  const { labelWidth, headerRows, fonts } = layout;
  // Width left for text once the gap to the next column is taken off.
  const width = labelWidth - COLUMN_GAP;
  const corner = table.corner?.trim();
  // If not even an ellipsis fits, the whole corner stays empty, scale labels included.
  if (!fitsEllipsis(width, fonts.scales)) return [];
  const look = { style: styles.scales, color: HEAD_TEXT };
  // Scale labels end at the right edge of the column, each level with its own header row; the
  // corner text starts at the left, level with the last one.
  const scaleLabels = headerRows.flatMap(({ kind, label, top, height }) =>
    label
      ? [
          text(
            `scaleLabel:${kind}`,
            ellipsize(label, width, fonts.scales),
            { x: GANTT_PADDING + width, y: top + height / 2 },
            { ...look, anchor: "end" },
            { id: graphicId.gantt("scaleLabel", kind) },
          ),
        ]
      : [],
  );
  // A corner of nothing but spaces counts as empty after the trim.
  if (!corner) return scaleLabels;
  const at = { x: GANTT_PADDING, y: headerTextY(layout) };
  const target = { id: graphicId.ganttSingle("corner") };
  return [...scaleLabels, text("corner", ellipsize(corner, width, fonts.scales), at, look, target)];
}

/**
 * Puts header texts level with the last header row, the one nearest to the body. Without header
 * rows the padding serves as height.
 */
function headerTextY({ headerRows }: GanttScene["layout"]): number {
  const last = headerRows.at(-1);
  return last ? last.top + last.height / 2 : GANTT_PADDING;
}

/** Strip on the line between names and timeline. */
export function dividerShape({ layout }: GanttScene): GanttShape {
  const { timelineLeft, bodyTop, bodyHeight } = layout;
  // The strip reaches 4 to each side of the line, as the line alone would be hard to hit.
  return hitArea(
    "divider",
    { x: timelineLeft - 4, y: bodyTop, width: 8, height: bodyHeight },
    { id: graphicId.ganttSingle("divider"), cursor: "col-resize", data: { "data-gantt-edge": "col" } },
  );
}

/** The text columns on the right, with their headers. */
export function textColumnShapes(scene: GanttScene): GanttShape[] {
  const { table, gantt, layout, styles } = scene;
  const { textColumns, fonts } = layout;
  // Both are looked up by row and column key: `spans` holds how many rows a cell reaches over,
  // `covered` the cells hidden under such a span.
  const { spans, covered } = ganttCellSpans(table, gantt);
  return textColumns.flatMap(({ column, x, width }) => {
    const room = width - COLUMN_GAP;
    const header = table.categories[column].trim();
    // An empty header, or a column too narrow for an ellipsis, drops only the header; the cells
    // below are still drawn.
    const headerShapes =
      header && fitsEllipsis(room, fonts.scales)
        ? [
            text(
              `column:${column}`,
              ellipsize(header, room, fonts.scales),
              { x, y: headerTextY(layout) },
              { style: styles.scales, color: HEAD_TEXT },
              { id: graphicId.ganttColumnHead(column) },
            ),
          ]
        : [];
    const cells = table.series.flatMap(({ id }, row) => {
      const key = pointKey(id, column);
      // A cell without an entry takes up just its own row.
      const rows = spans.get(key) ?? 1;
      // Covered cells get neither text nor hit area, or they would lie over the cell that spans
      // them.
      const box = covered.has(key) ? undefined : ganttSpanRect(layout, row, rows, column);
      return box ? cellShapes(scene, { rowId: id, row, column, rows, box }) : [];
    });
    return [...headerShapes, ...cells];
  });
}

/**
 * One drawn cell. When it spans rows, `row` is the first of them and `box` covers them all.
 */
interface TextCell {
  rowId: string;
  row: number;
  column: number;
  /** How many it reaches over. */
  rows: number;
  box: Rect;
}

/**
 * Chooses between three forms: the bare hit area in a compact chart, a glyph if the cell has a
 * kind, and otherwise wrapped text. In the last two the content is centred on the height of the
 * box, over all spanned rows.
 */
function cellShapes(scene: GanttScene, cell: TextCell): GanttShape[] {
  const { table, gantt, layout, styles } = scene;
  const { rowId, row, column, rows, box } = cell;
  const key = `cell:${pointKey(rowId, column)}`;
  const target = { id: graphicId.ganttCell("text", rowId, column) };
  const area = hitArea(key, box, target);
  if (isCompactGantt(layout)) return [area];

  const content = ganttCellText(table, row, column);
  const middle = box.y + box.height / 2;
  const kind = gantt.cellKinds?.[pointKey(rowId, column)];
  if (kind) {
    const at = { x: box.x, y: middle };
    return [area, ...glyphShapes(glyphScene(scene, rowId), key, kind, content, at, target)];
  }

  // The bracket's width is taken from the room and added to the start of the text, so that the
  // text neither runs under the bracket nor out of its column.
  const marker = rows > 1 ? SPAN_MARKER_WIDTH : 0;
  const room = cellTextRoom(box.width - marker, layout.fonts);
  const lines = cellLines(content, room, box.height, 2 * rows, layout.fonts.rows);
  const at = { x: box.x + marker, y: middle };
  return [
    area,
    ...(marker ? spanMarker(scene, key, cell) : []),
    ...textBlock(key, lines, at, { style: styleOnRow(scene, rowId, styles.rows), color: BODY_TEXT }, target),
  ];
}

/** The bracket in front of a text that spans several rows. */
function spanMarker(
  { layout, ink }: GanttScene,
  key: string,
  { rowId, column, box }: TextCell,
): GanttShape[] {
  // A fifth of the row height, up to 4: rows 15 high give 3, rows 30 high give 4. It keeps
  // brackets of neighbouring spans apart.
  const inset = Math.min(0.2 * layout.rowHeight, 4);
  // The upright stands 5 into the cell. Its arms reach back to 1 and the tip forward to 8, while
  // the hit area goes from 2 before the cell to 11 inside.
  const right = box.x + 5;
  const middle = box.y + box.height / 2;
  const [top, bottom] = [box.y + inset, box.y + box.height - inset];
  return [
    shape(`${key}/span`, "path", {
      d: `M${right - 4},${top}H${right}V${bottom}H${right - 4}`,
      fill: "none",
      stroke: ink,
      "stroke-width": FRAME_RULE,
    }),
    shape(`${key}/spanTip`, "path", {
      d: `M${right},${middle - 3}L${right + 3},${middle}L${right},${middle + 3}Z`,
      fill: ink,
    }),
    hitArea(
      `${key}/spanArea`,
      { x: right - 7, y: top, width: 13, height: Math.max(0, bottom - top) },
      { id: graphicId.ganttCell("span", rowId, column) },
    ),
  ];
}

/** A checkbox or a Harvey ball in place of the text; `at` is the middle of its left edge. */
function glyphShapes(
  { layout, model, ink }: GanttScene,
  key: string,
  kind: GanttCellKind,
  content: string,
  at: Point,
  target: Target,
): GanttShape[] {
  const size = cellGlyphSize(layout.fonts);
  const outline = { fill: model.ground, stroke: ink, "stroke-width": FRAME_RULE };
  const top = at.y - size / 2;
  // A stroke lies half outside its path, so the path is made smaller by one stroke width and the
  // glyph as a whole keeps to `size`.
  const side = size - FRAME_RULE;
  if (kind === "checkbox") {
    const box = { x: at.x + FRAME_RULE / 2, y: top + FRAME_RULE / 2, width: side, height: side };
    // Corners of the tick as shares of the glyph's size, from its top left. At size 10 they are
    // 2,5.5 then 4.2,7.8 then 8.2,2.2.
    const tick = [
      [0.2, 0.55],
      [0.42, 0.78],
      [0.82, 0.22],
    ].map(([right, down]) => `${at.x + right * size},${top + down * size}`);
    // The extra data attribute marks the box as something to switch, apart from the cell's plain
    // hit area with the same id.
    return [
      shape(`${key}/box`, "rect", { ...box, ...outline }, { ...target, data: { "data-gantt-toggle": 1 } }),
      ...(isCheckedValue(content)
        ? [
            shape(`${key}/tick`, "path", {
              d: `M${tick.join("L")}`,
              fill: "none",
              stroke: ink,
              "stroke-width": 1.2,
            }),
          ]
        : []),
    ];
  }
  const [cx, cy, radius] = [at.x + size / 2, at.y, side / 2];
  // An empty path means nothing to fill, so only the ball's outline is drawn.
  const filled = harveyFillPath(cx, cy, radius, harveyCellFraction(content));
  return [
    shape(`${key}/ball`, "path", { d: harveyCirclePath(cx, cy, radius), ...outline }, target),
    ...(filled ? [shape(`${key}/filled`, "path", { d: filled, fill: ink })] : []),
  ];
}
