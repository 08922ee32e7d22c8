/*
 * Keeps an index from the id of a drawn part to its SVG elements, and describes and restyles parts
 * through it. Registering rebuilds the index and hands the host an object for each part that has a
 * place in the model; these read their element and the model only on demand. Without a host
 * callback the index stays empty, and lookups search the SVG instead. Restyling sets inline styles
 * over the painted attributes and remembers the elements, so that the styles can be taken off
 * again.
 */
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId } from "../chart/graphicId";
import type { ChartViewState, GraphicContext, GraphicItem, GraphicStyle } from "./chartViewState";
import { graphicTargetResolver } from "./graphicTarget";

/** Lists the drawn parts anew and reports each to the host. */
export function registerGraphicItems(view: ChartViewState) {
  const { graphicItems, renderModel, callbacks } = view;
  // Comes before the early return, so that old items and styles go even when nothing new is
  // reported.
  forgetGraphicItems(view);
  const report = callbacks?.onGraphicElement;
  if (!renderModel || !report) return;
  for (const [id, elements] of elementsById(view)) {
    // Indexed before the check below: parts without a place in the model can still be looked up.
    view.graphicElements.set(id, elements);
    const resolve = graphicTargetResolver(renderModel, id);
    if (!resolve) continue;
    // A part made of groups alone is described by its first group.
    const item = new DrawnItem(id, elements.find(isDrawable) ?? elements[0]);
    graphicItems.set(id, item);
    report(new DrawnGraphic(item, resolve));
  }
}

/** Also takes the host's styles off: elements outlive a paint. */
export function forgetGraphicItems(view: ChartViewState) {
  // Each call deletes the key being visited, which iterating over a Map allows.
  for (const id of view.restyledElements.keys()) removeStyle(view, id);
  view.graphicItems.clear();
  view.graphicElements.clear();
}

/** The elements of a part, in painting order. */
export function findGraphicElements(view: ChartViewState, id: GraphicId): readonly SVGGraphicsElement[] {
  // A drag's preview may add and remove elements without a paint.
  const known = view.showsDragPreview ? undefined : view.graphicElements.get(id);
  // One element that has left the document makes the whole list outdated, and the SVG is searched
  // again.
  if (known?.every((element) => element.isConnected)) return known;
  // Without escaping, a quote in an id would end the selector's string early.
  const selector = `[${GRAPHIC_ID_ATTRIBUTE}="${CSS.escape(id)}"]`;
  return id ? [...view.svg.querySelectorAll<SVGGraphicsElement>(selector)] : [];
}

/** The ids of everything that paints, in painting order. */
export const allGraphicIds = (view: ChartViewState): GraphicId[] =>
  [...elementsById(view)].filter(([, elements]) => elements.some(isDrawable)).map(([id]) => id);

/** Groups only hold what paints. */
export const isDrawable = ({ tagName }: Element) =>
  tagName !== "g" && tagName !== "svg" && tagName !== "defs";

export interface GraphicUpdate {
  id: GraphicId;
  /** Lies over the painted style and replaces an earlier update; without one the part looks as painted again. */
  style?: GraphicStyle;
}

/** Restyles parts until the next paint. */
export function applyGraphicUpdates(view: ChartViewState, updates: readonly GraphicUpdate[]) {
  for (const { id, style } of updates) {
    // Comes first so that updates don't add up: after a red fill, an update with only a stroke
    // shows the painted fill again.
    removeStyle(view, id);
    if (!style) continue;
    const elements = findGraphicElements(view, id);
    const first = elements.find(isDrawable);
    const restyled = first ? [first] : [...elements];
    for (const element of restyled) restyle(element, style);
    // Keeps the elements themselves, as a later lookup by id might find others and leave these
    // styled.
    view.restyledElements.set(id, restyled);
  }
}

export function toggleElementClass(view: ChartViewState, id: GraphicId, className: string, isOn: boolean) {
  // Unlike a style, the class goes on all elements, groups included, and isn't recorded for
  // removal.
  for (const element of findGraphicElements(view, id)) element.classList.toggle(className, isOn);
}

/** Whether a label shows a background. */
export function labelFillActive(view: ChartViewState, id: GraphicId): boolean {
  // Looks only inside the elements; one that is itself the background doesn't count.
  return findGraphicElements(view, id).some((element) => element.querySelector("rect.pv-label-bg") !== null);
}

