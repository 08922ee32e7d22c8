/*
 * Checks the pure geometry of the view: how slide and board are fitted into a window, and how
 * zooming about a point moves them.
 */
import { expect, test } from "vitest";
import { fitBoard, fitSlide, zoomAbout } from "./canvasView";

test("the slide fits between the bars, within limits", () => {
  // Height decides here: 800 less the insets of 128 and 84 leaves 588, which the slide fills, so y
  // is exactly 128.
  expect(fitSlide({ w: 1200, h: 800 })).toEqual({
    z: expect.closeTo(1.0889, 4),
    x: expect.closeTo(77.33, 2),
    y: expect.closeTo(128),
  });
  expect(fitSlide({ w: 5000, h: 4000 }).z).toBe(1.6);
  expect(fitSlide({ w: 200, h: 150 }).z).toBe(0.25);
});

test("a board higher than the window starts below the top bar", () => {
  expect(fitBoard({ w: 1200, h: 800 }, { w: 1000, h: 4000 })).toEqual({ z: 0.3, x: 450, y: 128 });
});

test("zooming stops at its limit and keeps what lies under the point", () => {
  const view = zoomAbout({ z: 2.4, x: 10, y: 20 }, { x: 600, y: 400 }, 1.2);
  expect(view.z).toBe(2.5);
  expect((600 - view.x) / view.z).toBeCloseTo((600 - 10) / 2.4);
  expect((400 - view.y) / view.z).toBeCloseTo((400 - 20) / 2.4);
});
