/*
 * Runs the inline typing of chart texts in a real browser page, from the key or click that opens a
 * field to the text stored in the model. Each test mounts a chart through `open`, starts an edit
 * by pointer, by key, through `editor.captions` or by switching a caption on, and finds the open
 * element with `field`. It then reads the model, the history or the drawing back. Waits and
 * flushes stand between steps where the field opens, or the model settles, after the call that
 * caused it.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { distanceBetween, rectCentre } from "../../base/rect";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { centreOf, click, doubleClick, mountEditor, nextFrame, pressKey } from "../../testing/mountEditor";
import { setFocused } from "../core/selectedParts";
import type { ChartMountOptions } from "../mountOptions";
import { captionText } from "./captionTexts";
import { drawnTexts } from "./drawnText";

const shown = { visible: true };
/**
 * The columns add up to 50 for North and 80 each for South and West, so North comes last when a
 * test sorts the categories in descending order.
 */
const bars = (spec: Partial<ChartSpec> = {}) => {
  const model = chartOf(
    "stackedBar",
    [
      [10, 60, 30],
      [40, 20, 50],
    ],
    {
      axes: { x: { labels: shown }, y: { labels: shown, title: { text: "Revenue" } } },
      title: { text: "Growth" },
      footnote: { text: "Source" },
      ...spec,
    },
  );
  model.table.categories = ["North", "South", "West"];
  return model;
};

function open(model: ChartModel, options?: Partial<ChartMountOptions>) {
  const mounted = mountEditor(model, options);
  const { core } = mounted;
  // An id may be drawn as one element for each line; the first is enough for these short texts.
  const text = (id: string) => drawnTexts(core.stage, id)[0];
  /** Just behind the start of this character. */
  const atLetter = (id: string, index: number) => {
    // The extent is in the text's own units, and the screen matrix carries the point through zoom
    // and rotation. A quarter of the width stays nearer to the letter's start than to its end, so
    // the caret lands before it.
    const { x, y, width, height } = text(id).getExtentOfChar(index);
    return new DOMPoint(x + width / 4, y + height / 2).matrixTransform(text(id).getScreenCTM()!);
  };
  // `model` is a function, so each call reads the chart's state at that moment and not the one at
  // mounting.
  return { ...mounted, text, atLetter, model: () => mounted.chart.getModel() };
}

const field = () => document.querySelector<HTMLElement>(".pv-caption-inline-edit.is-open");

/**
 * An input's text isn't among its child nodes, so a range can't measure it and its own box is
 * used. For other fields the range measures the text itself, whatever the size of the element
 * around it.
 */
function typedBox(): DOMRect {
  if (field() instanceof HTMLInputElement) return field()!.getBoundingClientRect();
  const range = document.createRange();
  range.selectNodeContents(field()!);
  return range.getBoundingClientRect();
}

const FRAMES: Record<string, Partial<ChartMountOptions>> = {
  upright: {},
  "zoomed and turned": { rect: { x: 100, y: 90, width: 672, height: 420 }, rotation: 20, rotatable: true },
};
/**
 * The plus sign marks where the caret must have been: index 3 of "Growth" lies between "Gro" and
 * "wth".
 */
const TEXTS: [id: string, read: (model: ChartModel) => unknown, expected: string][] = [
  ["title", ({ spec }) => spec.title?.text, "Gro+wth"],
  ["axisTitle:y", ({ spec }) => spec.axes?.y?.title?.text, "Rev+enue"],
  ["axis:x:cat:1", ({ table }) => table.categories[1], "Sou+th"],
];

