// A deck as consultants build them, with every kind of element.
import { newDeck, newSlide } from "../src/deck/model/factories";
import type {
  Deck,
  IconElement,
  ShapeElement,
  SlideElement,
  TableCell,
  TextBoxStyle,
  TextElement,
  TextRole,
  Theme,
} from "../src/deck/model/schemas";
import { BUSINESS_CHARTS } from "./businessCharts";

/**
 * Boxes are laid out on a page 960 wide and 540 high: the cover's panel starts at x = 600 and is
 * 360 wide and 540 high. Most content keeps a margin of 48 on both sides, which leaves a width of
 * 864.
 */
type Box = [x: number, y: number, w: number, h: number];

const NAVY = "#0b2545";
const TEAL = "#0f766e";
/**
 * Slides below copy single colours and the footer out of this object while they are built.
 * Replacing the theme of the finished deck therefore leaves those copied values as they are.
 */
const THEME: Theme = {
  fontHeading: "Georgia",
  fontBody: "Calibri",
  colors: {
    background: "#ffffff",
    text: "#13233a",
    muted: "#66758a",
    accent: TEAL,
    rule: "#cdd5df",
    series: [NAVY, TEAL, "#5fa8a1", "#b9d8d4", "#93a3b8"],
  },
  titleSize: 24,
  bodySize: 14,
  footer: "Northwind Foods · Growth programme",
};

/**
 * One counter serves all kinds of element, so the number alone makes an id unique: the cover
 * starts with shape-1 and text-2. Ids follow the order in which the module builds its elements, so
 * an element added early renumbers all that come after it.
 */
let count = 0;
const base = (kind: string, [x, y, w, h]: Box) => ({ id: `${kind}-${++count}`, x, y, w, h });

function text(role: TextRole, box: Box, words: string, style: TextBoxStyle = {}): TextElement {
  return { kind: "text", ...base("text", box), role, text: words, style };
}

/**
 * Without further settings this is a rectangle with neither fill nor outline, so callers name just
 * what should be seen. Their values are spread last and win over the plain ones.
 */
function shape(box: Box, more: Partial<ShapeElement> = {}): ShapeElement {
  // The const assertion keeps "rect" and "none" as literal types; widened to string, "rect" would
  // no longer fit a union of shape names.
  const plain = { shape: "rect", fill: "none", stroke: "none", strokeWidth: 0 } as const;
  return { kind: "shape", ...base("shape", box), ...plain, ...more };
}

function icon(iconId: string, box: Box, color: string): IconElement {
  return { kind: "icon", ...base("icon", box), iconId, color };
}

/**
 * Frames the content with a title that ends at y = 94 and a rule at y = 506, so content has to fit
 * between the two. The elements are arguments and are built before the frame, which is why the
 * title has a higher id than the content it precedes: on the agenda slide, the first row is
 * shape-7 and the title text-23. The text {page} is passed on literally, not filled in here.
 */
function titled(title: string, ...elements: SlideElement[]): SlideElement[] {
  return [
    text("title", [48, 30, 864, 64], title),
    ...elements,
    shape([48, 506, 864, 1], { shape: "line", stroke: THEME.colors.rule, strokeWidth: 0.75 }),
    text("footer", [48, 512, 500, 16], THEME.footer),
    text("footer", [852, 512, 60, 16], "{page}", { align: "right" }),
  ];
}

/**
 * The cover does without titled, so it brings its own footer and has no page number. Its title box
 * reaches x = 664 and crosses the gradient panel that starts at 600; the panel stands first in the
 * list, ahead of the texts. The gradient begins fully transparent, which lets the navy background
 * show through without a hard edge.
 */
