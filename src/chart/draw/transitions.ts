import { type BaseType, type Selection, select } from "d3-selection";
import { interrupt } from "d3-transition";

/** How long a part of the chart takes to reach its new place. */
export const TRANSITION_MS = 180;

let suspensions = 0;

/** Runs the callback with animations off: whatever it draws is at its place when this returns. */
export function withoutTransitions<T>(draw: () => T): T {
  suspensions += 1;
  try {
    return draw();
  } finally {
    suspensions -= 1;
  }
}

/** False too for readers who want less motion, and in hidden pages, where no animation would ever end. */
export const transitionsRun = () =>
  suspensions === 0 && !document.hidden && !matchMedia("(prefers-reduced-motion: reduce)").matches;

/** Null takes an attribute away. */
export type Attributes = Readonly<Record<string, string | number | null | undefined>>;

/** Attributes that say where something stands; all others change at once. */
const GLIDING = new Set("x y x1 y1 x2 y2 cx cy r rx ry width height d points transform opacity".split(" "));

/** Writes attributes. With `animated`, changes of position start from the element's present place. */
export function setAttributes(element: Element, attributes: Attributes, animated = false) {
  let isStopped = false;
  const moves: [name: string, value: string][] = [];
  for (const name in attributes) {
    const value = attributes[name];
    const glides = GLIDING.has(name);
    if (glides && !isStopped) {
      // A transition to an older place is stopped; changes of other attributes let it run.
      interrupt(element);
      isStopped = true;
    }
    if (value === null || value === undefined) {
      element.removeAttribute(name);
      continue;
    }
    const next = String(value);
    const current = element.getAttribute(name);
    if (current === next) continue;
    if (animated && glides && current !== null && isSameShape(current, next)) moves.push([name, next]);
    else element.setAttribute(name, next);
  }
  if (moves.length === 0) return;
  const transition = select(element).transition().duration(TRANSITION_MS);
  for (const [name, value] of moves) transition.attr(name, value);
}

/** Elements of one kind by their tag and class, as in "path.pv-bar". */
type ElementSelector = `${keyof SVGElementTagNameMap}.${string}`;
type ElementOf<S extends string> = S extends `${infer Tag extends keyof SVGElementTagNameMap}.${string}`
  ? SVGElementTagNameMap[Tag]
  : never;

/**
 * Gives each item its own element among the parent's children, in the order of the items. An item with a known key
 * keeps its element, which moves to its new place; new elements appear at theirs, and those without an item are
 * removed.
 */
export function joinByKey<
  S extends ElementSelector,
  Item extends { readonly key: string },
  P extends BaseType,
>(
  parent: Selection<SVGGElement, unknown, P, unknown>,
  selector: S,
  items: readonly Item[],
  attributes?: (item: Item) => Attributes,
): Selection<ElementOf<S>, Item, SVGGElement, unknown> {
  const [tag, ...classes] = selector.split(".");
  const animated = transitionsRun();
  const existing = parent.selectChildren<ElementOf<S>, Item>(selector).data(items, (item) => item.key);
  existing.exit().remove();
  if (attributes) {
    existing.each(function (item) {
      setAttributes(this, attributes(item), animated);
    });
  }
  const added = existing.enter().append<ElementOf<S>>(tag).attr("class", classes.join(" "));
  if (attributes) {
    added.each(function (item) {
      setAttributes(this, attributes(item));
    });
  }
  return added.merge(existing).order();
}

/** Numbers can glide only between texts that are alike but for their numbers; the flags of arcs can't at all. */
const isSameShape = (a: string, b: string) =>
  withoutNumbers(a) === withoutNumbers(b) && arcFlags(a) === arcFlags(b);

const withoutNumbers = (text: string) => text.replace(/-?[\d.]+(?:e[-+]?\d+)?/g, "0").replace(/[\s,]+/g, " ");

const arcFlags = (path: string) =>
  Array.from(path.matchAll(/A([^a-z]*)/gi), ([, numbers]) =>
    numbers
      .trim()
      .split(/[\s,]+/)
      .slice(3, 5),
  ).join();
