import { fieldsOf, isRecord } from "../../../base/fieldsOf";
import { LINE_INK } from "../../../chart/inks";
import { roundTo } from "../../../kernel/model/numberFormat";
import type { LineStyle } from "../../../kernel/model/styles";
import type { OptionChoice } from "../../colors/colorOptions";
import { type OptionContext, type PropertyOptionSpec, stableStringify } from "./optionSpec";

const PREVIEW_COLOR = "#6b7280";
const NO_OUTLINE: OptionChoice = { label: "No Outline", value: undefined };

const OUTLINE_WIDTHS_PT = [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3, 6, 12];
const WIDTH_GLYPHS: Readonly<Record<number, string>> = {
  0.25: "¼",
  0.5: "½",
  0.75: "¾",
  1.5: "1½",
  2.25: "2¼",
};
const PT_TO_PX = 4 / 3;
const OUTLINE_DASHES: Readonly<Record<string, (widthPx: number) => number[] | undefined>> = {
  Solid: () => undefined,
  Dashed: (px) => [Math.max(3, 4 * px), Math.max(2, 3 * px)],
  Dotted: (px) => [Math.max(1, px), Math.max(2, 2 * px)],
};

/** Outlines of scatter points and bubbles, in points. Choosing one keeps the colour. */
export function outlineOptions(): PropertyOptionSpec {
  const weights = Object.entries(OUTLINE_DASHES).flatMap(([style, dashOf]) =>
    OUTLINE_WIDTHS_PT.map((points): OptionChoice => {
      const width = roundTo(points * PT_TO_PX, 3);
      const dash = dashOf(width);
      return {
        label: `${WIDTH_GLYPHS[points] ?? points} pt ${style}`,
        swatch: { type: "line", color: PREVIEW_COLOR, width: Math.min(6, Math.max(1, width)), dash },
        value: ({ getValue, path }: OptionContext) => ({
          width,
          color: normalizeLineStyle(getValue(path))?.color ?? "#000000",
          dash,
        }),
      };
    }),
  );
  return {
    label: "Outline",
    options: [NO_OUTLINE, ...weights],
    serialize: (value) => {
      const { width = 0, dash = [] } = normalizeLineStyle(value) ?? {};
      return width > 0 ? `${roundTo(width, 3)}|${dash.join(",")}` : "none";
    },
  };
}

const WEIGHTS = ["Thin", "Medium", "Thick", "Very Thick", "Heavy"];
const DASHES_BY_WEIGHT = {
  Solid: [],
  Dashed: [
    [6, 4],
    [8, 6],
    [10, 6],
    [12, 7],
    [14, 8],
  ],
  Dotted: [
    [1, 3],
    [2, 4],
    [3, 5],
    [4, 6],
    [5, 7],
  ],
};

/** Used for every line style without choices of its own. */
export const LINE_STYLE_OPTIONS: PropertyOptionSpec = {
  label: "Outline",
  renderChildren: true,
  serialize: (value) => stableStringify(normalizeLineStyle(value)),
  options: [
    NO_OUTLINE,
    ...Object.entries(DASHES_BY_WEIGHT).flatMap(([style, dashes]) =>
      WEIGHTS.map((weight, i) => lineStyleChoice(`${style} • ${weight}`, LINE_INK, i + 1, dashes[i])),
    ),
  ],
};

/** The fields that mean something; null for what is no line style. */
export function normalizeLineStyle(value: unknown): LineStyle | null {
  if (!isRecord(value)) return null;
  const { color, width, dash } = fieldsOf(value);
  const lengths = Array.isArray(dash) ? dash.filter((length) => typeof length === "number") : [];
  return {
    ...(typeof color === "string" && color.trim() !== "" && { color }),
    ...(typeof width === "number" && Number.isFinite(width) && { width }),
    ...(lengths.length > 0 && { dash: lengths }),
  };
}

export type DashKind = "solid" | "dashed" | "dotted";

export function dashKind(dash: readonly number[] = []): DashKind {
  if (dash.length === 0) return "solid";
  return dash.reduce((sum, length) => sum + length, 0) / dash.length <= 3 ? "dotted" : "dashed";
}

function lineStyleChoice(label: string, color: string, width: number, dash?: number[]): OptionChoice {
  return { label, swatch: { type: "line", color, width, dash }, value: { width, color, dash } };
}
