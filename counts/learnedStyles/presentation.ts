// Presentations as PowerPoint writes them: placeholders inherit from layouts and the master. Lengths and text sizes are
// those on a slide of 960 × 540.
import { cat, plot, series } from "../../src/testing/chartPart";
import { emu, link, links, pptxFile, shapeXml, xfrm } from "../../src/testing/pptxFile";

export type Frame = readonly [x: number, y: number, w: number, h: number];

/** Whatever is absent is inherited. */
export interface Ink {
  size?: number;
  bold?: boolean;
  /** Six digits, or a name in the theme such as "accent1". */
  color?: string;
  font?: string;
  align?: "l" | "ctr" | "r";
  bullet?: string | false;
}

type Lines = readonly (string | (Ink & { text: string }))[];

interface Sheet {
  shapes: string;
  ground?: string;
}

export interface Presentation {
  width: number;
  colors: Readonly<Record<string, string>>;
  fonts: readonly [heading: string, body: string];
  /** Exchanges the theme's dark and light colours. */
  isInverted: boolean;
  master: Sheet & { titleLevels: string; bodyLevels: string };
  layouts: readonly (Sheet & { type: string })[];
  /** `layout` is an index. A chart stands in the shapes as `chartFrame`. */
  slides: readonly { layout: number; shapes: string; chart?: string }[];
}

const NAMESPACES = 'xmlns:a="a" xmlns:c="c" xmlns:p="p" xmlns:r="r"';

const fillXml = (color?: string) => {
  const tag = /^[\dA-F]{6}$/.test(color ?? "") ? "srgbClr" : "schemeClr";
  return color ? `<a:solidFill><a:${tag} val="${color}"/></a:solidFill>` : "<a:noFill/>";
};

function runXml(tag: string, { size, bold, color, font }: Ink): string {
  const attributes = `${size ? ` sz="${100 * size}"` : ""}${bold === undefined ? "" : ` b="${Number(bold)}"`}`;
  const typeface = font ? `<a:latin typeface="${font}"/>` : "";
  return `<a:${tag}${attributes}>${color ? fillXml(color) : ""}${typeface}</a:${tag}>`;
}

function paragraphXml(tag: string, { bullet, align }: Ink, inside = ""): string {
  const start = align ? `<a:${tag} algn="${align}"` : `<a:${tag}`;
  if (bullet === undefined) return `${start}>${inside}</a:${tag}>`;
  const [hang, mark] = bullet ? [18, `<a:buChar char="${bullet}"/>`] : [0, "<a:buNone/>"];
  return `${start} marL="${emu(hang)}" indent="${emu(-hang)}">${mark}${inside}</a:${tag}>`;
}

/** A level of a placeholder's text. */
export const levelXml = (level: number, ink: Ink) =>
  paragraphXml(`lvl${level + 1}pPr`, ink, runXml("defRPr", ink));

/** The ink is written into every run. */
function textXml(lines: Lines, ink: Ink, anchor = "t", levels = ""): string {
  const paragraphs = lines.map((line) => {
    const { text, ...own } = { ...ink, ...(typeof line === "string" ? { text: line } : line) };
    return `<a:p>${paragraphXml("pPr", own)}<a:r>${runXml("rPr", own)}<a:t>${text}</a:t></a:r></a:p>`;
  });
  return `<a:bodyPr anchor="${anchor}"/><a:lstStyle>${levels}</a:lstStyle>${paragraphs.join("")}`;
}

/** Without a frame, it has that of its layout. `levels` are made by `levelXml`. */
export function placeholder(
  type: string,
  idx: number,
  lines: Lines,
  { frame, ink = {}, levels }: { frame?: Frame; ink?: Ink; levels?: string } = {},
): string {
  const text = textXml(lines, ink, type === "title" ? "ctr" : "t", levels);
  const isField = type === "sldNum";
  return shapeXml({
    name: `${type || "Content"} Placeholder`,
    placeholder: `<p:ph${type && ` type="${type}"`} idx="${idx}"/>`,
    properties: frame && xfrm(...frame),
    text: isField ? text.replace("<a:r>", '<a:fld type="slidenum">').replace("</a:r>", "</a:fld>") : text,
  });
}

export const textBox = (frame: Frame, lines: Lines, ink: Ink) =>
  shapeXml({
    name: "TextBox",
    isTextBox: true,
    properties: `${xfrm(...frame)}<a:prstGeom prst="rect"/><a:noFill/>`,
    text: textXml(lines, ink),
  });

