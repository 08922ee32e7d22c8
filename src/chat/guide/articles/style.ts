/*
 * Supplies the articles on a chart's look: direction, colours, legend, texts, axis and bar width.
 * Most of them treat the chart as a whole, so their show entry selects "none" and their first step
 * has the user clear the selection; the colour article starts from a bar instead. That first step
 * and the select value describe the same state and must stay in agreement. The keys named here are
 * pressed without the platform's modifier, so only kbd is imported.
 */
import { guideArticle, kbd } from "../guideArticle";

/**
 * The single picture follows step 2, where the bars have turned, and is rotate-chart-1.png. The O
 * key reaches only upright columns and bars to the right; "Left" is available from the menu alone.
 */
export const rotateChart = guideArticle({
  id: "rotate-chart",
  title: "Rotate the chart into horizontal bars",
  collection: "style",
  icon: "rotate",
  show: { control: "rotate", select: "none" },
  keywords: [
    "rotate",
    "horizontal",
    "vertical",
    "sideways",
    "turn",
    "flip",
    "orientation",
    "direction",
    "columns to bars",
  ],
  intro: "Horizontal bars leave more room for long category names.",
  steps: [
    "In the chart editor, click an empty spot of the chart so that nothing is selected.",
    'Click "Rotate" in the format bar and choose "Right". "Left" gives horizontal bars that grow the other way.',
    `Choose "Bottom (default)" for upright columns again. ${kbd("O")} switches between columns and bars to the right.`,
  ],
  pictures: [[2, "The chart with horizontal bars"]],
});

/**
 * Whether step 2 colours one bar or the whole series depends on what step 1 left selected. The id
 * and the visible text use one spelling, so the keywords list both for the search. Steps 1 and 4
 * have no picture, which puts change-colour-1.png after step 2.
 */
export const changeColour = guideArticle({
  id: "change-colour",
  title: "Change the colour of a bar or a series",
  collection: "style",
  icon: "fillColor",
  show: { control: "color", select: "bar:" },
  keywords: [
    "colour",
    "color",
    "recolour",
    "recolor",
    "fill",
    "highlight",
    "palette",
    "pattern",
    "bar colour",
    "series color",
  ],
  intro: "Highlight a single bar, or give a whole series another colour.",
  steps: [
    'In the chart editor, click the bar, beside its label. For all bars of its series, then click "Select series".',
    'Click "Colour" in the format bar.',
    "Pick a colour or a pattern, or click + for a colour of your own.",
    'To give a single bar the colour of its series back, open "Colour" again and click "Revert to series colour".',
  ],
  pictures: [
    [2, "The colour menu"],
    [3, "One bar in another colour"],
  ],
});

/**
 * The button and the L key only switch the names on or off, while the arrow beside it decides
 * where they stand. Both pictures belong to that last choice and carry afterStep 3.
 */
export const showLegend = guideArticle({
  id: "show-legend",
  title: "Show or hide the legend",
  collection: "style",
  icon: "legend",
  show: { control: "legend", select: "none" },
  keywords: [
    "legend",
    "key",
    "series names",
    "series labels",
    "show legend",
    "hide legend",
    "beside",
    "move legend",
  ],
  intro: "Series are named in a legend, or directly beside their bars and lines.",
  steps: [
    "In the chart editor, click an empty spot of the chart so that nothing is selected.",
    `Click "Legend" in the format bar, or press ${kbd("L")}, to show or hide the names.`,
    'Open the arrow next to the button and choose "Legend" for a list with colours, or "Beside" for names at the series.',
  ],
  pictures: [
    [3, "The series named in a legend"],
    [3, "The series named beside their bars"],
  ],
});

/**
 * kbd is called twice in step 3 because the keys do different things: Enter finishes the text, and
 * `Shift` `Enter` adds a line. The keyword "source" leads to the footnote, a word the steps don't
 * connect with it.
 */
export const addTitle = guideArticle({
  id: "add-title",
  title: "Add a title, subtitle or footnote",
  collection: "style",
  icon: "title",
  show: { control: "text-menu", select: "none" },
  keywords: [
    "title",
    "heading",
    "headline",
    "subtitle",
    "footnote",
    "source",
    "caption",
    "axis title",
    "text",
    "rename",
  ],
  intro: "A chart can carry a title, a subtitle, a footnote and titles for its axes.",
  steps: [
    'With nothing selected in the chart editor, click "Title, subtitle & footnote" in the format bar.',
    'Choose "Title", "Subtitle" or "Footnote". Choosing it again takes it off.',
    `Type the text and press ${kbd("Enter")}; ${kbd("Shift", "Enter")} begins a new line. Double-click the text to change it later.`,
  ],
  pictures: [
    [2, "The Title, subtitle & footnote menu"],
    [3, "A title being typed on the chart"],
  ],
});

/**
 * The selection changes halfway. Step 2 needs nothing selected, while the gridlines button of step
 * 4 appears for a selected axis, which can be clicked only once step 2 has made it visible. The
 * show entry covers the first half, so its select value is "none".
 */
export const axisGridlines = guideArticle({
  id: "axis-gridlines",
  title: "Show or hide the value axis and gridlines",
  collection: "style",
  icon: "yAxis",
  show: { control: "yaxis", select: "none" },
  keywords: [
    "axis",
    "y-axis",
    "value axis",
    "vertical axis",
    "gridlines",
    "grid lines",
    "grid",
    "ticks",
    "scale",
    "hide axis",
  ],
  intro: "A value axis and gridlines help where not every bar has a label.",
  steps: [
    "In the chart editor, click an empty spot of the chart so that nothing is selected.",
    `Click "Y-axis" in the format bar, or press ${kbd("Y")}, to show or hide the value axis.`,
    "Click one of the numbers on the axis to select it.",
    'Click "Gridlines" to show or hide them. "Labels", "Axis line" and "Tick marks" switch the other parts of the axis.',
  ],
  pictures: [
    [2, "The chart with its value axis"],
    [3, "The format bar for the value axis"],
    [4, "The chart with gridlines"],
  ],
});

/**
 * The width is set by dragging handles on the chart and not with a button, so there is no control
 * for show to name. Selecting one bar is enough, since the new width goes to all of them.
 */
export const barWidth = guideArticle({
  id: "bar-width",
  title: "Change the gap between bars",
  collection: "style",
  icon: "chartBars",
  keywords: [
    "gap",
    "gap width",
    "bar width",
    "spacing",
    "distance",
    "wider",
    "narrower",
    "thicker",
    "thinner",
    "columns",
  ],
  intro: "A smaller gap makes all bars of the chart wider, a larger one narrower.",
  steps: [
    "In the chart editor, click a bar, beside its label. Two round handles appear at the corners of its end.",
    "Drag one of the handles: outwards for wider bars, inwards for narrower ones. Outlines show the new width.",
    "Let go, and all bars take that width.",
  ],
  pictures: [[2, "A handle being dragged, with the outlines of the new bars"]],
});
