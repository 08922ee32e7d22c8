/*
 * Builds the frame that the kit's samples sit in. `section` adds a titled card to the page and
 * hands its empty body to a callback, which fills it, for instance with lines from `row` or
 * elements from `fromMarkup`. The stylesheet goes in with the sections, so a row used outside one
 * brings no styles of its own.
 */
import { injectStyle } from "../../src/ui/style/injectStyle";

/** A titled part of the kit page; `fill` gets the element below the title. */
export function section(host: HTMLElement, title: string, note: string, fill: (body: HTMLElement) => void) {
  injectStyle("kit-page-styles", STYLES);
  const element = document.createElement("section");
  element.className = "kit-section";
  // Title and note are parsed as markup; the token page passes a `<small>` in its title.
  element.innerHTML = `<h2>${title}</h2><p>${note}</p><div class="kit-body"></div>`;
  host.append(element);
  // Runs after the card is attached, so the callback works on an element within `host`.
  fill(element.lastElementChild as HTMLElement);
}

/** A labelled line of things that belong together. */
export function row(body: HTMLElement, label: string, ...children: (Element | string)[]) {
  const element = document.createElement("div");
  element.className = "kit-row";
  const name = document.createElement("span");
  name.className = "kit-label";
  name.textContent = label;
  // Strings among the children become text nodes, not markup.
  element.append(name, ...children);
  body.append(element);
  return element;
}

/**
 * Returns the first top-level element only; further siblings are dropped, and markup without an
 * element gives null despite the cast.
 */
export function fromMarkup(markup: string) {
  const template = document.createElement("template");
  template.innerHTML = markup.trim();
  return document.importNode(template.content, true).firstElementChild as HTMLElement;
}

const STYLES = `
body { margin: 0; background: var(--pv-surface-muted); color: var(--pv-foreground); font: var(--pv-text-base) / var(--pv-leading-body) var(--pv-font-sans); letter-spacing: var(--pv-tracking-body); }
main { position: relative; max-width: 1120px; margin: 0 auto; padding: 48px 32px 96px; }
main > h1 { margin: 0 0 32px; font: 600 var(--pv-text-4xl) / var(--pv-leading-display) var(--pv-font-display); letter-spacing: var(--pv-tracking-display); }
.kit-section { position: relative; margin-bottom: 24px; padding: 24px 28px 28px; border: 1px solid var(--pv-border); border-radius: var(--pv-radius-surface); background: var(--pv-surface); }
.kit-section h2 { margin: 0; font: var(--pv-weight-medium) var(--pv-text-xl) / 1.3 var(--pv-font-sans); }
.kit-section > p { margin: 2px 0 20px; color: var(--pv-muted-foreground); }
.kit-row { display: flex; flex-wrap: wrap; align-items: center; gap: 10px; margin-top: 12px; }
.kit-label { width: 132px; flex: none; color: var(--pv-muted-foreground); font-size: var(--pv-text-sm); }
`;
