// The parts around the slides. What the package builder writes is completed with the deck's colours and notes, and put
// in the order that strict readers of the format need.
import { strFromU8, strToU8 } from "fflate";
import { dropForbiddenCharacters, escapeXml } from "../../base/escapeXml";
import type { Deck, Slide, Theme } from "../../deck/model/schemas";
import { layoutXml, masterXml } from "./masterParts";
import type { PackageParts } from "./pictureParts";
import { toPptxColor } from "./pptxUnits";

/** `notes` has one text for each slide; slides without notes get no notes page. */
export async function finishPackage(
  parts: PackageParts,
  { theme, slides }: Pick<Deck, "theme" | "slides">,
  notes: readonly string[],
  pause: () => Promise<void>,
): Promise<PackageParts> {
  change(parts, "ppt/presentation.xml", (xml) => xml.replace(/<p:notesSz\b[^>]*>/, NOTES_SIZE));
  // Has to come before writeNotes, which copies this theme for the notes master.
  change(parts, "ppt/theme/theme1.xml", (xml) => applyThemeColors(xml, theme));
  // The placeholders written here carry a language too, which the loop below removes, so both
  // masters and layouts have to be finished before it.
  change(parts, "ppt/slideMasters/slideMaster1.xml", (xml) => masterXml(xml, theme, slides));
  change(parts, "ppt/slideLayouts/slideLayout1.xml", layoutXml);
  parts["docProps/app.xml"] = strToU8(programXml(slides, notes));
  // Adds and deletes parts, so it has to run before the content types are listed.
  await writeNotes(parts, notes, pause);
  // The builder's list of types is dropped and written anew at the end, from the parts that are
  // left. Objects keep the order in which keys were added, which puts the new list first.
  const { "[Content_Types].xml": _, ...rest } = parts;
  for (const [path, bytes] of Object.entries(rest)) {
    if (/\.(?:xml|rels|svg)$/.test(path)) rest[path] = strToU8(dropForbiddenCharacters(strFromU8(bytes)));
    // Reads the part again from `rest`, as `bytes` still has the text from before the forbidden
    // characters were dropped.
    if (path.endsWith(".xml")) change(rest, path, dropLanguage);
    await pause();
  }
  return { "[Content_Types].xml": strToU8(contentTypesXml(Object.keys(rest))), ...rest };
}

/**
 * The builder calls all words American English, and PowerPoint then marks each German one as misspelt. Words without a
 * language are checked in that of the user.
 */
const dropLanguage = (xml: string) => xml.replaceAll(' lang="en-US"', "");

/** The file's properties as shown by file managers and PowerPoint. */
function programXml(slides: readonly Slide[], notes: readonly string[]): string {
  const facts = {
    TotalTime: 0,
    Application: "Plovinta",
    PresentationFormat: "Widescreen",
    Slides: slides.length,
    Notes: notes.filter((text) => text).length,
    HiddenSlides: slides.filter(({ hidden }) => hidden).length,
    AppVersion: "16.0000",
  };
  const elements = Object.entries(facts).map(([name, value]) => `<${name}>${value}</${name}>`);
  return (
    '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n' +
    '<Properties xmlns="http://schemas.openxmlformats.org/officeDocument/2006/extended-properties">' +
    `${elements.join("")}</Properties>`
  );
}

/**
 * Replaces the bytes under the path rather than editing them, so two paths can share one array, as
 * the two themes do at first.
 */
function change(parts: PackageParts, path: string, rewrite: (xml: string) => string) {
  parts[path] = strToU8(rewrite(strFromU8(parts[path])));
}

