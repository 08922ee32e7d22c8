// A document leaves out what is default or inherited; a panel has to show it. Each rule here gives one record as the
// chart draws it. What they return is for showing only: written back whole, it would freeze the defaults.
import { withAlpha } from "../../base/color";
import { DEFAULT_BOX_FILL } from "../../chart/agenda/agendaPlan";
import { SHADE_FILL } from "../../chart/gantt/ganttScene";
import { PAPER } from "../../chart/inks";
import { axisLabelsVisible, axisLineVisible, axisTicksVisible } from "../../chart/layout/axisParts";
import { CAPTION_FONT_SIZES } from "../../chart/layout/captionLayout";
import { inkedSpec } from "../../chart/layout/inkedSpec";
import { donutHolePercent } from "../../chart/marks/donutSlices";
import { harveyBallPaint } from "../../chart/marks/harveyBallGeometry";
import { AREA_OPACITY } from "../../chart/marks/lines";
import { TEXT_BLACK, TEXT_MUTED } from "../../chart/textDefaults";
import { valueAtPath } from "../../chartToolbar/properties/modelTyping";
import type { ModelPath } from "../../chartView/chartViewState";
import { DEFAULT_ACCENT_COLOR } from "../../kernel/factory/chartDefaults";
import { type ChartModel, pointKeySeriesId } from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import { axisBreakGapPx } from "../../kernel/values/axisBreakValues";
import {
  type DisplayRule,
  ganttInk,
  isGanttMilestone,
  type ShownChart,
  shownAxis,
  shownSeriesColor,
} from "./displayRule";
import { LINE_RULES } from "./shownLines";
import { TEXT_RULES } from "./shownTexts";

/**
 * The value at a path as the chart shows it: the stored one, else what stands in for it. A single colour is that which
 * is drawn on this ground; whole styles keep what is stored, as a panel writes them back with one field changed.
 */
export function getValueAtPath(
  model: ChartModel,
  path: ModelPath,
  palette: Palette,
  ground = PAPER,
): unknown {
  const value = shownValue(model, path, palette);
  if (path.at(-1) !== "color" || value === undefined) return value;
  return shownValue({ ...model, spec: inkedSpec(model.spec, ground) }, path, palette);
}

function shownValue(model: ChartModel, path: ModelPath, palette: Palette): unknown {
  const match =
    path[0] === "spec" &&
    RULES.find(({ keys }) =>
      keys.every((key, i) => (key === "*" ? i + 1 < path.length : key === path[i + 1])),
    );
  if (!match) return valueAtPath(model, path);
  const wildcard = String(path[match.keys.indexOf("*") + 1]);
  const record = match.shown({ table: model.table, spec: model.spec, palette }, wildcard);
  return valueAtPath(record, path.slice(match.keys.length + 1));
}

const RECORD_RULES: Readonly<Record<string, DisplayRule>> = {
  title: caption("title"),
  subtitle: caption("subtitle"),
  footnote: caption("footnote"),

  "series/*": (chart, id) => {
    const own = chart.spec.series?.[id];
    return { ...own, color: own?.color || shownSeriesColor(chart, id) };
  },
  "series/*/areaFill": (chart, id) =>
    chart.spec.series?.[id]?.areaFill ?? withAlpha(shownSeriesColor(chart, id), AREA_OPACITY),
  "points/*": (chart, key) => {
    const own = chart.spec.points?.[key];
    return { ...own, fill: own?.fill || inheritedFill(chart, key) };
  },
  "points/*/pattern": ({ spec }, key) =>
    spec.points?.[key]?.pattern ?? spec.series?.[pointKeySeriesId(key)]?.pattern,

  "axes/*/line/visible": ({ spec }, axis) => axisLineVisible(shownAxis(spec, axis)),
  "axes/*/ticks": ({ spec }, axis) => ({
    ...shownAxis(spec, axis)?.ticks,
    visible: axisTicksVisible(shownAxis(spec, axis)),
  }),
  "axes/*/labels/visible": ({ spec }, axis) => axisLabelsVisible(shownAxis(spec, axis)),
  "axes/*/grid/visible": ({ spec }, axis) => shownAxis(spec, axis)?.grid?.visible,
  "annotations/*/gap": ({ spec }, index) => {
    const annotation = spec.annotations?.[Number(index)];
    return annotation?.type === "axisBreak" ? axisBreakGapPx(annotation) : undefined;
  },

  "bars/seriesGap": ({ spec }) => spec.bars?.seriesGap ?? 0,
  "donut/holePercent": ({ spec }) => donutHolePercent(spec),
  mekko: ({ spec }) => ({ gapPx: 0, rowGapPx: 0, ...spec.mekko }),
  harveyBall: ({ spec }) => ({ showXAxis: true, showYAxis: true, ...spec.harveyBall }),
  "harveyBall/cellStyles/*": ({ spec }, key) => harveyBallPaint(spec.harveyBall, key),
  "gantt/rows/*/indent": ({ spec }, id) => spec.gantt?.rows?.[id]?.indent ?? 0,
  "gantt/rows/*/separatorAbove": ({ spec }, id) => spec.gantt?.rows?.[id]?.separatorAbove ?? false,
  "gantt/items/*/progress": ({ spec }, key) => spec.gantt?.items?.[key]?.progress ?? 0,
  "gantt/shades/*/fill": ({ spec }, index) => spec.gantt?.shades?.[Number(index)]?.fill ?? SHADE_FILL,
  "agenda/accent": ({ spec }) => spec.agenda?.accent ?? DEFAULT_ACCENT_COLOR,
  "agenda/boxFill": ({ spec }) => spec.agenda?.boxFill ?? DEFAULT_BOX_FILL,
};

/** The longest path first. */
const RULES = Object.entries({ ...RECORD_RULES, ...LINE_RULES, ...TEXT_RULES })
  .map(([pattern, shown]) => ({ keys: pattern.split("/"), shown }))
  .sort((a, b) => b.keys.length - a.keys.length);

function caption(kind: keyof typeof CAPTION_FONT_SIZES): DisplayRule {
  return ({ spec }) => {
    const { text = "", fontSize = CAPTION_FONT_SIZES[kind], color, align = "left" } = spec[kind] ?? {};
    return { text, fontSize, color: color || (kind === "title" ? TEXT_BLACK : TEXT_MUTED), align };
  };
}

function inheritedFill(chart: ShownChart, key: string): string {
  return isGanttMilestone(chart, key) ? ganttInk(chart.spec) : shownSeriesColor(chart, pointKeySeriesId(key));
}
