// The flowchart shapes that aren't another preset by a second name.
import { type DrawPreset, drawLine } from "./presetBox";
import type { PathBuilder } from "./shapePath";

const QUARTER = Math.PI / 2;

export const FLOWCHART_SHAPES: Record<string, DrawPreset> = {
  flowChartPredefinedProcess: ({ path, w, h }) =>
    path
      .rect(0, 0, w, h)
      .M(0.125 * w, 0)
      .L(0.125 * w, h)
      .M(0.875 * w, 0)
      .L(0.875 * w, h),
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
  flowChartDocument: ({ path, w, h }) => drawDocument(path, 0, 0, w, h),
  flowChartMultidocument: ({ path, w, h }) => {
    // Of the sheets behind, only what the one before them leaves to see.
    for (const behind of [0.2, 0.1]) {
      const [top, right, bottom] = [0.2 - behind, 0.8 + behind, 0.9 - behind];
      path.poly([
        [behind * w, (top + 0.1) * h],
        [behind * w, top * h],
        [right * w, top * h],
        [right * w, bottom * h],
        [(right - 0.1) * w, bottom * h],
        [(right - 0.1) * w, (top + 0.1) * h],
      ]);
    }
    drawDocument(path, 0, 0.2 * h, 0.8 * w, h);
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
  flowChartPunchedTape: ({ path, w, h, hc }) =>
    path
      .M(0, 0.1 * h)
      .C(0.17 * w, 0.2 * h, 0.33 * w, 0.2 * h, hc, 0.1 * h)
      .C(0.67 * w, 0, 0.83 * w, 0, w, 0.1 * h)
      .L(w, 0.9 * h)
      .C(0.83 * w, 0.8 * h, 0.67 * w, 0.8 * h, hc, 0.9 * h)
      .C(0.33 * w, h, 0.17 * w, h, 0, 0.9 * h)
      .Z(),
  flowChartSummingJunction: ({ path, hc, vc }) => {
    path.ellipse(hc, vc, hc, vc);
    const [dx, dy] = [hc * Math.SQRT1_2, vc * Math.SQRT1_2];
    drawLine(path, [hc - dx, vc - dy], [hc + dx, vc + dy]);
    drawLine(path, [hc + dx, vc - dy], [hc - dx, vc + dy]);
  },
  flowChartOr: ({ path, w, h, hc, vc }) => {
    path.ellipse(hc, vc, hc, vc);
    drawLine(path, [hc, 0], [hc, h]);
    drawLine(path, [0, vc], [w, vc]);
  },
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
  flowChartOnlineStorage: ({ path, w, h, vc }) =>
    path
      .M(w / 6, 0)
      .L(w, 0)
      .Q((2 * w) / 3, vc, w, h)
      .L(w / 6, h)
      .Q(-w / 6, vc, w / 6, 0)
      .Z(),
  flowChartMagneticTape: ({ path, w, h, hc, vc }) =>
    path
      .M(hc, h)
      .arc(hc, vc, hc, vc, QUARTER, 3 * QUARTER)
      .L(w, h)
      .Z(),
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

/** A sheet with a torn lower edge. */
function drawDocument(path: PathBuilder, left: number, top: number, right: number, bottom: number) {
  const x = (part: number) => left + part * (right - left);
  const y = (part: number) => top + part * (bottom - top);
  path
    .M(left, top)
    .L(right, top)
    .L(right, y(0.8))
    .C(x(0.75), y(0.6), x(0.5), y(0.6), x(0.5), y(0.8))
    .C(x(0.25), bottom, x(0.1), bottom, left, y(0.9))
    .Z();
}
