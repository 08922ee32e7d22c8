import { growRect, type Rect } from "../../base/rect";
import type { ChartLayer } from "../../chart/draw/layers";
import { createSvgElement } from "../../chart/draw/svgElements";
import type { Attributes } from "../../chart/draw/transitions";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";
import type { RingOutline } from "../graphicGeometry";
import { editorOverlayGroup, HOVER_COLOR, RANGE_PREVIEW_COLOR, SELECTION_COLOR } from "./overlayGroup";
import { drawMoveCross, drawTextBoxRing, moveCrossPoint, paddedTextBox, type RingGrips } from "./textBoxRing";

export interface Ring {
  rect: Rect;
  /** The ring follows this in place of the box. */
  outline?: RingOutline;
  /** A text gets a box in place of the glow. */
  textBox?: boolean;
  moveCross?: boolean;
  /** Turns the ring with its part: a detached legend stays upright beside a turned chart. */
  transform?: string;
}

export interface SelectionRing extends Ring, RingGrips {}

export interface HoverRing extends Ring {
  /** Around a whole legend. */
  frame?: boolean;
}

/** If there are more rings, those of one look become one path, as the browser blurs each element separately. */
const MAX_SEPARATE_RINGS = 200;
const INNER_INSET_PX = 1.5;
const MIN_INNER_SIDE_PX = 4;
const FADE_OUT_ID = "pv-ring-fade-out";
const FADE_EASING = "cubic-bezier(0.2, 0, 0, 1)";

/** The content of each group of rings, to detect a redraw without a change. */
const ringSignatures = new WeakMap<Element, string>();

/** The first rings fade in, and the last fade out. With `onlyMoved`, rings that stand where they were stay as they are. */
export function drawSelectionRings(
  layer: ChartLayer,
  rings: readonly SelectionRing[],
  { onlyMoved = false } = {},
) {
  const group = editorOverlayGroup(layer, "pv-selection-rings");
  const node = group.node()!;
  const before = ringSignatures.get(node) ?? "";
  const signature = rings.map(ringSignature).join("|");
  if (onlyMoved && signature === before) return;
  if (signature !== before) for (const animation of node.getAnimations()) animation.cancel();
  ringSignatures.set(node, signature);
  if (rings.length === 0) {
    if (before) fadeOut(node);
    return;
  }
  node.replaceChildren();
  if (!before && ringAnimationsEnabled()) {
    node.animate({ opacity: [0, 1] }, { duration: 120, easing: FADE_EASING });
  }
  const separate = rings.length > MAX_SEPARATE_RINGS ? drawJoinedRings(group, rings) : rings;
  for (const ring of separate) {
    const own = groupOfRing(group, ring);
    if (isTextBox(ring)) drawTextBoxRing(own, ring);
    else drawGlowRing(own, ring, SELECTION_COLOR, "pv-sel-ring");
  }
}

export function drawHoverRing(layer: ChartLayer, rings: readonly HoverRing[]) {
  const all = editorOverlayGroup(layer, "pv-hover-ring");
  all.node()?.replaceChildren();
  for (const ring of rings) {
    const group = groupOfRing(all, ring);
    const node = group.node()!;
    const box = paddedTextBox(group, ring.rect);
    if (ring.frame) {
      const paint = { fill: "rgba(240, 140, 46, 0.08)", stroke: HOVER_COLOR, "stroke-width": 1 };
      node.append(createSvgElement("rect", { class: "pv-hover-frame", ...box, ...paint }));
    } else if (isTextBox(ring)) {
      node.append(
        createSvgElement("rect", { class: "pv-hover-box", ...box, fill: "rgba(240, 140, 46, 0.4)" }),
      );
      if (ring.moveCross) drawMoveCross(group, moveCrossPoint(box), HOVER_COLOR);
    } else {
      drawGlowRing(group, ring, HOVER_COLOR, "pv-hover-ring-line");
    }
  }
}

/**
 * Marks the parts that a click with Shift would add: a frame around each text, and a white line inside every box,
 * which can be seen on marks in the preview's own blue.
 */
