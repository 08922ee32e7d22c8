/*
 * Builds small presentation files in memory, imports them and compares the resulting decks with
 * what a person would see on the slides. The XML of shapes is put together from short helpers,
 * goes through `importPptx`, and comes back as a deck with a list of warnings. Most tests use a
 * helper that also checks the deck against its schema; the rest call the importer directly, to see
 * it refuse a file, report progress or stop. Pictures are painted and read back on canvases, so
 * these tests need a browser. The tests share constants and helpers but no state that changes, so
 * their order doesn't matter.
 */
import { zipSync } from "fflate";
import { expect, test } from "vitest";
import { parseDeck } from "../../deck/model/parseDeck";
import type { SlideElement } from "../../deck/model/schemas";
import { emu, type PptxFileParts, pptxFile, shapeXml, xfrm } from "../../testing/pptxFile";
import { importPptx } from "./importPptx";

/**
 * Points, as `xfrm` takes them. On the default slide size a point is one unit of the stage, so x
 * 100 in the file is x 100 in the deck.
 */
const box = xfrm(100, 50, 200, 40);
/**
 * `look` holds raw attributes of the run, such as `sz="1200"` for 12 points. Nothing is escaped,
 * so both arguments have to be valid within XML.
 */
const words = (text: string, look = "") => `<a:p><a:r><a:rPr ${look}/><a:t>${text}</a:t></a:r></a:p>`;
/**
 * Slides without any animation get this warning too, so a test that compares the whole list of
 * warnings has to include it.
 */
const ANIMATIONS = "Animations and transitions are not imported";

/**
 * Each deck read here has to pass through `parseDeck` unchanged. An import that writes a field the
 * schema drops or alters therefore fails in whatever test comes across it. `elements` are those of
 * the first slide alone; tests with several slides look into `deck`.
 */
async function read(parts: PptxFileParts) {
  const { deck, warnings } = await importPptx(pptxFile(parts));
  expect(parseDeck(deck)).toEqual(deck);
  return { deck, warnings, elements: deck.slides[0].elements };
}

/**
 * The shapes share one slide, and their elements come back in the order of the arguments.
 */
const readShapes = async (...shapes: string[]) => (await read({ slides: [shapes.join("")] })).elements;

test("files that are no presentation, or an empty one, are refused with a sentence", async () => {
  const noPresentation = "This file is not a PowerPoint (.pptx) presentation";
  await expect(importPptx(new Uint8Array(0))).rejects.toThrow(noPresentation);
  // Starts with the two letters that open a zip archive, so a look at the first bytes isn't enough
  // to refuse it.
  await expect(importPptx(new TextEncoder().encode("PK, but no archive of any kind"))).rejects.toThrow(
    noPresentation,
  );
  // A sound archive, but without the parts of a presentation.
  await expect(importPptx(zipSync({ "a.txt": new Uint8Array(1) }))).rejects.toThrow(noPresentation);
  // These few bytes are told apart from other files that are no archive: the message speaks of a
  // password instead of the general reason.
  await expect(importPptx(new Uint8Array([0xd0, 0xcf, 0x11, 0xe0, 0]))).rejects.toThrow("has a password or");
  await expect(importPptx(pptxFile({ slides: [] }))).rejects.toThrow("This presentation has no slides");
});

test("an archive that promises to unpack to too much is refused before anything is unpacked", async () => {
  const file = pptxFile({ slides: [""] });
  const view = new DataView(file.buffer, file.byteOffset);
  // A zip archive without a comment ends with a record of 22 bytes, which holds the offset of the
  // central directory at byte 16, that is 6 bytes before the end of the file. Numbers in zip
  // archives are little-endian, hence `true`.
  const directory = view.getUint32(file.length - 6, true);
  // Byte 24 of a directory entry is the unpacked size. The view shares its buffer with `file`, so
  // this changes the file itself: its first entry now claims 3 GB while its data stays tiny. The
  // number still fits into 32 bits, which end at about 4.29 billion.
  view.setUint32(directory + 24, 3_000_000_000, true);
  await expect(importPptx(file)).rejects.toThrow("too large to import");
});

