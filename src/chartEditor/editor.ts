import type { FloatingBar } from "../chartToolbar/bar/floatingBar";
import type { ChartCommands } from "../chartToolbar/commands/chartCommands";
import type { PlacementController } from "../chartToolbar/commands/placementController";
import type { ChartModel } from "../kernel/model/chartModel";
import type { AgendaItemMenu } from "./agenda/itemMenu";
import type { AgendaGrips } from "./agenda/spanDrag";
import type { AgendaTexts } from "./agenda/texts";
import type { EditorCore } from "./core/editorCore";
import type { ChartSheet } from "./data/chartData";
import type { GanttLabelTyping } from "./gantt/typedLabels";
import type { ChartMountOptions } from "./mountOptions";
import type { PropertyPopup } from "./properties/popup";
import type { ClickMemory } from "./selection/clickMemory";
import type { CaptionInlineEdit } from "./text/captionInlineEdit";
import type { LabelInlineEdit } from "./text/labelInlineEdit";

/** The core with the handles of the features that have state of their own. `chart.ts` makes them. */
export interface EditorFeatures {
  readonly core: EditorCore;
  readonly options: ChartMountOptions;
  /** The model as the host gets it. */
  getModel(): ChartModel;
  readonly placement: PlacementController;
  readonly clicks: ClickMemory;
  readonly captions: CaptionInlineEdit;
  readonly labels: LabelInlineEdit;
  readonly ganttLabels: GanttLabelTyping;
  readonly agendaTexts: AgendaTexts;
  readonly agendaGrips: AgendaGrips;
  readonly agendaItemMenu: AgendaItemMenu;
  readonly popup: PropertyPopup;
  /** None where the host leaves the datasheet out. */
  readonly sheet?: ChartSheet;
}

/** The editor as the rules of `input/` use it. */
export interface Editor extends EditorFeatures {
  readonly commands: ChartCommands;
  readonly bar: FloatingBar;
}
