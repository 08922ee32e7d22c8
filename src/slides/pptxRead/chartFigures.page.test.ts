// Charts are drawn here as a slide shows them: what counts are the figures that a reader sees.
import { expect, test } from "vitest";
import type { ChartModel } from "../../kernel/model/chartModel";
import { bars, CHART_THEME, FRAME, NO_FILL, plot, points, readChart, series } from "../../testing/chartPart";
import { openSheet } from "../../testing/openSheet";
import { openFittedChartHost } from "../render/chartHost";

const LABELS = [".pv-total-label", ".pv-segment-label", ".pv-point-label", ".pv-pie-label"].join();

/** What the labels say, by series and point; lines of a label are joined by a bar. */
function figuresOf(chart: ChartModel): string[] {
  const host = openFittedChartHost({ ...chart, ...FRAME }, { palette: CHART_THEME.colors.series });
  const labels = [...document.querySelectorAll<SVGElement>(LABELS)].map((label) => {
    const lines = [...label.querySelectorAll("tspan, text:not(:has(tspan))")];
    return [label.dataset.qdGraphicId ?? "", lines.map(({ textContent }) => textContent).join("|")];
  });
  host.dispose();
  return labels.sort(([a], [b]) => a.localeCompare(b)).map(([, text]) => text);
}

const shows = (...names: string[]) => names.map((name) => `<c:${name} val="1"/>`).join("");
const VALUE = shows("showVal");
const labels = (content = VALUE) => `<c:dLbls>${content}</c:dLbls>`;
const single = (index: number, content: string) => `<c:dLbl><c:idx val="${index}"/>${content}</c:dLbl>`;
const words = (...runs: string[]) => `<c:tx><c:rich><a:p>${runs.join("")}</a:p></c:rich></c:tx>`;
const run = (text: string) => `<a:r><a:t>${text}</a:t></a:r>`;
const field = (type: string) => `<a:fld type="${type}"><a:t>[${type}]</a:t></a:fld>`;
const format = (code: string) => `<c:numFmt formatCode="${code}" sourceLinked="0"/>`;
/** Cells of their own format. */
const typed = (code: string, name: string, values: number[], more = labels()) =>
  series(name, values, more, undefined, code);

const line = (content: string, axes = [3, 4]) =>
  `<c:lineChart>${content}${axes.map((id) => `<c:axId val="${id}"/>`).join("")}</c:lineChart>`;
const pie = (content: string) => `<c:pieChart>${content}</c:pieChart>`;
const NO_LINE = "<c:spPr><a:ln><a:noFill/></a:ln></c:spPr>";
const STACKS = series("X", [10, 20, 30]) + series("Y", [30, 40, 50]);

test.each<[string, string, string[]]>([
  [
    "columns under a margin follow their own cells",
    bars("clustered", typed("#,##0", "Sales", [2100, 2500, 3100])) +
      line(typed("0%", "Margin", [0.123, 0.456, 0.2])),
    ["12%", "46%", "20%", "2,100", "2,500", "3,100"],
  ],
  [
    "one series has a format, and the other follows its cells",
    bars(
      "clustered",
      typed("#,##0", "Sales", [2100, 2500, 3100]) +
        typed("General", "Margin", [0.12, 0.3, 0.5], labels(format("0%") + VALUE)),
    ),
    ["2,100", "2,500", "3,100", "12%", "30%", "50%"],
  ],
  [
    "formats depend on the value, and some hide it",
    bars(
      "clustered",
      typed('[&gt;=1000000]0.0,,"M";[&gt;=1000]0.0,"K";0', "X", [2_500_000, 4500, 700]) +
        typed("0;-0;", "Y", [900_000, 0, 800_000]),
    ),
    ["2.5M", "4.5K", "700", "900000", "800000"],
  ],
  [
    "labels count in the unit of their axis",
    `${bars("clustered", typed("#,##0.0", "X", [2_500_000, 400_000, 1_000_000]))}<c:valAx><c:axId val="2"/><c:dispUnits><c:builtInUnit val="millions"/></c:dispUnits></c:valAx>`,
    ["2.5", "0.4", "1.0"],
  ],
  [
    "an invisible line over stacks has figures of its own",
    bars("stacked", STACKS) + line(typed("0%", "Margin", [0.12, 0.15, 0.2], NO_LINE + labels())),
    ["12%", "15%", "20%"],
  ],
  [
    "an invisible line over stacks has their sums",
    bars("stacked", STACKS) + line(series("Sum", [40, 60, 80], NO_LINE + labels()), [1, 2]),
    ["40", "60", "80"],
  ],
  [
    "the invisible top of the stacks says something else than their sums",
    bars(
      "stacked",
      STACKS +
        series("Growth", [3, 5, 80], NO_FILL + labels(single(1, words(run("about 5")) + VALUE) + VALUE)),
    ),
    ["3", "about 5", "80"],
  ],
  [
    "slices are described one by one",
    pie(
      series(
        "Sales",
        [420, 250, 130],
        labels([0, 1, 2].map((i) => single(i, VALUE)).join("") + shows("showCatName", "showPercent")),
      ),
    ),
    ["420", "250", "130"],
  ],
  [
    "slices are shares of more than the pie",
    pie(typed("0%", "Sales", [0.2, 0.1, 0.1])),
    ["20%", "10%", "10%"],
  ],
  [
    "labels hold names and several numbers",
    pie(series("Sales", [20, 20, 10], labels(shows("showVal", "showCatName", "showPercent")))),
    ["A|20; 40%", "B|20; 40%", "C|10; 20%"],
  ],
  [
    "shares beside names keep their decimals",
    pie(series("Sales", [46, 33, 21], labels(format("0.0%") + shows("showCatName", "showPercent")))),
    ["A|46.0%", "B|33.0%", "C|21.0%"],
  ],
  [
    "only the last point names its line",
    line(series("North", [1, 3, 2], labels(single(2, shows("showSerName"))))),
    ["North"],
  ],
  [
    "typed words stand beside the value and the text of a cell",
    bars(
      "clustered",
      series(
        "X",
        [1, 2, 3],
        labels(
          single(0, words(run("from "), field("VALUE")) + VALUE) +
            single(2, words(field("CELLRANGE")) + VALUE),
        ) +
          `<c:extLst><c:ext><c15:dlblRangeCache>${points(["", "", "high"])}</c15:dlblRangeCache></c:ext></c:extLst>`,
      ),
    ),
    ["from 1", "high"],
  ],
])("%s", (_, content, figures) => {
  expect(figuresOf(readChart(plot(content)))).toEqual(figures);
});

