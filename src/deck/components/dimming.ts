// Two ways to step back behind the current item: paler colours, or a translucent panel over the others.
import { parseColor } from "../../base/color";
import { type Frame, newId, type ShapeElement, type SlideElement } from "../model/schemas";
import { isHexColor } from "../themeOps";
import { faded } from "./elementColors";

/** A translucent panel laid over what isn't current. */
export interface Dim {
  color: string;
  /** 0 to 1 */
  alpha: number;
}

const ROOM_BESIDE = 9;
const ROOM_AT_ENDS = 8;
const ROOM_BETWEEN = 4;

/** The element with its colours the share `amount` of the way toward another one. */
export function dimElementColors(element: SlideElement, toward: string, amount: number): SlideElement {
  const dim = (color: string) => faded(color, toward, amount);
  if (element.kind === "icon") return { ...element, color: dim(element.color) };
  if (element.kind === "text") {
    const { style } = element;
    return style.color ? { ...element, style: { ...style, color: dim(style.color) } } : element;
  }
  if (element.kind !== "shape") return element;
  const { textStyle } = element;
  return {
    ...element,
    fill: dim(element.fill),
    stroke: dim(element.stroke),
    ...(textStyle?.color && { textStyle: { ...textStyle, color: dim(textStyle.color) } }),
  };
}

/** Panels over all rows but the current one, counted from 1. They reach over the rules between the rows. */
export function dimOverlays(
  rows: readonly Frame[],
  current: number,
  rules: readonly Frame[],
  dim: Dim,
): ShapeElement[] {
  const runs = [
    { first: 0, last: Math.min(current - 2, rows.length - 1) },
    { first: current, last: rows.length - 1 },
  ];
  return runs
    .filter(({ first, last }) => first <= last)
    .map(({ first, last }) => {
      const bottomOf = (row: Frame) => row.y + row.h;
      const top = first === 0 ? rows[0].y - ROOM_AT_ENDS : bottomOf(rows[first - 1]) + ROOM_BETWEEN;
      const bottom =
        last === rows.length - 1 ? bottomOf(rows[last]) + ROOM_AT_ENDS : rows[last + 1].y - ROOM_BETWEEN;
      const covered = [
        ...rows.slice(first, last + 1),
        ...rules.filter((rule) => rule.y >= top && rule.y <= bottom),
      ];
      const left = Math.min(...covered.map(({ x }) => x)) - ROOM_BESIDE;
      const right = Math.max(...covered.map(({ x, w }) => x + w)) + ROOM_BESIDE;
      return {
        id: newId("sh"),
        kind: "shape",
        shape: "rect",
        name: "dim",
        x: left,
        y: top,
        w: right - left,
        h: Math.max(1, bottom - top),
        fill: overlayColor(dim),
        stroke: "transparent",
        strokeWidth: 0,
      };
    });
}

function overlayColor({ color, alpha }: Dim): string {
  const rgb = isHexColor(color.trim()) ? parseColor(color) : null;
  const { red, green, blue } = rgb ?? { red: 255, green: 255, blue: 255 };
  return `rgba(${red}, ${green}, ${blue}, ${alpha})`;
}
