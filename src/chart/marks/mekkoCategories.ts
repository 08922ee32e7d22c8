import { widestWordWidth, wrapText } from "../../kernel/text/textMeasure";
import { type ChartLayer, raisedLayerGroup } from "../draw/layers";
import { writeTextSpans } from "../draw/svgText";
import { joinByKey } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { axisLabelFontSize, axisLabelsVisible } from "../layout/axisParts";
import { mekkoColumns } from "../layout/mekkoColumns";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_WEIGHT } from "../textDefaults";

const GROUP_CLASS = "pv-mekko-category-labels";
/** From the plot down to the names. */
const LABEL_GAP_PX = 9;
const SIDE_ROOM_PX = 4;

interface CategoryName {
  key: string;
  /** Middle of the column. */
  x: number;
  lines: string[];
}

/** Names the columns, whose axis cannot, as each has a width of its own. */
export function drawMekkoCategoryLabels(overlays: ChartLayer, model: RenderModel, scales: ChartScales) {
  const axis = model.spec.axes?.x;
  const names = axisLabelsVisible(axis) ? categoryNames(model, scales) : [];
  if (names.length === 0) {
    overlays.select(`g.${GROUP_CLASS}`).remove();
    return;
  }
  const style = axis?.labels?.style;
  const group = raisedLayerGroup(overlays, GROUP_CLASS);
  joinByKey(group, "text.pv-mekko-category-label", names, ({ x }) => ({
    x,
    y: scales.plot.bottom + LABEL_GAP_PX,
    "text-anchor": "middle",
    fill: style?.color ?? "#000",
    "font-size": axisLabelFontSize(axis),
    "font-family": style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    "font-weight": style?.fontWeight ?? DEFAULT_FONT_WEIGHT,
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.axis("x"),
  })).each(function ({ x, lines }) {
    writeTextSpans(this, lines, (line) => ({ x, dy: line === 0 ? "0.71em" : "1.1em" }));
  });
}

/** Wrapped to the width of their columns. A name is left out where one of its words doesn't fit. */
function categoryNames(model: RenderModel, scales: ChartScales): CategoryName[] {
  const axis = model.spec.axes?.x;
  const fontSize = axisLabelFontSize(axis);
  return mekkoColumns(model, scales).flatMap(({ x, width }, index) => {
    const name = model.categories[index];
    const room = width - 2 * SIDE_ROOM_PX;
    const isShown =
      room > 0 && !axis?.labels?.hidden?.includes(index) && widestWordWidth(name, fontSize) <= room;
    return isShown ? [{ key: String(index), x: x + width / 2, lines: wrapText(name, room, fontSize) }] : [];
  });
}
