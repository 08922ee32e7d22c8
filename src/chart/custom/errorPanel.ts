/*
 * Centres an error message in a panel over the plot, wrapping and cutting the lines to the padded
 * area first, because the number that remains decides where the text begins.
 */
import type { Rect } from "../../base/rect";
import { wrapText } from "../../kernel/text/textMeasure";
import type { ChartLayer } from "../draw/layers";

const FONT = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif";
const FONT_SIZE = 12;
const LINE_HEIGHT_PX = 16;
const PADDING_PX = 16;

/** Fills the plot with what went wrong; the first line is the heading. */
export function drawCustomChartError(
  marks: ChartLayer,
  { x, y, width, height }: Rect,
  lines: readonly string[],
) {
  const shown = linesThatFit(lines, width - 2 * PADDING_PX, height - 2 * PADDING_PX);
  const panel = marks.append("g").attr("class", "pv-custom-error").attr("transform", `translate(${x},${y})`);
  panel
    .append("rect")
    .attr("width", width)
    .attr("height", height)
    .attr("rx", 8)
    .attr("fill", "#fff5f5")
    .attr("stroke", "#f3c2c2");
  // Three lines begin (3 - 1) * 16 / 2 = 16 px above the middle, so the block is centred as a
  // whole.
  panel
    .append("text")
    .attr("y", height / 2 - ((shown.length - 1) * LINE_HEIGHT_PX) / 2)
    .attr("text-anchor", "middle")
    .attr("dominant-baseline", "middle")
    .attr("font-family", FONT)
    .attr("font-size", FONT_SIZE)
    .attr("fill", "#b42318")
    .selectAll("tspan")
    .data(shown)
    .join("tspan")
    .attr("x", width / 2)
    .attr("dy", (_, i) => (i === 0 ? 0 : LINE_HEIGHT_PX))
    .attr("font-weight", (_, i) => (i === 0 ? "600" : "400"))
    .text((line) => line);
}

function linesThatFit(lines: readonly string[], widthPx: number, heightPx: number): string[] {
  const wrapped = lines.flatMap((line) => wrapText(line, Math.max(1, widthPx), FONT_SIZE, true));
  // Room for one line is assumed even in a plot lower than its padding; 68 px hold four.
  const count = Math.max(1, Math.floor(heightPx / LINE_HEIGHT_PX));
  // With room for four, six lines become the first three and the ellipsis.
  return wrapped.length <= count ? wrapped : [...wrapped.slice(0, count - 1), "…"];
}
