// Makes a deck from a PowerPoint file. Content that a deck can't show becomes a placeholder and is reported to the
// user.

import { createPause } from "../../base/pause";
import { parseBulletLine } from "../../deck/model/bullets";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { Deck, DeckLayout, DeckMaster, Slide, SlideElement, Theme } from "../../deck/model/schemas";
import { SLIDE_HEIGHT, SLIDE_WIDTH } from "../../deck/model/schemas";
import { richTextPlain } from "../../deck/richText";
import { withoutUnset } from "../../kernel/model/specOverrides";
import {
  EMU_PER_POINT,
  xmlAttr,
  xmlChild,
  xmlChildren,
  xmlDescendants,
  xmlNumAttr,
} from "../geometry/ooxmlXml";
import { readBackground } from "./backgrounds";
import { applyColorMapOverride, type OoxmlPalette, readPalette } from "./colors";
import { readFormatScheme } from "./fills";
import type { FormatScheme, ImportContext } from "./importContext";
import { convertLayout, convertMaster, themeFromPackage } from "./layoutRecords";
import { type PackagePart, PackageReader } from "./packageReader";
import { PictureStore } from "./pictureStore";
import { walkShapeTree } from "./shapeTree";
import { readNotes } from "./slideNotes";
import type { StagePlacement } from "./stagePlacement";
import { readTableStyles } from "./tableStyles";
import { weightedMode } from "./textChains";
import { assignTextRoles } from "./textRoles";
import { ArchiveTooLargeError } from "./zipArchive";

export interface PptxImportResult {
  deck: Deck;
  /** Sentences for the user about simplified content. */
  warnings: string[];
}

export interface PptxImportOptions {
  /** Called after each slide. */
  onProgress?(done: number, total: number): void;
  signal?: AbortSignal;
}

/** Short, because pictures make the page collect its garbage, which adds up to 25 ms to any task. */
const BUSY_MS = 6;

const NO_PRESENTATION = "This file is not a PowerPoint (.pptx) presentation";
const LOCKED_OR_OLD =
  "This presentation has a password or the old .ppt format. Save it in PowerPoint as .pptx without a password, then import that file.";
/**
 * Default titles of files: the name of the program with a few words in any language, or a word for "presentation". If
 * the first slide has no title, PowerPoint uses its number.
 */
const UNGIVEN_TITLE =
  /^microsoft powerpoint|^(?:\S+ ){0,3}\S*powerpoint\S*(?: \S+)?$|^(?:untitled )?(?:presentation|präsentation|présentation|presentación|presentazione|apresentação|presentatie|プレゼンテーション)\s*\d*$|^(?:slide|folie|diapositiv[ae]|dia|слайд|スライド|幻灯片)\s*\d+$/i;
/** The first bytes of files in the old format, and of encrypted ones in the new. */
const OLD_FORMAT_START = [0xd0, 0xcf, 0x11, 0xe0];

/** Rejects, with a sentence for the user, when the file is no presentation or has no slides. */
export async function importPptx(
  data: Uint8Array | ArrayBuffer,
  { onProgress, signal }: PptxImportOptions = {},
): Promise<PptxImportResult> {
  // Unlike a timer, a posted task doesn't wait 4 ms.
  const pause = createPause(BUSY_MS, () => scheduler.postTask(() => undefined));
  const reader = openPackage(data instanceof Uint8Array ? data : new Uint8Array(data));
  const presentation = reader.part("ppt/presentation.xml");
  if (!presentation) throw new Error(NO_PRESENTATION);

  const pictures = new PictureStore(reader, signal);
  const imported = new PresentationImport(reader, presentation, pictures, pause);
  const parts: PackagePart[] = [];
  for (const entry of xmlChildren(xmlChild(presentation.root, "sldIdLst"), "sldId")) {
    signal?.throwIfAborted();
    await pause();
    const part = reader.linked(presentation, xmlAttr(entry, "r:id"));
    if (part) parts.push(part);
  }
  if (parts.length === 0) throw new Error("This presentation has no slides");
  const theme = imported.mostUsedTheme(parts);
  const slides: Slide[] = [];
  for (const [i, part] of parts.entries()) {
    signal?.throwIfAborted();
    await pause();
    slides.push(await imported.readSlide(part, i + 1, theme.colors.series));
    onProgress?.(i + 1, parts.length);
  }
  await pictures.settle();
  for (const slide of slides)
    slide.elements = slide.elements.flatMap((each) => pictures.withPicture(each) ?? []);
  reader.warn("Animations and transitions are not imported");

  const { layouts, masters } = imported;
  const title = documentTitle(reader) ?? slideTitle(slides[0]) ?? "Imported deck";
  const deck = newDeck({ title, theme, slides });
  return {
    deck: layouts.length > 0 ? { ...deck, layouts, masters } : deck,
    warnings: reader.warnings,
  };
}

