const CONTAINERS = "div, section, header, form, label, ol, li";

/**
 * Gives `parent` the children `fresh`, but keeps each present node that shows the same. So a field keeps its caret,
 * an animation runs on, and a button isn't swapped between press and release.
 *
 * A kept node keeps its listeners: nodes that look alike but act differently need different values of `data-key`,
 * on themselves or on a container. When the focused control is replaced, its successor of the same key is focused.
 */
export function patchChildren(parent: Element, fresh: readonly Node[]): void {
  const focused = parent.ownerDocument.activeElement;
  patch(parent, fresh);
  const key = focused && !focused.isConnected ? keyOf(focused) : null;
  if (key)
    parent.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]`)?.focus({ preventScroll: true });
}

function patch(parent: Element, fresh: readonly Node[]) {
  const present = [...parent.childNodes];
  let next = 0;
  for (const node of fresh) {
    const index = present.findIndex(
      (old, at) => at >= next && (isSameContainer(old, node) || old.isEqualNode(node)),
    );
    if (index < 0) {
      parent.insertBefore(node, present[next] ?? null);
      continue;
    }
    for (const dropped of present.slice(next, index)) dropped.remove();
    update(present[index], node);
    next = index + 1;
  }
  for (const dropped of present.slice(next)) dropped.remove();
}

function isSameContainer(old: Node, fresh: Node): boolean {
  if (!(old instanceof Element && fresh instanceof Element) || !old.matches(CONTAINERS)) return false;
  return old.tagName === fresh.tagName && old.className === fresh.className && keyOf(old) === keyOf(fresh);
}

/** The value of a form control isn't part of its markup. */
function update(old: Node, fresh: Node) {
  if (old instanceof HTMLInputElement && fresh instanceof HTMLInputElement) {
    old.checked = fresh.checked;
    if (old.value !== fresh.value) old.value = fresh.value;
  } else if (old instanceof HTMLSelectElement && fresh instanceof HTMLSelectElement) {
    if (old.value !== fresh.value) old.value = fresh.value;
  } else if (old instanceof Element && fresh instanceof Element && old.matches(CONTAINERS)) {
    for (const { name } of [...old.attributes]) if (!fresh.hasAttribute(name)) old.removeAttribute(name);
    for (const { name, value } of fresh.attributes)
      if (old.getAttribute(name) !== value) old.setAttribute(name, value);
    patch(old, [...fresh.childNodes]);
  }
}

function keyOf(node: Element): string | null {
  return node.getAttribute("data-key");
}