export const shape = (frame: Frame, fill: string, lines: Lines = [], ink: Ink = {}, line?: string) =>
  shapeXml({
    properties: `${xfrm(...frame)}<a:prstGeom prst="rect"/>${fillXml(fill)}<a:ln>${fillXml(line)}</a:ln>`,
    text: textXml(lines, { align: "ctr", ...ink }, "ctr"),
  });

const graphicFrame = (frame: Frame, content: string) =>
  `<p:graphicFrame>${xfrm(...frame).replaceAll("a:xfrm", "p:xfrm")}<a:graphic><a:graphicData>${content}</a:graphicData></a:graphic></p:graphicFrame>`;

export const chartFrame = (frame: Frame) => graphicFrame(frame, '<c:chart r:id="chart"/>');

export interface TableLook {
  /** One of PowerPoint's own table styles. */
  styleId?: string;
  head: Ink & { fill?: string; rule?: string };
  body: Ink & { fill?: string; rule?: string };
}

export function table(frame: Frame, rows: readonly (readonly string[])[], look: TableLook): string {
  const [, , w, h] = frame;
  const cellXml = (text: string, { fill, rule, ...ink }: TableLook["head"]) => {
    const line = rule ? `<a:lnB w="12700">${fillXml(rule)}</a:lnB>` : "";
    const properties = `<a:tcPr anchor="ctr">${line}${fill ? fillXml(fill) : ""}</a:tcPr>`;
    return `<a:tc><a:txBody>${textXml([text], ink)}</a:txBody>${properties}</a:tc>`;
  };
  const rowsXml = rows.map((texts, i) => {
    const cells = texts.map((text) => cellXml(text, i === 0 ? look.head : look.body));
    return `<a:tr h="${emu(h / rows.length)}">${cells.join("")}</a:tr>`;
  });
  const grid = `<a:gridCol w="${emu(w / rows[0].length)}"/>`.repeat(rows[0].length);
  const style = look.styleId ? `<a:tableStyleId>{${look.styleId}}</a:tableStyleId>` : "";
  const properties = `<a:tblPr firstRow="1" bandRow="1">${style}</a:tblPr><a:tblGrid>${grid}</a:tblGrid>`;
  return graphicFrame(frame, `<a:tbl>${properties}${rowsXml.join("")}</a:tbl>`);
}

/** "focus" has one column in colour and the others in grey. */
export type ChartKind = "clustered" | "stacked" | "line" | "doughnut" | "focus";

export interface ChartParts {
  kind: ChartKind;
  categories: string[];
  rows: readonly { name: string; values: number[] }[];
  colors: readonly string[];
  ink: Ink;
  hasLabels: boolean;
}

export function chartXml({ kind, categories, rows, colors, ink, hasLabels }: ChartParts): string {
  const filled = (color: string) => `<c:spPr>${fillXml(color)}</c:spPr>`;
  const point = (i: number, color: string) => `<c:dPt><c:idx val="${i}"/>${filled(color)}</c:dPt>`;
  const columnLook = {
    clustered: filled,
    stacked: filled,
    line: (color: string) => `<c:spPr><a:ln w="28575">${fillXml(color)}</a:ln></c:spPr>`,
    doughnut: () => categories.map((_, i) => point(i, colors[i])).join(""),
    focus: () => filled("BFBFBF") + point(categories.length - 1, colors[0]),
  }[kind];
  const all = rows.map(({ name, values }, i) => series(name, values, columnLook(colors[i]), cat(categories)));
  const content = `${all.join("")}<c:dLbls><c:showVal val="${Number(hasLabels)}"/></c:dLbls>`;
  const bars = (grouping: string, overlap: number) =>
    `<c:barChart><c:barDir val="col"/><c:grouping val="${grouping}"/>${content}<c:gapWidth val="60"/><c:overlap val="${overlap}"/><c:axId val="1"/><c:axId val="2"/></c:barChart>`;
  const drawn = {
    clustered: () => bars("clustered", 0),
    focus: () => bars("clustered", 0),
    stacked: () => bars("stacked", 100),
    line: () => `<c:lineChart>${content}<c:axId val="1"/><c:axId val="2"/></c:lineChart>`,
    doughnut: () => `<c:doughnutChart>${content}<c:holeSize val="60"/></c:doughnutChart>`,
  }[kind]();
  const axes = `<c:catAx><c:axId val="1"/></c:catAx><c:valAx><c:axId val="2"/><c:delete val="${Number(hasLabels)}"/></c:valAx>`;
  const chart = plot(
    kind === "doughnut" ? drawn : drawn + axes,
    '<c:legend><c:legendPos val="b"/></c:legend>',
  );
  const text = `<c:txPr><a:p><a:pPr>${runXml("defRPr", ink)}</a:pPr></a:p></c:txPr>`;
  return `<c:chartSpace ${NAMESPACES}><c:chart><c:autoTitleDeleted val="1"/>${chart}</c:chart>${text}</c:chartSpace>`;
}

