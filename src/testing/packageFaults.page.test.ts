import { strFromU8, strToU8, unzipSync } from "fflate";
import { expect, test } from "vitest";
import { newDeck, newSlide } from "../deck/model/factories";
import { exportPptx } from "../slides/pptxWrite/exportPptx";
import type { PackageParts } from "../slides/pptxWrite/pictureParts";
import { packageFaults } from "./packageFaults";

async function soundPackage(): Promise<PackageParts> {
  const frame = { id: "e", x: 72, y: 72, w: 144, h: 72 };
  const slide = newSlide({
    elements: [{ ...frame, kind: "text", role: "body", text: "Words", style: {} }],
    notes: "Notes",
  });
  return unzipSync(await exportPptx(newDeck({ slides: [slide] }), { chartPng: async () => "" }));
}

const SLIDE = "ppt/slides/slide1.xml";
const LINKS = "ppt/slides/_rels/slide1.xml.rels";

test.each<[string, string, RegExp, string]>([
  ["p:spPr is out of place in p:sp", SLIDE, /(<p:spPr>.*<\/p:spPr>)(<p:txBody>.*<\/p:txBody>)/s, "$2$1"],
  ['a:rPr sz="1e9" isn\'t allowed', SLIDE, /sz="\d+"/, 'sz="1e9"'],
  ['a:off x="-27273042329601" isn\'t allowed', SLIDE, /x="914400"/, 'x="-27273042329601"'],
  ["a:off lacks x", SLIDE, /<a:off x="\d+"/, "<a:off"],
  ["object id 1 is repeated", SLIDE, /<p:cNvPr id="2"/, '<p:cNvPr id="1"'],
  ["lacks a link to its slideLayout", LINKS, /<Relationship [^>]*slideLayout[^>]*>/, ""],
  ["fewer than three styles", "ppt/theme/theme1.xml", /(<a:lnStyleLst>).*(<\/a:lnStyleLst>)/s, "$1$2"],
])("a file has a fault: %s", async (fault, path, pattern, replacement) => {
  const parts = await soundPackage();
  expect(packageFaults(parts)).toEqual([]);
  parts[path] = strToU8(strFromU8(parts[path]).replace(pattern, replacement));
  expect(packageFaults(parts).join("\n")).toContain(fault);
});
