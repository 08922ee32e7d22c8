/*
 * Chooses the rows of the panel for a chart mark and returns them as plain records, without
 * touching the document. The series id comes first, because the shape of that series decides more
 * than the chart type does: a series drawn as a line gets the line panel in a chart of any type.
 * Otherwise the chart type picks between marker rows, bar rows and no layout. Harvey balls have a
 * layout of their own, which needs only a path.
 */
import type { ModelPath } from "../../../chartView/chartViewState";
import {
  type ChartModel,
  type ChartSpec,
  type ChartType,
  pointKeySeriesId,
} from "../../../kernel/model/chartModel";
import { seriesShape } from "../../../kernel/model/seriesSettings";
import { isScatterLike } from "../../../kernel/values/pointTable";
import type { EditorNode } from "../editorContext";
import { type CompactLayout, type CompactLayoutItem, field, lineStyle, rowsIf } from "./layoutItems";

/**
 * Scatter is left out because `markLayout` tests for it separately. A type in neither place still
 * gets a panel for a series drawn as a line.
 */
const BAR_LIKE_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "waterfall",
  "mekko",
  "bubble",
  "donut",
];

/**
 * The radius is stored once on the spec, so moving the slider in the panel of one series changes
 * the whole chart.
 */
const ROUNDNESS: CompactLayoutItem<"slider"> = {
  kind: "slider",
  label: "Point roundness",
  path: ["spec", "markerRadius"],
  min: 0,
  max: 1,
  step: 0.05,
  defaultValue: 1,
  // Rounding drops floating-point tails: 0.55 * 100 gives 55.00000000000001, shown as "55%".
  formatValue: (value) => `${Math.round(value * 100)}%`,
};

/** The panel of a series or of one of its points. */
export function markLayout({ path, type }: EditorNode, { spec }: ChartModel): CompactLayout | undefined {
  const key = String(path.at(-1));
  // A series path ends in the series id, while a point path ends in a key such as "S1:0", which
  // holds the id of its series.
  const seriesId = type === "SeriesSpec" ? key : pointKeySeriesId(key);
  if (seriesShape(spec, seriesId) === "line") return lineLayout(spec, seriesId);
  if (spec.type !== "scatter" && !BAR_LIKE_TYPES.includes(spec.type)) return undefined;

  // SeriesSpec and PointSpec name their colour differently, but both call the border `outline`.
  const color = field("Color", [...path, type === "SeriesSpec" ? "color" : "fill"]);
  const outline = [...path, "outline"];
  if (isScatterLike(spec.type))
    return { main: [color, { kind: "outline", label: "Outline", path: outline }, ROUNDNESS] };
  return {
    main: [
      color,
      lineStyle("Border", outline, { borderNone: true }),
      field("Border color", [...outline, "color"]),
      ...rowsIf(spec.type === "clusteredBar", field("Cluster gap", ["spec", "bars", "seriesGap"])),
    ],
  };
}

export function harveyBallLayout(path: ModelPath): CompactLayout {
  // These settings belong to the chart, whereas the first three rows write under the given `path`.
  const ofAll = (key: string) => ["spec", "harveyBall", key];
  return {
    main: [
      field("Fill color", [...path, "fill"]),
      field("Outline color", [...path, "stroke"]),
      field("Outline width", [...path, "strokeWidth"]),
      field("Ball size", ofAll("ballPx")),
      field("Max value", ofAll("maxOverride")),
      field("Row labels", ofAll("showYAxis")),
      field("Column labels", ofAll("showXAxis")),
    ],
  };
}

/** A line is drawn in one colour and style, with one marker: the panel of a point edits its series. */
function lineLayout(spec: ChartSpec, seriesId: string): CompactLayout {
  const series = ["spec", "series", seriesId];
  // Shared by the whole chart, like `lineFill`, `lineGaps` and the roundness below.
  const labels = ["spec", "labels", "points"];
  return {
    main: [
      field("Color", [...series, "color"]),
      lineStyle("Line style", [...series, "outline"], { borderNone: true }),
      {
        kind: "colorToggle",
        label: "Area fill",
        visible: ["spec", "lineFill"],
        color: [...series, "areaFill"],
      },
      field("Marker", [...series, "marker"]),
      {
        kind: "enumToggle",
        label: "Connect gaps",
        path: ["spec", "lineGaps"],
        on: "interpolate",
        off: "break",
      },
      { kind: "enumToggle", label: "Labels", path: [...labels, "visible"], on: true, off: false },
      { kind: "labelFormat", format: [...labels, "format"], template: [...labels, "template"] },
      spec.series?.[seriesId]?.marker === "square" ? { ...ROUNDNESS, defaultValue: 0 } : ROUNDNESS,
    ],
  };
}
