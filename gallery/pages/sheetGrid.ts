import { createSheetGrid } from "../../src/sheetGrid/grid/sheetGrid";
import { element } from "../../src/ui/element";

/** The grid without a chart, with what only a host can set: styles, locked cells, sizes and frozen panes. */
export function show(host: HTMLElement) {
  const mount = element("div");
  mount.style.cssText = "position:relative; width:640px; height:320px; margin:20px";
  host.append(mount);
  const grid = createSheetGrid(mount, {
    data: [
      ["", "2024", "2025"],
      ["North", "7", "9"],
      ["South", "5", "6"],
      ["Total", "=SUM(B2:B3)", "=SUM(C2:C3)"],
    ],
  });
  grid.setStyle("A1:C1", { bg: "#e0e9ff", fontWeight: "600" });
  grid.setStyle("A4:C4", { fontWeight: "600" });
  grid.setLocked("A4:C4", true);
  grid.setRowHeight(0, 40);
  grid.setColWidth(0, 140);
  grid.setFrozen(1, 1);
}
