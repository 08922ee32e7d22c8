// Reorders an agenda. Only a bar moves during the drag; the outline changes at the drop.

import type { Rect } from "../../base/rect";
import {
  agendaBlockIds,
  agendaDropIndex,
  agendaDropSlot,
  moveAgendaItem,
} from "../../chartToolbar/commands/agendaItems";
import { element } from "../../ui/element";
import type { Drag, EditorCore, Stage } from "../core/editorCore";
import { commitAgendaModel, selectAgendaItems } from "./items";
import { agendaRowRects } from "./rowRects";

const DRAGGING_CLASS = "pv-agenda-dragging";
const BAR_THICKNESS_PX = 2;

/** The item moves with its sub-items. */
export function beginAgendaRowDrag(core: EditorCore, itemId: string): Drag | undefined {
  // Draws pending edits before the rows are measured. The ids, rows and rectangles taken below are
  // kept for the whole drag, so they must describe the same outline.
  core.flush();
  const { sheet } = core.document;
  const ids = sheet.table.series.map(({ id }) => id);
  const from = ids.indexOf(itemId);
  // An item that isn't drawn has no row, so a row's position in this list can differ from its
  // `index` in the outline, which is what the drop works with.
  const rows = agendaRowRects(core.stage).map((row) => ({ ...row, index: ids.indexOf(row.id) }));
  if (from < 0 || ids.length < 2 || rows.length === 0) return undefined;

  const axis = sheet.spec.agenda?.layout === "blocks" ? "x" : "y";
  const rects = rows.map(({ rect }) => rect);
  const block = agendaBlockIds(sheet, itemId);
  const dimmed = rows.filter(({ id }) => block.includes(id));
  for (const row of dimmed) row.element.classList.add(DRAGGING_CLASS);
  const bar = document.body.appendChild(element("div", "pv-agenda-drop"));
  let to = from;

  const cancel = () => {
    bar.remove();
    for (const row of dimmed) row.element.classList.remove(DRAGGING_CLASS);
  };
  return {
    move(pointer) {
      const target = rows[agendaDropIndex(rects, pointer, axis)]?.index ?? ids.length;
      const landing = agendaDropSlot(sheet, from, target);
      to = landing.to;
      // Finds the first drawn row at or after the slot. With rows at 0, 2 and 3 and a slot of 1,
      // the bar goes before row 2.
      const next = rows.find(({ index }) => index >= landing.slot);
      // The last rows of a tile may be sub-items: the bar belongs after the chapter that contains them.
      const last = rects.findLast((rect) => rects.every((other) => !encloses(other, rect)));
      placeBar(core.stage, bar, next?.rect ?? last ?? rects[0], axis, next ? "before" : "after");
      bar.classList.toggle("is-shown", to !== from);
    },
    drop() {
      cancel();
      if (to === from) return;
      commitAgendaModel(core, moveAgendaItem(core.document.sheet, from, to));
      selectAgendaItems(core, [itemId]);
    },
    cancel,
  };
}

/**
 * Strict on all four sides, so a rectangle encloses neither itself nor one that shares an edge
 * with it. If equality counted, `last` above would find nothing.
 */
const encloses = (outer: Rect, inner: Rect) =>
  outer.x < inner.x &&
  outer.y < inner.y &&
  outer.x + outer.width > inner.x + inner.width &&
  outer.y + outer.height > inner.y + inner.height;

/** Lays the bar along one edge of a rectangle in chart coordinates. */
function placeBar({ chart }: Stage, bar: HTMLElement, rect: Rect, axis: "x" | "y", side: "before" | "after") {
  const toClient = chart.view.svg.getScreenCTM();
  if (!toClient) return;
  // The length of one chart unit on screen, taken from both matrix entries so that a rotation
  // doesn't shrink it: a = 0 and b = 2 give 2.
  const scale = Math.hypot(toClient.a, toClient.b);
  const [across, along] = axis === "x" ? (["width", "height"] as const) : (["height", "width"] as const);
  const start = new DOMPoint(rect.x, rect.y);
  if (side === "after") start[axis] += rect[across];
  const { x, y } = start.matrixTransform(toClient);
  // The rotation turns about the bar's start point, and the shift by half the thickness follows
  // along the turned axes, so the bar stays centred on the edge in a rotated chart too.
  Object.assign(bar.style, {
    left: `${x}px`,
    top: `${y}px`,
    [across]: `${BAR_THICKNESS_PX}px`,
    [along]: `${rect[along] * scale}px`,
    transformOrigin: "0 0",
    transform: `rotate(${Math.atan2(toClient.b, toClient.a)}rad) translate${axis.toUpperCase()}(-50%)`,
  });
}
