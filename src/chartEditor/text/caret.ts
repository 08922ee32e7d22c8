// Between the units of a label's content and the nodes of its editable box.

import type { LabelTokenKind } from "../../kernel/model/chartModel";
import { joinTextParts } from "../../kernel/values/labelTemplates";
import { element } from "../../ui/element";
import type { Unit, UnitRange } from "./labelTemplate";

const TOKEN_CLASS = "pv-label-token";
const TOKEN_KINDS: readonly LabelTokenKind[] = [
  "value",
  "percent",
  "cagr",
  "series",
  "category",
  "start",
  "end",
  "range",
  "duration",
];

/** A last line without content has no room for the caret. This fills it, and is never a unit. */
const ZERO_WIDTH_SPACE = "\u200b";

export interface DomPoint {
  node: Node;
  offset: number;
}

/** The caret position that the browser would choose for a click at this client point. */
export function caretFromPoint(x: number, y: number): DomPoint | undefined {
  const position = document.caretPositionFromPoint?.(x, y);
  if (position) return { node: position.offsetNode, offset: position.offset };
  const range = document.caretRangeFromPoint(x, y);
  return range ? { node: range.startContainer, offset: range.startOffset } : undefined;
}

export function writeUnits(
  host: HTMLElement,
  units: readonly Unit[],
  textOf: (kind: LabelTokenKind) => string,
) {
  const nodes = joinTextParts(units).map((part) => {
    if (part.kind === "text") return part.text;
    const token = element("span", TOKEN_CLASS, textOf(part.kind));
    token.contentEditable = "false";
    token.dataset.kind = part.kind;
    return token;
  });
  host.replaceChildren(...nodes, ...(units.at(-1) === "\n" ? [ZERO_WIDTH_SPACE] : []));
}

/** Takes whatever the browser's own editing has left. Text from PowerPoint has vertical tabs for line breaks. */
export function readUnits(root: Node): Unit[] {
  const units: Unit[] = [];
  const read = (node: Node) => {
    const kind = tokenKind(node);
    if (kind) units.push({ kind });
    else if (node instanceof Text)
      units.push(...node.data.replaceAll(ZERO_WIDTH_SPACE, "").replaceAll("\v", "\n"));
    else {
      // A break at the very end only keeps an emptied line open.
      const breaksLine =
        node.nodeName === "BR"
          ? node !== root.lastChild
          : ["DIV", "P"].includes(node.nodeName) && units.length > 0;
      if (breaksLine) units.push("\n");
      node.childNodes.forEach(read);
    }
  };
  root.childNodes.forEach(read);
  return units;
}

export const tokensIn = (host: HTMLElement) => [...host.querySelectorAll<HTMLElement>(`.${TOKEN_CLASS}`)];

export function tokenKind(node: Node): LabelTokenKind | undefined {
  const isToken = node instanceof HTMLElement && node.classList.contains(TOKEN_CLASS);
  return isToken ? TOKEN_KINDS.find((kind) => kind === node.dataset.kind) : undefined;
}

/** A point inside a token counts as before it at offset 0, else as after it. None outside the host. */
export function positionOfPoint(host: HTMLElement, { node, offset }: DomPoint): number | undefined {
  if (!host.contains(node)) return undefined;
  const before = document.createRange();
  before.setStart(host, 0);
  const token = offset === 0 && tokensIn(host).find((each) => each.contains(node));
  if (token) before.setEndBefore(token);
  else before.setEnd(node, offset);
  return readUnits(before.cloneContents()).length;
}

export const positionOfToken = (host: HTMLElement, token: HTMLElement) =>
  positionOfPoint(host, { node: token, offset: 0 }) ?? 0;

/** None while the page's selection is elsewhere. */
export function selectedUnits(host: HTMLElement): UnitRange | undefined {
  const selection = getSelection();
  if (!selection?.rangeCount) return undefined;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  const start = positionOfPoint(host, { node: startContainer, offset: startOffset });
  const end = positionOfPoint(host, { node: endContainer, offset: endOffset });
  return start === undefined ? undefined : { start, end: end ?? start };
}

export function selectUnits(host: HTMLElement, start: number, end = start) {
  const [from, to] = [unitToPoint(host, start), unitToPoint(host, end)];
  getSelection()?.setBaseAndExtent(from.node, from.offset, to.node, to.offset);
}

/** The token that is all of the selection. */
export function selectedToken(host: HTMLElement): HTMLElement | undefined {
  const range = selectedUnits(host);
  if (!range || range.end - range.start !== 1) return undefined;
  return tokensIn(host).find((token) => positionOfToken(host, token) === range.start);
}

/** Inside a text node wherever one touches the position: browsers draw no caret between some elements. */
function unitToPoint(host: HTMLElement, position: number): DomPoint {
  let left = Math.max(0, position);
  for (const [index, node] of [...host.childNodes].entries()) {
    if (!(node instanceof Text)) {
      if (left-- === 0) return { node: host, offset: index };
      continue;
    }
    let offset = 0;
    for (const character of node.data) {
      if (character !== ZERO_WIDTH_SPACE && left-- === 0) return { node, offset };
      offset += character.length;
    }
    if (left === 0) return { node, offset };
  }
  return { node: host, offset: host.childNodes.length };
}
