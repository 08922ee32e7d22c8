// The functions that every row of a property panel can use.
import type { ModelPath } from "../../chartView/chartViewState";
import type { AxisName, ChartModel, GanttScaleKind } from "../../kernel/model/chartModel";
import type { FormatChange } from "../numberFormat/formatSteps";
import type { PathKey, TypedNode } from "./modelTyping";

/** The chart editor, as a panel sees it. */
export interface PropertyHost {
  /** The value as the chart shows it, defaults included. The empty path gives the document itself. */
  getValue(path: ModelPath): unknown;
  /** Writes to every selected part, before it returns. An undefined value removes the key. */
  onChange(path: ModelPath, value: unknown): void;
  /** Changes the number format of every selected part, each from its own. */
  onFormatChange(path: ModelPath, change: FormatChange): void;
  /** Writes until `commit` are one undo step. */
  beginStep?(): { commit(): void };
  /** Whether the selected parts differ there. */
  isMixed?(path: ModelPath): boolean;

  /** Shading the selected marks from the lowest value to the highest. */
  canColorRange?(): boolean;
  onColorRange?(low: string, high: string): void;
  /** The categories of the marks that get its two colours. */
  colorRangeEnds?(): { lowLabel?: string; highLabel?: string };
  onColorRangeSession?(isActive: boolean): void;
  /** The chart's own recent colours. */
  getRecentColors?(): readonly string[];
  onRecordRecentColor?(color: string): void;
  /** The colours of the deck that holds the chart. */
  getDocumentColors?(): readonly string[];

  labelInlineEdit?: {
    /** The id of the drawn label whose template is at this path, if it can be edited in the chart. */
    target(templatePath: ModelPath): string | undefined;
    begin(target: string): void;
  };
  /** Whether the label whose `fill` is at this path is drawn on a box while that isn't set. */
  resolveLabelFill?(path: ModelPath): boolean;
  drawnAxisDecimals?(axis: AxisName): number;
  /** The rows of the calendar that a plan has room for at its present width. */
  drawnGanttScales?(): ReadonlySet<GanttScaleKind> | undefined;
}

/** The part that a panel edits. */
export interface EditorNode extends TypedNode {
  readonly seriesIndex?: number;
  readonly instanceIndex?: number;
}

/** The place of the value that a row edits. */
export interface Field {
  readonly path: ModelPath;
  readonly parentType?: string;
  readonly property?: PathKey;
  /** Takes the place of the label that the property has by itself. */
  readonly label?: string;
}

export interface Editor {
  readonly host: PropertyHost;
  /** Ends when the row leaves the panel. */
  readonly signal: AbortSignal;
  model(): ChartModel;
  /** The drawn value. Never write a record of it back, as it contains defaults. */
  shown(path: ModelPath): unknown;
  /** The value stored in the document. */
  stored(path: ModelPath): unknown;
  isMixed(path: ModelPath): boolean;
  write(path: ModelPath, value: unknown): void;
  changeFormat(path: ModelPath, change: FormatChange): void;
  /** Calls `show` now, and again whenever the document or the selection may have changed. */
  watch(show: () => void): void;
  /** Calls `write` when a copy of the document is to hold what is being typed. The field must stay as it is. */
  onCopyTyping(write: () => void): void;
  typeAtPath(path: ModelPath): TypedNode;
  nextLabelId(): string;
  /** An action that ends the editing was run. */
  onActionRun(): void;
}

/** The writes between `begin` and `end` are one undo step, which the end of the row closes too. */
export function undoStep({ host, signal }: Editor) {
  let step: { commit(): void } | undefined;
  const end = () => {
    step?.commit();
    step = undefined;
  };
  signal.addEventListener("abort", end);
  return {
    begin() {
      step ??= host.beginStep?.();
    },
    end,
  };
}
