// All commands that the format bar and the shortcuts have for the edited chart. They change it through the host's
// `updateSpec` or one of its callbacks. If a callback is absent, its command does nothing, and the `…State` query
// disables the control.
import { Listeners } from "../../base/listeners";
import { graphicId } from "../../chart/graphicId";
import { type ChartOrientation, chartOrientation } from "../../kernel/model/chartModel";
import { hasLineSeries, seriesShape, supportsComboSeries } from "../../kernel/model/seriesSettings";
import { patchSeriesSpec } from "../../kernel/model/specOverrides";
import type { FeatureFlagName, FeatureFlags } from "../../platform/featureFlags";
import { type AgendaCallbacks, createAgendaCommands } from "./agendaCommands";
import type { ChartAccess } from "./chartAccess";
import {
  isSpecialChartType,
  supportsAnnotationPlacement,
  supportsAxisBreakPlacement,
  supportsRotation,
} from "./chartTypes";
import { type CommitCallbacks, createCommitCommands } from "./commitRoutes";
import {
  type CaptionToggleId,
  type ChartToggleId,
  chartFeatureState,
  type FeatureMemo,
  type ToggleState,
  toggleChartFeature,
} from "./featureToggles";
import { createGanttCommands, type GanttCallbacks } from "./ganttCommands";
import { setChartOrientation } from "./orientation";
import type { PlacementController } from "./placementController";
import { countPlacedAnnotations, resolvePlacementTool } from "./placementTools";

export type HarveyGridAction = "add-row" | "add-column" | "remove-row" | "remove-column";

export interface ChartCommandsOptions extends ChartAccess, CommitCallbacks, GanttCallbacks, AgendaCallbacks {
  placement: PlacementController;
  featureFlags?: Partial<FeatureFlags>;
  onHarveyGrid?(action: HarveyGridAction): void;
  /**
   * A toggle has added the caption or axis title with this graphic id, which the user is about to type. `hasOwnText`
   * is true if its former text was restored, false for a placeholder. `endStep` is to be called when the text is typed.
   */
  onCaptionAdded?(graphicId: string, hasOwnText: boolean, endStep: () => void): void;
  /** The edits until `commit` are one undo step. */
  beginStep?(): { commit(): void; cancel(): void };
  onOpenData?(): void;
  onConnectSheets?(): void;
  /** Asks first, then makes linked data the chart's own and opens the datasheet. */
  onDisconnectSheets?(): void;
  onRemoveSheetLink?(): void;
  onApplyTemplate?(): void;
  onSaveAsTemplate?(): void;
}

export type ChartCommands = ReturnType<typeof createChartCommands>;

const CAPTION_GRAPHICS: Record<CaptionToggleId, string> = {
  title: graphicId.caption("title"),
  subtitle: graphicId.caption("subtitle"),
  footnote: graphicId.caption("footnote"),
  xAxisTitle: graphicId.axisTitle("x"),
  yAxisTitle: graphicId.axisTitle("y"),
  y2AxisTitle: graphicId.axisTitle("y2"),
};

export function createChartCommands(host: ChartCommandsOptions) {
  const changes = new Listeners("chart commands");
  return {
    ...createFeatureCommands(host),
    ...createPlaceCommands(host),
    ...createSeriesCommands(host),
    ...createDataCommands(host),
    ...createGanttCommands(host, host.placement),
    ...createAgendaCommands(host),
    ...createCommitCommands(host, () => changes.emit()),
    harveyGrid: (action: HarveyGridAction) => host.onHarveyGrid?.(action),
    /** The host calls it after every render. */
    sync() {
      if (!supportsAxisBreakPlacement(host.getSpec())) host.placement.disarm();
      changes.emit();
    },
    /** Tells the listener after every render, and whenever the state of Apply changes. */
    onChange: (listener: () => void, signal: AbortSignal) => changes.add(listener, signal),
  };
}

const hasFlag = (host: ChartCommandsOptions, name: FeatureFlagName) => host.featureFlags?.[name] === true;

