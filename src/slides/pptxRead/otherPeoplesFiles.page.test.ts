// Content of files from other programs that is easily misread.

import { strFromU8, unzipSync } from "fflate";
import { expect, test } from "vitest";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { TextElement } from "../../deck/model/schemas";
import { emu, link, links, type PptxFileParts, pptxFile, shapeXml, xfrm } from "../../testing/pptxFile";
import { chartToPng } from "../imageExport";
import { exportPptx } from "../pptxWrite/exportPptx";
import { renderSlide } from "../render/slideRenderer";
import { importPptx } from "./importPptx";

const box = xfrm(100, 50, 200, 40);
const paragraph = (text: string, properties = "", look = "") =>
  `<a:p>${properties}<a:r><a:rPr ${look}/><a:t>${text}</a:t></a:r></a:p>`;
const DRAWING =
  '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20" onload="steal()"><script>steal()</script><foreignObject width="5" height="5"/><rect width="40" height="20"/></svg>';
const files = { "ppt/media/a.svg": DRAWING, "ppt/media/b.svg": DRAWING, "ppt/media/torn.png": "no picture" };
const blipFill = (link: string) => `<p:blipFill><a:blip r:embed="${link}"/></p:blipFill>`;
const picture = (fill: string) =>
  `<p:pic><p:nvPicPr><p:cNvPr id="4" name="Logo"/></p:nvPicPr>${fill}<p:spPr>${box}</p:spPr></p:pic>`;

async function read(parts: PptxFileParts, change = (_path: string, xml: string) => xml) {
  const texts = Object.entries(unzipSync(pptxFile(parts))).map(([path, bytes]) => [
    path,
    change(path, strFromU8(bytes)),
  ]);
  const { deck, warnings } = await importPptx(pptxFile({ ...parts, files: Object.fromEntries(texts) }));
  return { elements: deck.slides[0].elements, warnings };
}

const readText = async (text: string) =>
  (await read({ slides: [shapeXml({ isTextBox: true, properties: box, text })] })).elements[0];

test("text boxes take the presentation's defaults alone, and placeholders the master's styles alone", async () => {
  const level = (look: string) => `<a:lvl1pPr><a:defRPr ${look}/></a:lvl1pPr>`;
  const styles = `<p:txStyles><p:titleStyle>${level('sz="3000"')}</p:titleStyle><p:otherStyle>${level('sz="900"')}</p:otherStyle></p:txStyles>`;
  const defaults = `<p:defaultTextStyle>${level('sz="2000" i="1"')}</p:defaultTextStyle>`;
  const shapes = [{ isTextBox: true }, { placeholder: '<p:ph type="title"/>' }].map((kind) =>
    shapeXml({ ...kind, properties: box, text: paragraph("Words") }),
  );
  const { elements } = await read({ slides: [shapes.join("")] }, (_, xml) =>
    xml.replace("</p:sldMaster>", `${styles}$&`).replace("</p:presentation>", `${defaults}$&`),
  );
  expect(elements.map((each) => each.kind === "text" && [each.style.fontSize, each.style.italic])).toEqual([
    [20, true],
    [30, undefined],
  ]);
});

test("words of a diagram fit their shape also after they were edited", async () => {
  const place = '<p:txXfrm><a:off x="0" y="0"/><a:ext cx="2540000" cy="508000"/></p:txXfrm>';
  const slide = shapeXml({
    properties: box,
    text: `<a:bodyPr><a:noAutofit/></a:bodyPr>${paragraph("Step 1")}`,
  });
  const autofit = async (xml: string) => {
    const [element] = (await read({ slides: [xml] })).elements;
    return element.kind === "text" && element.style.autofit;
  };
  expect(await autofit(slide)).toBe("none");
  expect(await autofit(slide.replace("</p:sp>", `${place}$&`))).toBe("shrink");
});

test("the background picture of a 4:3 deck stays with its content", async () => {
  const background = '<p:bg><p:bgPr><a:blipFill><a:blip r:embed="a.svg"/></a:blipFill></p:bgPr></p:bg>';
  const { elements } = await read({ slides: [""], size: [720, 540], files }, (path, xml) =>
    path.endsWith("slide0.xml") ? xml.replace("<p:spTree>", `${background}$&`) : xml,
  );
  expect(elements).toMatchObject([{ kind: "image", x: 120, y: 0, w: 720, h: 540 }]);
});

