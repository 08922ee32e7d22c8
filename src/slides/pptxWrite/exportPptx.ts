// Writes a deck as a PowerPoint file. The package builder lays out the presentation; what it can't express, or
// writes in a way that strict readers refuse, is rewritten in the finished package.
import { strFromU8, strToU8 } from "fflate";
import type PptxGenJS from "pptxgenjs";
import { createPause } from "../../base/pause";
import {
  type Deck,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  type Theme,
} from "../../deck/model/schemas";
import { fillPageTokens } from "../render/pageTokens";
import { PAGE_MARK, type SlideSheet } from "./exportRecords";
import { groupObjects } from "./groupObjects";
import { finishPackage } from "./packageParts";
import { createPictureMemory, type PictureFile } from "./pictureFiles";
import { attachPictures, type PackageParts } from "./pictureParts";
import { exportFont, exportTypeface, pointsToInches, toPptxColor } from "./pptxUnits";
import { addBatch, BATCH_SIZE } from "./slideBatches";
import { finishSlideXml, nameObjects } from "./slideXml";
import { type PictureSources, writeChart, writeIcon, writeImage } from "./writePictures";
import { writePlaceholder, writeShape } from "./writeShape";
import { writeTable } from "./writeTable";
import { writeTextElement } from "./writeText";
import { zipPackage } from "./zipPackage";

export { exportFont } from "./pptxUnits";

/**
 * The inherited sources are handed on to the writers of charts and icons.
 */
export interface PptxExportOptions extends PictureSources {
  /** Adds open review notes to the speaker notes. */
  stickersAsNotes?: boolean;
}

/**
 * Used twice in startPresentation: the builder selects a layout by the name it was defined with.
 */
const LAYOUT_NAME = "PLOVINTA_16x9";

/** Resolves to the file's bytes. Rejects when a picture, chart or icon can't be loaded. */
export async function exportPptx(deck: Deck, options: PptxExportOptions): Promise<Uint8Array> {
  // Loaded on the first export. The import at the top is only a type and adds nothing to the
  // bundle.
  const { default: PptxGenJS } = await import("pptxgenjs");
  const { theme } = deck;
  const parts: PackageParts = {};
  const pause = createPause();
  // Picture memory and bullet looks are shared by all slides of this export but created anew for
  // each call, so exports running at once stay apart.
  const rememberPicture = createPictureMemory();
  const bulletLooks: SlideSheet["bulletLooks"] = new Map();
  const sheets: SlideSheet[] = [];
  let presentation = startPresentation(new PptxGenJS(), deck);
  let batchStart = 0;
  // Moves the builder's slides into the common parts. batchStart tells addBatch where they belong
  // in the deck, so it may only change afterwards.
  const endBatch = async () => {
    const file = await presentation.write({ outputType: "uint8array" });
    addBatch(parts, file as Uint8Array, batchStart);
    await pause();
  };
  for (const [i, original] of deck.slides.entries()) {
    // Checked before the slide is added, so a builder never holds more than BATCH_SIZE slides.
    if (i === batchStart + BATCH_SIZE) {
      await endBatch();
      presentation = startPresentation(new PptxGenJS(), deck);
      batchStart = i;
    }
    // The marks let a later step find the number within the text. The third slide gets a 3 between
    // two of them.
    const page = `${PAGE_MARK}${i + 1}${PAGE_MARK}`;
    const { elements, background, hidden, status } = fillPageTokens(original, page, deck.slides.length);
    const slide = presentation.addSlide();
    // The slide's own colour wins over the theme's. One that can't be converted becomes white.
    slide.background = { color: toPptxColor(background ?? theme.colors.background)?.color ?? "FFFFFF" };
    slide.hidden = hidden === true;
    // Names, groups and entries start empty for each slide, since object names are unique only
    // within one.
    const sheet: SlideSheet = {
      slide,
      original,
      number: i + 1,
      theme,
      isWireframe: status === "wireframe",
      names: new Map(),
      groups: new Map(),
      shapes: new Map(),
      tables: new Map(),
      pictures: [],
      bulletLooks,
      rememberPicture,
      pause,
    };
    // One after the other: charts are drawn in the deck's order.
    for (const element of elements) {
      await writeElement(sheet, element, options);
      await pause();
    }
    sheets.push(sheet);
  }

  // The last batch is still open here, even if the deck has few slides or none.
  await endBatch();

  // Kept across slides so that a picture used on several of them can be stored once.
  const stored = new Map<PictureFile, string>();
  for (const sheet of sheets) {
    const path = `ppt/slides/slide${sheet.number}.xml`;
    const xml = finishSlideXml(strFromU8(parts[path]), sheet);
    const illustrated = attachPictures(parts, xml, sheet, stored);
    const grouped = groupObjects(illustrated, sheet);
    // Must come last: pictures and groups are found by the builder's names, which this replaces
    // with those of the deck. It also covers the names that groupObjects adds.
    parts[path] = strToU8(nameObjects(grouped, sheet.names));
    await pause();
  }
  // One entry for each slide, in order and possibly empty, so the index tells which slide it
  // belongs to.
  const notes = deck.slides.map((slide) => notesText(slide, options.stickersAsNotes));
  return zipPackage(await finishPackage(parts, deck, notes, pause), pause);
}

