/*
 * Drives the controls of the property popup in a real browser and checks how many undo steps one
 * gesture leaves behind. A test opens the popup for one part of a sample chart, sends many small
 * inputs with drawings between them, and ends the gesture the way its control does: with a change
 * event, by closing the popup or by leaving the field. Undoing must then bring back the sheet as
 * it was when the popup opened.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { mountEditor, nextFrame } from "../../testing/mountEditor";

/**
 * Takes the last one in the page, as editors from elsewhere may come before it.
 */
const panel = () => [...document.querySelectorAll<HTMLElement>(".qd-editor")].at(-1)!;
const find = <T extends HTMLElement>(selector: string, within: ParentNode = document) =>
  within.querySelector<T>(selector)!;

async function openPanel(chartName: string, part: string) {
  const { chart, core, editor } = mountEditor(EDITABLE_CHARTS[chartName]());
  // `part` is just the beginning of an id, and the first drawn part that matches is taken.
  const [id, { context }] = [...core.selection.parts].find(([name]) => name.startsWith(part))!;
  core.selection.set([{ id, context, level: "detail" }]);
  editor.popup.editFocusedElement();
  await nextFrame();
  return { chart, core, popup: editor.popup, sheet: core.document.sheet };
}

/** Slowly, with a drawing in between. */
async function slide(slider: HTMLInputElement, values: readonly number[]) {
  for (const value of values) {
    slider.value = String(value);
    slider.dispatchEvent(new InputEvent("input", { bubbles: true }));
    await nextFrame();
    await nextFrame();
  }
}

test("a drag of a slider is one undo step", async () => {
  const { chart, core, sheet } = await openPanel("line", "point:A:1");
  const slider = find<HTMLInputElement>("input[type=range]", panel());
  await slide(slider, [Number(slider.min), Number(slider.max)]);
  slider.dispatchEvent(new Event("change"));
  await slide(slider, [Number(slider.min)]);
  slider.dispatchEvent(new Event("change"));
  // Two change events end two drags. The first holds two inputs with drawings between them and
  // still counts as one.
  expect(chart.getSession().undo).toHaveLength(2);
  core.history.undo();
  core.history.undo();
  expect(core.document.sheet).toEqual(sheet);
});

test("all that is picked in one opened colour picker is one undo step", async () => {
  const { core, popup, sheet } = await openPanel("clusteredBar", "bar:A:1");
  find(".qd-editor-swatches button:last-of-type", panel()).click();
  const hue = find<HTMLInputElement>(".qd-colorpicker input[type=range]");
  for (const value of [20, 200, 300]) {
    await slide(hue, [value]);
    // The pause lies between picks while the picker stays open, so neither time nor drawing may
    // split the step.
    await new Promise((resolve) => setTimeout(resolve, 80));
  }
  popup.close();
  core.flush();
  expect(core.document.sheet).not.toEqual(sheet);
  core.history.undo();
  expect(core.document.sheet).toEqual(sheet);
});

test("a typed date is one undo step, whatever days it passes through", async () => {
  const { chart, core, sheet } = await openPanel("gantt", "gantt-shade");
  const day = find<HTMLInputElement>("input[type=date]", panel());
  day.focus();
  // Month and day make a full date with the old year, and the digits of the new year pass through
  // further dates before 2027 is complete.
  await userEvent.keyboard("1031");
  await nextFrame();
  await userEvent.keyboard("2027");
  await nextFrame();
  day.blur();
  expect(chart.getSession().undo).toHaveLength(1);
  core.history.undo();
  expect(core.document.sheet).toEqual(sheet);
});
