import { dropForbiddenCharacters } from "../../base/escapeXml";
import { nextTask } from "../../base/pause";
import { EDITOR_ONLY_CLASS } from "../../chart/draw/layers";
import { createSvgElement } from "../../chart/draw/svgElements";
import { dataUrlOfBlob } from "../../platform/dataUrls";
import { pageFontFaceCss } from "./pageFonts";
import { setPngDensity } from "./pngDensity";
import { loadSvg, paintedFile } from "./rasterize";

export interface ImageExportOptions {
  /** PNG when absent. */
  type?: "png" | "jpeg";
  /** Pixels for each unit of the SVG: 2 when absent. */
  pixelRatio?: number;
  /** A CSS colour under the drawing. Without one, a PNG is transparent and a JPEG white. */
  backgroundColor?: string;
}

export interface SvgExportOptions {
  backgroundColor?: string;
  /** The picture takes the width of its container, up to its own. */
  responsive?: boolean;
}

/** A picture's pixels for an inch at the size it has on screen. */
const SCREEN_DPI = 96;

/** A picture of a drawing as a data URL, with the fonts it uses. The SVG needn't be in the page. */
export async function exportChartImage(
  svg: SVGSVGElement,
  { type = "png", pixelRatio = 2, backgroundColor = "transparent" }: ImageExportOptions = {},
): Promise<string> {
  const isJpeg = type === "jpeg";
  const background = isJpeg && backgroundColor === "transparent" ? "#ffffff" : backgroundColor;
  const { picture, width, height } = cloneSvgForExport(svg, background);
  const fontFaces = await pageFontFaceCss(picture);
  if (fontFaces) {
    const style = createSvgElement("style");
    style.textContent = fontFaces;
    picture.prepend(style);
  }

  const image = await loadSvg(dropForbiddenCharacters(new XMLSerializer().serializeToString(picture))).catch(
    () => {
      throw new Error("Failed to load serialized SVG");
    },
  );
  // The picture is often loaded at once, in the task that has laid the chart out.
  await nextTask();
  const file = await paintedFile(
    width * pixelRatio,
    height * pixelRatio,
    (context) => {
      context.scale(pixelRatio, pixelRatio);
      context.drawImage(image, 0, 0, width, height);
    },
    isJpeg ? "image/jpeg" : "image/png",
  );
  if (isJpeg) return dataUrlOfBlob(file);
  const bytes = setPngDensity(new Uint8Array(await file.arrayBuffer()), SCREEN_DPI * pixelRatio);
  return dataUrlOfBlob(new Blob([bytes], { type: file.type }));
}

/** The drawing as markup for use outside the page. Texts use the fonts of whoever shows it. */
export function serializeChartSvg(
  svg: SVGSVGElement,
  { backgroundColor = "transparent", responsive = false }: SvgExportOptions = {},
): string {
  const { picture, width } = cloneSvgForExport(svg, backgroundColor);
  picture.removeAttribute("style");
  if (responsive) {
    picture.removeAttribute("width");
    picture.removeAttribute("height");
    picture.setAttribute("style", `width:100%;max-width:${width}px;height:auto;display:block`);
  }
  return dropForbiddenCharacters(new XMLSerializer().serializeToString(picture));
}

interface ExportClone {
  picture: SVGSVGElement;
  /** Width in units of the SVG. */
  width: number;
  height: number;
}

/** A copy without the elements that are there for editing. */
function cloneSvgForExport(svg: SVGSVGElement, backgroundColor: string): ExportClone {
  const shown = svg.viewBox.baseVal;
  const width = shown.width || ownLength(svg.width) || svg.clientWidth || 1;
  const height = shown.height || ownLength(svg.height) || svg.clientHeight || 1;

  const picture = svg.cloneNode(true) as SVGSVGElement;
  for (const part of picture.querySelectorAll(`.${EDITOR_ONLY_CLASS}`)) part.remove();
  for (const element of [picture, ...picture.querySelectorAll("*")]) {
    for (const name of element.getAttributeNames()) {
      if (name.startsWith("data-")) element.removeAttribute(name);
    }
  }
  picture.setAttribute("width", String(width));
  picture.setAttribute("height", String(height));
  if (!picture.hasAttribute("viewBox")) picture.setAttribute("viewBox", `0 0 ${width} ${height}`);
  if (backgroundColor !== "transparent") {
    const { x, y } = picture.viewBox.baseVal;
    picture.prepend(createSvgElement("rect", { x, y, width, height, fill: backgroundColor }));
  }
  return { picture, width, height };
}

/** A length in percent refers to the container, which doesn't exist outside the page. */
const ownLength = ({ baseVal }: SVGAnimatedLength) =>
  baseVal.unitType === SVGLength.SVG_LENGTHTYPE_PERCENTAGE ? 0 : baseVal.value;