const cover = newSlide({
  status: "built",
  kind: "cover",
  background: NAVY,
  elements: [
    shape([600, 0, 360, 540], {
      gradient: {
        kind: "linear",
        angle: 60,
        stops: [
          { at: 0, color: "rgba(15, 118, 110, 0)" },
          { at: 1, color: "rgba(45, 170, 158, 0.9)" },
        ],
      },
    }),
    text("tracker", [64, 64, 400, 18], "Steering committee", { color: "#8fd0c8" }),
    text("title", [64, 170, 600, 130], "Growth programme 2028:\nwhere the next €400 million come from", {
      color: "#ffffff",
      fontSize: 38,
      lineHeight: 1.15,
      valign: "bottom",
    }),
    shape([64, 320, 56, 3], { fill: "#2daa9e" }),
    text("subtitle", [64, 338, 520, 50], "Second meeting, Hamburg, 14 October 2025", { color: "#c3d1e0" }),
    text("footer", [64, 486, 400, 16], "Northwind Foods · confidential", { color: "#8ea3ba" }),
  ],
});

const AGENDA: [string, string][] = [
  ["Where we stand", "Results of the first six months"],
  ["Where growth comes from", "Four fields, sized and ranked"],
  ["What it takes", "Investment, people, sequence"],
  ["Decisions for today", "Two to take, one to prepare"],
];
const agenda = newSlide({
  status: "built",
  kind: "agenda",
  elements: titled(
    "Agenda",
    ...AGENDA.flatMap(([topic, detail], i) => {
      // Rows are 70 high and 86 apart, which leaves gaps of 16. Four rows start at 124, 210, 296
      // and 382 and end at 452; a fifth would end at 538 and run across the footer rule at 506.
      const y = 124 + i * 86;
      // Marks the second topic by position, so reordering AGENDA moves the highlight to another
      // topic.
      const isCurrent = i === 1;
      // The circle is 36 high in a row of 70, so an offset of 17 centres it. flatMap merges the
      // four elements of each row into one flat list, which titled expects.
      return [
        shape([48, y, 864, 70], { shape: "roundRect", radius: 6, fill: isCurrent ? "#e3f1ef" : "#f4f6f9" }),
        shape([64, y + 17, 36, 36], {
          shape: "ellipse",
          fill: isCurrent ? TEAL : "#ffffff",
          stroke: isCurrent ? TEAL : THEME.colors.rule,
          strokeWidth: 1,
          text: String(i + 1),
          textStyle: { color: isCurrent ? "#ffffff" : THEME.colors.muted, fontSize: 15 },
        }),
        text("body", [120, y, 320, 70], topic, {
          fontSize: 18,
          fontWeight: isCurrent ? 700 : 400,
          valign: "middle",
        }),
        text("body", [460, y, 430, 70], detail, { color: THEME.colors.muted, valign: "middle" }),
      ];
    }),
  ),
});

/**
 * Depth is written as leading tabs, from none on the first line to eight on the ninth.
 */
const LEVELS = Array.from(
  { length: 9 },
  (_, level) => `${"\t".repeat(level)}Level ${level + 1} of the outline`,
);
const bullets = newSlide({
  status: "built",
  elements: titled(
    "Volume recovered in all regions, but **mix and freight** still hold the margin back",
    text("label", [48, 112, 270, 16], "Findings"),
    text(
      "bullets",
      [48, 134, 270, 350],
      "Volume grew {#0f766e:**6.2 %**}, three points above the market\n\tBranded ranges gained in 11 of 14 countries\n\tPrivate label lost two listings\nFreight costs rose by €38 million\n\tSpot rates account for two thirds of it\n\tContracts end in March\n\u2060Not included: the Iberian plant, which closes in Q1\nWorking capital fell to 41 days{^:†}",
      { bulletColor: "accent", paraSpacing: 7 },
    ),
    text("label", [350, 112, 250, 16], "Nine levels"),
    text("bullets", [350, 134, 290, 350], LEVELS.join("\n"), {
      bulletChar: "•",
      levels: ["–", "▪", "›", "–", "▪", "›", "–", "▪"].map((bulletChar, i) => ({
        bulletChar,
        fontSize: Math.max(10, 13 - i / 2),
        bulletColor: i % 2 ? "accent" : "muted",
      })),
      paraSpacing: 5,
    }),
    text("label", [672, 112, 240, 16], "Next steps"),
    text(
      "bullets",
      [672, 134, 240, 160],
      "Renew freight contracts before the spring peak\nDelist 140 slow articles\nSettle the price corridor with sales",
      {
        bulletStyle: "number",
        bulletColor: "accent",
      },
    ),
    text(
      "callout",
      [672, 320, 240, 110],
      "€52 million\nannual effect once all three measures are in place, half of it in 2026",
    ),
  ),
});

