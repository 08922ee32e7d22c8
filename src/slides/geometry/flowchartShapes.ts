// The flowchart shapes that aren't another preset by a second name.
import { type DrawPreset, drawLine } from "./presetBox";

const QUARTER = Math.PI / 2;

export const FLOWCHART_SHAPES: Record<string, DrawPreset> = {
  // The two bars are open parts after the closed rectangle, so they are outlined without changing
  // the fill.
  flowChartPredefinedProcess: ({ path, w, h }) =>
    path
      .rect(0, 0, w, h)
      .M(0.125 * w, 0)
      .L(0.125 * w, h)
      .M(0.875 * w, 0)
      .L(0.875 * w, h),
  // The arc starts at the top centre and turns half round clockwise to the bottom centre, so the
  // right half of the box is half an ellipse.
  flowChartDelay: ({ path, h, hc, vc }) =>
    path
      .M(0, 0)
      .L(hc, 0)
      .arc(hc, vc, hc, vc, -Math.PI / 2, Math.PI)
      .L(0, h)
      .Z(),
  flowChartInputOutput: ({ path, w, h }) =>
    path.poly([
      [0.2 * w, 0],
      [w, 0],
      [0.8 * w, h],
      [0, h],
    ]),
  flowChartInternalStorage: ({ path, w, h }) => {
    path.rect(0, 0, w, h);
    drawLine(path, [w / 8, 0], [w / 8, h]);
    drawLine(path, [0, h / 8], [w, h / 8]);
  },
  // One control point lies below the box at 1.1075 * h, but the curve itself only gets down to
  // about 0.99 * h.
  flowChartDocument: ({ path, w, h }) =>
    path
      .M(0, 0)
      .L(w, 0)
      .L(w, 0.802 * h)
      .C(w / 2, 0.802 * h, w / 2, 1.1075 * h, 0, 0.9339 * h)
      .Z(),
  // The sheets meet at shared edges and don't overlap: the corner at (0.9259 * w, 0.084 * h)
  // belongs to both sheets behind, for instance. Numbers that occur in two parts have to change
  // together.
  flowChartMultidocument: ({ path, w, h }) => {
    // Only the visible part of the sheets behind.
    path
      .M(0.1376 * w, 0.084 * h)
      .L(0.1376 * w, 0)
      .L(w, 0)
      .L(w, 0.6663 * h)
      .C(0.963 * w, 0.6663 * h, 0.9259 * w, 0.6698 * h, 0.9259 * w, 0.6698 * h)
      .L(0.9259 * w, 0.084 * h)
      .Z()
      .M(0.0709 * w, 0.1701 * h)
      .L(0.0709 * w, 0.084 * h)
      .L(0.9259 * w, 0.084 * h)
      .L(0.9259 * w, 0.7524 * h)
      .C(0.8934 * w, 0.7524 * h, 0.8609 * w, 0.757 * h, 0.8609 * w, 0.757 * h)
      .L(0.8609 * w, 0.1701 * h)
      .Z()
      .M(0, 0.1701 * h)
      .L(0.8609 * w, 0.1701 * h)
      .L(0.8609 * w, 0.8344 * h)
      .C(0.4305 * w, 0.8344 * h, 0.4305 * w, 1.0899 * h, 0, 0.9621 * h)
      .Z();
  },
  flowChartManualInput: ({ path, w, h }) =>
    path.poly([
      [0, 0.2 * h],
      [w, 0],
      [w, h],
      [0, h],
    ]),
  flowChartManualOperation: ({ path, w, h }) =>
    path.poly([
      [0, 0],
      [w, 0],
      [0.8 * w, h],
      [0.2 * w, h],
    ]),
  flowChartPunchedCard: ({ path, w, h }) =>
    path.poly([
      [0, 0.2 * h],
      [0.2 * w, 0],
      [w, 0],
      [w, h],
      [0, h],
    ]),
  // Each arc goes on from where the pen is, so its start angle says which point of the ellipse
  // that is. The top edge dips to 0.2 * h and then rises to 0; the bottom edge, drawn from right
  // to left, repeats that wave 0.8 * h lower.
  flowChartPunchedTape: ({ path, w, h }) =>
    path
      .M(0, 0.1 * h)
      .arcTo(w / 4, 0.1 * h, Math.PI, -Math.PI)
      .arcTo(w / 4, 0.1 * h, Math.PI, Math.PI)
      .L(w, 0.9 * h)
      .arcTo(w / 4, 0.1 * h, 0, -Math.PI)
      .arcTo(w / 4, 0.1 * h, 0, Math.PI)
      .Z(),
  flowChartSummingJunction: ({ path, hc, vc }) => {
    path.ellipse(hc, vc, hc, vc);
    // The factor is the cosine and sine of 45°, which puts the ends of the cross on the ellipse:
    // 70.7 and 35.4 from the centre in a box of 200 × 100.
    const [dx, dy] = [hc * Math.SQRT1_2, vc * Math.SQRT1_2];
    drawLine(path, [hc - dx, vc - dy], [hc + dx, vc + dy]);
    drawLine(path, [hc + dx, vc - dy], [hc - dx, vc + dy]);
  },
  flowChartOr: ({ path, w, h, hc, vc }) => {
    path.ellipse(hc, vc, hc, vc);
    drawLine(path, [hc, 0], [hc, h]);
    drawLine(path, [0, vc], [w, vc]);
  },
  // The order of the points makes two edges cross in the centre, which gives two triangles; going
  // round the corners would give a rectangle.
  flowChartCollate: ({ path, w, h }) =>
    path.poly([
      [0, 0],
      [w, 0],
      [0, h],
      [w, h],
    ]),
  flowChartSort: ({ path, w, h, hc, vc }) => {
    path.poly([
      [hc, 0],
      [w, vc],
      [hc, h],
      [0, vc],
    ]);
    drawLine(path, [0, vc], [w, vc]);
  },
  // The right arc turns anticlockwise and bends into the box as far as 5/6 of the width. The left
  // one turns clockwise and bulges out to x = 0, so both sides curve the same way.
  flowChartOnlineStorage: ({ path, w, h, vc }) =>
    path
      .M(w / 6, 0)
      .L(w, 0)
      .arcTo(w / 6, vc, -QUARTER, -Math.PI)
      .L(w / 6, h)
      .arcTo(w / 6, vc, QUARTER, Math.PI)
      .Z(),
  flowChartMagneticTape: ({ path, w, h, hc, vc }) => {
    const end = Math.PI / 4;
    const bottom = vc + vc * Math.sin(end);
    // From the bottom the arc turns 315° and stops at 45°, at the height `bottom`: 85.4 if h is
    // 100. The foot runs from there to the right edge and back along the bottom.
    path
      .M(hc, h)
      .arc(hc, vc, hc, vc, QUARTER, 3 * QUARTER + end)
      .L(w, bottom)
      .L(w, h)
      .Z();
  },
  // The last arc is an open part: the hidden half of the right end's ellipse, which bends left to
  // 2/3 of the width and makes that end look round.
  flowChartMagneticDrum: ({ path, w, h, vc }) => {
    const d = w / 6;
    path
      .M(d, 0)
      .L(w - d, 0)
      .arc(w - d, vc, d, vc, -QUARTER, Math.PI)
      .L(d, h)
      .arc(d, vc, d, vc, QUARTER, Math.PI)
      .Z()
      .M(w - d, h)
      .arc(w - d, vc, d, vc, QUARTER, Math.PI);
  },
  flowChartDisplay: ({ path, w, h, vc }) =>
    path
      .M(0, vc)
      .L(w / 6, 0)
      .L((5 * w) / 6, 0)
      .arc((5 * w) / 6, vc, w / 6, vc, -QUARTER, Math.PI)
      .L(w / 6, h)
      .Z(),
};
