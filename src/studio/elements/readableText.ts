import { contrastRatio, readableTextColor } from "../../base/color";

/** Bold and large words can be read from this contrast on. */
const LEAST_CONTRAST = 3;

/**
 * Returns a text's own colour after a change of its ground: the present one if it can still be read, undefined if the
 * `usual` one can, else white or black.
 */
export function textColorOn(ground: string, own: string | undefined, usual: string): string | undefined {
  const isReadable = (color: string) => contrastRatio(color, ground) >= LEAST_CONTRAST;
  if (own && isReadable(own)) return own;
  return isReadable(usual) ? undefined : readableTextColor(ground);
}
