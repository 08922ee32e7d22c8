import { measureText } from "./measureText";

const SMALLEST_SCALE = 0.5;
const MAX_REMEMBERED = 500;

/** Scales by a text's box, look and content: thumbnails and redrawn slides don't measure again. */
const scales = new Map<string, number>();
const boxes = new WeakMap<Element, { w: number; h: number; hasAmpleRoom: boolean }>();

/**
 * Draws a text body smaller, at most by half, so that it fits a box of w × h. Vertical text stays as it is. Text with
 * ample room isn't measured before it changes.
 */
export function shrinkToFit(node: HTMLElement, w: number, h: number, hasAmpleRoom = false) {
  if (!document.body || node.style.writingMode) return;
  boxes.set(node, { w, h, hasAmpleRoom });
  if (hasAmpleRoom) return;
  // Adding the same listener again has no effect.
  document.fonts.addEventListener("loadingdone", refitTexts);
  setScale(node, 1);
  setScale(node, fittingScale(node, w, h));
}

/** For a text whose content has changed in the same box. */
export function shrinkAgain(node: HTMLElement) {
  const box = boxes.get(node);
  if (box) shrinkToFit(node, box.w, box.h);
}

/** A font that arrives changes what fits. */
function refitTexts() {
  scales.clear();
  for (const node of document.querySelectorAll<HTMLElement>(".pvr-text")) {
    if (!boxes.get(node)?.hasAmpleRoom) shrinkAgain(node);
  }
}

function setScale(node: HTMLElement, scale: number) {
  const size = scale < 1 ? `${100 / scale}%` : "";
  Object.assign(node.style, {
    width: size,
    height: size,
    transform: scale < 1 ? `scale(${scale})` : "",
    transformOrigin: scale < 1 ? "0 0" : "",
  });
}

function fittingScale(node: HTMLElement, w: number, h: number): number {
  const { style, className, dataset, innerHTML } = node;
  const key = [`${w}x${h}`, style.cssText, className, dataset.bullet ?? "", innerHTML].join("|");
  let scale = scales.get(key);
  if (scale === undefined) {
    scale = measureScale(node, w, h);
    if (scales.size > MAX_REMEMBERED) scales.clear();
    scales.set(key, scale);
  }
  return scale;
}

function measureScale(node: HTMLElement, w: number, h: number): number {
  return measureText(node, (heightAt) => {
    const scaledHeight = (scale: number) => heightAt(w / scale) * scale;
    if (scaledHeight(1) <= h + 0.5) return 1;
    if (scaledHeight(SMALLEST_SCALE) > h) return SMALLEST_SCALE;
    let fits = SMALLEST_SCALE;
    let overflows = 1;
    for (let step = 0; step < 8; step++) {
      const middle = (fits + overflows) / 2;
      if (scaledHeight(middle) <= h) fits = middle;
      else overflows = middle;
    }
    return Math.floor(fits * 100) / 100;
  });
}
