import type { Frame, IconElement, ShapeElement, SlideElement } from "../model/schemas";
import { isDark, isNoFill } from "./elementColors";
import { center } from "./geometry";

/** Largest height of a chevron that isn't drawn higher, relative to its width. */
const HIGHEST_CHEVRON = 0.32;
/** The same in a row of so many that each needs all its width for its words. */
export const HIGHEST_CROWDED_CHEVRON = 0.2;

/**
 * A drawing's element at its place on the slide. Icons and discs stay round: where the two scales differ, they
 * take the smaller one around their centre.
 */
export function placeScaled<T extends SlideElement>(
  element: T,
  originX: number,
  originY: number,
  scaleX: number,
  scaleY: number,
): T {
  const { w, h } = element;
  const isRound = element.kind === "icon" || (element.kind === "shape" && element.shape === "ellipse");
  if (!isRound || Math.abs(w / h - 1) > 0.08) {
    const { x, y } = element;
    return { ...element, x: originX + x * scaleX, y: originY + y * scaleY, w: w * scaleX, h: h * scaleY };
  }
  const scale = Math.min(scaleX, scaleY);
  const middle = center(element);
  return {
    ...element,
    x: originX + middle.x * scaleX - (w * scale) / 2,
    y: originY + middle.y * scaleY - (h * scale) / 2,
    w: w * scale,
    h: h * scale,
  };
}

/**
 * The slant of a chevron grows with its height and takes the room of its words. One that is drawn out, or stands in a
 * crowded row, gets lower, and what stands below it moves up.
 */
export function withLowChevron(
  elements: readonly SlideElement[],
  drawn: readonly SlideElement[],
  isCrowded: boolean,
): readonly SlideElement[] {
  const i = elements.findIndex((element) => element.kind === "shape" && element.shape === "chevron");
  if (i < 0) return elements;
  const chevron = elements[i];
  const highest = isCrowded ? HIGHEST_CROWDED_CHEVRON : Math.max(HIGHEST_CHEVRON, drawn[i].h / drawn[i].w);
  const lost = chevron.h - chevron.w * highest;
  if (lost <= 0) return elements;
  const bottom = chevron.y + chevron.h;
  return elements.map((element) => {
    if (element === chevron) return { ...element, h: element.h - lost };
    if (element.y < bottom) return element;
    const h = element.kind === "text" ? element.h + lost : element.h;
    return { ...element, y: element.y - lost, h };
  });
}

/** Icons stand in the middle of the disc under them, in a colour that can be seen on it. */
export function fitIconsInDiscs(elements: readonly SlideElement[]): SlideElement[] {
  const discs = elements.filter(
    (element): element is ShapeElement =>
      element.kind === "shape" && element.shape === "ellipse" && !element.text?.trim(),
  );
  return elements.map((element) => {
    if (element.kind !== "icon") return element;
    const around = discs.filter((disc) => itemOf(disc) === itemOf(element) && surrounds(disc, element));
    const [disc] = around.sort((a, b) => a.w - b.w);
    return disc ? iconInDisc(element, disc) : element;
  });
}

/** "i3" for a part of the third item, "" for what is drawn once. */
function itemOf(element: SlideElement): string {
  return /^cmp:[^:]*:(i\d+)\./.exec(element.name ?? "")?.[1] ?? "";
}

function surrounds(disc: Frame, icon: Frame): boolean {
  const [a, b] = [center(disc), center(icon)];
  return disc.w >= icon.w && Math.abs(a.x - b.x) <= disc.w / 2 && Math.abs(a.y - b.y) <= disc.w / 2;
}

function iconInDisc(icon: IconElement, disc: ShapeElement): IconElement {
  const side = 0.6 * disc.w;
  const { x, y } = center(disc);
  const isLost = !isNoFill(disc.fill) && isDark(disc.fill) === isDark(icon.color);
  return {
    ...icon,
    x: x - side / 2,
    y: y - side / 2,
    w: side,
    h: side,
    color: isLost ? (isDark(disc.fill) ? "#ffffff" : "#000000") : icon.color,
  };
}
