import type { FormatValue, NumberFormat } from "./styles";

/** Settings that follow the figures: as they were chosen, as they are now, and what they were chosen for. */
export interface ChosenSettings {
  chosen: FollowingSetting[];
  followed: FollowingSetting[];
  figures: FiguresByOwner;
}

export type FollowingSetting = number | FormatValue;

/** By the name of an axis, or "series" and an id. */
export type FiguresByOwner = Partial<Record<string, Figures>>;

export interface Figures {
  largest: number;
  /** The median. */
  typical: number;
  hasFractions: boolean;
  /** That of most cells. */
  unit: NumberFormat;
  /** What an axis has to hold. */
  range?: readonly [low: number, high: number];
}
