// Frames that hold a table, a chart, a diagram or an embedded object.

import { sumOf } from "../../base/lists";
import {
  type ChartElement,
  newId,
  type PlaceholderElement,
  type SlideElement,
} from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild, xmlDescendants } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { anchoredShapes, chartDrawing, type PlacedTree } from "./chartDrawing";
import { withPlacedPlot } from "./chartPlace";
import { chartFromXml, chartTitleFromXml } from "./chartXml";
import { chartPalette } from "./colors";
import { placeholderFor, shapeName } from "./convertShape";
import { placeFrame, readShapeBox, type StageFrame } from "./frames";
import type { ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";
import { convertPicture, inPlaceOf } from "./pictures";
import { convertTable } from "./tables";

/** A diagram comes with a drawing of its shapes, and a chart may come with one of what lies on it. */
export interface DrawingGroup {
  drawing: PackagePart;
  trees: readonly PlacedTree[];
  name?: string;
  chart?: ChartElement | PlaceholderElement;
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
    const drawing = chartDrawing(part, context.reader);
    return drawing ? { drawing, trees: anchoredShapes(drawing, box, transform), name, chart } : chart;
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
        palette: chartPalette(context.palette, part.root, reader.related(part, "/themeOverride")?.root),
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

/** Named by the diagram's data; some files only link to it. */
function diagramDrawing(data: XmlElement | null, { reader, owner }: ImportContext): PackagePart | undefined {
  const content = reader.linked(owner, xmlAttr(xmlChild(data, "relIds"), "r:dm"));
  const [reference] = xmlDescendants(content?.root, "dataModelExt");
  return reader.linked(owner, xmlAttr(reference, "relId")) ?? reader.related(owner, "/diagramDrawing");
}
