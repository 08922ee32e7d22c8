import type { AgendaCallbacks } from "../chartToolbar/commands/agendaCommands";
import type { AskAiRequest, FeatureFlags, ToolbarAnchor } from "../chartToolbar/host";
import type { D3ChartAdapter } from "../chartView/chartView";
import type { ModelPath } from "../chartView/chartViewState";
import type { ChartModel } from "../kernel/model/chartModel";
import type { CoreOptions } from "./core/coreOptions";
import type { TemplateSaveRequest } from "./templates/saveAsTemplate";

/** The editor never closes itself: it calls the host, which disposes it. A command without its callback isn't offered. */
export interface ChartMountOptions extends CoreOptions {
  /** All off when absent. */
  featureFlags?: Partial<FeatureFlags>;
  getDocumentColors?: () => readonly string[];
  /** On unless false. */
  recommendations?: boolean;
  /** False leaves out the datasheet and its commands. */
  showSheetButton?: boolean;
  showFeedbackButton?: boolean;
  /** The chart exists in the host's document, and can be deleted from it. */
  placedOnHost?: boolean;
  offerSaveAsImage?: boolean;
  /** Opens the property panel with the first animation frame. */
  openPanel?: boolean;
  /** Needed for agendas that follow the deck's sections. */
  readAgendaSections?: (options?: {
    interactive: boolean;
  }) => ReturnType<NonNullable<AgendaCallbacks["readAgendaSections"]>>;
  getToolbarAnchor?: () => ToolbarAnchor;
  /** The client y at which the host's own controls begin; Cancel and Apply stay above it. */
  getControlsFloor?: () => number | undefined;
  /** The format bar stays below this client y. */
  getControlsCeiling?: () => number | undefined;

  onSave?: (request: ChartSaveRequest) => void;
  onDiscard?: () => void;
  onDelete?: () => void;
  /** Escape was pressed with nothing left to cancel. */
  onLeave?: () => void;
  /** Called with the id of the shortcut that ran. */
  onShortcut?: (id: string) => void;
  onSelectionChange?: (selection: SelectionInfo) => void;
  onPopupOpen?: (opened: { path: ModelPath; selection: SelectionInfo }) => void;
  onRecommendation?: (kind: "shown" | "clicked", id: string) => void;
  onAskAi?: (request?: AskAiRequest) => void;
  onOpenGuide?: () => void;
  openTemplateLibrary?: () => void;
  /** Offered with the flag `templates`. The host reports the result to the user. */
  onSaveAsTemplate?: (request: TemplateSaveRequest) => void;
  onCopyFallback?: () => void;
  onToolbarAnchorChange?: (anchor: ToolbarAnchor) => void;
}

export interface ChartSaveRequest {
  chart: D3ChartAdapter;
  /** In sheet order. */
  model: ChartModel;
  /** Absent for the plain Apply. */
  route?: "paste" | "api" | "image";
}

export type SelectionKind =
  "series" | "segment" | "legend" | "total" | "totals" | "label" | "labels" | "axis" | "annotation" | "other";

/** `kind` and `path` are those of the primary part; null without a selection. */
export interface SelectionInfo {
  count: number;
  kind: SelectionKind | null;
  path: ModelPath | null;
}
