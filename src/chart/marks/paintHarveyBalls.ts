/*
 * Lays out a table as a grid of Harvey balls with row and column names, then paints it. The grid
 * is computed from the render model alone, without touching the DOM, so it can be tested by
 * itself. It first fits ball size and names into the space between captions and footnotes, then
 * spreads rows and columns over that space. Painting joins background circles, fills and names by
 * key into one group.
 */
import type { Point } from "../../base/rect";
import { type AxisSpec, pointKey } from "../../kernel/model/chartModel";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { setMultilineText } from "../draw/svgText";
import { joinByKey } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId, graphicId } from "../graphicId";
import { captionBlockHeight, footnoteBlockHeight } from "../layout/captionLayout";
import type { RenderModel } from "../layout/renderModel";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";
import {
  BALL_BACKGROUND,
  columnNameHeight,
  fitHarveyBalls,
  fontWeightValue,
  fullBallValue,
  HARVEY_LABEL_GAP_PX,
  HARVEY_MARGIN_PX,
  type HarveyFontSizes,
  harveyBallPaint,
  harveyBallSize,
  harveyBallSpacing,
  harveyFillPath,
  harveyFontSizes,
} from "./harveyBallGeometry";

/**
 * The inherited x and y are the centre of the ball.
 */
interface HarveyBall extends Point {
  /** Row, a colon and column, as the cell styles of the chart are keyed. */
  key: string;
  row: number;
  column: number;
  radius: number;
  /** 0..1 */
  fraction: number;
  fill: string;
  stroke: string;
  strokeWidth: number;
}

/**
 * The inherited y is the vertical middle of the whole text; x is the right end of a row name and
 * the middle of a column name.
 */
interface HarveyName extends Point {
  key: string;
  id: GraphicId;
  lines: readonly string[];
}

interface HarveyGrid {
  balls: HarveyBall[];
  rowNames: HarveyName[];
  columnNames: HarveyName[];
  fontSizes: HarveyFontSizes;
}

export function paintHarveyBalls(marks: ChartLayer, model: RenderModel) {
  const { balls, rowNames, columnNames, fontSizes } = harveyGrid(model);
  const group = ensureLayerGroup(marks, "pv-hb-group");
  joinByKey(group, "circle.pv-hb-ball-bg", balls, (ball) => ({
    cx: ball.x,
    cy: ball.y,
    r: ball.radius,
    fill: BALL_BACKGROUND,
    stroke: ball.stroke,
    "stroke-width": ball.strokeWidth,
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.harveyBall(ball.row, ball.column),
  }));
  // Asks the path function itself, with a unit circle, whether a fraction leaves anything to draw.
  // Balls that count as empty, such as one at 0.0005, thus get no path element.
  const filled = balls.filter(({ fraction }) => harveyFillPath(0, 0, 1, fraction) !== "");
  // The fill lets the pointer through to the circle behind it, which carries the graphic id.
  joinByKey(group, "path.pv-hb-ball-fill", filled, (ball) => ({
    d: harveyFillPath(ball.x, ball.y, ball.radius, ball.fraction),
    fill: ball.fill,
    "pointer-events": "none",
  }));
  const { axes } = model.spec;
  drawNames(group, "text.pv-hb-row-label", rowNames, "end", fontSizes.row, axes?.y);
  drawNames(group, "text.pv-hb-col-label", columnNames, "middle", fontSizes.column, axes?.x);
}

