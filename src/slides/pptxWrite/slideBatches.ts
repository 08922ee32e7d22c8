// The package builder writes all slides of a presentation without a pause, which blocks the page. So a long deck is
// written as several short presentations, whose slides are then moved into the first.
import { strFromU8, strToU8 } from "fflate";
import { openZip } from "../pptxRead/zipArchive";
import type { PackageParts } from "./pictureParts";

export const BATCH_SIZE = 8;

const SLIDE_RELATIONSHIP = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/slide";

/** Adds a batch's slides behind the `before` slides that `parts` has. Of the first batch, every part is taken. */
export function addBatch(parts: PackageParts, file: Uint8Array, before: number) {
  const archive = openZip(file, (path) => !path.endsWith("/"));
  if (before === 0) {
    for (const path of archive.sizes.keys()) parts[path] = archive.read(path)!;
    return;
  }
  const numbers: number[] = [];
  for (const path of archive.sizes.keys()) {
    const [, folder, number, end] = /^(ppt\/(?:slides|notesSlides)\/.*?)(\d+)(\.xml.*)$/.exec(path) ?? [];
    if (!folder) continue;
    const xml = strFromU8(archive.read(path)!);
    parts[`${folder}${Number(number) + before}${end}`] = strToU8(
      end === ".xml" ? xml : moveLinks(xml, before),
    );
    if (folder === "ppt/slides/slide" && end === ".xml") numbers.push(Number(number) + before);
  }
  numbers.sort((a, b) => a - b);
  const ids = numbers.map((number) => `<p:sldId id="${255 + number}" r:id="rIdSlide${number}"/>`);
  insertBefore(parts, "ppt/presentation.xml", "</p:sldIdLst>", ids.join(""));
  const links = numbers.map((number) => {
    const target = `slides/slide${number}.xml`;
    return `<Relationship Id="rIdSlide${number}" Type="${SLIDE_RELATIONSHIP}" Target="${target}"/>`;
  });
  insertBefore(parts, "ppt/_rels/presentation.xml.rels", "</Relationships>", links.join(""));
}

/** Slides and their notes lead to each other by number. */
function moveLinks(xml: string, by: number): string {
  return xml.replace(
    /(Target="\.\.\/(?:slides\/slide|notesSlides\/notesSlide))(\d+)/g,
    (_, start: string, number: string) => `${start}${Number(number) + by}`,
  );
}

function insertBefore(parts: PackageParts, path: string, mark: string, content: string) {
  parts[path] = strToU8(strFromU8(parts[path]).replace(mark, content + mark));
}