function elementsById({ svg }: ChartViewState): Map<GraphicId, SVGGraphicsElement[]> {
  const found = new Map<GraphicId, SVGGraphicsElement[]>();
  // The query returns document order, which is painting order. The map keeps it too: ids stand in
  // the order of their first elements.
  for (const element of svg.querySelectorAll<SVGGraphicsElement>(`[${GRAPHIC_ID_ATTRIBUTE}]`)) {
    const id = element.getAttribute(GRAPHIC_ID_ATTRIBUTE);
    if (!id) continue;
    const elements = found.get(id);
    if (elements) elements.push(element);
    else found.set(id, [element]);
  }
  return found;
}

const ITEM_TYPES = new Map<string, GraphicItem["type"]>(
  (["text", "circle", "line", "rect"] as const).map((tag) => [tag, tag]),
);

/** Finds its place in the model when it is first asked. */
class DrawnGraphic {
  readonly item: GraphicItem;
  readonly #resolve: () => GraphicContext;
  #context: GraphicContext | undefined;

  constructor(item: GraphicItem, resolve: () => GraphicContext) {
    this.item = item;
    this.#resolve = resolve;
  }

  get context(): GraphicContext {
    // Resolved once; later reads return the same object.
    this.#context ??= this.#resolve();
    return this.#context;
  }
}

/** Reads its element only when asked: every paint makes hundreds of these. */
class DrawnItem implements GraphicItem {
  readonly id: GraphicId;
  readonly #element: Element;

  constructor(id: GraphicId, element: Element) {
    this.id = id;
    this.#element = element;
  }

  get type(): GraphicItem["type"] {
    return ITEM_TYPES.get(this.#element.tagName) ?? "polyline";
  }

  get style(): GraphicStyle {
    return drawnStyle(this.#element);
  }
}

/**
 * Reads attributes, not computed styles, so a host's inline style doesn't show up here. A missing
 * stroke reads as "none" and a missing width as 0, while a missing fill or opacity stays
 * undefined.
 */
function drawnStyle(element: Element): GraphicStyle {
  const read = (name: string) => element.getAttribute(name) ?? undefined;
  const opacity = read("opacity");
  const paint: GraphicStyle = {
    fill: read("fill"),
    stroke: read("stroke") ?? "none",
    lineWidth: Number.parseFloat(read("stroke-width") ?? "") || 0,
    opacity: opacity === undefined ? undefined : Number.parseFloat(opacity) || 0,
  };
  if (element.tagName !== "text") return paint;
  const fontSize = read("font-size");
  // A font size of "12px" becomes 12; one that doesn't start with a number stays a string.
  return {
    ...paint,
    text: element.textContent,
    fontSize: fontSize && (Number.parseFloat(fontSize) || fontSize),
    fontFamily: read("font-family"),
    fontWeight: read("font-weight"),
  };
}

function restyle(element: SVGElement, style: GraphicStyle) {
  // For a text element, stroke and lineWidth count only if the style also has a text, as a style
  // read from a drawn text does. So { stroke: "red" } alone leaves a text unchanged, while { text:
  // "20", stroke: "red" } outlines it. The text itself is never replaced.
  const isWholeTextStyle = style.text !== undefined;
  const paint =
    element.tagName === "text"
      ? {
          stroke: style.textBorderColor ?? style.borderColor ?? (isWholeTextStyle ? style.stroke : undefined),
          "stroke-width":
            style.textBorderWidth ?? style.borderWidth ?? (isWholeTextStyle ? style.lineWidth : undefined),
          fill: style.fill,
        }
      : {
          stroke: style.stroke ?? style.borderColor,
          "stroke-width": style.lineWidth ?? style.borderWidth,
          fill: style.fill ?? style.textBackgroundColor ?? style.backgroundColor,
        };
  for (const [name, value] of Object.entries({ ...paint, opacity: style.opacity })) {
    // What the style leaves out isn't set, so the painted attribute shows through.
    if (value !== undefined) element.style.setProperty(name, String(value));
  }
}

/**
 * Has to name every property that restyling sets; one left out would outlast its update.
 */
const RESTYLED_PROPERTIES = ["stroke", "stroke-width", "fill", "opacity"];

function removeStyle({ restyledElements }: ChartViewState, id: GraphicId) {
  for (const element of restyledElements.get(id) ?? []) {
    for (const name of RESTYLED_PROPERTIES) element.style.removeProperty(name);
  }
  restyledElements.delete(id);
}
