// New elements with their initial look and place.

import { contrastRatio, LEAST_CONTRAST, mixColor } from "../../base/color";
import { plainCopy } from "../../base/plainCopy";
import { frameOf } from "../../deck/components/geometry";
import {
  type ChartElement,
  type Frame,
  type IconElement,
  newId,
  type ShapeElement,
  type ShapeType,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  type TableElement,
  type TextBoxStyle,
  type TextElement,
  type TextRole,
  type Theme,
} from "../../deck/model/schemas";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { StudioTool } from "../viewState";
import { textColorOn } from "./wordColors";

/** Width and height in points, by element kind or tool. */
export const DEFAULT_ELEMENT_SIZES = {
  text: [260, 36],
  rect: [180, 110],
  ellipse: [140, 140],
  chevron: [180, 64],
  shape: [160, 110],
  line: [200, 2],
  arrow: [200, 2],
  chart: [540, 310],
  table: [480, 130],
  icon: [64, 64],
} as const satisfies Record<string, readonly [w: number, h: number]>;

/** The shape that each drawing tool makes; "shape" draws the chosen preset. */
export const DRAW_TOOL_SHAPES: Partial<Record<StudioTool, ShapeType>> = {
  rect: "rect",
  ellipse: "ellipse",
  line: "line",
  chevron: "chevron",
  shape: "rect",
};

/** Presets that have an element shape of their own. */
const BUILTIN_SHAPE_PRESETS: Readonly<Partial<Record<string, ShapeType>>> = {
  rect: "rect",
  roundRect: "roundRect",
  ellipse: "ellipse",
  triangle: "triangle",
  chevron: "chevron",
};

/** Presets without an inside to fill. */
export const OPEN_OUTLINE_PRESETS: ReadonlySet<string> = new Set([
  "arc",
  "leftBracket",
  "rightBracket",
  "leftBrace",
  "rightBrace",
  "bracketPair",
  "bracePair",
]);

const SAMPLE_TABLE = [
  ["Item", "Q1", "Q2", "Q3"],
  ["Revenue", "12.4", "14.1", "16.0"],
  ["Cost", "8.2", "8.9", "9.4"],
  ["Margin", "4.2", "5.2", "6.6"],
];
const CASCADE_STEP = 24;

/** The middle of the slide, moved a little down and right for each existing element there. */
export function cascadeCenterBox(slide: Slide, w: number, h: number): Frame {
  let x = (SLIDE_WIDTH - w) / 2;
  let y = (SLIDE_HEIGHT - h) / 2;
  while (slide.elements.some((element) => Math.abs(element.x - x) < 6 && Math.abs(element.y - y) < 6)) {
    x += CASCADE_STEP;
    y += CASCADE_STEP;
  }
  return { x: Math.min(x, SLIDE_WIDTH - w), y: Math.min(y, SLIDE_HEIGHT - h), w, h };
}

/** `ground` is the colour under the box. */
export function newTextElement(
  theme: Theme,
  box: Frame,
  text = "Text",
  ground = theme.colors.background,
): TextElement {
  const color = textColorOn(ground, theme.colors.text) ?? theme.colors.text;
  const style = { fontSize: 18, color, bullets: false };
  return { id: newId("tx"), kind: "text", ...frameOf(box), role: "body", text, style };
}

/** `preset` is a PowerPoint shape; it decides over `shape` where it names a shape of its own. */
export function newShapeElement(shape: ShapeType, theme: Theme, box: Frame, preset?: string): ShapeElement {
  const { accent, series, text } = theme.colors;
  const fill = series[3] ?? accent;
  const labelColor = textColorOn(fill, text);
  const builtin = preset === undefined ? undefined : BUILTIN_SHAPE_PRESETS[preset];
  const kind = builtin ?? shape;
  const stored = builtin ? undefined : preset;
  const isOutline = kind === "line" || kind === "arrow" || OPEN_OUTLINE_PRESETS.has(stored ?? "");
  return {
    id: newId("sh"),
    kind: "shape",
    ...frameOf(box),
    shape: kind,
    ...(stored && { preset: stored }),
    ...(isOutline
      ? { fill: "none", stroke: accent, strokeWidth: 2 }
      : { fill, stroke: "none", strokeWidth: 0, ...(labelColor && { textStyle: { color: labelColor } }) }),
  };
}

export function newChartElement({ table, spec }: ChartModel, box: Frame): ChartElement {
  return { id: newId("ch"), kind: "chart", ...frameOf(box), table, spec };
}

/** The first row is the header; `ground` is the colour under the box. */
export function newTableElement({ colors }: Theme, box: Frame, ground = colors.background): TableElement {
  const rows = SAMPLE_TABLE.map((row) => [...row]);
  const color = textColorOn(ground, colors.text);
  // Headers are muted, which can be too little on a ground where the text colour is readable.
  const isMutedLost = contrastRatio(colors.muted, ground) < LEAST_CONTRAST;
  const headerColor = color ?? (isMutedLost ? colors.text : undefined);
  const style = {
    fontSize: 11,
    ruleColor: color ? mixColor(color, ground, 0.6) : colors.rule,
    ...(color && { color }),
    ...(headerColor && { headerColor }),
  };
  const rowHeights = rows.map(() => box.h / rows.length);
  return { id: newId("tb"), kind: "table", ...frameOf(box), header: true, rows, rowHeights, style };
}

export function newIconElement(iconId: string, theme: Theme, box: Frame): IconElement {
  return { id: newId("ic"), kind: "icon", ...frameOf(box), iconId, color: theme.colors.accent };
}

/** A copy that stands on its own: not the hosted chart, without the legend pictures made for the original. */
export function cloneElement(element: SlideElement, dx: number, dy: number): SlideElement {
  const copy = plainCopy(element);
  if (copy.kind === "chart") {
    delete copy.hostedId;
    delete copy.legendElementIds;
  }
  copy.id = newId(copy.kind.slice(0, 2));
  copy.x += dx;
  copy.y += dy;
  return copy;
}

/** The size that a text is shown in. */
export function effectiveFontSize(
  { role, style }: { role?: TextRole; style?: TextBoxStyle },
  theme: Theme,
): number {
  if (style?.fontSize) return style.fontSize;
  switch (role) {
    case "title":
      return theme.titleSize;
    case "subtitle":
      return 14;
    case "body":
    case "bullets":
      return theme.bodySize;
    case "callout":
      return 16;
    case "tracker":
    case "label":
      return 10.5;
    case "source":
    case "footer":
      return 9.5;
    default:
      return 12; // the label of a shape
  }
}

/** The theme's colours, as colour pickers offer them first. */
export function deckSwatchColors({ colors }: Theme): string[] {
  const { text, accent, muted, series, rule, background } = colors;
  const offered = [text, accent, muted, ...series.slice(0, 5), rule, background].map((color) =>
    color.toLowerCase(),
  );
  return [...new Set(offered)].filter((color) => /^#[0-9a-f]{6}$/.test(color));
}
