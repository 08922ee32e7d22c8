import { expect, test, vi } from "vitest";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import type { SlideElement, TableElement, TextElement } from "../../deck/model/schemas";
import { fillPageTokens } from "./pageTokens";
import { renderSlide, whenSlideReady } from "./slideRenderer";
import { renderTableElement } from "./tableElement";

const frame = { x: 10, y: 20, w: 100, h: 40 };
const text = (id: string, words: string, more: Partial<TextElement> = {}): TextElement => ({
  kind: "text",
  id,
  ...frame,
  role: "footer",
  text: words,
  style: {},
  ...more,
});
const table: TableElement = {
  kind: "table",
  id: "table",
  ...frame,
  header: true,
  style: {},
  rows: [
    ["Country", "Growth", "Note", "Blank"],
    ["Germany", "**12 %**", "1"],
    ["France", "−$1,200", "n/a", " "],
  ],
};

function show(
  elements: SlideElement[],
  options: Partial<Parameters<typeof renderSlide>[2]> = {},
  fields = {},
) {
  const node = renderSlide(newSlide({ elements, ...fields }), DEFAULT_THEME, { mode: "static", ...options });
  document.body.replaceChildren(node);
  return node;
}

const element = (id: string) => document.querySelector<HTMLElement>(`[data-el-id="${id}"]`)!;

test("elements stand in their order, frame and turn; a scaled slide is clipped to its size", () => {
  const slide = show([text("a", "A", { rotation: 30 }), table, text("b", "B", { layer: "master" })], {
    scale: 0.25,
  });
  expect([slide.offsetWidth, slide.offsetHeight]).toEqual([240, 135]);
  const boxes = [...slide.querySelectorAll<HTMLElement>(".pvr-el")];
  expect(boxes.map((box) => box.dataset.elId)).toEqual(["a", "table", "b"]);
  expect(boxes[0].style).toMatchObject({ left: "10px", height: "40px", transform: "rotate(30deg)" });
  expect(boxes[1].style.transform).toBe("");
  expect(boxes[2].className).toContain("pvr-layer");
});

test("page numbers are filled in and stay on one line", () => {
  const page = { n: 3, total: 12 };
  show([text("a", "Page {page} of {pages}", { w: 20 }), text("b", "{Page}")], { page });
  expect(element("a").textContent).toBe("Page 3 of 12");
  expect(element("a").querySelector(".pvr-p")!.clientHeight).toBeLessThan(20);
  expect(element("b").textContent).toBe("{Page}");
  const slide = newSlide({ elements: [text("c", "none"), table] });
  expect(fillPageTokens(slide, 3, 12)).toBe(slide);
});

test("empty boxes of planned slides prompt in the editor alone", () => {
  const prompt = () => getComputedStyle(element("t").querySelector(".pvr-text")!, "::after").content;
  const elements = [text("t", "", { role: "title" })];
  show(elements, { mode: "edit" }, { status: "outline" });
  expect(prompt()).toBe('"Click to add title"');
  show(elements, { mode: "edit" }, { status: "built", kind: "storyline" });
  expect(prompt()).toBe('"Click to add title"');
  show(elements, { mode: "static" }, { status: "outline" });
  expect(prompt()).toBe("none");
});

test("a slide is ready when its icons are drawn or given up", async () => {
  const library = { icons: [{ n: "check", o: '<path d="M5 12l5 5"/>' }] };
  const answer = (url: string) =>
    url.includes("tabler") ? Promise.resolve(Response.json(library)) : Promise.reject(new Error("offline"));
  vi.spyOn(globalThis, "fetch").mockImplementation((url) => answer(String(url)));
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const icon = (id: string, iconId: string) =>
    ({ kind: "icon", id, ...frame, iconId, color: "#ff0000" }) as const;
  const slide = show([icon("drawn", "tb:check"), icon("lost", "si:check"), icon("wrong", "check")]);
  await whenSlideReady(slide);
  expect(element("drawn").querySelector("svg")?.getAttribute("stroke")).toBe("#ff0000");
  expect(document.querySelectorAll(".pvr-icon")).toHaveLength(3);
  expect(document.querySelectorAll("svg")).toHaveLength(1);
});

test("placeholders show their label where it has room", () => {
  const look = { kind: "placeholder", intent: "chart", tone: "blue" } as const;
  const size = (w: number, h: number, label: string) => ({
    ...look,
    id: label,
    x: 0,
    y: 0,
    w,
    h,
    label,
    notes: [],
  });
  show([size(60, 40, "Chart"), size(60, 40, "Market overview"), size(90, 48, "Market share")]);
  const labels = [...document.querySelectorAll(".pvr-ph-label")].map((label) => label.textContent);
  expect(labels).toEqual(["Chart", "Market share"]);
});

