// Puts new things on the timeline.

import { ganttHitTest } from "../../chart/gantt/ganttHit";
import {
  addGanttDateLine,
  addGanttShade,
  addTodayLine,
  hasTodayLine,
  insertGanttBar,
  insertGanttMilestone,
  removeTodayLine,
} from "../../chartToolbar/commands/ganttInserts";
import type { GanttPlacementTool } from "../../chartToolbar/commands/placementTools";
import { parseDateOrToday } from "../../kernel/values/dates";
import { withRoomForMoved } from "../../kernel/values/ganttItems";
import { ganttCalendarRange } from "../../models/gantt/ganttCalendar";
import type { ClientPoint, EditorCore } from "../core/editorCore";
import { commitGanttModel } from "./editGantt";

/** Bars and milestones need a row under the point; all need the timeline. Returns whether something was placed. */
export function placeGantt(core: EditorCore, tool: GanttPlacementTool, point: ClientPoint): boolean {
  const hit = timelineHit(core, point);
  if (hit?.region !== "body") return false;
  const { seriesIndex: row, date } = hit;
  if (tool === "gantt-shade" || tool === "gantt-dateline") {
    const add = tool === "gantt-shade" ? addGanttShade : addGanttDateLine;
    commitGanttModel(core, ({ gantt }) => ({ gantt: add(gantt, date) }));
    return true;
  }
  if (row === null) return false;
  const insert = tool === "gantt-bar" ? insertGanttBar : insertGanttMilestone;
  insertInRow(core, insert, row, date);
  return true;
}

/** The calendar becomes longer for what ends behind it. */
export function insertInRow(core: EditorCore, insert: typeof insertGanttMilestone, row: number, date: Date) {
  commitGanttModel(core, (before) => {
    const { table, gantt } = insert(before.table, before.gantt, row, date);
    return { table, gantt: withRoomForMoved(table, gantt, before) };
  });
}

/** The row and the date under a point; nothing on other charts. */
export function timelineHit(core: EditorCore, { clientX, clientY }: ClientPoint) {
  if (core.document.drawn.spec.type !== "gantt") return null;
  core.flush();
  return ganttHitTest(core.stage.chart.view.svg, clientX, clientY);
}

/** Adds or removes the today line. `notify` receives a message when a new one is outside the timeline. */
export function addGanttTodayLine(core: EditorCore, notify: (message: string) => void) {
  const { gantt: before } = core.document.drawn.spec;
  const adds = !hasTodayLine(before);
  commitGanttModel(core, ({ gantt }) => ({ gantt: adds ? addTodayLine(gantt) : removeTodayLine(gantt) }));
  const { start, end } = ganttCalendarRange(before);
  const today = parseDateOrToday("today") ?? start;
  if (adds && (today < start || today >= end)) notify("Today is outside the timeline — extend the calendar");
}