test("a slide that defines entities reads as empty, and pictures from elsewhere aren't asked for", async () => {
  const slide = '<!DOCTYPE sld [<!ENTITY a "aaaa">]><sld><cSld><spTree/></cSld></sld>';
  const { deck } = await read({
    slides: ["", shapeXml({ properties: box, text: words("here") })],
    files: { "ppt/slides/slide0.xml": slide },
  });
  // The slide with the entity comes out empty instead of failing the import, and the one after it
  // keeps its shape.
  expect(deck.slides.map(({ elements }) => elements.length)).toEqual([0, 1]);

  // `TargetMode="External"` means that the picture isn't in the package. It becomes a placeholder
  // that takes its label from the picture's name.
  const outside =
    '<Relationships><Relationship Id="out" Type="x/image" Target="http://localhost/p.png" TargetMode="External"/></Relationships>';
  const picture = `<p:pic><p:nvPicPr><p:cNvPr id="1" name="Logo"/></p:nvPicPr><p:blipFill><a:blip r:embed="out"/></p:blipFill><p:spPr>${box}</p:spPr></p:pic>`;
  const { elements } = await read({
    slides: [picture],
    files: { "ppt/slides/_rels/slide0.xml.rels": outside },
  });
  expect(elements).toMatchObject([{ kind: "placeholder", intent: "image", label: "Logo" }]);
});

test("slides of any size fill the stage as far as they can", async () => {
  const shape = shapeXml({ properties: box, text: words("Text", 'sz="1200"') });
  const wide = await read({ slides: [shape] });
  expect(wide.warnings).toEqual([ANIMATIONS]);
  expect(wide.elements).toMatchObject([{ x: 100, y: 50, w: 200, h: 40, style: { fontSize: 12 } }]);
  // 720 × 540 points are as high as the stage, so the scale stays 1 and the 240 units left over in
  // width are split: x is 100 + 120 = 220.
  const old = await read({ slides: [shape], size: [720, 540] });
  expect(old.warnings).toEqual(["Slide size is not 16:9, slides are centred on the stage", ANIMATIONS]);
  expect(old.elements).toMatchObject([{ x: 220, w: 200 }]);
  // This size is 16:9 as well, so there is no offset, just a scale of 960 / 720 = 4/3. It applies
  // to text too: x 100 becomes 133.3, and 12 points become 16.
  const small = await read({ slides: [shape], size: [720, 405] });
  expect(small.elements).toMatchObject([{ x: 133.3, y: 66.7, w: 266.7, style: { fontSize: 16 } }]);
});

test("a master that swaps dark and light gives a dark theme with light text", async () => {
  // The map sends the background to the theme's dark colour and text to its light one. Without
  // such a swap, as in the next test, #101010 is the colour of the text.
  const { deck } = await read({
    slides: [""],
    files: { "ppt/slideMasters/master.xml": '<sldMaster><clrMap bg1="dk1" tx1="lt1"/></sldMaster>' },
  });
  expect(deck.theme.colors).toMatchObject({ background: "#101010", text: "#ffffff" });
});

test("slides take what they lack from their layout and master, and share one record of each", async () => {
  // `more` is spread last, so a caller can add a position or text to the title, or replace its
  // name. Without a position, the slides' titles have to take that of the layout.
  const title = (more: object) => shapeXml({ name: "Title 1", placeholder: '<p:ph type="title"/>', ...more });
  const parts: PptxFileParts = {
    slides: [title({ text: words("First") }), title({ text: words("Second") })],
    layoutShapes: title({
      properties: box,
      text: `<a:bodyPr anchor="b"/><a:lstStyle><a:lvl1pPr><a:defRPr sz="3000"><a:latin typeface="+mj-lt"/></a:defRPr></a:lvl1pPr></a:lstStyle>${words("Prompt")}`,
    }),
    masterShapes: shapeXml({
      name: "Bar",
      properties: `${xfrm(0, 0, 960, 8)}<a:solidFill><a:schemeClr val="accent1"/></a:solidFill>`,
    }),
    masterBackground: '<p:bg><p:bgPr><a:solidFill><a:srgbClr val="FAFAFA"/></a:solidFill></p:bgPr></p:bg>',
  };
  const { deck, elements } = await read(parts);
  // The match covers the length of the list as well: the layout's own title with its "Prompt" must
  // not show up as a third element. The master's bar comes first, as it lies behind what the slide
  // adds.
  expect(elements).toMatchObject([
    { name: "Bar", layer: "master", locked: true, fill: "#4472c4" },
    {
      role: "title",
      text: "First",
      x: 100,
      style: { fontSize: 30, fontFamily: "Georgia", valign: "bottom" },
    },
  ]);
  // Both slides refer to the same layout record, and both get the background that only the master
  // defines.
  expect(deck.slides.map(({ layoutId, background }) => [layoutId, background])).toEqual([
    ["lay-1", "#fafafa"],
    ["lay-1", "#fafafa"],
  ]);
  expect(deck.layouts).toMatchObject([
    { id: "lay-1", masterId: "mst-1", placeholders: [{ type: "title", role: "title", frame: { x: 100 } }] },
  ]);
  expect(deck.theme).toMatchObject({
    fontHeading: "Georgia",
    colors: { background: "#fafafa", text: "#101010" },
  });
  expect(deck.title).toBe("First");

  // `showMasterSp="0"` takes away the master's bar, but the title still gets its place from the
  // layout. A slide with `show="0"` is imported and marked as hidden, not skipped.
  const bare = await read({ ...parts, slideAttributes: 'showMasterSp="0" show="0"' });
  expect(bare.elements).toMatchObject([{ role: "title" }]);
  expect(bare.deck.slides[0].hidden).toBe(true);
});

