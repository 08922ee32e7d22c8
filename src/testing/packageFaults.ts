// Rules for .pptx files. PowerPoint offers to repair a file that breaks one, so tests check exported packages.
import { strFromU8 } from "fflate";
import type { PackageParts } from "../slides/pptxWrite/pictureParts";

const FILL = "noFill|solidFill|gradFill|blipFill|pattFill|grpFill";
const LINE = `${FILL} prstDash|custDash round|bevel|miter headEnd tailEnd extLst`;
const TEXT_BODY = "bodyPr lstStyle p*";
const PARAGRAPH =
  "lnSpc spcBef spcAft buClrTx|buClr buSzTx|buSzPct|buSzPts buFontTx|buFont buNone|buAutoNum|buChar|buBlip tabLst defRPr extLst";
const RUN = `ln ${FILL} effectLst|effectDag highlight uLnTx|uLn uFillTx|uFill latin ea cs sym hlinkClick hlinkMouseOver rtl extLst`;

/** The children of each element in the order of the schema: one each, or any number with a star. */
const CHILD_ORDER: Record<string, string> = {
  "p:presentation":
    "sldMasterIdLst notesMasterIdLst handoutMasterIdLst sldIdLst sldSz notesSz defaultTextStyle extLst",
  "p:sldMaster": "cSld clrMap sldLayoutIdLst transition timing hf txStyles extLst",
  "p:sldLayout": "cSld clrMapOvr transition timing hf extLst",
  "p:sld": "cSld clrMapOvr transition timing extLst",
  "p:notesMaster": "cSld clrMap hf notesStyle extLst",
  "p:notes": "cSld clrMapOvr extLst",
  "p:cSld": "bg spTree custDataLst controls extLst",
  "p:bgPr": `${FILL} effectLst|effectDag extLst`,
  "p:spTree": "nvGrpSpPr grpSpPr sp|grpSp|graphicFrame|cxnSp|pic* extLst",
  "p:sp": "nvSpPr spPr style txBody extLst",
  "p:nvSpPr": "cNvPr cNvSpPr nvPr",
  "p:pic": "nvPicPr blipFill spPr style extLst",
  "p:nvPicPr": "cNvPr cNvPicPr nvPr",
  "p:graphicFrame": "nvGraphicFramePr xfrm graphic extLst",
  "p:nvGraphicFramePr": "cNvPr cNvGraphicFramePr nvPr",
  "p:spPr": `xfrm custGeom|prstGeom ${FILL} ln effectLst|effectDag scene3d sp3d extLst`,
  "p:txBody": TEXT_BODY,
  "a:txBody": TEXT_BODY,
  "a:bodyPr": "prstTxWarp noAutofit|normAutofit|spAutoFit scene3d sp3d|flatTx extLst",
  "a:p": "pPr r|br|fld* endParaRPr",
  "a:r": "rPr t",
  "a:br": "rPr",
  "a:pPr": PARAGRAPH,
  "a:rPr": RUN,
  "a:endParaRPr": RUN,
  "a:defRPr": RUN,
  "a:ln": LINE,
  "a:lnL": LINE,
  "a:lnR": LINE,
  "a:lnT": LINE,
  "a:lnB": LINE,
  "a:tbl": "tblPr tblGrid tr*",
  "a:tblGrid": "gridCol*",
  "a:tr": "tc* extLst",
  "a:tc": "txBody tcPr extLst",
  "a:tcPr": `lnL lnR lnT lnB lnTlToBr lnBlToTr cell3D ${FILL} headers extLst`,
  "a:blip": "alphaModFix|grayscl|lum|duotone* extLst",
  "a:blipFill": "blip srcRect tile|stretch",
  "p:blipFill": "blip srcRect tile|stretch",
  "a:gradFill": "gsLst lin|path tileRect",
  "a:custGeom": "avLst gdLst ahLst cxnLst rect pathLst",
  "a:theme": "themeElements objectDefaults extraClrSchemeLst custClrLst extLst",
  "a:themeElements": "clrScheme fontScheme fmtScheme extLst",
  "a:clrScheme": "dk1 lt1 dk2 lt2 accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink extLst",
  "a:fmtScheme": "fillStyleLst lnStyleLst effectStyleLst bgFillStyleLst",
  "a:xfrm": "off ext chOff chExt",
  "p:xfrm": "off ext",
};
for (let level = 1; level <= 9; level++) CHILD_ORDER[`a:lvl${level}pPr`] = PARAGRAPH;

type Rule = RegExp | readonly [least: number, most: number];

