// The chart's data in the editor: the datasheet panel, the link to a spreadsheet, and how a table from either
// reaches the document.
import type { ChartCommandsOptions } from "../../chartToolbar/host";
import type { DataRef } from "../../kernel/model/chartModel";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { sheetCellOfTableIndex, sheetTable } from "../../sheetGrid/chartTable/sheetData";
import { firstKeys } from "../../sheetGrid/chartTable/tableKeys";
import type { EditorCore } from "../core/editorCore";
import { withBallsInside } from "../core/harveyFrame";
import { confirmManualData } from "./linkCards";
import { createSheetControl, type SheetControl } from "./sheetControl";
import { type KnownChart, SheetEdits, withTable } from "./sheetEdits";
import { connectGoogleSheet } from "./spreadsheetLink";

export type DataCommands = Required<
  Pick<ChartCommandsOptions, "onOpenData" | "onConnectSheets" | "onDisconnectSheets" | "onRemoveSheetLink">
>;

/** Takes a table in sheet order, and with `dataRef` also where it comes from. */
export function handleSheetApply(core: EditorCore, table: SheetTable, dataRef?: DataRef): void {
  const model = core.document.sheet;
  showChart(core, withTable({ model, known: firstKeys(model.table) }, table, core.stage.palette, dataRef));
}

export interface ChartSheet extends SheetControl {
  /** Writes the cell that is being typed into the chart and leaves it open. For `document.modelAfter` only. */
  writeTyping(): void;
}

/** The datasheet of an editor: it follows every redraw. Dispose it before the core, which takes its last edit. */
export function attachSheetControl(core: EditorCore): ChartSheet {
  const getTable = () => sheetTable(core.document.sheet);
  const edits = new SheetEdits();
  const applyTable = (table: SheetTable) => {
    const chart = edits.withTable(core.document.sheet, table, core.stage.palette);
    showChart(core, chart);
    return chart.known;
  };
  const sheet = createSheetControl(core.stage.root, {
    getTable,
    onApply(table) {
      const known = applyTable(table);
      edits.applied({ model: core.document.sheet, known });
    },
    onFill: () => edits.begin(core.document.sheet),
    getSpec: () => core.document.sheet.spec,
  });
  core.on("rendered", () => sheet.updateTable(getTable()));
  return {
    ...sheet,
    writeTyping() {
      const table = sheet.typedTable();
      if (table) applyTable(table);
    },
  };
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

function showChart({ document, stage }: EditorCore, { model }: KnownChart): void {
  const atOnce = model.spec.type === "agenda";
  document.replace(withBallsInside(stage, model, document.sheet), { atOnce });
}

function linkOf({ document }: EditorCore) {
  const { data } = document.sheet.spec;
  return data?.kind === "gsheet" ? data : undefined;
}
