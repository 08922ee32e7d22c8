// The items for a chart of Harvey balls, and for selected balls.
import { harveyBallPaint } from "../../chart/marks/harveyBallGeometry";
import {
  type ChartSpec,
  cellNumber,
  type HarveyBallCell,
  isNumericCell,
} from "../../kernel/model/chartModel";
import { roundTo } from "../../kernel/model/numberFormat";
import type { BarIcon } from "../bar/icons";
import type { HarveyGridAction } from "../commands/chartCommands";
import { borderSwatchItem, swatchItem } from "./colors";
import type { BarContext, BarMenu, FormatBarItem } from "./itemTypes";
import { selectedParts } from "./selectionKinds";
import { actionItem, menuItem, moreItem, numberChoices } from "./shared";

const HARVEY_FILL_LEVELS = [0, 25, 50, 75, 100];
const DEFAULT_BALL_PX = 72;

export function harveyFrameItems(): FormatBarItem[] {
  const settingMenu =
    (field: "ballPx" | "maxOverride", values: number[], fallback?: number) =>
    ({ spec, write }: BarContext) =>
      numberChoices(values, spec.harveyBall?.[field] ?? fallback, (value) =>
        write((draft) => Object.assign(draft, { harveyBall: { ...draft.harveyBall, [field]: value } })),
      );
  return [
    {
      ...menuItem(
        "harvey-size",
        "Ball size",
        undefined,
        8,
        settingMenu("ballPx", [48, 72, 96, 120], DEFAULT_BALL_PX),
      ),
      text: ({ spec }) => `Size ${Math.round(spec.harveyBall?.ballPx ?? DEFAULT_BALL_PX)}`,
    },
    {
      ...menuItem(
        "harvey-max",
        "Value that fills a ball",
        undefined,
        8,
        settingMenu("maxOverride", [1, 5, 10, 100]),
      ),
      text: ({ spec }) => `Max ${spec.harveyBall?.maxOverride ?? "Auto"}`,
    },
    gridItem("harvey-add-col", "Add ball column", "harveyAddColumn", "add-column"),
    gridItem("harvey-add-row", "Add ball row", "harveyAddRow", "add-row"),
    gridItem("harvey-remove-col", "Remove last ball column", "harveyRemoveColumn", "remove-column"),
    gridItem("harvey-remove-row", "Remove last ball row", "harveyRemoveRow", "remove-row"),
  ];
}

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

function gridItem(key: string, title: string, icon: BarIcon, action: HarveyGridAction): FormatBarItem {
  return {
    ...actionItem(key, title, icon, 9, ({ cmd }) => cmd.harveyGrid(action)),
    shortcut: `command:harvey-${action}`,
  };
}

function selectedBalls(context: BarContext) {
  return selectedParts(context).flatMap((part) =>
    part.kind === "harveyBall"
      ? [{ row: part.row, column: part.column, key: `${part.row}:${part.column}` }]
      : [],
  );
}

const firstPaint = (context: BarContext) =>
  harveyBallPaint(context.spec.harveyBall, selectedBalls(context)[0].key);

function styleBalls(spec: ChartSpec, context: BarContext, style: HarveyBallCell) {
  const cellStyles = { ...spec.harveyBall?.cellStyles };
  for (const { key } of selectedBalls(context)) cellStyles[key] = { ...cellStyles[key], ...style };
  spec.harveyBall = { ...spec.harveyBall, cellStyles };
}

function fillLevelMenu(context: BarContext): BarMenu {
  const { spec, table, chart } = context;
  const balls = selectedBalls(context);
  const candidates = [spec.harveyBall?.maxOverride ?? 0, Math.max(...table.values.flat().map(cellNumber))];
  const full = candidates.find((value) => value > 0) ?? 1;
  const cell = table.values[balls[0].row]?.[balls[0].column];
  const current = isNumericCell(cell) ? Math.round((Number(cell) / full) * 100) : undefined;
  const pick = (level: number) => {
    for (const { row, column } of balls) chart.setTableValue(row, column, roundTo((full * level) / 100, 6));
  };
  return numberChoices(HARVEY_FILL_LEVELS, current, pick, "%");
}
