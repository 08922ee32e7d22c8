// The items that show and hide the value labels and totals of what is selected.
import type { BarContext, FormatBarItem, SelectionKind } from "./itemTypes";
import { labelContentEntries } from "./labelContent";
import { isTickSelected } from "./selectionKinds";
import {
  allRefsShown,
  applyValueLabels,
  totalLabelRefs,
  type ValueLabelRef,
  valueLabelRefs,
} from "./valueLabels";

interface ValueLabelScope {
  /** The name of these labels in the item's title. */
  label: string;
  refs: readonly ValueLabelRef[];
}

const MARK_KINDS: readonly SelectionKind[] = ["segment", "line", "slice", "point"];

/** Cached, as items need their scope several times in one refresh and thousands of points may be selected. */
const scopes = new WeakMap<BarContext, ValueLabelScope>();

export function valuesItem(group: number, title = "Values"): FormatBarItem {
  const refsOf = (context: BarContext) => valueLabelScope(context).refs;
  return {
    ...visibilityOf(refsOf),
    key: "values",
    title,
    group,
    kind: "split",
    icon: "values",
    titleOf(context) {
      const { label, refs } = valueLabelScope(context);
      return `${title} - ${allRefsShown(context.spec, refs) ? "hide" : "show"} on ${label.toLowerCase()}`;
    },
    menu: (context) => ({
      entries: labelContentEntries(
        context,
        refsOf(context).map(({ key }) => key),
      ),
    }),
  };
}

export function columnTotalItem(group: number): FormatBarItem {
  return {
    ...visibilityOf(columnTotalRefs),
    key: "column-total",
    title: "Show the column total",
    titleOf: (context) =>
      allRefsShown(context.spec, columnTotalRefs(context)) ? "Hide the column total" : undefined,
    group,
    kind: "toggle",
    icon: "totals",
  };
}

function visibilityOf(refsOf: (context: BarContext) => readonly ValueLabelRef[]): Partial<FormatBarItem> {
  const pressed = (context: BarContext) => allRefsShown(context.spec, refsOf(context));
  return {
    pressed,
    when: (context) => refsOf(context).length > 0,
    run: (context) =>
      context.write((spec, table) => applyValueLabels(spec, table, refsOf(context), !pressed(context))),
  };
}

function valueLabelScope(context: BarContext): ValueLabelScope {
  const scope = scopes.get(context) ?? findScope(context);
  scopes.set(context, scope);
  return scope;
}

function findScope(context: BarContext): ValueLabelScope {
  const { kind, spec, table, targets, whole, entry, seriesId, categoryIndex = 0 } = context;
  if (isTickSelected(context)) {
    const label = table.categories[categoryIndex] || String(categoryIndex + 1);
    return { label, refs: valueLabelRefs(spec, table, undefined, [categoryIndex]) };
  }
  if (kind === "legend" && entry && seriesId !== undefined) return seriesScope(context, [seriesId]);
  if (!MARK_KINDS.includes(kind)) return { label: "", refs: [] };
  if (whole) return seriesScope(context, [...new Set(targets.flatMap((target) => target.seriesId ?? []))]);
  const refs = targets.flatMap(({ seriesId: id, categoryIndex: index }) =>
    id === undefined || index === undefined ? [] : valueLabelRefs(spec, table, [id], [index]),
  );
  return { label: refs.length === 1 ? "This label" : `${refs.length} labels`, refs };
}

function seriesScope({ spec, table }: BarContext, ids: readonly string[]): ValueLabelScope {
  const name = table.series.find(({ id }) => id === ids[0])?.name || ids[0];
  return {
    label: ids.length === 1 ? `Series ${name}` : `${ids.length} series`,
    refs: valueLabelRefs(spec, table, ids),
  };
}

function columnTotalRefs(context: BarContext): ValueLabelRef[] {
  const { kind, spec, table, targets, whole, categoryIndex = 0 } = context;
  if (isTickSelected(context)) return totalLabelRefs(spec, table, [categoryIndex]);
  if (kind !== "segment" || whole) return [];
  return totalLabelRefs(
    spec,
    table,
    targets.flatMap((target) => target.categoryIndex ?? []),
  );
}
