// Which preset shapes Google Slides has too, and under which name.
import type { ShapeElement } from "../deck/model/schemas";

/** Whether a shape has to travel to Google Slides as a picture. */
export function shapeNeedsPicture(shape: ShapeElement): boolean {
  const { path, gradient, fillImage, preset, adj } = shape;
  // These looks need a picture whatever the preset is, so they are asked first.
  if (path || gradient || fillImage) return true;
  // Any key counts, even one that holds the preset's default value. A missing or empty `adj`
  // doesn't.
  const isAdjusted = Object.keys(adj ?? {}).length > 0;
  // Without a preset the answer is false: `shape` alone, such as "roundRect", never asks for a
  // picture here.
  return Boolean(preset && (isAdjusted || !SLIDES_SHAPE_TYPES.has(preset)));
}

/**
 * Each count becomes a key such as "star10" in the map below.
 */
const STAR_POINT_COUNTS = [4, 5, 6, 7, 8, 10, 12, 16, 24, 32];

/**
 * Presets whose name there follows from `toSlidesShapeType`. A name that the rule would get wrong
 * has to be written out in the map: "snip2DiagRect" would become SNIP_2_DIAG_RECT. Without the
 * trim, the line break at the start would add an empty name.
 */
const NAMED_BY_RULE = `
  ellipse triangle parallelogram trapezoid diamond hexagon heptagon octagon decagon dodecagon pie chord teardrop
  frame halfFrame plaque can cube bevel donut blockArc foldedCorner heart sun moon cloud arc
  leftBracket rightBracket bracketPair leftBrace rightBrace bracePair chevron wave doubleWave verticalScroll
  horizontalScroll
  rightArrow leftArrow upArrow downArrow leftRightArrow upDownArrow quadArrow leftRightUpArrow bentArrow leftUpArrow
  bentUpArrow curvedRightArrow curvedLeftArrow curvedUpArrow curvedDownArrow notchedRightArrow
  rightArrowCallout leftArrowCallout upArrowCallout downArrowCallout leftRightArrowCallout quadArrowCallout
  wedgeEllipseCallout cloudCallout
  mathPlus mathMinus mathMultiply mathDivide mathEqual mathNotEqual
  flowChartProcess flowChartAlternateProcess flowChartDecision flowChartPredefinedProcess flowChartInternalStorage
  flowChartDocument flowChartMultidocument flowChartTerminator flowChartPreparation flowChartManualInput
  flowChartManualOperation flowChartConnector flowChartOffpageConnector flowChartPunchedTape
  flowChartSummingJunction flowChartOr flowChartCollate flowChartSort flowChartExtract flowChartMerge
  flowChartDelay flowChartMagneticTape flowChartMagneticDisk flowChartMagneticDrum flowChartDisplay`
  .trim()
  .split(/\s+/);

/**
 * Built once as the module loads, so the two lists must stand above it, while `toSlidesShapeType`
 * may follow because function declarations are hoisted. The derived pairs come last and would
 * replace a written one with the same key.
 */
export const SLIDES_SHAPE_TYPES: ReadonlyMap<string, string> = new Map([
  ["rect", "RECTANGLE"],
  ["roundRect", "ROUND_RECTANGLE"],
  ["snip1Rect", "SNIP_1_RECTANGLE"],
  ["snip2SameRect", "SNIP_2_SAME_RECTANGLE"],
  ["snip2DiagRect", "SNIP_2_DIAGONAL_RECTANGLE"],
  ["snipRoundRect", "SNIP_ROUND_RECTANGLE"],
  ["round1Rect", "ROUND_1_RECTANGLE"],
  ["round2SameRect", "ROUND_2_SAME_RECTANGLE"],
  ["round2DiagRect", "ROUND_2_DIAGONAL_RECTANGLE"],
  ["rtTriangle", "RIGHT_TRIANGLE"],
  ["pentagon", "PENTAGON"],
  ["homePlate", "HOME_PLATE"],
  ["corner", "CORNER"],
  ["diagStripe", "DIAGONAL_STRIPE"],
  ["plus", "PLUS"],
  ["noSmoking", "NO_SMOKING"],
  ["smileyFace", "SMILEY_FACE"],
  ["lightningBolt", "LIGHTNING_BOLT"],
  ["uturnArrow", "UTURN_ARROW"],
  ["ribbon", "RIBBON"],
  ["ribbon2", "RIBBON_2"],
  ["ellipseRibbon", "ELLIPSE_RIBBON"],
  ["ellipseRibbon2", "ELLIPSE_RIBBON_2"],
  ["wedgeRectCallout", "WEDGE_RECTANGLE_CALLOUT"],
  ["wedgeRoundRectCallout", "WEDGE_ROUND_RECTANGLE_CALLOUT"],
  ["flowChartInputOutput", "FLOW_CHART_INPUT_OUTPUT"],
  ["flowChartOnlineStorage", "FLOW_CHART_ONLINE_STORAGE"],
  ["flowChartPunchedCard", "FLOW_CHART_PUNCHED_CARD"],
  ...[...NAMED_BY_RULE, ...STAR_POINT_COUNTS.map((count) => `star${count}`)].map(
    (preset): [string, string] => [preset, toSlidesShapeType(preset)],
  ),
]);

/** "leftRightArrow" is LEFT_RIGHT_ARROW there, "star10" STAR_10. */
function toSlidesShapeType(preset: string): string {
  // Puts an underscore before each capital and each whole run of digits, so "star10" doesn't end
  // as STAR_1_0. A name that began with a capital would get an underscore in front.
  return preset.replace(/[A-Z]|\d+/g, "_$&").toUpperCase();
}
