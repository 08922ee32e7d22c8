/*
 * Builds the sort menu for the categories of a chart and, where a stacked segment is selected, for
 * the segments too. Sort orders are written to the spec, while single moves go through the
 * context's move callback. Entries that can go stale while the menu stays open carry a live
 * function, which works out their state anew. A move is offered when the selection comes down to
 * one category or one series; otherwise the index is missing and moveEntries adds nothing.
 */
import type { CategoryOrder } from "../../kernel/model/chartModel";
import { setCategoryOrder, supportsCategoryOrder } from "../../kernel/values/categoryOrder";
import { type BarIcon, dataTableIcon } from "../bar/icons";
import type { BarContext, BarMenuEntry, BarMenuOption, FormatBarItem } from "./itemTypes";
import { selectedValues } from "./selectionKinds";
import { menuItem } from "./shared";

type OrderChoice = readonly [label: string, order: CategoryOrder, icon: BarIcon];

const SLICE_ORDERS: readonly OrderChoice[] = [
  ["Sheet order clockwise", "sheet", dataTableIcon],
  ["Sheet order counterclockwise", "reverse", dataTableIcon],
  ["Ascending clockwise", "ascending", "sortCategoriesAsc"],
  ["Descending clockwise", "descending", "sortCategoriesDesc"],
];

const CATEGORY_ORDERS: readonly OrderChoice[] = [
  ["High to low", "descending", "sortCategoriesDesc"],
  ["Low to high", "ascending", "sortCategoriesAsc"],
  ["Sheet order", "sheet", dataTableIcon],
];

export const sortItem: FormatBarItem = {
  ...menuItem("sort", "Sort", "sortCategoriesDesc", 2, (context) => ({ entries: sortEntries(context) })),
  when: ({ type }) => supportsCategoryOrder(type),
};

function sortEntries(context: BarContext): BarMenuEntry[] {
  const { type, kind, table, spec } = context;
  // Slices get orders with a direction and no single moves.
  if (type === "donut") return [{ heading: "Slices" }, ...orderEntries(context, SLICE_ORDERS)];
  const entries: BarMenuEntry[] = [
    { heading: "Categories" },
    ...orderEntries(context, CATEGORY_ORDERS),
    ...moveEntries(context, "category", onlySelected(context, "categoryIndex"), table.categories.length, -1),
  ];
  // The segments of a clustered bar stand side by side, so there is no stack to sort.
  if (kind !== "segment" || type === "clusteredBar") return entries;
  const seriesId = onlySelected(context, "seriesId");
  // Gives -1 when no single series is selected, which leaves out the move entries but keeps the
  // two sorts.
  const seriesIndex = table.series.findIndex(({ id }) => id === seriesId);
  // With the first series at the bottom, a higher index lies higher, so moving up adds one;
  // otherwise it subtracts one.
  const up = spec.stackOrder === "firstAtBottom" ? 1 : -1;
  return [
    ...entries,
    { sep: true },
    { heading: "Segments" },
    segmentSortEntry(context, "High to low", "sortSegmentsDesc"),
    segmentSortEntry(context, "Low to high", "sortSegmentsAsc"),
    ...moveEntries(context, "segment", seriesIndex, table.series.length, up),
  ];
}

function orderEntries({ chart, write }: BarContext, orders: readonly OrderChoice[]): BarMenuOption[] {
  return orders.map(([label, order, icon]) => {
    // Moving a category by hand ends the sorting, while the menu stays open.
    const live = () => ({ checked: (chart.getModel().spec.categoryOrder ?? "sheet") === order });
    return {
      label,
      icon,
      ...live(),
      live,
      // Works from the sheet's table, not from the table in the context.
      run: () => write((spec) => setCategoryOrder(chart.getSheetTable(), spec, order)),
    };
  });
}

function segmentSortEntry(
  { chart, act }: BarContext,
  label: string,
  action: "sortSegmentsDesc" | "sortSegmentsAsc",
): BarMenuOption {
  // Looked up again, since the category may have been moved while the menu was open.
  const run = () =>
    chart
      .focusedActions()
      .find(({ id }) => id === action)
      ?.run();
  // Disabled is settled when the menu is built. If the action is gone by the time of the click,
  // run does nothing.
  return { label, icon: action, disabled: !act(action), run };
}

/** A move concerns one category or series. It isn't offered while parts of several are selected. */
function onlySelected<Field extends "categoryIndex" | "seriesId">(context: BarContext, field: Field) {
  const values = selectedValues(context, field);
  return values.length === 1 ? values[0] : undefined;
}

/** The menu stays open, so that a move can be repeated. Empty without an index. */
function moveEntries(
  { move }: BarContext,
  what: "category" | "segment",
  start = -1,
  count: number,
  up: number,
): BarMenuOption[] {
  // An undefined start takes the default of -1 and ends here as well.
  if (!move || start < 0) return [];
  // Shared by both entries and advanced by hand, because the context keeps the state from when the
  // menu was opened. With three categories, start 1 and up -1, one move up gives index 0: "up" is
  // then disabled and "down" still works.
  let index = start;
  const entry = (label: string, icon: BarIcon, step: number): BarMenuOption => {
    const live = () => ({ disabled: index + step < 0 || index + step >= count });
    const run = () => {
      move(what, step);
      index += step;
    };
    return { label, icon, keepOpen: true, ...live(), live, run };
  };
  return [entry("Move one up", "arrowUp", up), entry("Move one down", "arrowDown", -up)];
}
