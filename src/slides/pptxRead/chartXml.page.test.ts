/*
 * Puts small chart parts together from XML snippets, has them read into a datasheet table and a
 * spec, and compares both with what the chart showed in the file. Tests go through readChart, or
 * call chartFromXml themselves where the part has content beside its chart, the surroundings
 * differ or no chart is expected back. Expectations with toMatchObject name just the properties a
 * test is about, while those with toEqual also rule out further ones.
 */
import { describe, expect, test } from "vitest";
import { chartOfType } from "../../kernel/factory/chartOfType";
import {
  bars,
  CHART_ACCENTS,
  CHART_PALETTE,
  CHART_SURROUNDINGS,
  CHART_THEME,
  cat,
  chartPart,
  FRAME,
  fill,
  NO_FILL,
  plot,
  points,
  readChart,
  series,
} from "../../testing/chartPart";
import type { XmlElement } from "../geometry/xmlTree";
import { chartFromXml, chartTitleFromXml } from "./chartXml";

/**
 * Asks for values and sets neither a format nor a look, so what the labels print like has to come
 * from elsewhere.
 */
const LABELS = '<c:dLbls><c:showVal val="1"/></c:dLbls>';

test("columns keep their data, their colours and the place of the legend", () => {
  const accent = '<a:schemeClr val="accent2"/>';
  // The child element changes the accent, so colorOf must give a plain colour: a slot of the
  // deck's palette would lose the darkening.
  const darker = '<a:schemeClr val="accent1"><a:lumMod val="50000"/></a:schemeClr>';
  // Z has no fill. Without a style the chart counts as style 2, whose colours run through the
  // accents, so index 2 gives accent 2 % 6 + 1 = 3.
  const columns =
    series("X", [1, 2, "#N/A"], fill(accent)) + series("Y", [3, 4, 5], fill(darker)) + series("Z", [1, 1, 1]);
  const { table, spec } = readChart(
    plot(bars("clustered", columns), '<c:legend><c:legendPos val="b"/></c:legend>'),
  );
  // The error text isn't a finite number, so numberOf gives undefined for it and the cell stays
  // empty instead of becoming 0.
  expect(table).toMatchObject({
    categories: ["A", "B", "C"],
    series: [{ name: "X" }, { name: "Y" }, { name: "Z" }],
    values: [
      [1, 2, ""],
      [3, 4, 5],
      [1, 1, 1],
    ],
  });
  expect(spec).toMatchObject({
    type: "clusteredBar",
    size: { widthPx: 400, heightPx: 300 },
    series: { s1: { color: { accent: 2 } }, s2: { color: "#090909" }, s3: { color: { accent: 3 } } },
    legend: { groups: [{ position: "bc" }] },
  });
});

test.each([
  ["clustered", "col", "clusteredBar", "AB", "XY"],
  // PowerPoint stacks from the axis outward, and lays lying bars from the bottom of the page upward.
  ["stacked", "col", "stackedBar", "AB", "XY"],
  ["percentStacked", "bar", "stackedBar100", "BA", "XY"],
  ["clustered", "bar", "clusteredBar", "BA", "YX"],
])("%s bars in the direction %s stand as they did", (grouping, direction, type, categories, names) => {
  const two = cat(["A", "B"]);
  const content = series("X", [1, 2], "", two) + series("Y", [3, 4], "", two);
  const { table, spec } = readChart(plot(bars(grouping, content, direction)));
  expect([spec.type, spec.orientation === "right"]).toEqual([type, direction === "bar"]);
  expect(table.categories.join("")).toBe(categories);
  expect(table.series.map(({ name }) => name).join("")).toBe(names);
  // The row is looked up by name, as the lying cluster has Y before X.
  const x = table.values[names.indexOf("X")];
  // Values must move with their categories. Where the two categories are turned round, index 0
  // goes to place 2 - 1 - 0 = 1, and [1, 2] becomes [2, 1].
  expect(x).toEqual(categories === "AB" ? [1, 2] : [2, 1]);
});