function openPackage(bytes: Uint8Array): PackageReader {
  if (OLD_FORMAT_START.every((byte, i) => bytes[i] === byte)) throw new Error(LOCKED_OR_OLD);
  try {
    return new PackageReader(bytes);
  } catch (error) {
    if (error instanceof ArchiveTooLargeError) throw error;
    throw new Error(NO_PRESENTATION, { cause: error });
  }
}

interface MasterInfo {
  id: string;
  palette: OoxmlPalette;
  theme: Theme;
  formats: FormatScheme;
}

/** The data that all slides of a presentation share. */
class PresentationImport {
  readonly layouts: DeckLayout[] = [];
  readonly masters: DeckMaster[] = [];
  private readonly layoutIds = new Map<PackagePart, string>();
  private readonly masterInfos = new Map<PackagePart | undefined, MasterInfo>();
  private readonly reader: PackageReader;
  private readonly fallbackMaster: PackagePart | undefined;
  private readonly shared: Pick<
    ImportContext,
    "reader" | "pictures" | "stage" | "defaultTextStyle" | "tableStyles" | "pause"
  >;

  constructor(
    reader: PackageReader,
    presentation: PackagePart,
    pictures: PictureStore,
    pause: ImportContext["pause"],
  ) {
    this.reader = reader;
    this.fallbackMaster = reader.related(presentation, "/slideMaster");
    this.shared = {
      reader,
      pictures,
      stage: placeOnStage(presentation, reader),
      defaultTextStyle: xmlChild(presentation.root, "defaultTextStyle"),
      tableStyles: readTableStyles(reader.part("ppt/tableStyles.xml")?.root),
      pause,
    };
  }

  async readSlide(part: PackagePart, slideNumber: number, deckColors: readonly string[]): Promise<Slide> {
    const { reader } = this;
    const { layout, master } = this.sourcesOf(part);
    const info = this.masterInfo(master);
    const layoutPalette = applyColorMapOverride(info.palette, layout?.root);
    const context: ImportContext = {
      ...this.shared,
      palette: applyColorMapOverride(layoutPalette, part.root),
      theme: info.theme,
      deckColors,
      formats: info.formats,
      slideNumber,
      master,
      layout,
      owner: part,
      isLayer: false,
      behind: [],
    };
    const masterContext = { ...context, palette: info.palette, owner: master ?? part, isLayer: true };
    const layoutContext = { ...context, palette: layoutPalette, owner: layout ?? part, isLayer: true };
    const layoutId = layout && this.layoutId(layout, info, layoutContext, masterContext);

    const background = readBackground([part, layout, master], context);
    const elements: SlideElement[] = background.element ? [background.element] : [];
    if (showsMaster(part)) {
      if (master && showsMaster(layout)) elements.push(...(await readShapes(master, masterContext)));
      if (layout) elements.push(...(await readShapes(layout, layoutContext)));
    }
    const own = await readShapes(part, { ...context, behind: elements });
    assignTextRoles(own);
    return withoutUnset(
      newSlide({
        status: "built",
        notes: readNotes(reader.related(part, "/notesSlide")),
        hidden: /^(?:0|false)$/.test(xmlAttr(part.root, "show") ?? "") || undefined,
        layoutName: xmlAttr(xmlChild(layout?.root, "cSld"), "name"),
        layoutId,
        elements: [...elements, ...own],
        background: background.color,
      }),
    );
  }