const preset = (name: string, more = "") => `<a:prstGeom prst="${name}"/>${more}`;
const red = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>';
/**
 * A shape with this style has no fill, line or font of its own. The style names entries of the
 * theme by index and gives the colour for them, but no line width: the 1.5 expected below comes
 * from the theme.
 */
const accentStyle =
  '<p:style><a:lnRef idx="1"><a:schemeClr val="accent1"/></a:lnRef><a:fillRef idx="1"><a:schemeClr val="accent1"/></a:fillRef><a:fontRef idx="major"><a:schemeClr val="lt1"/></a:fontRef></p:style>';

// `undefined` as the last entry stands for a shape that leaves no element. The line up to the
// right shows how lines are placed: mirrored, it runs from (0, 100) to (100, 0), so its length is
// 141.4 and its middle (50, 50). The flat frame starts at 50 − 70.7 = −20.7 and, being 2 high, at
// y 49. Its angle of −45° is written as 315. `as never` lets the table hold parts of nested
// objects, which the element types don't allow.
test.each<[string, string, Partial<SlideElement> | undefined]>([
  [
    "a shape painted by its theme",
    shapeXml({ properties: box + preset("ellipse"), style: accentStyle, text: words("On blue") }),
    {
      kind: "shape",
      shape: "ellipse",
      fill: "#4472c4",
      stroke: "#4472c4",
      strokeWidth: 1.5,
      text: "On blue",
      textStyle: { color: "#ffffff", fontFamily: "Georgia" } as never,
    },
  ],
  [
    "an adjusted preset",
    shapeXml({
      properties: `${box}<a:prstGeom prst="hexagon"><a:avLst><a:gd name="adj" fmla="val 30000"/></a:avLst></a:prstGeom>${red}`,
    }),
    { shape: "rect", preset: "hexagon", adj: { adj: 30000 } } as never,
  ],
  [
    "a gradient that stays upright in a turned shape",
    shapeXml({
      properties: `${xfrm(100, 50, 200, 40, 'rot="5400000"')}${preset("ellipse")}<a:gradFill rotWithShape="0"><a:gsLst><a:gs pos="0"><a:srgbClr val="FF0000"/></a:gs><a:gs pos="100000"><a:srgbClr val="FFFFFF"/></a:gs></a:gsLst><a:lin ang="16200000"/></a:gradFill>`,
    }),
    { rotation: 90, gradient: { kind: "linear", angle: 180 } } as never,
  ],
  [
    "a mirrored arrow, which points the other way",
    shapeXml({ properties: xfrm(100, 50, 200, 40, 'flipH="1"') + preset("rightArrow", red) }),
    { preset: "leftArrow" } as never,
  ],
  [
    "a mirrored triangle, whose text stays inside",
    shapeXml({
      properties: xfrm(100, 50, 120, 120, 'flipH="1"') + preset("rtTriangle", red),
      text: `<a:bodyPr lIns="0" tIns="0" rIns="0" bIns="0"/>${words("In")}`,
    }),
    { textStyle: expect.objectContaining({ inset: [50, 70, 10, 10] }) } as never,
  ],
  [
    "a rounded box",
    shapeXml({ properties: box + preset("roundRect", red) }),
    { shape: "roundRect", radius: 6.7 } as never,
  ],
  [
    "a filled text box",
    shapeXml({ isTextBox: true, properties: box + preset("rect", red), text: words("Note") }),
    { kind: "text", style: { fill: "#ff0000" } as never },
  ],
  [
    "a line up to the right",
    shapeXml({ properties: xfrm(0, 0, 100, 100, 'flipV="1"') + preset("line") }),
    {
      shape: "line",
      x: -20.7,
      y: 49,
      w: 141.4,
      h: 2,
      rotation: 315,
      stroke: "#000000",
      strokeWidth: 1,
    } as never,
  ],
  [
    "a line turned by its file",
    shapeXml({
      properties:
        xfrm(0, 50, 100, 0, 'rot="5400000"') +
        preset("straightConnector1", `<a:ln w="25400">${red}<a:tailEnd type="triangle"/></a:ln>`),
    }),
    { x: 0, w: 100, rotation: 90, stroke: "#ff0000", strokeWidth: 2, tailEnd: "triangle" } as never,
  ],
  [
    "a box upside down",
    shapeXml({ properties: xfrm(100, 50, 200, 40, 'flipV="1"') + preset("rect", red) }),
    { rotation: 180 },
  ],
  ["a box that shows nothing", shapeXml({ properties: box + preset("rect") }), undefined],
])("%s", async (_, shape, expected) => {
  const elements = await readShapes(shape);
  // Comparing with a list also makes sure that a shape gives no more than one element.
  expect(elements).toMatchObject(expected ? [expected] : []);
});

