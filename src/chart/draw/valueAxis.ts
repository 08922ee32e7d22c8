/*
 * Turns a fitted model and its scales into descriptions of the number axes, with a pixel place,
 * text and key for each tick, and leaves the drawing to others. The value axes take their ticks
 * from the model, and the first one drops those near an axis break. The horizontal number axis
 * picks its own values, from the categories or from steps and counts, then writes their texts, and
 * last leaves out labels that would collide. The order matters: formats are chosen from the values
 * that stay, and collisions depend on the finished texts.
 */
import { ticks as linearTicks } from "d3-array";
import { resolveNumberFormat, specFormat } from "../../kernel/model/inheritedFormat";
import { LABEL_GAP_PX } from "../../kernel/text/categoryLabels";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { axisBreaksOn, axisBreaksWithin, isInsideAxisBreak } from "../../kernel/values/axisBreakValues";
import { numericCategories } from "../../kernel/values/categories";
import { isLogAxis, logTicks } from "../../kernel/values/pointTable";
import { stepMultiples, tickCountForLength } from "../../kernel/values/ticks";
import { axisBreakBands } from "../annotations/axisBreakBands";
import { graphicId } from "../graphicId";
import {
  axisHasVisibleParts,
  axisLabelFontSize,
  compactNumber,
  drawnAxisSpec,
  formattedTickWriter,
  TICK_LABEL_PADDING_PX,
  type ValueAxisName,
  valueTickWriter,
} from "../layout/axisParts";
import { type CategoryNameLayout, layoutCategoryNames } from "../layout/categoryNames";
import { formatTickNumber, ticksAtStep } from "../layout/numericTicks";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { storedTickCount, storedTickStep } from "../layout/storedTicks";
import type { AxisClass, AxisDrawing, AxisSide, AxisTick } from "./axisDrawing";
import { zeroLine } from "./categoryAxis";

/** More categories than this get ticks at round numbers instead of their own. */
const MAX_CATEGORY_TICKS = 12;
/**
 * The distance aimed at between ticks, used where neither a step nor a count is set.
 */
const NUMERIC_X_SPACING_PX = 70;

/** The value axes that are drawn, in either orientation. */
export function valueAxes(model: RenderModel, scales: ChartScales): AxisDrawing[] {
  const { plot, orientation } = scales;
  const isHorizontal = orientation === "left" || orientation === "right";
  const places: Record<ValueAxisName, [AxisClass, AxisSide, number]> = isHorizontal
    ? {
        y: ["pv-axis-horizontal-value-bottom", "bottom", plot.bottom],
        y2: ["pv-axis-horizontal-value-top", "top", plot.top],
      }
    : { y: ["pv-axis-y-left", "left", plot.left], y2: ["pv-axis-y-right", "right", plot.right] };

  return (["y", "y2"] as const).flatMap((name): AxisDrawing[] => {
    const axis = drawnAxisSpec(model, name);
    // The second axis needs a scale of its own as well as visible parts.
    if (!axisHasVisibleParts(axis) || (name === "y2" && !scales.yRight)) return [];
    const [key, side, place] = places[name];
    const [from, to] = isHorizontal ? [plot.left, plot.right] : [plot.top, plot.bottom];
    const ticks = valueTicks(model, scales, name);
    return [
      {
        key,
        graphicId: graphicId.axis(name),
        side,
        place,
        from,
        to,
        axis,
        ticks,
        padding: TICK_LABEL_PADDING_PX,
        glides: true,
      },
    ];
  });
}

/** The ticks of the first value axis but for those that an axis break covers. */
export function visibleValueTicks(model: RenderModel, scales: ChartScales): number[] {
  // Half a label's height and 2 px more: with 12 px letters, ticks up to 8 px away from a break's
  // band are left out.
  const reach = axisLabelFontSize(model.spec.axes?.y) / 2 + 2;
  const bands = axisBreakBands(model, scales).filter(({ axis }) => axis.name === "y");
  // The start of the domain keeps its tick even where a band covers it.
  return model.yTicks.filter((tick) => {
    const at = scales.toPixel(0, tick);
    return (
      tick === model.yDomain[0] || !bands.some(({ band }) => at >= band.lo - reach && at <= band.hi + reach)
    );
  });
}

