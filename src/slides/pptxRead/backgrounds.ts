import { newId, SLIDE_HEIGHT, SLIDE_WIDTH, type SlideElement } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { xmlChild, xmlNumAttr } from "../geometry/ooxmlXml";
import { type FillRecord, firstFill, gradientInFrame, referredFill } from "./fills";
import type { ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";

export interface Background {
  color?: string;
  /** Covers the slide where a colour isn't enough. */
  element?: SlideElement;
}

/** The first of the parts that has a background decides: a slide, its layout, its master. */
export function readBackground(
  parts: readonly (PackagePart | undefined)[],
  context: ImportContext,
): Background {
  for (const part of parts) {
    const fill = part && backgroundFill(part, context);
    if (fill) return drawBackground(fill, { ...context, owner: part, isLayer: true });
  }
  return {};
}

/** The colour of that background, without loading its picture. */
export function backgroundColor(
  parts: readonly (PackagePart | undefined)[],
  context: ImportContext,
): string | undefined {
  const fill = parts
    .map((part) => part && backgroundFill(part, context))
    .find((found) => found !== undefined);
  return !fill || fill.image || fill.fill === "transparent" ? undefined : fill.fill;
}

export function backgroundFill(
  { root }: PackagePart,
  context: Pick<ImportContext, "palette" | "formats" | "stage">,
): FillRecord | undefined {
  const background = xmlChild(root, "cSld", "bg");
  const own = firstFill(xmlChild(background, "bgPr"), context.palette);
  if (own) return own;
  const reference = xmlChild(background, "bgRef");
  return reference ? referredFill(xmlNumAttr(reference, "idx") ?? 0, reference, context) : undefined;
}

function drawBackground({ fill, gradient, image }: FillRecord, context: ImportContext): Background {
  const frame = { x: 0, y: 0, w: SLIDE_WIDTH, h: SLIDE_HEIGHT };
  const common = { id: newId("e"), name: "Background", layer: "master", locked: true, ...frame } as const;
  if (image) {
    // A picture lines up with the content, which fills only the middle of the stage on slides of another shape.
    const [x, y] = [context.stage.x, context.stage.y].map((margin) => roundTo(margin, 1));
    const area = { x, y, w: SLIDE_WIDTH - 2 * x, h: SLIDE_HEIGHT - 2 * y };
    const src = context.pictures.loadPicture(
      { source: image, frame: area, without: () => undefined },
      context,
    );
    return src ? { element: { ...common, ...area, kind: "image", src, fit: "cover" } } : {};
  }
  const color = fill === "transparent" ? undefined : fill;
  if (!gradient) return { color };
  const paint = { fill, stroke: "transparent", strokeWidth: 0, gradient: gradientInFrame(gradient, frame) };
  return { color, element: { ...common, kind: "shape", shape: "rect", ...paint } };
}
