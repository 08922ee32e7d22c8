// Draws a slide as positioned HTML and SVG on a stage of 960 × 540. Canvas, thumbnails, print and pictures all
// draw with it.
import {
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  type Theme,
} from "../../deck/model/schemas";
import { isStorylineSlide } from "../../deck/model/slideReads";
import { resolveFontFamily, slideFontFamilies } from "../fonts/fontNames";
import { requestWebFonts } from "../fonts/webFonts";
import { renderChartElement } from "./chartElement";
import { fillPageTokens } from "./pageTokens";
import { renderShapeElement } from "./shapeElement";
import { injectSlideStyles } from "./slideStyles";
import { renderIconElement, renderImageElement, renderPlaceholderElement } from "./smallElements";
import { renderTableElement } from "./tableElement";
import { renderTextElement } from "./textBody";

export interface SlideRenderOptions {
  /** Slides in "edit" mode prompt in their empty boxes and let the pointer through the slide's chrome. */
  mode: "edit" | "static";
  /** Fills in page numbers: which slide this is, counted from 1, and of how many. */
  page?: { n: number; total: number };
  /** Puts the slide into a box of this scale. */
  scale?: number;
}

/** The drawn slide. Icons and custom charts may arrive later: see `whenSlideReady`. */
export function renderSlide(slide: Slide, theme: Theme, options: SlideRenderOptions): HTMLElement {
  const { mode, page, scale } = options;
  const shown = page ? fillPageTokens(slide, page.n, page.total) : slide;
  injectSlideStyles();
  requestWebFonts(slideFontFamilies(shown, theme));

  const node = slideNode(shown, theme, mode);
  const late: Promise<void>[] = [];
  for (const element of shown.elements) {
    const box = elementNode(element);
    const body = renderElementBody(box, element, shown, theme);
    if (body) late.push(body);
    node.append(box);
  }
  const root = scale === undefined ? node : scaledNode(node, scale);
  readiness.set(
    root,
    Promise.allSettled(late).then(() => undefined),
  );
  return root;
}

const readiness = new WeakMap<Node, Promise<void>>();

/** Settles when everything of a drawn slide is in place; never rejects. */
export function whenSlideReady(node: Node): Promise<void> {
  return readiness.get(node) ?? Promise.resolve();
}

export function placeElementBox(
  node: HTMLElement,
  { x, y, w, h, rotation }: Pick<SlideElement, "x" | "y" | "w" | "h" | "rotation">,
) {
  Object.assign(node.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
  node.style.transform = rotation ? `rotate(${rotation}deg)` : "";
}

/** Fills an element's box. A promise is returned for a body that arrives later. */
export function renderElementBody(
  node: HTMLElement,
  element: SlideElement,
  slide: Slide,
  theme: Theme,
): Promise<void> | undefined {
  switch (element.kind) {
    case "text":
      node.append(renderTextElement(element, theme));
      return undefined;
    case "shape":
      renderShapeElement(node, element, theme);
      return undefined;
    case "chart": {
      const chart = renderChartElement(element, slide, theme);
      node.append(chart.node);
      return chart.settled;
    }
    case "table":
      node.append(renderTableElement(element, theme));
      return undefined;
    case "icon":
      return renderIconElement(node, element);
    case "image":
      node.append(renderImageElement(element));
      return undefined;
    case "placeholder":
      node.append(renderPlaceholderElement(element));
      return undefined;
  }
}

function slideNode(slide: Slide, theme: Theme, mode: SlideRenderOptions["mode"]): HTMLElement {
  const node = document.createElement("div");
  node.className = "pvr-slide";
  node.classList.toggle("pvr-edit", mode === "edit");
  node.classList.toggle("pvr-wireframe", slide.status === "wireframe");
  node.classList.toggle("pvr-planning", slide.status === "outline" || isStorylineSlide(slide));
  node.dataset.slideId = slide.id;
  for (const name of ["text", "accent", "muted", "rule"] as const) {
    node.style.setProperty(`--pvr-${name}`, theme.colors[name]);
  }
  node.style.background = slide.background ?? theme.colors.background;
  node.style.fontFamily = resolveFontFamily(theme.fontBody).css;
  return node;
}

function elementNode(element: SlideElement): HTMLElement {
  const node = document.createElement("div");
  node.className = `pvr-el pvr-${element.kind}-el`;
  node.classList.toggle("pvr-layer", element.layer !== undefined);
  node.dataset.elId = element.id;
  node.dataset.kind = element.kind;
  placeElementBox(node, element);
  return node;
}

function scaledNode(slide: HTMLElement, scale: number): HTMLElement {
  const box = document.createElement("div");
  box.className = "pvr-scaled";
  Object.assign(box.style, {
    position: "relative",
    overflow: "hidden",
    width: `${SLIDE_WIDTH * scale}px`,
    height: `${SLIDE_HEIGHT * scale}px`,
  });
  Object.assign(slide.style, { transformOrigin: "0 0", transform: `scale(${scale})` });
  box.append(slide);
  return box;
}
