/*
 * Gives the texts of a chart, and on dark grounds its lines, fills and outlines too, colours that
 * can be read on what lies behind them. `inkedSpec` sends the spec through the texts first and
 * hands the result on to the lines, so the second pass must keep the label styles that the first
 * has set. Both build new objects and leave the given spec as it was.
 */
import type {
  Annotation,
  AxisSpec,
  ChartSpec,
  ColorValue,
  LineStyle,
  TextStyle,
} from "../../kernel/model/chartModel";
import { AXIS_COLOR, borderInk, fillInk, GRID_COLOR, isDarkGround, readableInk } from "../inks";
import { TEXT_BLACK, TEXT_MUTED } from "../textDefaults";
import { restyleChartText } from "./chartText";

/** The colours that are stored in an annotation's label until the user changes them. */
const LABEL_DEFAULTS = { color: "#000000", background: "#ffffff" };

/**
 * Stands in for the missing colour of annotation and connector lines; axes and grids pass their
 * own.
 */
const LINE_COLOR = "#000";

/** The spec with all its texts and lines in inks that can be read on the ground. */
export function inkedSpec(spec: ChartSpec, ground: string): ChartSpec {
  const isDark = isDarkGround(ground);
  const inked = withReadableTexts(spec, ground, isDark);
  return isDark ? withLightLines(inked, ground) : inked;
}

function withReadableTexts(spec: ChartSpec, ground: string, isDark: boolean): ChartSpec {
  // On a light ground, a text without a colour stays without one. On a dark ground it gets one
  // worked out from its designed colour, which is muted for subtitle and footnote.
  const colored = <Text extends { color?: string }>(text: Text, designed = TEXT_BLACK): Text =>
    text.color || isDark ? { ...text, color: readableInk("text", ground, text.color, designed) } : text;
  // A text with a box is judged against the box, not the chart's ground. If the box has no text
  // colour beside it, the style is left alone.
  const restyle = (style: TextStyle = {}) => {
    const { color, background } = style;
    if (!background) return colored(style);
    return color ? { ...style, color: readableInk("text", background, color, TEXT_BLACK) } : style;
  };
  // On a dark ground, the stored pair of black on white counts as unset: the box goes, and the
  // text is inked for the ground itself. The strings must match exactly, so any other pair is kept
  // as a chosen box.
  const restyleAnnotated = (style: TextStyle = {}) =>
    isDark && style.background === LABEL_DEFAULTS.background && style.color === LABEL_DEFAULTS.color
      ? colored({ ...style, background: undefined })
      : restyle(style);

  // The captions and the text in the donut are coloured here, since `restyleChartText` passes them
  // through unchanged.
  const { title, subtitle, footnote, donut, legend, annotations } = spec;
  return restyleChartText(
    {
      ...spec,
      title: title && colored(title),
      subtitle: subtitle && colored(subtitle, TEXT_MUTED),
      footnote: footnote && colored(footnote, TEXT_MUTED),
      donut: donut?.centerLabel ? { ...donut, centerLabel: colored(donut.centerLabel) } : donut,
      // Only labels that exist get a colour.
      ...(isDark && {
        legend: { ...legend, label: { ...legend?.label } },
        annotations: annotations?.map((each) => ({ ...each, label: { ...each.label } })),
      }),
    },
    restyle,
    restyleAnnotated,
    // Without a colour of its own, a label has that of its family.
    (style = {}) => (style.color || style.background ? restyle(style) : style),
  );
}

function withLightLines(spec: ChartSpec, ground: string): ChartSpec {
  const light = (line: LineStyle | undefined, designed = LINE_COLOR): LineStyle => ({
    ...line,
    color: readableInk("line", ground, line?.color, designed),
  });
  const { axes, annotations, points, series, waterfallConnectorStyle } = spec;
  // A part that the axis doesn't have stays hidden, but others take their colour from it.
  const axis = (given: AxisSpec | undefined): AxisSpec => ({
    ...given,
    line: { ...(given?.line ?? { visible: false }), style: light(given?.line?.style, AXIS_COLOR) },
    grid: { ...(given?.grid ?? { visible: false }), style: light(given?.grid?.style, GRID_COLOR) },
  });
  // Unlike x and y, the second axis gets no hidden line or grid for parts it lacks.
  const secondAxis = ({ line, grid, ...rest }: AxisSpec): AxisSpec => ({
    ...rest,
    ...(line && { line: { ...line, style: light(line.style, AXIS_COLOR) } }),
    ...(grid && { grid: { ...grid, style: light(grid.style, GRID_COLOR) } }),
  });
  return {
    ...spec,
    axes: { ...axes, x: axis(axes?.x), y: axis(axes?.y), ...(axes?.y2 && { y2: secondAxis(axes.y2) }) },
    annotations: annotations?.map(
      (annotation): Annotation =>
        // A trendline has the colour of its points.
        annotation.type === "trendline" && !annotation.line?.color
          ? annotation
          : { ...annotation, line: light(annotation.line) },
    ),
    waterfallConnectorStyle: light(waterfallConnectorStyle),
    series: withLightMarks(series, ground),
    points: withLightMarks(points, ground),
  };
}

/**
 * Fills and outlines are changed independently. An outline without a colour keeps its other
 * settings and gets none here, and a mark with neither is passed on as it is.
 */
function withLightMarks<Mark extends { outline?: LineStyle; fill?: ColorValue }>(
  marks: Record<string, Mark> | undefined,
  ground: string,
): Record<string, Mark> | undefined {
  if (!marks) return undefined;
  const entries = Object.entries(marks).map(([key, mark]) => {
    const { outline, fill } = mark;
    const filled = fill ? { ...mark, fill: fillInk(ground, fill) } : mark;
    if (!outline?.color) return [key, filled] as const;
    return [key, { ...filled, outline: { ...outline, color: borderInk(ground, outline.color) } }] as const;
  });
  return Object.fromEntries(entries);
}
