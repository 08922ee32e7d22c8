// A drawing tool makes its element between press and release; a click makes one of the usual size.
import {
  type Frame,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type SlideElement,
  type Theme,
} from "../../deck/model/schemas";
import { groundOfNew, groundsArriving } from "../../slides/render/chartColors";
import { shapeSvgMarkup } from "../../slides/render/shapeSvg";
import { element } from "../../ui/element";
import { insertElement } from "../elements/elementCommands";
import {
  DEFAULT_ELEMENT_SIZES,
  DRAW_TOOL_SHAPES,
  newShapeElement,
  newTableElement,
  newTextElement,
} from "../elements/elementFactories";
import type { StudioTool } from "../viewState";
import { constrainDrawBox, roundTenth } from "./boxGeometry";
import type { CanvasParts } from "./canvasParts";
import { injectEditStyles } from "./editStyles";
import { trackPointer } from "./trackPointer";

/**
 * The two tools left out make nothing by dragging; `startDrawing` returns early for them, which
 * narrows `tool` to this type.
 */
export type DrawTool = Exclude<StudioTool, "select" | "sticker">;

/**
 * A drag smaller than this counts as a click. Lines and texts need only the width, since they are
 * often drawn almost flat.
 */
const SMALLEST_DRAWN = 12;
/** Least height for a line of text and for the sample table. */
const SMALLEST_HEIGHTS: Partial<Record<DrawTool, number>> = { text: 28, table: 100 };

/** `onText` receives a new text box, to be written into at once. */
export function startDrawing(
  parts: CanvasParts,
  press: PointerEvent,
  onText: (elementId: string) => void,
): void {
  const { controller, stage, view } = parts;
  const { tool, shapePreset } = controller.state;
  const { theme } = controller.deck;
  // Kept in slide points, so the corner stays at its place on the slide even if the view moves
  // during the drag.
  const start = view.clientToStage(press.clientX, press.clientY);
  if (tool === "select") return;
  if (tool === "sticker") {
    parts.options.placeSticker?.(start);
    return;
  }
  const slide = controller.slide();
  // Pictures under the new element are known by the time it is drawn.
  if (slide) void groundsArriving(slide);
  // The preset belongs to the shape tool alone; other tools must not pick up one left in the
  // state.
  const preset = tool === "shape" ? shapePreset : undefined;
  const preview = createDrawPreview(tool, theme, preset);
  // Stays undefined when no drag is reported, which makes `drawnBox` use the usual size.
  let drawn: Frame | undefined;
  trackPointer(parts, press, {
    onDrag: (event) => {
      const end = view.clientToStage(event.clientX, event.clientY);
      drawn = constrainDrawBox(start, end, tool, event.shiftKey);
      // Attached at the first drag step, so a mere click shows no preview.
      if (!preview.el.isConnected) stage.append(preview.el);
      preview.update(drawn);
    },
    onEnd: ({ cancelled }) => {
      preview.el.remove();
      if (cancelled) return;
      const box = drawnBox(tool, start, drawn);
      // Looked up for the final box, because the ground depends on where the element ends up.
      const ground = slide && groundOfNew(slide, theme, box);
      const element = newElement(tool, theme, box, { preset, ground });
      // Writing starts only if the element was really inserted; otherwise there would be no text
      // box to edit.
      if (insertElement(controller, element) && tool === "text") onText(element.id);
    },
  });
}

/** The box of the new element: the drawn one, or the usual size around a click, within the slide. */
export function drawnBox(tool: DrawTool, start: { x: number; y: number }, drawn?: Frame): Frame {
  const [usualWidth, usualHeight] = DEFAULT_ELEMENT_SIZES[tool];
  const isDrawn =
    drawn !== undefined &&
    drawn.w >= SMALLEST_DRAWN &&
    (drawn.h >= SMALLEST_DRAWN || tool === "line" || tool === "text");
  // A text drawn 300 × 5 becomes 300 × 28, while a rectangle drawn 300 × 5 is dropped for the
  // usual size, centred on the press. A clicked text starts at the pointer and is centred only in
  // height.
  const box = isDrawn
    ? { ...drawn, h: Math.max(drawn.h, SMALLEST_HEIGHTS[tool] ?? 0) }
    : {
        x: tool === "text" ? start.x : start.x - usualWidth / 2,
        y: start.y - usualHeight / 2,
        w: usualWidth,
        h: usualHeight,
      };
  // Moves the box into the slide without shrinking it. The outer `Math.max` comes last, so a box
  // larger than the slide starts at 0 rather than at a negative position.
  return {
    x: roundTenth(Math.max(0, Math.min(box.x, SLIDE_WIDTH - box.w))),
    y: roundTenth(Math.max(0, Math.min(box.y, SLIDE_HEIGHT - box.h))),
    w: roundTenth(box.w),
    h: roundTenth(box.h),
  };
}

/**
 * Boxes are in slide points, since `el` is placed inside the stage and scales with it.
 */
export interface DrawPreview {
  readonly el: HTMLElement;
  update(box: Frame): void;
}

/** Shows what a tool is about to make, with its size below. */
function createDrawPreview(tool: DrawTool, theme: Theme, preset?: string): DrawPreview {
  injectEditStyles();
  const body = element("div", "pvs-draw-body");
  const size = element("div", "pvs-draw-size");
  const el = element("div", `pvs-draw pvs-draw--${tool}`, body, size);
  // Twelve cells fill the grid of 3 rows and 4 columns that the edit styles lay out.
  if (tool === "table") body.innerHTML = "<i></i>".repeat(12);
  const shape = DRAW_TOOL_SHAPES[tool];
  return {
    el,
    update: ({ x, y, w, h }) => {
      Object.assign(el.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
      const height = tool === "line" ? 0 : Math.round(h);
      size.textContent = `${Math.round(w)}${height > 0 ? ` × ${height}` : ""}`;
      // Text and table have no shape to draw: their body keeps what it was given above.
      if (!shape) return;
      // Made at 0, 0 because the SVG has its own coordinates; the outer element already carries
      // the position.
      const drawn = newShapeElement(shape, theme, { x: 0, y: 0, w, h }, preset);
      body.innerHTML = `<svg viewBox="0 0 ${w} ${h}" preserveAspectRatio="none">${shapeSvgMarkup(drawn)}</svg>`;
    },
  };
}

function newElement(
  tool: DrawTool,
  theme: Theme,
  box: Frame,
  { preset, ground }: { preset?: string; ground?: string },
): SlideElement {
  if (tool === "text") return newTextElement(theme, box, "Text", ground);
  if (tool === "table") return newTableElement(theme, box, ground);
  return newShapeElement(DRAW_TOOL_SHAPES[tool] ?? "rect", theme, box, preset);
}
