// The icons that only the format bar has, and how an icon gets into a button.
import { element, withAttributes } from "../../ui/element";
import { decodeSvgDataUrl, ICONS, type IconName, iconSvg, injectIconStyles } from "../../ui/icons";
import { accentLine, cell, circle, mutedLine, rect, two } from "../../ui/icons/builders";

/** The name of an interface icon, or SVG markup. */
export type BarIcon = IconName | `<${string}`;

const barIcon = (body: string): BarIcon => `<svg viewBox="0 0 24 24" aria-hidden="true">${body}</svg>`;

/**
 * The outer lines span 3 to 21 and the middle one is 11 wide. Left edges of 3, 6.5 and 10
 * therefore put it at the left, around the centre at 12, and against the right end at 21.
 */
const alignIcon = (left: number) =>
  barIcon(two(rect(3, 4, 18, 3.5) + rect(3, 16.5, 18, 3.5), rect(left, 10.25, 11, 3.5)));

/** A decimal point and zeros, the last of which stands at the right margin. */
function zeros(count: number): string {
  // Laid out from right to left: a count of 2 gives left edges of 16 and 8. Each digit is 4.5
  // wide, so the last ends at 20.5 whatever the count.
  const lefts = Array.from({ length: count }, (_, index) => 16 - 8 * index);
  const digits = lefts.map((left) => `M${left} 16.25a2.25 2.25 0 0 1 4.5 0v2a2.25 2.25 0 0 1 -4.5 0z`);
  // The point stays left of the first digit: its centre is at 11.75 for one zero and at 3.25 for
  // two.
  return two(circle(20.25 - 8.5 * count, 20, 1.4), "") + mutedLine(digits.join(""), 2);
}

export const alignLeftIcon = alignIcon(3);
export const alignCenterIcon = alignIcon(6.5);
export const alignRightIcon = alignIcon(10);
export const dataTableIcon = barIcon(
  two(
    cell(3, 9.75, 8, 4.5) + cell(13, 9.75, 8, 4.5) + cell(3, 16.5, 8, 4.5) + cell(13, 16.5, 8, 4.5),
    cell(3, 3, 18, 4.5),
  ),
);
export const linkIcon = barIcon(
  accentLine(
    "M9.5 14.5l5 -5M11 6.5l1.2 -1.2a4.6 4.6 0 0 1 6.5 6.5l-1.2 1.2M13 17.5l-1.2 1.2a4.6 4.6 0 0 1 -6.5 -6.5l1.2 -1.2",
  ),
);
export const numberFormatIcon = barIcon(
  mutedLine("M10.5 4l-3 16M16.5 4l-3 16", 2.5) + accentLine("M5 9h15M4 15h15"),
);
export const fewerDecimalsIcon = barIcon(zeros(1) + accentLine("M15 7h-11m3.5 -3.5l-3.5 3.5l3.5 3.5"));
export const moreDecimalsIcon = barIcon(zeros(2) + accentLine("M9 7h11m-3.5 -3.5l3.5 3.5l-3.5 3.5"));
export const deleteIcon = barIcon(
  accentLine("M4 7h16M9 7v-3h6v3M6 7l.8 11.2a2 2 0 0 0 2 1.8h6.4a2 2 0 0 0 2 -1.8l.8 -11.2") +
    accentLine("M10.2 11.25v4.5M13.8 11.25v4.5", 1.75),
);
export const undoIcon = barIcon(accentLine("M8.5 5l-4.5 4.5l4.5 4.5M4 9.5h11a5 5 0 0 1 0 10h-3"));
export const redoIcon = barIcon(accentLine("M15.5 5l4.5 4.5l-4.5 4.5M20 9.5h-11a5 5 0 0 0 0 10h3"));
export const closeIcon = barIcon(accentLine("M6.5 6.5l11 11M17.5 6.5l-11 11"));
/**
 * Kept apart from the icon because the tick of menu options draws the same path with a class of
 * its own.
 */
const TICK = accentLine("M5 12.5l4.5 4.5l9.5 -10");
export const checkIcon = barIcon(TICK);
export const moreIcon = barIcon(two("", [5, 12, 19].map((x) => circle(x, 12, 2)).join("")));
export const copyIcon = barIcon(
  accentLine(
    "M11 9h7a2 2 0 0 1 2 2v7a2 2 0 0 1 -2 2h-7a2 2 0 0 1 -2 -2v-7a2 2 0 0 1 2 -2zM14.5 4h-8a2.5 2.5 0 0 0 -2.5 2.5v8",
  ),
);

/**
 * These two are put straight into a button without a slot, so they carry the class that gives them
 * their size. The helper can be called above its text because function declarations are hoisted.
 */
export const CHEVRON_SVG = glyph("pv-fbar-chev-i", accentLine("M5 9l7 7l7 -7", 3.25));
export const CHECK_SVG = glyph("pv-fbar-opt-check", TICK);

/** A new slot with the icon in it, hidden from assistive technology. */
export function iconSlot(icon: BarIcon | undefined, className = "pv-icon"): HTMLElement {
  const slot = withAttributes(element("span", className), { "aria-hidden": "true" });
  // Without an icon the slot stays empty but still exists, so one can be mounted later.
  mountIcon(slot, icon ?? "");
  return slot;
}

/** Replaces the slot's content. Takes an icon's name, markup, an SVG data URL or the address of an image. */
export function mountIcon(slot: HTMLElement, icon: string): void {
  injectIconStyles();
  const source = icon.trim();
  // Blank text and markup are used as they are, and blank text clears the slot. Other text is
  // tried as an icon name, then as an SVG data URL; what is neither counts as an image address.
  const markup = source === "" || source.startsWith("<") ? source : svgOf(source);
  if (markup === undefined) {
    const attributes = { src: source, alt: "", decoding: "async", loading: "lazy", "aria-hidden": "true" };
    slot.replaceChildren(withAttributes(element("img"), attributes));
    return;
  }
  // Drops a leading XML declaration and doctype, in that order, since they have no place inside an
  // HTML element. The match is lazy and may run over line breaks.
  slot.innerHTML = markup.replace(/^\s*(<\?xml.*?\?>\s*)?(<!doctype.*?>\s*)?/is, "");
  const svg = slot.querySelector("svg");
  if (svg) withAttributes(svg, { "aria-hidden": "true", focusable: "false" });
}

/**
 * Icons reach the slot as plain strings, so the name has to be checked at run time before the type
 * can be narrowed.
 */
const isIconName = (name: string): name is IconName => ICONS.has(name);

function svgOf(source: string): string | undefined {
  // A failed decoding must end as undefined, which is what mountIcon tests before it falls back to
  // an image.
  return isIconName(source) ? iconSvg(source) : (decodeSvgDataUrl(source) ?? undefined);
}

function glyph(className: string, body: string): string {
  return `<svg class="${className}" viewBox="0 0 24 24" aria-hidden="true">${body}</svg>`;
}
