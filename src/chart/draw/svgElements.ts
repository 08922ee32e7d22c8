import type { Point } from "../../base/rect";
import { roundTo } from "../../kernel/model/numberFormat";
import { type ChartLayer, EDITOR_ONLY_CLASS, SVG_NS } from "./layers";
import { type Attributes, setAttributes } from "./transitions";

export function createSvgElement<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  attributes?: Attributes,
): SVGElementTagNameMap[Tag] {
  const element = document.createElementNS(SVG_NS, tag);
  if (attributes) setAttributes(element, attributes);
  return element;
}

/** The child with this class, made when it is missing. */
export function ensurePart<Tag extends keyof SVGElementTagNameMap>(
  group: SVGElement,
  tag: Tag,
  className: string,
): SVGElementTagNameMap[Tag] {
  for (let child = group.firstElementChild; child; child = child.nextElementSibling) {
    if (child.classList.contains(className)) return child as SVGElementTagNameMap[Tag];
  }
  return group.appendChild(createSvgElement(tag, { class: className }));
}

/** Puts rules for editing into the chart's own SVG, once; exports drop them. */
export function ensureSvgStyle(layer: ChartLayer, attribute: `data-pv-${string}-style`, css: string) {
  const svg = layer.node()?.ownerSVGElement;
  if (!svg || svg.querySelector(`style[${attribute}]`)) return;
  const style = createSvgElement("style", { [attribute]: "true", class: EDITOR_ONLY_CLASS });
  style.textContent = css;
  svg.prepend(style);
}

/** The SVG that an element stands in, or is. */
export function ownerSvgOf(element: Element | null | undefined): SVGSVGElement | null {
  if (element instanceof SVGSVGElement) return element;
  return element instanceof SVGElement ? element.ownerSVGElement : null;
}

/** A point of the screen in the coordinates of an SVG, whatever it is turned and scaled by. */
export function clientToSvg(svg: SVGSVGElement, clientX: number, clientY: number): Point | undefined {
  const matrix = svg.getScreenCTM()?.inverse();
  if (!matrix || !Number.isFinite(matrix.a)) return undefined;
  const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(matrix);
  return { x, y };
}

/** A length for an attribute. Sixteen digits take long to write and to parse, and the browser keeps only seven. */
export const roundPx = (px: number) => roundTo(px, 3);

export const translation = ({ x, y }: Point) => `translate(${roundPx(x)},${roundPx(y)})`;

/** The degrees by which an element is turned clockwise on screen. */
export function screenRotation(element: SVGGraphicsElement): number {
  const toClient = element.getScreenCTM();
  return toClient ? (Math.atan2(toClient.b, toClient.a) * 180) / Math.PI : 0;
}
