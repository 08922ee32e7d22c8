// The items that add an annotation at the selected category, and those for a selected annotation.

import { defaultTrendlineStyle } from "../../chart/annotations/trendlines";
import { isLabelledAnnotation } from "../../kernel/model/annotationSpec";
import type { Annotation, AnnotationType, ChangeMode, LineStyle } from "../../kernel/model/chartModel";
import { seriesColor } from "../../kernel/model/palette";
import { setOrRemove } from "../../kernel/model/specOverrides";
import type { BarIcon } from "../bar/icons";
import { editorAccentColors } from "../colors/colorOptions";
import type { FocusedActionId, SpanningTool } from "../host";
import type { BarContext, BarMenu, FormatBarItem } from "./itemTypes";
import { labelContentEntries } from "./labelContent";
import { numberFormatItems } from "./numberFormat";
import {
  actionItem,
  cannotDelete,
  choices,
  deleteItem,
  lineStyleItem,
  menuItem,
  moreItem,
  patched,
} from "./shared";

type AnnotationOf<Type extends AnnotationType> = Extract<Annotation, { type: Type }>;

const MODES = [
  ["Absolute", "abs", "showAbsolute"],
  ["Percent", "pct", "showPercent"],
] as const;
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
  const actionOf = ({ act }: BarContext) => actions.map((id) => act(id)).find(Boolean);
  return {
    ...actionItem(key, title, icon, 3, (context) => actionOf(context)?.run()),
    single: true,
    when: ({ categoryIndex }) => categoryIndex !== undefined,
    disabled: (context) => !actionOf(context),
  };
}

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
  const isOfType = (each: Annotation): each is AnnotationOf<Type> => types.some((type) => type === each.type);
  return annotation && isOfType(annotation) ? annotation : undefined;
}

/** Does nothing if the selected annotation was deleted, or has another type by now. */
function writeAnnotation<Type extends AnnotationType>(
  { write, annoIndex = -1 }: BarContext,
  types: readonly Type[],
  change: (annotation: AnnotationOf<Type>) => void,
) {
  write((spec) => {
    const annotation = annotationOf(spec.annotations?.[annoIndex], types);
    if (annotation) change(annotation);
  });
}

function modeItem(title: string): FormatBarItem {
  const types = ["delta", "level"] as const;
  const modeOf = ({ anno }: BarContext): ChangeMode => annotationOf(anno, types)?.mode ?? "pct";
  const menu = (context: BarContext) => ({
    entries: choices(MODES, modeOf(context), (mode) =>
      writeAnnotation(context, types, (annotation) => Object.assign(annotation, { mode })),
    ),
  });
  return {
    ...menuItem("show-as", title, "showAbsolute", 0, menu),
    iconOf: (context) => (modeOf(context) === "pct" ? "showPercent" : undefined),
  };
}

const labelItem: FormatBarItem = {
  key: "label",
  title: "Label",
  kind: "toggle",
  group: 1,
  icon: "labelContent",
  pressed: ({ anno }) => anno?.label?.visible !== false,
  run: ({ write, annoIndex = -1 }) =>
    write(({ annotations }) => {
      const annotation = annotations?.[annoIndex];
      if (!annotation || !isLabelledAnnotation(annotation)) return;
      annotation.label = { ...annotation.label, visible: annotation.label?.visible === false };
    }),
};

const labelSplitItem: FormatBarItem = {
  ...labelItem,
  kind: "split",
  menu: (context) => ({ entries: labelContentEntries(context, []) }),
};

const dashItem = lineStyleItem(2, shownLine, (spec, dash, context) => {
  const annotation = spec.annotations?.[context.annoIndex ?? -1];
  if (annotation) setOrRemove(annotation, "line", patched(shownLine(context), { dash }));
});

/** A trendline without a style of its own is dashed, in the colour of its series. */
function shownLine({ anno, spec, table }: BarContext): LineStyle | undefined {
  if (anno?.type !== "trendline" || anno.line) return anno?.line;
  return defaultTrendlineStyle(seriesColor(spec, table, anno.seriesId, editorAccentColors()));
}

const sourceOf = ({ anno }: BarContext) => annotationOf(anno, ["refLine"])?.source;

const sourceItem: FormatBarItem = {
  ...menuItem("source", "Value from", undefined, 0, (context) => ({
    entries: choices(SOURCES, sourceOf(context), (source) =>
      writeAnnotation(context, ["refLine"], (line) => setOrRemove(line, "source", source)),
    ),
  })),
  text: (context) => SOURCES.find(([, source]) => source === sourceOf(context))?.[0] ?? "Fixed",
};

function cutMenu(context: BarContext): BarMenu {
  const { anno, annoIndex = -1, chart } = context;
  const pick = (style: "slash" | "wave") => {
    const range = chart.axisBreakRangeForStyle(annoIndex, style);
    writeAnnotation(context, ["axisBreak"], (axisBreak) => {
      axisBreak.style = style;
      if (!range) return;
      Object.assign(axisBreak, { from: range.from, to: range.to });
      if (range.gap === undefined) delete axisBreak.gap;
    });
  };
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
    run: (context) =>
      writeAnnotation(context, ["trendline"], (line) => setOrRemove(line, field, !line[field])),
  };
}