for (const [name, frame] of Object.entries(FRAMES)) {
  test.each(TEXTS)(
    `${name}, %s is typed where it stands, from the clicked letter`,
    async (id, read, expected) => {
      const { text, atLetter, model } = open(bars(), frame);
      const drawn = text(id);
      doubleClick(drawn, atLetter(id, 3));
      const { x, y, width, height } = typedBox();
      // Centres are compared because the bounding box of a turned text is larger than the text,
      // while its middle stays the same.
      expect(Math.hypot(x + width / 2 - centreOf(drawn).x, y + height / 2 - centreOf(drawn).y)).toBeLessThan(
        1.5,
      );
      // The drawn text turns transparent but stays in the drawing, so nothing is seen twice while
      // it is typed over.
      expect(getComputedStyle(drawn).fillOpacity).toBe("0");
      await userEvent.keyboard("+{Enter}");
      expect(read(model())).toBe(expected);
      expect(field()).toBeNull();
      expect(getComputedStyle(drawn).fillOpacity).toBe("1");
    },
  );
}

test("a key replaces the selected title, and Escape brings it back without leaving", async () => {
  const onLeave = vi.fn();
  const { core, chart } = open(bars(), { onLeave });
  setFocused(core.selection, ["title"]);
  // The first key has to open the field with its own letter, and the second has to arrive in that
  // field.
  await userEvent.keyboard("tx");
  expect(field()?.textContent).toBe("tx");
  await userEvent.keyboard("{Escape}");
  expect([chart.hasUnsavedChanges(), onLeave.mock.calls.length, field()]).toEqual([false, 0, null]);
});

test.each(["title", "label:segments:S1:0"])(
  "keys that end the typing of %s leave the focus on the chart",
  async (id) => {
    const { core, editor } = open(bars({ labels: { segments: shown } }));
    // The second round opens the same text again, after Enter has already stored "a".
    for (const key of ["{Enter}", "{Escape}"]) {
      if (id === "title") editor.captions.beginTyped(id, "a");
      else editor.labels.beginTyped(id, "a");
      await userEvent.keyboard(key);
      expect(document.activeElement).toBe(core.stage.root);
    }
  },
);

// A title grows upwards and a footnote downwards, so the edge that stays is the one named here.
test.each([
  ["title", "bottom"],
  ["footnote", "top"],
] as const)("a second line of the %s leaves its %s where it is", async (id, edge) => {
  const { editor, model } = open(bars());
  editor.captions.beginTyped(id, "a");
  const before = field()!.getBoundingClientRect();
  await userEvent.keyboard("{Shift>}{Enter}{/Shift}b");
  expect(field()!.getBoundingClientRect()[edge]).toBeCloseTo(before[edge]);
  expect(field()!.getBoundingClientRect().height).toBeCloseTo(2 * before.height);
  await userEvent.keyboard("{Enter}");
  expect(model().spec[id]?.text).toBe("a\nb");
});

test("a soft line break from PowerPoint stays one", async () => {
  const { editor, model } = open(bars());
  editor.captions.beginTyped("title", "a");
  // This goes through the browser's own text insertion, so the vertical tab reaches the field's
  // content and has to become a newline when that is read.
  document.execCommand("insertText", false, "\vb");
  await userEvent.keyboard("{Enter}");
  expect(model().spec.title?.text).toBe("a\nb");
});

test("a second click renames a category of a sorted chart, but never to a blank", async () => {
  const { text, model, editor } = open(bars({ categoryOrder: "descending" }));
  click(text("axis:x:cat:2"));
  expect(field()).toBeNull();
  // The first click selects the label, and this one opens it. The id counts positions as drawn:
  // position 2 is North, which is entry 0 of the table.
  click(text("axis:x:cat:2"));
  await userEvent.keyboard("{End}ern{Enter}");
  editor.captions.beginTyped("axis:x:cat:0", " ");
  await userEvent.keyboard("{Enter}");
  expect(model().table.categories).toEqual(["Northern", "South", "West"]);
});

test("Enter and Escape belong to an input method while it composes", () => {
  const { editor } = open(bars());
  editor.captions.beginTyped("title", "に");
  // While composing, Enter accepts the proposed characters and Escape drops them, so neither may
  // close the field.
  for (const key of ["Enter", "Escape"]) pressKey(key, field()!, { isComposing: true });
  expect(editor.captions.isEditing("title")).toBe(true);
});

