/*
 * Chooses the panel rows for the parts of a Gantt plan, from bars and cells to the calendar,
 * scales and footer marks. `ganttLayout` switches on the node's type and passes bars, milestones,
 * text cells and scales to helpers. A part's data may be spread over the table, `spec.points` and
 * `spec.gantt`, so rows of one panel often write to different places, tied together by row ids and
 * "row:column" keys. Where a key no longer names a row, the bar, milestone and row panels have no
 * layout.
 */
import type { ModelPath } from "../../../chartView/chartViewState";
import { type ChartModel, pointKey, pointKeySeriesId, type Table } from "../../../kernel/model/chartModel";
import { ganttColumnKinds, pairedEndColumn } from "../../../kernel/values/ganttItems";
import { GANTT_SCALE_KINDS, GANTT_SCALE_NAMES } from "../../../models/gantt/ganttScales";
import type { EditorNode } from "../editorContext";
import { type CompactLayout, type CompactLayoutItem, field, lineStyle, textStyleRows } from "./layoutItems";

/**
 * One style for the whole plan: the text rows of an activity or text cell write here, so a change
 * made from one of them isn't limited to it.
 */
const BODY_STYLE = ["spec", "labels", "categories", "style"];
const HEADER_STYLE = ["spec", "axes", "x", "labels", "style"];
const ROW_SEPARATORS = ["spec", "gantt", "calendar", "rowSeparators"];

export function ganttLayout({ path, type }: EditorNode, model: ChartModel): CompactLayout | undefined {
  const { table, spec } = model;
  const at = (...keys: string[]) => [...path, ...keys];
  // The last step of the path: a row id for `GanttRow`, a cell key for `GanttSpan`. Other types
  // ignore it.
  const key = String(path.at(-1));
  // Shared by shades and brackets. `inclusiveEnd` tells the date row how the plan counts its end
  // dates, and is true only if the spec says exactly `true`.
  const span: CompactLayoutItem[] = [
    date("From", at("from")),
    { ...date("To", at("to")), inclusiveEnd: spec.gantt?.inclusiveEnds === true },
  ];
  const caption: CompactLayoutItem[] = [
    field("Show label", at("label", "visible")),
    { kind: "ganttCaption", label: "Label text", path: at("label") },
    ...textStyleRows(at("label", "style")),
  ];

  switch (type) {
    case "GanttBar":
    case "GanttMilestone":
      return itemLayout(path, type === "GanttBar", model);
    case "GanttRow": {
      const row = rowIndex(table, key);
      if (row < 0) return undefined;
      // The name lives in the table and is addressed by index, while the other settings of the row
      // hang on its path in the spec.
      const name = field("Activity name", ["table", "series", row, "name"]);
      return {
        main: [
          name,
          field("Indent", at("indent")),
          field("Separator above", at("separatorAbove")),
          field("Shade", at("shade")),
          ...textStyleRows(BODY_STYLE),
        ],
      };
    }
    case "GanttCorner":
      return { main: [field("Activity header", path), ...textStyleRows(HEADER_STYLE)] };
    case "GanttColumnHeader":
      return { main: [field("Column header", path), ...textStyleRows(HEADER_STYLE)] };
    case "GanttTextCell":
      // These cells are addressed by indices, at places 2 and 3 of the path, rather than by a key.
      return textCellLayout(Number(path[2]), Number(path[3]), model);
    case "GanttSpan":
      // The key is resolved to indices here, since a `ganttCellNumber` item is given a cell by
      // `si` and `ci`.
      return { main: [{ kind: "ganttCellNumber", label: "Rows", field: "span", ...cellOf(table, key) }] };
    case "GanttScale":
      return scaleLayout(path);
    case "GanttCalendar":
      return {
        title: "Calendar",
        main: [
          date("Start", at("start")),
          date("End", at("end")),
          field("Week starts on", at("weekStartsOn")),
          field("Weekends", at("weekends")),
          field("Date format", ["spec", "gantt", "dateFormat"]),
          field("Bar weight", ["spec", "gantt", "barWeight"]),
          field("Activity column width", ["spec", "gantt", "labelColumnPx"]),
        ],
      };
    case "GanttShade":
      return { main: [...span, field("Fill", at("fill")), ...caption] };
    case "GanttBracket":
      return { main: [...span, ...caption] };
    case "GanttFooterMilestone":
      return {
        main: [
          date("Date", at("date")),
          field("Marker", at("marker")),
          lineStyle("Line", at("line"), { nullIsNone: true }),
          field("Color", at("line", "color")),
          ...caption,
        ],
      };
    case "GanttSeparators":
      return {
        title: "Separators",
        main: [
          lineStyle("Primary", at("primary"), { nullIsNone: true }),
          field("Primary color", at("primary", "color")),
          lineStyle("Secondary", at("secondary"), { nullIsNone: true }),
          field("Secondary color", at("secondary", "color")),
          lineStyle("Rows", ROW_SEPARATORS, { defaultColor: "#e2e8f0" }),
          field("Row color", [...ROW_SEPARATORS, "color"]),
        ],
      };
    default:
      return undefined;
  }
}

