// What is noted while slides are written, because the package builder can't express it: rewrites put it into the
// finished XML (slideXml, pictureParts). They find an object by its name, which is unique on its slide.
import type PptxGenJS from "pptxgenjs";
import type { Theme } from "../../deck/model/schemas";
import type { PictureFile } from "./pictureFiles";

/** What a shape or text box gets in place of what the builder wrote. */
export interface ShapeEntry {
  /** Geometry, fill, outline and effects as XML. */
  properties: string;
  /** Below 1 where text is drawn smaller to fit its box. */
  fontScale?: number;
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

/** A slide that is being written. */
export interface SlideSheet {
  slide: PptxGenJS.Slide;
  theme: Theme;
  /** Wireframes are drawn in grey, their pictures faded. */
  isWireframe: boolean;
  /** By object name. */
  shapes: Map<string, ShapeEntry>;
  pictures: PictureEntry[];
  /** Of the whole deck, by what makes them differ. */
  bulletLooks: Map<string, BulletLook>;
  /** Answers the same file for the same address. */
  readPicture(url: string): Promise<PictureFile>;
}

/** Notes a shape and answers the name to give to the builder. */
export function noteShape({ shapes }: SlideSheet, entry: ShapeEntry): string {
  const name = `pvshape-${shapes.size}`;
  shapes.set(name, entry);
  return name;
}

/** Notes a picture and answers the name to give to the builder. */
export function notePicture(
  { pictures }: SlideSheet,
  kind: "chart" | "icon" | "image" | "fill",
  entry: Omit<PictureEntry, "name">,
): string {
  const name = `pv${kind}-${pictures.length}`;
  pictures.push({ name, ...entry });
  return name;
}
