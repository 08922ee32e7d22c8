import type { Extent } from "../../src/base/rect";

export type FaultKind =
  | "text over text"
  | "text on marks"
  | "marks outside the plot"
  | "name missing"
  | "figure missing"
  | "figure wrong"
  | "shrunk"
  | "size not as set"
  | "small text"
  | "no room for the plot"
  | "ink on its own colour";

/** Something for which a client would send the chart back. */
export interface ChartFault {
  kind: FaultKind;
  detail: string;
  /** The place in px of the drawing. */
  at?: Extent;
}
