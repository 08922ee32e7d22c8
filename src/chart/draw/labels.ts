import type { BaseType, Selection } from "d3-selection";
import { GRAPHIC_ID_ATTRIBUTE } from "../graphicId";
import type { LabelDatum } from "../labels/labelDatum";
import { labelBox, labelFontSize, leaderLineToPoint, tightBox } from "../labels/labelGeometry";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_WEIGHT } from "../textDefaults";
import { type ChartLayer, raisedLayerGroup } from "./layers";
import { createSvgElement, translation } from "./svgElements";
import { setMultilineText } from "./svgText";
import { type Attributes, joinByKey, setAttributes } from "./transitions";

const LEADER_LOOK: Attributes = {
  stroke: "#000",
  "stroke-width": 0.5,
  opacity: 1,
  "pointer-events": "none",
};
const HALO: Attributes = {
  stroke: "#fff",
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

/** Draws labels as groups of one kind above everything else in the layer; a label keeps its group by its key. */
export function joinLabelGroups(
  layer: ChartLayer,
  groupClass: string,
  itemClass: string,
  labels: readonly LabelDatum[],
) {
  const parent = raisedLayerGroup(layer, groupClass);
  const groups = joinByKey(parent, `g.${itemClass}`, labels, (label) => ({
    transform: translation(label),
    [GRAPHIC_ID_ATTRIBUTE]: label.graphicId,
  }));
  updateLabelGroups(groups, (label) => label);
}

/**
 * Writes leader line, box and text of labels whose groups stand at their anchor points already, and hold nothing
 * else. Without a label, the group is hidden.
 */
export function updateLabelGroups<Datum, Parent extends BaseType, ParentDatum>(
  groups: Selection<SVGGElement, Datum, Parent, ParentDatum>,
  labelOf: (datum: Datum) => LabelDatum | undefined,
) {
  groups.each(function (datum) {
    const label = labelOf(datum);
    setAttributes(this, { display: label ? null : "none" });
    if (label) drawLabelParts(this, label);
  });
}

/** The parts of a label in painting order. */
const newLabelParts = () => [
  createSvgElement("line", { class: "pv-label-leader", display: "none" }),
  createSvgElement("rect", { class: "pv-label-bg", rx: 2, ry: 2, display: "none" }),
  createSvgElement("text", { class: "pv-label-text", "dominant-baseline": "central" }),
];

let pattern: DocumentFragment | undefined;

/** Most new labels look like the one before: copying that and writing what differs is far cheaper. */
function drawLabelParts(group: SVGGElement, label: LabelDatum) {
  if (group.firstChild) {
    writeLabel(group, label);
    return;
  }
  if (!pattern) {
    pattern = document.createDocumentFragment();
    pattern.append(...newLabelParts());
  }
  writeLabel(pattern, label);
  group.append(pattern.cloneNode(true));
}

function writeLabel(parent: ParentNode, label: LabelDatum) {
  const [leaderPart, boxPart, textPart] = parent.children;
  const box = labelBox(label);
  const midX = box.x + box.width / 2;
  const midY = box.y + box.height / 2;

  const leader = label.leader && leaderLineToPoint(box, label.leader);
  setAttributes(leaderPart, leader ? { ...leader, ...LEADER_LOOK, display: null } : { display: "none" });

  // The box is measured by drags even where it isn't seen.
  const { x, y, width, height } = label.isBoxTight ? tightBox(box) : box;
  setAttributes(boxPart, {
    x,
    y,
    width,
    height,
    fill: label.background,
    display: label.background ? null : "none",
  });

  const { style } = label;
  const size = labelFontSize(style);
  const rotation = style?.rotation || 0;
  setAttributes(textPart, {
    y: midY,
    "text-anchor": rotation ? "middle" : (label.textAnchor ?? "middle"),
    transform: rotation ? `rotate(${-rotation},${midX},${midY})` : null,
    fill: label.color ?? "#000",
    "font-size": size,
    "font-family": style?.fontFamily ?? DEFAULT_FONT_FAMILY,
    "font-weight": style?.fontWeight ?? DEFAULT_FONT_WEIGHT,
    ...(label.halo ? HALO : NO_HALO),
    [GRAPHIC_ID_ATTRIBUTE]: label.graphicId,
  });
  setMultilineText(textPart as SVGTextElement, { text: label.text, size, x: rotation ? midX : 0 });
}
