// What makes PowerPoint offer to repair a file. Tests hold exported packages to these rules.
import { strFromU8 } from "fflate";
import type { PackageParts } from "./pictureParts";

/**
 * In these lists a space separates the slots, a bar separates alternatives for one slot, and a
 * star lets a slot be filled repeatedly. All fills share one slot, so two fills in the same
 * element are a fault.
 */
const FILL = "noFill|solidFill|gradFill|blipFill|pattFill|grpFill";
const LINE = `${FILL} prstDash|custDash round|bevel|miter headEnd tailEnd extLst`;
const TEXT_BODY = "bodyPr lstStyle p*";
const PARAGRAPH =
  "lnSpc spcBef spcAft buClrTx|buClr buSzTx|buSzPct|buSzPts buFontTx|buFont buNone|buAutoNum|buChar|buBlip tabLst defRPr extLst";
const RUN = `ln ${FILL} effectLst|effectDag highlight uLnTx|uLn uFillTx|uFill latin ea cs sym hlinkClick hlinkMouseOver rtl extLst`;

/** The children of each element in the order that the schema asks for: once, or as often as needed with a star. */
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
  "a:tr": "tc* extLst",
  "a:tc": "txBody tcPr extLst",
  "a:tcPr": `lnL lnR lnT lnB lnTlToBr lnBlToTr cell3D ${FILL} headers extLst`,
  "a:blip": "alphaModFix|grayscl|lum|duotone* extLst",
  "a:blipFill": "blip srcRect tile|stretch",
  "p:blipFill": "blip srcRect tile|stretch",
  "a:gradFill": "gsLst lin|path tileRect",
  "a:custGeom": "avLst gdLst ahLst cxnLst rect pathLst",
  "a:theme": "themeElements objectDefaults extraClrSchemeLst custClrLst extLst",
};
// The nine list levels take the same children as a:pPr.
for (let level = 1; level <= 9; level++) CHILD_ORDER[`a:lvl${level}pPr`] = PARAGRAPH;

/** Empty for a sound package. */
export function packageFaults(parts: PackageParts): string[] {
  // All parts are parsed before any is checked, because the references of a part are compared with
  // its relationships, which are another part.
  const documents = new Map<string, Document>();
  const faults: string[] = [];
  for (const [path, bytes] of Object.entries(parts)) {
    if (!/\.(?:xml|rels|svg)$/.test(path)) continue;
    // The parser doesn't throw on malformed XML but returns a document with a parsererror element.
    const parsed = new DOMParser().parseFromString(strFromU8(bytes), "application/xml");
    const problem = parsed.querySelector("parsererror")?.textContent;
    if (problem) faults.push(`${path} isn't XML: ${problem.slice(0, 200)}`);
    documents.set(path, parsed);
  }
  // Without a list of content types, all other parts are reported as having none.
  faults.push(...contentTypeFaults(parts, documents.get("[Content_Types].xml")));
  for (const [path, parsed] of documents) {
    const partFaults = path.endsWith(".rels")
      ? relationshipFaults(parts, path, parsed)
      : [
          ...orderFaults(parsed),
          ...idFaults(parsed),
          ...tableFaults(parsed),
          ...referenceFaults(parsed, documents.get(relationshipsOf(path))),
        ];
    faults.push(...partFaults.map((fault) => `${path}: ${fault}`));
  }
  return faults;
}

/**
 * Parts ending in .xml need an Override of their own, even if there is a Default for xml, since
 * that doesn't say what kind of part they are. For others, such as ppt/media/picture1.png, a
 * Default for the extension is enough.
 */
