// A text under edit as list items or paragraphs of the page. An item that is empty or ends in a line break also
// holds a line-break element, which gives the caret its line.

import type { TextItem, TextPoint, TextState } from "./textState";

/** Replaces the root's content and places the selection. */
export function writeTextState(root: HTMLElement, { items, start, end }: TextState, bulleted: boolean): void {
  const nodes = items.map((item) => itemNode(item, bulleted));
  if (bulleted) {
    const list = document.createElement("ul");
    list.append(...nodes);
    root.replaceChildren(list);
  } else {
    root.replaceChildren(...nodes);
  }
  const [from, to] = [start, end].map(({ item, offset }) => placeIn(nodes[item], offset));
  getSelection()?.setBaseAndExtent(from.node, from.offset, to.node, to.offset);
}

export function itemNodes(root: HTMLElement, bulleted: boolean): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(bulleted ? "li" : ":scope > .pvr-p")];
}

/** The positions of a page's range in the shown text; undefined if it lies elsewhere. */
export function pointsOf(
  nodes: readonly HTMLElement[],
  { startContainer, startOffset, endContainer, endOffset }: StaticRange | Range,
): { start: TextPoint; end: TextPoint } | undefined {
  const start = pointOf(nodes, startContainer, startOffset);
  const end = pointOf(nodes, endContainer, endOffset);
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

function pointOf(nodes: readonly HTMLElement[], container: Node, offset: number): TextPoint | undefined {
  const item = nodes.findIndex((node) => node.contains(container));
  if (item >= 0) {
    const before = document.createRange();
    before.setStart(nodes[item], 0);
    before.setEnd(container, offset);
    return { item, offset: before.toString().length };
  }
  if (!nodes.some((node) => container.contains(node))) return undefined;
  // Between items: where the next one begins, or where the last one ends.
  const following = container.childNodes[offset];
  const next = following ? nodes.findIndex((node) => following.contains(node)) : -1;
  if (next >= 0) return { item: next, offset: 0 };
  return { item: nodes.length - 1, offset: nodes[nodes.length - 1].textContent?.length ?? 0 };
}

function placeIn(item: HTMLElement, offset: number): { node: Node; offset: number } {
  const texts = document.createTreeWalker(item, NodeFilter.SHOW_TEXT);
  let rest = offset;
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const length = node.textContent?.length ?? 0;
    if (rest <= length) return { node, offset: rest };
    rest -= length;
  }
  return { node: item, offset: 0 };
}

function itemNode({ text, level, plain }: TextItem, bulleted: boolean): HTMLElement {
  const node = document.createElement(bulleted ? "li" : "div");
  node.classList.toggle(bulleted ? "nb" : "pvr-p", plain || !bulleted);
  if (level > 0) node.dataset.lvl = String(level);
  node.textContent = text;
  if (text === "" || text.endsWith("\n")) node.append(document.createElement("br"));
  return node;
}
