/*
 * Writes the column names of a mekko chart below the plot, as one group in the overlay layer. The
 * layout decides font size, line breaks and whether a name is turned; its x counts from the left
 * edge of the plot, which is added here. For other chart types, or hidden axis labels, the group
 * is removed.
 */
import { type ChartLayer, raisedLayerGroup } from "../draw/layers";
import { writeTextSpans } from "../draw/svgText";
import { joinByKey } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { axisLabelsVisible } from "../layout/axisParts";
import { layoutMekkoNames } from "../layout/mekkoNames";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_WEIGHT } from "../textDefaults";

const GROUP_CLASS = "pv-mekko-category-labels";
/** Distance from the plot down to the names. */
const LABEL_GAP_PX = 9;

/** Names the columns, whose axis cannot, as each has a width of its own. */
export function drawMekkoCategoryLabels(overlays: ChartLayer, model: RenderModel, { plot }: ChartScales) {
  const axis = model.spec.axes?.x;
  if (model.spec.type !== "mekko" || !axisLabelsVisible(axis)) {
    overlays.select(`g.${GROUP_CLASS}`).remove();
    return;
  }
  const { fontSize, names } = layoutMekkoNames(model, plot.right - plot.left);
  const style = axis?.labels?.style;
  const group = raisedLayerGroup(overlays, GROUP_CLASS);
  const y = plot.bottom + LABEL_GAP_PX;
  const placed = names.map(({ index, x, ...name }) => ({ key: String(index), x: plot.left + x, ...name }));
  joinByKey(group, "text.pv-mekko-category-label", placed, ({ x, isTurned }) => ({
    x,
    y,
    transform: isTurned ? `rotate(-90,${x},${y})` : null,
    "text-anchor": isTurned ? "end" : "middle",
    fill: style?.color ?? "#000",
    "font-size": fontSize,
    "font-family": style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    "font-weight": style?.fontWeight ?? DEFAULT_FONT_WEIGHT,
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.axis("x"),
  })).each(function ({ x, lines, isTurned }) {
    // Centres the lines of a turned name on x: three lines start at 0.32 - 1.1 = -0.78em and
    // follow at 0.32 and 1.42em, so the middle one sits on x. An upright name starts 0.71em down,
    // which puts its top near y.
    const firstDy = isTurned ? 0.32 - 0.55 * (lines.length - 1) : 0.71;
    writeTextSpans(this, lines, (line) => ({ x, dy: line === 0 ? `${firstDy}em` : "1.1em" }));
  });
}
