// Labels and text styles as they are drawn: a label's own settings over those of its series, its kind and the chart.
import { ANNOTATION_FONT_SIZE, ANNOTATION_FONT_WEIGHT } from "../../chart/annotations/annotationParts";
import { ganttTextStyles } from "../../chart/gantt/layoutGantt";
import { donutSliceLabelPosition } from "../../chart/marks/donutSlices";
import { harveyFontSizes } from "../../chart/marks/harveyBallGeometry";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_SIZE } from "../../chart/textDefaults";
import {
  type ChartModel,
  type ChartSpec,
  type Label,
  type LabelPart,
  type PointKey,
  pointKeySeriesId,
  type TextStyle,
} from "../../kernel/model/chartModel";
import { seriesLabelKind, supportsComboSeries } from "../../kernel/model/seriesSettings";
import { isScatterLike } from "../../kernel/values/pointTable";
import { defaultGanttItemLabel } from "../../models/gantt/ganttLabels";
import { type DisplayRule, isGanttMilestone, shownAxis } from "./displayRule";

/**
 * Rules for a style end in `shownStyle`, so they give a size and a font family even when nothing
 * is stored. The rules for a single setting, such as a position or a template, may give undefined.
 */
export const TEXT_RULES: Readonly<Record<string, DisplayRule>> = {
  "points/*/label": (chart, key) => {
    const { spec } = chart;
    const ofSeries = spec.series?.[pointKeySeriesId(key)]?.values;
    // Later entries win: first what the chart type gives, then the values of the series, then the
    // label of the point itself.
    return shownLabel(spec, [pointLabelBase(chart, key), ofSeries], spec.points?.[key]?.label);
  },
  "labels/items/*": ({ spec }, key) => {
    // The key begins with the kind of label, so "totals::0" inherits from the totals. Keys with
    // another beginning inherit from the categories.
    const base = key.startsWith("totals:") ? spec.labels?.totals : spec.labels?.categories;
    return shownLabel(spec, [base], spec.labels?.items?.[key]);
  },
  "labels/totals/style": ({ spec }) => shownStyle(spec, spec.labels?.totals?.style),
  "labels/segments/style": ({ spec }) => shownStyle(spec, spec.labels?.segments?.style),
  "labels/points/style": ({ spec }) => shownStyle(spec, spec.labels?.points?.style),
  "labels/categories/style": ({ spec }) => shownStyle(spec, spec.labels?.categories?.style),
  "labels/segments/position": ({ spec }) => segmentsLabel(spec)?.position,
  "labels/categories/template": ({ spec }) =>
    (isScatterLike(spec.type) ? pointNamesLabel(spec) : spec.labels?.categories)?.template,
  "labels/points/visible": ({ spec }) => {
    const { points, segments } = spec.labels ?? {};
    // A stored false is kept, because `??` falls through only where nothing is stored. Then the
    // points of a combo chart show their labels when those of the segments are on.
    return points?.visible ?? (supportsComboSeries(spec) && segments?.visible === true);
  },
  "legend/label/style": ({ spec }) => shownStyle(spec, spec.legend?.label?.style),
  "axes/*/labels/style": ({ spec }, axis) => {
    // Undefined for other chart types, which `shownStyle` passes over on its way to the default
    // size.
    const fontSize =
      spec.type === "harveyBall" ? harveyFontSizes(spec)[axis === "x" ? "column" : "row"] : undefined;
    return shownStyle(spec, shownAxis(spec, axis)?.labels?.style, { fontSize });
  },
  "axes/*/title/style": ({ spec }, axis) => {
    const { title, labels } = shownAxis(spec, axis) ?? {};
    const { fontFamily, color } = labels?.style ?? {};
    // Family and colour of the axis labels go in as the weakest choice: the title's own come
    // first, then the chart's, then these. Size and weight of the labels aren't handed on.
    return shownStyle(spec, title?.style, { fontFamily, color });
  },
  "annotations/*/label/style": ({ spec }, index) => {
    const { type, label } = spec.annotations?.[Number(index)] ?? {};
    const isArrow = type === "delta" || type === "cagr" || type === "level";
    const usual: TextStyle = isArrow
      ? { fontSize: ANNOTATION_FONT_SIZE, fontWeight: ANNOTATION_FONT_WEIGHT }
      : {};
    // Without a label the chart's text settings are left out, so an arrow shows its usual size and
    // weight even if the chart has a text size. With a label the chart's size wins again.
    return shownStyle(label ? spec : {}, label?.style, usual);
  },
  "gantt/shades/*/label/style": ({ spec }, index) =>
    rangeLabelStyle(spec, spec.gantt?.shades?.[Number(index)]),
  "gantt/brackets/*/label/style": ({ spec }, index) =>
    rangeLabelStyle(spec, spec.gantt?.brackets?.[Number(index)]),
  "gantt/footer/milestones/*/label/style": ({ spec }, index) =>
    rangeLabelStyle(spec, spec.gantt?.footer?.milestones?.[Number(index)]),
};

