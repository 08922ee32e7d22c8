/*
 * Holds the guide articles on marks that are added to a chart: growth and difference arrows, bar
 * breaks and reference lines. Each is plain data passed to guideArticle. The parts of an article
 * depend on each other: show names the control and the selection that the first steps describe,
 * and each picture begins with the number of its step, counted from 1. The steps quote the
 * editor's labels, so a renamed button needs a change here too.
 */
import { guideArticle, kbd } from "../guideArticle";

/**
 * The second step has no picture, so the numbers go from 1 to 3. If a step is added or removed,
 * they must be adjusted by hand.
 */
export const addCagr = guideArticle({
  id: "add-cagr",
  title: "Add a CAGR arrow",
  collection: "annotations",
  icon: "cagr",
  show: { control: "cagr", select: "none" },
  keywords: [
    "cagr",
    "growth",
    "growth rate",
    "compound annual growth rate",
    "annual growth",
    "per year",
    "arrow",
    "trend",
  ],
  intro:
    "A CAGR arrow shows the average yearly growth between two bars, and is recalculated when the figures change.",
  steps: [
    `With nothing selected in the chart editor, click "Add CAGR - click two bars" in the format bar, or press ${kbd("C")}.`,
    "Click the bar where the period begins.",
    "Click the bar where it ends. The arrow appears above the bars with its rate.",
  ],
  pictures: [
    [1, "The prompt to click two bars"],
    [3, "A CAGR arrow from the first bar to the last"],
  ],
});

/**
 * Unlike the other articles here, this one starts from a selected bar, hence "bar:" and not
 * "none". The button says "axis break" where the title says "bar break", and the keywords hold
 * both.
 */
export const addBarBreak = guideArticle({
  id: "add-bar-break",
  title: "Add a bar break",
  collection: "annotations",
  icon: "axisBreak",
  show: { control: "add-break", select: "bar:" },
  keywords: [
    "break",
    "bar break",
    "axis break",
    "cut",
    "truncate",
    "outlier",
    "too tall",
    "shorten bar",
    "scale break",
  ],
  intro: "A break cuts a piece out of a very tall bar, so that the small ones stay readable.",
  steps: [
    "In the chart editor, click the tall bar, beside its label.",
    'Click "Add axis break" in the format bar.',
    `To cut out more or less, click the break and drag one of its handles. Press ${kbd("Delete")} while it is selected to remove it.`,
  ],
  pictures: [[2, "A tall bar with a break"]],
});

/**
 * The editor calls this mark "Delta" while the guide says "difference", so the keywords cover both
 * words. The order of clicks matters in step 2: the change is measured from the first bar to the
 * second.
 */
export const addDifference = guideArticle({
  id: "add-difference",
  title: "Add a difference arrow",
  collection: "annotations",
  icon: "delta",
  show: { control: "delta", select: "none" },
  keywords: [
    "difference",
    "delta",
    "change",
    "variance",
    "gap",
    "increase",
    "decrease",
    "compare",
    "arrow",
    "percent change",
  ],
  intro:
    "A difference arrow shows the change from one bar to another, and is recalculated when the figures change.",
  steps: [
    `With nothing selected in the chart editor, click "Add Delta - click two bars" in the format bar, or press ${kbd("D")}.`,
    "Click the first bar, then the bar to compare it with.",
    'Click the arrow and open "Show as" to choose between "Percent" and "Absolute".',
  ],
  pictures: [
    [1, "The prompt to click two bars"],
    [2, "A difference arrow between two bars"],
    [3, "The Show as menu"],
  ],
});

/**
 * The line is placed by a click at a height, not on a bar, so nothing may be selected first. The
 * arrow keys in step 3 work on the selected line.
 */
export const addReferenceLine = guideArticle({
  id: "add-reference-line",
  title: "Add a reference line",
  collection: "annotations",
  icon: "refLine",
  show: { control: "refLine", select: "none" },
  keywords: [
    "reference line",
    "target",
    "benchmark",
    "threshold",
    "average",
    "mean",
    "median",
    "budget",
    "horizontal line",
    "value line",
  ],
  intro: "A reference line marks a target or a benchmark across the chart.",
  steps: [
    `With nothing selected in the chart editor, click "Add reference line - click value" in the format bar, or press ${kbd("R")}.`,
    "Click in the chart at the height of the value.",
    `Drag the line to adjust it, or select it and press ${kbd("↑")} or ${kbd("↓")} for small steps.`,
  ],
  pictures: [
    [1, "The prompt to click a value"],
    [2, "A reference line with its label"],
  ],
});
