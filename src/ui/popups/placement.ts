// Computes the position of a floating panel: beside its anchor, inside the window. All lengths are CSS px of the
// viewport.

export type Side = "below" | "above" | "right" | "left";
export type AnchorRect = Pick<DOMRect, "left" | "right" | "top" | "bottom" | "width" | "height">;

export interface PlacementInput {
  anchor: AnchorRect;
  /** Measured while the panel is laid out. */
  panel: { width: number; height: number };
  viewport: { width: number; height: number };
  prefer: Side;
  /** For `computeSidePlacement`: "start" lines up the start edges, otherwise the panel is centred. */
  align?: "start" | "center";
  /** Distance between anchor and panel. */
  gap?: number;
  /** Least distance from the window's edges. */
  margin?: number;
}

const SIDE_CLASSES = ["is-above", "is-below", "is-left", "is-right"];

/**
 * The top-left corner of a panel with fixed positioning. If neither side has room, "above" and "below" keep the
 * preferred side; "right" and "left" use the other one.
 */
export function computeFixedPosition(input: PlacementInput): { side: Side; left: number; top: number } {
  const { anchor, panel, viewport, prefer, gap = 8, margin = 8 } = input;
  const clampLeft = (left: number) => clampInto(left, panel.width, viewport.width, margin);
  const clampTop = (top: number) => clampInto(top, panel.height, viewport.height, margin);

  if (prefer === "below" || prefer === "above") {
    const tops = { below: anchor.bottom + gap, above: anchor.top - panel.height - gap };
    const fits = {
      below: tops.below + panel.height <= viewport.height - margin,
      above: tops.above >= margin,
    };
    const other = prefer === "below" ? "above" : "below";
    const side = fits[prefer] || !fits[other] ? prefer : other;
    return { side, left: clampLeft(anchor.left), top: clampTop(tops[side]) };
  }
  const lefts = { right: anchor.right + gap, left: anchor.left - panel.width - gap };
  const fits = { right: lefts.right + panel.width <= viewport.width - margin, left: lefts.left >= margin };
  const side = fits[prefer] ? prefer : prefer === "right" ? "left" : "right";
  return { side, left: clampLeft(lefts[side]), top: clampTop(anchor.top) };
}

/**
 * For panels that their own style sheet puts beside the anchor: the side with room, and how far the panel moves
 * along the other axis to stay in the window (positive: right or down).
 */
export function computeSidePlacement(input: PlacementInput): { side: Side; shift: number } {
  const { anchor, panel, viewport, prefer, align, gap = 8, margin = 8 } = input;
  const room: Record<Side, number> = {
    above: anchor.top,
    below: viewport.height - anchor.bottom,
    left: anchor.left,
    right: viewport.width - anchor.right,
  };
  const opposite = { above: "below", below: "above", left: "right", right: "left" } as const;
  const isVertical = prefer === "above" || prefer === "below";
  const need = gap + (isVertical ? panel.height : panel.width);
  const hasRoom = room[prefer] >= need || room[opposite[prefer]] <= room[prefer];
  const side = hasRoom ? prefer : opposite[prefer];

  const [start, length, size, extent] = isVertical
    ? [anchor.left, anchor.width, panel.width, viewport.width]
    : [anchor.top, anchor.height, panel.height, viewport.height];
  if (align === "start") {
    const overflow = start + size - (extent - margin);
    return { side, shift: overflow > 0 ? -Math.min(overflow, start - margin) : 0 };
  }
  const near = start + length / 2 - size / 2;
  const far = near + size;
  if (near < margin) return { side, shift: margin - near };
  return { side, shift: far > extent - margin ? extent - margin - far : 0 };
}

/** Sets the class ("is-above", …) and `--pv-tip-shift` by which the tip's style sheet places it. */
export function positionTip(
  anchor: Element,
  tip: HTMLElement,
  options: Pick<PlacementInput, "prefer" | "align" | "gap" | "margin">,
) {
  tip.style.setProperty("--pv-tip-shift", "0px");
  tip.classList.remove(...SIDE_CLASSES);
  const placement = computeSidePlacement({
    anchor: anchor.getBoundingClientRect(),
    panel: { width: tip.offsetWidth, height: tip.offsetHeight },
    viewport: viewportOf(anchor),
    ...options,
  });
  tip.classList.add(`is-${placement.side}`);
  tip.style.setProperty("--pv-tip-shift", `${placement.shift}px`);
  return placement;
}

/** The anchor of a menu that opens at the pointer. */
export function pointAnchor(x: number, y: number): AnchorRect {
  return { left: x, right: x, top: y, bottom: y, width: 0, height: 0 };
}

/** Keeps the start edge at the margin when the panel is larger than the room. */
export function clampInto(value: number, size: number, extent: number, margin: number) {
  return Math.max(margin, Math.min(value, extent - size - margin));
}

export function viewportOf(element: Element) {
  const view = element.ownerDocument.defaultView ?? window;
  return { width: view.innerWidth, height: view.innerHeight };
}