const FLAG = /^(?:[01]|true|false)$/;
const COLOR = /^[0-9A-F]{6}$/;
const LENGTH: Rule = [-27273042329600, 27273042316900];
const SIZE: Rule = [0, 27273042316900];
const SMALL_LENGTH: Rule = [-2147483648, 2147483647];
const SHARE: Rule = [0, 100000];
const ANGLE: Rule = [0, 21599999];
const LINE_WIDTH = { "w?": [0, 20116800] } as const;
const BULLET_PLACE = { "marL?": [0, 51206400], "indent?": [-51206400, 51206400], "lvl?": [0, 8] } as const;
const FONT_LOOK = {
  "sz?": [100, 400000],
  "spc?": [-400000, 400000],
  "b?": FLAG,
  "i?": FLAG,
  "baseline?": SMALL_LENGTH,
} as const;

/** The attributes of each element; those with a question mark are optional. Numbers are whole. */
const ATTRIBUTE_RULES: Record<string, Record<string, Rule>> = {
  "p:sldId": { id: [256, 2147483647], "r:id": /./ },
  "p:sldMasterId": { id: [2147483648, 4294967295], "r:id": /./ },
  "p:sldLayoutId": { id: [2147483648, 4294967295], "r:id": /./ },
  "p:sldSz": { cx: [914400, 51206400], cy: [914400, 51206400] },
  "p:notesSz": { cx: SIZE, cy: SIZE },
  "p:cNvPr": { id: [1, 4294967295], name: /^/ },
  "p:sld": { "show?": FLAG },
  "a:xfrm": { "rot?": SMALL_LENGTH, "flipH?": FLAG, "flipV?": FLAG },
  "a:off": { x: LENGTH, y: LENGTH },
  "a:chOff": { x: LENGTH, y: LENGTH },
  "a:chExt": { cx: SIZE, cy: SIZE },
  "a:ext": { "cx?": SIZE, "cy?": SIZE, "uri?": /./ },
  "a:prstGeom": { prst: /^[a-z]\w+$/i },
  "a:gd": { name: /./, fmla: /^val -?\d+$/ },
  "a:path": { "w?": SIZE, "h?": SIZE, "path?": /^(?:shape|circle|rect)$/ },
  "a:pt": { x: LENGTH, y: LENGTH },
  "a:srgbClr": { val: COLOR },
  "a:alpha": { val: SHARE },
  "a:gs": { pos: SHARE },
  "a:lin": { "ang?": ANGLE, "scaled?": FLAG },
  "a:srcRect": { "l?": SMALL_LENGTH, "t?": SMALL_LENGTH, "r?": SMALL_LENGTH, "b?": SMALL_LENGTH },
  "a:outerShdw": { "blurRad?": SIZE, "dist?": SIZE, "dir?": ANGLE },
  "a:ln": LINE_WIDTH,
  "a:lnL": LINE_WIDTH,
  "a:lnR": LINE_WIDTH,
  "a:lnT": LINE_WIDTH,
  "a:lnB": LINE_WIDTH,
  "a:prstDash": {
    val: /^(?:solid|dot|dash|lgDash|dashDot|lgDashDot|lgDashDotDot|sysDash|sysDot|sysDashDot|sysDashDotDot)$/,
  },
  "a:headEnd": { "type?": /^(?:none|triangle|stealth|diamond|oval|arrow)$/ },
  "a:tailEnd": { "type?": /^(?:none|triangle|stealth|diamond|oval|arrow)$/ },
  "a:bodyPr": {
    "wrap?": /^(?:none|square)$/,
    "anchor?": /^(?:t|ctr|b|just|dist)$/,
    "vert?": /^(?:horz|vert|vert270|wordArtVert|eaVert|mongolianVert|wordArtVertRtl)$/,
    "lIns?": SMALL_LENGTH,
    "tIns?": SMALL_LENGTH,
    "rIns?": SMALL_LENGTH,
    "bIns?": SMALL_LENGTH,
  },
  "a:normAutofit": { "fontScale?": [1000, 100000], "lnSpcReduction?": [0, 13200000] },
  "a:pPr": { ...BULLET_PLACE, "algn?": /^(?:l|ctr|r|just|justLow|dist|thaiDist)$/ },
  "a:spcPct": { val: [0, 13200000] },
  "a:spcPts": { val: [0, 158400] },
  "a:buSzPct": { val: [25000, 400000] },
  "a:buChar": { char: /^.+$/su },
  "a:buAutoNum": { type: /^\w+$/ },
  "a:latin": { typeface: /^/ },
  "a:rPr": FONT_LOOK,
  "a:endParaRPr": FONT_LOOK,
  "a:defRPr": FONT_LOOK,
  "a:gridCol": { w: LENGTH },
  "a:tr": { h: LENGTH },
  "a:tc": { "rowSpan?": [1, 1000], "gridSpan?": [1, 1000], "vMerge?": FLAG, "hMerge?": FLAG },
  "a:tcPr": { "marL?": SMALL_LENGTH, "marR?": SMALL_LENGTH, "marT?": SMALL_LENGTH, "marB?": SMALL_LENGTH },
};

