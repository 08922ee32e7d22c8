import type { TextBoxStyle } from "../../../deck/model/schemas";

/** In points. In a narrower box, wrapped words would be broken. */
const LEAST_WIDTH = 80;

/**
 * Lines that were broken by hand wrap by themselves once typing makes them longer than their box, unless that would
 * break a word. Call the returned function after each change of the text; it answers whether the text wraps now.
 */
export function wrapWhenTooLong(node: HTMLElement, style: TextBoxStyle): () => boolean {
  // A box that follows its text has no width of its own.
  const isFixed = style.wrap === false && style.autofit !== "resize" && !style.vertical;
  if (!isFixed || innerWidth(node) < LEAST_WIDTH || isTooLong(node)) return () => false;
  const { alignItems } = node.style;
  return () => {
    node.classList.add("pvr-nowrap");
    node.style.alignItems = alignItems;
    if (!isTooLong(node)) return false;
    node.classList.remove("pvr-nowrap");
    node.style.alignItems = "";
    if (!breaksWords(node)) return true;
    node.classList.add("pvr-nowrap");
    node.style.alignItems = alignItems;
    return false;
  };
}

/** Whether a word is longer than the box, whose lines wrap. */
function breaksWords(node: HTMLElement): boolean {
  const { overflowWrap } = node.style;
  node.style.overflowWrap = "normal";
  const isBroken = [...node.children].some((line) => line.scrollWidth > line.clientWidth + 1);
  node.style.overflowWrap = overflowWrap;
  return isBroken;
}

/** Unwrapped paragraphs are as wide as their words. */
function isTooLong(node: HTMLElement): boolean {
  const room = innerWidth(node) + 1;
  return [...node.children].some((line) => line instanceof HTMLElement && line.offsetWidth > room);
}

function innerWidth(node: HTMLElement): number {
  const { paddingLeft, paddingRight } = getComputedStyle(node);
  return node.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
}
