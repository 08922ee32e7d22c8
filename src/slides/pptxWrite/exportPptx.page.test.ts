/*
 * Exports small decks to PowerPoint files in a browser and checks the XML inside. Factories build
 * slide elements on one shared frame, write() exports and unzips them, and the tests search the
 * parts for exact attributes or patterns. Expected lengths are in the file's units, 12,700 to a
 * point, and font sizes in hundredths of a point. Tests on groups and on long decks also read the
 * file back with importPptx, and one measures tables drawn on the page. Each package that a test
 * unzips must pass packageFaults first.
 */
import { strFromU8, unzipSync } from "fflate";
import { expect, test } from "vitest";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import type {
  Deck,
  ShapeElement,
  SlideElement,
  TableElement,
  TextBoxStyle,
  TextElement,
} from "../../deck/model/schemas";
import { packageFaults } from "../../testing/packageFaults";
import { importPptx } from "../pptxRead/importPptx";
import { renderSlide } from "../render/slideRenderer";
import { exportPptx, type PptxExportOptions } from "./exportPptx";

/**
 * In points. In the file it becomes an offset of 914400 both ways and an extent of 1828800 by
 * 914400, numbers that many expectations below are derived from. Changing it breaks them.
 */
const frame = { id: "e", x: 72, y: 72, w: 144, h: 72 };
/**
 * What is given in more wins over the frame too, so a test can move or rename an element. Without
 * that, all elements share the id "e".
 */
const text = (words: string, more: Partial<TextElement> = {}): TextElement => ({
  ...{ kind: "text", role: "body", text: words, style: {}, ...frame },
  ...more,
});
const shape = (more: Partial<ShapeElement> = {}): ShapeElement => ({
  ...{ kind: "shape", shape: "rect", fill: "#ffffff", stroke: "none", strokeWidth: 0, ...frame },
  ...more,
});
const table = (more: Partial<TableElement>): TableElement => ({
  ...{ kind: "table", header: false, style: {}, rows: [["a"]], ...frame },
  ...more,
});
/**
 * Percent-encoded, because the quotes and angle brackets of the SVG can't stand in a URL as they
 * are.
 */
