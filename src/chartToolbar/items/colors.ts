// The colour and the border of marks.
import { mixColor } from "../../base/color";
import { borderInk, LINE_INK } from "../../chart/inks";
import {
  type ChartSpec,
  type FillPatternKind,
  isNumericCell,
  type LineStyle,
  pointKey,
  type Table,
} from "../../kernel/model/chartModel";
import { seriesShape, shareLooksWithSeries } from "../../kernel/model/seriesSettings";
import { patchPointSpecs, patchSeriesSpec } from "../../kernel/model/specOverrides";
import { closeIcon } from "../bar/icons";
import { rememberChartColor } from "../colors/chartRecentColors";
import { storedPick } from "../colors/colorOptions";
import { isBarType } from "../commands/chartTypes";
import type { BarContext, BarMenu, BarTarget, FormatBarItem, SwatchMenuSpec } from "./itemTypes";
import { selectionColor } from "./selectionKinds";
import { choices, dashChoices, menuItem, patched } from "./shared";

/**
 * The callbacks get the draft of a running write and change it in place. They must not call write
 * themselves; swatchMenu does that around them. The exception is revert, whose run gets no draft
 * and has to write on its own.
 */
interface SwatchMenuOptions {
  current: string;
  apply(spec: ChartSpec, color: string): void;
  pattern?: { current?: FillPatternKind; apply(spec: ChartSpec, pattern: FillPatternKind): void };
  ramp?(spec: ChartSpec, low: string, high: string): void;
  revert?: SwatchMenuSpec["revert"];
}

/** A series, or one of its points. */
interface Mark extends BarTarget {
  readonly seriesId: string;
}

/**
 * One shape serves series and points alike. patchMarks renames the colour for points, which keep
 * it as fill.
 */
interface MarkPatch {
  color?: string;
  pattern?: FillPatternKind;
  outline?: LineStyle;
}

const BORDER_WEIGHTS = [
  ["1/4 pt", 0.25],
  ["1/2 pt", 0.5],
  ["3/4 pt", 0.75],
  ["1 pt", 1],
  ["1 1/2 pt", 1.5],
  ["2 1/4 pt", 2.25],
  ["3 pt", 3],
  ["6 pt", 6],
  ["12 pt", 12],
] as const;

/**
 * Turns callbacks that change a spec into menu callbacks that take only the user's choice, by
 * wrapping each in the context's write. A pattern or a range is offered only if its option is set,
 * as the && passes undefined on.
 */
function swatchMenu({ spec, chart, write }: BarContext, options: SwatchMenuOptions): BarMenu {
  const { current, apply, pattern, ramp, revert } = options;
  return {
    swatches: {
      current,
      revert,
      beginStep: chart.beginStep,
      recents: spec.recentColors ?? [],
      deck: chart.documentColors?.() ?? [],
      // Applying and remembering share one write, so the draft gets both changes together. While
      // the user still tries colours, record is false and the recent colours stay as they are. The
      // mark gets the result of storedPick, but the list of recents gets the colour as picked.
      onPick: (color, record) =>
        write((draft) => {
          apply(draft, storedPick(color));
          if (record) rememberChartColor(draft, color);
        }),
      onRecord: (color) => write((draft) => rememberChartColor(draft, color)),
      pattern: pattern && {
        current: pattern.current,
        onPick: (kind) => write((draft) => pattern.apply(draft, kind)),
      },
      onRange: ramp && ((low, high) => write((draft) => ramp(draft, low, high))),
    },
  };
}

/** A colour menu behind a chip that shows its current colour. */
export function swatchItem(
  key: string,
  title: string,
  group: number,
  swatch: (context: BarContext) => string,
  options: (context: BarContext, current: string) => Omit<SwatchMenuOptions, "current">,
): FormatBarItem {
  // The chip's colour is read again for each menu and handed to the options, so that an option can
  // depend on it. The border item disables "No border" in this way when the chip is "transparent".
  const menu = (context: BarContext) => {
    const current = swatch(context);
    return swatchMenu(context, { current, ...options(context, current) });
  };
  return { key, title, group, kind: "swatch", swatch, menu };
}

/**
 * The marks are resolved when the menu is built, and every callback below writes to that same
 * list.
 */
