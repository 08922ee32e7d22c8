/*
 * Builds a small presentation in memory and returns it as the bytes of a zip. `pptxFile` turns the
 * given XML fragments into a table from path to content, joins its entries through relationship
 * lists made by `links` and `link`, lays the caller's files over it and zips the result. Fragments
 * for the slides can come from `shapeXml`, with `xfrm` giving a position inside its `properties`.
 * Strings are put into the XML as they are, so a caller escapes special characters itself.
 */
import { strToU8, zipSync } from "fflate";

export interface PptxFileParts {
  /** XML of the shape tree of each slide. */
  slides: readonly string[];
  /** Attributes of every slide's root element. */
  slideAttributes?: string;
  /** Before the shape trees: backgrounds. */
  masterBackground?: string;
  /**
   * XML for the shape tree, as in `slides`; left out, the tree is empty.
   */
  masterShapes?: string;
  layoutShapes?: string;
  /** Other files, by path. Those in ppt/media can be linked from slides by their name. */
  files?: Readonly<Record<string, string | Uint8Array>>;
  /**
   * In points. The default of 960 by 540 is written as 12192000 by 6858000.
   */
  size?: readonly [width: number, height: number];
}

/** A presentation with one master and one layout. Lengths are in points. */
export function pptxFile(parts: PptxFileParts): Uint8Array {
  const { slides, size = [960, 540], files = {} } = parts;
  // The file name doubles as the relationship id: "ppt/media/a.png" can be used in a slide as
  // r:embed="a.png".
  const media = Object.keys(files)
    .filter((path) => path.startsWith("ppt/media/"))
    .map((path) => path.slice("ppt/media/".length));
  // Each slide gets all of these links, whether it uses them or not.
  const mediaLinks = media.map((name) => link(name, "image", `../media/${name}`));
  // `before` goes inside p:cSld ahead of the shapes, where a background belongs; `after` follows
  // p:cSld, where a master has its colour map.
  const sheet = (root: string, shapes = "", before = "", after = "", attributes = "") =>
    `<p:${root} ${NAMESPACES} ${attributes}><p:cSld name="${root}">${before}<p:spTree>${shapes}</p:spTree></p:cSld>${after}</p:${root}>`;
  // Slide ids start at 256, the least the format allows. The r:id "slide0" must equal the id of
  // the link in presentation.xml.rels.
  const texts: Record<string, string | Uint8Array> = {
    "ppt/presentation.xml": `<p:presentation ${NAMESPACES}><p:sldIdLst>${slides
      .map((_, i) => `<p:sldId id="${256 + i}" r:id="slide${i}"/>`)
      .join("")}</p:sldIdLst><p:sldSz cx="${emu(size[0])}" cy="${emu(size[1])}"/></p:presentation>`,
    "ppt/_rels/presentation.xml.rels": links(
      slides.map((_, i) => link(`slide${i}`, "slide", `slides/slide${i}.xml`)),
    ),
    "ppt/slideLayouts/layout.xml": sheet("sldLayout", parts.layoutShapes),
    "ppt/slideLayouts/_rels/layout.xml.rels": links([link("m", "slideMaster", "../slideMasters/master.xml")]),
    "ppt/slideMasters/master.xml": sheet("sldMaster", parts.masterShapes, parts.masterBackground, COLOR_MAP),
    "ppt/slideMasters/_rels/master.xml.rels": links([link("t", "theme", "../theme/theme.xml")]),
    "ppt/theme/theme.xml": THEME,
  };
  for (const [i, shapes] of slides.entries()) {
    texts[`ppt/slides/slide${i}.xml`] = sheet("sld", shapes, "", "", parts.slideAttributes);
    // A target with a leading slash counts from the root of the package, the others from the
    // folder of the part that links.
    texts[`ppt/slides/_rels/slide${i}.xml.rels`] = links([
      link("l", "slideLayout", "/ppt/slideLayouts/layout.xml"),
      ...mediaLinks,
    ]);
  }
  // The caller's files come last, so one with the path of a generated part replaces it.
  const entries = Object.entries({ ...texts, ...files });
  return zipSync(
    Object.fromEntries(
      entries.map(([path, data]) => [path, typeof data === "string" ? strToU8(data) : data]),
    ),
  );
}

/** Lengths in points as files write them. */
export const emu = (points: number) => Math.round(points * 12_700);

/** An a:xfrm, in points. */
export function xfrm(x: number, y: number, w: number, h: number, attributes = "", children = ""): string {
  // `children` follow a:ext, which is where a group has the offset and extent of its own
  // coordinates.
  return `<a:xfrm ${attributes}><a:off x="${emu(x)}" y="${emu(y)}"/><a:ext cx="${emu(w)}" cy="${emu(h)}"/>${children}</a:xfrm>`;
}

export interface ShapeParts {
  name?: string;
  placeholder?: string;
  isTextBox?: boolean;
  /** Inside p:spPr. */
  properties?: string;
  /**
   * A whole element, placed between p:spPr and p:txBody as the schema orders them.
   */
  style?: string;
  /** Inside p:txBody. */
  text?: string;
}

export function shapeXml({
  name = "Shape",
  placeholder = "",
  isTextBox,
  properties = "",
  style = "",
  text,
}: ShapeParts) {
  // An empty text leaves out p:txBody altogether, as a missing one does. The id is 2 for every
  // shape.
  return `<p:sp><p:nvSpPr><p:cNvPr id="2" name="${name}"/><p:cNvSpPr${isTextBox ? ' txBox="1"' : ""}/><p:nvPr>${placeholder}</p:nvPr></p:nvSpPr><p:spPr>${properties}</p:spPr>${style}${text ? `<p:txBody>${text}</p:txBody>` : ""}</p:sp>`;
}

/**
 * Declared on each root element, so that fragments can use the prefixes a, p and r without
 * declaring them.
 */
const NAMESPACES =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';

export function links(all: readonly string[]): string {
  return `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${all.join("")}</Relationships>`;
}

export function link(id: string, type: string, target: string): string {
  return `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" Target="${target}"/>`;
}

/**
 * Shapes name colours such as tx1, which this leads to a theme colour: tx1 to dk1, bg1 to lt1.
 */
const COLOR_MAP = '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" hlink="hlink"/>';

/**
 * In the format lists, phClr stands for the colour given by the shape that refers to the style.
 * The line's width of 19050 is 1.5 points.
 */
const THEME = `<a:theme xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:themeElements>
<a:clrScheme name="Test">
<a:dk1><a:sysClr val="windowText" lastClr="101010"/></a:dk1><a:lt1><a:srgbClr val="FFFFFF"/></a:lt1>
<a:accent1><a:srgbClr val="4472C4"/></a:accent1><a:hlink><a:srgbClr val="0563C1"/></a:hlink>
</a:clrScheme>
<a:fontScheme name="Test"><a:majorFont><a:latin typeface="Georgia"/></a:majorFont><a:minorFont><a:latin typeface="Arial"/></a:minorFont></a:fontScheme>
<a:fmtScheme name="Test">
<a:fillStyleLst><a:solidFill><a:schemeClr val="phClr"/></a:solidFill></a:fillStyleLst>
<a:lnStyleLst><a:ln w="19050"><a:solidFill><a:schemeClr val="phClr"/></a:solidFill></a:ln></a:lnStyleLst>
</a:fmtScheme></a:themeElements></a:theme>`;
