// Charts, shapes, tables and fitted texts are laid out anew while the pointer resizes them, so that strokes, corners
// and letters keep their sizes. All other elements are stretched, or reflow by themselves.

import type { ResizeHandle } from "../../base/resizeRect";
import type { Frame, SlideElement, TableElement } from "../../deck/model/schemas";
import { chartColorsOn } from "../../slides/render/chartColors";
import { type ChartResizer, createChartResizer } from "../../slides/render/chartElement";
import { renderElementBody } from "../../slides/render/slideRenderer";
import { growsWithText, textHeight } from "../../slides/render/textBoxHeight";
import { roundTenth } from "./boxGeometry";
import type { CanvasParts } from "./canvasParts";

export interface LiveLayout {
  /** One box for each element. Drawn once a frame, however often it is called. */
  follow(boxes: readonly Frame[]): void;
  /** The boxes, with room for the texts that get narrower. */
  withRoomForTexts(boxes: readonly Frame[], handle: ResizeHandle): readonly Frame[];
  /** Changes other than the frame that follow from an element's new size. */
  patchOf(element: SlideElement, box: Frame): Partial<TableElement>;
  end(): void;
}

export function startLiveLayout(parts: CanvasParts, elements: readonly SlideElement[]): LiveLayout {
  const { theme } = parts.controller.deck;
  const slide = parts.controller.slide()!;
  const resizers = new Map<SlideElement, ChartResizer>();
  const rowHeights = new Map<SlideElement, number[]>();
  for (const element of elements) {
    const resizer =
      element.kind === "chart" && createChartResizer(element, chartColorsOn(slide, theme, element));
    if (resizer) resizers.set(element, resizer);
    const table = element.kind === "table" && drawnTable(parts, element);
    if (table)
      rowHeights.set(
        element,
        [...table.rows].map(({ offsetHeight }) => offsetHeight),
      );
  }
  const isRedrawn = (element: SlideElement) =>
    element.kind === "shape" ||
    element.kind === "table" ||
    (element.kind === "text" && element.style.autofit === "shrink");
  const redrawn = elements.filter(isRedrawn);
  /** How high the texts are that aren't cut off: where these are, somebody has chosen the height. */
  const textHeights = elements.map((element) => {
    if (element.kind !== "text" || !growsWithText(element)) return undefined;
    const height = textHeight(element, theme);
    return height <= element.h + 1 ? height : undefined;
  });
  let frame = 0;
  let latest: readonly Frame[] = elements;

  const resized = (element: SlideElement, { w, h }: Frame): SlideElement => {
    if (element.kind !== "table") return { ...element, w, h };
    return { ...element, w, h, ...tableSizes(element, { w, h }, rowHeights.get(element) ?? []) };
  };
  const draw = () => {
    frame = 0;
    for (const element of [...resizers.keys(), ...redrawn]) {
      const node = parts.nodeFor(element.id);
      const box = latest[elements.indexOf(element)];
      if (!node) continue;
      const resizer = resizers.get(element);
      if (resizer) resizer.resize(node, box.w, box.h);
      else {
        node.replaceChildren();
        renderElementBody(node, resized(element, box), slide, theme);
      }
    }
  };
  return {
    follow: (boxes) => {
      latest = boxes;
      if (resizers.size + redrawn.length > 0) frame ||= requestAnimationFrame(draw);
    },
    withRoomForTexts: (boxes, handle) =>
      boxes.map((box, i) => {
        const element = elements[i];
        const before = textHeights[i];
        if (element.kind !== "text" || before === undefined) return box;
        const height = textHeight({ ...element, w: box.w }, theme);
        const followsText = before > element.h - 1 && (handle === "e" || handle === "w");
        const h = followsText ? height : Math.max(box.h, height);
        return { ...box, y: handle.includes("n") ? box.y + box.h - h : box.y, h };
      }),
    patchOf: (element, box) => {
      if (element.kind !== "table") return {};
      if (frame) draw();
      // No table is lower than its words. Its outer lines may reach out of the frame.
      const height = drawnTable(parts, element)?.offsetHeight ?? 0;
      return {
        h: roundTenth(height > box.h + 2 ? height : box.h),
        ...tableSizes(element, box, rowHeights.get(element) ?? []),
      };
    },
    end: () => {
      cancelAnimationFrame(frame);
      for (const resizer of resizers.values()) resizer.dispose();
    },
  };
}

/** The rows and columns of a table that fills another frame. `shown` are the heights that its rows were drawn in. */
function tableSizes(
  table: TableElement,
  { w, h }: Pick<Frame, "w" | "h">,
  shown: readonly number[],
): Pick<TableElement, "colWidths" | "rowHeights"> {
  const { colWidths } = table;
  const height = shown.reduce((sum, row) => sum + row, 0);
  return {
    ...(colWidths && w !== table.w && { colWidths: colWidths.map((width) => (width * w) / table.w) }),
    ...(height > 0 && h !== table.h && { rowHeights: shown.map((row) => roundTenth((row * h) / height)) }),
  };
}

function drawnTable(parts: CanvasParts, { id }: TableElement): HTMLTableElement | null | undefined {
  return parts.nodeFor(id)?.querySelector("table");
}