const drawing = (width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="9" height="9"/></svg>`)}`;

/**
 * Stands in for the app's chart and icon drawing. The icon "tb:none" yields an empty drawing,
 * which the test on icons uses for the case without a picture.
 */
const sources: PptxExportOptions = {
  chartPng: async () => canvasPng(),
  iconSvg: async ({ iconId }) =>
    iconId === "tb:none" ? "" : '<svg viewBox="0 0 24 24"><path d="M0 0H9"/></svg>',
};

/**
 * Sets no size on purpose: the default canvas is twice as wide as it is high, like the frame.
 * Another size would bring cropping into the cover test and move the centred chart.
 */
function canvasPng(): string {
  const canvas = document.createElement("canvas");
  canvas.getContext("2d")?.fillRect(0, 0, 9, 9);
  return canvas.toDataURL();
}

/**
 * Options given by a test replace single entries of the default sources. The fault check runs
 * here, so a test that uses write() needs none of its own.
 */
async function write(deck: Deck, options: Partial<PptxExportOptions> = {}) {
  const parts = unzipSync(await exportPptx(deck, { ...sources, ...options }));
  expect(packageFaults(parts)).toEqual([]);
  // A part that doesn't exist reads as an empty string, so a wrong path shows up as a failed match
  // instead of an exception.
  const read = (path: string) => (parts[path] ? strFromU8(parts[path]) : "");
  return { parts, read, slide: (n = 1) => read(`ppt/slides/slide${n}.xml`) };
}

const writeElements = (...elements: SlideElement[]) => write(newDeck({ slides: [newSlide({ elements })] }));

// The line separator U+2028 breaks a line within its paragraph, while a newline starts a new one.
// The first text is thus three paragraphs, the middle one empty, with one break. Capitals are a
// matter of look: the letters stay "Upper" in the file.
test("a text becomes paragraphs, runs and breaks in the look it has on the slide", async () => {
  const { slide } = await writeElements(
    text("{#ff0000,20,f=Georgia:Upper} case\u2028\n\nlast", { style: { uppercase: true } }),
    text("Overview", { role: "title", name: "Heading <1>" }),
  );
  // Shapes are written in the deck's order, so the pieces between closing tags match the elements
  // one by one. The first piece also holds the slide's opening XML.
  const [first, title] = slide().split("</p:sp>");
  expect(first.match(/<a:p>/g)).toHaveLength(3);
  expect(first.match(/<a:br>/g)).toHaveLength(1);
  expect(first).toMatch(/sz="2000".*?FF0000.*?Georgia.*?<a:t>Upper<\/a:t>/);
  expect(title).toContain('name="Heading &lt;1&gt;"');
  expect(title).toContain('<p:ph type="title"/>');
  expect(title).toContain('sz="2100" b="1"');
});

test("German words aren't marked as English", async () => {
  const elements = [text("Umsatz wächst"), table({ rows: [["Ergebnis"]] })];
  const { parts } = await write(newDeck({ slides: [newSlide({ elements, notes: "Begrüßung" })] }));
  // Looks through all parts, since text boxes, tables and notes are written to different places
  // and each could carry a language.
  const marked = Object.keys(parts).filter((path) => /<a:[^>]* lang=/.test(strFromU8(parts[path])));
  expect(marked).toEqual([]);
});

// Tabs set the level of a line, and a leading U+2060 takes its bullet away. The first entry of
// levels describes the first indented level, not the top one.
test("bullets stand where they stand on the slide, each level with its own look", async () => {
  const lines = "one\n\ttwo\n\n\u2060plain";
  const { slide } = await writeElements(
    text(lines, { role: "bullets", style: { bulletColor: "#123456", levels: [{ bulletSize: 0.2 }] } }),
    text("a", { role: "bullets", style: { bulletStyle: "number" } }),
  );
  const properties = [...slide().matchAll(/<a:pPr.*?<\/a:pPr>/g)].map(([match]) => match);
  // Three lines with words in the first box and one in the second. The empty line adds no match of
  // its own.
  expect(properties).toHaveLength(4);
  // 165100 is 13 points. The equal negative indent pulls the bullet back to the left edge of the
  // box while the text starts 13 points in.
  expect(properties[0]).toContain('marL="165100" indent="-165100"');
  expect(properties[0]).toContain('<a:srgbClr val="123456"/></a:buClr>');
  // 393700 is 31 points: 18 for the level plus the same 13 between bullet and text.
  expect(properties[1]).toContain('lvl="1" marL="393700" indent="-165100"');
  // The format's smallest bullet.
  expect(properties[1]).toContain('<a:buSzPct val="25000"/>');
  expect(properties[2]).toContain("<a:buNone/>");
  expect(properties[3]).toContain('<a:buAutoNum type="arabicPeriod"/>');
});

// In this format, neighbouring paragraphs with the same startAt count on from it. So "c" and "d"
// both carry 2 and show as 2 and 3, while the nested "b" and "e" each begin with 1.
test("a numbered list counts on in the file as it does on the slide", async () => {
  const lines = "a\n\tb\n\u2060heading\nc\nd\n\te";
  const { slide } = await writeElements(
    text(lines, { role: "bullets", style: { bulletStyle: "number", levels: [{ indent: 30 }] } }),
  );
  // A paragraph without startAt begins with 1, so a missing attribute is read as "1". Lines
  // without a bullet give an empty string to keep the positions aligned.
  const starts = [...slide().matchAll(/<a:pPr.*?<\/a:pPr>/g)].map(([properties]) =>
    properties.includes("<a:buNone/>") ? "" : (/ startAt="(\d)"/.exec(properties)?.[1] ?? "1"),
  );
  // After the heading, PowerPoint would begin with 1 again.
  expect(starts).toEqual(["1", "1", "", "2", "2", "1"]);
});

test("lines without a bullet stand in the file where they stand on the slide", async () => {
  const style: TextBoxStyle = { bullets: true, bulletStyle: "none", levels: [{ indent: 36 }] };
  const { slide } = await writeElements(text("\u2060a\n\t\u2060b", { style }));
  // With no bullet there is no room for one either: the top line starts at 0, not at 13 points,
  // and the nested one at its indent of 36 points, 457200 units.
  expect([...slide().matchAll(/ marL="(\d+)"/g)].map(([, left]) => Number(left))).toEqual([0, 36 * 12_700]);
});

/** Groups of a slide's XML in brackets, objects by their names. */
const outline = (xml: string) =>
  [...xml.matchAll(/<p:grpSp>|<\/p:grpSp>|<p:cNvPr [^>]*name="([^"]+)"/g)]
    .map(([tag, name]) => name ?? (tag === "<p:grpSp>" ? "(" : ")"))
    .join(" ");

// Each object is a name with an optional group. Where "c" lies between members of G, one group
// would change what covers what, so G appears twice. A group left with a single member isn't
// written at all.
test.each<[string, [name: string, group?: string][], string]>([
  ["neighbours", [["a"], ["b", "G"], ["c", "G"], ["d"]], "a ( G b c ) d"],
  [
    "a group within a group",
    [
      ["a", "G"],
      ["b", "H"],
      ["c", "H"],
      ["d", "G"],
    ],
    "( G a ( H b c ) d )",
  ],
  ["something between", [["a", "G"], ["b", "G"], ["c"], ["d", "G"], ["e", "G"]], "( G a b ) c ( G d e )"],
  ["one object alone", [["a", "G"], ["b"]], "a b"],
])("groups stay together in the file: %s", async (_, objects, expected) => {
  // Different places and rotations make the area of a group differ from the plain frames of its
  // members, so a wrong child coordinate space would show.
  const shapes = objects.map(([name, groupId], i) =>
    shape({ id: name, name, groupId, groupName: groupId, x: 100 * i, rotation: 30 * i, fill: "#ff0000" }),
  );
  // Calls the exporter directly, because the import below needs the zipped bytes that write()
  // doesn't return.
  const file = await exportPptx(newDeck({ slides: [newSlide({ elements: shapes })] }), sources);
  const parts = unzipSync(file);
  expect(packageFaults(parts)).toEqual([]);
  expect(outline(strFromU8(parts["ppt/slides/slide1.xml"]))).toBe(expected);
  const { deck } = await importPptx(file);
  // Compares unrotated frames in points. Being put into a group, and into a group within it, must
  // not move or resize an object.
  const places = (elements: readonly SlideElement[]) => elements.map(({ x, y, w, h }) => [x, y, w, h]);
  expect(places(deck.slides[0].elements)).toEqual(places(shapes));
});

// Each row is a shape and XML it must yield. An angle of -45 degrees becomes 315, times 60,000 is
// 18900000. An adjust value of 2.5 is rounded to 3. Path coordinates run to 1000 over the frame,
// so 1000 and 500 become the full width, 1828800, and half the height, 457200. The arrow lies at
// 72 + 36 = 108 points, 1371600, with no height.
test.each<[string, Partial<ShapeElement>, string]>([
  [
    "fades out in its own colour",
    { fill: "none", gradient: fade("rgba(255, 0, 0, 0)") },
    'val="FF0000"><a:alpha val="0"/>',
  ],
  ["turns its gradient", { gradient: fade("#fff", -45) }, '<a:lin ang="18900000" scaled="0"/>'],
  [
    "keeps its preset and adjust values",
    { preset: "chevron", adj: { adj: 2.5 } },
    'prst="chevron"><a:avLst><a:gd name="adj" fmla="val 3"/>',
  ],
  ["is drawn where files don't know its preset", { preset: "flowChartData" }, "<a:custGeom>"],
  ["has a path", { path: "M0 0 L1000 500 Z" }, '<a:lnTo><a:pt x="1828800" y="457200"/></a:lnTo><a:close/>'],
  [
    "has a shadow to the right",
    { shadow: { dx: 2, dy: 0, blur: 0, color: "#000" } },
    'blurRad="0" dist="25400" dir="0"',
  ],
  [
    "runs through the middle of its box",
    { shape: "arrow", fill: "#00ff00" },
    '<a:off x="914400" y="1371600"/><a:ext cx="1828800" cy="0"/>',
  ],
  [
    "takes a line's missing colour from its fill",
    { shape: "line", fill: "#00ff00" },
    '<a:ln w="12700"><a:solidFill><a:srgbClr val="00FF00"/>',
  ],
])("a shape %s", async (_, more, xml) => {
  const { slide } = await writeElements(shape(more));
  expect(slide()).toContain(xml);
});

/**
 * Must stay a function declaration: the table above calls it while the module loads, before this
 * line is reached, and a const would not be set yet.
 */
function fade(color: string, angle = 0): ShapeElement["gradient"] {
  return {
    kind: "linear",
    angle,
    stops: [
      { at: 0, color },
      { at: 1, color: "#000" },
    ],
  };
}

// The scale is in thousandths of a percent, 100000 being full size. Text that fits carries no
// scale, only the plain autofit tag.
test("text that is too long is written with the scale at which it fits", async () => {
  const { slide } = await writeElements(
    shape({ text: "many words ".repeat(12), textStyle: { autofit: "shrink", fontSize: 14 } }),
    text("short", { style: { autofit: "shrink" } }),
  );
  const [long, short] = slide().split("</p:sp>");
  // A missing scale turns into NaN, which is not less than anything, so the check fails in that
  // case too.
  expect(Number(/fontScale="(\d+)"/.exec(long)?.[1])).toBeLessThan(100000);
  expect(short).toContain("<a:normAutofit/>");
});

// Cells are keyed by row and column, and a span counts rows first. The span of 5 by 5 at "1,1"
// starts in the second of three rows and the last of two columns, so only rowSpan 2 is left of it.
// The covered cell "1,0" becomes a vMerge cell with the red fill of the cell that covers it.
test("tables keep merged cells, even where spans overlap or leave the table", async () => {
  const { slide } = await writeElements(
    table({
      header: true,
      rows: [["Country", "2024"], ["Total", "1,000"], ["*x*"]],
      cells: { "0,0": { span: [2, 1], fill: "#ff0000" }, "1,0": { covered: true }, "1,1": { span: [5, 5] } },
    }),
  );
  // Drops what comes before the first row, so rows[0] is the header.
  const [, ...rows] = slide().split("<a:tr ");
  expect(rows[0]).toContain('<a:tc rowSpan="2">');
  expect(rows[0]).toMatch(/ cap="all".*?<a:t>Country</);
  expect(rows[1]).toMatch(/<a:tc vMerge="1">.*?FF0000.*?<a:tc rowSpan="2">/);
  expect(rows[2]).toContain(' i="1"');
});

// Measures the same tables drawn by the slide renderer and compares them with the file, a CSS
// pixel counting as a point. The three tables cover an offset beyond the slide's edge, given row
// heights with large type, and given column widths.
test("tables have the columns and rows of their slide, and no figure or word is broken", async () => {
  const rows = [
    ["Item", "2025", "2026 {page}"],
    ["Revenue from telecommunications", "1,123.4", "1,214.1"],
    ["", "", ""],
  ];
  const tables = [
    table({ rows, header: true, x: -20, y: -5, w: 200, cells: { "0,1": { fill: "#dbeafe" } } }),
    table({ rows, header: true, w: 300, style: { fontSize: 24 }, rowHeights: [20, 20, 20] }),
    table({ rows: rows.slice(1), colWidths: [120, 45, 50] }),
  ];
  const { slide } = await writeElements(...tables);
  // Must be attached to the document: elements outside it have no layout and would measure 0.
  const drawn = document.body.appendChild(
    renderSlide(newSlide({ elements: tables }), DEFAULT_THEME, { mode: "static", page: { n: 1, total: 1 } }),
  );
  const points = (xml: string, pattern: RegExp) =>
    [...xml.matchAll(pattern)].map(([, length]) => Number(length) / 12_700);
  // One frame for each table, in the order of the drawn ones, so both are matched by index.
  const written = slide().match(/<p:graphicFrame>.*?<\/p:graphicFrame>/gs) ?? [];
  for (const [i, node] of drawn.querySelectorAll("table").entries()) {
    const columns = points(written[i], /<a:gridCol w="(\d+)"/g);
    const heights = points(written[i], /<a:tr h="(\d+)"/g);
    const margins = points(written[i], / mar[LR]="(\d+)"/g);
    for (const [r, row] of [...node.rows].entries()) {
      // A precision of 1 allows a difference of less than 0.05 points.
      expect(heights[r]).toBeCloseTo(row.getBoundingClientRect().height, 1);
      for (const [c, cell] of [...row.cells].entries()) {
        expect(columns[c]).toBeCloseTo(cell.getBoundingClientRect().width, 1);
        // The margins form one flat list with a left and a right value for each cell, and all
        // three tables have three columns. Row 1, column 2 thus starts at 2 * (3 + 2) = 10.
        const [left, right] = margins.slice(2 * (3 * r + c));
        // A range measures the content alone, where the cell's own box would include its padding.
        const figure = document.createRange();
        figure.selectNodeContents(cell);
        // The room between the margins must exceed the drawn figure, or it would wrap. The first
        // column holds words, which may wrap between them.
        if (c > 0) expect(columns[c] - left - right).toBeGreaterThan(figure.getBoundingClientRect().width);
      }
    }
  }
  expect(written[0]).toContain('<a:off x="-254000" y="-63500"/>');
  drawn.remove();
});

// The rule's grey of 0x64, 100, is written as 0x2D, 45, so it is less than half as bright on
// black. Borders come before the fill because the format fixes that order within a cell's
// properties.
test("lines and highlights of a table are quiet on a dark slide too", async () => {
  const { colors } = DEFAULT_THEME;
  const theme = { ...DEFAULT_THEME, colors: { ...colors, background: "#000000", rule: "#646464" } };
  const elements = [table({ style: { highlightRows: [0] } })];
  const { slide } = await write(newDeck({ theme, slides: [newSlide({ elements })] }));
  expect(slide()).toMatch(/<a:lnB .*?2D2D2D.*?<\/a:lnB><a:solidFill><a:srgbClr val="201B04"/);
});

// The logo is on both slides and the drawing is used once as a picture and once as a fill.
test("pictures keep their proportions, and each file is stored once", async () => {
  const logo = { kind: "image", src: canvasPng(), fit: "cover", ...frame } as const;
  const slides = [
    newSlide({ elements: [logo, { ...logo, src: drawing(100, 100), fit: "contain" }] }),
    newSlide({ elements: [logo, shape({ fillImage: drawing(100, 100) })] }),
  ];
  const { parts, slide } = await write(newDeck({ slides }));
  // The canvas has 300 × 150 pixels and covers 2 × 1 inches exactly.
  const [cover, contain] = slide().split("</p:pic>");
  expect(cover).not.toContain("srcRect");
  // The square drawing is fitted to 72 by 72 points and centred in the width of 144: 72 + 36 = 108
  // points, or 1371600.
  expect(contain).toContain('<a:off x="1371600" y="914400"/>');
  expect(contain).toContain("asvg:svgBlip");
  expect(slide(2)).toMatch(/<a:blipFill [^>]*><a:blip r:embed="rId\w+"/);
  // A copy of the logo for each slide would raise this count.
  expect(Object.keys(parts).filter((path) => path.startsWith("ppt/media/"))).toHaveLength(4);
});

test("charts and icons are pictures with their drawings behind them", async () => {
  // Cast because the table and spec are empty. The sources of this test never look at them.
  const chart = { kind: "chart", table: {}, spec: {}, ...frame } as unknown as SlideElement;
  const icon = { kind: "icon", iconId: "tb:star", color: "#000", ...frame } as const;
  const elements = [chart, { ...chart, w: 288 }, icon, { ...icon, iconId: "tb:none" }];
  const deck = newDeck({ slides: [newSlide({ elements })] });
  // The first text tests the baseline and the colour: y moves from 1 to 4.45, by 0.345 of the font
  // size of 10. The second tests the halo, which becomes a stroked text with a plain one on top.
  const chartSvg = async () =>
    '<svg xmlns="http://www.w3.org/2000/svg" width="9"><text dominant-baseline="central" font-size="10" y="1" fill="rgba(0,0,0,0.5)">a</text><text stroke="#fff" paint-order="stroke">b</text></svg>';
  const { parts, slide, read } = await write(deck, { chartSvg });
  // Four elements but three pictures: the icon with an empty drawing is left out. The wider chart
  // keeps its 144 points within 288 and so starts at 72 + 72 = 144 points, 1828800.
  expect(slide().match(/<p:pic>/g)).toHaveLength(3);
  // The second chart is drawn half as wide as its frame: it stands undistorted in the middle.
  expect(slide()).toMatch(/<a:off x="1828800" y="914400"\/>\s*<a:ext cx="1828800" cy="914400"\/>/);
  expect(slide()).toContain('descr="star"');
  const drawings = Object.keys(parts).filter((path) => path.endsWith(".svg"));
  expect(drawings).toHaveLength(3);
  // Office draws neither these baselines nor translucent colours.
  expect(read(drawings.find((path) => path.includes("chart"))!)).toMatch(
    /y="4\.45" fill="#000000" fill-opacity="0\.5"/,
  );
  // It would draw a halo over its letters.
  expect(read(drawings.find((path) => path.includes("chart"))!)).toContain(
    '<text stroke="#fff">b</text><text stroke="none">b</text>',
  );
  // An error from a chart source reaches the caller unchanged, and no file is made without the
  // chart.
  await expect(write(deck, { chartPng: () => Promise.reject(new Error("no chart")) })).rejects.toThrow(
    "no chart",
  );
});

// The source has the form of a PNG, but its content can't be drawn.
test("a picture that can't be read stops the export with advice", async () => {
  const image = { kind: "image", src: "data:image/png;base64,AAAA", fit: "cover", ...frame } as const;
  await expect(writeElements(image)).rejects.toThrow("Replace it, then export again");
});

// The second slide has stickers but no notes, so it gets a notes part only when stickers are asked
// for. The resolved sticker is there to be filtered out.
test("notes have their lines, and open stickers on demand", async () => {
  const sticker = { id: "n", x: 0, y: 0, author: "user", include: false, createdAt: "" } as const;
  const stickers = [
    { ...sticker, text: "Check <this>", resolved: false },
    { ...sticker, text: "done", resolved: true },
  ];
  const deck = newDeck({ slides: [newSlide({ notes: "Hello\nworld" }), newSlide({ stickers })] });
  const plain = await write(deck);
  expect(plain.read("ppt/notesSlides/notesSlide1.xml")).toMatch(/>Hello<.*?<\/a:p><a:p>.*?>world</);
  expect(plain.parts).not.toHaveProperty("ppt/notesSlides/notesSlide2.xml");
  const { read } = await write(deck, { stickersAsNotes: true });
  expect(read("ppt/notesSlides/notesSlide2.xml")).toMatch(/>Open stickers:<.*?>- Check &lt;this&gt;</);
});

// XML 1.0 forbids control characters such as U+0001 and U+0003 even when escaped, so they must be
// dropped from text and title alike.
test("texts that XML can't hold don't break the file, and exports at once don't mix", async () => {
  const deck = (color: string) =>
    newDeck({
      title: `A & B\u0003 ${color}`,
      slides: [
        newSlide({
          hidden: true,
          elements: [text("\u0001a", { role: "bullets", style: { bulletColor: color } })],
        }),
      ],
    });
  // Both exports take turns at their awaits. Bullet looks kept outside a single export could put
  // one deck's colour into the other's file.
  const [red, blue] = await Promise.all([write(deck("#ff0000")), write(deck("#0000ff"))]);
  expect(red.slide()).toContain('<a:buClr><a:srgbClr val="FF0000"/>');
  expect(blue.slide()).toContain('<a:buClr><a:srgbClr val="0000FF"/>');
  expect(red.slide()).toContain('show="0"');
  expect(red.read("docProps/core.xml")).toContain("<dc:title>A &amp; B #ff0000</dc:title>");
  expect(red.read("docProps/core.xml")).toContain(
    "Theme fonts: Inter, Arial. Exported with Arial so PowerPoint does not substitute them.",
  );
});

// Font names are free text and must be escaped in attributes, here an ampersand, angle brackets
// and quotes. Names without a substitute are kept.
test("the fonts of a company stay its own, whatever they are called", async () => {
  const fonts = { fontHeading: "Gill Sans MT", fontBody: "B&W <Text>" };
  const { read, slide } = await write(
    newDeck({
      theme: { ...DEFAULT_THEME, ...fonts },
      slides: [
        newSlide({
          elements: [
            text("{f=Palatino Linotype:a}", { style: { fontFamily: "Franklin Gothic Medium" } }),
            text("a", { style: { bullets: true, bulletChar: "a", bulletFont: '"Signs"' } }),
            table({}),
          ],
        }),
      ],
    }),
  );
  const theme = read("ppt/theme/theme1.xml");
  expect(theme).toMatch(
    /<a:majorFont><a:latin typeface="Gill Sans MT".*<a:minorFont><a:latin typeface="B&amp;W /s,
  );
  // In turn the font of a run, the theme's body font where none is set, and that of a bullet.
  for (const name of ["Palatino Linotype", "B&amp;W &lt;Text&gt;", "&quot;Signs&quot;"])
    expect(slide()).toContain(`typeface="${name}"`);
});

// The cover's title stands at 72 points, those of the other two slides at 40 and 20, in the file
// 508000 and 254000. A master that copied the first slide would fail.
test("slides added in PowerPoint begin with the deck's title and text", async () => {
  const title = text("A title", { role: "title", x: 40, y: 20, w: 880, h: 50 });
  const slides = [newSlide({ elements: [text("Cover", { role: "title" })] })];
  for (let i = 0; i < 2; i++) slides.push(newSlide({ elements: [title] }));
  const { read } = await write(newDeck({ slides }));
  const master = read("ppt/slideMasters/slideMaster1.xml");
  expect(master).toMatch(/type="title".*?<a:off x="508000" y="254000"\/>/);
  expect(master).toMatch(/<p:titleStyle>.*?sz="2100" b="1"/);
  expect(read("ppt/slideLayouts/slideLayout1.xml")).toContain('type="body" idx="1"');
});

// Twenty slides bring numbers of two digits, where sorting part names as text would put slide 10
// before slide 2. Only every third slide has notes, from the first on, so notes matched by count
// instead of by slide would land on the wrong ones.
test("long decks keep the order of their slides, and each its notes", async () => {
  const slides = Array.from({ length: 20 }, (_, i) =>
    newSlide({ notes: i % 3 ? "" : `Notes ${i + 1}`, elements: [text(`Slide ${i + 1}`)] }),
  );
  const file = await exportPptx(newDeck({ slides }), sources);
  expect(packageFaults(unzipSync(file))).toEqual([]);
  const { deck } = await importPptx(file);
  const shown = deck.slides.map(({ notes, elements: [first] }) => [
    first.kind === "text" && first.text,
    notes,
  ]);
  expect(shown).toEqual(slides.map(({ notes }, i) => [`Slide ${i + 1}`, notes]));
});
