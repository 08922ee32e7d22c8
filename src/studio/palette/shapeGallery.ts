// The searchable grid of preset shapes. The chosen one is drawn by the next press on the slide.
import { presetShapePathFromAdj } from "../../slides/geometry/presetShapes";
import { scalePath } from "../../slides/geometry/shapePath";
import { element } from "../../ui/element";
import { moveFocusByPlace } from "../../ui/focus/focusByPlace";
import { injectStyle } from "../../ui/style/injectStyle";
import { OPEN_OUTLINE_PRESETS } from "../elements/elementFactories";
import { SHAPE_GALLERY } from "./shapeCatalogue";

/**
 * Made anew for each opening, with `el` going into a popover. `focus` has an effect only once `el`
 * is in the document.
 */
export interface ShapeGallery {
  readonly el: HTMLElement;
  /** Puts the focus in the search field. */
  focus(): void;
}

/** `current` is the preset that was picked last. */
export function createShapeGallery(current: string, onPick: (preset: string) => void): ShapeGallery {
  // The styles are a constant further down the module, which is set by the time anyone can call
  // this function.
  injectStyle("pvs-shape-gallery-styles", SHAPE_GALLERY_STYLES);
  const search = element("input", "pvs-shape-search");
  search.type = "search";
  search.placeholder = search.ariaLabel = "Search shapes";
  const body = element("div", "pvs-shape-body");
  // Titles and labels go into the markup unescaped, so the catalogue has to keep to plain text
  // without quotes or angle brackets.
  body.innerHTML = `${SHAPE_GALLERY.map(groupMarkup).join("")}<p hidden>No shapes found</p>`;

  const tiles = [...body.querySelectorAll<HTMLElement>(".pvs-shape-tile")];
  // A preset that the catalogue doesn't list leaves every tile unmarked.
  const marked = tiles.find(({ dataset }) => dataset.preset === current);
  marked?.classList.add("is-on");
  marked?.setAttribute("aria-current", "true");
  // Matches the query anywhere in a label, ignoring case and outer spaces; an empty query is part
  // of each label and brings all tiles back. Tiles come first, because the groups and the message
  // are derived from which tiles are hidden.
  const filter = () => {
    const query = search.value.trim().toLowerCase();
    for (const tile of tiles) tile.hidden = !tile.title.toLowerCase().includes(query);
    for (const group of body.querySelectorAll<HTMLElement>("section"))
      group.hidden = !group.querySelector(".pvs-shape-tile:not([hidden])");
    body.querySelector("p")!.hidden = tiles.some((tile) => !tile.hidden);
  };
  search.addEventListener("input", filter);
  // Enter picks the first match only when something was typed, so that Enter in an empty field
  // doesn't choose a shape by accident. Other keys return before preventDefault and keep their
  // effect on the text.
  search.addEventListener("keydown", (event) => {
    const first = tiles.find((tile) => !tile.hidden);
    if (event.key === "ArrowDown") first?.focus();
    else if (event.key === "Enter" && search.value.trim()) first?.click();
    else return;
    event.preventDefault();
  });
  // One listener serves all tiles. The target may be the drawing inside a button, hence the search
  // upwards; a press between tiles finds none and is ignored.
  body.addEventListener("click", ({ target }) => {
    const preset = (target as Element).closest<HTMLElement>(".pvs-shape-tile")?.dataset.preset;
    if (preset) onPick(preset);
  });
  // Nothing aborts this signal: the arrow keys work for as long as the gallery itself exists.
  moveFocusByPlace(body, ".pvs-shape-tile", new AbortController().signal);
  return { el: element("div", "", search, body), focus: () => search.focus({ preventScroll: true }) };
}

/**
 * The preset id is stored in data-preset, from where the click listener and the mark of the
 * current shape read it back.
 */
function groupMarkup({ title, shapes }: (typeof SHAPE_GALLERY)[number]): string {
  const tiles = Object.entries(shapes).map(
    ([preset, label]) =>
      `<button type="button" class="pvs-shape-tile" data-preset="${preset}" title="${label}" aria-label="${label}">${shapeTileSvg(preset)}</button>`,
  );
  return `<section><h3>${title}</h3><div class="pvs-shape-grid">${tiles.join("")}</div></section>`;
}

/**
 * With a margin of 3 on each side this makes the 24 of the view box. The style sheet shows it at
 * 24px, so one unit is one pixel and the margin leaves room for the outline.
 */
const DRAWING_PX = 18;

/**
 * A preset without a path gives an empty drawing, but its tile can still be picked by its label.
 * Open outlines get a class that turns the fill off, as a fill would close them visually.
 */
function shapeTileSvg(preset: string): string {
  const path = presetShapePathFromAdj(preset, undefined, DRAWING_PX, DRAWING_PX) ?? "";
  const look = OPEN_OUTLINE_PRESETS.has(preset) ? ' class="is-open"' : "";
  return `<svg viewBox="-3 -3 24 24" aria-hidden="true"><path${look} d="${scalePath(path, DRAWING_PX, DRAWING_PX)}"/></svg>`;
}

/**
 * Nine columns of 28px and eight gaps of 2px need 268px, which leaves space for a scroll bar in
 * the popover's 312px.
 */
const SHAPE_GALLERY_STYLES = `
.pvs-pop-shapes { width: 312px; padding: 8px; }
.pvs-shape-search {
  width: 100%;
  height: 32px;
  padding: 0 10px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-10);
  background: var(--surface);
  font-size: var(--pv-text-base);
}
.pvs-shape-search:focus { border-color: var(--primary); outline: none; }
.pvs-shape-body { max-height: min(420px, 100vh - 160px); padding: 0 2px 2px; overflow-y: auto; }
.pvs-shape-body h3 {
  margin: 12px 0 6px;
  color: var(--faint);
  font-size: var(--pv-text-2xs);
  font-weight: var(--pv-weight-medium);
  letter-spacing: 0.08em;
  text-transform: uppercase;
}
.pvs-shape-body p { margin: 0; padding: 24px 0 16px; color: var(--muted); text-align: center; }
.pvs-shape-grid { display: grid; grid-template-columns: repeat(9, 28px); gap: 2px; justify-content: space-between; }
.pvs-shape-tile {
  display: grid;
  place-items: center;
  width: 28px;
  height: 28px;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-6);
  background: transparent;
}
.pvs-shape-tile:hover { background: var(--pv-slate-900-a6); }
.pvs-shape-tile.is-on { background: var(--tint); color: var(--primary); }
.pvs-shape-tile:focus-visible { outline-offset: -2px; }
.pvs-shape-tile svg { width: 24px; height: 24px; overflow: visible; }
.pvs-shape-tile path {
  fill: var(--pv-slate-400);
  fill-opacity: 0.55;
  stroke: currentColor;
  stroke-width: 1.4;
  stroke-linecap: round;
  stroke-linejoin: round;
}
.pvs-shape-tile path.is-open { fill: none; }
`;