test("children of a group are stretched, mirrored and turned with it, and their text stays readable", async () => {
  const child = shapeXml({ properties: xfrm(0, 0, 50, 20) + preset("rect", red), text: words("Up") });
  // The children's space is 100 × 100 and the group is 200 × 100, so children are stretched to
  // twice their width and keep their height: 50 × 20 becomes 100 × 20.
  const space = `<a:chOff x="0" y="0"/><a:chExt cx="${emu(100)}" cy="${emu(100)}"/>`;
  const group = (attributes: string) =>
    `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="9" name="Pair"/></p:nvGrpSpPr><p:grpSpPr>${xfrm(100, 100, 200, 100, attributes, space)}</p:grpSpPr>${child}</p:grpSp>`;
  const [plain, mirrored, turned] = await readShapes(group(""), group('flipH="1"'), group('rot="10800000"'));
  expect(plain).toMatchObject({ x: 100, y: 100, w: 100, h: 20, groupName: "Pair" });
  // The group covers x from 100 to 300, so a child at its left edge moves to 200 when mirrored.
  expect(mirrored).toMatchObject({ x: 200, y: 100, w: 100, h: 20 });
  // The mirrored matrix alone reads as a turn by 180°, and `placeFrame` adds another 180° for a
  // box it takes to be upside down. Together they make a full turn, which is left out; otherwise
  // the text would stand on its head.
  expect(mirrored.rotation).toBeUndefined();
  // Half a turn about the group's centre (200, 150) takes the child from the top left corner to
  // the bottom right: 300 − 100 = 200 and 200 − 20 = 180.
  expect(turned).toMatchObject({ x: 200, y: 180, rotation: 180 });
  // All three groups have the same id and name in the file, so neither can serve to tell their
  // children apart.
  expect(new Set([plain, mirrored, turned].map(({ groupId }) => groupId)).size).toBe(3);
});

test("text stays in the area that its shape has for it, and off what covers the rest", async () => {
  // The text is turned back by as much as its shape is turned. One element can't have both angles,
  // so the result is an arrow and a separate text without rotation.
  const arrow = shapeXml({
    properties: xfrm(100, 50, 200, 40, 'rot="10800000"') + preset("homePlate", red),
    text: `<a:bodyPr rot="10800000"/>${words("Upright")}`,
  });
  // The guide `x` is a quarter of the width, 50 of 200. As the left edge of the text area it adds
  // to the usual inset of 7.2 and gives 57.2. The second area has no size at all, and there the
  // text gets the whole box with the usual insets.
  const outline = (area: string) =>
    `<a:custGeom><a:gdLst><a:gd name="x" fmla="*/ w 1 4"/></a:gdLst><a:rect ${area}/><a:pathLst><a:path w="1" h="1"><a:moveTo><a:pt x="0" y="0"/></a:moveTo><a:lnTo><a:pt x="1" y="1"/></a:lnTo><a:close/></a:path></a:pathLst></a:custGeom>`;
  const free = (area: string) => shapeXml({ properties: box + outline(area) + red, text: words("Free") });
  const elements = await readShapes(
    arrow + free('l="x" t="t" r="r" b="b"') + free('l="0" t="0" r="0" b="0"'),
  );
  expect(elements).toMatchObject([
    { kind: "shape", x: 100, w: 200, rotation: 180 },
    // The tip takes 20 points, and text may reach into half of it.
    { kind: "text", x: 110, y: 50, w: 190, h: 40 },
    { kind: "shape", textStyle: { inset: [57.2, 3.6, 7.2, 3.6] } },
    { kind: "shape", textStyle: { inset: [7.2, 3.6, 7.2, 3.6] } },
  ]);
});

