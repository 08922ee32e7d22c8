/*
 * Holds the guide articles on a chart's figures: their order, their datasheet and a link to a
 * spreadsheet. Each article is plain data for guideArticle, with a picture's first number pointing
 * to a step, counted from 1. Steps that show a key are template strings, as kbd has to be called
 * inside them.
 */
import { guideArticle, kbd, MOD } from "../guideArticle";

/**
 * Sorting needs a selected bar, so select is "bar:" and the first step is the click that makes the
 * selection. Step 3 also names "Sheet order", the way back to the unsorted chart.
 */
export const sortBars = guideArticle({
  id: "sort-bars",
  title: "Sort bars",
  collection: "data",
  icon: "sortCategoriesDesc",
  show: { control: "sort", select: "bar:" },
  keywords: [
    "sort",
    "order",
    "reorder",
    "rank",
    "ranking",
    "ascending",
    "descending",
    "largest first",
    "high to low",
    "low to high",
    "move category",
  ],
  intro: "Order the categories by their size, or the segments within the bars.",
  steps: [
    "In the chart editor, click a bar, beside its label.",
    'Click "Sort" in the format bar.',
    'Under "Categories", choose "High to low" or "Low to high"; "Sheet order" returns to the order of the datasheet. The entries under "Segments" reorder the series of a stack.',
  ],
  pictures: [
    [1, "A selected bar"],
    [2, "The Sort menu"],
    [3, "The bars from high to low"],
  ],
});

/**
 * Covers two ways to change a figure, the datasheet and typing onto a selected bar, and picture 3
 * shows the second. The paste shortcut takes its modifier from MOD and doesn't name a fixed key.
 */
export const editData = guideArticle({
  id: "edit-data",
  title: "Edit the data behind a chart",
  collection: "data",
  icon: "table",
  show: { control: "data", select: "none" },
  keywords: [
    "data",
    "datasheet",
    "numbers",
    "figures",
    "values",
    "table",
    "spreadsheet",
    "paste",
    "formula",
    "add row",
    "add column",
    "update",
  ],
  intro: "The figures of a chart are kept in its datasheet, and the chart follows as you type.",
  steps: [
    'In the chart editor, click "Data" in the format bar. A double-click on a bar opens the datasheet at its cell.',
    `Type over a cell and press ${kbd("Enter")}, or paste a range from a spreadsheet with ${kbd(MOD, "V")}. A cell that begins with = is a formula.`,
    `Click "Apply". For a single figure you need no datasheet: select its bar, type the number and press ${kbd("Enter")}.`,
  ],
  pictures: [
    [1, "The datasheet beside its chart"],
    [2, "A changed cell and its bar"],
    [3, "A number typed onto a selected bar"],
  ],
});

/**
 * The control is "data:menu", the arrow beside the button, whereas the article on editing data
 * points to "data", the button itself. This is the only article here with a flag. Of its five
 * steps only the second has a picture, and the last also tells how to end the link.
 */
export const linkSheets = guideArticle({
  id: "link-sheets",
  title: "Link a chart to Google Sheets",
  collection: "data",
  icon: "linked",
  show: { control: "data:menu", select: "none" },
  flag: "connectSheets",
  keywords: [
    "google sheets",
    "link",
    "connect",
    "spreadsheet",
    "linked data",
    "range",
    "import",
    "data source",
    "disconnect",
    "unlink",
  ],
  intro:
    "A chart can take its figures from a range in Google Sheets. This needs the Plovinta browser extension.",
  steps: [
    'In the chart editor, open the arrow next to "Data" in the format bar.',
    'Choose "Sheets".',
    "Pick your spreadsheet. It opens in a new tab.",
    'Choose a tab there, select the range with its headers, and click "Connect data".',
    'Back at the chart, click "Apply". To end the link later, choose "Manual" in the same menu and confirm with "Switch to manual".',
  ],
  pictures: [[2, "Sheets in the Data menu"]],
});