export function presentationFile(parts: Presentation): Uint8Array<ArrayBuffer> {
  const { width, colors, fonts, isInverted, master, layouts, slides } = parts;
  const sheet = (root: string, { shapes, ground }: Sheet, after = "", attributes = "") => {
    const background = ground ? `<p:bg><p:bgPr>${fillXml(ground)}</p:bgPr></p:bg>` : "";
    return `<p:${root} ${NAMESPACES}${attributes}><p:cSld>${background}<p:spTree>${shapes}</p:spTree></p:cSld>${after}</p:${root}>`;
  };
  const scheme = Object.entries(colors).map(
    ([name, color]) => `<a:${name}><a:srgbClr val="${color}"/></a:${name}>`,
  );
  const [majorFont, minorFont] = fonts.map((font) => `<a:latin typeface="${font}"/>`);
  const fill = fillXml("phClr");
  const formats = `<a:fmtScheme><a:fillStyleLst>${fill}</a:fillStyleLst><a:lnStyleLst><a:ln w="9525">${fill}</a:ln></a:lnStyleLst></a:fmtScheme>`;
  const [dark, light] = isInverted ? ["lt", "dk"] : ["dk", "lt"];
  const accents = [1, 2, 3, 4, 5, 6].map((n) => `accent${n}="accent${n}"`).join(" ");
  const colorMap = `<p:clrMap bg1="${light}1" tx1="${dark}1" bg2="${light}2" tx2="${dark}2" ${accents}/>`;
  const textStyles = `<p:txStyles><p:titleStyle>${master.titleLevels}</p:titleStyle><p:bodyStyle>${master.bodyLevels}</p:bodyStyle><p:otherStyle>${levelXml(0, { size: 18, color: "tx1", font: "+mn-lt" })}</p:otherStyle></p:txStyles>`;
  const files: Record<string, string> = {
    "ppt/theme/theme.xml": `<a:theme ${NAMESPACES}><a:themeElements><a:clrScheme>${scheme.join("")}</a:clrScheme><a:fontScheme><a:majorFont>${majorFont}</a:majorFont><a:minorFont>${minorFont}</a:minorFont></a:fontScheme>${formats}</a:themeElements></a:theme>`,
    "ppt/slideMasters/master.xml": sheet("sldMaster", master, colorMap + textStyles),
  };
  for (const [i, layout] of layouts.entries()) {
    const toMaster = link("master", "slideMaster", "../slideMasters/master.xml");
    files[`ppt/slideLayouts/layout${i}.xml`] = sheet("sldLayout", layout, "", ` type="${layout.type}"`);
    files[`ppt/slideLayouts/_rels/layout${i}.xml.rels`] = links([toMaster]);
  }
  for (const [i, { layout, chart }] of slides.entries()) {
    const toLayout = link("layout", "slideLayout", `../slideLayouts/layout${layout}.xml`);
    const toChart = link("chart", "chart", `../charts/chart${i}.xml`);
    files[`ppt/slides/_rels/slide${i}.xml.rels`] = links(chart ? [toLayout, toChart] : [toLayout]);
    if (chart) files[`ppt/charts/chart${i}.xml`] = chart;
  }
  const factor = width / 960;
  const scaled = (xml: string) =>
    xml.replace(/ (x|y|cx|cy|w|h|marL|indent|sz)="(-?\d+)"/g, (_, name: string, length: string) => {
      const step = name === "sz" ? 50 : 1;
      return ` ${name}="${Math.round((Number(length) * factor) / step) * step}"`;
    });
  const file = pptxFile({
    size: [width, 540 * factor],
    slides: slides.map(({ shapes }) => scaled(shapes)),
    files: Object.fromEntries(Object.entries(files).map(([path, xml]) => [path, scaled(xml)])),
  });
  return new Uint8Array(file);
}