test("text keeps what is special about it, and its box says the rest", async () => {
  // Between them the paragraphs hold a line break, a page number, a symbol font, an empty line
  // with a size of its own, defaults set on a paragraph, and an empty paragraph at the end.
  const paragraphs = [
    words("Plain"),
    '<a:p><a:r><a:rPr b="1"/><a:t>Bold</a:t></a:r><a:br/><a:r><a:rPr sz="2400">' +
      `${red}</a:rPr><a:t>large red</a:t></a:r></a:p>`,
    '<a:p><a:fld type="slidenum"><a:t>‹#›</a:t></a:fld><a:r><a:rPr><a:sym typeface="Wingdings"/></a:rPr><a:t> à x</a:t></a:r></a:p>',
    '<a:p><a:endParaRPr sz="600"/></a:p>',
    words("After a gap"),
    `<a:p><a:pPr><a:defRPr sz="2400" b="1">${red}</a:defRPr></a:pPr>${["", '<a:rPr b="0"/>'].map((own) => `<a:r>${own}<a:t>!</a:t></a:r>`).join("")}</a:p>`,
    "<a:p/>",
  ];
  const [element] = await readShapes(
    shapeXml({
      isTextBox: true,
      properties: box,
      text: `<a:bodyPr lIns="0"><a:normAutofit/></a:bodyPr>${paragraphs.join("")}`,
    }),
  );
  // The box takes the look of the plain text, and other runs carry marks for what differs. The
  // break within a paragraph is U+2028, as "\n" separates paragraphs. The empty line keeps its 6
  // points through a no-break space, while the empty paragraph at the end leaves nothing behind.
  // Insets are in the order left, top, right, bottom.
  expect(element).toMatchObject({
    text: "Plain\n**Bold\u2028**{#ff0000,24:large red}\n{page} → x\n{6:\u00a0}\nAfter a gap\n**{#ff0000,24:!}**{#ff0000,24:!}",
    style: { fontSize: 18, fontWeight: 400, color: "#101010", autofit: "shrink", inset: [0, 3.6, 7.2, 3.6] },
  });
});

test("a curved arrow keeps its head", async () => {
  const arrow = preset("arc", `<a:ln w="12700">${red}<a:tailEnd type="triangle"/></a:ln>`);
  const elements = await readShapes(shapeXml({ properties: box + arrow }));
  // "C" is the command for a cubic curve in path data, so this fails if the arc is flattened into
  // a straight line.
  expect(elements[0]).toMatchObject({
    shape: "line",
    path: expect.stringContaining("C"),
    tailEnd: "triangle",
  });
});

test.each([
  ["look as the list styles say", "", { fontSize: 20 }],
  ["keep the size that the lines above have of their own", 'sz="1400"', {}],
])("lines typed on a new level %s", async (_, own, size) => {
  // Margins in the file count from the edge of the text, 18 and 36 points here, but the deck
  // stores the step from one level to the next: 36 − 18 = 18.
  const place = (level: number) => `marL="${emu(18 + 18 * level)}" indent="${emu(-18)}"`;
  const blue = '<a:solidFill><a:srgbClr val="0000FF"/></a:solidFill>';
  const styles = `<a:lstStyle><a:lvl1pPr ${place(0)}><a:buChar char="•"/><a:defRPr sz="2400"/></a:lvl1pPr><a:lvl2pPr ${place(1)}><a:buChar char="–"/><a:defRPr sz="2000">${blue}</a:defRPr></a:lvl2pPr></a:lstStyle>`;
  const text = `${styles}<a:p><a:r><a:rPr ${own}/><a:t>One</a:t></a:r></a:p>`;
  const [list] = await readShapes(shapeXml({ properties: box, text }));
  const color = "#0000ff";
  // The text has no line on the second level, so its look can only come from the list styles.
  // `toEqual` matters for the second case: with a size set on the line above, a `fontSize` of 20
  // in the level would be an error, and `toMatchObject` would let it pass.
  expect(list.kind === "text" && list.style.levels).toEqual([
    { indent: 18, hang: 18, color, bulletColor: color, bulletChar: "–", ...size },
  ]);
});

