/*
 * Chooses the panel rows for the parts of an agenda: the whole, its separators, one item or a
 * detail cell. `agendaLayout` switches on the node's type and leaves items to `itemLayout`, which
 * needs the table as well as the spec. Rows depend on the agenda's current style, layout and
 * highlight, so a layout holds only for the model it was made from.
 */
import type { ModelPath } from "../../../chartView/chartViewState";
import type { AgendaSpec, ChartModel } from "../../../kernel/model/chartModel";
import { isEmptyRecord } from "../../../kernel/model/specOverrides";
import type { EditorNode } from "../editorContext";
import {
  type CompactLayout,
  type CompactLayoutItem,
  field,
  lineStyle,
  rowsIf,
  textStyleRows,
} from "./layoutItems";

const ofAgenda = (...keys: string[]) => ["spec", "agenda", ...keys];
const SEPARATORS = ofAgenda("rowSeparators");

/**
 * Edits the same stored `rowSeparators` as `SEPARATOR_ROWS`: among boxes that value is offered as
 * their outline. Only the labels and defaults differ, so a stored line carries over when the style
 * changes.
 */
const BOX_ROWS = [
  field("Box fill", ofAgenda("boxFill")),
  lineStyle("Outline", SEPARATORS, { defaultWidth: 3, defaultColor: "#ffffff", nullIsNone: true }),
  field("Outline color", [...SEPARATORS, "color"]),
];
const SEPARATOR_ROWS = [
  lineStyle("Row separators", SEPARATORS, {
    defaultWidth: 1,
    defaultColor: "rgba(0,0,0,0.12)",
    nullIsNone: true,
  }),
  field("Separator color", [...SEPARATORS, "color"]),
];
/**
 * Pairs of a width and the label of its button, in the order in which the buttons appear.
 */
const SPANS = [
  [2, "Make wide"],
  ["row", "Make full width"],
  [1, "Make normal"],
] as const;

export function agendaLayout({ path, type }: EditorNode, model: ChartModel): CompactLayout | undefined {
  switch (type) {
    case "AgendaSpec": {
      const { style, numbering } = model.spec.agenda ?? {};
      return {
        title: "Agenda",
        main: [
          field("Layout", ofAgenda("layout")),
          field("Numbering", ofAgenda("numbering")),
          field("Style", ofAgenda("style")),
          // Boxes and bullets have no column of numbers for markers to stand in.
          ...rowsIf(style !== "boxes" && numbering !== "bullet", field("Marker", ofAgenda("marker"))),
          ...accentRows(model.spec.agenda),
          ...(style === "boxes" ? BOX_ROWS : SEPARATOR_ROWS),
        ],
      };
    }
    case "AgendaSeparators":
      return {
        title: "Row separators",
        main: [
          ...SEPARATOR_ROWS,
          { kind: "setValue", label: "Remove separators", path: SEPARATORS, value: null },
        ],
      };
    case "AgendaItem":
      return itemLayout(path, model);
    case "AgendaCell":
      return { title: "Agenda detail", main: textStyleRows(["spec", "labels", "points", "style"]) };
    default:
      return undefined;
  }
}

function itemLayout(path: ModelPath, { table, spec: { agenda } }: ChartModel): CompactLayout | undefined {
  // An item is addressed by its place in the table, as in `["table", "series", 0, "name"]`, while
  // its styles, links and spans are keyed by its id. Without an id there is no layout.
  const item = typeof path[2] === "number" ? table.series[path[2]] : undefined;
  if (!item?.id) return undefined;
  // Falls back to the item's own name, so an item without a linked title is offered no reset.
  const deckTitle = agenda?.links?.[item.id]?.deckTitle ?? item.name;
  return {
    title: "Agenda item",
    main: [
      ...(agenda?.layout === "blocks" ? spanButtons(agenda, item.id) : []),
      field("Title", path),
      ...textStyleRows(["spec", "labels", "items", item.id, "style"]),
      ...accentRows(agenda),
      ...rowsIf(agenda?.style === "boxes", ...BOX_ROWS),
      ...rowsIf(deckTitle !== item.name, {
        kind: "setValue",
        label: "Reset to deck title",
        path,
        value: deckTitle,
      }),
    ],
  };
}

/** Among boxes, only a highlighted chapter has the accent. */
function accentRows(agenda: AgendaSpec | undefined): CompactLayoutItem[] {
  // An empty `highlight` has length 0 and hides the row just as a missing one does.
  const isDrawn = agenda?.style !== "boxes" || agenda.highlight?.length;
  return rowsIf(isDrawn, field("Accent color", ofAgenda("accent")));
}

function spanButtons({ span = {} }: AgendaSpec, itemId: string): CompactLayoutItem[] {
  // The write replaces the whole map, so the spans of other items are carried along in `others`.
  const { [itemId]: stored, ...others } = span;
  // A missing span counts as 1, for which "Make normal" is left out. A stored 3 matches none of
  // `SPANS`, so all three buttons are offered.
  const current = stored === "row" || stored > 1 ? stored : 1;
  return SPANS.filter(([width]) => width !== current).map(([width, label]) => {
    // Width 1 is stored as no entry. With a span of `{ S1: 3 }`, making S1 normal leaves an empty
    // map, and the value written is undefined.
    const next = width === 1 ? others : { ...others, [itemId]: width };
    return { kind: "setValue", label, path: ofAgenda("span"), value: isEmptyRecord(next) ? undefined : next };
  });
}
