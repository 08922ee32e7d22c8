/*
 * Renders each built-in component on a small clipped piece of a static slide. Components with an
 * `item` repeat and come first, with a figure per item count; the others follow with one each. The
 * same theme goes into building the components and into rendering them.
 */
import { builtinComponents } from "../../src/composition/components/styleComponents";
import { instantiateComponent } from "../../src/deck/components/instantiate";
import type { Component } from "../../src/deck/components/model";
import { DEFAULT_THEME, newSlide } from "../../src/deck/model/factories";
import { SLIDE_HEIGHT, SLIDE_WIDTH, type Theme } from "../../src/deck/model/schemas";
import { renderSlide } from "../../src/slides/render/slideRenderer";
import { COMPONENT_SAMPLES } from "../componentSamples";
import { CONSULTING_DECK } from "../consultingDeck";

const MARGIN = 16;

/** The built-in components, each with its fewest and its most items; `?style` shows them in a company's theme. */
export function show(host: HTMLElement) {
  const theme = new URLSearchParams(location.search).has("style") ? CONSULTING_DECK.theme : DEFAULT_THEME;
  host.innerHTML = `<style>
    body { background: #f1f5f9; }
    .sheet { display: flex; flex-wrap: wrap; gap: 16px 24px; }
    figure { margin: 0; font-size: 12px; color: #64748b; }
    figure > div { overflow: hidden; box-shadow: 0 1px 6px #0f172a22; }
  </style><div class="sheet"></div>`;
  const components = builtinComponents(theme);
  // The set drops a duplicate count: 2 and 5 items give two figures, 3 and 3 only one.
  const repeating = components.flatMap((component) =>
    component.item
      ? [...new Set([component.minItems, component.maxItems])].map((count) =>
          figureOf(component, theme, count),
        )
      : [],
  );
  const single = components.filter(({ item }) => !item).map((component) => figureOf(component, theme));
  host.querySelector(".sheet")?.append(...repeating, ...single);
}

/** The corner of a slide on which the component stands at its own size. */
function figureOf(component: Component, theme: Theme, count?: number): HTMLElement {
  const { box, kind, name } = component;
  const sample = COMPONENT_SAMPLES[kind];
  // Without a count, `slice` keeps all items.
  const content = { ...sample, items: sample?.items?.slice(0, count) };
  // `box` is spread last, so any position of its own wins over these. A component as tall as the
  // slide starts at 0, since a margin would push it over the edge.
  const frame = { x: MARGIN, y: box.h < SLIDE_HEIGHT ? MARGIN : 0, ...box };
  const elements = instantiateComponent(component, frame, content, { theme, wireframe: true });
  const corner = document.createElement("div");
  corner.style.width = `${count ? SLIDE_WIDTH - 4 * MARGIN : box.w + 2 * MARGIN}px`;
  // A box 100 high at the margin of 16 gets 132.
  corner.style.height = `${box.h + 2 * frame.y}px`;
  corner.append(renderSlide(newSlide({ elements }), theme, { mode: "static" }));
  const figure = document.createElement("figure");
  figure.append(corner, count ? `${name}, ${count} items` : name);
  return figure;
}