const rule = { color: THEME.colors.rule, width: 1 };
const strong = { color: NAVY, width: 1.5 };
/**
 * Keys are "row,column", counted from 0, and span gives rows first, then columns. Each position
 * under a span needs its own covered entry: "0,1" spans three columns and so covers "0,2" and
 * "0,3". Change a span and its covered entries together.
 */
const cells: Record<string, TableCell> = {
  "0,0": { span: [2, 1], valign: "bottom", borders: { b: strong } },
  "0,1": { span: [1, 3], align: "center", borders: { b: rule } },
  "0,2": { covered: true },
  "0,3": { covered: true },
  "0,4": { span: [1, 2], align: "center", borders: { b: rule } },
  "0,5": { covered: true },
  "1,0": { covered: true },
  "6,0": { span: [1, 6], fill: "#f4f6f9", italic: true, color: THEME.colors.muted, fontSize: 11 },
};
// The note in the last row spans all six columns, so the five positions to its right are covered.
for (let column = 1; column < 6; column++) cells[`6,${column}`] = { covered: true };
// Completes all 42 cells in place before the slide takes the object. Operators with ??= only fill
// gaps, so alignment and borders written by hand above survive, whereas Object.assign overwrites.
for (let row = 0; row < 7; row++) {
  for (let column = 0; column < 6; column++) {
    const key = `${row},${column}`;
    const cell: TableCell = cells[key] ?? {};
    // A cell without an entry so far is stored first, so that the changes below reach the table.
    cells[key] = cell;
    cell.valign ??= "middle";
    if (column > 0) cell.align ??= "right";
    // The table sets header to false, so its two heading rows get their look from here.
    if (row < 2) Object.assign(cell, { bold: true, color: NAVY });
    if (row === 5) Object.assign(cell, { bold: true, fill: "#e3f1ef" });
    // Rows 1 and 4 close the heading and the body with a strong line, rows 2 and 3 get a thin one,
    // and the others none. The cell "0,0" brings its own strong line because it reaches down to
    // row 1.
    cell.borders ??= { b: row === 1 || row === 4 ? strong : row > 1 && row < 5 ? rule : null };
  }
}
/**
 * The column widths add up to the box width, 170 + 5 × 78 = 560. Totals are typed in and not
 * computed, for example 35 + 20 + 10 = 65 for 2026, and the margin ranking is likewise kept in
 * order by hand.
 */
const tables = newSlide({
  status: "built",
  elements: titled(
    "Two of four growth fields pay back within three years",
    {
      kind: "table",
      ...base("table", [48, 112, 560, 300]),
      header: false,
      style: { raw: true, fontSize: 13 },
      colWidths: [170, 78, 78, 78, 78, 78],
      rowHeights: [32, 28, 40, 40, 40, 40, 30],
      cells,
      rows: [
        ["Growth field", "Revenue, € million", "", "", "Return", ""],
        ["", "2026", "2027", "2028", "IRR", "Payback"],
        ["Chilled convenience", "35", "80", "140", "24 %", "2.4 years"],
        ["Food service", "20", "65", "120", "19 %", "2.9 years"],
        ["Plant-based range", "10", "35", "90", "11 %", "4.6 years"],
        ["Total", "65", "180", "350", "18 %", "3.1 years"],
        ["Adjacent categories are assessed in the next phase and not part of the total."],
      ],
    },
    text("label", [648, 112, 264, 16], "Ranked by margin"),
    {
      kind: "table",
      ...base("table", [648, 136, 264, 200]),
      header: true,
      style: { fontSize: 12, highlightRows: [2] },
      rows: [
        ["Country", "Sales", "Margin"],
        ["Germany", "1,240", "14.2 %"],
        ["Nordics", "610", "**13.8 %**"],
        ["Benelux", "455", "11.0 %"],
        ["France", "980", "9.4 %"],
        ["Iberia", "312", "−1.3 %"],
      ],
    },
    text(
      "source",
      [48, 486, 600, 14],
      "Source: business plans of the four fields, September 2025; controlling",
    ),
  ),
});

