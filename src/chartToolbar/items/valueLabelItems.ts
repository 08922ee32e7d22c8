// The items that show and hide the value labels and totals of what is selected.
import type { BarContext, FormatBarItem, SelectionKind } from "./itemTypes";
import { labelContentEntries } from "./labelContent";
import { isTickSelected, selectedValues } from "./selectionKinds";
import { checkedIf } from "./shared";
import {
  allRefsShown,
  applyValueLabels,
  isSaidByTotal,
  totalLabelRefs,
  type ValueLabelRef,
  valueLabelRefs,
} from "./valueLabels";

interface ValueLabelScope {
  /** The name of these labels in the item's title. */
  label: string;
  /**
   * Empty where value labels don't apply, which hides the item.
   */
  refs: readonly ValueLabelRef[];
}

const MARK_KINDS: readonly SelectionKind[] = ["segment", "line", "slice", "point"];

/** Cached, as items need their scope several times in one refresh and thousands of points may be selected. */
const scopes = new WeakMap<BarContext, ValueLabelScope>();

export function valuesItem(group: number, title = "Values"): FormatBarItem {
  // Goes through the cache, so visibility, title and menu work on the same refs.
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
      // The whole label is lowercased, names included: "Series Sales" gives "Values - show on
      // series sales" while its labels are hidden.
      return `${title} - ${allRefsShown(context.spec, refs) ? "hide" : "show"} on ${label.toLowerCase()}`;
    },
    menu(context) {
      const refs = refsOf(context);
      const isShown = allRefsShown(context.spec, refs);
      const entries = labelContentEntries(
        context,
        refs.map(({ key }) => key),
      ).map((entry) => ({
        ...entry,
        // Makes the entry's own change first, then shows the labels if they were hidden when the
        // menu was built. Labels that were already shown aren't written again.
        run() {
          entry.run?.();
          if (!isShown) context.write((spec, table) => applyValueLabels(spec, table, refs, true));
        },
      }));
      return { entries: checkedIf(isShown, entries) };
    },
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

/**
 * Counts as pressed only if all the refs are shown. With a mixed selection the first click
 * therefore shows the rest, and the next one hides them all.
 */
function visibilityOf(refsOf: (context: BarContext) => readonly ValueLabelRef[]): Partial<FormatBarItem> {
  const pressed = (context: BarContext) => allRefsShown(context.spec, refsOf(context));
  return {
    pressed,
    // Needed since allRefsShown is false for an empty list, which would otherwise leave a button
    // that does nothing.
    when: (context) => refsOf(context).length > 0,
    run: (context) =>
      context.write((spec, table) => applyValueLabels(spec, table, refsOf(context), !pressed(context))),
  };
}

/**
 * The cache is keyed by the context object and isn't cleared when the spec changes, so a changed
 * chart needs a new context.
 */
function valueLabelScope(context: BarContext): ValueLabelScope {
  const scope = scopes.get(context) ?? findScope(context);
  scopes.set(context, scope);
  return scope;
}

function findScope(context: BarContext): ValueLabelScope {
  const { kind, table, targets, whole, entry, seriesId } = context;
  // A selected tick stands for its whole category, so the labels of all series there are taken.
  if (isTickSelected(context)) {
    const categories = selectedValues(context, "categoryIndex");
    // An unnamed category goes by its position counted from one: index 2 reads "3".
    const name = table.categories[categories[0]] || String(categories[0] + 1);
    const label = categories.length === 1 ? name : `${categories.length} categories`;
    return { label, refs: drawnRefs(context, undefined, categories) };
  }
  const isEntry = kind === "legend" && entry && seriesId !== undefined;
  if (!isEntry && !MARK_KINDS.includes(kind)) return { label: "", refs: [] };
  if (isEntry || whole) return seriesScope(context, selectedValues(context, "seriesId"));
  // Targets without both a series and a category have no value label and are skipped.
  const refs = targets.flatMap(({ seriesId: id, categoryIndex: index }) =>
    id === undefined || index === undefined ? [] : drawnRefs(context, [id], [index]),
  );
  return { label: refs.length === 1 ? "This label" : `${refs.length} labels`, refs };
}

/**
 * Leaves out labels whose number the column's total already shows, so they are neither counted nor
 * switched.
 */
function drawnRefs(
  { spec, table }: BarContext,
  ...cells: [seriesIds?: readonly string[], categories?: readonly number[]]
) {
  return valueLabelRefs(spec, table, ...cells).filter((ref) => !isSaidByTotal(spec, table, ref));
}

/**
 * Unlike drawnRefs, this keeps the labels that a total stands in for. hideLabels uses the series'
 * own switch only when given every label of the series; with some filtered out it would hide the
 * rest one by one.
 */
function seriesScope({ spec, table }: BarContext, ids: readonly string[]): ValueLabelScope {
  const name = table.series.find(({ id }) => id === ids[0])?.name || ids[0];
  return {
    label: ids.length === 1 ? `Series ${name}` : `${ids.length} series`,
    refs: valueLabelRefs(spec, table, ids),
  };
}

/**
 * Totals belong to categories, so ticks and single segments have them, but a series selected as a
 * whole doesn't.
 */
function columnTotalRefs(context: BarContext): ValueLabelRef[] {
  const { kind, spec, table, whole } = context;
  if (!isTickSelected(context) && (kind !== "segment" || whole)) return [];
  return totalLabelRefs(spec, table, selectedValues(context, "categoryIndex"));
}
