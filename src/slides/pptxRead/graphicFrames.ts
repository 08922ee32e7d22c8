// Frames that hold a table, a chart, a diagram or an embedded object.

import { looksAlike } from "../../base/color";
import { sumOf } from "../../base/lists";
import {
  type ChartElement,
  newId,
  type PlaceholderElement,
  type ShapeElement,
  type SlideElement,
} from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild, xmlDescendants } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { groundOfNew } from "../render/chartColors";
import { backgroundColor } from "./backgrounds";
import { anchoredShapes, chartDrawing, type PlacedTree } from "./chartDrawing";
import { withPlacedPlot } from "./chartPlace";
import { chartFromXml, chartTitleFromXml } from "./chartXml";
import { chartPalette, type OoxmlPalette } from "./colors";
import { groundShape, placeholderFor, shapeName } from "./convertShape";
import { placeFrame, readShapeBox, type StageFrame } from "./frames";
import type { ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";
import { convertPicture, inPlaceOf } from "./pictures";
import { convertTable } from "./tables";

/** A diagram with the drawing of its shapes, or a chart with its ground and a drawing of what lies on it. */
export interface DrawingGroup {
  name?: string;
  /** Behind the drawing. */
  chart?: readonly SlideElement[];
  drawing?: PackagePart;
  trees: readonly PlacedTree[];
}

export function convertGraphicFrame(
  element: XmlElement,
  transform: DOMMatrix,
  context: ImportContext,
): SlideElement | DrawingGroup | undefined {
  const box = readShapeBox(xmlChild(element, "xfrm"));
  if (!box) return undefined;
  const { frame } = placeFrame(box, transform, context.stage);
  const name = shapeName(element);
  const data = xmlChild(element, "graphic", "graphicData");

  const table = xmlChild(data, "tbl");
  const fields = table && convertTable(table, context);
  if (fields) {
    // Some programs write a height that is too low: PowerPoint always shows tables as high as their rows.
    const h = Math.max(frame.h, roundTo(sumOf(fields.rowHeights ?? []), 1));
    return withoutUnset({ id: newId("e"), kind: "table", name, ...frame, h, ...fields });
  }

  const [reference] = xmlDescendants(data, "chart");
  if (reference) {
    const part = context.reader.linked(context.owner, xmlAttr(reference, "r:id"));
    const chart = convertChartFrame(frame, part, context);
    const ground = part && chartGround(frame, part, context);
    const drawing = chartDrawing(part, context.reader);
    if (!ground && !drawing) return chart;
    const trees = drawing ? anchoredShapes(drawing, box, transform) : [];
    return { name, chart: ground ? [ground, withinFrame(chart, ground)] : [chart], drawing, trees };
  }

  const kind = (xmlAttr(data, "uri") ?? "").split("/").at(-1);
  const drawing = kind === "diagram" ? diagramDrawing(data, context) : undefined;
  const tree = xmlChild(drawing?.root, "spTree");
  if (drawing && tree) {
    return { drawing, trees: [{ tree, transform: transform.translate(box.x, box.y) }], name };
  }
  const [preview] = xmlDescendants(data, "pic");
  const picture = preview && convertPicture(preview, transform, context, box);
  if (picture) return picture.kind === "placeholder" ? { ...picture, intent: "chart" } : picture;

  const { reader, slideNumber } = context;
  const placeholder = placeholderFor(frame, "chart", name ?? "Object", name);
  const older = olderPreview(data, frame, placeholder, context);
  if (older) return withoutUnset({ id: newId("e"), kind: "image", name, ...frame, src: older, fit: "cover" });
  reader.warn(`Slide ${slideNumber}: ${kind || "object"} not supported, shown as a placeholder`);
  return placeholder;
}

/** Older files keep the picture of an embedded object in a drawing beside the slide, in VML. */
function olderPreview(
  data: XmlElement | null,
  frame: StageFrame,
  placeholder: PlaceholderElement,
  context: ImportContext,
): string | undefined {
  const shapeId = xmlAttr(xmlDescendants(data, "oleObj")[0], "spid");
  const drawing = context.reader.related(context.owner, "/vmlDrawing");
  const shape = xmlDescendants(drawing?.root, "shape").find((each) => xmlAttr(each, "id") === shapeId);
  const embed = xmlAttr(xmlDescendants(shape, "imagedata")[0], "o:relid");
  if (!shapeId || !embed) return undefined;
  const source = { embed, owner: drawing };
  return context.pictures.loadPicture({ source, frame, without: inPlaceOf(placeholder) }, context);
}

function convertChartFrame(
  frame: StageFrame,
  part: PackagePart | undefined,
  context: ImportContext,
): ChartElement | PlaceholderElement {
  const { reader, theme, deckColors, stage, slideNumber } = context;
  let title = "";
  try {
    const model =
      part &&
      chartFromXml(part.root, theme, frame, {
        palette: partPalette(part, context),
        pointFactor: stage.pointFactor,
        deckColors,
      });
    if (model) return withPlacedPlot({ id: newId("e"), kind: "chart", ...frame, ...model }, part.root);
    if (part) title = chartTitleFromXml(part.root);
  } catch (error) {
    // The chart can't be built from the data. The user is told below, as for unsupported kinds.
    console.warn(`The chart on slide ${slideNumber} can't be read:`, error);
  }
  reader.warn(`Slide ${slideNumber}: chart type not supported, shown as a placeholder`);
  return placeholderFor(frame, "chart", title || "Chart");
}

/** Undefined for one that can't be seen: many charts have the colour of what lies behind them. */
function chartGround(frame: StageFrame, part: PackagePart, context: ImportContext): ShapeElement | undefined {
  const { owner, layout, master, theme, behind } = context;
  const palette = partPalette(part, context);
  const ground = groundShape(frame, xmlChild(part.root, "spPr"), { ...context, palette, owner: part });
  const isPlain = ground?.strokeWidth === 0 && !ground.gradient && !ground.fillImage;
  const slide = { elements: behind, background: backgroundColor([owner, layout, master], context) };
  return isPlain && looksAlike(ground.fill, groundOfNew(slide, theme, frame), 1) ? undefined : ground;
}

const FRAME_MARGIN = 6;

/** The texts of a chart reach to the edges of its box, but never to the frame around it. */
function withinFrame<Element extends SlideElement>(chart: Element, frame: StageFrame): Element {
  const [x, y] = [Math.max(chart.x, frame.x + FRAME_MARGIN), Math.max(chart.y, frame.y + FRAME_MARGIN)];
  const right = Math.min(chart.x + chart.w, frame.x + frame.w - FRAME_MARGIN);
  const bottom = Math.min(chart.y + chart.h, frame.y + frame.h - FRAME_MARGIN);
  return { ...chart, x, y, w: Math.max(1, roundTo(right - x, 1)), h: Math.max(1, roundTo(bottom - y, 1)) };
}

/** A chart may have been pasted with the colours that it had. */
function partPalette(part: PackagePart, { palette, reader }: ImportContext): OoxmlPalette {
  return chartPalette(palette, part.root, reader.related(part, "/themeOverride")?.root);
}

/** Named by the diagram's data; some files only link to it. */
function diagramDrawing(data: XmlElement | null, { reader, owner }: ImportContext): PackagePart | undefined {
  const content = reader.linked(owner, xmlAttr(xmlChild(data, "relIds"), "r:dm"));
  const [reference] = xmlDescendants(content?.root, "dataModelExt");
  return reader.linked(owner, xmlAttr(reference, "relId")) ?? reader.related(owner, "/diagramDrawing");
}
