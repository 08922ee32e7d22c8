// The state of a text under edit in the page: list items or paragraphs, each with a single text node. An item
// that is empty or ends in a line break also holds a line-break element, which gives the caret its line.
import type { TextItem, TextPoint, TextState } from "./textState";

/**
 * Replaces everything under `root`, so nodes that were read before are detached. `nodes` runs
 * parallel to `state.items`, which lets `place` look up an item by its index; each point must name
 * an existing item.
 */
export function writeTextState(root: HTMLElement, state: TextState, bulleted: boolean): void {
  const nodes = state.items.map((item) => itemNode(item, bulleted));
  if (bulleted) {
    const list = document.createElement("ul");
    list.append(...nodes);
    root.replaceChildren(list);
  } else {
    root.replaceChildren(...nodes);
  }
  const selection = getSelection();
  // An empty item has no text node, only its line break, so the selection goes on the element
  // itself, before that break.
  const place = ({ item, offset }: TextPoint): [Node, number] => {
    const text = nodes[item].firstChild;
    return text instanceof Text ? [text, offset] : [nodes[item], 0];
  };
  // The start becomes the anchor and the end the focus, so a selection that was made backwards
  // runs forwards after a write.
  selection?.setBaseAndExtent(...place(state.start), ...place(state.end));
}

export function readTextState(root: HTMLElement, bulleted: boolean): TextState {
  const nodes = itemNodes(root, bulleted);
  const items = nodes.map(
    (node): TextItem => ({
      text: node.textContent ?? "",
      level: Number(node.dataset.lvl ?? 0),
      plain: node.classList.contains("nb"),
    }),
  );
  // With no item elements left, the bare text of the root becomes one item, so callers still get
  // at least one.
  if (items.length === 0) {
    const text = root.textContent ?? "";
    return {
      items: [{ text, level: 0, plain: false }],
      start: { item: 0, offset: text.length },
      end: { item: 0, offset: text.length },
    };
  }
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  // A selection outside this text says nothing about it; the caret then goes to the end of the
  // last item.
  if (!range || !root.contains(range.commonAncestorContainer)) {
    const caret = { item: items.length - 1, offset: items[items.length - 1].text.length };
    return { items, start: caret, end: caret };
  }
  const start = pointOf(nodes, items, range.startContainer, range.startOffset);
  const end = range.collapsed ? start : pointOf(nodes, items, range.endContainer, range.endOffset);
  return { items, start, end };
}

/** False when the browser has left something else behind than `writeTextState` would write. */
export function isTidy(root: HTMLElement, bulleted: boolean): boolean {
  const nodes = itemNodes(root, bulleted);
  const parent = bulleted ? root.firstElementChild : root;
  return (
    nodes.length > 0 &&
    (!bulleted || root.childNodes.length === 1) &&
    parent?.childNodes.length === nodes.length &&
    nodes.every((node) => {
      const [first, second, ...more] = node.childNodes;
      if (more.length > 0) return false;
      const text = node.textContent ?? "";
      if (text === "") return first instanceof HTMLBRElement && !second;
      // "a\n" needs its line break after the text, while "a" followed by one counts as untidy.
      return first instanceof Text && text.endsWith("\n") === second instanceof HTMLBRElement;
    })
  );
}

export function itemNodes(root: HTMLElement, bulleted: boolean): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(bulleted ? "li" : ":scope > .pvr-p")];
}

function itemNode({ text, level, plain }: TextItem, bulleted: boolean): HTMLElement {
  const node = document.createElement(bulleted ? "li" : "div");
  node.classList.toggle(bulleted ? "nb" : "pvr-p", plain || !bulleted);
  if (level > 0) node.dataset.lvl = String(level);
  // Appending "" would create an empty text node, and `isTidy` expects an empty item to begin with
  // its line break.
  if (text) node.append(text);
  if (text === "" || text.endsWith("\n")) node.append(document.createElement("br"));
  return node;
}

function pointOf(
  nodes: readonly HTMLElement[],
  items: readonly TextItem[],
  container: Node,
  offset: number,
): TextPoint {
  const item = nodes.findIndex((node) => node.contains(container));
  if (item >= 0) {
    // The range's string joins the text nodes before the point, so the offset holds even where the
    // browser has split them: one character into the second of "ab" and "cd" gives 3.
    const before = document.createRange();
    before.setStart(nodes[item], 0);
    before.setEnd(container, offset);
    return { item, offset: before.toString().length };
  }
  // The point lies between items: at the beginning of the one that follows it, or at the very end.
  const next = nodes.findIndex((node) => {
    // Here `offset` counts child nodes: 1 in a list of three items means the second. `contains`
    // covers a point in the root before the whole list, which leads to the first item.
    const child = container.childNodes[offset];
    return child && (child === node || child.contains(node));
  });
  if (next >= 0) return { item: next, offset: 0 };
  return { item: items.length - 1, offset: items[items.length - 1].text.length };
}
