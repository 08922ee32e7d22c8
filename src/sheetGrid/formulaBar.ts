import { element } from "../ui/element";
import { injectFormulaBarStyles } from "./formulaBarStyles";
import type { ActiveCellInfo, SheetGridHandle } from "./gridTypes";

export interface FormulaBarHandle {
  /** Pass these two to the grid as its options of the same names. */
  onActiveCellChange(info: ActiveCellInfo): void;
  onEditInput(value: string): void;
  attachGrid(grid: SheetGridHandle): void;
  destroy(): void;
}

/** Stands for a line break, which a one-line field would drop. */
const LINE_BREAK_SIGN = "↵";

/** The strip above a grid: the address of the active cell, and a second place to edit its text. */
export function mountFormulaBar(host: HTMLElement): FormulaBarHandle {
  injectFormulaBarStyles();
  const address = element("div", "pv-sheetgrid-formulabar-address");
  const input = element("input", "pv-sheetgrid-formulabar-input");
  Object.assign(input, { type: "text", spellcheck: false, autocomplete: "off", ariaLabel: "Formula" });
  const bar = host.appendChild(element("div", "pv-sheetgrid-formulabar", address, input));
  let grid: SheetGridHandle | undefined;

  const show = (text: string) => {
    const line = text.replaceAll("\n", LINE_BREAK_SIGN);
    if (input.value !== line) input.value = line;
  };
  input.addEventListener("focus", () => grid?.beginEdit());
  input.addEventListener("input", () => grid?.setEditValue(input.value.replaceAll(LINE_BREAK_SIGN, "\n")));
  input.addEventListener("keydown", (event) => {
    if (event.isComposing || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    if (event.key === "Enter") grid?.commitEdit({ dr: 1, dc: 0 });
    else grid?.cancelEdit();
  });
  input.addEventListener("blur", ({ relatedTarget }) => {
    // When the user points at a cell, the same edit continues in the grid's own editor.
    const goesOn = relatedTarget instanceof Element && relatedTarget.matches(".pv-sheetgrid-editor");
    if (!goesOn) grid?.commitEdit();
  });

  return {
    onActiveCellChange(info) {
      if (address.textContent !== info.address) address.textContent = info.address;
      show(info.raw);
      input.disabled = info.locked;
    },
    onEditInput: show,
    attachGrid(attached) {
      grid = attached;
    },
    destroy() {
      grid = undefined;
      bar.remove();
    },
  };
}
