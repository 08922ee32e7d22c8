// Companies whose look is known, and how their people keep to it. Colours are written as in presentation files.
import type { Random } from "../../gallery/sweep/random";
import { contrastRatio } from "../../src/base/color";
import type { ChartKind } from "./presentation";

const PALETTES = [
  ["2F5D50", "C08A2E", "8FB39A", "6B4E3D", "4A6FA5", "A34A28"],
  ["003A70", "E35205", "6BA4B8", "F2A900", "7A9A01", "5F259F"],
  ["C8102E", "1D252D", "768692", "E57200", "005EB8", "00843D"],
  ["005F73", "EE9B00", "94D2BD", "9B2226", "0A9396", "BB3E03"],
  ["5B2C83", "F28E2B", "59A14F", "E15759", "76B7B2", "9C755F"],
  ["0B6E4F", "FA9F42", "08A045", "6BBF59", "2B4162", "B0413E"],
  ["1F4E79", "2E9CCA", "AAABB8", "D1495B", "EDAE49", "00798C"],
  ["E4002B", "54585A", "A7A8AA", "FFB81C", "0072CE", "78BE20"],
];
const ON_DARK = [
  ["FCA311", "4EA8DE", "90BE6D", "E07A5F", "C77DFF", "F9C74F"],
  ["4EA8DE", "90BE6D", "E07A5F", "C77DFF", "F9C74F", "FCA311"],
  ["90BE6D", "E07A5F", "C77DFF", "F9C74F", "FCA311", "4EA8DE"],
];
const FONTS = [
  ["Georgia", "Calibri"],
  ["Arial", "Arial"],
  ["Verdana", "Verdana"],
  ["Segoe UI Semibold", "Segoe UI"],
  ["Franklin Gothic Medium", "Franklin Gothic Book"],
  ["Century Gothic", "Century Gothic"],
  ["Trebuchet MS", "Arial"],
  ["Garamond", "Garamond"],
  ["Tahoma", "Tahoma"],
] as const;
const NAMES = ["Moorland", "Nightingale", "Harwick", "Ostermann", "Kilnfield", "Lindqvist"];
const CHART_KINDS: readonly ChartKind[] = ["clustered", "stacked", "line", "doughnut", "focus"];

export type CompanyLook = ReturnType<typeof companyLook>;

export function companyLook({ pick, chance, whole, some }: Random) {
  const isDark = chance(0.25);
  const light = chance(0.8) ? "FFFFFF" : pick(["F7F5F0", "F2F5F8"]);
  const ground = isDark ? pick(["14213D", "1B1B1F", "0B2E33", "2B1B3D"]) : light;
  const ink = isDark ? pick(["FFFFFF", "E8ECF4"]) : pick(["000000", "333333", "1F2933", "404040"]);
  const accents = pick(isDark ? ON_DARK : PALETTES);
  const readable = accents.find((color) => contrastRatio(`#${color}`, `#${ground}`) > 4.5);
  const bodySize = pick([14, 16, 18, 18, 20, 20, 24]);
  return {
    name: pick(NAMES),
    width: chance(0.8) ? 960 : 720,
    /** By the theme; by the master, over a theme that came with PowerPoint; or by hand in every text. */
    kept: chance(0.6) ? "theme" : pick(["master", "hand"] as const),
    isDark,
    ground,
    ink,
    muted: isDark ? pick(["9AA5BD", "A6A6A6", "B8C0CC"]) : pick(["7A7A7A", "808080", "595959", "6B7280"]),
    accents,
    onAccent: contrastRatio(`#${accents[0]}`, "#ffffff") > 3 ? "FFFFFF" : "000000",
    cardFill: isDark ? "3A4660" : pick(["F2F2F2", "E7EBF0", "FFFFFF"]),
    fonts: pick(FONTS),
    titleSize: pick([24, 28, 28, 32, 36].filter((size) => size >= bodySize + 4)),
    titleColor: readable && chance(0.5) ? readable : ink,
    isTitleBold: chance(0.4),
    /** In the colour of the titles. */
    hasSubtitles: chance(0.15),
    bodySize,
    smallSize: pick([8, 9, 10, 10]),
    /** What most words stand in. */
    writes: pick(["bullets", "bullets", "paragraphs", "boxes", "mixed"] as const),
    bullet: pick(["•", "•", "–", "▪"]),
    variesSizes: chance(0.2),
    nameAt: pick(["master", "master", "footer", "none"] as const),
    hasNumbers: chance(0.8),
    hasSources: chance(0.6),
    hasNotes: chance(0.35),
    hasLegalLine: chance(0.2),
    hasChartHeadings: chance(0.35),
    decoration: pick(["none", "left band", "top band", "line", "bottom band"] as const),
    coverGround: chance(0.5) ? accents[0] : undefined,
    tables: pick(["style", "filled", "filled", "ruled"] as const),
    tableSize: pick([11, 12, 14, 16, 18]),
    chartKinds: some(CHART_KINDS, 1, CHART_KINDS.length),
    chartSize: pick([10, 12, 12, 14]),
    seriesCount: whole(2, 4),
    slideCount: whole(6, 15),
  };
}
