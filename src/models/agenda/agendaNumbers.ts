import { romanNumeral } from "../../base/romanNumeral";
import type { AgendaNumbering, AgendaSpec } from "../../kernel/model/chartModel";
import { agendaLevel } from "./agendaModel";

/** One text per row. Only chapters are numbered, and hidden ones count. */
export function agendaNumberLabels(
  rowIds: readonly string[],
  agenda: Pick<AgendaSpec, "levels" | "numbering" | "labels">,
): string[] {
  let chapters = 0;
  return rowIds.map((id) => (agendaLevel(agenda, id) === 1 ? agendaRowNumber(chapters++, id, agenda) : ""));
}

/** Custom numbering shows the padded number until the user has given the chapter another one. */
function agendaRowNumber(
  index: number,
  rowId: string,
  { numbering = "padded", labels }: Pick<AgendaSpec, "numbering" | "labels">,
): string {
  return (numbering === "custom" ? labels?.[rowId] : undefined) ?? agendaNumberText(index, numbering);
}

/** The number of the chapter at this index, which counts from 0. */
export function agendaNumberText(index: number, numbering: AgendaNumbering): string {
  const number = index + 1;
  switch (numbering) {
    case "decimal":
      return String(number);
    case "letter":
      return letterNumeral(number);
    case "roman":
      return romanNumeral(number);
    case "bullet":
      return "•";
    case "none":
      return "";
    default:
      return String(number).padStart(2, "0");
  }
}

/** A to Z, then AA, AB and so on. */
function letterNumeral(number: number): string {
  let text = "";
  for (let rest = number; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    text = String.fromCharCode(65 + ((rest - 1) % 26)) + text;
  }
  return text;
}
