import { expect, test } from "vitest";
import type { ChartModel } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { EditedDocument } from "./document";
import { EditHistory } from "./history";

/** `frame` stands for the animation frame in which the editor draws and records. */
function opened(model: ChartModel = chartOf("stackedBar", [[1, 3, 2]])) {
  const document = new EditedDocument(model, { onChange() {}, onStepBoundary: () => history.record() });
  const history: EditHistory = new EditHistory(document, () => {});
  const title = (text: string) => document.edit(({ spec }) => Object.assign(spec, { title: { text } }));
  const frame = () => {
    document.settle();
    history.record();
  };
  return { document, history, title, frame, shownTitle: () => document.drawn.spec.title?.text };
}

const SORTED = chartOf("stackedBar", [[1, 3, 2]], { categoryOrder: "descending" });

test("edits of a sorted chart count in the drawn order, until it is drawn again, and reach the sheet in its own", () => {
  const { document, history, frame } = opened(SORTED);
  expect(document.drawn.table.categories).toEqual(["B", "C", "A"]);
  document.edit(({ table }) => table.values[0].splice(0, 1, 0));
  document.edit(({ spec }) => Object.assign(spec, { points: { "S1:0": { fill: "red" } } }));
  frame();
  expect(document.sheet).toMatchObject({ table: { values: [[1, 0, 2]] }, spec: { points: { "S1:1": {} } } });
  expect(document.drawn).toMatchObject({
    table: { categories: ["C", "A", "B"] },
    spec: { points: { "S1:2": {} } },
  });

  history.undo();
  expect([document.sheet, document.drawn.table.categories]).toEqual([SORTED, ["B", "C", "A"]]);
  document.edit(({ spec }) => delete spec.categoryOrder);
  frame();
  expect([document.drawn.table.categories, document.order]).toEqual([["A", "B", "C"], undefined]);
});

test("the model after edits that aren't made leaves the chart, its history and a preview as they are", () => {
  const { document, history, title, frame, shownTitle } = opened(SORTED);
  document.preview(({ spec }) => Object.assign(spec, { title: { text: "Preview" } }));
  const before = document.sheet;
  expect(document.modelAfter(() => title("Tried")).spec.title?.text).toBe("Tried");
  expect([document.sheet, shownTitle(), document.hasUserEdited]).toEqual([before, "Preview", false]);
  frame();
  expect(history.canUndo).toBe(false);
});

test("an edit leaves the earlier model alone, and shares with it what it didn't change", () => {
  const { document, title, frame } = opened(SORTED);
  const before = { drawn: document.drawn, sheet: document.sheet };
  title("Sales");
  frame();
  expect(before.drawn.spec.title).toBeUndefined();
  expect(document.drawn.table).toBe(before.drawn.table);
  expect(document.sheet.table).toBe(before.sheet.table);
});

test.each<[string, ChartModel, object]>([
  [
    "a legend group without series goes",
    chartOf("stackedBar", [[1]], {
      legend: { groups: [{ id: "legend2" }] },
      size: { widthPx: 1, heightPx: 1 },
    }),
    { legend: undefined, size: undefined },
  ],
  [
    "a full ball stands for at least the largest value",
    chartOf("harveyBall", [[12, "x"]], { harveyBall: { maxOverride: 10 } }),
    { harveyBall: { maxOverride: 12 } },
  ],
  [
    "a Gantt chart shows no legend",
    chartOf("gantt", [["2026-01-05"]], { series: { S1: { label: { place: "legend" } } } }),
    { series: undefined },
  ],
])("%s, and that is no edit", (_, model, expected) => {
  const { document, history, frame } = opened(model);
  document.edit(() => {});
  frame();
  const spec = new Map(Object.entries(document.sheet.spec));
  expect(Object.fromEntries(Object.keys(expected).map((key) => [key, spec.get(key)]))).toEqual(expected);
  expect([history.canUndo, history.differsFromBaseline]).toEqual([false, false]);
});

test("the edits of one frame are one entry, of which the last fifty are kept", () => {
  const { history, title, frame, shownTitle } = opened();
  for (let edit = 1; edit <= 51; edit++) {
    title("between");
    title(String(edit));
    frame();
  }
  for (let undo = 0; undo < 51; undo++) history.undo();
  expect([shownTitle(), history.canUndo]).toEqual(["1", false]);
  history.redo();
  expect(shownTitle()).toBe("2");
  title("other");
  expect(history.canRedo).toBe(false);
  history.undo();
  expect(shownTitle()).toBe("2");
});

test("editing back to the start leaves entries, but nothing to save", () => {
  const { document, history, title, frame } = opened();
  title("Sales");
  frame();
  document.edit(({ spec }) => delete spec.title);
  frame();
  expect([history.state.undo.length, history.differsFromBaseline]).toEqual([2, false]);
});

test("a step is one entry, apart from what came before it; a cancelled one leaves none", () => {
  const { document, history, title, frame, shownTitle } = opened();
  title("before");
  const outer = document.beginStep();
  title("first");
  frame();
  const inner = document.beginStep();
  title("inner");
  inner.cancel();
  expect(shownTitle()).toBe("first");
  title("last");
  expect(history.differsFromBaseline).toBe(true);
  outer.commit();
  outer.cancel();
  expect([shownTitle(), history.state.undo.length]).toEqual(["last", 2]);

  const open = document.beginStep();
  title("undone");
  history.undo();
  open.cancel();
  expect([shownTitle(), history.canRedo]).toEqual(["last", true]);
});

test("a preview is shown, but is neither saved nor the ground of the next edit", () => {
  const { document, history, frame, shownTitle } = opened();
  let ends = 0;
  document.preview(
    ({ spec }) => Object.assign(spec, { title: { text: "preview" } }),
    () => ends++,
  );
  frame();
  expect([shownTitle(), document.sheet.spec.title, history.canUndo]).toEqual(["preview", undefined, false]);
  document.edit(({ spec }) => Object.assign(spec, { cornerRadius: 2 }));
  expect([shownTitle(), ends]).toEqual([undefined, 1]);
});
