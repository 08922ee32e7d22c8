import type { LabelItemKey } from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import type { LabelDatum } from "../labels/labelDatum";
import { labelFontSize, labelMidY, textLines } from "../labels/labelGeometry";
import type { Point, Rect } from "../rect";
import { DEFAULT_FONT_FAMILY, lineHeightPx } from "../textDefaults";
import { type ChartLayer, EDITOR_ONLY_CLASS, raisedLayerGroup } from "./layers";
import { createSvgElement, ensureSvgStyle, translation } from "./svgElements";
import { joinByKey, setAttributes } from "./transitions";

/** Carries the label item that a click on the ghost pins at its spot. */
export const RESTORE_KEY_ATTRIBUTE = "data-pv-restore-key";

const ICON_SIZE = 14;
const ICON_GAP = 5;
const PILL_PAD_X = 7;
const PILL_PAD_Y = 4;

/** More of them would only be in the way of the marks. */
const MAX_GHOSTS = 60;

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

const PARTS = `
<rect class="pv-ghost-restore-bg" rx="6" ry="6"/>
<rect class="pv-ghost-hit" fill="transparent"/>
<g class="pv-ghost-rest"><text class="pv-ghost-value"/></g>
<title>Too crowded to show — click to pin here</title>
<g class="pv-ghost-restore-icon"><g transform="translate(-6,-6) scale(0.5)">
<path d="M21 2v6h-6"/><path d="M3 12a9 9 0 0 1 15-6.7L21 8"/>
<path d="M3 22v-6h6"/><path d="M21 12a9 9 0 0 1-15 6.7L3 16"/>
</g></g>`;

/** The label as a ghost: nothing at rest, an offer to pin it on hover. */
export const asGhostLabel = (label: LabelDatum, restoreKey: LabelItemKey): LabelDatum => ({
  ...label,
  ghost: true,
  restoreKey,
});

/** Draws the labels that were too crowded to show. */
export function drawGhostLabels(
  layer: ChartLayer,
  groupClass: string,
  itemClass: string,
  ghosts: readonly LabelDatum[],
) {
  if (ghosts.length > 0) ensureSvgStyle(layer, "data-pv-ghost-style", STYLE);
  const parent = raisedLayerGroup(layer, groupClass);
  const drawn = ghosts.length > MAX_GHOSTS ? [] : ghosts;
  joinByKey(parent, `g.${itemClass}`, drawn, (ghost) => ({
    class: `${itemClass} pv-ghost-label ${EDITOR_ONLY_CLASS}`,
    transform: translation(ghost),
    [RESTORE_KEY_ATTRIBUTE]: ghost.restoreKey,
  })).each(function (ghost) {
    if (!this.firstChild) {
      this.append(newParts());
      this.addEventListener("pointerdown", (event) => event.stopPropagation());
    }
    updateGhost(this, ghost);
  });
}

let parsedParts: SVGGElement | undefined;

/** Read from the markup once: copies are far cheaper. */
function newParts(): DocumentFragment {
  if (!parsedParts) {
    parsedParts = createSvgElement("g");
    parsedParts.innerHTML = PARTS;
  }
  const parts = document.createDocumentFragment();
  for (const part of parsedParts.children) parts.append(part.cloneNode(true));
  return parts;
}

function updateGhost(group: SVGGElement, ghost: LabelDatum) {
  const size = labelFontSize(ghost.style);
  const { pill, icon } = ghostBox(ghost, size);
  for (const rect of group.querySelectorAll("rect")) setAttributes(rect, { ...pill });
  const iconGroup = group.querySelector(".pv-ghost-restore-icon");
  if (iconGroup) setAttributes(iconGroup, { transform: translation(icon) });
  const text = group.querySelector("text");
  if (!text) return;
  setAttributes(text, {
    y: labelMidY(ghost),
    "text-anchor": ghost.textAnchor ?? "middle",
    "dominant-baseline": "central",
    fill: ghost.color ?? "#000",
    "font-size": size,
    "font-family": ghost.style?.fontFamily ?? DEFAULT_FONT_FAMILY,
  });
  text.textContent = textLines(ghost.text).join(" ");
}

/** The hover pill around value and icon, and the icon's centre, relative to the anchor point. */
function ghostBox(ghost: LabelDatum, size: number): { pill: Rect; icon: Point } {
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