/**
 * Run for each batch, which gives all builders the same size, fonts and properties.
 */
function startPresentation(presentation: PptxGenJS, { title, theme }: Deck): PptxGenJS {
  presentation.defineLayout({
    name: LAYOUT_NAME,
    width: pointsToInches(SLIDE_WIDTH),
    height: pointsToInches(SLIDE_HEIGHT),
  });
  presentation.layout = LAYOUT_NAME;
  presentation.title = title;
  presentation.subject = fontNote(theme);
  presentation.author = "Plovinta";
  presentation.company = "";
  presentation.theme = {
    headFontFace: exportTypeface(theme.fontHeading),
    bodyFontFace: exportTypeface(theme.fontBody),
  };
  return presentation;
}

/**
 * Returns what the writers return, so the caller waits for pictures to load and sees their errors.
 * A new kind of element fails to compile until it has a case.
 */
async function writeElement(sheet: SlideSheet, element: SlideElement, sources: PictureSources) {
  switch (element.kind) {
    case "text":
      return writeTextElement(sheet, element);
    case "shape":
      return writeShape(sheet, element);
    case "table":
      return writeTable(sheet, element);
    case "placeholder":
      return writePlaceholder(sheet, element);
    case "image":
      return writeImage(sheet, element);
    case "chart":
      return writeChart(sheet, element, sources);
    case "icon":
      return writeIcon(sheet, element, sources);
    default:
      element satisfies never;
  }
}

/** Says in the file's properties which fonts the deck has, where the file names others. */
function fontNote({ fontHeading, fontBody }: Theme): string {
  // Sets drop repeated names. Inter and Arial, both exported as Arial, give two theme fonts but a
  // single exported one.
  const names = new Set([fontHeading, fontBody]);
  const exported = new Set([...names].map(exportFont));
  const note = `Plovinta Studio deck. Theme fonts: ${[...names].join(", ")}.`;
  if ([...names].every((name) => exportFont(name) === name)) return note;
  return `${note} Exported with ${[...exported].join(", ")} so PowerPoint does not substitute them.`;
}

export function notesText({ notes, stickers }: Slide, stickersAsNotes = false): string {
  // Resolved and blank stickers are left out.
  const open = stickersAsNotes ? stickers.filter(({ resolved, text }) => !resolved && text.trim()) : [];
  if (open.length === 0) return notes;
  // Notes "Hi" and one open sticker "Check" give three lines: Hi, Open stickers:, - Check. Empty
  // notes add no blank line at the top.
  return [...(notes ? [notes] : []), "Open stickers:", ...open.map(({ text }) => `- ${text}`)].join("\n");
}