function contentTypeFaults(parts: PackageParts, types: Document | undefined): string[] {
  const overrides = new Set(attributes(types, "Override", "PartName"));
  const extensions = new Set(attributes(types, "Default", "Extension"));
  const unknown = Object.keys(parts).filter(
    (path) =>
      path !== "[Content_Types].xml" &&
      !overrides.has(`/${path}`) &&
      (path.endsWith(".xml") || !extensions.has(path.slice(path.lastIndexOf(".") + 1))),
  );
  // Part names in the list begin with a slash, the keys of `parts` don't.
  const missing = [...overrides].filter((name) => !parts[name.slice(1)]);
  return [
    ...unknown.map((path) => `${path} has no content type`),
    ...missing.map((name) => `content type of ${name}, which isn't there`),
  ];
}

/**
 * Turns ppt/slides/slide1.xml into ppt/slides/_rels/slide1.xml.rels.
 */
const relationshipsOf = (path: string) => path.replace(/([^/]+)$/, "_rels/$1.rels");

function relationshipFaults(parts: PackageParts, path: string, list: Document): string[] {
  // Targets are relative to the folder of the part that owns the list, not to _rels: for
  // ppt/slides/_rels/slide1.xml.rels that is ppt/slides/.
  const folder = path.replace(/_rels\/[^/]+$/, "");
  const ids = attributes(list, "Relationship", "Id");
  // The URL class resolves the dots, and its host is a mere base: from ppt/slides/,
  // ../media/picture1.png becomes /ppt/media/picture1.png, which without the slash is a key of
  // `parts`.
  const lost = attributes(list, "Relationship", "Target").filter(
    (target) => !parts[new URL(target, `http://package/${folder}`).pathname.slice(1)],
  );
  return [
    ...(new Set(ids).size < ids.length ? ["an id occurs twice"] : []),
    ...lost.map((target) => `leads to ${target}, which isn't there`),
  ];
}

/**
 * Attributes with the prefix r hold relationship ids. In a part without a list of relationships,
 * each of them is a fault.
 */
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
    // Elements that CHILD_ORDER doesn't name aren't checked. Its keys have the prefix, the names
    // in its values don't.
    const order = CHILD_ORDER[element.nodeName]?.split(" ");
    if (!order) return [];
    // The slot only moves forward. In a:r, with "rPr t", a leading t skips slot 0 and fills slot
    // 1; an rPr after it finds no slot left and is out of place. Skipped slots count as omitted
    // children, so a missing child isn't reported.
    let slot = 0;
    for (const child of element.children) {
      const names = (index: number) => order[index]?.replace("*", "").split("|");
      while (slot < order.length && !names(slot).includes(child.localName)) slot++;
      // Ends the check of this element, so only its first misplaced child is named.
      if (slot === order.length) return [`${child.nodeName} is out of place in ${element.nodeName}`];
      // A slot with a star stays open for the next child; another is used up, so a second child of
      // that kind is a fault.
      if (!order[slot].endsWith("*")) slot++;
    }
    return [];
  });
}

function idFaults(parsed: Document): string[] {
  const ids = attributes(parsed, "cNvPr", "id");
  // The first use of an id passes and each later one is reported. Zero, leading zeros and a
  // missing id fail the pattern.
  const repeated = ids.filter((id, i) => ids.indexOf(id) < i || !/^[1-9]\d*$/.test(id));
  return repeated.map((id) => `object id ${id} is repeated or no number`);
}

function tableFaults(parsed: Document): string[] {
  return [...parsed.getElementsByTagName("a:tbl")].flatMap((table) => {
    // Cells are counted as elements, so one that is covered by a merged neighbour still has to be
    // there.
    const columns = table.getElementsByTagName("a:gridCol").length;
    const rows = [...table.getElementsByTagName("a:tr")];
    const isEven = rows.every((row) => row.getElementsByTagName("a:tc").length === columns);
    return isEven ? [] : ["a table row has too many or too few cells"];
  });
}

/**
 * Finds elements by local name in any namespace. The result has one entry for each element, empty
 * where the attribute is missing, so that callers can count repeats. Without a document it's
 * empty.
 */
function attributes(parsed: Document | undefined, element: string, name: string): string[] {
  return [...(parsed?.getElementsByTagNameNS("*", element) ?? [])].map(
    (node) => node.getAttribute(name) ?? "",
  );
}
