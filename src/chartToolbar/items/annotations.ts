// The items that add an annotation at the selected category, and those for a selected annotation.

import { defaultTrendlineStyle } from "../../chart/annotations/trendlines";
import { isLabelledAnnotation } from "../../kernel/model/annotationSpec";
import type { Annotation, AnnotationType, ChangeMode, LineStyle } from "../../kernel/model/chartModel";
import { seriesColor } from "../../kernel/model/palette";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { refLineValue } from "../../kernel/values/annotationValues";
import type { BarIcon } from "../bar/icons";
import { editorAccentColors } from "../colors/colorOptions";
import type { FocusedActionId, SpanningTool } from "../host";
import type { BarContext, BarMenu, FormatBarItem } from "./itemTypes";
import { labelContentEntries } from "./labelContent";
import { numberFormatItems } from "./numberFormat";
import { selectedAnnotations } from "./selectedAnnotations";
import { selectedValues } from "./selectionKinds";
import {
  actionItem,
  cannotDelete,
  checkedIf,
  choices,
  deleteItem,
  lineStyleItem,
  menuItem,
  moreItem,
  patched,
} from "./shared";

/**
 * Narrows the union by its `type` tag, so that `change` callbacks can use fields such as `mode` or
 * `source` without casts.
 */
type AnnotationOf<Type extends AnnotationType> = Extract<Annotation, { type: Type }>;

const MODES = [
  ["Absolute", "abs", "showAbsolute"],
  ["Percent", "pct", "showPercent"],
] as const;
/**
 * "Fixed" stands for a line without a `source`, which is why its value is undefined.
 */
const SOURCES = [
  ["Fixed", undefined],
  ["Mean", "mean"],
  ["Median", "median"],
] as const;
const CUT_STYLES = [
  ["Slanted", "slash"],
  ["Wavy", "wave"],
] as const;

export function addAnnotationItems(): FormatBarItem[] {
  return [
    spanningItem("add-cagr", "Add CAGR", "cagr", "addCagr"),
    spanningItem("add-delta", "Add delta", "delta", "addDelta"),
    spanningItem("add-level", "Add level", "level", "addLevel"),
    addItem("add-ref-line", "Add reference line", "refLine", ["addRefLine", "addMeanLine"]),
    addItem("add-break", "Add axis break", "axisBreak", ["addBreak"]),
  ];
}

/**
 * Functions, not arrays: `labelItem`, `dashItem` and `sourceItem` are constants declared further
 * down, and reading them while this record is built would throw. The record type demands an entry
 * for each annotation type.
 */
export const ANNOTATION_ITEMS: Readonly<Record<AnnotationType, () => FormatBarItem[]>> = {
  delta: () => [
    modeItem("Show as"),
    labelSplitItem,
    dashItem,
    ...numberFormatItems(2),
    deleteItem(3),
    moreItem(4),
  ],
  cagr: () => [labelItem, ...numberFormatItems(1), dashItem, deleteItem(3), moreItem(4)],
  level: () => [
    modeItem("Reads as"),
    labelSplitItem,
    ...numberFormatItems(1),
    dashItem,
    deleteItem(3),
    moreItem(4),
  ],
  refLine: () => [sourceItem, labelItem, dashItem, ...numberFormatItems(2), deleteItem(3), moreItem(4)],
  axisBreak: () => [menuItem("cut", "Cut mark", "axisBreak", 0, cutMenu), deleteItem(1), moreItem(2)],
  // A waterfall's automatic connector is no annotation and has nothing to set; no connector is drawn with a label.
  connector: () => [
    { ...dashItem, disabled: ({ anno }) => !anno },
    { ...deleteItem(2), disabled: cannotDelete },
    moreItem(3),
  ],
  trendline: () => [
    trendTextItem("equation", "Equation", "y = ax", "equation"),
    trendTextItem("r2", "R²", "R²", "rSquared"),
    dashItem,
    deleteItem(3),
    moreItem(4),
  ],
};

