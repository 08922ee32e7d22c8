// The chart's data in the editor: the datasheet panel, the link to a spreadsheet, and how a table from either
// reaches the document.
import type { Rect, Size } from "../../base/rect";
import { mergeAgendaTable } from "../../chartToolbar/commands/agendaItems";
import type { ChartCommandsOptions } from "../../chartToolbar/host";
import type { ChartModel, DataRef } from "../../kernel/model/chartModel";
import { applyTableToChart } from "../../sheetGrid/chartTable/applyTable";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { sheetCellOfTableIndex, sheetTable } from "../../sheetGrid/chartTable/sheetData";
import type { EditorCore, Stage } from "../core/editorCore";
import { withBallsInside } from "../core/harveyFrame";
import { DepartedSeries } from "./departedSeries";
import { confirmManualData } from "./linkCards";
import { createSheetControl, type SheetControl } from "./sheetControl";
import { connectGoogleSheet } from "./spreadsheetLink";

export type DataCommands = Required<
  Pick<ChartCommandsOptions, "onOpenData" | "onConnectSheets" | "onDisconnectSheets" | "onRemoveSheetLink">
>;

/** Takes a table in sheet order, and with `dataRef` also where it comes from. */
export function handleSheetApply(core: EditorCore, table: SheetTable, dataRef?: DataRef): void {
  applyTable(core, core.document.sheet, table, dataRef);
}

/** The datasheet of an editor: it follows every redraw. Dispose it before the core, which takes its last edit. */
export function attachSheetControl(core: EditorCore, keepClear: () => readonly Rect[]): SheetControl {
  const getTable = () => sheetTable(core.document.sheet);
  const departed = new DepartedSeries();
  const sheet = createSheetControl(core.stage.root, {
    getTable,
    keepClear,
    onApply: (table) => applyTable(core, departed.restore(core.document.sheet, table), table),
    onFill: () => departed.forget(),
  });
  core.on("rendered", () => sheet.updateTable(getTable()));
  return sheet;
}

/** `categoryIndex` counts in the order in which the chart is drawn. */
export function openDataAt(
  { document }: EditorCore,
  sheet: SheetControl,
  seriesId: string,
  categoryIndex = 0,
): void {
  sheet.commitEdit();
  const table = sheetTable(document.sheet);
  const seriesIndex = table.series.findIndex(({ id }) => id === seriesId);
  const order = document.sheet.spec.type === "donut" ? undefined : document.order;
  const category = order?.[categoryIndex] ?? categoryIndex;
  sheet.open(seriesIndex < 0 ? undefined : sheetCellOfTableIndex(table, seriesIndex, category));
}

/** The entries of the bar's Data menu. */
export function dataCommands(core: EditorCore, sheet: SheetControl): DataCommands {
  return {
    onOpenData: () => sheet.open(),
    onConnectSheets: () => handleConnectSheets(core),
    onDisconnectSheets: () => handleDisconnectSheets(core, sheet),
    onRemoveSheetLink: () => handleRemoveSheetLink(core),
  };
}

async function handleConnectSheets(core: EditorCore): Promise<void> {
  const keepsTexts = sheetTable(core.document.sheet).textColumns !== undefined;
  const linked = await connectGoogleSheet(linkOf(core), { signal: core.signal, keepsTexts });
  if (linked) handleSheetApply(core, linked.table, linked.dataRef);
}

async function handleDisconnectSheets(core: EditorCore, sheet: SheetControl): Promise<void> {
  if (!(await confirmManualData(core.signal))) return;
  handleRemoveSheetLink(core);
  sheet.open();
}

function handleRemoveSheetLink(core: EditorCore): void {
  if (!linkOf(core)) return;
  core.document.edit(({ spec }) => {
    spec.data = { kind: "embedded" };
  });
}

function applyTable(
  { document, stage }: EditorCore,
  model: ChartModel,
  table: SheetTable,
  dataRef?: DataRef,
): void {
  if (model.spec.type === "agenda") {
    const merged = mergeAgendaTable(model, table);
    document.replace(
      { ...merged, spec: { ...merged.spec, data: dataRef ?? merged.spec.data } },
      { atOnce: true },
    );
  } else {
    const applied = { spec: model.spec, ...applyTableToChart(model, table, stage.palette, dataRef) };
    const room = roomOnSlide(stage);
    document.replace(room ? withBallsInside(room, applied, model) : applied);
  }
}

/** From the chart's top left corner to the slide's far edges, in the slide's units. */
function roomOnSlide(stage: Stage): Size | undefined {
  const slide = stage.dragBounds();
  const frame = stage.box.getRect();
  const { zoom } = stage.hostView;
  return (
    slide && {
      width: (slide.x + slide.width - frame.x) / zoom,
      height: (slide.y + slide.height - frame.y) / zoom,
    }
  );
}

function linkOf({ document }: EditorCore) {
  const { data } = document.sheet.spec;
  return data?.kind === "gsheet" ? data : undefined;
}
