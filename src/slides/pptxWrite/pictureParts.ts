// Adds picture files to a .pptx package and links the slides' pictures to them.
import { strFromU8, strToU8 } from "fflate";
import type { PictureEntry, SlideSheet } from "./exportRecords";
import type { PictureFile } from "./pictureFiles";

/** The parts of a package by path. */
export type PackageParts = Record<string, Uint8Array>;

const IMAGE_RELATIONSHIP = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/image";
const SVG_EXTENSION = "{96DAC541-7B7A-43D3-8B79-37D633B846F1}";
const SVG_NAMESPACE = "http://schemas.microsoft.com/office/drawing/2016/SVG/main";

/** Returns a slide's XML with its pictures. `stored` has the files that are in the package already. */
export function attachPictures(
  parts: PackageParts,
  xml: string,
  { number, pictures, isWireframe }: SlideSheet,
  stored: Map<PictureFile, string>,
): string {
  const listPath = `ppt/slides/_rels/slide${number}.xml.rels`;
  // Removes the tiny placeholder pictures that the package builder was given.
  const list = strFromU8(parts[listPath]).replace(
    /<Relationship\b[^>]*Target="\.\.\/media\/([^"]*)"[^>]*\/>/g,
    (_, name: string) => {
      delete parts[`ppt/media/${name}`];
      return "";
    },
  );
  const relationships: string[] = [];
  const relate = (id: string, file: string) => {
    relationships.push(`<Relationship Id="${id}" Type="${IMAGE_RELATIONSHIP}" Target="../media/${file}"/>`);
    return id;
  };
  const effects = isWireframe ? '<a:alphaModFix amt="50000"/><a:grayscl/>' : "";
  let result = xml;
  for (const picture of pictures) {
    const { name, svg, file } = picture;
    const id = `rId${name.replace(/\W/g, "")}`;
    let drawing = "";
    if (svg) {
      // Pictures of the same name occur on every slide.
      const svgFile = `${name}-${number}.svg`;
      parts[`ppt/media/${svgFile}`] = strToU8(svg);
      drawing =
        `<a:extLst><a:ext uri="${SVG_EXTENSION}"><asvg:svgBlip xmlns:asvg="${SVG_NAMESPACE}" ` +
        `r:embed="${relate(`${id}svg`, svgFile)}"/></a:ext></a:extLst>`;
    }
    const blip = `<a:blip r:embed="${relate(id, storeFile(parts, file, stored))}">${effects}${drawing}</a:blip>`;
    result = placeFill(result, name, `${blip}${cropXml(picture)}<a:stretch><a:fillRect/></a:stretch>`);
  }
  parts[listPath] = strToU8(list.replace("</Relationships>", `${relationships.join("")}</Relationships>`));
  return result;
}

function storeFile(parts: PackageParts, file: PictureFile, stored: Map<PictureFile, string>): string {
  let name = stored.get(file);
  if (!name) {
    name = `picture${stored.size + 1}.${file.extension}`;
    stored.set(file, name);
    parts[`ppt/media/${name}`] = file.bytes;
  }
  return name;
}

/** Cuts off what a picture has too much of, half on each side, so that it covers its box undistorted. */
function cropXml({ file, cover }: PictureEntry): string {
  if (!cover) return "";
  const { w, h } = cover;
  const scale = Math.max(w / file.width, h / file.height);
  const across = Math.round((1 - w / (file.width * scale)) * 50000);
  const down = Math.round((1 - h / (file.height * scale)) * 50000);
  return across || down ? `<a:srcRect l="${across}" t="${down}" r="${across}" b="${down}"/>` : "";
}

/** Stands for the fill of a shape until its picture is part of the package. */
export function pictureFillMark(name: string): string {
  return `<a:blipFill name="${name}"/>`;
}

/** The fill of the picture, or of the shape, that has this name. */
function placeFill(xml: string, name: string, content: string): string {
  const mark = pictureFillMark(name);
  const markedAt = xml.indexOf(mark);
  if (markedAt >= 0) {
    const fill = `<a:blipFill dpi="0" rotWithShape="1">${content}</a:blipFill>`;
    return xml.slice(0, markedAt) + fill + xml.slice(markedAt + mark.length);
  }
  const [open, close] = ["<p:blipFill>", "</p:blipFill>"];
  const pictureAt = xml.indexOf(` name="${name}"`);
  const start = xml.indexOf(open, pictureAt);
  if (pictureAt < 0 || start < 0) return xml;
  return xml.slice(0, start + open.length) + content + xml.slice(xml.indexOf(close, start));
}
