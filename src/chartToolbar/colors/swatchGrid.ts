/*
 * Builds a grid of colour cells from a list of entries and moves the keyboard focus through it.
 * Each cell is a button that passes its press to the handlers. The grid keeps no selection of its
 * own: `refresh` asks the handlers again and marks the cells, so it has to be called after the
 * selection changes. The keyboard part finds cells by their option role, so it also covers a range
 * swatch in the same container. It sets the first Tab stop once, from the marks, so the cells have
 * to exist and be marked before.
 */
import type { FillPatternKind } from "../../kernel/model/styles";
import { element } from "../../ui/element";
import { visible } from "../../ui/focus/focus";
import { itemOnSide } from "../../ui/focus/focusByPlace";
import type { SwatchEntry } from "./swatchEntries";

export interface SwatchGridHandlers {
  isSelected: (color: string) => boolean;
  onPick: (color: string) => void;
  isPatternSelected?: (pattern: FillPatternKind) => boolean;
  onPickPattern?: (pattern: FillPatternKind) => void;
  /** The "+" cell was pressed; a colour picker can open beside it. */
  onPickCustom?: (cell: HTMLButtonElement) => void;
}

export interface SwatchGrid {
  readonly el: HTMLElement;
  /** Marks the cells that are selected now. */
  refresh: () => void;
}

/** One cell for each entry, nine in a row. `swatchKeys` makes the arrow keys work around it. */
export function createSwatchGrid(entries: readonly SwatchEntry[], handlers: SwatchGridHandlers): SwatchGrid {
  const cells = entries.map((entry) => swatchCell(entry, handlers));
  const el = element("div", "qd-swatch-grid", ...cells);
  const refresh = () =>
    cells.forEach((cell, i) => {
      // Cells and entries are paired by index, so the list of entries must keep its order for as
      // long as the grid is used.
      const isSelected = isEntrySelected(entries[i], handlers);
      cell.classList.toggle("qd-swatch--selected", isSelected);
      cell.ariaSelected = String(isSelected);
    });
  refresh();
  return { el, refresh };
}

/** Leads to a colour for the lowest and one for the highest value. */
export function createRangeSwatch(onClick: () => void): HTMLButtonElement {
  return cellButton("qd-swatch--range", "Color range…", onClick);
}

const CELL = "[role='option']";

/** Arrow keys move among the cells inside as they lie on screen, Home and End to the ends; one cell takes Tab. */
export function swatchKeys(container: HTMLElement, signal: AbortSignal): void {
  // Read anew for each key press, so cells that were hidden or added since are treated correctly.
  const cells = () => [...container.querySelectorAll<HTMLElement>(CELL)].filter(visible);
  const takeTab = (taker: HTMLElement | undefined) => {
    // Goes through hidden cells too, so that one that appears later isn't a second Tab stop.
    for (const cell of container.querySelectorAll<HTMLElement>(CELL)) cell.tabIndex = cell === taker ? 0 : -1;
  };
  const all = [...container.querySelectorAll<HTMLElement>(CELL)];
  takeTab(all.find((cell) => cell.ariaSelected === "true") ?? all[0]);
  // Aborting `signal` removes this listener; the tab indexes stay as they were last set.
  container.addEventListener(
    "keydown",
    (event) => {
      const focused = cells().find((cell) => cell === event.target);
      // Keys from other elements inside, such as a text field, are left alone. The container
      // itself may have focus, and then there is no cell to start from.
      if (!focused && event.target !== container) return;
      const target = cellAfter(event.key, cells(), focused);
      if (!target) return;
      event.preventDefault();
      // Reached only when the key was used here; others go on to the handlers further out.
      event.stopPropagation();
      takeTab(target);
      target.focus();
    },
    { signal },
  );
}

function cellAfter(
  key: string,
  cells: HTMLElement[],
  from: HTMLElement | undefined,
): HTMLElement | undefined {
  const last = cells.length - 1;
  // From the container, any arrow enters at the first cell, while Home and End do nothing.
  if (!from) return key.startsWith("Arrow") ? cells[0] : undefined;
  const index = cells.indexOf(from);
  // Left and right run through the whole list and wrap: with 12 cells, right from index 11 leads
  // to 0.
  if (key === "ArrowRight") return cells[index === last ? 0 : index + 1];
  if (key === "ArrowLeft") return cells[index === 0 ? last : index - 1];
  if (key === "Home") return cells[0];
  if (key === "End") return cells[last];
  if (key !== "ArrowDown" && key !== "ArrowUp") return undefined;
  // With nothing on that side the cell itself is returned, so the key still counts as used and
  // doesn't scroll the page.
  return itemOnSide(from, cells, key === "ArrowDown" ? "below" : "above") ?? from;
}

function isEntrySelected(entry: SwatchEntry, handlers: SwatchGridHandlers): boolean {
  if ("picker" in entry) return false;
  // Has to come before the colour case, since a pattern entry has a `color` too.
  if ("pattern" in entry) return handlers.isPatternSelected?.(entry.pattern) ?? false;
  return handlers.isSelected(entry.color);
}

function swatchCell(entry: SwatchEntry, handlers: SwatchGridHandlers): HTMLButtonElement {
  if ("picker" in entry) {
    const cell = cellButton("qd-swatch--picker", entry.label, () => handlers.onPickCustom?.(cell));
    cell.textContent = "+";
    return cell;
  }
  if ("pattern" in entry) {
    const cell = cellButton("qd-swatch--pattern", entry.label, () => handlers.onPickPattern?.(entry.pattern));
    cell.dataset.pattern = entry.pattern;
    cell.style.setProperty("--pattern-color", entry.color);
    return cell;
  }
  const { color, label, hint, source } = entry;
  // Transparent goes before the source, so a transparent document colour gets the transparent
  // look.
  const look = color === "transparent" ? "transparent" : source;
  const cell = cellButton(look ? `qd-swatch--${look}` : "", label, () => handlers.onPick(color));
  cell.style.setProperty("--swatch-color", color);
  // Replaces the tooltip that `cellButton` set; the accessible name remains the label.
  if (source) cell.title = `${source === "recent" ? "Recent" : "Deck"}: ${color}`;
  if (hint) {
    const badge = element("span", "qd-swatch-hint", hint);
    badge.ariaHidden = "true";
    cell.append(badge);
  }
  return cell;
}

function cellButton(look: string, label: string, onClick: () => void): HTMLButtonElement {
  const cell = element("button", `qd-swatch ${look}`.trim());
  // A button without a type would submit a form around it.
  cell.type = "button";
  cell.role = "option";
  cell.ariaSelected = "false";
  cell.ariaLabel = label;
  cell.title = label;
  cell.addEventListener("click", onClick);
  return cell;
}
