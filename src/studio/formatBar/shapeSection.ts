// The bar for shapes and lines.
import type { ShapeElement, SlideElement, Theme } from "../../deck/model/schemas";
import { isLine } from "../../slides/render/shapeSvg";
import { type ElementPatch, patchSelection } from "../elements/elementCommands";
import type { StudioController } from "../studioController";
import type { BarItem } from "./barControls";
import { arrowheadControls, type LineControl, type LineEnd, type LineLook, lineStyleRow } from "./linePanels";
import { buildSwatchGrid, type ColorControl } from "./swatchPanel";

/** Each command changes all selected shapes; the bar shows the state of the first one. */
export function shapeItems(controller: StudioController, shapes: readonly ShapeElement[]): BarItem[] {
  const [first] = shapes;
  const areLines = shapes.every(isLine);
  const now = () => controller.elements().find(isShape) ?? first;
  const patchShapes = (patchOf: (shape: ShapeElement) => ElementPatch) =>
    patchSelection(controller, (element) => (isShape(element) ? patchOf(element) : undefined));

  const stroke: ColorControl = {
    current: () => lineLook(now(), areLines).color,
    noneLabel: "No line",
    onPick: (color) => patchShapes((shape) => strokeColorPatch(shape, color)),
  };
  const line: LineControl = {
    current: () => lineLook(now(), areLines),
    minWidth: areLines ? 0.5 : 0,
    onWidth: (width) => patchShapes((shape) => strokeWidthPatch(shape, width, controller.deck.theme)),
    onDash: (dash) => patchShapes(() => ({ dash: dash ?? null })),
  };
  if (areLines) {
    return [
      {
        icon: "lineColor",
        label: "Line colour",
        color: stroke.current(),
        panel: (button) => buildSwatchGrid(controller, button, stroke),
      },
      { icon: "lineWeight", label: "Weight and dash", panel: () => lineStyleRow(line) },
      {
        icon: "lineEnds",
        label: "Arrowheads",
        panel: () =>
          arrowheadControls({
            current: () => lineEnds(now()),
            onHead: (end) => patchShapes(() => ({ headEnd: end ?? null })),
            onTail: (end) => patchShapes((shape) => tailPatch(shape, end)),
          }),
      },
    ];
  }
  // A plain colour takes the place of a gradient or picture, which would cover it.
  const setFill = (color: string) => patchShapes(() => ({ fill: color, gradient: null, fillImage: null }));
  const fill: ColorControl = { current: () => now().fill, noneLabel: "No fill", onPick: setFill };
  return [
    {
      icon: "fillColor",
      label: "Fill",
      color: fill.current(),
      panel: (button) => buildSwatchGrid(controller, button, fill),
    },
    {
      icon: "borderColor",
      label: "Border",
      color: stroke.current(),
      panel: (button) => borderPanel(controller, button, stroke, line),
    },
  ];
}

/** Colours, weight and dashes in one panel. */
export function borderPanel(
  controller: StudioController,
  button: Element,
  color: ColorControl,
  line: LineControl,
) {
  const panels = [buildSwatchGrid(controller, button, color), lineStyleRow(line)];
  return {
    content: panels.flatMap(({ content }) => content),
    refresh: () => {
      for (const panel of panels) panel.refresh?.();
    },
  };
}

function isShape(element: SlideElement): element is ShapeElement {
  return element.kind === "shape";
}

function lineLook(shape: ShapeElement, isLineShape: boolean): LineLook {
  const { fill, stroke, strokeWidth, dash } = shape;
  const hasStroke = Boolean(stroke) && stroke !== "none";
  const isStroked = hasStroke && strokeWidth > 0;
  if (isLineShape) return { color: hasStroke ? stroke : fill, width: strokeWidth, dash };
  return { color: isStroked ? stroke : "none", width: isStroked ? strokeWidth : 0, dash };
}

function strokeColorPatch(shape: ShapeElement, color: string): ElementPatch {
  if (color === "none") return { stroke: color, strokeWidth: 0 };
  return { stroke: color, strokeWidth: shape.strokeWidth || (isLine(shape) ? 2 : 1) };
}

/** A line that gets a weight is to be seen. */
function strokeWidthPatch({ stroke }: ShapeElement, width: number, { colors }: Theme): ElementPatch {
  const isUnseen = width > 0 && (!stroke || stroke === "none");
  return { strokeWidth: width, ...(isUnseen && { stroke: colors.text }) };
}

/** Shapes of kind "arrow" have a head by default. */
function lineEnds({ shape, path, headEnd, tailEnd }: ShapeElement): { head: LineEnd; tail: LineEnd } {
  return { head: headEnd, tail: tailEnd ?? (shape === "arrow" && !path ? "arrow" : undefined) };
}

function tailPatch({ shape }: ShapeElement, end: LineEnd): ElementPatch {
  if (shape === "arrow" && !end) return { shape: "line", tailEnd: null };
  return { tailEnd: end ?? null };
}
