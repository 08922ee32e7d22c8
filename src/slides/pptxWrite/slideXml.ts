// Rewrites of a slide's finished XML. They add what the package builder can't express, and correct what strict readers
// of the format reject. All of them rely on the exact form in which the builder writes.
import { escapeXml } from "../../base/escapeXml";
import {
  type BulletLook,
  CAPITALS_MARK,
  PAGE_MARK,
  type ShapeEntry,
  type SlideSheet,
  type TableEntry,
} from "./exportRecords";
import { pointsToEmu } from "./pptxUnits";

/** Required by the file format. Fields of the same kind may share it. */
const PAGE_FIELD_ID = "{6F1D2B0A-5C3E-4B7A-9E21-8A4D0C7B6E35}";

export function finishSlideXml(
  xml: string,
  { shapes, bulletLooks, tables, isWireframe }: SlideSheet,
): string {
  const single = dropRepeatedParagraphProperties(xml);
  const bulleted = applyBulletLooks(single, bulletLooks);
  const shaped = applyTableEntries(applyShapeEntries(bulleted, shapes), tables);
  const finished = markTitle(fillMergedCells(finishRuns(sizeLineBreaks(nameThemeFonts(shaped)))), shapes);
  return isWireframe ? greyColors(finished) : finished;
}

/** Replaces the private characters that mark bullets by the real bullets and their indents. */
export function applyBulletLooks(xml: string, looks: ReadonlyMap<string, BulletLook>): string {
  const byCode = new Map(Array.from(looks.values(), (look) => [look.code, look]));
  const pattern =
    /(<a:pPr\b[^>]*?) marL="\d+" indent="-?\d+"([^>]*>(?:(?!<\/a:pPr>).)*?)<a:buSzPct val="100000"\/><a:buChar char="&#x([0-9A-F]{4});"\/>/gs;
  return xml.replace(pattern, (match, start: string, rest: string, code: string) => {
    const look = byCode.get(code);
    if (!look) return match;
    const indent = look.hang ? -pointsToEmu(look.hang) : 0;
    return `${start} marL="${pointsToEmu(look.marL)}" indent="${indent}"${rest}${look.xml}`;
  });
}

/** Gives each shape its geometry, fill, outline and effects, and shrunk text its scale. */
function applyShapeEntries(xml: string, shapes: ReadonlyMap<string, ShapeEntry>): string {
  return xml.replace(/<p:sp>.*?<\/p:sp>/gs, (object) => {
    const entry = shapes.get(/ name="([^"]*)"/.exec(object)?.[1] ?? "");
    if (!entry) return object;
    const shaped = object.replace(/(<\/a:xfrm>).*?(<\/p:spPr>)/s, (_, start, end) => {
      return start + entry.properties + end;
    });
    const { fontScale = 1 } = entry;
    if (fontScale >= 1) return shaped;
    // In steps of 2.5 percent, as PowerPoint writes them.
    return shaped.replace(
      "<a:normAutofit/>",
      `<a:normAutofit fontScale="${Math.round(fontScale * 40) * 2500}"/>`,
    );
  });
}

/**
 * The builder loses tables that begin left of the slide or above it. Screen readers announce the cells of a header row.
 */
function applyTableEntries(xml: string, tables: ReadonlyMap<string, TableEntry>): string {
  return xml.replace(/<p:graphicFrame>.*?<a:tblPr\/>/gs, (start) => {
    const entry = tables.get(/ name="([^"]*)"/.exec(start)?.[1] ?? "");
    if (!entry) return start;
    const placed = start.replace(
      /<a:off\b[^>]*>/,
      `<a:off x="${pointsToEmu(entry.x)}" y="${pointsToEmu(entry.y)}"/>`,
    );
    return entry.hasHeader ? placed.replace("<a:tblPr/>", '<a:tblPr firstRow="1"/>') : placed;
  });
}

/** The builder repeats a paragraph's properties before each run; only the first may stay. */
function dropRepeatedParagraphProperties(xml: string): string {
  return xml.replace(/<a:p>.*?<\/a:p>/gs, (paragraph) => {
    let count = 0;
    return paragraph.replace(/<a:pPr\b[^>]*?(?:\/>|>.*?<\/a:pPr>)/gs, (properties) =>
      count++ === 0 ? properties : "",
    );
  });
}

/** Without the size of its text, a line break is as high as a line of 18 points. */
function sizeLineBreaks(xml: string): string {
  return xml.replace(
    /<a:br\/>(?=(?:<a:br\/>)*(?:<a:r>(<a:rPr\b.*?<\/a:rPr>)|<a:endParaRPr\b([^>]*?)\/?>))/gs,
    (_, run: string | undefined, end: string | undefined) => `<a:br>${run ?? `<a:rPr${end}/>`}</a:br>`,
  );
}

