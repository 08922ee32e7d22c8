import type { ChartType } from "../../kernel/model/chartModel";
import { parseGanttDate } from "../../kernel/values/dateInput";
import type { GridData } from "../gridTypes";
import { isFilled } from "./blockParts";
import { inPlaceOfAll, inRowOfItsName, type PastedTexts, withRemarks } from "./pastedPlaces";

/**
 * The texts to write for a block that is pasted at the corner of a plan or an agenda. Among words, only dates and the
 * present header tell whether it has a header of its own.
 */
export function pastedWords(block: GridData, type: ChartType, data: GridData, isSample = false): PastedTexts {
  const lines = type === "gantt" ? withoutTitle(block) : block;
  const header = missingHeader(lines, type, data[0]);
  if (lines.length === 1) return header ? inRowOfItsName(lines[0], data, 1) : lines;
  const rows = header ? [header, ...lines] : lines;
  // A lone column gives the rows other names, but is all that an agenda without descriptions holds.
  const hasOnlyNames = data.slice(1).every((row) => !row.slice(1).some(isFilled));
  if (lines[0].length === 1 && !hasOnlyNames) return rows;
  return inPlaceOfAll(type === "gantt" && !isSample ? withRemarks(rows, data) : rows, data);
}

/** A text alone in its line, over the names of the columns. */
function withoutTitle(block: GridData): GridData {
  const isTitle = block.length > 2 && block[0].filter(isFilled).length === 1 && !hasDates(block[1]);
  return isTitle && block[1].filter(isFilled).length > 1 ? block.slice(1) : block;
}

function missingHeader(
  [first]: GridData,
  type: ChartType,
  presentHeader: readonly string[] = [],
): string[] | undefined {
  if (type === "agenda") {
    const header = [presentHeader[0]?.trim() || "Item", ...presentHeader.slice(1)];
    const hasHeader = first.some((text, c) => isFilled(text) && text.trim() === header[c]?.trim());
    return hasHeader ? undefined : header;
  }
  // Below an empty header, the columns of a plan are named after what they can hold.
  return isFilled(first[0]) && hasDates(first) ? first.map(() => "") : undefined;
}

const hasDates = (line: readonly string[]) => line.slice(1).some((text) => parseGanttDate(text) !== null);