describe("labels", () => {
  test("of an invisible series over a stack become its totals", () => {
    const format = '<c:numFmt formatCode="#,##0.0" sourceLinked="0"/>';
    // As the last of several bars, hidden and labelled, this series is taken for the totals
    // without a look at its figures. Only an invisible line has to match the sums, which would be
    // 3, 5 and 7 here.
    const totals = series("Total", [3, 5, 7], `${NO_FILL}<c:dLbls>${format}<c:showVal val="1"/></c:dLbls>`);
    const { table, spec } = readChart(
      plot(bars("stacked", series("X", [1, 2, 3]) + series("Y", [2, 3, 4]) + totals)),
    );
    expect(table.series.map(({ name }) => name)).toEqual(["X", "Y"]);
    expect(spec.labels).toMatchObject({
      totals: { visible: true, format: { decimals: 1 } },
      segments: { visible: false },
    });
  });

  // A single bar series can't be found by findTotals, which skips the first bar. The totals have
  // to come from the labels of the visible series itself.
  test("that were all dragged off a single series become its totals", () => {
    const moved = (index: number) =>
      `<c:dLbl><c:idx val="${index}"/><c:layout><c:manualLayout><c:y val="-0.2"/></c:manualLayout></c:layout><c:showVal val="1"/></c:dLbl>`;
    const labels = `<c:dLbls>${moved(0)}${moved(2)}<c:showVal val="0"/></c:dLbls>`;
    const { spec } = readChart(plot(bars("stacked", series("X", [1, 2, 3], labels))));
    // Point 1 has no label of its own and falls back to the series, which shows none. Its category
    // must be excluded, or a total would appear that the file doesn't have.
    expect(spec.labels).toMatchObject({
      totals: { visible: true, exclude: { categories: [1] } },
      segments: { visible: false },
    });
  });

  test("are hidden point by point, and keep their own words", () => {
    const words = '<c:tx><c:rich><a:p><a:r><a:t>new</a:t></a:r></a:p></c:rich></c:tx><c:showVal val="1"/>';
    const single = `<c:dLbl><c:idx val="0"/><c:delete val="1"/></c:dLbl><c:dLbl><c:idx val="1"/>${words}</c:dLbl>`;
    const labelled = series("X", [1, 2, 3], `<c:dLbls>${single}<c:showVal val="1"/></c:dLbls>`);
    const { spec } = readChart(plot(bars("clustered", labelled + series("Y", [1, 2, 3]))));
    expect(spec.labels?.segments).toMatchObject({ visible: true, format: "sheet" });
    // Keys are the id of the series and the index of the category. Point 2 follows the labels of
    // its series.
    expect(spec.points).toMatchObject({
      "s1:0": { label: { visible: false } },
      "s1:1": { label: { text: "new" } },
    });
    // Segment labels are switched on for the whole chart because of X, so Y, which has none in the
    // file, must be switched off by itself.
    expect(spec.series?.s2.values).toEqual({ visible: false });
  });
});

test("a highlighted label doesn't change the look of the others", () => {
  // Sizes are in hundredths of a point: 1800 is read as 18.
  const look =
    '<c:txPr><a:p><a:pPr><a:defRPr sz="1800" b="1"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></a:defRPr></a:pPr></a:p></c:txPr>';
  const highlighted = `<c:dLbl><c:idx val="1"/>${look}<c:showVal val="1"/></c:dLbl>`;
  const labels = `<c:dLbls>${highlighted}<c:showVal val="1"/></c:dLbls>`;
  const { spec } = readChart(plot(bars("clustered", series("X", [1, 2, 3], labels))));
  // The labels as a whole have no look in the file, so they keep the usual size of 10 rather than
  // that of the one highlighted point.
  expect(spec.labels?.segments?.style).toMatchObject({ fontSize: 10 });
  expect(spec.labels?.segments?.style).not.toHaveProperty("color", "#ff0000");
  // The comparison is exact: points 0 and 2 must get no entry.
  expect(spec.points).toEqual({
    "s1:1": { label: { style: { color: "#ff0000", fontSize: 18, fontWeight: "bold" } } },
  });
});

