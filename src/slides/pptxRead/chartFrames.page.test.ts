// Charts of whole files: which theme they follow, and what lies on them.
import { expect, test } from "vitest";
import type { SlideElement } from "../../deck/model/schemas";
import { bars, plot, series } from "../../testing/chartPart";
import { link, links, pptxFile, shapeXml, xfrm } from "../../testing/pptxFile";
import { openFittedChartHost } from "../render/chartHost";
import { importPptx } from "./importPptx";

const frame = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="Sales"/></p:nvGraphicFramePr>${xfrm(100, 100, 400, 200).replaceAll("a:xfrm", "p:xfrm")}<a:graphic><a:graphicData uri="x/chart"><c:chart r:id="chart"/></a:graphicData></a:graphic></p:graphicFrame>`;
const accents = (colors: readonly string[]) =>
  `<a:clrScheme name="x">${colors.map((color, i) => `<a:accent${i + 1}><a:srgbClr val="${color}"/></a:accent${i + 1}>`).join("")}</a:clrScheme>`;
const RED = Array<string>(6).fill("AA0000");
const BLUE = Array<string>(6).fill("0000AA");
const theme = (colors: readonly string[]) =>
  `<a:theme xmlns:a="urn:a"><a:themeElements>${accents(colors)}</a:themeElements></a:theme>`;

const barFill = '<c:spPr><a:solidFill><a:schemeClr val="accent2"/></a:solidFill></c:spPr>';
const chartXml = (more = "") =>
  `<c:chartSpace xmlns:c="urn:c" xmlns:a="urn:a" xmlns:r="urn:r"><c:chart>${plot(bars("clustered", series("X", [1, 2, 3], barFill)))}</c:chart>${more}</c:chartSpace>`;
const slideLinks = (layout: string, chart: string) =>
  links([
    link("l", "slideLayout", `../slideLayouts/${layout}.xml`),
    link("chart", "chart", `../charts/${chart}.xml`),
  ]);

const seriesColor = (element: SlideElement) =>
  element.kind === "chart" ? Object.values(element.spec.series ?? {})[0].color : undefined;

test("a chart keeps the colours of its own master, and of the theme that it was pasted with", async () => {
  const { deck } = await importPptx(
    pptxFile({
      slides: [frame, frame, frame, frame],
      files: {
        "ppt/theme/theme.xml": theme(RED),
        "ppt/theme/other.xml": theme(BLUE),
        "ppt/slideMasters/other.xml": "<p:sldMaster/>",
        "ppt/slideMasters/_rels/other.xml.rels": links([link("t", "theme", "../theme/other.xml")]),
        "ppt/slideLayouts/other.xml": "<p:sldLayout/>",
        "ppt/slideLayouts/_rels/other.xml.rels": links([
          link("m", "slideMaster", "../slideMasters/other.xml"),
        ]),
        "ppt/charts/plain.xml": chartXml(),
        "ppt/charts/pasted.xml": chartXml(),
        "ppt/charts/_rels/pasted.xml.rels": links([link("o", "themeOverride", "../theme/override.xml")]),
        "ppt/theme/override.xml": `<a:themeOverride xmlns:a="urn:a">${accents(BLUE)}</a:themeOverride>`,
        "ppt/slides/_rels/slide0.xml.rels": slideLinks("other", "plain"),
        "ppt/slides/_rels/slide1.xml.rels": slideLinks("layout", "plain"),
        "ppt/slides/_rels/slide2.xml.rels": slideLinks("layout", "pasted"),
        "ppt/slides/_rels/slide3.xml.rels": slideLinks("layout", "plain"),
      },
    }),
  );
  expect(deck.theme.colors.series[0]).toBe("#aa0000");
  const colors = deck.slides.map(({ elements }) => seriesColor(elements[0]));
  expect(colors).toEqual(["#0000aa", { accent: 2 }, "#0000aa", { accent: 2 }]);
});

test("new series get no colour of the slide's ground, while a chart that has one keeps it", async () => {
  const colors = ["AA0000", "FFFFFF", "00AA00", "0000AA", "F2F2F2", "000000"];
  const { deck } = await importPptx(
    pptxFile({
      slides: [frame],
      files: {
        "ppt/theme/theme.xml": theme(colors),
        "ppt/charts/chart.xml": chartXml(),
        "ppt/slides/_rels/slide0.xml.rels": slideLinks("layout", "chart"),
      },
    }),
  );
  const { series, muted } = deck.theme.colors;
  expect(series).toEqual(["#aa0000", muted, "#00aa00", "#0000aa", muted, "#000000"]);
  expect(seriesColor(deck.slides[0].elements[0])).toBe("#ffffff");
});

test.each<[string, string, [category: number, value: number], [x: number, y: number]]>([
  // The file's axis ends at 120, the one here at 100.
  ["columns", bars("clustered", series("X", [40, 80, 100])), [2, 100], [5 / 6, 1 / 6]],
  ["lying bars", bars("clustered", series("X", [40, 80, 100]), "bar"), [2, 40], [1 / 3, 5 / 6]],
  // With as many figures as find room, the axis would end at 35 or 40, depending on its length.
  ["columns of 32", bars("clustered", series("X", [10, 32, 20])), [1, 32], [1 / 2, 3 / 35]],
  // Points stand in the middle of their category in the file.
  ["lines", `<c:lineChart>${series("X", [12, 15, 18])}</c:lineChart>`, [0, 12], [1 / 6, 2 / 5]],
])(
  "what people draw on %s with a plot placed by hand goes on pointing at its figure",
  async (_, content, [category, value], [x, y]) => {
    const layout =
      '<c:layout><c:manualLayout><c:layoutTarget val="inner"/><c:xMode val="edge"/><c:yMode val="edge"/><c:x val="0.2"/><c:y val="0.25"/><c:w val="0.6"/><c:h val="0.5"/></c:manualLayout></c:layout>';
    const axes = '<c:valAx><c:axId val="2"/></c:valAx>';
    const { deck } = await importPptx(
      pptxFile({
        slides: [frame],
        files: {
          "ppt/charts/chart.xml": `<c:chartSpace xmlns:c="urn:c" xmlns:a="urn:a"><c:chart>${plot(layout + content + axes)}</c:chart></c:chartSpace>`,
          "ppt/slides/_rels/slide0.xml.rels": slideLinks("layout", "chart"),
        },
      }),
    );
    const [chart] = deck.slides[0].elements;
    if (chart.kind !== "chart") throw new Error("The chart wasn't read.");
    const { chart: drawn, dispose } = openFittedChartHost(chart, { palette: [] });
    const { x: left, y: top } = drawn.getContentBounds();
    const scales = drawn.getScales()!;
    const ends = [scales.xCat(category), scales.toPixel(0, value)];
    const [across, down] = scales.orientation === "right" ? ends.reverse() : ends;
    dispose();
    // The plot has 240 × 100 points and begins at 180, 150.
    expect(Math.abs(chart.x + across - left - (180 + 240 * x))).toBeLessThan(2);
    expect(Math.abs(chart.y + down - top - (150 + 100 * y))).toBeLessThan(2);
  },
);

test("a chart keeps the ground and frame of its area, where they can be seen", async () => {
  const area = (color: string, line: string) =>
    `<c:spPr><a:solidFill><a:srgbClr val="${color}"/></a:solidFill><a:ln w="25400">${line}</a:ln></c:spPr>`;
  const red = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>';
  const panel = (color: string) =>
    shapeXml({
      properties: `${xfrm(80, 80, 440, 240)}<a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="${color}"/></a:solidFill>`,
    });
  const { deck } = await importPptx(
    pptxFile({
      slides: [frame, frame, `${panel("F0F0F0")}${frame}`, `${panel("FFFFFF")}${frame}`],
      files: {
        "ppt/charts/framed.xml": chartXml(area("FFF2CC", red)),
        "ppt/charts/plain.xml": chartXml(area("FFFFFF", "<a:noFill/>")),
        "ppt/slides/_rels/slide0.xml.rels": slideLinks("layout", "framed"),
        ...Object.fromEntries(
          [1, 2, 3].map((i) => [`ppt/slides/_rels/slide${i}.xml.rels`, slideLinks("layout", "plain")]),
        ),
      },
    }),
  );
  const [framed, plain, onGrey, onWhite] = deck.slides.map(({ elements }) => elements);
  expect(framed).toMatchObject([
    { kind: "shape", x: 100, y: 100, w: 400, h: 200, fill: "#fff2cc", stroke: "#ff0000", strokeWidth: 2 },
    { kind: "chart", x: 106, y: 106, w: 388, h: 188 },
  ]);
  expect(framed[0].groupId).toBe(framed[1].groupId);
  expect(plain).toMatchObject([{ kind: "chart", w: 400 }]);
  expect(onGrey).toMatchObject([{ fill: "#f0f0f0" }, { fill: "#ffffff" }, { kind: "chart" }]);
  expect(onWhite).toMatchObject([{ fill: "#ffffff" }, { kind: "chart", w: 400 }]);
});

test("a legend that needs more room than in the file stays on the slide", async () => {
  const low = frame.replace(/<a:off [^>]*>/, `<a:off x="${100 * 12_700}" y="${340 * 12_700}"/>`);
  const layout =
    '<c:layout><c:manualLayout><c:layoutTarget val="inner"/><c:xMode val="edge"/><c:yMode val="edge"/><c:x val="0.1"/><c:y val="0.1"/><c:w val="0.8"/><c:h val="0.8"/></c:manualLayout></c:layout>';
  const legend = '<c:legend><c:legendPos val="b"/></c:legend>';
  const content = plot(layout + bars("clustered", series("X", [1, 2, 3])), legend);
  const { deck } = await importPptx(
    pptxFile({
      slides: [low],
      files: {
        "ppt/charts/chart.xml": `<c:chartSpace xmlns:c="urn:c" xmlns:a="urn:a"><c:chart>${content}</c:chart></c:chartSpace>`,
        "ppt/slides/_rels/slide0.xml.rels": slideLinks("layout", "chart"),
      },
    }),
  );
  const [{ y, h }] = deck.slides[0].elements;
  expect([Math.round(y + h), y]).toEqual([540, expect.closeTo(360, 0)]);
});

test("what was drawn inside a chart lies on it, where its anchor says", async () => {
  const anchor = (from: number[], to: number[], shape: string) => {
    const point = (name: string, [x, y]: number[]) => `<d:${name}><d:x>${x}</d:x><d:y>${y}</d:y></d:${name}>`;
    return `<d:relSizeAnchor>${point("from", from)}${point("to", to)}${shape.replaceAll("p:", "d:")}</d:relSizeAnchor>`;
  };
  const note = shapeXml({
    isTextBox: true,
    properties: xfrm(7, 7, 50, 50),
    text: "<a:p><a:r><a:t>Target</a:t></a:r></a:p>",
  });
  const line = shapeXml({ properties: `${xfrm(0, 60, 300, 0)}<a:prstGeom prst="line"/>` });
  const { deck, warnings } = await importPptx(
    pptxFile({
      slides: [frame],
      files: {
        "ppt/charts/chart.xml": chartXml('<c:userShapes r:id="d"/>'),
        "ppt/charts/_rels/chart.xml.rels": links([link("d", "chartUserShapes", "../drawings/drawing.xml")]),
        "ppt/drawings/drawing.xml": `<c:userShapes xmlns:c="urn:c" xmlns:d="urn:d" xmlns:a="urn:a">${anchor([0.5, 0.1], [0.75, 0.2], note)}${anchor([0, 0.5], [1, 0.5], line)}</c:userShapes>`,
        "ppt/slides/_rels/slide0.xml.rels": slideLinks("layout", "chart"),
      },
    }),
  );
  const [chart, text, target] = deck.slides[0].elements;
  expect([chart, text, target]).toMatchObject([
    { kind: "chart", groupName: "Sales" },
    { kind: "text", text: "Target", x: 300, y: 120, w: 100, h: 20 },
    { kind: "shape", shape: "line", x: 100, y: 199, w: 400 },
  ]);
  expect(new Set([chart.groupId, text.groupId, target.groupId]).size).toBe(1);
  expect(warnings).toEqual(["Animations and transitions are not imported"]);
});
