/*
 * Supplies the articles on chart types, each tied to a feature flag. guideArticle merely copies
 * the flag into the result, and guideArticleById finds an article whatever its flag, so honouring
 * it is left to the code that shows the guide.
 */
import { guideArticle } from "../guideArticle";

/**
 * Steps 3 and 4 have two pictures each, so five files serve four steps: mix-bars-line-5.png
 * follows step 4. The shared axis is suggested only for equal units.
 */
export const mixBarsLine = guideArticle({
  id: "mix-bars-line",
  title: "Mix bars and a line",
  collection: "types",
  icon: "seriesTypeMix",
  show: { control: "combo", select: "none" },
  flag: "dualSeriesType",
  keywords: [
    "combo",
    "combination",
    "mixed chart",
    "bars and line",
    "line over bars",
    "series type",
    "secondary axis",
    "second axis",
    "dual axis",
  ],
  intro: "Draw one series of a bar chart as a line, such as a margin over revenue.",
  steps: [
    "In the chart editor, click an empty spot of the chart so that nothing is selected.",
    'Click "Series type - mix bars and lines" in the format bar.',
    'Under the name of the series, choose "Render as line". "Render as bar" turns it back.',
    'The line gets an axis of its own. If it is in the same unit as the bars, open the menu again and turn off "Independent Y axes".',
  ],
  pictures: [
    [2, "The series type menu"],
    [3, "Render as line under a series' name"],
    [3, "Bars with one series as a line on an axis of its own"],
    [4, "Independent Y axes in the menu"],
    [4, "The line on the axis of the bars"],
  ],
});

/**
 * The type is changed from the bar of the selected chart on the slide, so step 1 closes the editor
 * first, and no editor control is given in show.
 */
export const changeChartType = guideArticle({
  id: "change-chart-type",
  title: "Change the chart type",
  collection: "types",
  icon: "chartType",
  flag: "templates",
  keywords: [
    "chart type",
    "switch",
    "convert",
    "change type",
    "bar to line",
    "clustered",
    "stacked",
    "doughnut",
    "donut",
    "mekko",
  ],
  intro: "Show the same figures in another kind of chart.",
  steps: [
    'If the chart editor is open, click "Apply". Then click the chart once to select it.',
    'Click "Chart type" in the bar that appears with it, and pick the new type.',
    "Double-click the chart to check its labels and legend, which follow the new type.",
  ],
  pictures: [
    [2, "The Chart type menu"],
    [2, "The same figures as a line chart"],
  ],
});
