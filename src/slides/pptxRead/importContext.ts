import type { SlideElement, Theme } from "../../deck/model/schemas";
import { EMU_PER_POINT } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import type { OoxmlPalette } from "./colors";
import type { PackagePart, PackageReader } from "./packageReader";
import type { PictureStore } from "./pictureStore";
import type { StagePlacement } from "./stagePlacement";

/** The data with which the shapes of a slide, layout or master are read. */
export interface ImportContext {
  reader: PackageReader;
  pictures: PictureStore;
  palette: OoxmlPalette;
  /** The deck theme made from the master. */
  theme: Theme;
  /** The palette of the whole deck, which slides of other masters don't share. */
  deckColors: readonly string[];
  formats: FormatScheme;
  stage: StagePlacement;
  /** Counted from 1. */
  slideNumber: number;
  master?: PackagePart;
  layout?: PackagePart;
  /** The part that is being read: ids of pictures and charts are looked up in its links. */
  owner: PackagePart;
  /** While the shapes of a master or layout are read. */
  isLayer: boolean;
  /** What the slide shows behind the shapes that are being read. */
  behind: readonly SlideElement[];
  /** The properties of the group around a shape that leaves its fill to the group. */
  groupProperties?: XmlElement | null;
  /** The presentation's text styles for what has none of its own. */
  defaultTextStyle: XmlElement | null;
  tableStyles: ReadonlyMap<string, XmlElement>;
  /** Called between shapes. */
  pause(): Promise<void>;
}

/** The looks that a theme offers to shapes, in order. */
export interface FormatScheme {
  theme?: PackagePart;
  fills: readonly XmlElement[];
  lines: readonly XmlElement[];
  effects: readonly XmlElement[];
  backgrounds: readonly XmlElement[];
}

export function emuToStage(emu: number, { pointFactor }: Pick<StagePlacement, "pointFactor">): number {
  return (emu / EMU_PER_POINT) * pointFactor;
}
