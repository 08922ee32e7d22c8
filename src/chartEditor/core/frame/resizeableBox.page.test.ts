import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { centreOf, drag, press } from "../../../testing/mountEditor";
import { ResizeableBox, type ResizeableBoxOptions } from "./resizeableBox";

/** On a stage that is shown at half size. */
function mountBox(options: Partial<ResizeableBoxOptions> = {}) {
  const mount = document.body.appendChild(document.createElement("div"));
  mount.style.cssText = "width:800px; height:600px; transform:scale(0.5); transform-origin:0 0";
  const heard = { onChange: vi.fn(), onDragEnd: vi.fn() };
  const box = ResizeableBox.mount({
    mount,
    rect: { x: 100, y: 100, width: 300, height: 200 },
    ...heard,
    ...options,
  });
  onTestFinished(() => {
    box.dispose();
    mount.remove();
  });
  const find = (selector: string) => box.frame.querySelector<HTMLElement>(selector)!;
  return { box, find, grip: find(".pv-frame-grip"), ...heard };
}

test("a move begins after three pixels of the host, and stays inside it", async () => {
  const { box, grip, find, onChange, onDragEnd } = mountBox();
  await drag(grip, 1.4, 0);
  expect([onChange.mock.calls, onDragEnd.mock.calls]).toEqual([[], []]);

  const pointer = press(grip);
  await pointer.moveBy(1.5, 0);
  expect(onChange).toHaveBeenLastCalledWith({ x: 103, y: 100, width: 300, height: 200 }, "move");
  expect(find(".pv-drag-frame--move")).not.toBeNull();
  // The last move counts although its frame hasn't come.
  void pointer.moveBy(900, -900);
  pointer.release();
  expect([box.getRect().x, box.getRect().y, onDragEnd.mock.calls.length]).toEqual([500, 0, 1]);
  expect(find(".pv-drag-frame")).toBeNull();
});

test("Shift keeps a move to its longer axis, whatever the host snaps to", async () => {
  const { box, grip } = mountBox({ beforeUpdate: (rect) => ({ ...rect, x: rect.x + 1, y: rect.y + 1 }) });
  const pointer = press(grip, { shiftKey: true });
  await pointer.moveBy(20, 10);
  expect(box.getRect()).toMatchObject({ x: 141, y: 100 });
  await pointer.moveBy(10, 20);
  expect(box.getRect()).toMatchObject({ x: 100, y: 141 });
  pointer.release();
});

test("the content moves the frame only where the host allows it; a no-drag zone never does", async () => {
  let isAllowed = false;
  const { box } = mountBox({ allowContentDrag: () => isAllowed });
  const zone = box.frame.appendChild(document.createElement("button"));
  zone.dataset.qdNoDrag = "true";
  await drag(box.content, 10, 0);
  isAllowed = true;
  await drag(zone, 10, 0);
  expect(box.getRect().x).toBe(100);
  await drag(box.content, 10, 0);
  expect(box.getRect().x).toBe(120);
});

test("the rotate handle turns the card and the cursors of its handles", async () => {
  const onRotate = vi.fn();
  const { box, find, onChange } = mountBox({ rotatable: true, onRotate });
  const handle = find('[data-handle="rotate"]');
  await drag(handle, centreOf(box.card).y - centreOf(handle).y + 3, 0, { shiftKey: true });
  expect([box.getRotation(), onRotate.mock.lastCall, onChange.mock.calls]).toEqual([45, [45], []]);
  const top = find('[data-handle="n"]');
  await userEvent.hover(top);
  expect(getComputedStyle(top).cursor).toMatch(/rotate\(45.*nesw-resize$/);
});

test("a resolution at the end of the meta text is set apart", () => {
  const { box, find } = mountBox({ metaText: ({ width }) => (width > 200 ? `${width} @2×` : "small") });
  expect(find(".pv-meta-resolution").textContent).toBe("@2×");
  box.setRect({ width: 100 });
  expect([box.frame.textContent, find(".pv-meta-resolution"), box.getRect().height]).toEqual([
    "small",
    null,
    200,
  ]);
});