const bullet = (level: number, mark: string) =>
  `<a:pPr lvl="${level}">${mark === "1" ? '<a:buAutoNum type="arabicPeriod"/>' : `<a:buChar char="${mark}"/>`}</a:pPr>`;

test.each([
  [
    "that starts deeper",
    [
      [1, "–"],
      [0, "•"],
      [0, "•"],
    ],
    "\ta\na\na",
  ],
  [
    "under numbers",
    [
      [0, "1"],
      [1, "•"],
      [0, "1"],
    ],
    "a\n\ta\na",
  ],
] as const)("bullets of a list %s stay bullets, with room of their own", async (_, items, text) => {
  const list = await readText(items.map(([level, mark]) => paragraph("a", bullet(level, mark))).join(""));
  expect(list).toMatchObject({ text });
  expect(list.kind === "text" && list.style.levels?.[0].hang).toBeUndefined();
});

const margin = (left: number, hang = 0, inside = "") =>
  `<a:pPr marL="${emu(left)}" indent="${emu(-hang)}">${inside}</a:pPr>`;
const DOT = '<a:buChar char="•"/>';
const number = (start: number) => `<a:buAutoNum type="arabicPeriod" startAt="${start}"/>`;

test.each<[string, string[], Partial<TextElement>]>([
  [
    "a heading and one bullet",
    [margin(0), margin(20, 20, DOT)],
    { text: "\u2060a\na", style: { bullets: true, indent: 20 } },
  ],
  [
    "indented lines under a heading, and what the user writes a level below them",
    [margin(0), margin(36), margin(36)],
    {
      text: "a\n\ta\n\ta",
      style: {
        bulletStyle: "none",
        levels: [36, 54, 72, 90, 108, 126, 144, 162].map((indent) => ({ indent })),
      },
    },
  ],
  [
    "a whole text that is indented",
    [margin(36), margin(36)],
    { text: "a\na", style: { inset: [43.2, 3.6, 7.2, 3.6] } },
  ],
  [
    "bullets that say nothing about their places",
    [`<a:pPr>${DOT}</a:pPr>`, `<a:pPr lvl="1">${DOT}</a:pPr>`],
    { text: "a\n\ta", style: { levels: [{}] } },
  ],
  [
    "numbers that go on from another text, with a bullet between them",
    [margin(20, 20, number(6)), margin(20, 20, DOT), margin(20, 20, number(7))],
    {
      text: "a\n\ta\na",
      style: { bulletStyle: "number", firstNumber: 6, indent: 20, levels: [{ indent: 0, bulletChar: "•" }] },
    },
  ],
  [
    "numbers of a deeper level, with a blank line between them",
    [bullet(0, "1"), bullet(1, "1"), "", bullet(1, "1")],
    { text: "a\n\ta\n\t\u2060\u00a0\n\ta" },
  ],
  [
    "letters, which a list can't count",
    [margin(20, 20, '<a:buAutoNum type="alphaLcParenR"/>'), margin(20, 20, DOT)],
    { text: "\u2060a) a\na" },
  ],
])("paragraphs stand where they stood: %s", async (_, properties, expected) => {
  const text = await readText(properties.map((each) => paragraph(each && "a", each)).join(""));
  expect(text).toMatchObject(expected);
});

test("a page number follows its slide, whatever it looks like", async () => {
  const number = '<a:fld type="slidenum"><a:rPr b="1"/><a:t>9</a:t></a:fld>';
  const text = `<a:p><a:r><a:t>Page </a:t></a:r>${number}</a:p>`;
  const footer = await readText(text);
  expect(footer).toMatchObject({ text: "Page **{page}**" });
  const slide = renderSlide(newSlide({ elements: [footer] }), newDeck({}).theme, {
    mode: "static",
    page: { n: 3, total: 5 },
  });
  expect(slide.textContent).toBe("Page 3");
});