  /** The theme of the master that most slides have; the first one met where several do. */
  mostUsedTheme(slides: readonly PackagePart[]): Theme {
    const master = weightedMode(slides.map((slide) => [this.sourcesOf(slide).master, 1]));
    return this.masterInfo(master).theme;
  }

  private sourcesOf(slide: PackagePart): Pick<ImportContext, "layout" | "master"> {
    const layout = this.reader.related(slide, "/slideLayout");
    return { layout, master: this.reader.related(layout, "/slideMaster") ?? this.fallbackMaster };
  }

  private masterInfo(master: PackagePart | undefined): MasterInfo {
    const known = this.masterInfos.get(master);
    if (known) return known;
    const theme = this.reader.related(master, "/theme");
    const palette = readPalette(theme?.root, master?.root);
    const info: MasterInfo = {
      id: `mst-${this.masterInfos.size + 1}`,
      palette,
      theme: themeFromPackage(theme, master, palette, this.shared.stage),
      formats: readFormatScheme(theme),
    };
    this.masterInfos.set(master, info);
    return info;
  }

  /** Records the layout when it is met first, and its master. */
  private layoutId(
    layout: PackagePart,
    info: MasterInfo,
    layoutContext: ImportContext,
    masterContext: ImportContext,
  ): string {
    const known = this.layoutIds.get(layout);
    if (known) return known;
    const id = `lay-${this.layoutIds.size + 1}`;
    this.layoutIds.set(layout, id);
    this.layouts.push(convertLayout(layout, { id, masterId: info.id }, layoutContext));
    const { master } = masterContext;
    if (master && !this.masters.some((each) => each.id === info.id)) {
      this.masters.push(convertMaster(master, info.id, masterContext));
    }
    return id;
  }
}

/** Centred, at the largest size that fits. */
function placeOnStage(presentation: PackagePart, reader: PackageReader): StagePlacement {
  const size = xmlChild(presentation.root, "sldSz");
  const width = xmlNumAttr(size, "cx") || SLIDE_WIDTH * EMU_PER_POINT;
  const height = xmlNumAttr(size, "cy") || SLIDE_HEIGHT * EMU_PER_POINT;
  if (Math.abs(width / height - SLIDE_WIDTH / SLIDE_HEIGHT) > 0.02) {
    reader.warn("Slide size is not 16:9, slides are centred on the stage");
  }
  const scale = Math.min(SLIDE_WIDTH / width, SLIDE_HEIGHT / height);
  return {
    scale,
    x: (SLIDE_WIDTH - width * scale) / 2,
    y: (SLIDE_HEIGHT - height * scale) / 2,
    pointFactor: scale * EMU_PER_POINT,
  };
}

function readShapes(part: PackagePart, context: ImportContext): Promise<SlideElement[]> {
  return walkShapeTree(xmlChild(part.root, "cSld", "spTree"), new DOMMatrix(), context);
}

/** Whether a slide or layout shows the shapes of what it is made from. */
function showsMaster(part: PackagePart | undefined): boolean {
  return !/^(?:0|false)$/.test(xmlAttr(part?.root, "showMasterSp") ?? "");
}

function documentTitle(reader: PackageReader): string | undefined {
  const [element] = xmlDescendants(reader.part("docProps/core.xml")?.root, "title");
  const title = element?.textContent?.trim();
  return title && !UNGIVEN_TITLE.test(title) ? title : undefined;
}

function slideTitle({ elements }: Slide): string | undefined {
  const title = elements.find((element) => element.kind === "text" && element.role === "title");
  const text = title?.kind === "text" ? richTextPlain(parseBulletLine(title.text.split("\n")[0]).text) : "";
  return text.replace(/\s+/g, " ").trim().slice(0, 80) || undefined;
}
