// Records of what the package builder can't express, made while slides are written. Rewrites add it to the finished XML
// (slideXml, pictureParts). They find an object by its name, which is unique on its slide.
import type PptxGenJS from "pptxgenjs";
import type { Slide, SlideElement, Theme } from "../../deck/model/schemas";
import type { PictureFile, PictureMemory } from "./pictureFiles";

/**
 * Private characters in the builder's texts. A run that begins with the first one is shown in capitals; a page number
 * stands between two of the others.
 */
export const CAPITALS_MARK = "\uf8fd";
export const PAGE_MARK = "\uf8fe";

/** XML and settings that replace what the builder wrote for a shape or text box. */
export interface ShapeEntry {
  /** Geometry, fill, outline and effects as XML. */
  properties: string;
  /** The slide's title: PowerPoint lists slides by it and reads it aloud. */
  isTitle?: boolean;
  /** Below 1 where text is drawn smaller to fit its box. */
  fontScale?: number;
}

/** What replaces the builder's own for a table. Positions are in points. */
export interface TableEntry {
  x: number;
  y: number;
  hasHeader: boolean;
}

/** A picture, or the picture that fills a shape. */
export interface PictureEntry {
  name: string;
  file: PictureFile;
  /** The drawing behind the picture, shown in its place by programs that can. */
  svg?: string;
  /** The size to cover, in points: what is beyond it is cropped. The picture is stretched without one. */
  cover?: { w: number; h: number };
}

/** One look of a bullet, written as a private character until the builder is done. */
export interface BulletLook {
  /** The character, as four upper-case hexadecimal digits. */
  code: string;
  xml: string;
  /** The left edge of the text, in points. */
  marL: number;
  /** How far left of it the bullet stands, in points. */
  hang: number;
}

export interface ObjectGroup {
  id: string;
  name?: string;
}

/** A slide that is being written. */
export interface SlideSheet {
  slide: PptxGenJS.Slide;
  /** The slide in the deck. */
  original: Slide;
  /** Counted from 1. */
  number: number;
  theme: Theme;
  /** Wireframes are drawn in grey, their pictures faded. */
  isWireframe: boolean;
  /** Object names in the file, by those that the builder is given. */
  names: Map<string, string>;
  /** The group of each object that has one, by the builder's object name. */
  groups: Map<string, ObjectGroup>;
  /** Keyed by the builder's object name. */
  shapes: Map<string, ShapeEntry>;
  /** Keyed by the builder's object name. */
  tables: Map<string, TableEntry>;
  pictures: PictureEntry[];
  /** All bullet looks of the deck, keyed by their differences. */
  bulletLooks: Map<string, BulletLook>;
  rememberPicture: PictureMemory;
  /** Called between steps that take a while. */
  pause(): Promise<void>;
}

/** Names an object for the builder, and for the file: as in the deck, else by its kind. */
export function nameObject({ names, groups }: SlideSheet, element: SlideElement): string {
  const { name, kind, groupId, groupName } = element;
  const key = `pv${kind}-${names.size}`;
  if (groupId) groups.set(key, { id: groupId, name: groupName });
  names.set(key, name || `${kind[0].toUpperCase()}${kind.slice(1)} ${names.size + 1}`);
  return key;
}

/** Records a shape and returns its name for the builder. */
export function noteShape(sheet: SlideSheet, element: SlideElement, entry: ShapeEntry): string {
  const name = nameObject(sheet, element);
  sheet.shapes.set(name, entry);
  return name;
}

/** Records a picture and returns its name for the builder. */
export function notePicture(
  sheet: SlideSheet,
  element: SlideElement,
  entry: Omit<PictureEntry, "name">,
): string {
  const name = nameObject(sheet, element);
  sheet.pictures.push({ name, ...entry });
  return name;
}
