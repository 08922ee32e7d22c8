/*
 * Checks which recommendation a chart gets, and when the editor shows it. The first half calls the
 * choice directly with small models. The second half mounts an editor on fake time, edits its
 * table and collects what the host hears as "shown" and "clicked".
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { ChartSpec, ChartType } from "../kernel/model/chartModel";
import { chartOf } from "../testing/chartOf";
import { mountEditor } from "../testing/mountEditor";
import type { ChartMountOptions } from "./mountOptions";
import { pickRecommendation } from "./recommendations";

const YEARS = ["2019", "2020", "2021", "2022"];
const QUARTERS = ["Q1 24", "Q2 24", "Q3 24"];
const SHOWN = { visible: true };

/**
 * Year or quarter names replace the categories that `chartOf` gives, since the rules for growth
 * and jumps depend on them.
 */
function over(categories: string[], type: ChartType, values: number[][], spec?: Partial<ChartSpec>) {
  const model = chartOf(type, values, spec);
  model.table.categories = categories;
  return model;
}

// The rows sit close to the limits. A first total of 0 allows no growth rate, 90 to 130 is a jump
// of 44 %, and 100, 105, 110 stays below 15 % throughout. A footnote of one space counts as
// missing, and axis labels without `visible` don't count as shown.
test.each([
  ["cagr", over(YEARS, "clusteredBar", [[100, 110, 120, 130]])],
  ["legendOff", over(YEARS, "clusteredBar", [[0, 110, 120, 130]])],
  ["delta", over(QUARTERS, "line", [[100, 90, 130]])],
  ["legendOff", over(QUARTERS, "line", [[100, 105, 110]])],
  [undefined, chartOf("line", [[1, 9]], { series: { S1: { label: { place: "hidden" } } } })],
  ["totals", chartOf("stackedBar", [[1], [2]])],
  ["axisOff", chartOf("waterfall", [[1]], { labels: { segments: SHOWN }, axes: { y: { labels: SHOWN } } })],
  [undefined, chartOf("waterfall", [[1]], { labels: { segments: SHOWN }, axes: { y: { labels: {} } } })],
  ["footnote", chartOf("donut", [[1]], { title: { text: "Share" }, footnote: { text: " " } })],
  [undefined, chartOf("harveyBall", [[1]], { title: { text: "Share" } })],
])("the recommendation is %s (%#)", (id, model) => {
  expect(pickRecommendation(model, new Set())?.id).toBe(id);
});

function open(options?: Partial<ChartMountOptions>) {
  // Just these three are faked, so animation frames keep running in real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const heard: string[] = [];
  const mounted = mountEditor(
    over(YEARS, "stackedBar", [
      [1, 2, 3, 4],
      [1, 1, 1, 1],
    ]),
    {
      onRecommendation: (kind, id) => heard.push(`${kind} ${id}`),
      ...options,
    },
  );
  const editAndWait = (ms: number, isUserEdit = true) => {
    // Changes the second year alone. First and last totals stay 2 and 5, so the growth rate
    // remains the first choice.
    mounted.core.document.edit(({ table }) => table.values[0].splice(1, 1, Date.now() % 97), {
      atOnce: true,
      isUserEdit,
    });
    vi.advanceTimersByTime(ms);
  };
  return { ...mounted, heard, editAndWait };
}

test("one is shown when the user's edits pause, once, and the next no sooner than 20 s later", () => {
  const { editor, heard, editAndWait } = open();
  editAndWait(5000, false);
  // Two edits 1000 ms apart: the second restarts the wait of 1200 ms, so nothing is heard yet.
  editAndWait(1000);
  editAndWait(1000);
  expect(heard).toEqual([]);
  editAndWait(1200);
  const button = editor.bar.itemElement("cagr");
  expect(document.querySelector(".pv-tb-rec")).toBe(button);
  button?.click();
  // The click armed the tool, and while a tool is armed nothing is recommended.
  editor.placement.disarm();
  // The check comes 1.2 s after this edit, too early, and isn't repeated. It takes the next edit,
  // after the 20 s, to bring the next one.
  editAndWait(21_000);
  expect(heard).toEqual(["shown cagr", "clicked cagr"]);
  editAndWait(1200);
  expect(heard.slice(2)).toEqual(["shown totals"]);
});

test("none is shown while a tool is armed, or where the host wants none", () => {
  const armed = open();
  armed.editor.commands.place("delta");
  armed.editAndWait(2000);
  const unwanted = open({ recommendations: false });
  unwanted.editAndWait(2000);
  expect([armed.heard, unwanted.heard]).toEqual([[], []]);
});
