import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { rectsOverlap } from "../../base/rect";
import { chartOf } from "../../testing/chartOf";
import { mountEditor, nextFrame } from "../../testing/mountEditor";

test("the first datasheet of a small window covers neither the format bar nor Apply", async () => {
  await page.viewport(900, 600);
  const { editor } = mountEditor(chartOf("stackedBar", [[1, 2]]), {
    rect: { x: 380, y: 160, width: 480, height: 300 },
  });
  await nextFrame();
  editor.sheet?.open();
  const panel = document.querySelector(".pv-sheet-panel")!.getBoundingClientRect();
  expect(editor.bar.rects().map((bar) => rectsOverlap(bar, panel))).toEqual([false, false]);
});
