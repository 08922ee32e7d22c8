/*
 * Drags the scrollbar's thumb with synthetic pointer events, then ends its life through the
 * signal.
 */
import { expect, test } from "vitest";
import { mountOverlayScrollbar } from "./overlayScrollbar";

test("the thumb keeps a length to grab, and dragging it scrolls to scale", () => {
  const box = document.body.appendChild(document.createElement("div"));
  box.style.cssText = "width: 200px; height: 200px; overflow-y: auto";
  box.innerHTML = '<div style="height: 2000px"></div>';
  const life = new AbortController();
  mountOverlayScrollbar(box, { signal: life.signal });
  const thumb = box.querySelector<HTMLElement>(".pv-overlay-scrollbar")!;
  // Synthetic events belong to no active pointer, for which the real method would throw.
  thumb.setPointerCapture = () => {};
  const send = (type: string, clientY: number) =>
    thumb.dispatchEvent(new PointerEvent(type, { clientY, bubbles: true }));
  send("pointerdown", 50);
  // To scale the thumb would be 194 * 200 / 2000 = 19.4 px, so the minimum applies.
  expect(thumb.style.height).toBe("24px");
  send("pointermove", 67);
  expect(box.scrollTop).toBeCloseTo(180, 0); // 1800 px of scrolling on 170 px of way
  life.abort();
  expect(thumb.isConnected).toBe(false);
});