/** The horizontal value axis of point charts, and of lines whose categories are numbers. */
export function numericXAxis(model: RenderModel, scales: ChartScales): AxisDrawing | undefined {
  const axis = model.spec.axes?.x;
  if (!axisHasVisibleParts(axis)) return undefined;
  const isTop = scales.orientation === "top";
  const categories = categoryTextTicks(model, scales);
  // On a line chart, years are its categories, and are left out for lack of room as other categories are.
  const names = categories && layoutCategoryNames(model, scales.xCatBandwidth());
  // Size and rotation of category names apply only where the categories are the ticks; other
  // numbers stand level, in the axis's own size.
  const look = names ?? { fontSize: axisLabelFontSize(axis), rotation: 0 };
  const ticks = withRoom(categories ?? numericXTicks(model, scales), look, scales);
  return {
    key: "pv-axis-x",
    graphicId: graphicId.axis("x"),
    side: isTop ? "top" : "bottom",
    place: isTop ? scales.plot.top : scales.plot.bottom,
    from: scales.plot.left,
    to: scales.plot.right,
    baseline: zeroLine(model, scales),
    axis,
    ticks: ticks.map(({ value, text }) => ({
      key: String(value),
      at: scales.xToPixel(value),
      lines: [text],
      graphicId: graphicId.axis("x"),
    })),
    fontSize: names?.fontSize,
    padding: TICK_LABEL_PADDING_PX,
    rotation: names?.rotation,
    glides: true,
  };
}

/** The ticks whose labels don't reach into the one before. */
function withRoom(
  ticks: readonly NumberTick[],
  { fontSize, rotation }: Pick<CategoryNameLayout, "fontSize" | "rotation">,
  { xToPixel }: ChartScales,
): NumberTick[] {
  const shown: NumberTick[] = [];
  let end = Number.NEGATIVE_INFINITY;
  // Sorting by pixel makes the pass from left to right work for axes that run backwards too, and
  // toSorted leaves the caller's list as it was.
  for (const tick of ticks.toSorted((a, b) => xToPixel(a.value) - xToPixel(b.value))) {
    // A turned label takes up about the height of its letters along the axis, not the width of its
    // text.
    const half = (rotation ? fontSize : estimateTextWidth(tick.text, fontSize)) / 2;
    // A label 20 px wide at 100 reaches from 90 to 110, so the next one has to start at 110 plus
    // the gap or later. A skipped label doesn't move the end, which leaves its room to the one
    // after it.
    if (xToPixel(tick.value) - half < end) continue;
    shown.push(tick);
    end = xToPixel(tick.value) + half + LABEL_GAP_PX;
  }
  return shown;
}

function valueTicks(model: RenderModel, scales: ChartScales, name: ValueAxisName): AxisTick[] {
  const axisIndex = name === "y" ? 0 : 1;
  // Without a list of ticks the right axis gets a single one, at the low end of its domain or else
  // at 0.
  const all = name === "y" ? model.yTicks : (model.yRightTicks ?? [model.yRightDomain?.[0] ?? 0]);
  // The writer is given the hidden ticks too, so an axis break doesn't change how the others are
  // written.
  const write = valueTickWriter(model.table, model.spec, name, all);
  const shown = name === "y" ? visibleValueTicks(model, scales) : all;
  // The key follows the value and the graphic id the position among the shown ticks: hiding a tick
  // changes the ids after it, but no keys.
  return shown.map((tick, position) => ({
    key: String(tick),
    at: scales.toPixel(axisIndex, tick),
    lines: [write(tick)],
    graphicId: graphicId.axisTick(name, position),
  }));
}

interface NumberTick {
  value: number;
  text: string;
}