const STEPS = ["Assess", "Design", "Pilot in two countries", "Roll out"];
/**
 * Paired with STEPS by index, so both lists need the same length and order.
 */
const ICONS = ["tb:search", "tb:pencil", "tb:flask", "tb:rocket"];
/**
 * The connectors are placed by hand to fit the boxes. Boxes start at 150, 400 and 650 and are 170
 * wide, so the straight lines at 320 and 570 fill the gaps of 80. The elbow runs from the centre
 * of the first box, 235, to that of the second, 485; its path uses a grid of 1000 by 1000 within
 * its own box. Moving a box means moving its connectors.
 */
const process = newSlide({
  status: "built",
  elements: titled(
    "The programme moves in four steps, each closed by a gate",
    ...STEPS.flatMap((step, i) => {
      // Four steps of 216 fill the content width of 864 exactly, from 48 to 912.
      const x = 48 + i * 216;
      return [
        shape([x, 116, 216, 64], {
          preset: i === 0 ? "homePlate" : "chevron",
          adj: { adj: 32000 },
          fill: i < 2 ? TEAL : i === 2 ? "#5fa8a1" : "#b9d8d4",
          text: step,
          textStyle: { color: i < 3 ? "#ffffff" : NAVY, fontSize: 14, inset: [26, 4, 22, 4] },
        }),
        icon(ICONS[i], [x + 84, 208, 44, 44], NAVY),
      ];
    }),
    ...["Steering committee", "Country teams", "Programme office"].map((name, i) =>
      shape([150 + i * 250, 300, 170, 52], {
        shape: "roundRect",
        fill: "#ffffff",
        stroke: NAVY,
        strokeWidth: 1.25,
        text: name,
        textStyle: { color: NAVY, fontSize: 13 },
        shadow: { dx: 0, dy: 2, blur: 6, color: "rgba(11, 37, 69, 0.25)" },
      }),
    ),
    shape([320, 321, 80, 10], { shape: "arrow", stroke: NAVY, strokeWidth: 1.5 }),
    shape([570, 321, 80, 10], {
      shape: "line",
      stroke: TEAL,
      strokeWidth: 2,
      dash: "dash",
      headEnd: "oval",
      tailEnd: "triangle",
    }),
    shape([235, 352, 250, 50], {
      shape: "line",
      stroke: THEME.colors.muted,
      strokeWidth: 1.25,
      path: "M0 0 L0 1000 L1000 1000 L1000 0",
      tailEnd: "arrow",
    }),
    shape([600, 400, 190, 70], {
      preset: "wedgeRoundRectCallout",
      adj: { adj1: -30000, adj2: -85000 },
      fill: "#fdf3d8",
      text: "Reports every **two weeks**",
      textStyle: { fontWeight: 400, color: THEME.colors.text, fontSize: 13 },
    }),
  ),
});

/**
 * The encoding is needed because a bare # in the colours and in url(#s) would end the data URI and
 * start a fragment.
 */
const photo = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 400" preserveAspectRatio="xMidYMid slice">
    <linearGradient id="s" x2="0" y2="1"><stop stop-color="#f6c79b"/><stop offset="1" stop-color="#fbe9d2"/></linearGradient>
    <path fill="url(#s)" d="M0 0h600v400H0z"/><circle cx="430" cy="150" r="46" fill="#fff4dc"/>
    <path fill="#7b9aa8" d="M0 280l130-120 110 90 120-150 240 200v100H0z"/>
    <path fill="#39606f" d="M0 330l180-90 150 80 120-70 150 60v90H0z"/></svg>`,
)}`;
/**
 * The picture is drawn at 3:2 but its box is 7:5, so covering the box cuts a strip off the sides.
 * The long note has to stay too long for its box at size 18, or it no longer shows the shrinking.
 */