test("a list keeps its levels, and marks the lines without a bullet", async () => {
  // Each level is 20 points further in and 4 points smaller: 20 points for the first, 16 for the
  // second.
  const item = (text: string, level: number, bullet: string) =>
    `<a:p><a:pPr lvl="${level}" marL="${emu(20 + 20 * level)}" indent="${emu(-20)}">${bullet}</a:pPr><a:r><a:rPr sz="${2000 - level * 400}"/><a:t>${text}</a:t></a:r></a:p>`;
  const square = '<a:buFont typeface="Wingdings"/><a:buChar char="§"/>';
  const [list] = await readShapes(
    shapeXml({
      properties: box,
      text: [
        item("One", 0, square),
        item("Two", 1, '<a:buChar char="–"/>'),
        item("Aside", 1, "<a:buNone/>"),
        item("Three", 0, square),
      ].join(""),
    }),
  );
  // The first level is described by the style itself, and `levels` starts with the second. U+2060,
  // which has no width, marks "Aside" as a line without a bullet. The "§" is a square in its
  // symbol font, so the deck gets a real square character.
  expect(list).toMatchObject({
    role: "bullets",
    text: "One\n\tTwo\n\t\u2060Aside\nThree",
    style: {
      fontSize: 20,
      bulletChar: "▪",
      bulletStyle: "square",
      indent: 20,
      levels: [{ indent: 20, hang: 20, fontSize: 16, bulletChar: "–" }],
    },
  });
});

test("a table takes its looks from its style, and its cells from themselves first", async () => {
  const cell = (text: string, attributes = "", look = "", more = "") =>
    `<a:tc ${attributes}><a:txBody>${words(text)}${more}</a:txBody><a:tcPr>${look}</a:tcPr></a:tc>`;
  const indented = words("c").replace("<a:p>", '<a:p><a:pPr marL="180000"/>');
  // Frames of tables have their position in `p:xfrm`, not in the `a:xfrm` that the helper writes.
  // The table itself sets neither the blue of the heading nor its bold text or border: these come
  // through the id of its style.
  const table = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="3" name="Table"/></p:nvGraphicFramePr>${xfrm(10, 10, 200, 60).replaceAll("a:xfrm", "p:xfrm")}<a:graphic><a:graphicData uri="x/table"><a:tbl>
    <a:tblPr firstRow="1" bandRow="1"><a:tableStyleId>{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}</a:tableStyleId></a:tblPr>
    <a:tblGrid><a:gridCol w="${emu(120)}"/><a:gridCol w="${emu(80)}"/></a:tblGrid>
    <a:tr h="${emu(30)}">${cell("Heading", 'gridSpan="2"')}${cell("", 'hMerge="1"')}</a:tr>
    <a:tr h="${emu(30)}">${cell("a", "", "", indented)}${cell("b", "", red)}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
  const [element] = await readShapes(table);
  // Cells are named by row and column, and a span gives rows before columns. The cell that is
  // merged away keeps its place in `rows`, marked as covered, so that columns still line up. The
  // red of the last cell is its own and wins over the style's bands.
  expect(element).toMatchObject({
    kind: "table",
    header: true,
    rows: [
      ["Heading", ""],
      ["a\n\u2003c", "b"],
    ],
    colWidths: [120, 80],
    style: { raw: true, fontSize: 18, color: "#ffffff" },
    cells: {
      "0,0": { span: [1, 2], fill: "#4472c4", bold: true, borders: { b: { color: "#ffffff", width: 3 } } },
      "0,1": { covered: true },
      "1,0": { color: "#101010" },
      "1,1": { fill: "#ff0000" },
    },
  });
});

