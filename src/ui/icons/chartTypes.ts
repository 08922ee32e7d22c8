/*
 * Builds the chart type tiles as SVG markup on a 48 by 48 grid, using a brand paint and a subtle
 * one. The whole set is made while the module loads: helpers turn heights, edges or quarter counts
 * into shape strings, these are joined, and tile adds the view box. Columns and stacks share one
 * bottom edge, so their helpers take a height or a top edge and work out the rest. Later shapes
 * paint over earlier ones in SVG, so the order of joining matters wherever shapes overlap.
 */
import { BRAND, brandLine, circle, type IconDef, path, rect, SUBTLE, subtleLine, tidy } from "./builders";

// On a 48 grid: a margin of 5, and three columns of 10 with gaps of 4 where a chart has columns.
const COLUMNS = [5, 19, 33];
/**
 * The bottom edge, 48 - 5 = 43, which is also where the last column ends (33 + 10). Both constants
 * must stay above chartTypeTiles, because its helpers read them while the module loads; only the
 * function declarations are hoisted.
 */
const BASE = 43;

export const chartTypeTiles = {
  chartTypeBar: tile(
    stacks([
      [10, 10],
      [13, 14],
      [17, 20],
    ]),
  ),
  chartTypeColumn: tile(
    [16, 24, 20, 31].map((height, i) => column(5 + i * 10, BASE - height, 8, BRAND)).join(""),
  ),
  chartTypeBar100: tile(
    stacks([
      [22, 15],
      [16, 21],
      [11, 26],
    ]),
  ),
  chartTypeLine: tile(subtleLine("M7 36l11 -7l11 4l12 -8", 4) + brandLine("M7 25l11 -9l11 6l12 -14", 4)),
  chartTypeArea: tile(
    path(
      "M5 24.5a2 2 0 0 1 .7 -1.5l10.9 -9.4a2 2 0 0 1 2.3 -.2l9.6 5.8l11.3 -12.5a1.85 1.85 0 0 1 3.2 1.3v15l-13.6 9.7l-10.8 -5.2l-13.6 6.5z",
      SUBTLE,
    ) +
      path(
        "M5 37.6a2 2 0 0 1 1.15 -1.8l11.7 -5.6a2 2 0 0 1 1.75 0l10.1 4.9l10.15 -7.25a2 2 0 0 1 3.15 1.6v11.55a2 2 0 0 1 -2 2h-34a2 2 0 0 1 -2 -2z",
        BRAND,
      ),
  ),
  chartTypeScatter: tile(
    [
      [9, 36],
      [17, 22],
      [25, 31],
      [38, 26],
    ]
      .map(([x, y]) => circle(x!, y!, 4, SUBTLE))
      .join("") +
      [
        [20, 39],
        [30, 18],
        [39, 10],
      ]
        .map(([x, y]) => circle(x!, y!, 4, BRAND))
        .join(""),
  ),
  chartTypeClusteredBar: tile(
    [
      [5, 24, 14],
      [27, 17, 5],
    ]
      .map(([x, left, right]) => column(x!, left!, 7, SUBTLE) + column(x! + 9, right!, 7, BRAND))
      .join(""),
  ),
  chartTypeDonut: tile(ring()),
  chartTypePie: tile(
    path(
      "M22 7.1a1.5 1.5 0 0 0 -1.65 -1.5a18.6 18.6 0 1 0 22 22a1.5 1.5 0 0 0 -1.5 -1.65h-16.85a2 2 0 0 1 -2 -2z",
      SUBTLE,
    ) +
      path(
        "M26 6.6a1.5 1.5 0 0 1 1.7 -1.5a18.6 18.6 0 0 1 15.2 15.2a1.5 1.5 0 0 1 -1.5 1.7h-13.4a2 2 0 0 1 -2 -2z",
        BRAND,
      ),
  ),
  chartTypeWaterfall: tile(
    rect(5, 17, 8, 26, 2, BRAND) +
      rect(15, 9, 8, 10, 2, SUBTLE) +
      rect(25, 9, 8, 16, 2, SUBTLE) +
      rect(35, 23, 8, 20, 2, BRAND),
  ),
  chartTypeMekko: tile(
    rect(5, 5, 18, 22, 2, SUBTLE) +
      rect(5, 29, 18, 14, 2, BRAND) +
      rect(25, 5, 10, 13, 2, SUBTLE) +
      rect(25, 20, 10, 23, 2, BRAND) +
      rect(37, 5, 6, 27, 2, SUBTLE) +
      rect(37, 34, 6, 9, 2, BRAND),
  ),
  chartTypeBubble: tile(
    circle(16, 30, 11, BRAND) +
      circle(34.5, 15, 8.5, SUBTLE) +
      circle(36, 36, 5, SUBTLE) +
      circle(14, 10, 4, SUBTLE),
  ),
  chartTypeHarveyBalls: tile(
    [
      [13.5, 13.5, 1],
      [34.5, 13.5, 2],
      [13.5, 34.5, 3],
      [34.5, 34.5, 4],
    ]
      .map(([x, y, quarters]) => harveyBall(x!, y!, quarters!))
      .join(""),
  ),
  chartTypeGantt: tile(
    rect(5, 7, 18, 7, 2, SUBTLE) +
      rect(14, 17, 20, 7, 2, BRAND) +
      rect(22, 27, 13, 7, 2, SUBTLE) +
      path(
        "M37.3 35.3a1 1 0 0 1 1.4 0l3.8 3.8a1 1 0 0 1 0 1.4l-3.8 3.8a1 1 0 0 1 -1.4 0l-3.8 -3.8a1 1 0 0 1 0 -1.4z",
        BRAND,
      ),
  ),
  chartTypeAgenda: tile(
    [8, 20, 32]
      .map((y, index) => {
        const paint = index === 1 ? BRAND : SUBTLE;
        return rect(5, y, 8, 8, 2, paint) + rect(17, y, 26, 8, 2, paint);
      })
      .join(""),
  ),
} satisfies Record<string, IconDef>;

