// The name of the selection on the pill above the bar.
import { isScatterLike } from "../../kernel/values/pointTable";
import type { BarContext, SelectionKind } from "../items/itemTypes";
import { isTickSelected, selectionColor } from "../items/selectionKinds";

export interface PillText {
  text: string;
  /** The colour of the one series that is selected. */
  dot?: string;
}

/**
 * Names for kinds that need no details from the context. A kind that is neither here nor in the
 * switch of pillWords reads "Element".
 */
const FIXED_NAMES: Partial<Record<SelectionKind, string>> = {
  frame: "Chart",
  harvey: "Harvey ball",
  ganttScale: "Scale row",
  axisTitle: "Axis title",
  delta: "Delta",
  cagr: "CAGR",
  level: "Level",
  refLine: "Reference line",
  axisBreak: "Axis break",
  connector: "Connector",
  trendline: "Trendline",
};
const CAPTION_NAMES = { title: "Title", subtitle: "Subtitle", footnote: "Footnote" } as const;
/**
 * Kinds that belong to a series, and so can show its colour.
 */
const KINDS_WITH_DOT: readonly SelectionKind[] = [
  "segment",
  "line",
  "point",
  "segLabel",
  "pointLabel",
  "legend",
];

/**
 * Joins the words as "head · tail": "Segment", "Sales" and "Q1" give "Segment · Sales Q1".
 */
export function selectionPillText(context: BarContext): PillText {
  const { kind, seriesId, targets } = context;
  // With no targets this holds as soon as there is a series id.
  const isOneSeries = seriesId !== undefined && targets.every((target) => target.seriesId === seriesId);
  const [head, ...tail] = pillWords(context, isOneSeries);
  // Empty parts are dropped twice, within the tail and then for the tail as a whole, so a missing
  // name leaves neither a double space nor a dangling dot.
  return {
    text: [head, tail.filter(Boolean).join(" ")].filter(Boolean).join(" · "),
    dot: isOneSeries && KINDS_WITH_DOT.includes(kind) ? selectionColor(context) : undefined,
  };
}

/** The head, then the parts of the tail. */
function pillWords(context: BarContext, isOneSeries: boolean): string[] {
  const { kind, table, type, seriesId = "", categoryIndex = -1, count, whole, axis } = context;
  // A series with an empty name, or one that isn't in the table, goes by its id.
  const series = table.series.find(({ id }) => id === seriesId)?.name || seriesId;
  // An index of -1, or one past the end, finds no category and gives an empty word, which is
  // dropped later.
  const category = isScatterLike(type) ? "" : (table.categories[categoryIndex] ?? "");
  // Empty when the selection spans several series: "3 segments" instead of "3 segments · Sales".
  const sharedSeries = isOneSeries ? series : "";
  const isMany = count > 1;
  switch (kind) {
    case "segment":
      // Tested before the count, since a whole series may have many segments and should still read
      // "Series · Sales".
      if (whole) return ["Series", series];
      return isMany ? [`${count} segments`, sharedSeries] : ["Segment", series, category];
    case "line":
      return whole ? ["Line", series] : ["Point", series, category];
    case "point":
      return isMany ? [`${count} points`] : ["Point", series];
    case "slice":
      // A donut's slices are its series, over one category without a name.
      return isMany ? [`${count} slices`] : ["Slice", category || series];
    case "sliceName":
      return [isMany ? `${count} slice names` : "Slice name"];
    case "agendaItem":
      return [isMany ? `${count} agenda items` : "Agenda item"];
    case "gantt":
      return [isMany ? `${count} Gantt items` : "Gantt item"];
    case "segLabel":
    case "pointLabel":
      return isMany ? ["Labels", sharedSeries] : ["Label", series, category];
    case "totalLabel":
      return isMany ? ["Totals"] : ["Total", category];
    case "catAxis":
      // One selected tick is named by its category; otherwise the pill names the axis.
      return isTickSelected(context) ? ["Category", category] : ["Category axis"];
    case "valAxis":
      if (axis === "y2") return ["Secondary axis"];
      // On a scatter-like chart the axis goes by its letter, so "x" reads "X axis".
      return [isScatterLike(type) ? `${axis.toUpperCase()} axis` : "Value axis"];
    case "legend":
      return context.entry ? ["Legend entry", series] : ["Legend"];
    case "caption":
      return [context.caption ? CAPTION_NAMES[context.caption] : "Text"];
    case "mixed":
      return [`${count} elements`];
    default:
      return [FIXED_NAMES[kind] ?? "Element"];
  }
}
