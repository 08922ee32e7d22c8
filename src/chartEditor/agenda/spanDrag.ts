// The grips at the right edge of an agenda's tiles, which draw a tile out over more columns.

import { clamp } from "../../base/clamp";
import { graphicId } from "../../chart/graphicId";
import { agendaItemIdOf } from "../../chartToolbar/commands/agendaItems";
import type { AgendaSpec } from "../../kernel/model/chartModel";
import { isEmptyRecord, setOrRemove } from "../../kernel/model/specOverrides";
import { layoutAgendaGrid } from "../../models/agenda/agendaGrid";
import type { Drag, EditorCore, Stage } from "../core/editorCore";
import { focusedAgendaItemIds, selectAgendaItems } from "./items";
import { chartRectOf } from "./rowRects";

export interface AgendaGrips {
  /** Returns false when the press is on no grip. */
  track(press: PointerEvent, target: Element): boolean;
}

/** A grip shows while its item is pointed at, selected or resized. */
export function createAgendaGrips(core: EditorCore): AgendaGrips {
  const { document, selection, stage } = core;
  let draggedId: string | undefined;

  function updateAgendaGrips() {
    if (document.drawn.spec.type !== "agenda") return;
    const shown = [...focusedAgendaItemIds(selection), agendaItemIdOf(selection.hoveredId ?? ""), draggedId];
    for (const grip of gripsOf(stage)) grip.classList.toggle("is-shown", shown.includes(itemOfGrip(grip)));
  }
  for (const event of ["selection", "hover", "painted"] as const) core.on(event, updateAgendaGrips);
  core.on("gesture", () => {
    // The dragged item is forgotten before the grips are updated; in the other order its grip
    // could stay shown after the drag.
    if (!core.gestures.isDragging) draggedId = undefined;
    updateAgendaGrips();
  });

  return {
    track(press, target) {
      if (!target.matches(GRIP)) return false;
      // Set ahead of the tracking, so that the grip stays shown when the pointer leaves the tile.
      draggedId = itemOfGrip(target);
      core.gestures.track(press, () => beginAgendaSpanDrag(core, target), { thresholdPx: 0 });
      return true;
    },
  };
}

const GRIP = "[data-agenda-grip]";
const gripsOf = ({ chart }: Stage) => [...chart.view.svg.querySelectorAll(GRIP)];
const itemOfGrip = (grip: Element) => grip.getAttribute("data-agenda-grip") ?? "";

/** The columns are those from before the drag, although a wider tile may change the grid. */
function beginAgendaSpanDrag(core: EditorCore, grip: Element): Drag | undefined {
  const { document, stage } = core;
  const itemId = itemOfGrip(grip);
  const { agenda } = document.sheet.spec;
  const tile = stage.chart
    .findGraphicElements(graphicId.agendaItem(itemId))
    .find((element) => element.matches(".pv-agenda-tile"));
  // A missing `data-pitch` gives NaN, which `!(pitch > 0)` below rejects along with zero. A test
  // for `pitch <= 0` would let it through to the division in `move`.
  const pitch = Number(grip.parentElement?.dataset.pitch);
  if (agenda?.layout !== "blocks" || !(tile instanceof SVGGraphicsElement) || !(pitch > 0)) return undefined;
  const { columns } = layoutAgendaGrid(gripsOf(stage).map(itemOfGrip), agenda);
  if (columns < 2) return undefined;

  const left = chartRectOf(stage, tile).x;
  // Opened before the first edit, so that the edits made while moving become one undo step at the
  // drop and a cancel takes them back together.
  const step = document.beginStep();
  return {
    move({ x }) {
      // With a pitch of 100 and 4 columns, 260 from the left edge rounds to 3 columns, 380 to 4,
      // which is stored as "row", and 120 to 1, which is stored as no span at all.
      const count = clamp(Math.round((x - left) / pitch), 1, columns);
      const span = count === columns ? "row" : count > 1 ? count : undefined;
      // Pointer moves that stay within the same column count end here, without another edit.
      if (span === document.sheet.spec.agenda?.span?.[itemId]) return;
      document.edit(({ spec }) => spec.agenda && setAgendaSpan(spec.agenda, itemId, span), { atOnce: true });
    },
    drop() {
      step.commit();
      selectAgendaItems(core, [itemId]);
    },
    cancel: step.cancel,
  };
}

function setAgendaSpan(agenda: AgendaSpec, itemId: string, span: number | "row" | undefined) {
  // Works on a copy, so the record read from the agenda isn't changed in place. An undefined span
  // drops the item's entry, and with the last entry the whole `span` goes from the agenda.
  const spans = { ...agenda.span };
  setOrRemove(spans, itemId, span);
  setOrRemove(agenda, "span", isEmptyRecord(spans) ? undefined : spans);
}
