/** The position of the presentation's slides on the stage. */
export interface StagePlacement {
  /** Stage points in one of the file's length units. */
  scale: number;
  x: number;
  y: number;
  /** Stage points in a typographic point of the file. */
  pointFactor: number;
}
