import type { BaseType, Selection } from "d3-selection";
import { GRAPHIC_ID_ATTRIBUTE } from "../graphicId";
import { inkOn } from "../inks";
import type { LabelDatum } from "../labels/labelDatum";
import { labelBox, labelFontSize, leaderLineToPoint, letterBox, textLines } from "../labels/labelGeometry";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_WEIGHT } from "../textDefaults";
import { type ChartLayer, raisedLayerGroup } from "./layers";
import { createSvgElement, translation } from "./svgElements";
import { setMultilineText } from "./svgText";
import { type Attributes, joinByKey, setAttributes } from "./transitions";

const LEADER_LOOK: Attributes = {
  class: "pv-label-leader",
  "stroke-width": 0.5,
  opacity: 1,
  "pointer-events": "none",
};
const BOX_LOOK: Attributes = { class: "pv-label-bg", rx: 2, ry: 2 };
const HALO: Attributes = {
  "stroke-width": 3,
  "stroke-linejoin": "round",
  "paint-order": "stroke",
};
const NO_HALO: Attributes = {
  stroke: null,
  "stroke-width": null,
  "stroke-linejoin": null,
  "paint-order": null,
};

/** A text's rim in the colour of the ground, which keeps it readable on marks; without a colour, it has none. */
export const haloAttributes = (ground: string | undefined): Attributes =>
  ground ? { ...HALO, stroke: ground } : NO_HALO;

/** Draws labels as groups of one kind above everything else in the layer; a label keeps its group by its key. */
export function joinLabelGroups(
  layer: ChartLayer,
  groupClass: string,
  itemClass: string,
  labels: readonly LabelDatum[],
  ground: string,
) {
  const parent = raisedLayerGroup(layer, groupClass);
  const groups = joinByKey(parent, `g.${itemClass}`, labels, (label) => ({
    transform: translation(label),
    [GRAPHIC_ID_ATTRIBUTE]: label.graphicId,
  }));
  updateLabelGroups(groups, (label) => label, ground);
}

/**
 * Writes leader line, box and text of labels whose groups stand at their anchor points already, and hold nothing
 * else. Without a label, the group is hidden.
 */
export function updateLabelGroups<Datum, Parent extends BaseType, ParentDatum>(
  groups: Selection<SVGGElement, Datum, Parent, ParentDatum>,
  labelOf: (datum: Datum) => LabelDatum | undefined,
  ground: string,
) {
  groups.each(function (datum) {
    const label = labelOf(datum);
    setAttributes(this, { display: label ? null : "none" });
    if (label) drawLabelParts(this, label, ground);
  });
}

/**
 * The look that was written last, by the label's text element. An edit moves most labels but changes the look of few.
 */
const drawnLooks = new WeakMap<Element, readonly unknown[]>();

function drawLabelParts(group: SVGGElement, label: LabelDatum, ground: string) {
  const look = lookOf(label, ground);
  if (group.lastElementChild) {
    writeChanges(group, label, ground, look);
  } else {
    group.append(copiedParts(label, ground, look));
    drawnLooks.set(group.lastElementChild!, look);
  }
}

let pattern: DocumentFragment | undefined;

/** Most new labels look like the one before: copying that and writing what differs is far cheaper. */
function copiedParts(label: LabelDatum, ground: string, look: readonly unknown[]): Node {
  if (!pattern) {
    pattern = document.createDocumentFragment();
    pattern.append(createSvgElement("text", { class: "pv-label-text", "dominant-baseline": "central" }));
  }
  writeChanges(pattern, label, ground, look);
  return pattern.cloneNode(true);
}

/** All that `writeLabel` reads, beginning with what can be written alone. */
const lookOf = (label: LabelDatum, ground: string): readonly unknown[] => [
  label.color,
  label.graphicId,
  label.text,
  ground,
  label.textAnchor,
  label.verticalAnchor,
  label.halo,
  label.background,
  label.isBoxTight,
  label.leader?.dx,
  label.leader?.dy,
  label.style?.fontSize,
  label.style?.fontFamily,
  label.style?.fontWeight,
  label.style?.rotation,
];
const TEXT_INDEX = 2;

function writeChanges(parent: ParentNode, label: LabelDatum, ground: string, look: readonly unknown[]) {
  const text = parent.lastElementChild as SVGTextElement;
  const drawn = drawnLooks.get(text);
  const lastChange = drawn ? look.findLastIndex((value, index) => value !== drawn[index]) : look.length;
  if (lastChange === -1) return;
  if (lastChange < TEXT_INDEX || (lastChange === TEXT_INDEX && isBareLine(label, text))) {
    setAttributes(text, {
      fill: label.color ?? inkOn(ground, "#000"),
      [GRAPHIC_ID_ATTRIBUTE]: label.graphicId,
    });
    if (lastChange === TEXT_INDEX) text.firstChild!.nodeValue = label.text;
  } else {
    writeLabel(parent, label, ground);
  }
  drawnLooks.set(text, look);
}

/** One line without box, leader or turn, before and after: new words change nothing else about it. */
const isBareLine = (label: LabelDatum, text: Element) =>
  !label.background &&
  !label.leader &&
  !label.style?.rotation &&
  text.firstChild instanceof Text &&
  textLines(label.text).length === 1;

function writeLabel(parent: ParentNode, label: LabelDatum, ground: string) {
  const textPart = parent.lastElementChild as SVGTextElement;
  const box = labelBox(label);
  const midX = box.x + box.width / 2;
  const midY = box.y + box.height / 2;

  const { background: fill } = label;
  const before = textPart.previousElementSibling;
  const drawnBox = before instanceof SVGRectElement ? before : null;
  const drawnLeader = drawnBox ? drawnBox.previousElementSibling : before;
  const leader = label.leader && leaderLineToPoint(box, label.leader);
  writePart(
    drawnLeader,
    "line",
    leader && { ...LEADER_LOOK, stroke: inkOn(ground, "#000"), ...leader },
    drawnBox ?? textPart,
  );
  const shownBox = fill
    ? { ...BOX_LOOK, ...(label.isBoxTight ? letterBox(box, label.style) : box), fill }
    : undefined;
  writePart(drawnBox, "rect", shownBox, textPart);

  const { style } = label;
  const size = labelFontSize(style);
  const rotation = style?.rotation || 0;
  setAttributes(textPart, {
    y: midY,
    "text-anchor": rotation ? "middle" : (label.textAnchor ?? "middle"),
    transform: rotation ? `rotate(${-rotation},${midX},${midY})` : null,
    fill: label.color ?? inkOn(ground, "#000"),
    "font-size": size,
    "font-family": style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    "font-weight": style?.fontWeight ?? DEFAULT_FONT_WEIGHT,
    ...haloAttributes(label.halo ? ground : undefined),
    [GRAPHIC_ID_ATTRIBUTE]: label.graphicId,
  });
  setMultilineText(textPart, { text: label.text, size, x: rotation ? midX : 0 });
}

/** Most labels are only a text. A leader line and a box exist only while they have attributes. */
function writePart(
  drawn: Element | null,
  tag: "line" | "rect",
  attributes: Attributes | undefined,
  next: Element,
) {
  if (!attributes) drawn?.remove();
  else if (drawn) setAttributes(drawn, attributes);
  else next.before(createSvgElement(tag, attributes));
}
