// Walks the shapes of a slide, layout or master in drawing order, down through its groups.

import { newId, type SlideElement } from "../../deck/model/schemas";
import { type XmlNode, xmlChild, xmlChildren, xmlLocalName } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { convertShape, shapeName } from "./convertShape";
import { groupTransform, xmlFlag } from "./frames";
import { convertGraphicFrame, type DrawingGroup } from "./graphicFrames";
import type { ImportContext } from "./importContext";
import { convertPicture } from "./pictures";
import { placeholderOf } from "./placeholders";

/**
 * The id ends up as groupId on the elements of the group, and the name as groupName if there is
 * one.
 */
export interface ShapeGroup {
  id: string;
  name?: string;
}

/** The elements of a shape tree. An element belongs to the innermost of its groups. */
export async function walkShapeTree(
  tree: XmlNode,
  transform: DOMMatrix,
  context: ImportContext,
  group?: ShapeGroup,
): Promise<SlideElement[]> {
  const elements: SlideElement[] = [];
  // A function, because elements grows during the loop: each call takes a snapshot of what lies
  // behind the next child, with the shapes from outside this tree first.
  const surroundings = () => ({ ...context, behind: [...context.behind, ...elements] });
  const keep = (element: SlideElement | undefined) => {
    if (element) elements.push(inSurroundings(element, context, group));
  };
  // Children are converted one after another, as later ones may need the elements already made.
  // Skipping a hidden group skips everything inside it.
  for (const child of xmlChildren(tree)) {
    if (isHidden(child)) continue;
    await context.pause();
    switch (xmlLocalName(child)) {
      case "grpSp": {
        const properties = xmlChild(child, "grpSpPr");
        const inner = groupTransform(transform, xmlChild(properties, "xfrm"));
        // A group with grpFill takes its fill from the group around it, so it hands down the outer
        // properties instead of its own. Through several such levels, children still reach the
        // group that has the fill.
        const groupProperties = xmlChild(properties, "grpFill") ? context.groupProperties : properties;
        const ofGroup = { ...surroundings(), groupProperties };
        elements.push(...(await walkShapeTree(child, inner, ofGroup, newGroup(shapeName(child)))));
        break;
      }
      case "AlternateContent": {
        // The Fallback is preferred, and a Choice is read only where there is none. This wrapper
        // is not a group, so transform and group pass through unchanged.
        const content = xmlChild(child, "Fallback") ?? xmlChild(child, "Choice");
        elements.push(...(await walkShapeTree(content, transform, surroundings(), group)));
        break;
      }
      case "sp":
      case "cxnSp":
        // Placeholders of a layout or master show only what slides put into them.
        if (!context.isLayer || !placeholderOf(child)) {
          const made = convertShape(child, transform, context);
          // One shape can turn into several elements, which need a common group to stay together.
          // Inside a group they use that one; otherwise they get a new one with the shape's name.
          const together = made.length > 1 ? (group ?? newGroup(shapeName(child))) : group;
          elements.push(...made.map((element) => inSurroundings(element, context, together)));
        }
        break;
      case "pic":
        keep(convertPicture(child, transform, context));
        break;
      case "graphicFrame": {
        const content = convertGraphicFrame(child, transform, surroundings());
        if (content && "trees" in content) elements.push(...(await walkDrawing(content, context, group)));
        else keep(content);
        break;
      }
    }
  }
  return elements;
}

async function walkDrawing(
  { name, chart, drawing, trees }: DrawingGroup,
  context: ImportContext,
  outerGroup: ShapeGroup | undefined,
): Promise<SlideElement[]> {
  // A chart joins the group around it if there is one. Drawings without a chart get a group of
  // their own even inside another group.
  const group = (chart && outerGroup) ?? newGroup(name);
  const elements = (chart ?? []).map((element) => inSurroundings(element, context, group));
  // Shapes of a separate drawing part are read with that part as owner. The chart's elements come
  // first and so lie below these shapes.
  const surroundings = { ...context, owner: drawing ?? context.owner };
  for (const { tree, transform } of trees) {
    elements.push(...(await walkShapeTree(tree, transform, surroundings, group)));
  }
  return elements;
}

function newGroup(name: string | undefined): ShapeGroup {
  return name ? { id: newId("g"), name } : { id: newId("g") };
}

/**
 * Returns a copy. Elements of layouts and masters alike get the layer "master" and are locked;
 * fields that don't apply are left out rather than set to undefined.
 */
function inSurroundings(
  element: SlideElement,
  { isLayer }: ImportContext,
  group: ShapeGroup | undefined,
): SlideElement {
  return {
    ...element,
    ...(isLayer && { layer: "master", locked: true }),
    ...(group && { groupId: group.id }),
    ...(group?.name && { groupName: group.name }),
  };
}

/**
 * The element with the non-visual properties is named differently for each kind of shape, such as
 * nvSpPr or nvPicPr, so it is found by its prefix.
 */
function isHidden(shape: XmlElement): boolean {
  const properties = xmlChildren(shape).find((child) => xmlLocalName(child).startsWith("nv"));
  return xmlFlag(xmlChild(properties, "cNvPr"), "hidden");
}
