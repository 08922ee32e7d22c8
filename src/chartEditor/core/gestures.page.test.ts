/*
 * Drives the editor's pointer gestures with simulated presses in a real page and checks what they
 * leave behind. The first tests share a mounted editor that logs the callbacks of a tracked drag
 * together with clicks on the drawing, so one list shows both their order and what is absent. The
 * last test uses a Gantt chart's own drags and checks them through the undo entries.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { chartOf, starter } from "../../testing/chartOf";
import { drag, mountEditor, press } from "../../testing/mountEditor";

/** An editor at twice its size in which a press anywhere on the drawing is tracked. */
function mountTracking() {
  const onLeave = vi.fn();
  const mounted = mountEditor(chartOf("stackedBar", [[1, 2]]), {
    designReferenceSize: { width: 240, height: 150 },
    onLeave,
  });
  const { core } = mounted;
  const { svg } = core.stage.chart.view;
  const heard: string[] = [];
  svg.addEventListener("click", () => heard.push("click"));
  // The drag reports its distance from the press in chart units, so 20 client pixels at double
  // size are logged as "move 10".
  svg.addEventListener("pointerdown", (event) =>
    core.gestures.track(event, (from) => ({
      move: (to) => heard.push(`move ${Math.round(to.x - from.x)}`),
      drop: () => heard.push("drop"),
      cancel: () => heard.push("cancel"),
    })),
  );
  // Simulated keys go to the focused element, so Escape starts from the editor's root.
  core.stage.root.focus();
  return { ...mounted, svg, heard, onLeave };
}

test("a drag moves once a frame in chart units, leaves the frame alone and has no closing click", async () => {
  const { chart, core, svg, heard } = mountTracking();
  await drag(svg, 2, 0);
  // Two pixels are too few to start a drag, so the press stays a click. Splicing empties the log
  // for the real drag below.
  expect(heard.splice(0)).toEqual(["click"]);

  const pointer = press(svg);
  // Not awaited, so both moves fall into the same frame and only the later offset is logged.
  void pointer.moveBy(10, 0);
  await pointer.moveBy(20, 0);
  expect([core.gestures.isDragging, document.body.matches(".pv-dragging")]).toEqual([true, true]);
  pointer.release();
  expect([heard, chart.getRect().x, document.body.matches(".pv-dragging")]).toEqual([
    ["move 10", "drop"],
    100,
    false,
  ]);
});

type Tracking = ReturnType<typeof mountTracking> & { pointer: ReturnType<typeof press> };

test.each<[string, (tracking: Tracking) => unknown]>([
  ["Escape", () => userEvent.keyboard("{Escape}")],
  ["a pointer that is taken away", ({ pointer }) => pointer.cancel()],
  ["a cleared selection", ({ chart }) => chart.deselectAll()],
  ["dispose", ({ chart }) => chart.dispose()],
])("%s cancels a drag, and doesn't leave the chart", async (_, interrupt) => {
  const tracking = mountTracking();
  const pointer = press(tracking.svg);
  await pointer.moveBy(20, 0);
  await interrupt({ ...tracking, pointer });
  // If the drag were still followed, this would log "move 20", and the release would add "drop" or
  // "click".
  await pointer.moveBy(40, 0);
  pointer.release();
  expect([tracking.heard, tracking.onLeave.mock.calls]).toEqual([["move 10", "cancel"], []]);
  expect(document.body.matches(".pv-dragging")).toBe(false);
});

test("Escape leaves the chart, but not while its frame is dragged", async () => {
  const { core, onLeave } = mountTracking();
  const pointer = press(core.stage.root.querySelector('[data-handle="e"]')!);
  await userEvent.keyboard("{Escape}");
  pointer.release();
  expect(onLeave).not.toHaveBeenCalled();
  // With the handle released, the same key now leaves the chart.
  await userEvent.keyboard("{Escape}");
  expect(onLeave).toHaveBeenCalledOnce();
});

test("a dragged Gantt bar is one undo step, a cancelled one none; the divider doesn't move the chart", async () => {
  const onLeave = vi.fn();
  const gantt = starter("gantt");
  const { chart, core, part } = mountEditor(gantt, { onLeave });
  const before = structuredClone(core.document.sheet);
  const barId = chart.chart.allGraphicIds().find((id) => id.startsWith("gantt-bar:"))!;
  // Looks the bar up anew at each call, as a repaint may replace its element.
  const left = () => part(barId).getBoundingClientRect().left;
  const start = left();

  const pointer = press(part(barId));
  await pointer.moveBy(80, 0);
  expect([left() > start, core.gestures.isDragging]).toEqual([true, true]);
  await userEvent.keyboard("{Escape}");
  pointer.release();
  expect([left(), chart.hasUnsavedChanges(), onLeave.mock.calls]).toEqual([start, false, []]);

  await drag(part(barId), 80, 0);
  expect(chart.getModel().table.values).not.toEqual(before.table.values);
  await drag(part("gantt-divider"), 30, 0);
  // One entry for the bar and one for the divider; an entry from the cancelled drag would make it
  // three.
  expect([chart.getRect().x, chart.getSession().undo.length]).toEqual([100, 2]);
  core.history.undo();
  core.history.undo();
  expect(core.document.sheet).toEqual(before);
});
