/*
 * Builds the how-to articles about the numbers and labels of a chart, one guideArticle call per
 * export, run when the module loads. The call copies the texts as they stand and turns the
 * pictures pairs into media records. The first value of a pair is the step that the picture
 * follows, counted from 1; the file name joins the article's id and the picture's place in the
 * list. GUIDE_ARTICLES picks up these exports by name and sets their reading order, so the order
 * here has no effect and a new export stays out of the guide until it is listed there.
 */
import { guideArticle, kbd, MOD } from "../guideArticle";

/**
 * The four pictures follow steps 1 to 4 in turn, so step and file number agree:
 * fewer-decimals-1.png comes after step 1 and fewer-decimals-4.png after step 4. A picture
 * inserted in between shifts the number of those behind it, and their files must be renamed to
 * match.
 */
export const fewerDecimals = guideArticle({
  id: "fewer-decimals",
  title: "Show fewer decimals",
  collection: "numbers",
  icon: "decimalsFewer",
  show: { control: "decimals-fewer", select: "label:segments:" },
  keywords: [
    "decimals",
    "decimal places",
    "round",
    "rounding",
    "digits",
    "precision",
    "whole numbers",
    "fewer decimals",
    "more decimals",
    "number format",
  ],
  intro: "Round the numbers that labels show. The figures in the datasheet keep their precision.",
  steps: [
    "In the chart editor, click a value label.",
    'To change all labels of its kind, click "Select all labels" in the format bar.',
    'Click "Fewer decimals" once for each digit to drop. It is disabled when the labels show whole numbers.',
    'Click "More decimals" to bring a digit back.',
  ],
  pictures: [
    [1, "A selected label with decimals"],
    [2, "All segment labels selected"],
    [3, "The labels rounded to whole numbers"],
    [4, "The labels with one decimal again"],
  ],
});

/**
 * Two pictures share step 3, one for each choice that it offers. The file number counts pictures
 * and not steps, so they become values-percent-3.png and values-percent-4.png, both with afterStep
 * 3.
 */
export const valuesPercent = guideArticle({
  id: "values-percent",
  title: "Show values as percentages",
  collection: "numbers",
  icon: "showPercent",
  show: { control: "content", select: "label:segments:" },
  keywords: [
    "percent",
    "percentage",
    "%",
    "share",
    "proportion",
    "relative",
    "mix",
    "label content",
    "value and percent",
  ],
  intro: "Labels of stacked bars can show each segment's share of its column, alone or beside the value.",
  steps: [
    'In the chart editor, click the label of a segment. Click "Select all labels" to change them all.',
    'Click "Content" in the format bar.',
    'Choose "%" for the share alone, or "Value (%)" for both. "Value" brings the plain figures back.',
  ],
  pictures: [
    [1, "All segment labels selected"],
    [2, "The Content menu"],
    [3, "Labels that show shares"],
    [3, "Labels that show values and shares"],
  ],
});

/**
 * The suffix step belongs to the scale step: 12,000 divided by 1,000 leaves 12, which misleads a
 * reader unless a k follows. The show entry names only the scale control, so the Unit control of
 * step 3 is reached through the text alone. Step 2 has two pictures, which makes the one after
 * step 3 thousands-millions-4.png.
 */
export const thousandsMillions = guideArticle({
  id: "thousands-millions",
  title: "Show thousands or millions",
  collection: "numbers",
  icon: "numberFormat",
  show: { control: "scale", select: "label:segments:" },
  keywords: [
    "thousands",
    "millions",
    "billions",
    "scale",
    "divide",
    "k",
    "m",
    "bn",
    "large numbers",
    "shorten",
    "abbreviate",
    "magnitude",
  ],
  intro: "Shorten large numbers in labels without touching the figures behind them.",
  steps: [
    'In the chart editor, click a value label. Click "Select all labels" to change them all.',
    'Click "Scale" in the format bar and choose "÷1,000" or "÷1,000,000". Each entry shows how the number will read.',
    'Click "Unit" and type k or m under "Suffix", so that readers know the scale.',
  ],
  pictures: [
    [1, "Labels with large numbers, selected"],
    [2, "The Scale menu"],
    [2, "The labels in thousands"],
    [3, "The labels with the suffix k"],
  ],
});

/**
 * Here show also has a field, because the control opens a panel with several inputs. Its value
 * repeats the label "Prefix" that step 3 quotes, so the two should change together. Step 1 has no
 * picture: prefix-suffix-1.png already follows step 2.
 */
export const prefixSuffix = guideArticle({
  id: "prefix-suffix",
  title: "Add a currency symbol or unit",
  collection: "numbers",
  icon: "labelContent",
  show: { control: "more", select: "label:segments:", field: "Prefix" },
  keywords: [
    "currency",
    "symbol",
    "unit",
    "prefix",
    "suffix",
    "dollar",
    "euro",
    "pound",
    "$",
    "€",
    "sign",
    "number format",
  ],
  intro: "Put a currency symbol before the numbers of labels, or a unit after them.",
  steps: [
    'In the chart editor, click a value label. Click "Select all labels" to change them all.',
    'Click "More options" at the end of the format bar.',
    'Under "Number format", type a symbol into the first field, "Prefix", or a unit into the second, "Suffix". The labels change as you type.',
  ],
  pictures: [
    [2, "The options panel of a label"],
    [3, "Labels with a currency symbol"],
    [3, "Labels with a unit"],
  ],
});