test("texts that are shown later have the size of the others", () => {
  const size = '<c:txPr><a:p><a:pPr><a:defRPr sz="900"/></a:pPr></a:p></c:txPr>';
  // The size belongs beside the chart element, as readPlot takes the usual text look from that
  // element's parent.
  const part = chartPart(plot(bars("clustered", series("X", [1, 2, 3]) + series("Y", [3, 4, 5]))), size);
  const clustered = chartFromXml(part, CHART_THEME, FRAME, CHART_SURROUNDINGS);
  // The file shows no labels at all. Only the change of type brings them up, so their size must
  // have been stored while reading.
  const stacked = clustered && chartOfType(clustered, "stackedBar");
  const { totals, segments } = stacked?.spec.labels ?? {};
  expect([totals?.style?.fontSize, segments?.style?.fontSize]).toEqual([9, 9]);
});

test("labels follow their cells where the datasheet would print the same, and else keep the file's format", () => {
  const percents = (values: number[]) =>
    readChart(
      plot(bars("clustered", series("X", values, LABELS, undefined, "0%") + series("Y", [1, 2, 3], LABELS))),
    );
  expect(percents([0.12, 0.5, 1]).spec).toMatchObject({ labels: { segments: { format: "sheet" } } });
  // One value is enough to change the outcome: under the code 0% the figure 0.123 prints as 12%,
  // which drops a digit.
  const { table, spec } = percents([0.123, 0.5, 1]);
  const rounded = { decimals: 0, magnitude: -2, suffix: "%" };
  expect(spec.labels?.segments).toMatchObject({ format: rounded });
  // The rounded format now holds for the whole chart, so Y needs an entry of its own to go on
  // following its cells.
  expect(spec.series).toMatchObject({ s2: { values: { format: "sheet" } } });
  expect(table.formats).toMatchObject([
    [rounded, rounded, rounded],
    [null, null, null],
  ]);
});

test("numbers under a line are its categories, at equal distances and as the axis prints them", () => {
  // The gaps between the years differ, 5 and then 10, which a scale of values would show and a
  // category scale must not.
  const years = (code: string) =>
    `<c:cat><c:numRef><c:numCache><c:formatCode>${code}</c:formatCode>${points([2015, 2020, 2030])}</c:numCache></c:numRef></c:cat>`;
  const line = (code: string) => `<c:lineChart>${series("X", [1, 2, 3], "", years(code))}</c:lineChart>`;
  const { table, spec } = readChart(plot(`${line("General")}<c:catAx><c:axId val="1"/></c:catAx>`));
  expect(table.categories).toEqual(["2015", "2020", "2030"]);
  expect(spec.axes?.x).toMatchObject({ scale: "category", labels: { visible: true } });
  // The years are already written out as texts, so there is nothing left for a format to do.
  expect(spec.axes?.x?.labels).not.toHaveProperty("format");
  // This chart has no axis, so the code of the cells decides. The quoted letter becomes a suffix,
  // and without d, m or y the code isn't taken for a date.
  expect(readChart(plot(line('0"E"'))).table.categories).toEqual(["2015E", "2020E", "2030E"]);
});