/** Runs the first of the editor's actions that is on offer. */
function addItem(
  key: string,
  title: string,
  icon: BarIcon,
  actions: readonly FocusedActionId[],
): FormatBarItem {
  // The order of `actions` is the order of preference: a reference line is added by "addRefLine"
  // if that is on offer, otherwise by "addMeanLine". Running and disabling both look the action up
  // themselves, so they follow the current context.
  const actionOf = ({ act }: BarContext) => actions.map((id) => act(id)).find(Boolean);
  return {
    ...actionItem(key, title, icon, 3, (context) => actionOf(context)?.run()),
    single: true,
    // Compared with undefined because the first category has the index 0.
    when: ({ categoryIndex }) => categoryIndex !== undefined,
    disabled: (context) => !actionOf(context),
  };
}

/**
 * The button runs the action `add`, and the menu entry the one with "To" at the end: "addCagr" and
 * "addCagrTo". Each is disabled by itself when its action isn't on offer.
 */
function spanningItem(key: string, title: string, icon: BarIcon, add: `add${SpanningTool}`): FormatBarItem {
  return {
    ...addItem(key, title, icon, [add]),
    kind: "split",
    menu({ act }) {
      const action = act(`${add}To`);
      return { entries: [{ label: "To another bar…", disabled: !action, run: () => action?.run() }] };
    },
  };
}

function annotationOf<Type extends AnnotationType>(
  annotation: Annotation | undefined,
  types: readonly Type[],
): AnnotationOf<Type> | undefined {
  // `some` compares one by one because `includes` on a list of `Type` wouldn't accept the wider
  // `AnnotationType`.
  const isOfType = (each: Annotation): each is AnnotationOf<Type> => types.some((type) => type === each.type);
  return annotation && isOfType(annotation) ? annotation : undefined;
}

/** Leaves out what has another type by now. */
function writeAnnotations<Type extends AnnotationType>(
  context: BarContext,
  types: readonly Type[],
  change: (annotation: AnnotationOf<Type>) => void,
) {
  // Looks the annotations up in the spec that `write` hands over. `context.anno` is only for
  // reading the state to show, and changing it here would bypass the write.
  context.write((spec) => {
    for (const each of selectedAnnotations(spec, context)) {
      const annotation = annotationOf(each, types);
      if (annotation) change(annotation);
    }
  });
}

function modeItem(title: string): FormatBarItem {
  const types = ["delta", "level"] as const;
  // An annotation without a mode counts as "pct", which also covers a missing one or one of
  // another type.
  const modeOf = ({ anno }: BarContext): ChangeMode => annotationOf(anno, types)?.mode ?? "pct";
  const menu = (context: BarContext) => ({
    entries: choices(MODES, modeOf(context), (mode) =>
      writeAnnotations(context, types, (annotation) => {
        annotation.mode = mode;
        // A format for percents doesn't suit a difference, nor the other way round.
        delete annotation.label?.format;
      }),
    ),
  });
  return {
    ...menuItem("show-as", title, "showAbsolute", 0, menu),
    iconOf: (context) => (modeOf(context) === "pct" ? "showPercent" : undefined),
  };
}

/**
 * Only an explicit false hides a label. An annotation without label settings counts as shown.
 */
function isLabelShown({ anno }: BarContext): boolean {
  return anno?.label?.visible !== false;
}

const labelItem: FormatBarItem = {
  key: "label",
  title: "Label",
  kind: "toggle",
  group: 1,
  icon: "labelContent",
  pressed: isLabelShown,
  run(context) {
    // Worked out once, from the annotation in the context, so that a mixed selection ends in one
    // state. If that one is shown and another hidden, both are hidden afterwards.
    const visible = !isLabelShown(context);
    context.write((spec) => {
      for (const annotation of selectedAnnotations(spec, context).filter(isLabelledAnnotation)) {
        // The spread keeps the label's other settings, such as its format, for when it is shown
        // again.
        annotation.label = { ...annotation.label, visible };
      }
    });
  },
};

