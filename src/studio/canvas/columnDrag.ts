// The borders between the columns of a selected table, which can be dragged.
import type { TableElement } from "../../deck/model/schemas";
import { renderElementBody } from "../../slides/render/slideRenderer";
import { tableColumnCount } from "../elements/tableEdits";
import { roundTenth } from "./boxGeometry";
import type { CanvasParts } from "./canvasParts";
import { trackPointer } from "./trackPointer";

/**
 * A drag leaves both neighbouring columns at least this wide, in points.
 */
const LEAST_WIDTH = 16;

/** In points; nothing when no row shows all columns. */
export function drawnColumnWidths(node: Element | null, table: TableElement): number[] | undefined {
  const count = tableColumnCount(table);
  const rows = [...(node?.querySelector("table")?.rows ?? [])];
  // A row with merged cells has fewer cells than columns, so its widths could not be matched to
  // columns by index.
  const row = rows.find(({ cells }) => cells.length === count);
  return row && [...row.cells].map(({ offsetWidth }) => offsetWidth);
}

/** Moves the border after a column; the table stays as wide as it is. */
export function startColumnDrag(parts: CanvasParts, press: PointerEvent, column: number): void {
  const { controller, stage, view } = parts;
  const slide = controller.slide();
  const [table] = controller.elements();
  const node = parts.nodeFor(table?.id ?? "");
  if (!slide || !node || table?.kind !== "table") return;
  const before = table.colWidths ?? drawnColumnWidths(node, table);
  if (!before) return;
  const [left, right] = [before[column], before[column + 1]];
  // Stays the same array until the first drag step; `onEnd` compares references to tell whether
  // anything moved.
  let colWidths = before;
  stage.classList.add("is-dragging");
  const draw = (shown: TableElement) => {
    node.replaceChildren();
    renderElementBody(node, shown, controller.deck.theme);
  };
  trackPointer(parts, press, {
    onDrag: (_, way) => {
      // With columns of 50 and 30, the border may go from -34 to 14. A column already narrower
      // than 16 gets a limit of 0, so it can't shrink further but doesn't jump wider either.
      const room = { least: Math.min(0, LEAST_WIDTH - left), most: Math.max(0, right - LEAST_WIDTH) };
      const dx = roundTenth(Math.min(room.most, Math.max(room.least, way.x / view.zoom)));
      // Counted from the widths at the press, not from the last step, so rounding doesn't add up
      // and the sum of both columns stays.
      colWidths = before.with(column, left + dx).with(column + 1, right - dx);
      draw({ ...table, colWidths });
    },
    onEnd: ({ cancelled }) => {
      stage.classList.remove("is-dragging");
      if (cancelled || colWidths === before) {
        draw(table);
        return;
      }
      // Narrower columns can wrap more words, so the height is measured on the table as last drawn
      // and saved only when it exceeds the frame by more than 2.
      const height = node.querySelector("table")?.offsetHeight ?? 0;
      const patch = { colWidths, ...(height > table.h + 2 && { h: height }) };
      controller.apply([{ op: "updateElement", slideId: slide.id, elementId: table.id, patch }]);
    },
  });
}
