/*
 * Supplies the articles on the basics of working with a chart: inserting, editing, selecting,
 * undoing and deleting. Several of them begin on the slide and not in the chart editor, so show is
 * left out or names a control without a part to select. Key combinations come from kbd, which
 * wraps each key in backticks of its own and joins them with spaces: kbd(MOD, "A") gives `{mod}`
 * `A`. The ids double as link targets and picture names, so changing one breaks existing guide
 * links as well as the pictures.
 */
import { guideArticle, kbd, MOD } from "../guideArticle";

/**
 * There is no show entry, because the steps start from the slide's toolbar, before an editor with
 * controls is open.
 */
export const insertChart = guideArticle({
  id: "insert-chart",
  title: "Insert a chart",
  collection: "start",
  icon: "chart",
  keywords: [
    "new chart",
    "add chart",
    "create",
    "insert",
    "graph",
    "diagram",
    "bar chart",
    "line chart",
    "waterfall",
  ],
  intro: "A new chart comes with sample figures and opens in its editor, ready for your own.",
  steps: [
    'Open the slide and click "Chart" in the toolbar above it.',
    'Pick a type, such as "Stacked bar chart". The chart appears on the slide with its editor open.',
    'Click "Data" in the format bar and type or paste your figures over the samples.',
    'Click "Apply" under the chart.',
  ],
  pictures: [
    [1, "The toolbar above the slide, with Chart open"],
    [2, "A new stacked bar chart in its editor"],
    [3, "The datasheet with the sample figures"],
    [4, "The finished chart on its slide"],
  ],
});

/**
 * This one has no show entry either: it explains how to get into and out of the editor, and no
 * single control stands for that.
 */
export const editChart = guideArticle({
  id: "edit-chart",
  title: "Edit a chart already on your slide",
  collection: "start",
  icon: "editChart",
  keywords: [
    "edit",
    "open",
    "reopen",
    "change chart",
    "update",
    "modify",
    "existing chart",
    "double-click",
    "apply",
    "cancel",
  ],
  intro: "A chart stays editable after it is placed: its figures, texts and look can be changed at any time.",
  steps: [
    'Double-click the chart, or select it and click "Edit chart".',
    "Click any part of it, and the format bar shows what can be changed there. Double-click a title or a name to type in its place.",
    'Click "Apply" to keep your changes or "Cancel" to drop them. A click outside the chart keeps them too.',
  ],
  pictures: [
    [1, "A selected chart with the Edit chart button"],
    [2, "The format bar for a selected segment"],
    [3, "Cancel and Apply under the chart"],
  ],
});

/**
 * The shortcut widens the selection in stages, first to the series and then to the bars of all
 * series, so steps 2 and 3 depend on their order. Both begin from a selected bar, hence "bar:".
 */
export const selectSeries = guideArticle({
  id: "select-series",
  title: "Select a whole series",
  collection: "start",
  icon: "selectSimilar",
  show: { control: "select-all", select: "bar:" },
  keywords: [
    "select",
    "series",
    "all bars",
    "whole series",
    "several",
    "multiple",
    "select all",
    "similar",
    "same colour",
    "same color",
  ],
  intro: "Select all bars of a series to recolour or label them in one go.",
  steps: [
    "In the chart editor, click one bar of the series, beside its label.",
    `Click "Select series" in the format bar, or press ${kbd(MOD, "A")}. The pill above the bar says what is selected.`,
    `Press ${kbd(MOD, "A")} once more to select the bars of all series. To add or remove a single bar, hold ${kbd(MOD)} and click it.`,
  ],
  pictures: [
    [1, "One selected segment"],
    [2, "All segments of its series selected"],
    [3, "All segments of the chart selected"],
  ],
});

/**
 * Undo does not depend on a selection, so show names the control alone. The last step separates
 * two histories: single steps while the editor is open, and one combined step on the slide after
 * "Apply".
 */
export const undoChange = guideArticle({
  id: "undo-change",
  title: "Undo a change",
  collection: "start",
  icon: "undo",
  show: { control: "undo" },
  keywords: ["undo", "redo", "revert", "go back", "mistake", "restore", "cancel", "discard", "history"],
  intro: "Every change in the chart editor can be taken back, one step at a time.",
  steps: [
    `Click "Undo" under the chart, or press ${kbd(MOD, "Z")}.`,
    `To bring the change back, click "Redo" or press ${kbd(MOD, "Shift", "Z")}.`,
    '"Cancel" drops all changes since the editor opened. After "Apply", "Undo" in the toolbar above the slide takes them back as one step.',
  ],
  pictures: [[1, "Undo and Redo under the chart"]],
});

/**
 * Leaving the editor comes first because the Delete key has another meaning inside it: the article
 * on hiding labels uses it to take off a selected label.
 */
export const deleteChart = guideArticle({
  id: "delete-chart",
  title: "Delete a chart",
  collection: "start",
  icon: "trash",
  show: { control: "delete" },
  keywords: ["delete", "remove chart", "erase", "get rid of", "trash", "bin", "clear slide"],
  intro: "Take a whole chart off its slide.",
  steps: [
    'If the chart editor is open, click "Apply". Then click the chart once to select it.',
    `Click "Delete" in the bar that appears with it, or press ${kbd("Delete")}.`,
    `If that was a mistake, press ${kbd(MOD, "Z")} and the chart is back.`,
  ],
  pictures: [[2, "Delete in the bar of a selected chart"]],
});
