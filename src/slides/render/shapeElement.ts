/*
 * Puts a shape into its node as an SVG that fills it, then adds the label after it, so that the
 * text lies on top.
 */
import type { ShapeElement, Theme } from "../../deck/model/schemas";
import { shownAddress } from "../../deck/storage/pictureAddresses";
import { isLine, shapeSvgMarkup } from "./shapeSvg";
import { addShapeLabel } from "./textBody";

/** Appends a shape and its label. */
export function renderShapeElement(node: HTMLElement, shape: ShapeElement, theme: Theme) {
  // Straight lines get a wider area to pick them by.
  if (isLine(shape) && !shape.path) node.dataset.line = "1";
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  svg.setAttribute("viewBox", `0 0 ${shape.w} ${shape.h}`);
  svg.setAttribute("width", "100%");
  svg.setAttribute("height", "100%");
  // The drawing stretches with its node instead of keeping its proportions, so it still fills a
  // node whose size differs from the viewBox.
  svg.setAttribute("preserveAspectRatio", "none");
  svg.style.overflow = "visible";
  svg.innerHTML = shapeSvgMarkup({ ...shape, fillImage: shape.fillImage && shownAddress(shape.fillImage) });
  node.append(svg);
  if (shape.text) addShapeLabel(node, shape, theme);
}
