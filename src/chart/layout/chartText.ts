import type {
  Annotation,
  AxisSpec,
  ChartSpec,
  Label,
  LabelsSpec,
  TextStyle,
} from "../../kernel/model/chartModel";

export type Restyle = (style: TextStyle | undefined) => TextStyle;

/**
 * Copies the chart-wide text defaults into the style of every text. The size wins over stored sizes; family
 * and colour fill gaps, and so does `usualSize`. What was not shown before stays hidden.
 */
export function spreadChartText(spec: ChartSpec, usualSize?: number): ChartSpec {
  const size = (spec.text?.size ?? 0) > 0 ? spec.text?.size : undefined;
  const family = spec.text?.family || undefined;
  const color = spec.text?.color || undefined;
  if ([size, family, color, usualSize].every((setting) => setting === undefined)) return spec;

  const restyle: Restyle = (style) => ({
    ...style,
    fontSize: size ?? style?.fontSize ?? usualSize,
    fontFamily: style?.fontFamily || family,
    color: style?.color || color,
  });
  const restyleAnnotated: Restyle = (style) => ({
    ...restyle(style),
    // On a box of its own colour, the text keeps the colour that goes with the box.
    ...(style?.background && { color: style.color }),
  });
  // What a single label leaves open is taken from its family.
  const restyleOwn: Restyle = (style = {}) => (size && style.fontSize ? { ...style, fontSize: size } : style);
  const { legend, annotations } = spec;
  const labelled = {
    ...spec,
    legend: { ...legend, label: { ...legend?.label } },
    annotations: annotations?.map((each) => ({ ...each, label: { ...each.label } })),
  };
  return restyleChartText(labelled, restyle, restyleAnnotated, restyleOwn);
}

/**
 * The spec with other styles for all its texts but the captions, which have none. `restyleOwn` is for the styles of
 * series and single labels, which lie over those of their families.
 */
export function restyleChartText(
  spec: ChartSpec,
  restyle: Restyle,
  restyleAnnotated = restyle,
  restyleOwn = restyle,
): ChartSpec {
  return {
    ...spec,
    labels: restyleLabels(spec.labels, restyle, restyleOwn),
    points: mapRecord(spec.points, (point) =>
      point.label?.style ? { ...point, label: restyleOwnStyle(point.label, restyleOwn) } : point,
    ),
    series: mapRecord(spec.series, (series) =>
      series.values?.style ? { ...series, values: restyleOwnStyle(series.values, restyleOwn) } : series,
    ),
    axes: {
      ...spec.axes,
      x: restyleAxis(spec.axes?.x, restyle),
      y: restyleAxis(spec.axes?.y, restyle),
      // Without labels of its own, the second value axis takes those of the first.
      y2: spec.axes?.y2?.labels ? restyleAxis(spec.axes.y2, restyle) : restyleTitle(spec.axes?.y2, restyle),
    },
    legend: spec.legend?.label
      ? { ...spec.legend, label: { ...spec.legend.label, style: restyle(spec.legend.label.style) } }
      : spec.legend,
    annotations: spec.annotations?.map((annotation) => restyleAnnotation(annotation, restyleAnnotated)),
  };
}

function restyleLabels(labels: LabelsSpec | undefined, restyle: Restyle, restyleOwn: Restyle): LabelsSpec {
  const family = <L extends Label>(label: L | undefined) => ({ ...label, style: restyle(label?.style) });
  return {
    ...labels,
    totals: family(labels?.totals),
    segments: family(labels?.segments),
    points: family(labels?.points),
    categories: family(labels?.categories),
    items: mapRecord(labels?.items, (label) => restyleOwnStyle(label, restyleOwn)),
  };
}

/** Single labels without a style of their own follow their family. */
function restyleOwnStyle(label: Label, restyle: Restyle): Label {
  return label.style ? { ...label, style: restyle(label.style) } : label;
}

function restyleAxis(axis: AxisSpec | undefined, restyle: Restyle): AxisSpec {
  // An axis without labels shows none, but the titles of other texts may look up their style here.
  const labels = axis?.labels ?? { visible: false };
  return { ...restyleTitle(axis, restyle), labels: { ...labels, style: restyle(labels.style) } };
}

function restyleTitle(axis: AxisSpec | undefined, restyle: Restyle): AxisSpec | undefined {
  return axis?.title ? { ...axis, title: { ...axis.title, style: restyle(axis.title.style) } } : axis;
}

function restyleAnnotation(annotation: Annotation, restyle: Restyle): Annotation {
  const { label } = annotation;
  return label ? { ...annotation, label: { ...label, style: restyle(label.style) } } : annotation;
}

function mapRecord<T>(
  record: Record<string, T> | undefined,
  change: (value: T) => T,
): Record<string, T> | undefined {
  return record && Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]));
}