function tile(body: string): IconDef {
  return { viewBox: "0 0 48 48", body };
}

/**
 * Derives the height from the top edge so that the foot lands on BASE: column(5, 24, 7, SUBTLE) is
 * 43 - 24 = 19 high. The top must stay above BASE, or no height is left to draw.
 */
function column(x: number, top: number, width: number, paint: string): string {
  return rect(x, top, width, BASE - top, 2, paint);
}

/** Three columns of a brand segment below and a subtle one above, each of the given heights. */
function stacks(heights: [brand: number, subtle: number][]): string {
  return heights
    .map(([brand, subtle], index) => {
      // Only three x positions exist, so a fourth pair would have no column.
      const x = COLUMNS[index]!;
      // A gap of 1.5 parts the segments. For [17, 20] the brand one runs from y 26 to 43 and the
      // subtle one from 4.5 to 24.5. Any pair that adds up to 37 reaches that top, as the three in
      // chartTypeBar100 do.
      return (
        rect(x, BASE - brand, 10, brand, 2, BRAND) +
        rect(x, BASE - brand - 1.5 - subtle, 10, subtle, 2, SUBTLE)
      );
    })
    .join("");
}

/** A donut whose upper right part stands out. */
function ring(): string {
  // The bands are strokes, not fills, so they use the stroke classes. A width of 10 on a radius of
  // 13.5 covers radius 8.5 to 18.5. The brand quarter is centred on 24, 24, while the subtle arc's
  // centre falls near 23.4, 24.6, which pushes the two apart.
  return (
    '<path class="pv-i-subtle-stroke" d="M20.5 11.4a13.5 13.5 0 1 0 16.1 16.1" fill="none" stroke-width="10"/>' +
    '<path class="pv-i-brand-stroke" d="M24 10.5a13.5 13.5 0 0 1 13.5 13.5" fill="none" stroke-width="10"/>'
  );
}

function harveyBall(x: number, y: number, quarters: number): string {
  // A full turn would end the arc where it starts, and SVG leaves out such an arc, so four
  // quarters need a plain circle.
  if (quarters === 4) return circle(x, y, 8.5, BRAND);
  const angle = (quarters * Math.PI) / 2;
  // The angle runs clockwise from the top. One quarter at 13.5, 13.5 ends at 22 13.5. The sine of
  // Math.PI is not exactly zero in floating point, so the sums go through tidy before they enter
  // the path.
  const end = `${tidy(x + 8.5 * Math.sin(angle))} ${tidy(y - 8.5 * Math.cos(angle))}`;
  // The capital A takes an absolute end point, unlike the relative v before it. The large-arc flag
  // is needed only beyond half a turn, here for three quarters; without it the arc would take the
  // short way round.
  return (
    circle(x, y, 8.5, SUBTLE) + path(`M${x} ${y}v-8.5A8.5 8.5 0 ${quarters > 2 ? 1 : 0} 1 ${end}z`, BRAND)
  );
}