/** So that content added in PowerPoint has the deck's colours too. */
function applyThemeColors(xml: string, { colors }: Theme): string {
  // Fewer than six series colours are repeated: with four, accent5 gets the first and accent6 the
  // second.
  const accents = Array.from({ length: 6 }, (_, i) => [
    `accent${i + 1}`,
    colors.series[i % colors.series.length],
  ]);
  // The format prescribes this order of the slots: dark and light pairs, accents, then links.
  const slots = [
    ["dk1", colors.text],
    ["lt1", colors.background],
    ["dk2", colors.muted],
    ["lt2", colors.rule],
    ...accents,
    ["hlink", colors.accent],
    ["folHlink", colors.muted],
  ];
  const scheme = slots.map(([slot, color]) => {
    // A colour that can't be converted becomes white in the light slots and black in the others,
    // so that text and background still differ if both fail.
    const value = toPptxColor(color)?.color ?? (slot.startsWith("lt") ? "FFFFFF" : "000000");
    return `<a:${slot}><a:srgbClr val="${value}"/></a:${slot}>`;
  });
  return xml.replace(
    /<a:clrScheme\b.*?<\/a:clrScheme>/s,
    `<a:clrScheme name="Plovinta">${scheme.join("")}</a:clrScheme>`,
  );
}

/** The size of the page on which the notes master has its boxes. */
const NOTES_SIZE = '<p:notesSz cx="6858000" cy="9144000"/>';
const NOTES_MASTER = "ppt/notesMasters/notesMaster1.xml";

/**
 * Expects the builder to have made a notes page for every slide, numbered like the slides from 1.
 * Pages with a text are filled, the others are removed.
 */
async function writeNotes(parts: PackageParts, notes: readonly string[], pause: () => Promise<void>) {
  for (const [i, text] of notes.entries()) {
    await pause();
    const path = `ppt/notesSlides/notesSlide${i + 1}.xml`;
    if (text) {
      change(parts, path, (xml) => writeNotesText(xml, text));
      continue;
    }
    // The page, its own relationships and the slide's link to it have to go together; a link that
    // stays would lead to a part that isn't there.
    delete parts[path];
    delete parts[`ppt/notesSlides/_rels/notesSlide${i + 1}.xml.rels`];
    change(parts, `ppt/slides/_rels/slide${i + 1}.xml.rels`, (xml) => dropRelationship(xml, "notesSlide"));
  }
  const hasNotes = notes.some((text) => text);
  // The list of notes masters has to follow directly after that of the slide masters. It's cut out
  // wherever it is and put back there, or left out if no slide has notes, since its relationship
  // is then dropped below.
  change(parts, "ppt/presentation.xml", (xml) => {
    const [list = ""] = /<p:notesMasterIdLst>.*?<\/p:notesMasterIdLst>/s.exec(xml) ?? [];
    const rest = xml.replace(list, "");
    return hasNotes ? rest.replace("</p:sldMasterIdLst>", `</p:sldMasterIdLst>${list}`) : rest;
  });
  if (hasNotes) {
    // Every master has a theme of its own.
    parts["ppt/theme/theme2.xml"] = parts["ppt/theme/theme1.xml"];
    // Without this the notes master would go on using the slide master's theme, and the copy would
    // belong to nothing.
    change(parts, "ppt/notesMasters/_rels/notesMaster1.xml.rels", (xml) =>
      xml.replace("theme1.xml", "theme2.xml"),
    );
  } else {
    delete parts[NOTES_MASTER];
    delete parts["ppt/notesMasters/_rels/notesMaster1.xml.rels"];
    // Matches the removal of the list from the presentation above: neither may refer to the
    // deleted master.
    change(parts, "ppt/_rels/presentation.xml.rels", (xml) => dropRelationship(xml, "notesMaster"));
  }
}