/** Turns the marks in texts into the format "all caps" and into page number fields, which PowerPoint keeps up to date. */
function finishRuns(xml: string): string {
  return xml.replace(
    /<a:r>(<a:rPr\b.*?)<a:t>([^<]*)<\/a:t><\/a:r>/gs,
    (run, look: string, marked: string) => {
      if (!marked.includes(CAPITALS_MARK) && !marked.includes(PAGE_MARK)) return run;
      const content = marked.replace(CAPITALS_MARK, "");
      const shown = content === marked ? look : look.replace("<a:rPr", '<a:rPr cap="all"');
      const pieces = content.split(PAGE_MARK).map((text, i) => {
        if (i % 2 === 1)
          return `<a:fld id="${PAGE_FIELD_ID}" type="slidenum">${shown}<a:t>${text}</a:t></a:fld>`;
        // An empty run would make its line as high as one of 18 points.
        return text ? `<a:r>${shown}<a:t>${text}</a:t></a:r>` : "";
      });
      return pieces.join("");
    },
  );
}

/** The theme names its heading font apart for East Asian and complex scripts. */
function nameThemeFonts(xml: string): string {
  return xml
    .replaceAll('<a:ea typeface="+mj-lt"', '<a:ea typeface="+mj-ea"')
    .replaceAll('<a:cs typeface="+mj-lt"', '<a:cs typeface="+mj-cs"');
}

/** Cells under a spanning cell get its borders and fill, and the text body that some readers expect. */
function fillMergedCells(xml: string): string {
  return xml.replace(/<a:tbl>.*?<\/a:tbl>/gs, (table) => {
    let above: string[] = [];
    return table.replace(/(<a:tr\b[^>]*>)(.*?)<\/a:tr>/gs, (_, start: string, content: string) => {
      const properties: string[] = [];
      const cells = content.match(/<a:tc\b.*?<\/a:tc>/gs) ?? [];
      const filled = cells.map((cell, column) => {
        const isUnder = / vMerge="1"/.test(cell);
        const isBeside = / hMerge="1"/.test(cell);
        const own = /<a:tcPr\b.*$/s.exec(cell)?.[0].replace("</a:tc>", "") ?? "<a:tcPr/>";
        properties[column] = isUnder ? above[column] : isBeside ? properties[column - 1] : own;
        if (!isUnder && !isBeside) return cell;
        const tag = cell.slice(0, cell.indexOf(">") + 1);
        const body = '<a:txBody><a:bodyPr/><a:lstStyle/><a:p><a:endParaRPr lang="en-US"/></a:p></a:txBody>';
        return `${tag}${body}${properties[column]}</a:tc>`;
      });
      above = properties;
      return `${start}${filled.join("")}</a:tr>`;
    });
  });
}

/** Makes the slide's first title the one that PowerPoint looks for. */
function markTitle(xml: string, shapes: ReadonlyMap<string, ShapeEntry>): string {
  const [name] = [...shapes].find(([, { isTitle }]) => isTitle) ?? [];
  const at = name ? xml.indexOf(` name="${name}"`) : -1;
  if (at < 0) return xml;
  const end = xml.indexOf("</p:sp>", at);
  const title = xml
    .slice(at, end)
    .replace(
      '<p:cNvSpPr txBox="1"/><p:nvPr></p:nvPr>',
      '<p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph type="title"/></p:nvPr>',
    )
    // Text that isn't bold would otherwise take that from the master.
    .replace(/<a:rPr\b(?![^>]* b=)/g, '<a:rPr b="0"');
  return xml.slice(0, at) + title + xml.slice(end);
}

/** Last of all: the names that users see, and ids. The builder gives some ids twice. */
export function nameObjects(xml: string, names: ReadonlyMap<string, string>): string {
  let id = 0;
  // Removes the builder's default description of pictures.
  return xml
    .replaceAll(' descr="preencoded.png"', "")
    .replace(/<p:cNvPr id="[^"]*" name="([^"]*)"/g, (_, key: string) => {
      return `<p:cNvPr id="${++id}" name="${escapeXml(names.get(key) ?? key)}"`;
    });
}

/** Every colour as bright as before. */
function greyColors(xml: string): string {
  return xml.replace(/<a:srgbClr val="(..)(..)(..)"/g, (_, ...digits: string[]) => {
    const [red, green, blue] = digits.slice(0, 3).map((pair) => Number.parseInt(pair, 16));
    const grey = Math.round(0.2126 * red + 0.7152 * green + 0.0722 * blue);
    return `<a:srgbClr val="${grey.toString(16).toUpperCase().padStart(2, "0").repeat(3)}"`;
  });
}