test("a line on its own axis stands over the bars", () => {
  // A point has 12700 EMU, so a width of 38100 comes out as 3.
  const line = '<c:spPr><a:ln w="38100"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></a:ln></c:spPr>';
  // The axis ids differ from those of the bars, which is what makes the line secondary in
  // readAllSeries.
  const lines = `<c:lineChart>${series("Rate", [0.1, 0.2, 0.3], line + LABELS)}<c:axId val="3"/><c:axId val="4"/></c:lineChart>`;
  // The first axis is deleted but has a maximum. The limit must survive although labels and line
  // are hidden, since it still scales the bars.
  const axes = `
    <c:valAx><c:axId val="2"/><c:scaling><c:max val="10"/></c:scaling><c:delete val="1"/></c:valAx>
    <c:valAx><c:axId val="4"/><c:majorGridlines/><c:numFmt formatCode="0%" sourceLinked="0"/></c:valAx>`;
  const { spec } = readChart(
    plot(bars("stacked", `${series("X", [1, 2, 3])}<c:gapWidth val="60"/>`) + lines + axes),
  );
  expect(spec.series?.s2).toMatchObject({
    shape: "line",
    axis: "y2",
    color: "#ff0000",
    outline: { width: 3 },
  });
  expect(spec.axes).toMatchObject({
    y: { max: 10, labels: { visible: false }, line: { visible: false } },
    y2: {
      grid: { visible: true, style: { color: "#898989" } },
      labels: { visible: true, format: { magnitude: -2, suffix: "%" } },
    },
  });
  expect(spec.bars).toEqual({ gapWidth: 60 });
  expect(spec.labels).toMatchObject({ points: { visible: true }, segments: { visible: false } });
});

test("an axis that counts in millions says so", () => {
  // The label element has no words, so the title is made from the unit. Ten million is 10 to the
  // power of 7, hence the magnitude, and 3e7 prints as 3.
  const units = '<c:dispUnits><c:builtInUnit val="tenMillions"/><c:dispUnitsLbl/></c:dispUnits>';
  const axis = `<c:valAx><c:axId val="2"/><c:axPos val="l"/>${units}</c:valAx>`;
  const { spec } = readChart(plot(bars("clustered", series("X", [1e7, 2e7, 3e7])) + axis));
  expect(spec.axes?.y).toMatchObject({
    title: { text: "Ten millions" },
    labels: { format: { magnitude: 7 } },
  });
});

test("slices take the colours of their points, and a pie has no hole", () => {
  const point = `<c:dPt><c:idx val="1"/><c:explosion val="10"/>${fill('<a:srgbClr val="00FF00"/>')}</c:dPt>`;
  const { table, spec } = readChart(
    plot(`<c:pieChart>${series("Sales", [5, 3, 2], point)}<c:firstSliceAng val="90"/></c:pieChart>`),
  );
  // Slices are series here: each category of the pie turns into a series with a single value.
  expect(table.series.map(({ name }) => name)).toEqual(["A", "B", "C"]);
  // A ring varies its colours unless told otherwise, so each slice first gets an accent by its
  // index. The point's own fill goes over that, which leaves accents 1 and 3 around the green.
  expect(table.series.map(({ id }) => spec.series?.[id].color)).toEqual([
    { accent: 1 },
    "#00ff00",
    { accent: 3 },
  ]);
  expect(spec.donut).toMatchObject({ holePercent: 0, sliceLabels: "off", rotation: { angle: 90 } });
  // The slice has only category 0. Its colour is stored with the series, so the point holds
  // nothing but the explosion.
  expect(spec.points?.[`${table.series[1].id}:0`]).toEqual({ exploded: true });
});

test("categories of two levels and dates are written out", () => {
  // The inner level comes first in the file. The outer one names a group only where it begins, so
  // index 1 is empty there and takes over 2024.
  const levels = `<c:lvl>${points(["Q1", "Q2", "Q1"])}</c:lvl><c:lvl>${points([2024])}<c:pt idx="2"><c:v>2025</c:v></c:pt></c:lvl>`;
  const grouped = `<c:cat><c:multiLvlStrRef><c:multiLvlStrCache>${levels}</c:multiLvlStrCache></c:multiLvlStrRef></c:cat>`;
  const { table } = readChart(plot(bars("clustered", series("X", [1, 2, 3], "", grouped))));
  expect(table.categories).toEqual(["2024 Q1", "2024 Q2", "2025 Q1"]);
  // Day 45292, counted from 30 December 1899, is 1 January 2024. The backslash only escapes the
  // hyphen and is dropped from the pattern.
  const days = `<c:cat><c:numRef><c:numCache><c:formatCode>mmm\\-yy</c:formatCode>${points([45292])}</c:numCache></c:numRef></c:cat>`;
  expect(readChart(plot(bars("clustered", series("X", [1], "", days)))).table.categories).toEqual(["Jan-24"]);
});

