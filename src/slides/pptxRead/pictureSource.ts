import type { PackagePart } from "./packageReader";
import type { PictureEffects } from "./pictureEffects";

export interface PictureSource {
  /** The id of the link to its file. */
  embed: string;
  /** The part with that link, if it isn't the one being read. */
  owner?: PackagePart;
  crop?: Crop;
  /** The picture is repeated at this share of its own size, not stretched. */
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
