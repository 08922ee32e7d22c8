import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import { mountEditor, nextFrame } from "../../testing/mountEditor";

test("the first datasheet opens under a format bar that it would cover", async () => {
  const { editor } = mountEditor(chartOf("stackedBar", [[1, 2]]), {
    rect: { x: 470, y: 200, width: 480, height: 300 },
  });
  await nextFrame();
  editor.sheet?.open();
  const panel = document.querySelector(".pv-sheet-panel")!.getBoundingClientRect();
  expect(panel.left).toBeLessThan(editor.bar.rect().right);
  expect(panel.top).toBeGreaterThan(editor.bar.rect().bottom);
});