/** The parts that each kind of part must lead to. */
const REQUIRED_LINKS: [RegExp, string[]][] = [
  [/^_rels/, ["officeDocument", "core-properties", "extended-properties"]],
  [/^ppt\/_rels/, ["slideMaster", "theme", "presProps", "viewProps", "tableStyles"]],
  [/^ppt\/slides\//, ["slideLayout"]],
  [/^ppt\/slideLayouts\//, ["slideMaster"]],
  [/^ppt\/slideMasters\//, ["slideLayout", "theme"]],
  [/^ppt\/notesMasters\//, ["theme"]],
  [/^ppt\/notesSlides\//, ["notesMaster", "slide"]],
];

const PICTURE_STARTS: Record<string, string> = { png: "89504e47", jpeg: "ffd8ff", gif: "47494638" };

/** Empty for a sound package. */
export function packageFaults(parts: PackageParts): string[] {
  const documents = new Map<string, Document>();
  const faults: string[] = [];
  for (const [path, bytes] of Object.entries(parts)) {
    if (!/\.(?:xml|rels|svg)$/.test(path)) continue;
    const parsed = new DOMParser().parseFromString(strFromU8(bytes), "application/xml");
    const problem = parsed.querySelector("parsererror")?.textContent;
    if (problem) faults.push(`${path} isn't XML: ${problem.slice(0, 200)}`);
    documents.set(path, parsed);
  }
  faults.push(
    ...contentTypeFaults(parts, documents.get("[Content_Types].xml")),
    ...mediaFaults(parts, documents),
  );
  faults.push(...sharedIdFaults([...documents.values()]));
  for (const [path, parsed] of documents) {
    const partFaults = path.endsWith(".rels")
      ? relationshipFaults(parts, path, parsed)
      : [
          ...orderFaults(parsed),
          ...attributeFaults(parsed),
          ...themeFaults(parsed),
          ...idFaults(parsed),
          ...tableFaults(parsed),
          ...referenceFaults(parsed, documents.get(relationshipsOf(path))),
        ];
    faults.push(...partFaults.map((fault) => `${path}: ${fault}`));
  }
  return faults;
}

function contentTypeFaults(parts: PackageParts, types: Document | undefined): string[] {
  const overrides = new Set(attributes(types, "Override", "PartName"));
  const extensions = new Set(attributes(types, "Default", "Extension"));
  const unknown = Object.keys(parts).filter(
    (path) =>
      path !== "[Content_Types].xml" &&
      !overrides.has(`/${path}`) &&
      (path.endsWith(".xml") || !extensions.has(path.slice(path.lastIndexOf(".") + 1))),
  );
  const missing = [...overrides].filter((name) => !parts[name.slice(1)]);
  return [
    ...unknown.map((path) => `${path} has no content type`),
    ...missing.map((name) => `content type of ${name}, which isn't there`),
  ];
}

const relationshipsOf = (path: string) => path.replace(/([^/]+)$/, "_rels/$1.rels");

function relationshipFaults(parts: PackageParts, path: string, list: Document): string[] {
  const folder = path.replace(/_rels\/[^/]+$/, "");
  const ids = attributes(list, "Relationship", "Id");
  const lost = attributes(list, "Relationship", "Target").filter(
    (target) => !parts[new URL(target, `http://package/${folder}`).pathname.slice(1)],
  );
  const kinds = attributes(list, "Relationship", "Type").map((type) => type.split("/").at(-1));
  const required = REQUIRED_LINKS.find(([pattern]) => pattern.test(path))?.[1] ?? [];
  const missing = required.filter((kind) => !kinds.includes(kind));
  return [
    ...(new Set(ids).size < ids.length ? ["an id occurs twice"] : []),
    ...missing.map((kind) => `lacks a link to its ${kind}`),
    ...lost.map((target) => `leads to ${target}, which isn't there`),
  ];
}

function referenceFaults(parsed: Document, relationships: Document | undefined): string[] {
  const ids = new Set(attributes(relationships, "Relationship", "Id"));
  return [...parsed.querySelectorAll("*")].flatMap((element) =>
    [...element.attributes]
      .filter(({ prefix, value }) => prefix === "r" && !ids.has(value))
      .map(({ name, value }) => `${element.nodeName} ${name}="${value}" leads nowhere`),
  );
}

function orderFaults(parsed: Document): string[] {
  return [...parsed.querySelectorAll("*")].flatMap((element) => {
    const order = CHILD_ORDER[element.nodeName]?.split(" ");
    if (!order) return [];
    let slot = 0;
    for (const child of element.children) {
      const names = (index: number) => order[index]?.replace("*", "").split("|");
      while (slot < order.length && !names(slot).includes(child.localName)) slot++;
      if (slot === order.length) return [`${child.nodeName} is out of place in ${element.nodeName}`];
      if (!order[slot].endsWith("*")) slot++;
    }
    return [];
  });
}

function attributeFaults(parsed: Document): string[] {
  return [...parsed.querySelectorAll("*")].flatMap((element) =>
    Object.entries(ATTRIBUTE_RULES[element.nodeName] ?? {}).flatMap(([key, rule]) => {
      const name = key.replace("?", "");
      const value = element.getAttribute(name);
      if (value === null) return key === name ? [`${element.nodeName} lacks ${name}`] : [];
      return follows(value, rule) ? [] : [`${element.nodeName} ${name}="${value}" isn't allowed`];
    }),
  );
}

function follows(value: string, rule: Rule): boolean {
  if (rule instanceof RegExp) return rule.test(value);
  return /^-?\d+$/.test(value) && Number(value) >= rule[0] && Number(value) <= rule[1];
}

/** A theme has at least three of each kind of style. */
function themeFaults(parsed: Document): string[] {
  return ["fillStyleLst", "lnStyleLst", "effectStyleLst", "bgFillStyleLst"].flatMap((name) =>
    [...parsed.getElementsByTagNameNS("*", name)]
      .filter((list) => list.childElementCount < 3)
      .map(() => `${name} has fewer than three styles`),
  );
}

/** Masters and layouts share one range of ids. */
function sharedIdFaults(documents: readonly Document[]): string[] {
  const ids = documents.flatMap((parsed) => [
    ...attributes(parsed, "sldMasterId", "id"),
    ...attributes(parsed, "sldLayoutId", "id"),
  ]);
  return new Set(ids).size < ids.length ? ["masters and layouts share an id"] : [];
}

/** Pictures are what their names say, and each is used. */
function mediaFaults(parts: PackageParts, documents: ReadonlyMap<string, Document>): string[] {
  const used = new Set(
    [...documents].flatMap(([path, list]) =>
      path.endsWith(".rels")
        ? attributes(list, "Relationship", "Target").map((target) => target.split("/").at(-1))
        : [],
    ),
  );
  return Object.entries(parts)
    .filter(([path]) => path.startsWith("ppt/media/"))
    .flatMap(([path, bytes]) => {
      const start = PICTURE_STARTS[path.slice(path.lastIndexOf(".") + 1)] ?? "";
      const found = Array.from(bytes.subarray(0, 4), (byte) => byte.toString(16).padStart(2, "0")).join("");
      return [
        ...(found.startsWith(start) ? [] : [`${path} is another kind of picture`]),
        ...(used.has(path.split("/").at(-1)) ? [] : [`${path} isn't used`]),
      ];
    });
}

function idFaults(parsed: Document): string[] {
  const ids = attributes(parsed, "cNvPr", "id");
  const repeated = ids.filter((id, i) => ids.indexOf(id) < i || !/^[1-9]\d*$/.test(id));
  return repeated.map((id) => `object id ${id} is repeated or no number`);
}

function tableFaults(parsed: Document): string[] {
  return [...parsed.getElementsByTagName("a:tbl")].flatMap((table) => {
    const columns = table.getElementsByTagName("a:gridCol").length;
    const rows = [...table.getElementsByTagName("a:tr")];
    const isEven = rows.every((row) => row.getElementsByTagName("a:tc").length === columns);
    return isEven ? [] : ["a table row has too many or too few cells"];
  });
}

function attributes(parsed: Document | undefined, element: string, name: string): string[] {
  return [...(parsed?.getElementsByTagNameNS("*", element) ?? [])].map(
    (node) => node.getAttribute(name) ?? "",
  );
}
