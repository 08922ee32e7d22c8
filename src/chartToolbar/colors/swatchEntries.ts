// The entries of a grid of colours, in their order.
import type { FillPatternKind } from "../../kernel/model/styles";
import { colorOptions } from "./colorOptions";
import { sessionRecentColors } from "./recentColors";

export interface ColorEntry {
  color: string;
  label: string;
  /** A key that picks it, shown in its corner. */
  hint?: string;
  source?: "recent" | "document";
}

export interface PatternEntry {
  pattern: FillPatternKind;
  color: string;
  label: string;
}

/** Leads to any other colour. */
export interface PickerEntry {
  picker: true;
  label: string;
}

export type SwatchEntry = ColorEntry | PatternEntry | PickerEntry;

export interface SwatchEntryOptions {
  patterns?: boolean;
  hints?: readonly string[];
  /** The document's own colours. */
  deck?: readonly string[];
  /** Recent colours in addition to the session's. */
  recents?: readonly string[];
}

const MAX_RECENTS = 8;

/** The theme's colours, patterns, the document's colours and recent ones, none of them twice, and the picker. */
export function swatchEntries({
  patterns = false,
  hints = [],
  deck = [],
  recents = [],
}: SwatchEntryOptions = {}): SwatchEntry[] {
  const theme = themeSwatches();
  const taken = new Set(theme.colors.map(({ color }) => color.toUpperCase()));
  const added = (colors: readonly string[], source: ColorEntry["source"]) =>
    colors.flatMap((color): ColorEntry[] => {
      const key = color.toUpperCase();
      if (taken.has(key)) return [];
      taken.add(key);
      return [{ color: source === "recent" ? key : color, label: source === "recent" ? key : color, source }];
    });
  return [
    ...theme.colors
      // A theme with few colours fills its slots with the same ones again.
      .filter(({ color }, i, all) => all.findIndex((other) => isSameText(other.color, color)) === i)
      .map((entry, i) => (hints[i] ? { ...entry, hint: hints[i] } : entry)),
    ...(patterns ? theme.patterns : []),
    ...added(deck, "document"),
    ...added([...sessionRecentColors(), ...recents], "recent").slice(0, MAX_RECENTS),
    { picker: true, label: "Pick Color..." },
  ];
}

function isSameText(a: string, b: string): boolean {
  return a.toUpperCase() === b.toUpperCase();
}

function themeSwatches(): { colors: ColorEntry[]; patterns: PatternEntry[] } {
  const choices = colorOptions({ patterns: true });
  return {
    colors: choices.flatMap(({ label, swatch }) =>
      swatch?.type === "color" ? [{ color: swatch.color, label }] : [],
    ),
    patterns: choices.flatMap(({ label, swatch }) =>
      swatch?.type === "pattern" ? [{ pattern: swatch.pattern, color: swatch.color, label }] : [],
    ),
  };
}
