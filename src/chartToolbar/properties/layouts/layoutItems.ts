// The rows that a hand-made panel is written in, as plain records. `items/` draws them.
import type { ModelPath } from "../../../chartView/chartViewState";
import type { GanttScaleKind } from "../../../kernel/model/chartModel";

export interface CompactLayout {
  readonly title?: string;
  readonly main: readonly CompactLayoutItem[];
}

interface AtPath {
  path: ModelPath;
  label: string;
}

interface GanttCell {
  /** Series and category index. */
  si: number;
  ci: number;
  label: string;
}

interface ItemFields {
  /** The control that the value's type or choices give it. `defaultValue` shows while the chart has none. */
  field: AtPath & { disabled?: boolean; defaultValue?: unknown };
  setValue: AtPath & { value: unknown; closes?: boolean };
  range: { label: string; min: ModelPath; max: ModelPath };
  slider: AtPath & {
    min: number;
    max: number;
    step: number;
    defaultValue: number;
    formatValue?: (value: number) => string;
  };
  /** `inclusiveEnd`: the document holds the day after the one shown. */
  date: AtPath & { inclusiveEnd?: boolean };

  enumToggle: AtPath & { on: unknown; off: unknown };
  fillToggle: AtPath;
  colorToggle: { label: string; visible: ModelPath; color: ModelPath };
  legendVertical: { label: string; groupId: string };

  /** A width of 0 removes the style. `borderNone` stores it, and `nullIsNone` stores null, where a default would return. */
  lineStyle: AtPath & {
    defaultWidth?: number;
    defaultColor?: string;
    borderNone?: boolean;
    nullIsNone?: boolean;
  };
  outline: AtPath;

  chartText: { key: "family" | "size" | "color"; label: string };
  labelRotation: AtPath & { autoWhenAbsent?: boolean };
  /** `path` is that of a label's template. */
  labelContent: { path: ModelPath };
  labelDateField: AtPath;
  numberFormat: AtPath;
  labelFormat: { format: ModelPath; template: ModelPath };

  /** `path` is that of the label. */
  ganttCaption: AtPath;
  ganttLabelToggle: AtPath & { defaultVisible: boolean; seedRangeTemplate: boolean };
  ganttScaleToggle: { scaleKind: GanttScaleKind; label: string };
  ganttCellKind: GanttCell;
  ganttCellNumber: GanttCell & { field: "fill" | "span" };
}

export type ItemKind = keyof ItemFields;
export type CompactLayoutItem<Kind extends ItemKind = ItemKind> = {
  [Each in Kind]: { kind: Each } & ItemFields[Each];
}[Kind];

export function field(label: string, path: ModelPath): CompactLayoutItem<"field"> {
  return { kind: "field", label, path };
}

export function lineStyle(
  label: string,
  path: ModelPath,
  more: Omit<ItemFields["lineStyle"], keyof AtPath> = {},
): CompactLayoutItem {
  return { kind: "lineStyle", label, path, ...more };
}

export interface TextStyleRowOptions {
  rotation?: CompactLayoutItem;
  highlight?: boolean;
  /** The text is bold while its style doesn't say. */
  isBold?: boolean;
}

/** `path` is that of the style. */
export function textStyleRows(
  path: ModelPath,
  { rotation, highlight, isBold }: TextStyleRowOptions = {},
): CompactLayoutItem[] {
  return [
    field("Font", [...path, "fontFamily"]),
    field("Font size", [...path, "fontSize"]),
    { ...field("Bold", [...path, "fontWeight"]), ...(isBold && { defaultValue: "bold" }) },
    ...(rotation ? [rotation] : []),
    field("Text color", [...path, "color"]),
    ...(highlight ? [field("Highlight", [...path, "background"])] : []),
  ];
}

/** The rows, or none. */
export function rowsIf(condition: unknown, ...rows: CompactLayoutItem[]): CompactLayoutItem[] {
  return condition ? rows : [];
}
