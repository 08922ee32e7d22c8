import * as annotations from "./articles/annotations";
import * as data from "./articles/data";
import * as numbers from "./articles/numbers";
import * as start from "./articles/start";
import * as style from "./articles/style";
import * as types from "./articles/types";
import type { GuideArticle } from "./guideArticle";

/** In reading order. Their steps name controls as the interface labels them: change both together. */
export const GUIDE_ARTICLES: readonly GuideArticle[] = [
  start.insertChart,
  start.editChart,
  start.selectSeries,
  numbers.fewerDecimals,
  numbers.valuesPercent,
  numbers.thousandsMillions,
  numbers.prefixSuffix,
  types.mixBarsLine,
  data.sortBars,
  data.editData,
  annotations.addCagr,
  annotations.addBarBreak,
  style.rotateChart,
  annotations.addDifference,
  style.changeColour,
  numbers.hideLabel,
  numbers.showHiddenLabel,
  numbers.columnTotals,
  numbers.labelPosition,
  numbers.labelFontSize,
  types.changeChartType,
  style.showLegend,
  style.addTitle,
  style.axisGridlines,
  annotations.addReferenceLine,
  style.barWidth,
  data.linkSheets,
  start.undoChange,
  start.deleteChart,
];