test("columns of figures stand on the right, whatever is bold in them", () => {
  const numeric = (fields: Partial<TableElement>) => {
    const node = renderTableElement({ ...table, ...fields }, DEFAULT_THEME);
    return [...new Set([...node.querySelectorAll<HTMLElement>(".num")].map((cell) => cell.dataset.col))];
  };
  expect(numeric({})).toEqual(["1"]);
  const spaced = [["€ 1,400"], ["- 3"], ["–4.8 %"], ["$12"], ["1.400,5 €"], ["(4.8)"], ["(4.8%)"]];
  expect(numeric({ header: false, rows: spaced })).toEqual(["0"]);
  expect(
    numeric({
      rows: [
        ["Option", "Years"],
        ["None", "–"],
        ["Sell", "2.1"],
      ],
    }),
  ).toEqual(["1"]);
  expect(numeric({ style: { raw: true } })).toEqual([]);
});

test("short texts stay on one line beside a long one, unless their column takes more than its share", () => {
  const rows = [
    ["Country", "Status", "Next step", "Owner"],
    [
      "Spain",
      "On track",
      "Confirm the pension rules with the ministry, then publish the calendar",
      "M. Ortega",
    ],
    ["France", "At risk", "Choose a provider", "C. Morel"],
  ];
  const brokenCells = (w: number) => {
    show([{ ...table, rows, w, h: 90 }]);
    expect(document.querySelector<HTMLElement>(".pvr-table")!.offsetWidth).toBeLessThanOrEqual(w);
    const range = document.createRange();
    return [...document.querySelectorAll("td")].flatMap((cell) => {
      range.selectNodeContents(cell);
      return new Set([...range.getClientRects()].map(({ top }) => top)).size > 1 ? cell.dataset.col : [];
    });
  };
  expect(brokenCells(420)).toEqual(["2"]);
  expect(brokenCells(260)).toContain("3");
});

test("long words are broken where their table would be too wide for a slide, and nowhere else", () => {
  const header = [
    "Bewilligungsbehörde",
    "Zuwendungsvoraussetzungen",
    "Wirtschaftlichkeitsberechnung",
    "Verwendungsnachweis",
    "Haushaltsmittelbedarf",
    "Umsetzungsstand",
    "Antragsberechtigung",
    "Ort",
  ];
  const shown = (columns: number, w: number) => {
    show([{ ...table, rows: [header.slice(-columns), Array(columns).fill("offen")], w }]);
    const heights = [...document.querySelectorAll("th")].map((cell) => {
      const range = document.createRange();
      range.selectNodeContents(cell);
      return range.getBoundingClientRect().height;
    });
    const broken = heights.map((height) => height > 1.5 * heights[columns - 1]);
    return { broken, width: document.querySelector<HTMLElement>(".pvr-table")!.offsetWidth };
  };
  const wide = shown(8, 864);
  expect(wide.width).toBe(864);
  expect(wide.broken).toContain(true);
  expect(shown(4, 300).broken).not.toContain(true);
});

test("cells span, vanish below others and bring their own borders", () => {
  const cells = {
    "1,0": {
      span: [2, 1] as [number, number],
      borders: { t: null, b: { color: "red", width: 0.2, dash: "dot" as const } },
    },
    "2,0": { covered: true },
  };
  const node = renderTableElement({ ...table, cells, colWidths: [40, 30, 20] }, DEFAULT_THEME);
  const cell = node.querySelector<HTMLTableCellElement>('[data-row="1"][data-col="0"]')!;
  expect([cell.rowSpan, cell.colSpan]).toEqual([2, 1]);
  expect([cell.style.borderTopStyle, cell.style.borderBottom]).toEqual(["none", "0.5px dotted red"]);
  expect(node.querySelector('[data-row="2"][data-col="0"]')).toBeNull();
  // Widths that don't match the columns are ignored.
  expect(node.querySelector("colgroup")).toBeNull();
});

test("a row that is filled alike has no gaps between its cells", () => {
  const filled = (...fills: string[]) => {
    const cells = Object.fromEntries(fills.map((fill, column) => [`0,${column}`, { fill }]));
    const { rows } = renderTableElement({ ...table, rows: [["a", "b"]], cells }, DEFAULT_THEME);
    return rows[0].style.backgroundColor;
  };
  expect(filled("#0e4a43", "#0e4a43")).toBe("rgb(14, 74, 67)");
  expect([filled("#0e4a43"), filled("#0e4a43", "#ffffff"), filled("#0e4a4380", "#0e4a4380")]).toEqual([
    "",
    "",
    "",
  ]);
});

test("a cell has its border on all four sides, whatever lines the table draws", () => {
  const line = { color: "rgb(255, 0, 0)", width: 1 };
  const cells = {
    "0,1": { borders: { b: { color: "rgb(0, 0, 255)", width: 1 } } },
    "1,0": { borders: { t: line, r: line, b: line, l: line } },
    "1,1": { borders: { t: line } },
    "1,2": { borders: { b: { color: "rgb(0, 0, 255)", width: 0.5 } } },
    "2,2": { borders: { t: line } },
  };
  const node = renderTableElement({ ...table, cells }, DEFAULT_THEME);
  const below = (row: number, column: number) =>
    node.querySelector<HTMLElement>(`[data-row="${row}"][data-col="${column}"]`)?.style.borderBottomColor;
  expect([below(0, 0), below(0, 1)]).toEqual(["rgb(255, 0, 0)", "rgb(0, 0, 255)"]);
  // The screen draws both one pixel wide.
  expect(below(1, 2)).toBe("rgb(255, 0, 0)");
});
