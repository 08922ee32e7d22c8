// Charts that are hard to set well: long names, many columns, losses, two scales.

import type { ChartModel, ChartType } from "../src/kernel/model/chartModel";
import { chart } from "./sampleChart";

const shown = { visible: true };
/**
 * Shared by the charts that show both segments and totals. The survey and the growth chart set up
 * labels of their own, the first because its columns all sum to 100 and the second to show one
 * decimal.
 */
const labels = { segments: shown, totals: shown };
/**
 * Charts that need one more setting on the value axis spread y again inside their own axes.
 * Spreading fullAxes alone and then giving a new y would drop its line, ticks, labels and grid.
 */
const fullAxes = {
  x: { line: shown, labels: shown },
  y: { line: shown, ticks: shown, labels: shown, grid: shown },
};
/**
 * Says nothing about the value axis, which is different from hiding it: what appears there is left
 * to the defaults.
 */
const categoryAxis = { x: { line: shown, labels: shown } };
/**
 * Twelve names times three years give 36 categories, and the Orders series is built with exactly
 * that length, so the two must change together. Its values climb by one a month with a wave on
 * top: the first is 60, the fourth 60 + 3 + 14 = 77 and the last 60 + 35 − 14 = 81.
 */
const MONTHS = "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" ");

/**
 * Each type has a list, and types without an entry yield undefined. Keep what makes a case hard:
 * results of both signs in one column, such as 35, −14 and 6 in 2022; a margin of 0.18 beside
 * sales of 1150, which needs the second axis y2; a net debt bridge that runs from −320 up to 90
 * and down to −405; and a zero segment for Toys. Series ids follow the order of the keys, so s3 is
 * Margin. Keys such as "2023" are enumerated in ascending order by JavaScript, however they are
 * written.
 */
export const DEMANDING_CHARTS: Partial<Record<ChartType, ChartModel[]>> = {
  stackedBar: [
    chart(
      "stackedBar",
      ["2021", "2022", "2023", "2024", "2025"],
      {
        "Europe, Middle East and Africa": [42, 35, -12, 18, 51],
        Americas: [21, -14, -25, 12, 30],
        Asia: [8, 6, -9, -11, 14],
      },
      {
        title: { text: "All regions are back in the black" },
        subtitle: { text: "Operating result, € million" },
        axes: categoryAxis,
        labels,
      },
    ),
    chart(
      "stackedBar",
      ["2021", "2022", "2023", "2024", "2025"],
      {
        Hardware: [820, 910, 880, 990, 1150],
        Software: [310, 420, 560, 710, 930],
        Margin: [0.11, 0.12, 0.12, 0.15, 0.18],
      },
      {
        title: { text: "Software lifts the margin to 18 %" },
        axes: {
          ...fullAxes,
          y: { ...fullAxes.y, title: { text: "€ million" } },
          y2: { labels: { format: { magnitude: -2, suffix: "%" } } },
        },
        series: {
          s3: { shape: "line", axis: "y2", marker: "circle" },
          s1: { label: { place: "legend" } },
          s2: { label: { place: "legend" } },
        },
        legend: { groups: [{ id: "legend", position: "tl" }] },
      },
    ),
    chart(
      "stackedBar",
      ["2023", "2024", "2025"].flatMap((year) => MONTHS.map((month) => `${month} ${year}`)),
      { Orders: Array.from({ length: 36 }, (_, i) => 60 + i + Math.round(14 * Math.sin(i / 2))) },
      {
        title: { text: "Three years of orders" },
        subtitle: { text: "Thousand per month" },
        axes: fullAxes,
        cornerRadius: 3,
      },
    ),
    chart(
      "stackedBar",
      [
        "Research and development",
        "Production planning and logistics",
        "Marketing",
        "Information technology",
        "Administration",
      ],
      { Staff: [34, 41, 12, 18, 25], Material: [12, 38, 4, 9, 3], External: [22, 7, 18, 14, 6] },
      {
        orientation: "right",
        title: {
          text: "Production and research make up half of all cost, and every other department together the rest",
        },
        subtitle: { text: "Cost by department, € million" },
        axes: { x: { line: shown, labels: shown }, y: { ...fullAxes.y, title: { text: "€ million" } } },
        legend: { groups: [{ id: "legend", position: "bc" }] },
        series: { s3: { pattern: "diagonal" } },
        labels,
      },
    ),
  ],
  stackedBar100: [
    chart(
      "stackedBar100",
      ["Strongly agree with the strategy", "Know the targets", "Recommend us"],
      { Yes: [61, 74, 48], Partly: [24, 18, 31], No: [15, 8, 21] },
      {
        title: { text: "Most people know the targets" },
        subtitle: { text: "Staff survey 2025, %" },
        axes: fullAxes,
        labels: { segments: shown },
        cornerRadius: 6,
      },
    ),
  ],
  clusteredBar: [
    chart(
      "clusteredBar",
      ["Germany", "France", "Italy", "Spain", "Poland", "Austria", "Sweden"],
      {
        "2023": [4.1, 2.2, -1.8, 3.4, 5.1, -0.6, 1.2],
        "2024": [3.2, 1.1, -2.9, 4.2, 4.8, 0.4, -0.8],
        "2025": [2.4, 1.9, 0.7, 3.9, 6.2, 1.5, 1.6],
      },
      {
        title: { text: "Only Italy shrank two years in a row" },
        subtitle: { text: "Organic growth, %" },
        axes: categoryAxis,
        bars: { seriesGap: 8 },
        labels: { segments: { visible: true, format: { decimals: 1 } } },
        legend: { groups: [{ id: "legend", position: "tc" }] },
      },
    ),
  ],
  waterfall: [
    chart(
      "waterfall",
      ["Net debt 2024", "Cash flow", "Capex", "Dividend", "Acquisitions", "Net debt 2025"],
      { Group: [-320, 410, -140, -95, -260, "e"] },
      {
        title: { text: "Acquisitions ate up the cash flow" },
        subtitle: { text: "€ million" },
        axes: fullAxes,
        labels,
      },
    ),
    chart(
      "waterfall",
      ["Revenue 2024", "New customers", "Churn", "Prices", "Revenue 2025"],
      { Europe: [310, 42, -18, 12, "e"], America: [190, 35, -22, 9, ""] },
      {
        title: { text: "America grows faster" },
        subtitle: { text: "€ million" },
        axes: categoryAxis,
        labels,
        legend: { groups: [{ id: "legend", position: "rt" }] },
        series: { s1: { label: { place: "legend" } }, s2: { label: { place: "legend" } } },
      },
    ),
  ],
  mekko: [
    chart(
      "mekko",
      ["Consumer electronics", "Household", "Toys", "Sports and outdoor"],
      { Online: [340, 120, 60, 90], Stores: [180, 260, 50, 110], Others: [60, 40, 0, 25] },
      {
        title: { text: "Electronics sell online, household goods in stores" },
        axes: { ...fullAxes, y: { ...fullAxes.y, labels: { format: { magnitude: -2, suffix: "%" } } } },
        labels,
        mekko: { gapPx: 8, rowGapPx: 3 },
        cornerRadius: 3,
      },
    ),
  ],
};
