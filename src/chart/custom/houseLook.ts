import { isRecord } from "../../base/fieldsOf";
import type { Palette } from "../../kernel/model/palette";
import { AXIS_COLOR, GRID_COLOR, inkOn } from "../inks";
import { rampColors, vividColor } from "./customColors";

export const USUAL_FONT_SIZE = 12;

/** The texts of a custom chart, as far as the user has set them. */
export interface CustomTextStyle {
  fontFamily: string;
  fontSize?: number;
  color?: string;
}

/** The Vega-Lite settings that give a custom chart the look of the other charts. */
export function houseVegaConfig(
  palette: Palette,
  categorical: Palette,
  { fontFamily: font, fontSize = USUAL_FONT_SIZE, color }: CustomTextStyle,
  ground: string,
) {
  const ramp = rampColors(palette);
  const ink = color ?? inkOn(ground, "#000");
  const text = {
    labelFont: font,
    titleFont: font,
    labelFontSize: fontSize,
    titleFontSize: fontSize,
    labelColor: ink,
    titleColor: ink,
  };
  return {
    font,
    background: null,
    padding: 4,
    view: { stroke: null },
    mark: { color: vividColor(categorical) },
    axis: {
      ...text,
      titleFontWeight: "normal",
      domainColor: inkOn(ground, AXIS_COLOR),
      tickColor: inkOn(ground, AXIS_COLOR),
      gridColor: inkOn(ground, GRID_COLOR),
      labelPadding: 6,
      titlePadding: 8,
    },
    axisX: { grid: false },
    axisY: { domain: false, ticks: false },
    legend: { ...text, symbolType: "circle", orient: "right" },
    header: {
      labelFont: font,
      labelFontSize: fontSize,
      labelColor: ink,
      labelFontWeight: "bold",
      title: null,
    },
    text: { font, fontSize, fill: ink },
    range: {
      category: [...categorical],
      ordinal: [...categorical],
      // As a scheme, all colours are spread over the amounts; as a range, only the first two would be used.
      ramp: { scheme: ramp },
      heatmap: { scheme: ramp },
    },
  };
}

/** The house look over what the specification sets itself. */
export function mergeConfig(own: unknown, house: object): Record<string, unknown> {
  const merged: Record<string, unknown> = isRecord(own) ? { ...own } : {};
  for (const [key, value] of Object.entries(house)) {
    merged[key] = isRecord(value) ? mergeConfig(merged[key], value) : value;
  }
  return merged;
}
