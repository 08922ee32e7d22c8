import { plainCopy } from "../../base/plainCopy";
import { countNoun } from "../../base/words";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { isEmptyRecord } from "../../kernel/model/specOverrides";
import type { LearningRun } from "../pipeline/learningRun";
import { labelKey } from "./chartColors";
import { readChartLook } from "./chartLook";
import { countAsOne, MOST_SERIES_COLORS } from "./colorTraits";
import { learnTheme } from "./learnTheme";
import { commonTheme, sourceThemes, themeFromLayouts, typeInUse } from "./measureTheme";
import { namedColorsFromPictures, seriesColorsFromPictures } from "./pictureColors";
import { withTitleSize } from "./titleSizes";

/** Learns the theme and the looks of charts, tables and texts. */
export async function elementsStage(run: LearningRun, slides: readonly SlideDescription[]): Promise<void> {
  if (run.isDone("elements")) return;
  await run.gate();
  const { style } = run;
  const { theme, elements, notes } = learnTheme(slides, commonTheme(slides) ?? style.theme);
  const fromLayouts = typeInUse(themeFromLayouts(style.layouts ?? []) ?? {}, slides);
  style.theme = { ...theme, ...fromLayouts };
  if (!isEmptyRecord(fromLayouts)) run.log("elements: theme fonts and title and body sizes from the layouts");
  style.elements = { ...elements, chart: { ...elements.chart, fontFamily: style.theme.fontBody } };
  style.slideTemplates = style.slideTemplates.map((template) =>
    withTitleSize(template, style.theme.titleSize),
  );
  await run.yieldToPage();

  takeSeriesColorsOfPictures(run, slides);
  style.theme.colors.series = withChartColors(style.theme.colors.series, style.elements.chart.seriesColors);
  addNamedColorsOfPictures(run);
  style.learned = {
    sourceThemes: sourceThemes(slides),
    theme: plainCopy(style.theme),
    elements: plainCopy(style.elements),
  };
  for (const note of notes) run.log(`elements: ${note}`);
  run.setProgress("elements", 1, `theme + ${countNoun(Object.keys(elements.text).length, "text style")}`);
}

/** Charts that are added by hand take up the theme's colours, so those of the company's charts come first. */
function withChartColors(themeColors: readonly string[], chartColors: readonly string[]): string[] {
  const others = themeColors.filter((color) => !chartColors.some((taken) => countAsOne(color, taken)));
  return [...chartColors, ...others].slice(0, Math.max(chartColors.length, MOST_SERIES_COLORS));
}

/** Colours from real charts are more reliable than those read from pictures. */
function takeSeriesColorsOfPictures({ style, log }: LearningRun, slides: readonly SlideDescription[]): void {
  const colors = seriesColorsFromPictures(style.slideTemplates);
  if (colors.length < 2) return;
  const { chart } = readChartLook(
    slides.map(({ slide }) => slide),
    style.theme.colors.series,
  );
  if (chart.seriesColors) return;
  style.elements.chart.seriesColors = colors;
  log(`elements: ${countNoun(colors.length, "chart colour")} read from chart pictures`);
}

function addNamedColorsOfPictures({ style, log }: LearningRun): void {
  const { chart } = style.elements;
  const known = new Set(Object.keys(chart.namedColors ?? {}).map(labelKey));
  const added = Object.entries(namedColorsFromPictures(style.slideTemplates)).filter(
    ([label]) => !known.has(labelKey(label)),
  );
  if (added.length === 0) return;
  chart.namedColors = { ...chart.namedColors, ...Object.fromEntries(added) };
  log(`elements: ${countNoun(added.length, "named colour")} read from chart pictures`);
}
