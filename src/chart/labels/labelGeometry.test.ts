/*
 * Checks label boxes, leader lines and drags with small numbers that can be worked out by hand.
 */
import { expect, test } from "vitest";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { anchoredLabelRect, applyLabelOffset, labelBox, labelRect, leaderLineToPoint } from "./labelGeometry";

/**
 * The 14 must equal the default font size, which labelBox uses because the labels below set none.
 */
const width = estimateTextWidth("1,250", 14);

test("a label's box is padded, follows its anchor and turns with its text", () => {
  expect(labelBox({ text: "1,250" })).toEqual({ x: -width / 2 - 6, y: -9.5, width: width + 12, height: 19 });
  const turned = labelBox({ text: "1,250", style: { rotation: 90 } });
  expect(turned.width).toBeCloseTo(17 + 12);
  expect(turned.height).toBeCloseTo(width + 2);

  const box = labelRect({ text: "1,250", x: 50, y: 20, textAnchor: "end", verticalAnchor: "top" });
  expect(anchoredLabelRect(50, 20, box.width, box.height, "end", "top")).toEqual(box);
});

// For dx 21 the line would run from the edge at 20, just 1 px and under MIN_LEADER_PX; (5, 5) lies
// inside the box.
test("a leader runs from the box's edge, and only to points well outside", () => {
  const box = { x: -20, y: -10, width: 40, height: 20 };
  expect(leaderLineToPoint(box, { dx: 60, dy: 0 })).toEqual({ x1: 20, y1: 0, x2: 60, y2: 0 });
  expect(leaderLineToPoint(box, { dx: 21, dy: 0 })).toBeUndefined();
  expect(leaderLineToPoint(box, { dx: 5, dy: 5 })).toBeUndefined();
});

test("a drag moves a label as long as it stays inside its bounds", () => {
  const bounds = { left: 0, right: 200, top: 0, bottom: 100 };
  const drag = (dxPx: number) =>
    applyLabelOffset({ offset: { dxPx, dyPx: 0 } }, { x: 100, y: 50 }, { text: "1,250" }, bounds, {
      dx: 0,
      dy: -5,
    });
  // The leader undoes only the drag, not the fallback's -5; negating the zero dyPx gives -0, which
  // toEqual tells apart from 0.
  expect(drag(30)).toEqual({ dx: 30, dy: -5, leader: { dx: -30, dy: -0 } });
  // Centred on x = 200, the box crosses the right bound, so the fallback returns without a leader.
  expect(drag(100)).toEqual({ dx: 0, dy: -5 });
});
