import { expect, test } from "vitest";
import type { ChartSpec } from "../../kernel/model/chartModel";
import {
  captionAlignTargets,
  captionBlockHeight,
  defaultCaptionFrame,
  footnoteBlockHeight,
  layoutCaptions,
} from "./captionLayout";

const spec: ChartSpec = {
  version: "2.0.0",
  type: "stackedBar",
  data: { kind: "embedded" },
  title: { text: "Revenue" },
  subtitle: { text: "€ million" },
  footnote: { text: "Source: annual report" },
};

test("captions keep room for their lines and gaps; blank ones keep none", () => {
  expect(captionBlockHeight(spec, 600)).toBe(20 + 4 + 15 + 4);
  expect(footnoteBlockHeight(spec, 600)).toBe(10 + 11);
  const blank = { ...spec, title: { text: "  " }, subtitle: undefined };
  expect(captionBlockHeight(blank, 600)).toBe(0);
  expect(layoutCaptions(blank, defaultCaptionFrame(blank, 600, 300)).title).toBeUndefined();
});

test("before anything is measured, captions fill the chart from edge to edge", () => {
  const { title, footnote } = layoutCaptions(spec, defaultCaptionFrame(spec, 600, 300));
  expect(title?.y).toBe(0);
  expect(footnote && footnote.y + footnote.height).toBe(300);
});

test("the title stands above what is drawn under it, not above what is beside it", () => {
  const plot = { minX: 0, minY: 100, maxX: 600, maxY: 280 };
  const boxes = [
    { minX: 0, minY: 80, maxX: 40, maxY: 90 },
    { minX: 500, minY: 10, maxX: 600, maxY: 90 },
  ];
  const bottomOf = (align: "left" | "center" | "right") => {
    const { subtitle } = layoutCaptions(
      { ...spec, title: { ...spec.title, align } },
      { boxes, plot, frame: plot },
    );
    return subtitle && subtitle.y + subtitle.height;
  };
  expect(bottomOf("left")).toBe(80 - 4);
  expect(bottomOf("right")).toBe(10 - 4);
});

test("captions keep a gap from what is drawn beside them", () => {
  const plot = { minX: 0, minY: 100, maxX: 600, maxY: 280 };
  const arrowAt = (x: number) => [{ minX: x, minY: 60, maxX: x + 200, maxY: 90 }];
  const unit = { ...spec, title: undefined };
  const place = (x: number) => layoutCaptions(unit, { boxes: arrowAt(x), plot, frame: plot }).subtitle;
  const end = place(500)?.width ?? 0;
  expect(place(end + 5)?.y).toBe(place(500)?.y);
  expect(place(end + 1)?.y).toBeLessThan(60);
});

test("a dragged title takes the subtitle along", () => {
  const targets = captionAlignTargets(spec, "title", defaultCaptionFrame(spec, 600, 300));
  expect(targets.map(({ align, x }) => [align, x])).toEqual([
    ["left", 0],
    ["center", 300],
    ["right", 600],
  ]);
  expect(targets[2].block.map(({ kind, x }) => [kind, x])).toEqual([
    ["title", 600],
    ["subtitle", 0],
  ]);
});
