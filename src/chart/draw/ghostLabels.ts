import { select } from "d3-selection";
import type { Point, Rect } from "../../base/rect";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import type { LabelDatum } from "../labels/labelDatum";
import { labelFontSize, labelMidY, textLines } from "../labels/labelGeometry";
import { DEFAULT_FONT_FAMILY, lineHeightPx } from "../textDefaults";
import { type ChartLayer, EDITOR_ONLY_CLASS, raisedLayerGroup } from "./layers";
import { ensurePart, ensureSvgStyle, translation } from "./svgElements";
import { type Attributes, joinByKey, setAttributes } from "./transitions";

/** Carries the label item that a click on the ghost pins at its spot. */
export const RESTORE_KEY_ATTRIBUTE = "data-pv-restore-key";

const ICON_SIZE = 14;
const ICON_GAP = 5;
const PILL_PAD_X = 7;
const PILL_PAD_Y = 4;

const STYLE = `
.pv-ghost-label { cursor: pointer; }
.pv-ghost-restore-bg, .pv-ghost-restore-icon { display: none; }
.pv-ghost-label:hover .pv-ghost-restore-bg, .pv-ghost-label:hover .pv-ghost-restore-icon { display: block; }
.pv-ghost-value { font-weight: 700; opacity: 0; text-decoration: line-through; }
.pv-ghost-label:hover .pv-ghost-value { opacity: 0.6; }
.pv-ghost-restore-bg { fill: rgba(37,99,235,0.10); }
.pv-ghost-label:hover .pv-ghost-restore-bg { fill: rgba(37,99,235,0.14); }
.pv-ghost-restore-icon { stroke: #2563eb; fill: none; stroke-width: 2.5; stroke-linecap: round; stroke-linejoin: round; }
`;

const OFFER = `
<rect class="pv-ghost-restore-bg" rx="6" ry="6"/>
<g class="pv-ghost-rest"><text class="pv-ghost-value"/></g>
<title>Too crowded to show — click to pin here</title>
<g class="pv-ghost-restore-icon"><g transform="translate(-6,-6) scale(0.5)">
<path d="M21 2v6h-6"/><path d="M3 12a9 9 0 0 1 15-6.7L21 8"/>
<path d="M3 22v-6h6"/><path d="M21 12a9 9 0 0 1-15 6.7L3 16"/>
</g></g>`;

/** Draws the labels without room. They are invisible until the pointer is over them, and then offer to be pinned. */
export function drawGhostLabels(
  layer: ChartLayer,
  groupClass: string,
  itemClass: string,
  ghosts: readonly LabelDatum[],
) {
  if (ghosts.length > 0) ensureSvgStyle(layer, "data-pv-ghost-style", STYLE);
  // One listener for all: a crowded chart has thousands of ghosts.
  const parent = raisedLayerGroup(layer, groupClass)
    .on("pointerdown", (event: PointerEvent) => event.stopPropagation())
    .on("pointerover", ({ target }: PointerEvent) => {
      const group = target instanceof Element && target.closest<SVGGElement>(`g.${itemClass}`);
      // A text that changes under the pointer would be entered anew, in every frame.
      if (group && !group.querySelector("text")) showOffer(group, select<Element, LabelDatum>(group).datum());
    });
  joinByKey(parent, `g.${itemClass}`, ghosts, (ghost) => ({
    class: `${itemClass} pv-ghost-label ${EDITOR_ONLY_CLASS}`,
    transform: translation(ghost),
    [RESTORE_KEY_ATTRIBUTE]: ghost.restoreKey,
  })).each(function (ghost) {
    const { pill } = ghostBox(ghost);
    setAttributes(ensurePart(this, "rect", "pv-ghost-hit"), { ...pill, fill: "transparent" });
    if (this.querySelector("text")) showOffer(this, ghost);
  });
}

/** Value and icon are created when the pointer first enters: a crowded chart has many ghosts that are never used. */
function showOffer(group: SVGGElement, ghost: LabelDatum) {
  if (!group.querySelector("text")) group.insertAdjacentHTML("beforeend", OFFER);
  const { pill, icon } = ghostBox(ghost);
  const part = (selector: string, attributes: Attributes) => {
    const found = group.querySelector(selector);
    if (found) setAttributes(found, attributes);
    return found;
  };
  part(".pv-ghost-restore-bg", { ...pill });
  part(".pv-ghost-restore-icon", { transform: translation(icon) });
  const text = part("text", {
    y: labelMidY(ghost),
    "text-anchor": ghost.textAnchor ?? "middle",
    "dominant-baseline": "central",
    fill: ghost.color ?? "#000",
    "font-size": labelFontSize(ghost.style),
    "font-family": ghost.style?.fontFamily ?? DEFAULT_FONT_FAMILY,
  });
  if (text) text.textContent = textLines(ghost.text).join(" ");
}

/** The hover pill around value and icon, and the icon's centre, relative to the anchor point. */
function ghostBox(ghost: LabelDatum): { pill: Rect; icon: Point } {
  const size = labelFontSize(ghost.style);
  const width = estimateTextWidth(textLines(ghost.text).join(" "), size);
  const height = lineHeightPx(size);
  const textX = ghost.textAnchor === "start" ? 0 : ghost.textAnchor === "end" ? -width : -width / 2;
  const midY = labelMidY(ghost);
  const iconX = textX + width + ICON_GAP + ICON_SIZE / 2;
  const left = textX - PILL_PAD_X;
  const pill = {
    x: left,
    y: midY - height / 2 - PILL_PAD_Y,
    width: iconX + ICON_SIZE / 2 + PILL_PAD_X - left,
    height: height + 2 * PILL_PAD_Y,
  };
  return { pill, icon: { x: iconX, y: midY } };
}
