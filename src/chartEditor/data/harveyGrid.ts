import { plainCopy } from "../../base/plainCopy";
import type { HarveyGridAction } from "../../chartToolbar/commands/chartCommands";
import type { Table } from "../../kernel/model/chartModel";
import type { EditorCore } from "../core/editorCore";
import { handleSheetApply } from "./chartData";

/** Adds a row or a column of empty balls at the end, or removes the last one unless it is the only one. */
export function editHarveyGrid(core: EditorCore, action: HarveyGridAction) {
  const table = plainCopy(core.document.sheet.table);
  const { categories, series, values, formats } = table;
  switch (action) {
    case "add-column":
      for (const row of values) row[categories.length] = 0;
      categories.push(`Col ${categories.length + 1}`);
      break;
    case "add-row":
      series.push({ id: freeSeriesId(table), name: `Row ${series.length + 1}` });
      values.push(categories.map(() => 0));
      break;
    case "remove-column":
      if (categories.length <= 1) return;
      categories.pop();
      for (const row of [...values, ...(formats ?? [])]) row?.splice(categories.length);
      break;
    case "remove-row":
      if (series.length <= 1) return;
      series.pop();
      for (const rows of [values, formats]) rows?.splice(series.length);
  }
  handleSheetApply(core, table);
}

function freeSeriesId({ series }: Table): string {
  let number = series.length + 1;
  while (series.some(({ id }) => id === `S${number}`)) number++;
  return `S${number}`;
}
