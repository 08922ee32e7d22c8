// Weight, dashes and ends of lines, for the panels of the bar.
import type { ShapeElement } from "../../deck/model/schemas";
import { createSegmentedControl, type SegmentedChoice } from "../../ui/controls/segmentedControl";
import { element } from "../../ui/element";
import { type IconName, iconSvg } from "../../ui/icons";
import type { BarPanel } from "./barControls";

/** Undefined for a solid line. */
export type Dash = ShapeElement["dash"];
/** Undefined for an end without a head. */
export type LineEnd = ShapeElement["headEnd"];

export interface LineLook {
  /** "none" without a line. */
  color: string;
  /** In points. */
  width: number;
  dash?: Dash;
}

export interface LineControl {
  current: () => LineLook;
  minWidth: number;
  onWidth: (width: number) => void;
  onDash: (dash: Dash) => void;
}

const MAX_WIDTH = 24;

export function lineStyleRow({ current, minWidth, onWidth, onDash }: LineControl): BarPanel {
  const width = element("input", "qd-line-width-input");
  Object.assign(width, { type: "number", min: String(minWidth), max: String(MAX_WIDTH), step: "0.5" });
  width.title = width.ariaLabel = "Weight (pt)";
  width.addEventListener("change", () => {
    onWidth(readWidth(width.value, minWidth));
    width.value = String(current().width);
  });
  const dash = createSegmentedControl({
    label: "Dash",
    value: current().dash,
    choices: DASH_CHOICES,
    onSelect: onDash,
  });
  const refresh = () => {
    if (!width.matches(":focus")) width.value = String(current().width);
    dash.set(current().dash);
  };
  refresh();
  return { content: [element("div", "qd-line-row", width, dash.el)], refresh };
}

/** The typed width, rounded to half points; the least width if the text isn't a number. */
export function readWidth(typed: string, minWidth: number): number {
  const width = Math.round(Number(typed) * 2) / 2;
  return Math.min(MAX_WIDTH, Math.max(minWidth, width || 0));
}

export interface LineEndsControl {
  current: () => { head: LineEnd; tail: LineEnd };
  onHead: (end: LineEnd) => void;
  onTail: (end: LineEnd) => void;
}

export function arrowheadControls({ current, onHead, onTail }: LineEndsControl): BarPanel {
  const head = createSegmentedControl({
    label: "Start",
    value: current().head,
    choices: LINE_END_CHOICES.map((choice) => ({ ...choice, content: mirrorGlyph(choice.content) })),
    onSelect: onHead,
  });
  const tail = createSegmentedControl({
    label: "End",
    value: current().tail,
    choices: LINE_END_CHOICES,
    onSelect: onTail,
  });
  const title = (text: string) => element("div", "qd-swatch-grid-label", text);
  return {
    content: [title("Start"), head.el, title("End"), tail.el],
    refresh: () => {
      head.set(current().head);
      tail.set(current().tail);
    },
  };
}

const DASH_CHOICES: readonly SegmentedChoice<Dash>[] = [
  { value: undefined, label: "Solid", content: lineSwatchMarkup("") },
  { value: "dash", label: "Dash", content: lineSwatchMarkup("dashed") },
  { value: "dot", label: "Dot", content: lineSwatchMarkup("dotted") },
  { value: "dashDot", label: "Dash dot", content: glyph("dashDot") },
];

const LINE_END_CHOICES: readonly (SegmentedChoice<LineEnd> & { content: string })[] = [
  { value: undefined, label: "None", content: glyph("lineEndNone") },
  { value: "triangle", label: "Triangle", content: glyph("lineEndTriangle") },
  { value: "arrow", label: "Arrow", content: glyph("lineEndArrow") },
  { value: "oval", label: "Oval", content: glyph("lineEndOval") },
  { value: "diamond", label: "Diamond", content: glyph("lineEndDiamond") },
];

function lineSwatchMarkup(look: "" | "dashed" | "dotted"): string {
  return `<span class="qd-line-swatch${look && ` qd-line-swatch--${look}`}"></span>`;
}

function glyph(name: IconName): string {
  return iconSvg(name, { attrs: 'width="24" height="14"' });
}

function mirrorGlyph(markup: string): string {
  return `<span class="pvs-fb-mirrored">${markup}</span>`;
}
