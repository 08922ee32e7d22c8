// The items for a chart of Harvey balls, and for selected balls.
import { harveyBallPaint } from "../../chart/marks/harveyBallGeometry";
import {
  type ChartSpec,
  cellNumber,
  type HarveyBallCell,
  type HarveyBallSpec,
  isNumericCell,
  type Table,
} from "../../kernel/model/chartModel";
import { roundTo } from "../../kernel/model/numberFormat";
import type { BarIcon } from "../bar/icons";
import type { HarveyGridAction } from "../commands/chartCommands";
import { borderSwatchItem, swatchItem } from "./colors";
import type { BarContext, BarMenu, FormatBarItem } from "./itemTypes";
import { selectedParts } from "./selectionKinds";
import { actionItem, menuItem, moreItem, numberChoices } from "./shared";

/**
 * In percent of a full ball, not in values of the table. fillLevelMenu converts them.
 */
const HARVEY_FILL_LEVELS = [0, 25, 50, 75, 100];
const FULL_VALUES = [1, 5, 10, 100];
const BALL_SIZES_PX = [48, 72, 96, 120];
const DEFAULT_BALL_PX = 72;

export function harveyFrameItems(): FormatBarItem[] {
  return [
    {
      ...menuItem("harvey-size", "Ball size", undefined, 8, sizeMenu),
      text: ({ spec }) => `Size ${ballPx(spec)}`,
    },
    {
      ...menuItem("harvey-max", "Value that fills a ball", undefined, 8, fullValueMenu),
      text: ({ spec }) => `Max ${spec.harveyBall?.maxOverride ?? "Auto"}`,
    },
    gridItem("harvey-add-col", "Add ball column", "harveyAddColumn", "add-column"),
    gridItem("harvey-add-row", "Add ball row", "harveyAddRow", "add-row"),
    {
      ...gridItem("harvey-remove-col", "Remove last ball column", "harveyRemoveColumn", "remove-column"),
      // Keeps at least one column of balls; the item for rows does the same with the series.
      disabled: ({ table }) => table.categories.length <= 1,
    },
    {
      ...gridItem("harvey-remove-row", "Remove last ball row", "harveyRemoveRow", "remove-row"),
      disabled: ({ table }) => table.series.length <= 1,
    },
  ];
}

/**
 * The colour and the border shown are those of the first ball, and changes go to all selected
 * balls.
 */
export function harveyBallItems(): FormatBarItem[] {
  return [
    menuItem("fill-level", "Fill level", "harveyLevel", 0, fillLevelMenu),
    swatchItem(
      "color",
      "Colour",
      0,
      (context) => firstPaint(context).fill,
      (context) => ({ apply: (spec, fill) => styleBalls(spec, context, { fill }) }),
    ),
    borderSwatchItem(
      (context) => {
        // A width of 0 hides the border although a stroke colour may still be set, so the width
        // must be checked before the colour is shown.
        const { stroke, strokeWidth } = firstPaint(context);
        return strokeWidth > 0 ? stroke : "transparent";
      },
      (spec, context, stroke) =>
        styleBalls(
          spec,
          context,
          firstPaint(context).strokeWidth > 0 ? { stroke } : { stroke, strokeWidth: 1 },
        ),
      (context) => context.write((spec) => styleBalls(spec, context, { strokeWidth: 0 })),
    ),
    moreItem(4),
  ];
}

/**
 * Rounded, so that the text on the button is a whole number and a stored size such as 71.6 ticks
 * the choice of 72.
 */
const ballPx = ({ harveyBall }: ChartSpec) => Math.round(harveyBall?.ballPx ?? DEFAULT_BALL_PX);

/**
 * A table without cells gives -Infinity. Both callers only compare the result, so no choice is
 * disabled for it and fillLevelMenu falls back to 1.
 */
const largestValue = ({ values }: Table) => Math.max(...values.flat().map(cellNumber));

/**
 * Merges into the settings there are, so a new ball size leaves the maximum and the styles of
 * single balls alone.
 */
function writeSettings({ write }: BarContext, settings: HarveyBallSpec) {
  write((spec) => Object.assign(spec, { harveyBall: { ...spec.harveyBall, ...settings } }));
}

function sizeMenu(context: BarContext): BarMenu {
  return numberChoices(BALL_SIZES_PX, ballPx(context.spec), (size) =>
    writeSettings(context, { ballPx: size }),
  );
}

/** No ball is more than full: the editor would raise a lower maximum again. */
function fullValueMenu(context: BarContext): BarMenu {
  const { spec, table } = context;
  // The entries are matched to FULL_VALUES by position below, so there must be one for each value,
  // in the same order.
  const { entries } = numberChoices(FULL_VALUES, spec.harveyBall?.maxOverride, (maxOverride) =>
    writeSettings(context, { maxOverride }),
  );
  // With 7 as the largest value, the choices 1 and 5 are disabled, while 10 and 100 stay open.
  return {
    entries: entries.map((entry, index) => ({
      ...entry,
      disabled: FULL_VALUES[index] < largestValue(table),
    })),
  };
}

function gridItem(key: string, title: string, icon: BarIcon, action: HarveyGridAction): FormatBarItem {
  return {
    ...actionItem(key, title, icon, 9, ({ cmd }) => cmd.harveyGrid(action)),
    shortcut: `command:harvey-${action}`,
  };
}

/**
 * The key "row:column" is the one under which cellStyles keeps a ball's style, so styleBalls and
 * firstPaint must both take it from here.
 */
function selectedBalls(context: BarContext) {
  return selectedParts(context).flatMap((part) =>
    part.kind === "harveyBall"
      ? [{ row: part.row, column: part.column, key: `${part.row}:${part.column}` }]
      : [],
  );
}

/**
 * Needs at least one selected ball, as the first is read without a check.
 */
const firstPaint = (context: BarContext) =>
  harveyBallPaint(context.spec.harveyBall, selectedBalls(context)[0].key);

/**
 * Copies the map of styles and each changed entry before writing. The new style is laid over the
 * old one, so a ball with its own fill keeps it when its border changes.
 */
function styleBalls(spec: ChartSpec, context: BarContext, style: HarveyBallCell) {
  const cellStyles = { ...spec.harveyBall?.cellStyles };
  for (const { key } of selectedBalls(context)) cellStyles[key] = { ...cellStyles[key], ...style };
  spec.harveyBall = { ...spec.harveyBall, cellStyles };
}

function fillLevelMenu(context: BarContext): BarMenu {
  const { spec, table, chart } = context;
  const balls = selectedBalls(context);
  // In order of preference: the maximum set by the user, then the largest value of the table. The
  // first one above 0 is taken, and 1 if neither is, so the division below never has 0 as its
  // divisor.
  const candidates = [spec.harveyBall?.maxOverride ?? 0, largestValue(table)];
  const full = candidates.find((value) => value > 0) ?? 1;
  const cell = table.values[balls[0].row]?.[balls[0].column];
  // With a full value of 8, a cell of 6 gives 75 and ticks that level, and a cell of 3 gives 38
  // and ticks none. A cell without a number has no current level.
  const current = isNumericCell(cell) ? Math.round((Number(cell) / full) * 100) : undefined;
  // The level is stored as a value in the table, not as a style. With a full value of 8, picking
  // 25 writes 2 into the cell of each selected ball. Rounding to 6 places keeps the noise of
  // floating-point numbers out of the table.
  const pick = (level: number) => {
    for (const { row, column } of balls) chart.setTableValue(row, column, roundTo((full * level) / 100, 6));
  };
  return numberChoices(HARVEY_FILL_LEVELS, current, pick, "%");
}
