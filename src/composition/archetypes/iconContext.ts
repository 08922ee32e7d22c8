// Finds the words beside an icon, from which agents choose it.
import { center } from "../../deck/components/geometry";
import { SAMPLE_ICON } from "../../deck/components/kinds";
import type { Frame, IconElement, Slide } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";

/** Both are empty if there are no words beside the icon. */
export function iconItemText(icon: IconElement, slide: Slide): { title: string; context: string } {
  const point = center(icon);
  const candidates = slide.elements
    .filter((element) => element !== icon && element.id !== icon.id && element.layer !== "master")
    .filter((element) => icon.groupId === undefined || element.groupId === icon.groupId)
    .map((element) => ({
      words: elementPlainText(element),
      distance: distanceTo(element, point),
      area: element.w * element.h,
    }))
    // a bare number is a page number or a counter
    .filter(({ words }) => words.trim() !== "" && !/^\d{1,2}$/.test(words.trim()))
    .sort((a, b) => a.distance - b.distance || a.area - b.area);
  const words = componentItemWords(icon, slide) ?? candidates[0]?.words ?? "";
  const lines = words.split("\n").filter((line) => line.trim() !== "");
  const [title = "", ...context] = lines;
  return { title: title.trim().slice(0, 80), context: context.join(" ").slice(0, 160) };
}

/** Icons that still wait for one that fits. */
export function sampleIconElements(slide: Slide): IconElement[] {
  return slide.elements.filter(
    (element): element is IconElement => element.kind === "icon" && element.iconId === SAMPLE_ICON,
  );
}

/** The title and body of the icon's own item. By distance alone, the body below a title would often win. */
function componentItemWords(icon: IconElement, { elements }: Slide): string | undefined {
  const item = /^cmp:[^:]+:i\d+\./.exec(icon.name ?? "")?.[0];
  const [title, body] = ["title", "body"].map((slot) => {
    const member = item && elements.find(({ name }) => name === item + slot);
    return member ? elementPlainText(member).trim() : "";
  });
  return title ? `${title}\n${body}` : undefined;
}

/** 0 inside the box. */
function distanceTo({ x, y, w, h }: Frame, point: { x: number; y: number }): number {
  const dx = Math.max(x - point.x, 0, point.x - (x + w));
  const dy = Math.max(y - point.y, 0, point.y - (y + h));
  return Math.hypot(dx, dy);
}
