// The values, totals and other texts beside marks. `segmentLabels`, `totalLabels` and `pointLabels` compute
// `LabelDatum` records, in that order: totals keep clear of segment labels, and points of both. `draw/dataLabels.ts`
// draws them. `labelText.ts` has a label's settings and its text, `labelGeometry.ts` its box. A label without room
// isn't left out but marked as a ghost: the editor offers it on hover, exports don't show it.

import type { LabelItemKey, TextStyle } from "../../kernel/model/chartModel";
import type { GraphicId } from "../graphicId";

export type TextAnchor = "start" | "middle" | "end";
export type VerticalAnchor = "top" | "middle" | "bottom";

export interface Offset {
  dx: number;
  dy: number;
}

/** One text beside a mark, ready to draw. */
export interface LabelDatum {
  /** Tells the label apart within its group; a label keeps its SVG group as long as its key stays. */
  key: string;
  graphicId?: GraphicId;
  /** Each line break starts a new text line. */
  text: string;
  /** Anchor point in chart pixels. */
  x: number;
  y: number;
  /** Default "middle". */
  textAnchor?: TextAnchor;
  /** Default "middle". */
  verticalAnchor?: VerticalAnchor;
  /** Default "#000". */
  color?: string;
  style?: TextStyle;
  /** White outline behind the glyphs. */
  halo?: boolean;
  /** Fill of a rounded box behind the text. */
  background?: string;
  /** The box ends at the text; otherwise it has a margin. */
  isBoxTight?: boolean;
  /**
   * The colour under a label without a box. It becomes the box's fill when an annotation's line runs through the text.
   */
  surface?: string;
  /** Vector from the anchor point to the end of the leader line. */
  leader?: Offset;
  /** Too crowded to show: drawn only on hover, to be pinned with a click. */
  ghost?: boolean;
  /** The label item that a click on the ghost pins. */
  restoreKey?: LabelItemKey;
}