test.each<[string, number[], string[], string[], string[]]>([
  ["#,##0;-#,##0;;", [420, 0, 95], ["420", "95"], ["0", "470", "110"], ["470", "110"]],
  ["General;-General;;", [420, 0, 95], ["420", "95"], ["0", "470", "110"], ["470", "110"]],
  ["0.0;-0.0;;", [4.2, 0, 9.5], ["4.2", "9.5"], ["0", "4.7", "11.2"], ["4.7", "11.2"]],
  ["+0;-0;0", [12, -5, 8], ["+12", "-5", "+8"], ["14", "-3", "8"], ["+14", "-3", "+8"]],
  [
    "+0.0%;-0.0%",
    [0.012, -0.005, 0.04],
    ["+1.2%", "-0.5%", "+4.0%"],
    ["1.4%", "-2%", "0.8%"],
    ["+1.4%", "-2.0%", "+0.8%"],
  ],
  ["0;0", [12, -5, 8], ["12", "5", "8"], ["14", "-3", "8"], ["14", "3", "8"]],
])("next month's figures are printed by %s, too", (code, values, before, next, after) => {
  const sheet = openSheet(readChart(plot(bars("clustered", typed(code, "Sales", values)))));
  expect(figuresOf(sheet.document.sheet)).toEqual(before);
  sheet.paste([
    ["", "A", "B", "C"],
    ["Sales", ...next],
  ]);
  expect(figuresOf(sheet.document.sheet)).toEqual(after);
});

const valueAxis = (more: string) => `<c:valAx><c:axId val="2"/>${more}</c:valAx>`;
const ends = (min: number, max: number) =>
  `<c:scaling><c:max val="${max}"/><c:min val="${min}"/></c:scaling>`;

test.each<[string, string, number[]]>([
  ["counts on in hundreds", plot(bars("clustered", series("X", [540, 220, 100]))), [0, 600, 100]],
  ["leaves room over its highest figure", plot(bars("clustered", series("X", [4.3, 2, 5]))), [0, 6, 1]],
  [
    "leaves room over its highest share",
    plot(bars("clustered", series("X", [0.2, 0.4, 0.3]))),
    [0, 0.45, 0.05],
  ],
  ["leaves room below its lowest figure", plot(bars("clustered", series("X", [4.3, -4, 2]))), [-5, 5, 1]],
  ["counts on in fives", plot(bars("clustered", series("X", [7, 22, 37]), "bar")), [0, 40, 5]],
  ["shows tenths of a whole", plot(bars("percentStacked", STACKS)), [0, 100, 10]],
  ["ends at the whole", plot(bars("percentStacked", STACKS) + valueAxis(ends(0, 1))), [0, 100, 10]],
  [
    "shows the set part of a whole",
    plot(bars("percentStacked", STACKS) + valueAxis('<c:majorUnit val="0.25"/>')),
    [0, 100, 25],
  ],
  [
    "of stacked lines, drawn at their own values, has the steps of their sums",
    plot(
      line(
        `<c:grouping val="stacked"/>${series("X", [4, 2, 5])}${series("Y", [2, 4, 5])}${series("Z", [2, 2, 3])}`,
        [1, 2],
      ),
    ),
    [0, 6, 2],
  ],
])("an axis %s, however many figures would find room", (_, chart, [low, high, step]) => {
  const model = readChart(
    chart.includes("valAx") ? chart : chart.replace("</c:plotArea>", `${valueAxis("")}$&`),
  );
  expect(drawnAxis(model)).toEqual([low, high, step]);
});

test("the axis of an imported chart suits other figures, too", () => {
  const sheet = openSheet(readChart(plot(bars("clustered", series("X", [540, 220, 100])) + valueAxis(""))));
  sheet.paste([
    ["", "A", "B", "C"],
    ["X", "0.3", "0.9", "0.5"],
  ]);
  expect(drawnAxis(sheet.document.sheet)).toEqual([0, 1, 0.2]);
});

function drawnAxis(model: ChartModel): number[] {
  const host = openFittedChartHost({ ...model, ...FRAME }, { palette: [] });
  const { yDomain, yTicks } = host.chart.getRenderModel()!;
  host.dispose();
  return [...yDomain, yTicks[1] - yTicks[0]];
}