/** The balls and the names of their rows and columns, spread over the whole chart. */
export function harveyGrid(model: RenderModel): HarveyGrid {
  const { table, spec, width, height, series, categories } = model;
  // The same sizes serve to measure the names and to draw them. Were they to differ, names could
  // outgrow the room computed for them.
  const sizes = harveyFontSizes(spec);
  if (series.length === 0 || categories.length === 0) {
    return { balls: [], rowNames: [], columnNames: [], fontSizes: sizes };
  }
  // The margin is added again below, so it is taken off here. With a margin of 10, a caption block
  // of 40 gives a top of 30, and the grid starts at 40.
  const top = Math.max(0, captionBlockHeight(spec, width) - HARVEY_MARGIN_PX);
  const gridHeight = height - top - Math.max(0, footnoteBlockHeight(spec, width) - HARVEY_MARGIN_PX);
  const settings = spec.harveyBall;
  const fit = fitHarveyBalls({ width, height: gridHeight }, settings, table, sizes);
  // A fixed size from the settings may differ from the fitted diameter, so everything below uses
  // this one.
  const diameter = harveyBallSize(settings, fit);

  // Names at either end may be wider than their balls.
  const { leftGutter, topGutter, gap } = fit;
  const columnWidth = Math.max(diameter, widestLineWidth(fit.columnNames.flat(), sizes.column));
  const roomAcross = width - 2 * HARVEY_MARGIN_PX - leftGutter;
  const roomDown = gridHeight - 2 * HARVEY_MARGIN_PX - topGutter;
  // Keeps columns at least a ball and a gap apart, without adding a gap to names that are wider.
  // For balls of 40 and a gap of 10, a name of 46 leaves 4, and one of 60 leaves 0.
  const columnGap = Math.max(0, diameter + gap - columnWidth);
  const across = harveyBallSpacing(roomAcross, categories.length, columnWidth, columnGap);
  const down = harveyBallSpacing(roomDown, series.length, diameter, gap);
  const firstX = HARVEY_MARGIN_PX + leftGutter + across.start + columnWidth / 2;
  const firstY = top + HARVEY_MARGIN_PX + topGutter + down.start + diameter / 2;
  const xOf = (column: number) => firstX + column * across.step;
  const yOf = (row: number) => firstY + row * down.step;

  // One full value for the whole chart, so that balls can be compared across rows as well as
  // columns.
  const full = fullBallValue(
    model.spec.harveyBall,
    series.flatMap(({ values }) => values),
  );
  const balls = series.flatMap(({ values }, row) =>
    categories.map((_, column): HarveyBall => {
      const key = pointKey(String(row), column);
      // May be negative, above 1 or not a number. The fraction below is clamped: 100 of 50 gives 2
      // and a full ball, -10 of 50 an empty one, as does a share that isn't finite.
      const share = values[column] / full;
      return {
        key,
        row,
        column,
        x: xOf(column),
        y: yOf(row),
        radius: diameter / 2,
        fraction: Number.isFinite(share) ? Math.min(1, Math.max(0, share)) : 0,
        ...harveyBallPaint(settings, key),
      };
    }),
  );
  // Measured from the edge of the first ball, not of its column, so row names stay close to the
  // balls even where wide column names widen the columns.
  const edgeX = firstX - diameter / 2 - HARVEY_LABEL_GAP_PX;
  // Lower edge of the column names. Each is moved up by half its own height, so names with more
  // lines grow upward, away from the balls.
  const edgeY = firstY - diameter / 2 - HARVEY_LABEL_GAP_PX;
  return {
    balls,
    fontSizes: sizes,
    rowNames: fit.rowNames.map((lines, row) => ({
      key: String(row),
      id: graphicId.harveyBallRowLabel(row),
      lines,
      x: edgeX,
      y: yOf(row),
    })),
    columnNames: fit.columnNames.map((lines, column) => ({
      key: String(column),
      id: graphicId.harveyBallColumnLabel(column),
      lines,
      x: xOf(column),
      y: edgeY - columnNameHeight(lines.length, sizes.column) / 2,
    })),
  };
}

function drawNames(
  group: ChartLayer,
  selector: `text.${string}`,
  names: readonly HarveyName[],
  anchor: "end" | "middle",
  size: number,
  axis: AxisSpec | undefined,
) {
  // Font, weight and colour come from the axis style, but the size is passed in, as the layout has
  // already measured with it.
  const style = axis?.labels?.style;
  joinByKey(group, selector, names, ({ id, x, y }) => ({
    x,
    y,
    "text-anchor": anchor,
    "dominant-baseline": "middle",
    "font-size": size,
    "font-family": style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    "font-weight": fontWeightValue(style?.fontWeight),
    fill: style?.color ?? "#000",
    [GRAPHIC_ID_ATTRIBUTE]: id,
  })).each(function ({ lines, x }) {
    // Gets x as well, since each line of the text has to start from the same anchor.
    setMultilineText(this, { text: lines.join("\n"), size, x });
  });
}
