export interface DomPoint {
  node: Node;
  offset: number;
}

/** Where the browser would put the caret for a click at this client point. */
export function caretFromPoint(x: number, y: number): DomPoint | undefined {
  const position = document.caretPositionFromPoint?.(x, y);
  if (position) return { node: position.offsetNode, offset: position.offset };
  const range = document.caretRangeFromPoint(x, y);
  return range ? { node: range.startContainer, offset: range.startOffset } : undefined;
}
