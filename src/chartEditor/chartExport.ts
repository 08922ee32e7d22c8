// Pictures of the chart that is being edited, and of the legends that float beside it.

import { extentOf, type Rect, rectOf, unionExtent } from "../base/rect";
import { exportChartImage, type ImageExportOptions } from "../chartView/export/chartImage";
import { loadImage, paintedFile } from "../chartView/export/rasterize";
import { dataUrlOfBlob } from "../platform/dataUrls";
import type { Stage } from "./core/editorCore";
import type { DetachedLegendPlacement } from "./core/legendState";

const DEFAULT_PIXEL_RATIO = 2;

/** `pixelRatio` counts for the size at which the legend is shown. Null for a group that shows nothing. */
export async function legendGroupDataURL(
  { chart, scale }: Stage,
  groupId: string,
  { pixelRatio = DEFAULT_PIXEL_RATIO, backgroundColor }: ImageExportOptions = {},
): Promise<string | null> {
  const block = chart.renderLegendBlock(groupId);
  return block ? exportChartImage(block.svg, { pixelRatio: pixelRatio * scale, backgroundColor }) : null;
}

/** The chart with its detached legends where they stand; without any, the view's own picture. */
export async function exportDataURL(
  stage: Stage,
  legends: readonly DetachedLegendPlacement[],
  options: ImageExportOptions = {},
): Promise<string> {
  const { pixelRatio = DEFAULT_PIXEL_RATIO, backgroundColor = "transparent" } = options;
  const chartUrl = await stage.chart.getDataURL(options);
  const pictures = [{ url: chartUrl, rect: stage.box.getRect() }];
  for (const { id, placement } of legends) {
    const url = await legendGroupDataURL(stage, id, options);
    if (url) pictures.push({ url, rect: placement });
  }
  const extent = unionExtent(pictures.map(({ rect }) => extentOf(rect)));
  if (pictures.length === 1 || !extent) return chartUrl;

  const images = await Promise.all(pictures.map(({ url }) => loadImage(url))).catch((cause) => {
    throw new Error("export image failed to load", { cause });
  });
  const all: Rect = rectOf(extent);
  const file = await paintedFile(
    Math.ceil(all.width * pixelRatio),
    Math.ceil(all.height * pixelRatio),
    (context) => {
      context.fillStyle = backgroundColor;
      context.fillRect(0, 0, context.canvas.width, context.canvas.height);
      context.scale(pixelRatio, pixelRatio);
      pictures.forEach(({ rect }, index) => {
        context.drawImage(images[index], rect.x - all.x, rect.y - all.y, rect.width, rect.height);
      });
    },
  );
  return dataUrlOfBlob(file);
}
