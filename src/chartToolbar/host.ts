// The functions that the toolbar needs of the chart editor, which provides them. The toolbar has a command layer
// (`commands/`), the floating bar (`bar/`) with its items (`items/`), and the property panels (`properties/`).
import type { Rect } from "../base/rect";
import type { GraphicId } from "../chart/graphicId";
import type { GraphicContext, ModelPath } from "../chartView/chartViewState";
import type { AxisName, ChartModel, FormatValue, LabelItemKey, Table } from "../kernel/model/chartModel";
import type { UpdateSpec } from "./commands/chartAccess";
import type { ChartCommands } from "./commands/chartCommands";
import type { FormatChange } from "./numberFormat/formatSteps";
import type { ShortcutTarget } from "./shortcuts/records";

export type { FeatureFlags } from "../platform/featureFlags";
export type { ChartCommandsOptions } from "./commands/chartCommands";
export type { PlacementControllerOptions } from "./commands/placementController";

/** One selected part, as far as the toolbar reads it. */
export interface FocusState {
  readonly id: GraphicId;
  readonly context: GraphicContext;
}

export type SpanningTool = "Cagr" | "Delta" | "Level";

/** By which the bar finds an action; labels are texts for the user only. */
export type FocusedActionId =
  | "addLabel"
  | "revertColor"
  | "pinLabel"
  | "sortCategoriesDesc"
  | "sortCategoriesAsc"
  | "sortSegmentsDesc"
  | "sortSegmentsAsc"
  | "addBreak"
  | "addRefLine"
  | "addMeanLine"
  | `add${SpanningTool}`
  | `add${SpanningTool}To`
  | "fitCalendar"
  | "makeScaleAutomatic"
  | "addScaleLabel";

/** Something that the editor offers to do with the selection. */
export interface FocusedAction {
  readonly id: FocusedActionId;
  readonly label: string;
  /** SVG markup. */
  readonly icon?: string;
  readonly shortcutTarget?: ShortcutTarget;
  run(): void;
}

/** Which labels a number format is written for. */
export type LabelFormatScope = "label" | "series" | "kind" | "chart";

export type SelectAllScope = "labels" | "series" | "marks";

/** The bar is placed above the chart or the slide. */
export type ToolbarAnchor = "chart" | "slide";

/** A text for the chat's input; with `send` it is sent at once. */
export interface AskAiRequest {
  draft: string;
  send?: boolean;
}

/**
 * The bar calls these synchronously on every refresh, so the queries must be cheap. Where an optional member is
 * absent, its items are hidden or disabled.
 */
export interface FloatingBarHost {
  /** The chart's frame; the bar lays its layer over it. */
  readonly root: HTMLElement;
  /** The part of the frame that turns with the chart. */
  readonly card: HTMLElement;
  readonly commands: ChartCommands;
  /** With the categories in the order in which they are drawn. */
  getModel(): ChartModel;
  /** The table in the order of the datasheet. */
  getSheetTable(): Table;
  updateSpec: UpdateSpec;
  /** The edits until `commit` are one undo step. */
  beginStep(): { commit(): void };
  setTableValue(seriesIndex: number, categoryIndex: number, value: number): void;

  /** The colour that the chart stands on. */
  ground(): string;

  focused(): readonly FocusState[];
  focusedActions(): readonly FocusedAction[];
  canDeleteFocused(): boolean;
  deleteFocused(): void;
  /** Opens the property panel for the selection; without one, that of the chart's texts. */
  editFocused(): void;
  /** Moves the selected category or series in the table, and keeps it selected. */
  moveFocused?(what: "category" | "segment", step: number): void;
  /** The scope that `selectAll` would select; undefined when all of it is selected. */
  selectAllScope(): SelectAllScope | undefined;
  selectAll(): void;

  /** `path` is that of a label's own settings. */
  labelFormatScopes(path: ModelPath): readonly LabelFormatScope[];
  applyLabelFormat(path: ModelPath, scope: LabelFormatScope, chosen: FormatValue | FormatChange): void;
  /** Whether the label is drawn with a fill now. */
  labelFillActive(key: LabelItemKey): boolean;
  drawnAxisDecimals(axis: AxisName): number;
  /** The values that the break would cut out in another style. */
  axisBreakRangeForStyle(
    annotationIndex: number,
    style: "slash" | "wave",
  ): { from: number; to: number; gap?: number } | undefined;
  /** "Fit to data". */
  ganttCalendarActions(): readonly FocusedAction[];
  /** "Automatic", then "Add scale label". */
  ganttScaleActions(): readonly FocusedAction[];
  documentColors?(): readonly string[];

  undo(): void;
  redo(): void;
  canUndo(): boolean;
  canRedo(): boolean;

  /** The slide behind the chart, in client coordinates. */
  slideRect(): Rect | null | undefined;
  /** The client y from which on something else would cover the session cluster. */
  clusterFloor?(): number | undefined;
  /** The client y down to which handles of the chart reach below its frame. */
  handlesEnd?(): number | undefined;
  /** The bar stays below this client y. */
  barCeiling?(): number | undefined;
  getAnchor?(): ToolbarAnchor;
  onAnchorChange?(anchor: ToolbarAnchor): void;
  /** The bars fade while the user works under them. */
  readonly staysClear?: boolean;
  /** Without a request the chat just opens. */
  askAi?(request?: AskAiRequest): void;
  openGuide?(): void;
  onRecommendationClicked?(): void;
}