export const colorItem = swatchItem("color", "Colour", 0, selectionColor, (context) => {
  const marks = selectedMarks(context);
  // Marks that stand for a whole series have lost their category, so this list is empty for them
  // and no range is offered.
  const points = marks.filter(({ categoryIndex }) => categoryIndex !== undefined);
  const revert = context.act("revertColor");
  const pattern: SwatchMenuOptions["pattern"] = {
    current: marks[0] && ownSettings(context.spec, marks[0])?.pattern,
    apply: (spec, kind) => patchMarks(spec, context.table, marks, () => ({ pattern: kind })),
  };
  // The shares are worked out once for all points and then looked up by position. That holds
  // because patchMarks passes the index within the very list it was given, so both calls must get
  // the same points.
  const ramp: SwatchMenuOptions["ramp"] = (spec, low, high) => {
    const shares = rampShares(context.table, points);
    patchMarks(spec, context.table, points, (_, index) => ({
      color: mixColor(low, high, shares[index]),
      pattern: undefined,
    }));
  };
  return {
    // A plain colour takes the place of a pattern, so both are set in one patch. The ramp above
    // does the same.
    apply: (spec, color) => patchMarks(spec, context.table, marks, () => ({ color, pattern: undefined })),
    pattern: takesPatterns(context) ? pattern : undefined,
    ramp: points.length > 1 ? ramp : undefined,
    revert: standsForSeries(context) ? undefined : { disabled: !revert, run: () => revert?.run() },
  };
});

/** Only bars and slices are drawn with a pattern. */
function takesPatterns({ spec, type, seriesId = "" }: BarContext): boolean {
  // A combined chart can draw single series as lines, so the shape of the series is checked
  // besides the type of the chart.
  return (isBarType(spec) || type === "mekko" || type === "donut") && seriesShape(spec, seriesId) !== "line";
}

/** Makes a swatch item one for the colour of a border, which can be removed. */
export function borderSwatchItem(
  swatch: (context: BarContext) => string,
  apply: (spec: ChartSpec, context: BarContext, color: string) => void,
  remove: (context: BarContext) => void,
): FormatBarItem {
  // Here apply runs inside the write of swatchMenu and gets its draft, whereas remove gets only
  // the context and must open a write of its own.
  const item = swatchItem("border", "Border colour", 0, swatch, (context, current) => ({
    apply: (spec, color) => apply(spec, context, color),
    revert: {
      label: "No border",
      icon: closeIcon,
      disabled: current === "transparent",
      run: () => remove(context),
    },
  }));
  return { ...item, ring: true };
}

/**
 * A colour alone would not show on a mark without a border, so a width of 1 comes with it when the
 * drawn width is unset or 0. A mark with a width of 3 keeps its 3.
 */
export const borderColorItem: FormatBarItem = {
  ...borderSwatchItem(
    borderSwatchColor,
    (spec, context, color) =>
      patchOutlines(spec, context, (mark) => ({
        color,
        ...(!drawnOutline(spec, mark).width && { width: 1 }),
      })),
    removeBorder,
  ),
  when: bordersApply,
};

export const borderWeightItem: FormatBarItem = {
  ...menuItem("border-weight", "Border weight", "lineStyle", 0, borderWeightMenu),
  when: bordersApply,
};

/**
 * With no series in the selection, the type of the chart alone decides. With one, a series drawn
 * as a line is left out.
 */
function bordersApply({ spec, type, seriesId }: BarContext): boolean {
  if (type === "gantt") return true;
  const hasAreas = isBarType(spec) || ["mekko", "donut", "bubble"].includes(type);
  return hasAreas && (seriesId === undefined || seriesShape(spec, seriesId) !== "line");
}

function borderSwatchColor(context: BarContext): string {
  // A missing width counts as 1 on a Gantt chart and as 0 elsewhere. An outline with a colour but
  // no width therefore gives the chip its colour on a Gantt bar and "transparent" on a column.
  const { color, width = context.type === "gantt" ? 1 : 0 } = firstOutline(context);
  return color && width > 0 ? borderInk(context.chart.ground(), color) : "transparent";
}

function borderWeightMenu(context: BarContext): BarMenu {
  const outline = firstOutline(context);
  // A width without a colour counts as no border, so a stored width of 2 with no colour ticks "No
  // border".
  const current = outline.color ? (outline.width ?? 0) : 0;
  // The fallback colour is chosen mark by mark: one that already has a border colour, its own or
  // its series', keeps it, and only the others get LINE_INK.
  const setWidth = (width: number) =>
    context.write((spec) =>
      patchOutlines(spec, context, (mark) => ({
        width,
        color: drawnOutline(spec, mark).color ?? LINE_INK,
      })),
    );
  // Only the dash is patched here, with no width or colour to make a border appear. That is why
  // the dashes are disabled below while the current weight is 0.
  const dashes = dashChoices(outline.dash, (dash) =>
    context.write((spec) => patchOutlines(spec, context, () => ({ dash }))),
  );
  return {
    entries: [
      { label: "No border", icon: closeIcon, checked: current === 0, run: () => removeBorder(context) },
      { sep: true },
      ...choices(BORDER_WEIGHTS, current, setWidth),
      { sep: true },
      ...dashes.map((entry) => (current > 0 ? entry : { ...entry, checked: false, disabled: true })),
    ],
  };
}

