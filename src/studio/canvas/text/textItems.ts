// Shows the edited text in the page, drawn as on the slide, and converts between places in the page and offsets in the
// text. A page number is shown in digits, but counts as the characters of its token "{page}".
import { LINE_SEPARATOR } from "../../../deck/model/bullets";
import { fillTextBody, paragraphNode } from "../../../slides/render/textBody";
import { itemText, type TextItem, type TextPoint, type TextState } from "./textState";

/** The slide's number and the number of slides. */
export interface PageNumbers {
  n: number;
  total: number;
}

interface Selected {
  start: TextPoint;
  end: TextPoint;
}

/** Replaces the root's content and places the selection. */
export function writeTextState(
  root: HTMLElement,
  { items, start, end }: TextState,
  bulleted: boolean,
  page: PageNumbers,
): void {
  const nodes = items.map((item) => itemNode(item, bulleted, page));
  fillTextBody(root, nodes, bulleted);
  const [from, to] = [start, end].map(({ item, offset }) => placeIn(nodes[item], offset));
  getSelection()?.setBaseAndExtent(from.node, from.offset, to.node, to.offset);
}

export function itemNodes(root: HTMLElement, bulleted: boolean): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(bulleted ? "li" : ":scope > .pvr-p")];
}

/** The text in an item of the page, with "{page}" for a page number. */
export function shownText(item: HTMLElement): string {
  return leavesOf(item)
    .map(({ text }) => text)
    .join("");
}

/** The positions of a page's range in the shown text; undefined if it lies elsewhere. */
export function pointsOf(nodes: readonly HTMLElement[], range: StaticRange | Range): Selected | undefined {
  const end = pointOf(nodes, range.endContainer, range.endOffset, "end");
  if (range.collapsed) return end && { start: end, end };
  const start = pointOf(nodes, range.startContainer, range.startOffset, "start");
  return start && end && { start, end };
}

/** The box of the caret in client coordinates. */
export function caretBox(): DOMRect | undefined {
  const selection = getSelection();
  const { focusNode, focusOffset } = selection ?? {};
  if (!focusNode || focusOffset === undefined) return undefined;
  const caret = document.createRange();
  caret.setStart(focusNode, focusOffset);
  const box = caret.getBoundingClientRect();
  // A caret on an empty line has no box of its own.
  return box.height === 0 && focusNode instanceof Element ? focusNode.getBoundingClientRect() : box;
}

function itemNode(item: TextItem, bulleted: boolean, page: PageNumbers): HTMLElement {
  const node = paragraphNode(item.runs, bulleted ? item : undefined);
  // An empty item has no line for the caret without a break.
  if (itemText(item) === "") node.replaceChildren(document.createElement("br"));
  else showPageNumbers(node, page);
  return node;
}

function showPageNumbers(node: HTMLElement, { n, total }: PageNumbers) {
  for (const leaf of leavesOf(node)) {
    const parts = leaf.text.split(/(\{pages?\})/);
    if (parts.length === 1) continue;
    const shown = parts.map((part, i) => {
      if (i % 2 === 0) return part;
      const figures = document.createElement("span");
      figures.dataset.pageToken = part;
      figures.textContent = String(part === "{page}" ? n : total);
      return figures;
    });
    leaf.node.replaceWith(...shown.filter((part) => part !== ""));
  }
}

interface Leaf {
  node: Text | HTMLBRElement;
  /** The part of the text that the node shows: "{page}" for a page number. */
  text: string;
}

/** Texts and line breaks in reading order. A break at the very end only gives the last line its height. */
function leavesOf(item: HTMLElement): Leaf[] {
  const leaves: Leaf[] = [];
  const nodes = document.createTreeWalker(item, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    if (node instanceof Text) leaves.push({ node, text: node.parentElement?.dataset.pageToken ?? node.data });
    else if (node instanceof HTMLBRElement) leaves.push({ node, text: LINE_SEPARATOR });
  }
  const last = leaves.at(-1);
  if (last?.node instanceof HTMLBRElement) last.text = "";
  return leaves;
}

function pointOf(
  nodes: readonly HTMLElement[],
  container: Node,
  offset: number,
  side: "start" | "end",
): TextPoint | undefined {
  const item = nodes.findIndex((node) => node.contains(container));
  if (item >= 0) return { item, offset: offsetIn(nodes[item], container, offset, side) };
  if (!nodes.some((node) => container.contains(node))) return undefined;
  // Between items: where the next one begins, or where the last one ends.
  const following = container.childNodes[offset];
  const next = following ? nodes.findIndex((node) => following.contains(node)) : -1;
  if (next >= 0) return { item: next, offset: 0 };
  return { item: nodes.length - 1, offset: shownText(nodes[nodes.length - 1]).length };
}

function offsetIn(item: HTMLElement, container: Node, offset: number, side: "start" | "end"): number {
  const place = document.createRange();
  place.setStart(container, offset);
  let before = 0;
  for (const { node, text } of leavesOf(item)) {
    if (node === container && node instanceof Text) {
      if (node.data === text) return before + offset;
      // Nothing is written within a page number.
      const isPast = side === "start" ? offset === node.length : offset > 0;
      return before + (isPast ? text.length : 0);
    }
    if (place.comparePoint(node, 0) >= 0) return before;
    before += text.length;
  }
  return before;
}

function placeIn(item: HTMLElement, offset: number): { node: Node; offset: number } {
  let rest = offset;
  for (const { node, text } of leavesOf(item)) {
    if (node instanceof Text && rest <= text.length) {
      if (node.data === text) return { node, offset: rest };
      return { node, offset: rest > 0 ? node.length : 0 };
    }
    if (rest === 0 && node.parentNode) {
      return { node: node.parentNode, offset: [...node.parentNode.childNodes].indexOf(node) };
    }
    rest -= text.length;
  }
  return { node: item, offset: item.childNodes.length };
}