function itemLayout(path: ModelPath, isBar: boolean, { table, spec }: ChartModel): CompactLayout | undefined {
  const key = String(path[3]);
  const { si, ci } = cellOf(table, key);
  // `cellOf` marks a missing row with -1 and an unreadable column with NaN. Both must be stopped
  // here, before they get into the table paths below.
  if (!spec.gantt || si < 0 || !Number.isInteger(ci)) return undefined;
  const ofPoint = (...keys: string[]) => ["spec", "points", key, ...keys];
  const fill = field("Fill", ofPoint("fill"));
  // The date is the table's value in the item's own column. Fill, outline and label belong to the
  // point of the same key, and form, marker and progress to the item's path.
  const start = date(isBar ? "Start" : "Date", ["table", "values", si, ci]);
  // A milestone's label counts as visible when nothing is stored, a bar's as hidden. Only a bar
  // asks for a range template to be seeded, as it has a start and an end.
  const labelRows: CompactLayoutItem[] = [
    {
      kind: "ganttLabelToggle",
      label: "Show label",
      path: ofPoint("label"),
      defaultVisible: !isBar,
      seedRangeTemplate: isBar,
    },
    { kind: "labelDateField", label: "Date field", path: ofPoint("label", "template") },
    field("Position", ofPoint("label", "position")),
    ...textStyleRows(ofPoint("label", "style")),
  ];
  if (!isBar) return { main: [start, field("Marker", [...path, "marker"]), fill, ...labelRows] };

  // `ci` is the column of the start; the end stands in the column paired with it. For a plan
  // without such a column the "End" row is left out.
  const endColumn = pairedEndColumn(ganttColumnKinds(table, spec.gantt), ci);
  return {
    main: [
      start,
      ...(endColumn === undefined ? [] : [date("End", ["table", "values", si, endColumn])]),
      field("Form", [...path, "form"]),
      fill,
      lineStyle("Outline", ofPoint("outline"), { borderNone: true }),
      field("Outline color", ofPoint("outline", "color")),
      field("Progress (%)", [...path, "progress"]),
      ...labelRows,
    ],
  };
}

function textCellLayout(si: number, ci: number, { table, spec }: ChartModel): CompactLayout {
  // Part of each layout below, so a cell can be changed to another kind whichever one it has now.
  const showAs: CompactLayoutItem = { kind: "ganttCellKind", label: "Show as", si, ci };
  // The kind is stored under the row's id and the column. Cells with no entry, or with a kind
  // other than the two below, get the rows for text.
  const kind = spec.gantt?.cellKinds?.[pointKey(table.series[si]?.id ?? "", ci)];
  if (kind === "checkbox") return { main: [showAs] };
  if (kind === "harvey")
    return { main: [showAs, { kind: "ganttCellNumber", label: "Fill (%)", field: "fill", si, ci }] };
  return {
    main: [
      showAs,
      { kind: "ganttCellNumber", label: "Rows", field: "span", si, ci },
      ...textStyleRows(BODY_STYLE),
    ],
  };
}

function scaleLayout(path: ModelPath): CompactLayout | undefined {
  // Finds the kind instead of casting the path's last step, so an unknown name ends without a
  // layout and can't index `GANTT_SCALE_NAMES`.
  const scaleKind = GANTT_SCALE_KINDS.find((kind) => kind === path.at(-1));
  if (!scaleKind) return undefined;
  // The first toggle acts on this scale. The list at the end has one for each kind, this one
  // included, so other scales can be switched from here too.
  return {
    title: `${GANTT_SCALE_NAMES[scaleKind]} row`,
    main: [
      { kind: "ganttScaleToggle", label: "Show", scaleKind },
      field("Format", [...path, "format"]),
      field("Label", [...path, "label"]),
      ...textStyleRows(HEADER_STYLE, { isBold: true }),
      ...GANTT_SCALE_KINDS.map(
        (kind): CompactLayoutItem => ({
          kind: "ganttScaleToggle",
          label: GANTT_SCALE_NAMES[kind],
          scaleKind: kind,
        }),
      ),
    ],
  };
}

function date(label: string, path: ModelPath): CompactLayoutItem<"date"> {
  return { kind: "date", label, path };
}

/**
 * Gives -1 if no row has the id; callers check for it where the index goes into a path.
 */
function rowIndex(table: Table, rowId: string): number {
  return table.series.findIndex(({ id }) => id === rowId);
}

/** The row is -1 for a key that names none. */
function cellOf(table: Table, key: string): { si: number; ci: number } {
  // The column is what follows the last colon, as a row id may hold colons itself: "a:b:2" gives
  // column 2. In "S1" there is no colon, so `lastIndexOf` gives -1, the slice starts at 0 and
  // parsing "S1" yields NaN.
  return {
    si: rowIndex(table, pointKeySeriesId(key)),
    ci: Number.parseInt(key.slice(key.lastIndexOf(":") + 1), 10),
  };
}