test.each([
  ["", "a"],
  ['<a:bodyPr anchor="ctr"/>', "a\n\n{6:\u00a0}"],
])("blank lines at the end push up a text that doesn't hang from the top: %s", async (body, text) => {
  const blanks = `${paragraph("")}${paragraph("\u00a0", "", 'sz="600"')}`;
  expect(await readText(body + paragraph("a") + blanks)).toMatchObject({ text });
});

test("a blank line is as high as its blank", async () => {
  const text = await readText(paragraph("a") + paragraph("\u00a0", "", 'sz="600"') + paragraph("b"));
  expect(text).toMatchObject({ text: "a\n{6:\u00a0}\nb" });
});

test("pictures are found behind a fallback and in drawings with scripts; a placeholder stands for one that is lost", async () => {
  const fallback = `<mc:AlternateContent xmlns:mc="urn:mc"><mc:Choice/><mc:Fallback>${blipFill("a.svg")}</mc:Fallback></mc:AlternateContent>`;
  const { elements } = await read({
    slides: [[fallback, blipFill("b.svg"), blipFill("torn.png")].map(picture).join("")],
    files,
  });
  expect(elements.map(({ kind }) => kind)).toEqual(["image", "image", "placeholder"]);
});

test("an exported drawing has lost its scripts", async () => {
  const src = `data:image/svg+xml;base64,${btoa(DRAWING)}`;
  const slide = newSlide({
    elements: [{ id: "a", kind: "image", x: 0, y: 0, w: 40, h: 20, src, fit: "contain" }],
  });
  const parts = unzipSync(
    await exportPptx(newDeck({ slides: [slide] }), {
      chartPng: (chart) => chartToPng(chart, { palette: [] }, { pixelRatio: 1 }),
    }),
  );
  const drawings = Object.keys(parts)
    .filter((path) => path.endsWith(".svg"))
    .map((path) => strFromU8(parts[path]));
  expect(drawings).toEqual([expect.stringContaining("<rect")]);
  expect(drawings[0]).not.toContain("steal");
});

test("a shape on its side is stretched as its group is", async () => {
  const children = `<a:chOff x="0" y="0"/><a:chExt cx="${emu(100)}" cy="${emu(100)}"/>`;
  const turned = shapeXml({
    properties: `${xfrm(10, 40, 80, 20, 'rot="5400000"')}<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>`,
  });
  const group = `<p:grpSp><p:grpSpPr>${xfrm(0, 0, 300, 100, "", children)}</p:grpSpPr>${turned}</p:grpSp>`;
  expect((await read({ slides: [group] })).elements).toMatchObject([{ w: 80, h: 60, rotation: 90 }]);
});

test("shapes of a group take its fill, also from a group around it", async () => {
  const group = (fill: string, content: string) =>
    `<p:grpSp><p:grpSpPr>${xfrm(0, 0, 100, 100)}${fill}</p:grpSpPr>${content}</p:grpSp>`;
  const piece = shapeXml({ properties: `${box}<a:prstGeom prst="ellipse"/><a:grpFill/>` });
  const red = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>';
  const { elements } = await read({
    slides: [group(red, piece + group("<a:grpFill/>", piece)) + group("", piece)],
  });
  expect(elements).toMatchObject([{ fill: "#ff0000" }, { fill: "#ff0000" }]);
});

test("an embedded object shows the picture that older files keep in a drawing beside the slide", async () => {
  const object = `<p:graphicFrame>${box.replaceAll("a:xfrm", "p:xfrm")}<a:graphic><a:graphicData uri="x/ole"><p:oleObj spid="logo"/></a:graphicData></a:graphic></p:graphicFrame>`;
  const shape = (id: string, picture: string) =>
    `<v:shape id="${id}"><v:imagedata o:relid="${picture}"/></v:shape>`;
  const { elements } = await read(
    {
      slides: [object],
      files: {
        ...files,
        "ppt/drawings/old.vml": `<xml xmlns:v="v" xmlns:o="o">${shape("chart", "none")}${shape("logo", "a")}</xml>`,
        "ppt/drawings/_rels/old.vml.rels": links([link("a", "image", "../media/a.svg")]),
      },
    },
    (path, xml) =>
      path.endsWith("slide0.xml.rels")
        ? xml.replace("</Relationships>", `${link("old", "vmlDrawing", "../drawings/old.vml")}$&`)
        : xml,
  );
  expect(elements).toMatchObject([{ kind: "image", x: 100, y: 50, w: 200, h: 40 }]);
});