/**
 * Steps that name keys are template literals, as kbd must run inside them. kbd(MOD) puts {mod}
 * between backticks, and that placeholder stays in the stored text, so whatever shows the step has
 * to put the platform's key in its place.
 */
export const hideLabel = guideArticle({
  id: "hide-label",
  title: "Delete or hide a label",
  collection: "numbers",
  icon: "hide",
  show: { control: "hide", select: "label:segments:" },
  keywords: [
    "hide",
    "delete label",
    "remove label",
    "value label",
    "data label",
    "numbers off",
    "clutter",
    "no labels",
  ],
  intro: "Take labels off the chart. Their figures and bars stay.",
  steps: [
    `In the chart editor, click the label. Hold ${kbd(MOD)} and click to add more of them.`,
    `Click "Hide label" in the format bar, or press ${kbd("Delete")}.`,
    `To switch all value labels off or on, press ${kbd("V")} while nothing is selected.`,
  ],
  pictures: [
    [2, "Hide label in the format bar"],
    [2, "The bar without its label"],
  ],
});

/**
 * The part to select is the bar and not a label, since a hidden label is not there to be clicked.
 * Step 2 is optional and has no picture, so show-hidden-label-2.png follows step 3.
 */
export const showHiddenLabel = guideArticle({
  id: "show-hidden-label",
  title: "Show a hidden label again",
  collection: "numbers",
  icon: "eye",
  show: { control: "values", select: "bar:" },
  keywords: [
    "show label",
    "missing label",
    "hidden",
    "unhide",
    "restore",
    "bring back",
    "label gone",
    "add label",
    "values",
  ],
  intro: "A label that was hidden comes back from the bar that it belongs to.",
  steps: [
    "In the chart editor, click the bar whose label is missing.",
    'For all labels of its series, click "Select series" in the format bar.',
    'Click "Values" in the format bar; for one bar, its tip reads "Values - show on this label".',
  ],
  pictures: [
    [1, "A selected bar without a label"],
    [3, "The bar with its label again"],
  ],
});

/**
 * The button acts on one column, which is why a category on the axis is selected first. The T key
 * of step 3 works on all columns and needs the opposite state, with nothing selected; show covers
 * only the first way.
 */
export const columnTotals = guideArticle({
  id: "column-totals",
  title: "Add or remove total labels",
  collection: "numbers",
  icon: "totals",
  show: { control: "column-total", select: "axis:x:cat" },
  keywords: [
    "total",
    "totals",
    "sum",
    "column total",
    "stack total",
    "above bars",
    "total label",
    "add totals",
    "remove totals",
  ],
  intro: "A total shows the sum of a stacked column at its end.",
  steps: [
    "In the chart editor, click the name of the category on the axis.",
    'Click "Show the column total" in the format bar. Where the total is shown, the button reads "Hide the column total".',
    `To switch the totals of all columns on or off, press ${kbd("T")} while nothing is selected.`,
  ],
  pictures: [
    [2, "The column total button for a selected category"],
    [3, "Totals above all columns"],
  ],
});

/**
 * Steps 2 and 3 are alternatives, the menu or dragging, and not a sequence. The show entry can
 * point only at the menu, as dragging has no control to name. Keywords such as "overlap" and
 * "leader line" are absent from the steps, so a search for them depends on this list.
 */
export const labelPosition = guideArticle({
  id: "label-position",
  title: "Move a label or change its position",
  collection: "numbers",
  icon: "labelPosition",
  show: { control: "position", select: "label:segments:" },
  keywords: [
    "move label",
    "position",
    "drag",
    "place",
    "above",
    "below",
    "inside",
    "outside",
    "overlap",
    "leader line",
  ],
  intro: "Labels find their places by themselves. Move one where it is in the way or hard to read.",
  steps: [
    "In the chart editor, click the label.",
    'Click "Label position" in the format bar and choose a place, such as "Above" or "Right". "Auto" leaves it to the chart again.',
    "Or drag the label: its possible places are marked, and it snaps to the nearest one.",
  ],
  pictures: [
    [2, "The Label position menu"],
    [3, "A label being dragged off its bar"],
  ],
});

/**
 * With "none" selected, the panel is the one for the whole chart, where the field is called
 * "Font". With labels selected it offers "Font size" and "Bold" instead, so the select and field
 * values here belong together and neither can change alone. The keywords carry both spellings of
 * colour, because the article's text has neither.
 */
export const labelFontSize = guideArticle({
  id: "label-font-size",
  title: "Change the font or text size",
  collection: "numbers",
  icon: "text",
  show: { control: "more", select: "none", field: "Font" },
  keywords: [
    "font",
    "typeface",
    "text size",
    "font size",
    "bigger",
    "smaller",
    "larger text",
    "bold",
    "text colour",
    "text color",
  ],
  intro: "Set the font and size for all texts of a chart at once, or for single labels.",
  steps: [
    "In the chart editor, click an empty spot of the chart so that nothing is selected. To change single labels, select those instead.",
    'Click "More options" at the end of the format bar.',
    'Choose a "Font" and a "Text size". For selected labels the panel has "Font size" and "Bold".',
  ],
  pictures: [
    [2, "The Chart text panel"],
    [3, "The chart with larger texts"],
  ],
});