/** If the series has a border, a point without one needs a stored width of 0. */
function removeBorder(context: BarContext) {
  // Example: in a series with a width of 2, removing the border of one point stores a width of 0
  // there, which hides the inherited 2 in drawnOutline. Without a series width there is nothing to
  // hide, so the width is unset. For a whole series it is unset too.
  context.write((spec) =>
    patchOutlines(spec, context, ({ seriesId, categoryIndex }) => ({
      color: undefined,
      width: categoryIndex !== undefined && spec.series?.[seriesId]?.outline?.width ? 0 : undefined,
    })),
  );
}

/** A line has one look, whichever of its points is selected. */
const standsForSeries = ({ whole, kind }: BarContext) => whole || kind === "line";

/** If the first selected part represents its whole series, so do all. */
function selectedMarks(context: BarContext): Mark[] {
  // Targets without a series are dropped. Several points of one line come out as equal marks of
  // the same series, so callers must cope with duplicates.
  const { targets } = context;
  const whole = standsForSeries(context);
  return targets.flatMap(({ seriesId, categoryIndex }) =>
    seriesId === undefined ? [] : [{ seriesId, categoryIndex: whole ? undefined : categoryIndex }],
  );
}

/**
 * Reads only what is stored for the mark itself. For a point, nothing of its series is mixed in;
 * drawnOutline does that.
 */
function ownSettings(spec: ChartSpec, { seriesId, categoryIndex }: Mark) {
  return categoryIndex === undefined
    ? spec.series?.[seriesId]
    : spec.points?.[pointKey(seriesId, categoryIndex)];
}

/**
 * Merges key by key, with the point over its series: a point that stores only a dash still takes
 * colour and width from the series. For a whole series both halves are the same outline.
 */
function drawnOutline(spec: ChartSpec, mark: Mark): LineStyle {
  return { ...spec.series?.[mark.seriesId]?.outline, ...ownSettings(spec, mark)?.outline };
}

/**
 * Only the targets are cut to one. The kind and the whole flag stay, so the first mark is resolved
 * just as it is in the full selection. Without a mark the result is an empty outline.
 */
function firstOutline(context: BarContext): LineStyle {
  const [first] = selectedMarks({ ...context, targets: context.targets.slice(0, 1) });
  return first ? drawnOutline(context.spec, first) : {};
}

/**
 * The patch is laid over the mark's own outline and not over the drawn one. Otherwise the values
 * inherited from the series would be copied into each point and no longer follow it.
 */
function patchOutlines(spec: ChartSpec, context: BarContext, patchOf: (mark: Mark) => LineStyle) {
  patchMarks(spec, context.table, selectedMarks(context), (mark) => ({
    outline: patched(ownSettings(spec, mark)?.outline, patchOf(mark)),
  }));
}

/**
 * Whole series are patched at once inside the loop, while the patches of points are collected and
 * written together afterwards. The index given to patchOf counts all marks, series included.
 */
function patchMarks(
  spec: ChartSpec,
  table: Table,
  marks: readonly Mark[],
  patchOf: (mark: Mark, index: number) => MarkPatch,
) {
  const pointPatches = marks.flatMap((mark, index) => {
    const patch = patchOf(mark, index);
    if (mark.categoryIndex === undefined) {
      patchSeriesSpec(spec, mark.seriesId, patch);
      return [];
    }
    // The key fill is added only if there is a colour, so a patch for just an outline or a pattern
    // carries no fill at all.
    const { color, ...others } = patch;
    return [
      [pointKey(mark.seriesId, mark.categoryIndex), { ...others, ...(color && { fill: color }) }] as const,
    ];
  });
  patchPointSpecs(spec, pointPatches);
  // The looks are shared only after all patches are in the spec, with the keys of the changed
  // points. The set of series ids makes this run once per series, however many of its points are
  // selected.
  const changed = new Set(pointPatches.map(([key]) => key));
  for (const id of new Set(marks.map(({ seriesId }) => seriesId)))
    shareLooksWithSeries(spec, table, id, changed);
}

/** 0 for the lowest value to 1 for the highest. If all values are equal, the marks are ranked by their order. */
function rampShares(table: Table, points: readonly Mark[]): number[] {
  // Values are found by series id, since the points can come from several series, and the range
  // spans them all. Values of 10, 20 and 40 give 0, 1/3 and 1.
  const rows = new Map(table.series.map(({ id }, row) => [id, table.values[row]]));
  const cells = points.map(({ seriesId, categoryIndex = 0 }) => rows.get(seriesId)?.[categoryIndex]);
  const values = cells.map(Number);
  const [low, high] = [Math.min(...values), Math.max(...values)];
  // One cell that is not numeric puts all points on the ranking by order, as does a range of zero.
  // Three such points get 0, 0.5 and 1. The ranking divides by the count less one, so it needs at
  // least two points, which colorItem ensures before it offers a range.
  const hasRange = cells.every(isNumericCell) && high > low;
  return values.map((value, index) =>
    hasRange ? (value - low) / (high - low) : index / (values.length - 1),
  );
}