const pictures = newSlide({
  status: "built",
  elements: titled(
    "The new site north of the Elbe cuts delivery times by a day",
    { kind: "image", ...base("image", [84, 112, 420, 300]), src: photo, fit: "cover" },
    text("source", [84, 418, 420, 14], "View from the future loading bay"),
    text("label", [52, 112, 20, 300], "Site visit, August", { vertical: "up", align: "right" }),
    shape([540, 112, 160, 160], { shape: "ellipse", fillImage: photo, stroke: TEAL, strokeWidth: 3 }),
    text(
      "body",
      [724, 112, 188, 160],
      "**Dr. Mara Lindqvist**\nHead of operations\n\n*“We load at midnight and are in Malmö by breakfast.”*",
      {
        valign: "middle",
      },
    ),
    text(
      "body",
      [540, 300, 372, 112],
      "This note is far too long for its box and is drawn smaller until it fits: the site needs a second access road, an agreement with the port authority, forty more drivers, and a cold store that can be extended by half without closing the first one. The agreement is drafted, the road is in the regional plan, and recruiting starts in January together with the two neighbouring sites.",
      { autofit: "shrink", fontSize: 18, fill: "#f4f6f9", inset: [14, 10, 14, 10] },
    ),
    shape([540, 440, 372, 40], {
      shape: "rect",
      fill: NAVY,
      text: "Decision needed by 30 November",
      textStyle: { color: "#ffffff", fontSize: 14 },
    }),
  ),
});

/**
 * Spreads the table and spec of the gallery chart into the element, so both share the same
 * objects. The bullets quote its data: services go from 62 to 187, and licences from 94 to 79,
 * about 4 % a year.
 */
const chart = newSlide({
  status: "built",
  elements: titled(
    "Services carry the growth of the last five years",
    { kind: "chart", ...base("chart", [48, 106, 560, 380]), ...BUSINESS_CHARTS.stackedBar },
    text(
      "bullets",
      [640, 140, 272, 300],
      "Services tripled since 2021\nMaintenance is stable\nLicences shrink by 4 % a year",
      {
        bulletStyle: "square",
        bulletColor: "accent",
      },
    ),
  ),
});

/**
 * Spread first in each placeholder, so notes given there replace the empty list. The others share
 * that one array.
 */
const placeholder = { kind: "placeholder" as const, intent: "chart" as const, notes: [] };
const wireframe = newSlide({
  status: "wireframe",
  elements: titled(
    "Cost position against three competitors",
    {
      ...placeholder,
      ...base("placeholder", [48, 112, 420, 360]),
      label: "Cost per tonne by competitor",
      tone: "blue",
    },
    {
      ...placeholder,
      ...base("placeholder", [492, 112, 420, 170]),
      label: "What explains the gap",
      tone: "ghost",
      notes: ["Energy: older ovens in two plants", "Labour: shift patterns", "Packaging: smaller batches"],
    },
    { ...placeholder, ...base("placeholder", [492, 302, 200, 170]), label: "Plant photo", tone: "dark" },
    icon("tb:building-factory-2", [760, 340, 90, 90], NAVY),
  ),
});

const outline = newSlide({
  status: "outline",
  elements: [
    text("title", [48, 30, 864, 64], ""),
    text("bullets", [48, 120, 420, 340], "Who decides what\nWhich market first", {}),
    text("body", [492, 120, 420, 340], ""),
  ],
});

/**
 * This list sets the page order, while the order of the constants above sets the ids. Seven built
 * slides are followed by one wireframe and one outline, so each status occurs.
 */
export const CONSULTING_DECK: Deck = newDeck({
  title: "Growth programme 2028",
  theme: THEME,
  slides: [cover, agenda, bullets, tables, process, pictures, chart, wireframe, outline],
});
