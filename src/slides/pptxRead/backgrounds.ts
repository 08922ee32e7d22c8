import { newId, SLIDE_HEIGHT, SLIDE_WIDTH, type SlideElement } from "../../deck/model/schemas";
import { xmlChild, xmlNumAttr } from "../geometry/ooxmlXml";
import { type FillRecord, firstFill, gradientInFrame, referredFill } from "./fills";
import type { ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";
import { loadPicture } from "./pictureStore";

export interface Background {
  color?: string;
  /** Covers the slide where a colour isn't enough. */
  element?: SlideElement;
}

/** The first of the parts that has a background decides: a slide, its layout, its master. */
export async function readBackground(
  parts: readonly (PackagePart | undefined)[],
  context: ImportContext,
): Promise<Background> {
  for (const part of parts) {
    const fill = part && backgroundFill(part, context);
    if (fill) return drawBackground(fill, { ...context, owner: part, isLayer: true });
  }
  return {};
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

async function drawBackground(
  { fill, gradient, image }: FillRecord,
  context: ImportContext,
): Promise<Background> {
  const frame = { x: 0, y: 0, w: SLIDE_WIDTH, h: SLIDE_HEIGHT };
  const common = { id: newId("e"), name: "Background", layer: "master", locked: true, ...frame } as const;
  if (image) {
    const src = await loadPicture(image, frame, context);
    return src ? { element: { ...common, kind: "image", src, fit: "cover" } } : {};
  }
  const color = fill === "transparent" ? undefined : fill;
  if (!gradient) return { color };
  const paint = { fill, stroke: "transparent", strokeWidth: 0, gradient: gradientInFrame(gradient, frame) };
  return { color, element: { ...common, kind: "shape", shape: "rect", ...paint } };
}
