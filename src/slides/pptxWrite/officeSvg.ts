import { splitAlpha } from "../render/shapeSvg";

/** How far below the named line a text's own baseline lies, in ems of the usual fonts. */
const BASELINE_SHIFTS: Record<string, number> = { central: 0.345, middle: 0.25, hanging: 0.7 };

/**
 * Prepares a chart's drawing for PowerPoint, which doesn't support other baselines than the default, lengths in em,
 * translucent colours, or a stroke behind its fill.
 */
export function officeSvg(svg: string): string {
  const parsed = new DOMParser().parseFromString(svg, "image/svg+xml");
  if (parsed.querySelector("parsererror")) return svg;
  for (const text of parsed.querySelectorAll("text, tspan")) placeBaseline(text);
  for (const element of parsed.querySelectorAll("[dominant-baseline]")) {
    element.removeAttribute("dominant-baseline");
  }
  for (const name of ["fill", "stroke"]) {
    for (const element of parsed.querySelectorAll(`[${name}^="rgba"]`)) splitPaint(element, name);
  }
  for (const text of parsed.querySelectorAll('[paint-order="stroke"]')) splitHalo(text);
  return new XMLSerializer().serializeToString(parsed);
}

function placeBaseline(text: Element) {
  const fontSize = Number.parseFloat(text.closest("[font-size]")?.getAttribute("font-size") ?? "16");
  const dy = text.getAttribute("dy");
  if (dy?.endsWith("em")) text.setAttribute("dy", rounded(Number.parseFloat(dy) * fontSize));
  const baseline = text.closest("[dominant-baseline]")?.getAttribute("dominant-baseline") ?? "";
  const shift = (BASELINE_SHIFTS[baseline] ?? 0) * fontSize;
  // Parts of a text without a height of their own follow the text.
  if (!shift || (text.localName === "tspan" && !text.hasAttribute("y"))) return;
  text.setAttribute("y", rounded(Number.parseFloat(text.getAttribute("y") ?? "0") + shift));
}

const rounded = (value: number) => String(Math.round(value * 1000) / 1000);

function splitPaint(element: Element, name: string) {
  const { color, opacity } = splitAlpha(element.getAttribute(name) ?? "");
  element.setAttribute(name, color);
  if (opacity < 1) element.setAttribute(`${name}-opacity`, String(opacity));
}

/** PowerPoint would draw a halo over its letters: a copy with the halo is put under the plain text. */
function splitHalo(text: Element) {
  text.removeAttribute("paint-order");
  text.before(text.cloneNode(true));
  text.setAttribute("stroke", "none");
}