/** Few numeric categories are ticks themselves, with their own texts. */
function categoryTextTicks({ spec, categories }: RenderModel, scales: ChartScales): NumberTick[] | undefined {
  const axis = spec.axes?.x;
  // A set step, count or format asks for computed numbers, so the categories' own texts give way.
  if (scales.xTickStep || axis?.ticks?.step || axis?.ticks?.count || axis?.labels?.format) return undefined;
  const values = categories.length <= MAX_CATEGORY_TICKS ? numericCategories(categories) : undefined;
  // A repeated value is considered once, at its first category: 1, 2, 2 gives at most two ticks.
  // Ticks are keyed by value later, so a second one would have the same key.
  return values?.flatMap((value, index) =>
    values.indexOf(value) === index && scales.xInPlot(index) ? [{ value, text: categories[index] }] : [],
  );
}

function numericXTicks(model: RenderModel, scales: ChartScales): NumberTick[] {
  const { spec } = model;
  // The copy of the spec holds just the breaks within the axis's ends, and the filter below tests
  // against those.
  const shown = { ...spec, annotations: axisBreaksWithin(spec, "x", numericXEnds(scales)) };
  const values = numericXTickValues(model, scales).filter((value) => !isInsideAxisBreak(shown, "x", value));
  const write = numericXWriter(model, scales, values);
  return values.map((value) => ({ value, text: write(value) }));
}

function numericXEnds({ xNumeric, xInverse }: ChartScales): [number, number] {
  // The ends of the scale go through xInverse to become values of the data; without a numeric
  // scale, 0 and 1 are passed instead.
  const [low, high] = xNumeric?.domain() ?? [0, 1];
  return [xInverse(low), xInverse(high)];
}

function numericXTickValues({ spec }: RenderModel, scales: ChartScales): number[] {
  const axis = spec.axes?.x;
  const [low, high] = numericXEnds(scales);
  // The first rule that applies decides: a log axis, the step set by the scales, the stored step,
  // and last a number of ticks.
  if (isLogAxis(spec, "x")) return logTicks(low, high);
  if (scales.xTickStep) return ticksAtStep(low, high, scales.xTickStep, scales.xTickDecimals);
  const step = storedTickStep(axis, high - low);
  if (step) return stepMultiples(low, high, step) ?? [];

  const { left, right } = scales.plot;
  const count =
    storedTickCount(axis) ??
    tickCountForLength(right - left, { overheadPx: 0, targetSpacingPx: NUMERIC_X_SPACING_PX });
  // Axis breaks shorten the axis, which leaves room for more ticks on the rest.
  const broken = axisBreaksOn(spec, "x").reduce((sum, { from, to }) => {
    // Clips the break to the axis: on 0 to 100, a break from 90 to 120 counts for 10, and one from
    // 110 to 120 for nothing.
    const start = Math.max(low, Math.min(from, to));
    return sum + Math.max(0, Math.min(high, Math.max(from, to)) - start);
  }, 0);
  // On 0 to 100 with a break from 20 to 70, 50 remain, so the share is 2 and a count of 6 becomes
  // 12. The tiny minimum avoids a division by zero where breaks cover the whole axis.
  const share = high > low ? (high - low) / Math.max(1e-9, high - low - broken) : 1;
  // d3 takes the count as a hint and picks a round step near it.
  return linearTicks(low, high, Math.max(1, Math.round(count * share)));
}

function numericXWriter(
  { table, spec, categories }: RenderModel,
  scales: ChartScales,
  ticks: readonly number[],
): (value: number) => string {
  // The format of the labels comes before that of the spec, and both come before the decimals of
  // the step.
  const format = resolveNumberFormat(spec.axes?.x?.labels?.format, table) ?? specFormat(spec, "x");
  if (format) return formattedTickWriter(format === "sheet" ? {} : format, ticks);
  if (scales.xTickStep) {
    return (value) => formatTickNumber(value, scales.xTickDecimals, scales.xTickGrouping);
  }
  // Categories that are all whole numbers from 1000 to 2999 count as years and are written
  // plainly, 2024 as "2024". A single 3000 among them sends them all to compactNumber.
  const areYears = numericCategories(categories)?.every(
    (value) => Number.isInteger(value) && value >= 1000 && value <= 2999,
  );
  return areYears ? String : compactNumber;
}