function createFeatureCommands(host: ChartCommandsOptions) {
  const memo: FeatureMemo = {};
  return {
    toggle(id: ChartToggleId) {
      const { onCaptionAdded } = host;
      const addsText =
        id in CAPTION_GRAPHICS && !chartFeatureState(id, host.getSpec(), host.getTable()).pressed;
      const step = addsText && onCaptionAdded ? host.beginStep?.() : undefined;
      const added = toggleChartFeature(id, host.updateSpec, memo);
      // A caption that is left empty was never there.
      const endStep = () =>
        chartFeatureState(id, host.getSpec(), host.getTable()).pressed ? step?.commit() : step?.cancel();
      if (added && onCaptionAdded)
        onCaptionAdded(CAPTION_GRAPHICS[added], memo[added] !== undefined, endStep);
      else endStep();
    },
    toggleState: (id: ChartToggleId): ToggleState => chartFeatureState(id, host.getSpec(), host.getTable()),
  };
}

function createPlaceCommands({ placement, getSpec, getTable }: ChartCommandsOptions) {
  return {
    placement,
    /** Takes a tool's name or alias. */
    place: (name: string) => placement.arm(name),
    placeState(name: string): ToggleState & { count: number } {
      const spec = getSpec();
      const tool = resolvePlacementTool(name);
      const isTaken = tool === "axisBreak" ? supportsAxisBreakPlacement : supportsAnnotationPlacement;
      return {
        shown: !isSpecialChartType(spec),
        pressed: tool !== undefined && placement.getState().activeTool === tool,
        disabled: tool === undefined || !isTaken(spec),
        count: tool ? countPlacedAnnotations({ table: getTable(), spec })[tool] : 0,
      };
    },
  };
}

function createSeriesCommands(host: ChartCommandsOptions) {
  const { getSpec, getTable, updateSpec } = host;
  const setOrientation = (orientation: ChartOrientation) => setChartOrientation(orientation, updateSpec);

  function rotateState(): ToggleState & { orientation: ChartOrientation } {
    const spec = getSpec();
    const isOffered = hasFlag(host, "chartDirections");
    const orientation = chartOrientation(spec);
    return {
      shown: isOffered && !isSpecialChartType(spec),
      pressed: orientation !== "bottom",
      disabled: !isOffered || !supportsRotation(spec),
      orientation,
    };
  }

  return {
    rotateState,
    setOrientation,
    /** Between upright and horizontal bars. Returns false where the chart can't be turned. */
    cycleOrientation(): boolean {
      const { disabled, pressed } = rotateState();
      if (!disabled) setOrientation(pressed ? "bottom" : "right");
      return !disabled;
    },
    seriesTypeState(): ToggleState {
      const spec = getSpec();
      const isOffered = hasFlag(host, "dualSeriesType");
      const isEnabled = isOffered && supportsComboSeries(spec);
      return {
        shown: isOffered && !isSpecialChartType(spec),
        pressed: isEnabled && hasLineSeries(getTable(), spec),
        disabled: !isEnabled,
      };
    },
    /** Gives the lines among bars the second value axis, or takes it from them. */
    setIndependentScales(isOn: boolean) {
      updateSpec((spec, table) => {
        if (!supportsComboSeries(spec)) return;
        for (const { id } of table.series) {
          if (seriesShape(spec, id) === "line") patchSeriesSpec(spec, id, { axis: isOn ? "y2" : undefined });
        }
      });
    },
  };
}

function createDataCommands(host: ChartCommandsOptions) {
  const isLinked = () => host.getSpec().data?.kind === "gsheet";
  const hasTemplates = hasFlag(host, "templates");
  const applyTemplate = hasTemplates ? host.onApplyTemplate : undefined;
  const saveTemplate = hasTemplates ? host.onSaveAsTemplate : undefined;
  return {
    dataState: () => ({
      linked: isLinked(),
      disabled: !host.onOpenData && !host.onConnectSheets,
      canConnect: host.onConnectSheets !== undefined,
      canRemoveLink: isLinked() && host.onRemoveSheetLink !== undefined,
      sheetsEnabled: hasFlag(host, "connectSheets"),
    }),
    openData: () => host.onOpenData?.(),
    useManualData: () =>
      isLinked() && host.onDisconnectSheets ? host.onDisconnectSheets() : host.onOpenData?.(),
    connectSheets: () => host.onConnectSheets?.(),
    removeSheetLink: () => host.onRemoveSheetLink?.(),
    applyTemplate: () => applyTemplate?.(),
    saveTemplate: () => saveTemplate?.(),
  };
}