const table = (cells: string) =>
  `<p:graphicFrame>${box.replaceAll("a:xfrm", "p:xfrm")}<a:graphic><a:graphicData uri="x/table"><a:tbl><a:tr>${cells}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;

test("dashes of own lengths stay dashes", async () => {
  const color = '<a:solidFill><a:srgbClr val="336699"/></a:solidFill>';
  const line = `<a:ln w="12700">${color}<a:custDash><a:ds d="600000" sp="300000"/></a:custDash></a:ln>`;
  const { elements } = await read({ slides: [shapeXml({ properties: box + line })] });
  expect(elements).toMatchObject([{ stroke: "#336699", dash: "dash" }]);
});

test("bullets of a cell become part of its text, and the words after them stand in line", async () => {
  const long = "words that need more than one line";
  const text = paragraph("a", margin(0)) + paragraph(long, margin(20, 20, DOT)) + paragraph("c", margin(36));
  const { elements } = await read({ slides: [table(`<a:tc><a:txBody>${text}</a:txBody></a:tc>`)] });
  expect(elements).toMatchObject([
    { rows: [[`a\n•\t${long}\n\u2003\u2003c`]], cells: { "0,0": { hang: 20 } } },
  ]);
  document.body.replaceChildren(
    renderSlide(newSlide({ elements }), newDeck({}).theme, { mode: "static", page: { n: 1, total: 1 } }),
  );
  const [, { firstChild: item }] = document.querySelectorAll(".pvr-p");
  const range = document.createRange();
  range.setStart(item!, 2);
  range.setEnd(item!, 2 + long.length);
  // A blank at the end of a line has a box of its own.
  const boxes = [...range.getClientRects()];
  const [first, last] = [boxes[0], boxes[boxes.length - 1]];
  expect(last.top).toBeGreaterThan(first.bottom);
  expect(last.left).toBe(first.left);
});

test("text of a cell that stands on end keeps to the height of its rows", async () => {
  const cell = (more: string) =>
    `<a:tc><a:txBody>${paragraph("Net working capital")}</a:txBody>${more}</a:tc>`;
  const row = (more: string) => `<a:tr h="${emu(70)}">${cell(more)}${cell("")}</a:tr>`;
  const xml = table("").replace(
    "<a:tr></a:tr>",
    row('<a:tcPr vert="vert270"/>') + row('<a:tcPr vert="vert"/>'),
  );
  const { elements } = await read({ slides: [xml] });
  expect(elements).toMatchObject([{ cells: { "0,0": { vertical: "up" }, "1,0": { vertical: "down" } } }]);
  document.body.replaceChildren(renderSlide(newSlide({ elements }), newDeck({}).theme, { mode: "static" }));
  const heights = [...document.querySelectorAll("tr")].map((row) => Math.round(row.offsetHeight));
  expect(heights).toEqual([70, 70]);
});

test("a table is as high as its rows, whatever height the file gives its frame", async () => {
  const row = `<a:tr h="${emu(35)}"><a:tc><a:txBody>${paragraph("a")}</a:txBody></a:tc></a:tr>`;
  const { elements } = await read({ slides: [table("").replace("<a:tr></a:tr>", row.repeat(3))] });
  expect(elements).toMatchObject([{ y: 50, h: 105, rowHeights: [35, 35, 35] }]);
});

test("spans end with their table", async () => {
  const cells = `<a:tc gridSpan="2000000000" rowSpan="2000000000"><a:txBody>${paragraph("a")}</a:txBody></a:tc><a:tc hMerge="1"/>`;
  expect((await read({ slides: [table(cells)] })).elements).toMatchObject([
    { cells: { "0,0": { span: [1, 2] } } },
  ]);
});
