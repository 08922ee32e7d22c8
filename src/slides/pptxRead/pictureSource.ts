import type { PackagePart } from "./packageReader";
import type { PictureEffects } from "./pictureEffects";

export interface PictureSource {
  /** The id of the link to its file. */
  embed: string;
  /** Where that link stands, unless it is the part that is being read. */
  owner?: PackagePart;
  crop?: Crop;
  /** It is repeated at this share of its own size, not stretched. */
  tileScale?: number;
  effects?: PictureEffects;
}

/** Shares of a picture that are cut away at its sides. */
export interface Crop {
  l: number;
  t: number;
  r: number;
  b: number;
}
