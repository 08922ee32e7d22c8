/*
 * Checks in a real browser what the overlays draw: selection rings, tooltips and a marquee that is
 * shifted as in a drag. Each test takes a new SVG from `canvas`, draws into its focus layer and
 * reads the outcome back from the DOM. Layout and running animations are needed, since the tests
 * measure boxes and wait for fades to end.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { createChartLayers } from "../../chart/draw/layers";
import { createSvgElement } from "../../chart/draw/svgElements";
import { applyDragTranslate } from "../drag/translate";
import { drawMarquee } from "./marquee";
import { drawSelectionRings } from "./rings";
import { drawTooltip } from "./tooltip";

const RECT = { x: 20, y: 20, width: 40, height: 10 };

/**
 * The view box has the size of the SVG, so one unit is one pixel and the frame ends at 300 and
 * 200.
 */
function canvas() {
  const svg = document.body.appendChild(
    createSvgElement("svg", { width: 300, height: 200, viewBox: "0 0 300 200" }),
  );
  onTestFinished(() => svg.remove());
  const find = (selector: string) => svg.querySelector<SVGGraphicsElement>(selector)!;
  const boxOf = (selector: string) => {
    const { x, y, width, height } = find(selector).getBBox();
    return { x, y, width, height };
  };
  return { svg, layer: createChartLayers(svg).focus, find, boxOf };
}

test("a redraw lets the rings fade on, and rings that come during the fade-out stay", async () => {
  const { layer, find } = canvas();
  drawSelectionRings(layer, [{ rect: RECT }]);
  const group = find(".pv-selection-rings");
  const [fadeIn] = group.getAnimations();
  drawSelectionRings(layer, [{ rect: RECT }]);
  expect(group.getAnimations()).toEqual([fadeIn]);

  // The empty draw starts a fade-out and the next draw cancels it. A cancelled animation fires no
  // finish event, so nothing empties the group later.
  drawSelectionRings(layer, []);
  drawSelectionRings(layer, [{ rect: RECT }]);
  await group.getAnimations()[0].finished;
  // Glow, line and white inner line; the box is 10 high, which leaves room for the last.
  expect(group.childElementCount).toBe(3);

  drawSelectionRings(layer, []);
  // The second empty draw finds no change, so it neither restarts the fade nor cuts it short.
  drawSelectionRings(layer, []);
  expect(group.childElementCount).toBe(3);
  await expect.poll(() => group.childElementCount).toBe(0);
  // The fade-out fills forwards, so the group would stay at 0 if it weren't cancelled at its end.
  expect(getComputedStyle(group).opacity).toBe("1");
});

test("the ring of a text ends at the frame, and its grips keep their presses from the chart", () => {
  const { svg, layer, find, boxOf } = canvas();
  const [onResize, onMove, onRotate, onChart] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const rect = { x: 1, y: -5, width: 40, height: 20 };
  drawSelectionRings(layer, [{ rect, textBox: true, moveCross: true, onResize, onMove, onRotate }]);
  // Padding of 3 would start the box at -2, -8. The left side stops at the frame's 0, the top at
  // the text's own -5.
  expect(boxOf(".pv-sel-ring")).toEqual({ x: 0, y: -5, width: 44, height: 23 });

  for (const type of ["pointerdown", "click"]) {
    svg.addEventListener(type, onChart);
    for (const grip of [".pv-sel-handle:last-child", ".pv-label-move-grab", ".pv-label-rotate"]) {
      find(grip).dispatchEvent(new PointerEvent(type, { bubbles: true }));
    }
  }
  expect(onResize).toHaveBeenCalledExactlyOnceWith({ fx: 1, fy: 1 }, expect.any(PointerEvent));
  expect([onMove, onRotate, onChart].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0]);
});

test("a tooltip stands below and right of its point, unless the frame would cut it", () => {
  const { layer, boxOf } = canvas();
  drawTooltip(layer, { x: 10, y: 10, lines: ["Begin", "End"] });
  expect(boxOf(".pv-tooltip rect")).toMatchObject({ x: 24, y: 24, height: 40 });
  drawTooltip(layer, { x: 10, y: 190, lines: ["Begin", "End"] });
  // Below the point the box would end at 190 + 14 + 40 = 244, past 200, so it starts at 190 - 14 -
  // 40.
  expect(boxOf(".pv-tooltip rect")).toMatchObject({ x: 24, y: 136 });
});

test("a tooltip stays upright in a turned chart", () => {
  const { svg, layer, find } = canvas();
  svg.style.transform = "rotate(90deg)";
  drawTooltip(layer, { x: 10, y: 10, lines: ["A long hint"] });
  expect(find(".pv-tooltip rect").getBoundingClientRect().height).toBeCloseTo(25, 0);
});

test("the steps of a drag don't add up, and a cancelled one leaves the element's own transform", () => {
  const { svg, layer, find } = canvas();
  drawMarquee(layer, RECT);
  const moved = find(".pv-marquee-rect");
  moved.setAttribute("transform", "rotate(5)");
  applyDragTranslate({ svg }, ".pv-marquee-rect", 5, 5);
  applyDragTranslate({ svg }, ".pv-marquee-rect", 8, 0);
  // The second step replaces the first: the sum would be 13, 5.
  expect(moved.getAttribute("transform")).toBe("translate(8,0) rotate(5)");
  applyDragTranslate({ svg }, ".pv-marquee-rect", 0, 0);
  expect(moved.getAttribute("transform")).toBe("rotate(5)");
});
