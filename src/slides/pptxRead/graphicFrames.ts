// Frames that hold a table, a chart, a diagram or an embedded object.

import {
  type ChartElement,
  newId,
  type PlaceholderElement,
  type SlideElement,
} from "../../deck/model/schemas";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild, xmlDescendants } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { chartFromXml, chartTitleFromXml } from "./chartXml";
import { placeholderFor, shapeName } from "./convertShape";
import { placeFrame, readShapeBox, type StageFrame } from "./frames";
import type { ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";
import { convertPicture } from "./pictures";
import { convertTable } from "./tables";

/** A diagram comes with a drawing of its shapes. */
export interface DrawingGroup {
  drawing: PackagePart;
  transform: DOMMatrix;
  name?: string;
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
  if (fields) return withoutUnset({ id: newId("e"), kind: "table", name, ...frame, ...fields });

  const [chart] = xmlDescendants(data, "chart");
  if (chart) return convertChartFrame(frame, xmlAttr(chart, "r:id"), context);

  const kind = (xmlAttr(data, "uri") ?? "").split("/").at(-1);
  const drawing = kind === "diagram" ? diagramDrawing(data, context) : undefined;
  if (xmlChild(drawing?.root, "spTree") && drawing) {
    return { drawing, transform: transform.translate(box.x, box.y), name };
  }
  const [preview] = xmlDescendants(data, "pic");
  const picture = preview && convertPicture(preview, transform, context, box);
  if (picture) return picture.kind === "placeholder" ? { ...picture, intent: "chart" } : picture;

  const { reader, slideNumber } = context;
  reader.warn(`Slide ${slideNumber}: ${kind || "object"} not supported, shown as a placeholder`);
  return placeholderFor(frame, "chart", name ?? "Object", name);
}

function convertChartFrame(
  frame: StageFrame,
  linkId: string | undefined,
  { reader, owner, palette, theme, stage, slideNumber }: ImportContext,
): ChartElement | PlaceholderElement {
  const part = reader.linked(owner, linkId);
  let title = "";
  try {
    const model = part && chartFromXml(part.root, palette, theme, frame, stage.pointFactor);
    if (model) {
      if (hasStackedLines(part.root))
        reader.warn(`Slide ${slideNumber}: stacked lines are drawn at their own values`);
      return { id: newId("e"), kind: "chart", ...frame, ...model };
    }
    if (part) title = chartTitleFromXml(part.root);
  } catch (error) {
    // The data makes no chart here. The user is told below, as for kinds that aren't read.
    console.warn(`The chart on slide ${slideNumber} can't be read:`, error);
  }
  reader.warn(`Slide ${slideNumber}: chart type not supported, shown as a placeholder`);
  return placeholderFor(frame, "chart", title || "Chart");
}

function hasStackedLines(chartPart: XmlElement): boolean {
  return xmlDescendants(chartPart, "lineChart").some((plot) =>
    /stacked/i.test(xmlAttr(xmlChild(plot, "grouping"), "val") ?? ""),
  );
}

/** Named by the diagram's data; some files only link to it. */
function diagramDrawing(data: XmlElement | null, { reader, owner }: ImportContext): PackagePart | undefined {
  const content = reader.linked(owner, xmlAttr(xmlChild(data, "relIds"), "r:dm"));
  const [reference] = xmlDescendants(content?.root, "dataModelExt");
  return reader.linked(owner, xmlAttr(reference, "relId")) ?? reader.related(owner, "/diagramDrawing");
}