/** `visible` and `text` aren't inherited. */
function shownLabel(
  spec: ChartSpec,
  inherited: readonly (Label | undefined)[],
  own: Label | undefined,
): Label {
  // Styles are merged on their own, since a plain spread would let the upper style replace the
  // lower one. A series colour and a point's font size therefore both survive.
  const over = (under: Label, label: Label | undefined) => ({
    ...under,
    ...label,
    style: { ...under.style, ...label?.style },
  });
  // Both are dropped before the label's own settings go on top, so a series with hidden values
  // doesn't make the point look hidden, while a `visible` stored at the point itself stays.
  const { visible: _visible, text: _text, ...base } = inherited.reduce<Label>(over, {});
  const label = over(base, own);
  return { ...label, style: shownStyle(spec, label.style) };
}

/**
 * Finds what a point's label starts from before series and point settings apply. The order of the
 * cases matters: gantt and scatter-like charts are settled before the kind of label is looked up
 * for the series.
 */
function pointLabelBase(chart: ChartModel, key: PointKey): Label | undefined {
  const { spec } = chart;
  const { points, segments, categories } = spec.labels ?? {};
  if (spec.type === "gantt") {
    const kind = isGanttMilestone(chart, key) ? "milestone" : "bar";
    const { template, style } = defaultGanttItemLabel({ kind }, ganttTextStyles(spec).labels);
    return { template, style };
  }
  // Once the names are switched off, the settings for values take over. Names that are merely
  // unset still count as shown.
  if (isScatterLike(spec.type)) return categories?.visible === false ? points : pointNamesLabel(spec);
  if (seriesLabelKind(spec, pointKeySeriesId(key)) === "segments") return segmentsLabel(spec);
  // A line among bars follows the labels of the bars until its own are switched on.
  return spec.type === "line" || points?.visible ? points : segments;
}

function segmentsLabel(spec: ChartSpec): Label | undefined {
  const segments = spec.labels?.segments;
  // The position is spread last, so the one worked out for the slices replaces whatever the
  // segments have stored.
  return spec.type === "donut" ? { ...segments, position: donutSliceLabelPosition(spec) } : segments;
}

/** The points of scatter and bubble charts are labelled with their names, and their values where those are on. */
function pointNamesLabel({ type, labels }: ChartSpec): Label {
  const showsValues = type === "scatter" && labels?.points?.visible === true;
  if (!showsValues) return { template: [{ kind: "category" }], ...labels?.categories };
  const template: LabelPart[] = [{ kind: "category" }, { kind: "text", text: " " }, { kind: "value" }];
  // A stored template of the categories wins over the one built here, but the number format comes
  // from the points, even if that leaves it undefined.
  return { template, ...labels?.categories, format: labels?.points?.format };
}

/** The chart's text size wins over a stored one; its font and colour only fill gaps. */
function shownStyle(
  { text }: Pick<ChartSpec, "text">,
  style: TextStyle | undefined,
  usual: TextStyle = {},
): TextStyle {
  // With a chart size of 14, a stored size of 10 shows as 14, but a stored colour "#f00" stays
  // although the chart has "#333". A chart size of 0 counts as unset because of `||`. Colour has
  // no last resort and may stay undefined.
  return {
    ...usual,
    ...style,
    fontSize: text?.size || (style?.fontSize ?? usual.fontSize ?? DEFAULT_FONT_SIZE),
    fontFamily: style?.fontFamily || text?.family || usual.fontFamily || DEFAULT_FONT_FAMILY,
    color: style?.color || text?.color || usual.color,
  };
}

/** The label of a shade, bracket or date that has a style of its own inherits nothing. */
function rangeLabelStyle(spec: ChartSpec, range: { label?: Label } | undefined): TextStyle {
  // An empty style object counts as its own style too. Its gaps are filled with the general
  // defaults, and the chart's text size doesn't override it.
  const own = range?.label?.style;
  return own ? shownStyle({}, own) : shownStyle(spec, ganttTextStyles(spec).labels);
}