/**
 * The same toggle with a menu for the label's content, for the types whose label can show more
 * than one thing.
 */
const labelSplitItem: FormatBarItem = {
  ...labelItem,
  kind: "split",
  menu: (context) => ({ entries: checkedIf(isLabelShown(context), labelContentEntries(context, [])) }),
};

const dashItem = lineStyleItem(2, shownLine, (spec, dash, context) => {
  for (const anno of selectedAnnotations(spec, context)) {
    // Each annotation starts from its own drawn line, hence the swapped `anno`. A trendline
    // without a line of its own thus gets its default style written out with the new dash, and
    // doesn't lose the colour of its series.
    setOrRemove(anno, "line", patched(shownLine({ ...context, anno }), { dash }));
  }
});

/** A trendline without a style of its own is dashed, in the colour of its series. */
function shownLine({
  anno,
  spec,
  table,
}: Pick<BarContext, "anno" | "spec" | "table">): LineStyle | undefined {
  // Other annotations give their own line or undefined, and so does a missing annotation. Only a
  // trendline without a line gets the default below.
  if (anno?.type !== "trendline" || anno.line) return anno?.line;
  return defaultTrendlineStyle(seriesColor(spec, table, anno.seriesId, editorAccentColors()));
}

const sourceOf = ({ anno }: BarContext) => annotationOf(anno, ["refLine"])?.source;

const sourceItem: FormatBarItem = {
  ...menuItem("source", "Value from", undefined, 0, (context) => ({
    entries: choices(SOURCES, sourceOf(context), (source) =>
      writeAnnotations(context, ["refLine"], (line) => {
        // The value must be taken before `source` changes, since it is worked out from the line as
        // it stands. A line at a mean of 42 that is switched to "Fixed" keeps 42 as its `y`.
        line.y = refLineValue(context.table, context.spec, line);
        setOrRemove(line, "source", source);
      }),
    ),
  })),
  // A line without a source finds "Fixed" in the list by its undefined.
  text: (context) => SOURCES.find(([, source]) => source === sourceOf(context))?.[0] ?? "Fixed",
};

function cutMenu(context: BarContext): BarMenu {
  const { anno, chart, write } = context;
  const pick = (style: "slash" | "wave") => {
    const indexes = selectedValues(context, "annoIndex");
    // The ranges are asked for before the write, while the chart still has the breaks in their old
    // style. They are kept by annotation index, because the write gets a spec in which each break
    // must be found again.
    const ranges = new Map(indexes.map((index) => [index, chart.axisBreakRangeForStyle(index, style)]));
    write((spec) => {
      for (const [index, range] of ranges) {
        const axisBreak = annotationOf(spec.annotations?.[index], ["axisBreak"]);
        // Passes over an index that holds nothing or another type of annotation.
        if (!axisBreak) continue;
        axisBreak.style = style;
        // Without a range the break keeps its `from` and `to`, and just the style changes.
        if (!range) continue;
        Object.assign(axisBreak, { from: range.from, to: range.to });
        if (range.gap === undefined) delete axisBreak.gap;
      }
    });
  };
  // A break without a style is shown as slanted.
  return { entries: choices(CUT_STYLES, annotationOf(anno, ["axisBreak"])?.style ?? "slash", pick) };
}

function trendTextItem(
  key: string,
  title: string,
  text: string,
  field: "equation" | "rSquared",
): FormatBarItem {
  return {
    key,
    title,
    kind: "toggle",
    group: 0,
    text: () => text,
    pressed: ({ anno }) => annotationOf(anno, ["trendline"])?.[field] === true,
    run(context) {
      // Read before the write from the trendline in the context, so all selected trendlines get
      // the same setting. An unset field counts as off, and the first click turns it on.
      const isOn = annotationOf(context.anno, ["trendline"])?.[field];
      writeAnnotations(context, ["trendline"], (line) => setOrRemove(line, field, !isOn));
    },
  };
}