test("Space on a button presses it, and leaves the selected title alone", async () => {
  const { core, mount } = open(bars());
  const button = mount.appendChild(document.createElement("button"));
  button.onclick = vi.fn();
  setFocused(core.selection, ["title"]);
  button.focus();
  await userEvent.keyboard(" ");
  expect(button.onclick).toHaveBeenCalledOnce();
  expect(field()).toBeNull();
});

test("a caption that is switched on is typed at once, and Apply keeps what is being typed", async () => {
  const onSave = vi.fn();
  const { editor } = open(bars(), { onSave });
  editor.commands.toggle("subtitle");
  // The field isn't open yet when `toggle` returns, and keys sent too early would miss it.
  await nextFrame();
  await nextFrame();
  await userEvent.keyboard("EUR m");
  // No Enter comes before this, so `apply` itself has to take over the text of the open field.
  editor.commands.apply();
  expect(onSave.mock.calls[0][0].model.spec.subtitle.text).toBe("EUR m");
});

test.each(["title", "yAxisTitle"] as const)(
  "a %s that is added and left empty is no undo step",
  async (id) => {
    const { editor, core, model } = open(chartOf("stackedBar", [[1, 2]]));
    const before = model();
    editor.commands.toggle(id);
    await vi.waitFor(() => expect(field()).not.toBeNull());
    await userEvent.keyboard("{Enter}");
    // Pending work is applied first, or a step that is still to be recorded would escape the
    // check.
    core.flush();
    expect([model(), core.history.canUndo]).toEqual([before, false]);
  },
);

test("a caption that is switched on and typed is one undo step", async () => {
  const { editor, core, model } = open(bars());
  editor.commands.toggle("subtitle");
  await vi.waitFor(() => expect(field()).not.toBeNull());
  await userEvent.keyboard("EUR m{Enter}");
  core.flush();
  expect(model().spec.subtitle).toEqual({ text: "EUR m" });
  core.history.undo();
  // One undo must remove both the caption and its text. Nothing left to undo shows that the two
  // weren't recorded separately.
  expect([model().spec.subtitle, core.history.canUndo]).toEqual([undefined, false]);
});

test.each([
  ["title", "title", "Growth"],
  ["yAxisTitle", "axisTitle:y", "Revenue"],
] as const)(
  "the %s that is switched back on keeps its text when its field is left",
  async (toggle, id, text) => {
    const { core, editor } = open(bars());
    editor.commands.toggle(toggle);
    // Both captions are present at the start, so the first call switches the caption off and the
    // second brings it back.
    editor.commands.toggle(toggle);
    await vi.waitUntil(field);
    expect(getSelection()?.toString()).toBe(text);
    field()?.blur();
    expect(captionText(core.document.drawn, id)?.text).toBe(text);
  },
);

test.each(["stackedBar", "clusteredBar", "horizontalBar", "waterfall", "gantt", "agenda", "agendaBlocks"])(
  "every text of %s opens where it is drawn, and what is typed is drawn there",
  (name) => {
    const { chart, core, editor } = open(EDITABLE_CHARTS[name](), FRAMES["zoomed and turned"]);
    const ids = chart.chart.allGraphicIds().filter((id) => captionText(core.document.drawn, id));
    // Without this, a chart whose ids resolve to no text would pass with an empty loop.
    expect(ids.length).toBeGreaterThan(2);
    for (const [index, id] of ids.entries()) {
      const [drawn, ...lines] = drawnTexts(core.stage, id);
      expect(editor.captions.beginSelectAll(id), id).toBe(true);
      // The places are comparable just when one element shows the complete stored text; a wrapped
      // or shortened one has a different box.
      if (lines.length === 0 && drawn?.textContent === captionText(core.document.drawn, id)?.text) {
        expect(distanceBetween(rectCentre(typedBox()), centreOf(drawn)), id).toBeLessThan(2);
      }
      // The index makes each text unique, so one that is stored under another id is noticed.
      editor.captions.beginTyped(id, `x${index}`);
      editor.captions.commit();
      chart.flushPendingLayout();
      expect(drawnTexts(core.stage, id)[0]?.textContent, id).toBe(`x${index}`);
    }
  },
);
