/** A new element with its classes and content; texts stand as plain text. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className = "",
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const created = document.createElement(tag);
  if (className) created.className = className;
  created.append(...children);
  return created;
}

/** Sets the attributes and returns the element. */
export function withAttributes<T extends Element>(
  target: T,
  attributes: Readonly<Record<string, string>>,
): T {
  for (const [name, value] of Object.entries(attributes)) target.setAttribute(name, value);
  return target;
}