export function drawRangePreview(layer: ChartLayer, rings: readonly Ring[]) {
  const group = editorOverlayGroup(layer, "pv-range-preview");
  const texts = rings.filter(isTextBox).map(({ rect }) => paddedTextBox(group, rect));
  const inner = [...plainBoxes(rings), ...texts]
    .filter(hasRoomInside)
    .map((box) => growRect(box, -INNER_INSET_PX));
  const lines = (boxes: readonly Rect[], stroke: string) =>
    boxes.length > 0 ? [createSvgElement("path", { d: boxesPath(boxes), fill: "none", stroke })] : [];
  group.node()?.replaceChildren(...lines(texts, RANGE_PREVIEW_COLOR), ...lines(inner, "#ffffff"));
}

/** A white line inside a box shows the ring on a mark of its own colour. */
function drawGlowRing(
  group: ChartLayer,
  { rect, outline }: Pick<Ring, "rect" | "outline">,
  color: string,
  className: string,
) {
  const line = (attributes: Attributes) =>
    createSvgElement(outline ? "path" : "rect", {
      ...(outline ?? rect),
      fill: "none",
      stroke: color,
      "stroke-linejoin": "round",
      ...attributes,
    });
  const glow = line({ class: `${className}-glow`, "stroke-width": 6, opacity: 0.45 });
  glow.style.filter = "blur(2.5px)";
  group.node()?.append(glow, line({ class: className, "stroke-width": 1.5, opacity: 1 }));
  if (outline || !hasRoomInside(rect)) return;
  const inset = growRect(rect, -INNER_INSET_PX);
  group
    .node()
    ?.append(
      line({ class: `${className}-inner`, ...inset, stroke: "#ffffff", "stroke-width": 1, opacity: 0.8 }),
    );
}

const groupOfRing = (group: ChartLayer, { transform }: Ring): ChartLayer =>
  transform ? group.append("g").attr("transform", transform) : group;

const isTextBox = ({ textBox, outline }: Ring) => textBox === true && !outline;

const plainBoxes = (rings: readonly Ring[]) =>
  rings.filter(({ textBox, outline }) => !textBox && !outline).map(({ rect }) => rect);

const hasRoomInside = ({ width, height }: Rect) => Math.min(width, height) >= MIN_INNER_SIDE_PX;

const boxesPath = (boxes: readonly Rect[]) =>
  boxes.map(({ x, y, width, height }) => `M${x} ${y}h${width}v${height}h${-width}z`).join("");

const ringSignature = ({ outline, rect: { x, y, width, height } }: Ring) =>
  outline?.d ?? [x, y, width, height].map(Math.round).join();

const ringAnimationsEnabled = () => !prefersReducedMotion();

function fadeOut(node: SVGGElement) {
  if (!ringAnimationsEnabled()) {
    node.replaceChildren();
    return;
  }
  const timing = { id: FADE_OUT_ID, duration: 80, easing: FADE_EASING, fill: "forwards" } as const;
  const fade = node.animate({ opacity: [1, 0] }, timing);
  fade.addEventListener("finish", () => {
    fade.cancel();
    if (!ringSignatures.get(node)) node.replaceChildren();
  });
}

/** Draws all plain boxes as one ring and all texts as another, without grips. Returns the rings that are left. */
function drawJoinedRings(group: ChartLayer, rings: readonly SelectionRing[]): SelectionRing[] {
  const boxes = plainBoxes(rings);
  if (boxes.length > 0) {
    const joined = { rect: boxes[0], outline: { d: boxesPath(boxes), transform: "scale(1)" } };
    drawGlowRing(group, joined, SELECTION_COLOR, "pv-sel-ring");
  }
  const texts = rings.filter(isTextBox).map(({ rect }) => paddedTextBox(group, rect));
  if (texts.length > 0) {
    const paint = { fill: "none", stroke: SELECTION_COLOR, "stroke-width": 1 };
    group.node()?.append(createSvgElement("path", { class: "pv-sel-ring", d: boxesPath(texts), ...paint }));
  }
  return rings.filter(({ outline }) => outline);
}