test("a chart of another kind is not read, but has a title", () => {
  const title =
    "<c:title><c:tx><c:rich><a:p><a:r><a:t>Shares </a:t></a:r><a:r><a:t>2025</a:t></a:r></a:p></c:rich></c:tx></c:title>";
  // No plot in the area is of a known kind, so findPlots has no main plot and readPlot gives
  // undefined; the title doesn't depend on that.
  const radar = chartPart(title + plot(`<c:radarChart>${series("X", [1])}</c:radarChart>`));
  expect(chartFromXml(radar, CHART_THEME, FRAME, CHART_SURROUNDINGS)).toBeUndefined();
  expect(chartTitleFromXml(radar)).toBe("Shares 2025");
  expect(readChart(title + plot(bars("clustered", series("X", [1, 2, 3])))).spec.title?.text).toBe(
    "Shares 2025",
  );
});

describe("what the file leaves to the program", () => {
  const three = plot(bars("clustered", ["a", "b", "c"].map((name) => series(name, [1, 2, 3])).join("")));
  const colorsOf = (chart: XmlElement, palette = CHART_PALETTE) => {
    const model = chartFromXml(chart, CHART_THEME, FRAME, { ...CHART_SURROUNDINGS, palette });
    return model?.table.series.map(({ id }) => model.spec.series?.[id]?.color);
  };

  test("a one-colour style gives the shades of its accent", () => {
    // Style 12 is in column (12 - 1) % 8 = 3, which stands for accent 3 - 2 + 1 = 2 alone.
    const chart = chartPart(three, '<c:style val="12"/>');
    const palette = { ...CHART_PALETTE, scheme: new Map([...CHART_PALETTE.scheme, ["accent2", "#ff0000"]]) };
    // Three series get the lightness -0.4, 0.1 and 0.6. The first mixes 40 percent black into the
    // red, 255 × 0.6 = 153 or hex 99; the others mix in 10 and 60 percent white.
    expect(colorsOf(chart, palette)?.map((color) => String(color).toLowerCase())).toEqual([
      "#990000",
      "#ff1919",
      "#ff9999",
    ]);
  });

  test("an accent that is the ground's colour isn't used as it is", () => {
    // An accent like the background gets 30 percent of the text colour. With black text, white
    // would become about 255 × 0.7 = 178, or hex b2, so the pattern checks the first digit only.
    const palette = { ...CHART_PALETTE, scheme: new Map([...CHART_PALETTE.scheme, ["accent3", "#ffffff"]]) };
    expect(colorsOf(chartPart(three), palette)).toEqual([
      { accent: 1 },
      { accent: 2 },
      expect.stringMatching(/^#b/i),
    ]);
  });

  test("accents that the deck doesn't have are colours", () => {
    // Just the second accent is exchanged, as slots need a deck of six accents and are compared
    // place by place.
    const deckColors = [CHART_ACCENTS[0], "#ff0000", ...CHART_ACCENTS.slice(2)];
    const model = chartFromXml(chartPart(three), CHART_THEME, FRAME, { ...CHART_SURROUNDINGS, deckColors });
    expect(Object.values(model?.spec.series ?? {}).map(({ color }) => color)).toEqual([
      { accent: 1 },
      "#222222",
      { accent: 3 },
    ]);
  });

  test("markers alone get no line, and keep their colour", () => {
    // A line that is switched off would make the series hidden if it had no marker. With one it
    // stays visible at width 0, and takes the marker's fill as its colour.
    const look = `<c:spPr><a:ln><a:noFill/></a:ln></c:spPr><c:marker><c:symbol val="circle"/>${fill('<a:srgbClr val="FF0000"/>')}</c:marker>`;
    const { table, spec } = readChart(plot(`<c:lineChart>${series("a", [1, 2, 3], look)}</c:lineChart>`));
    expect(spec.series?.[table.series[0].id]).toMatchObject({
      color: "#ff0000",
      marker: "circle",
      outline: { width: 0 },
    });
  });
});
