// Renders the markdown that agents are asked to write: paragraphs, headings, lists, bold, code and links. All of it is
// inserted as text, never as HTML. A growing answer is redrawn only from its first changed line.

import { element } from "../../ui/element";
import { iconElement } from "../../ui/icons/render";
import { GUIDE_LINK_EVENT, GUIDE_LINK_PREFIX, guideArticleById } from "../guide/guideBook";
import { outsideLink } from "./chatControls";

interface DrawnLine {
  text: string;
  /** The nodes that the line added: an element of the message, or parts of the paragraph or list before it. */
  nodes: ChildNode[];
  /** The paragraph or list that the next line may continue. */
  open: HTMLElement | null;
}

const HEADING = /^#{1,6}\s+(.+)$/;
const LIST_ITEM = /^\s*(?:[-*]|(\d+)[.)])\s+(.+)$/;
const INLINE = /\*\*([^*]+)\*\*|`([^`]+)`|\[([^\]]+)\]\(((?:https?:\/\/|mailto:)[^\s)]+|guide:[a-z0-9-]+)\)/g;
const MAY_CHANGE_MARKUP = /[*`[\]()]/;

const drawings = new WeakMap<Element, { lines: DrawnLine[]; childCount: number }>();

/** `text` is the whole message so far. */
export function renderChatMarkdown(target: Element, text: string): void {
  const lines = text.split(/\r?\n/);
  const drawing = drawings.get(target);
  // A message that was changed from outside is drawn anew.
  const drawn = drawing?.childCount === target.childNodes.length ? drawing.lines : [];
  if (drawn.length === 0) target.replaceChildren();

  let kept = 0;
  while (kept < drawn.length && drawn[kept].text === lines[kept]) kept++;
  if (kept === drawn.length - 1 && kept < lines.length && appendStreamedText(drawn[kept], lines[kept]))
    kept++;
  for (const { nodes } of drawn.splice(kept)) for (const node of nodes) node.remove();
  for (const line of lines.slice(kept)) drawn.push(drawLine(target, line, drawn.at(-1)?.open ?? null));
  drawings.set(target, { lines: drawn, childCount: target.childNodes.length });
}

/** Appends plain words to a paragraph's last line. Returns false when they could change what the line means. */
function appendStreamedText(drawn: DrawnLine, line: string): boolean {
  const tail = line.slice(drawn.text.length);
  const lastNode = drawn.open?.lastChild;
  const isPlain = line.startsWith(drawn.text) && /^\p{L}/u.test(drawn.text) && !MAY_CHANGE_MARKUP.test(tail);
  if (!isPlain || !(lastNode instanceof Text)) return false;
  lastNode.appendData(tail);
  drawn.text = line;
  return true;
}

function drawLine(target: Element, text: string, open: HTMLElement | null): DrawnLine {
  const add = (parent: Element, nodes: ChildNode[], nextOpen: HTMLElement | null): DrawnLine => {
    parent.append(...nodes);
    return { text, nodes, open: nextOpen };
  };
  if (text.trim() === "") return { text, nodes: [], open: null };
  const heading = HEADING.exec(text);
  if (heading)
    return add(target, [element("p", "", element("strong", "", ...inlineNodes(heading[1])))], null);

  const [isItem, number, itemText] = LIST_ITEM.exec(text) ?? [];
  const listTag = number ? "ol" : "ul";
  const tag = isItem ? listTag : "p";
  const content = isItem ? [element("li", "", ...inlineNodes(itemText))] : inlineNodes(text);
  if (open?.localName === tag) return add(open, isItem ? content : [element("br"), ...content], open);
  const block = element(tag, "", ...content);
  if (number) block.setAttribute("start", number);
  return add(target, [block], block);
}

function inlineNodes(line: string): ChildNode[] {
  const nodes: (ChildNode | string)[] = [];
  let end = 0;
  for (const match of line.matchAll(INLINE)) {
    const [whole, bold, code, label, address] = match;
    nodes.push(line.slice(end, match.index));
    if (bold) nodes.push(element("strong", "", bold));
    else if (code) nodes.push(element("code", "", code));
    else if (address.startsWith(GUIDE_LINK_PREFIX))
      nodes.push(guideLink(label, address.slice(GUIDE_LINK_PREFIX.length)));
    else nodes.push(outsideLink(label, address));
    end = match.index + whole.length;
  }
  return [...nodes, line.slice(end)]
    .filter((node) => node !== "")
    .map((node) => (typeof node === "string" ? new Text(node) : node));
}

function guideLink(label: string, id: string): HTMLAnchorElement {
  const article = guideArticleById(id);
  const link = element(
    "a",
    "pv-chat-guide-link",
    (article && iconElement(article.icon, { size: 14 })) ?? "",
    label,
  );
  link.href = "#";
  link.addEventListener("click", (event) => {
    event.preventDefault();
    const view = link.ownerDocument.defaultView ?? window;
    link.dispatchEvent(
      new view.CustomEvent(GUIDE_LINK_EVENT, { bubbles: true, composed: true, detail: { id } }),
    );
  });
  return link;
}