test("empty cells of a table are ready for text in the look of the file", async () => {
  const cell = (paragraph: string) => `<a:tc><a:txBody><a:p>${paragraph}</a:p></a:txBody><a:tcPr/></a:tc>`;
  const small = '<a:pPr algn="r"><a:buChar char="•"/></a:pPr><a:endParaRPr sz="1200"/>';
  const table = (heading: string) =>
    `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="3" name="Table"/></p:nvGraphicFramePr>${xfrm(10, 10, 200, 60).replaceAll("a:xfrm", "p:xfrm")}<a:graphic><a:graphicData uri="x/table"><a:tbl>
    <a:tblPr firstRow="1"><a:tableStyleId>{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}</a:tableStyleId></a:tblPr>
    <a:tblGrid><a:gridCol w="${emu(120)}"/></a:tblGrid>
    <a:tr h="${emu(30)}">${cell(heading)}</a:tr><a:tr h="${emu(30)}">${cell(small)}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
  // The heading is tried with text and without: the looks expected are the same, so they can't
  // depend on there being a run to read them from.
  for (const [heading, text] of [
    ["<a:r><a:t>Sales</a:t></a:r>", "Sales"],
    ["", ""],
  ]) {
    const [element] = await readShapes(table(heading));
    expect(element).toMatchObject({
      rows: [[text], [""]],
      style: { fontSize: 18, color: "#ffffff" },
      cells: { "0,0": { bold: true }, "1,0": { fontSize: 12, color: "#101010", align: "right" } },
    });
  }
});

async function pictureFile(
  type: string,
  paint: (pen: OffscreenCanvasRenderingContext2D) => void,
  size = 400,
) {
  // Twice as wide as high, like the 50 × 25 frame of `pictureXml`, so nothing is distorted when
  // the frame is filled.
  const canvas = new OffscreenCanvas(size, size / 2);
  const pen = canvas.getContext("2d");
  if (pen) paint(pen);
  return new Uint8Array(await (await canvas.convertToBlob({ type })).arrayBuffer());
}

async function pixels(src: string) {
  const image = await createImageBitmap(await (await fetch(src)).blob());
  const pen = new OffscreenCanvas(image.width, image.height).getContext("2d");
  pen?.drawImage(image, 0, 0);
  // Red, green, blue and alpha, each from 0 to 255. The samples are taken two pixels in from the
  // sides, where scaling and compression blur the colours less than at the very edge.
  const at = (x: number, y: number) => [...(pen?.getImageData(x, y, 1, 1).data ?? [])];
  return { size: [image.width, image.height], left: at(2, 2), right: at(image.width - 3, 2) };
}

const pictureXml = (link: string, fill = "", attributes = "") =>
  `<p:pic><p:nvPicPr><p:cNvPr id="4" name="Photo"/></p:nvPicPr><p:blipFill><a:blip r:embed="${link}"/>${fill}</p:blipFill><p:spPr>${xfrm(0, 0, 50, 25, attributes)}</p:spPr></p:pic>`;

test("pictures are stored as they are shown: cropped, mirrored, and no larger than needed", async () => {
  const photo = await pictureFile("image/png", (pen) => {
    pen.fillStyle = "red";
    pen.fillRect(0, 0, 200, 200);
    pen.fillStyle = "blue";
    pen.fillRect(200, 0, 200, 200);
  });
  // Three quarters of this picture stay transparent. JPEG has no transparency, so it has to remain
  // a PNG, while the opaque photo may change its format.
  const logo = await pictureFile("image/png", (pen) => pen.fillRect(0, 0, 100, 200));
  const { elements, warnings } = await read({
    slides: [
      pictureXml("photo.png") +
        pictureXml("photo.png", '<a:srcRect l="50000"/>') +
        pictureXml("photo.png", "", 'flipH="1"') +
        pictureXml("logo.png") +
        pictureXml("old.emf") +
        pictureXml("photo.png", '<a:srcRect l="-100000"/>'),
    ],
    files: {
      "ppt/media/photo.png": photo,
      "ppt/media/logo.png": logo,
      "ppt/media/old.emf": new Uint8Array(9),
    },
  });
  const sources = elements.map((element) => (element.kind === "image" ? element.src : ""));
  // Cuts the type out of a data URL, behind "data:". The ten characters take in the semicolon
  // after the shorter "image/png". The picture that can't be drawn has no source.
  expect(sources.map((src) => src.slice(5, 15))).toEqual([
    "image/jpeg",
    "image/jpeg",
    "image/jpeg",
    "image/png;",
    "",
    "image/jpeg",
  ]);
  const [plain, cropped, mirrored] = await Promise.all(sources.slice(0, 3).map(pixels));
  // The frame is 50 × 25, so 400 × 200 pixels are reduced to two for each unit of the stage.
  expect(plain.size).toEqual([100, 50]);
  expect(plain.left[0]).toBeGreaterThan(200);
  // The left half is cut off, so blue, the third channel, now starts at the left edge. Mirroring
  // the whole photo puts blue on the left too, but with red on the right.
  expect(cropped.left[2]).toBeGreaterThan(200);
  expect(mirrored.left[2]).toBeGreaterThan(200);
  expect(mirrored.right[0]).toBeGreaterThan(200);
  expect(elements[4]).toMatchObject({ kind: "placeholder", label: "Photo", tone: "ghost" });
  // Cropped by less than nothing, a picture leaves room in its frame.
  expect(elements[5]).toMatchObject({ x: 25, y: 0, w: 25, h: 25 });
  expect(warnings).toContain("Slide 1: .emf pictures cannot be drawn in a browser, shown as a placeholder");
});

test("a picture that leaves room in the shape it fills is drawn in its place", async () => {
  const photo = await pictureFile("image/png", (pen) => pen.fillRect(0, 0, 400, 200));
  // The picture starts in the middle of the shape and reaches a whole height above it. So the left
  // half of the stored fill is transparent, and the right half shows the lower part of the
  // picture.
  const offsets = '<a:stretch><a:fillRect l="50000" t="-100000"/></a:stretch>';
  const fill = `<a:blipFill><a:blip r:embed="photo.png"/>${offsets}</a:blipFill>`;
  const { elements } = await read({
    slides: [shapeXml({ properties: `${xfrm(0, 0, 100, 100)}${fill}` })],
    files: { "ppt/media/photo.png": photo },
  });
  const { size, left, right } = await pixels((elements[0].kind === "shape" && elements[0].fillImage) || "");
  expect([size, left[3], right[3]]).toEqual([[200, 200], 0, 255]);
});

test("a deck of many photos shows them all, smaller, within its budget", { timeout: 60_000 }, async () => {
  const noise = (pen: OffscreenCanvasRenderingContext2D) => {
    const data = pen.createImageData(900, 450);
    // `getRandomValues` fills at most 65,536 bytes in one call. The loop below continues from
    // bytes 65,521 back, which is no multiple of four, so the repeats land in other colour
    // channels. Noise hardly compresses, which keeps the files large enough to strain the budget.
    crypto.getRandomValues(new Uint8Array(data.data.buffer, 0, 65_536));
    for (let i = 65_536; i < data.data.length; i++) data.data[i] = data.data[i - 65_521];
    // Has to come after the copying, which writes random values into the alpha channel as well.
    for (let i = 3; i < data.data.length; i += 4) data.data[i] = 255;
    pen.putImageData(data, 0, 0);
  };
  const photo = await pictureFile("image/jpeg", noise, 900);
  const names = Array.from({ length: 14 }, (_, i) => `photo${i}.jpg`);
  const large = (name: string) =>
    pictureXml(name).replace(/<a:ext [^>]*>/, `<a:ext cx="${emu(900)}" cy="${emu(450)}"/>`);
  // One more byte at the end makes each file different without changing its picture. Equal files
  // would count once and leave the budget untouched.
  const { elements, warnings } = await read({
    slides: [names.map(large).join("")],
    files: Object.fromEntries(names.map((name, i) => [`ppt/media/${name}`, new Uint8Array([...photo, i])])),
  });
  // Base64 takes four characters for three bytes, hence 0.75. A placeholder gives NaN, which fails
  // the comparison below, so a photo that was dropped can't go unnoticed.
  const sizes = elements.map((element) =>
    element.kind === "image" ? element.src.length * 0.75 : Number.NaN,
  );
  expect(sizes.every((size) => size > 10_000)).toBe(true);
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeLessThan(3_010_000);
  expect(warnings).toEqual([ANIMATIONS]);

  const same = await read({
    slides: [names.map(large).join("")],
    files: Object.fromEntries(names.map((name) => [`ppt/media/${name}`, photo])),
  });
  expect(same.warnings, "one photo under many names counts once").toEqual([ANIMATIONS]);
});

test("progress is told after each slide, and an import can be given up", async () => {
  const file = pptxFile({ slides: ["", "", ""] });
  const steps: number[] = [];
  await importPptx(file, { onProgress: (done, total) => steps.push(done / total) });
  expect(steps).toEqual([1 / 3, 2 / 3, 1]);
  const stop = new AbortController();
  // Gives up during the report on the first of three slides. The import has to notice the signal
  // after that and reject with the very error passed to `abort`.
  const onProgress = () => stop.abort(new Error("Stopped"));
  await expect(importPptx(file, { onProgress, signal: stop.signal })).rejects.toThrow("Stopped");
});

// Names that a program gives to new files, in several languages, give way to the title on the
// first slide. The mere word "PowerPoint" isn't enough for that: a title that says more is kept.
test.each([
  ["Board review", "Board review"],
  ["Präsentation1", "First"],
  ["PowerPoint-Präsentation", "First"],
  ["Presentazione standard di PowerPoint", "First"],
  ["PowerPoint for sales teams", "PowerPoint for sales teams"],
  ["Folie 1", "First"],
])("a file titled %j becomes the deck %j", async (title, expected) => {
  const slide = shapeXml({ placeholder: '<p:ph type="title"/>', properties: box, text: words("First") });
  // The prefixes are bound to short names instead of the standard namespaces, so the title has to
  // be found without comparing these.
  const core = `<cp:coreProperties xmlns:cp="c" xmlns:dc="d"><dc:title>${title}</dc:title></cp:coreProperties>`;
  const { deck } = await read({ slides: [slide], files: { "docProps/core.xml": core } });
  expect(deck.title).toBe(expected);
});