/** One paragraph for each line. */
function writeNotesText(xml: string, text: string): string {
  // Lines may end as on Windows or Unix. A text with an empty line between two others gives three
  // paragraphs, the middle one without a run.
  const paragraphs = text
    .split(/\r?\n/)
    .map((line) =>
      line
        ? `<a:p><a:r><a:rPr lang="en-US"/><a:t>${escapeXml(line)}</a:t></a:r></a:p>`
        : '<a:p><a:endParaRPr lang="en-US"/></a:p>',
    )
    .join("");
  // Keeps the body placeholder up to its list style and replaces the paragraphs after it. The
  // replacement is a function because in a string, a "$1" or "$&" within the notes would be read
  // as a pattern.
  return xml.replace(
    /(<p:ph type="body".*?<a:lstStyle\/>).*?(<\/p:txBody>)/s,
    (_, start, end) => start + paragraphs + end,
  );
}

/**
 * The quote after the type makes it match to its end, so a longer type that begins alike is kept.
 * All relationships of the type go.
 */
function dropRelationship(xml: string, type: string): string {
  return xml.replace(new RegExp(`<Relationship\\b[^>]*/relationships/${type}"[^>]*/>`, "g"), "");
}

/**
 * Types by extension, for parts that need no more exact one. A picture file with an extension that
 * isn't listed here would be left without a type.
 */
const EXTENSION_TYPES: Record<string, string> = {
  rels: "application/vnd.openxmlformats-package.relationships+xml",
  xml: "application/xml",
  png: "image/png",
  jpeg: "image/jpeg",
  gif: "image/gif",
  svg: "image/svg+xml",
};

const PRESENTATION = "application/vnd.openxmlformats-officedocument.presentationml";
/**
 * The first matching pattern counts. As [^/]+ doesn't cross folders, files in the _rels folders
 * aren't matched and keep the type of their extension. A new kind of XML part needs an entry here,
 * or packageFaults reports it.
 */
const PART_TYPES: [RegExp, string][] = [
  [/^ppt\/presentation\.xml$/, `${PRESENTATION}.presentation.main+xml`],
  [/^ppt\/slideMasters\/[^/]+\.xml$/, `${PRESENTATION}.slideMaster+xml`],
  [/^ppt\/slideLayouts\/[^/]+\.xml$/, `${PRESENTATION}.slideLayout+xml`],
  [/^ppt\/slides\/[^/]+\.xml$/, `${PRESENTATION}.slide+xml`],
  [/^ppt\/notesMasters\/[^/]+\.xml$/, `${PRESENTATION}.notesMaster+xml`],
  [/^ppt\/notesSlides\/[^/]+\.xml$/, `${PRESENTATION}.notesSlide+xml`],
  [/^ppt\/presProps\.xml$/, `${PRESENTATION}.presProps+xml`],
  [/^ppt\/viewProps\.xml$/, `${PRESENTATION}.viewProps+xml`],
  [/^ppt\/tableStyles\.xml$/, `${PRESENTATION}.tableStyles+xml`],
  [/^ppt\/theme\/[^/]+\.xml$/, "application/vnd.openxmlformats-officedocument.theme+xml"],
  [/^docProps\/core\.xml$/, "application/vnd.openxmlformats-package.core-properties+xml"],
  [/^docProps\/app\.xml$/, "application/vnd.openxmlformats-officedocument.extended-properties+xml"],
];

/** Lists the type of every existing part, and of no other. */
function contentTypesXml(paths: readonly string[]): string {
  // Only extensions that occur get a Default. For ppt/media/picture1.png that is png; for
  // _rels/.rels it's rels, as the text after the last dot counts.
  const extensions = new Set(paths.map((path) => path.slice(path.lastIndexOf(".") + 1)));
  const defaults = Object.entries(EXTENSION_TYPES)
    .filter(([extension]) => extensions.has(extension))
    .map(([extension, type]) => `<Default Extension="${extension}" ContentType="${type}"/>`);
  const overrides = paths.flatMap((path) => {
    const type = PART_TYPES.find(([pattern]) => pattern.test(path))?.[1];
    return type ? [`<Override PartName="/${path}" ContentType="${type}"/>`] : [];
  });
  return (
    '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n' +
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
    `${defaults.join("")}${overrides.join("")}</Types>`
  );
}
