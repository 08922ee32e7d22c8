import type { Theme } from "../model/schemas";
import type { ElementStyles, Style } from "./styleSchema";

type ChartLook = ElementStyles["chart"];

/** The look that charts are built with. Only the colours of the series are always there. */
export interface ChartStyleRules
  extends Partial<
    Pick<
      ChartLook,
      | "muteOthers"
      | "fontSize"
      | "gridlines"
      | "valueLabels"
      | "legend"
      | "labelPosition"
      | "totals"
      | "gapWidth"
      | "valueAxis"
      | "categoryAxisLine"
      | "numberFormat"
      | "singleColor"
      | "lineColor"
      | "namedColors"
    >
  > {
  series: string[];
  /** The series have colours of their own, not the theme's: charts store them as colours, not as palette slots. */
  ownRamp?: boolean;
  /** The series are listed by how much the company uses them, so that charts take them in this order. */
  isRanked?: boolean;
  text?: string;
  axis?: string;
  font?: string;
  highlight?: string;
  muted?: string;
}

export function chartRulesFromStyle({ elements, theme, sources }: Style): ChartStyleRules {
  const { seriesColors, labelColor, axisColor, fontFamily, highlightColor, mutedColor, ...rest } =
    elements.chart;
  const themeColors = theme.colors.series;
  const isThemeRamp =
    seriesColors.length === themeColors.length &&
    seriesColors.every((color, i) => color.toLowerCase() === themeColors[i].toLowerCase());
  return {
    ...rest,
    series: [...seriesColors],
    ...(!isThemeRamp && { ownRamp: true }),
    ...(sources.length > 0 && { isRanked: true }),
    text: labelColor,
    axis: axisColor,
    font: fontFamily,
    highlight: highlightColor,
    muted: mutedColor,
  };
}

/** For decks without a company style. */
export function chartPaletteFromTheme({ colors, fontBody }: Theme): ChartStyleRules {
  return { series: [...colors.series], text: colors.text, axis: colors.muted, font: fontBody };
}
