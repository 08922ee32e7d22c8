/*
 * Turns an icon record into a PNG: the pixel ratio follows from the record's view box, and the
 * icon's SVG element is exported at that ratio.
 */
import { exportChartImage } from "../../chartView/export/chartImage";
import type { IconRecord } from "./iconIds";
import { type IconRenderOptions, iconAspectRatio, iconSvgElement, viewBoxNumbers } from "./iconLibrary";

export interface IconPngSize {
  width: number;
  height: number;
  /** Pixels for each unit of the view box. */
  pixelRatio: number;
}

export function iconPngSize(record: IconRecord, longSidePx = 1024): IconPngSize {
  const ratio = iconAspectRatio(record);
  // The ratio is height by width, so above 1 the height is the longer side: a 12 by 24 box at 512
  // gets a width of 256.
  const width = ratio > 1 ? Math.round(longSidePx / ratio) : longSidePx;
  // A missing, zero or unreadable box width counts as 24, which keeps the division finite.
  return { width, height: Math.round(width * ratio), pixelRatio: width / (viewBoxNumbers(record)[2] || 24) };
}

/** A PNG data URL on a transparent ground. */
export function iconToPng(
  record: IconRecord,
  options: IconRenderOptions,
  longSidePx = 1024,
): Promise<string> {
  const { pixelRatio } = iconPngSize(record, longSidePx);
  const picture = iconSvgElement(record, options);
  return exportChartImage(picture, { type: "png", pixelRatio, backgroundColor: "transparent" });
}
