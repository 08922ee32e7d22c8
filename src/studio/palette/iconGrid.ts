// Thousands of icons in a scrolling grid, of which only the rows in sight exist.
import type { IconLibrary, IconRecord, IconStyle } from "../../slides/icons/iconIds";
import { hasFilledIcon, iconSvgMarkup } from "../../slides/icons/iconLibrary";
import { element } from "../../ui/element";
import type { ListedIcon } from "./iconList";

/** How the next icon is to look; icons with colours of their own keep them. */
export interface IconLook {
  style: IconStyle;
  color: string;
}

export interface PlacedLook {
  /** Null for libraries without styles. */
  style: IconStyle | null;
  /** Null for an icon that has several colours. */
  color: string | null;
}

/** The look of one icon with these settings. */
export function placedLook(library: IconLibrary, record: IconRecord, { style, color }: IconLook): PlacedLook {
  return {
    style: library === "tb" ? (style === "filled" && hasFilledIcon(record) ? "filled" : "outline") : null,
    color: library === "fl" ? null : (record.h ?? color),
  };
}

export interface IconGridOptions {
  onPick: (icon: ListedIcon) => void;
  /** Icons of these libraries are in sight, but not loaded. */
  onMissing: (libraries: ReadonlySet<IconLibrary>) => void;
  signal: AbortSignal;
}

/**
 * Space between neighbouring tiles, both across and down.
 */
const GAP_PX = 4;
/**
 * Tiles are never narrower than this while the grid has more than one column; what is left of the
 * width is shared among them.
 */
const LEAST_TILE_PX = 54;
/**
 * Rows built beyond each edge of the view, so that a short scroll meets tiles that exist already.
 */
const SPARE_ROWS = 2;

/** The positions of the tiles in a grid of this width, in px. */
function gridMeasures(widthPx: number, count: number) {
  // One gap is added to the width because n tiles have n - 1 gaps. At 400 px, floor(404 / 58)
  // gives 6 columns, each tile is (400 - 20) / 6 = 63.3 px wide and the pitch is 67.3 px. At least
  // one column remains in a very narrow panel, so the next line can't divide by zero.
  const columns = Math.max(1, Math.floor((widthPx + GAP_PX) / (LEAST_TILE_PX + GAP_PX)));
  const side = (widthPx - (columns - 1) * GAP_PX) / columns;
  const pitch = side + GAP_PX;
  const rows = Math.ceil(count / columns);
  // The last row has no gap below it; with no icons the result would be -4 and is raised to 0.
  return { columns, side, pitch, rows, height: Math.max(0, rows * pitch - GAP_PX) };
}

/**
 * `draw` brings the tiles in line with the scroll position: it removes those out of range and adds
 * the absent ones. A tile's look and place are fixed when it is created, so a new list, look or
 * width goes through `layOut`, which builds them all again.
 */
export class IconGrid {
  private readonly canvas = element("div", "pv-ip-grid");
  readonly el = element("div", "pv-ip-body", this.canvas);
  /**
   * Keyed by the icon's position in `icons`; holds just the tiles that are in the canvas now.
   */
  private readonly tiles = new Map<number, HTMLButtonElement>();
  private icons: readonly ListedIcon[] = [];
  private look: IconLook = { style: "outline", color: "" };
  /** The tile that Tab reaches. */
  private current = 0;

  constructor(private readonly options: IconGridOptions) {
    const { signal, onPick } = options;
    // Focusable from code but not by Tab: `draw` and `layOut` park the focus here when the focused
    // tile goes.
    this.el.tabIndex = -1;
    this.el.addEventListener("scroll", () => this.draw(), { signal });
    this.el.addEventListener("keydown", (event) => this.followKey(event), { signal });
    // One listener on the canvas serves all tiles, since they come and go with scrolling.
    this.canvas.addEventListener(
      "click",
      ({ target }) => {
        // The press may land on a shape inside the tile, or between tiles, where there is no
        // index.
        const index = this.indexOf(target as Element);
        if (index === undefined) return;
        this.setCurrent(index);
        onPick(this.icons[index]);
      },
      { signal },
    );
  }

  /** Shows a list from its start, or the same list with another look or more records where it stands. */
  show(icons: readonly ListedIcon[], look: IconLook, fromStart: boolean): void {
    this.icons = icons;
    this.look = look;
    if (fromStart) {
      this.current = 0;
      // Must precede `layOut`, which picks the rows to build from the scroll position.
      this.el.scrollTop = 0;
    }
    this.layOut();
  }

  /** After the panel has changed its size. */
  layOut(): void {
    // Read before the tiles are removed, as a removed element loses the focus.
    const hadFocus = this.canvas.contains(document.activeElement);
    this.canvas.replaceChildren();
    this.tiles.clear();
    this.draw();
    if (hadFocus) (this.tiles.get(this.current) ?? this.el).focus({ preventScroll: true });
  }

  focusFirst(): void {
    this.goTo(0);
  }

  private measures() {
    return gridMeasures(this.canvas.clientWidth, this.icons.length);
  }

  private draw(): void {
    const { columns, side, pitch, rows, height } = this.measures();
    // With a pitch of 67, 6 columns, a view of 300 px and scrollTop 670, rows 10 - 2 = 8 to 15 + 2
    // = 17 are built, thus tiles 48 to 107. For an empty list `lastRow` is -1 and `end` is 0, so
    // nothing is built.
    const firstRow = Math.max(0, Math.floor(this.el.scrollTop / pitch) - SPARE_ROWS);
    const lastRow = Math.min(
      rows - 1,
      Math.ceil((this.el.scrollTop + this.el.clientHeight) / pitch) + SPARE_ROWS,
    );
    const first = firstRow * columns;
    const end = Math.min(this.icons.length, (lastRow + 1) * columns);
    this.canvas.style.height = `${height}px`;
    for (const [index, tile] of this.tiles) {
      if (index >= first && index < end) continue;
      // keeps the focus, so that the keys continue to work
      if (tile === document.activeElement) this.el.focus({ preventScroll: true });
      tile.remove();
      this.tiles.delete(index);
    }
    const missing = new Set<IconLibrary>();
    for (let index = first; index < end; index++) {
      // A tile that is still in range stays as it is and keeps its focus.
      if (this.tiles.has(index)) continue;
      const icon = this.icons[index];
      // Placeholders have no id and are not reported: their library is being loaded already.
      if (icon.id && !icon.record) missing.add(icon.library);
      const tile = this.createTile(icon);
      // With 6 columns, tile 14 stands in column 2 and row 2, both counted from 0.
      tile.style.cssText = `left:${(index % columns) * pitch}px; top:${Math.floor(index / columns) * pitch}px; width:${side}px; height:${side}px`;
      tile.tabIndex = index === this.current ? 0 : -1;
      this.tiles.set(index, tile);
      this.canvas.append(tile);
    }
    if (missing.size > 0) this.options.onMissing(missing);
  }

  private createTile({ name, library, record }: ListedIcon): HTMLButtonElement {
    const tile = element("button", "pv-ip-tile");
    tile.type = "button";
    // The disabled tile can't be picked; the next `show` after the library has loaded replaces it.
    if (!record) {
      tile.classList.add("is-skeleton");
      tile.disabled = true;
      return tile;
    }
    tile.title = tile.ariaLabel = name;
    // `placedLook` also gives the look that the panel passes on when an icon is picked, so the
    // tile shows what will be placed.
    tile.innerHTML = iconSvgMarkup(record, { library, ...placedLook(library, record, this.look) });
    return tile;
  }

  private indexOf(target: Element): number | undefined {
    const tile = target.closest("button");
    return [...this.tiles].find(([, other]) => other === tile)?.[0];
  }

  /**
   * Keeps a single tab stop. Either tile may be out of range and not exist; `draw` gives it the
   * right tabIndex when it is created.
   */
  private setCurrent(index: number): void {
    const before = this.tiles.get(this.current);
    if (before) before.tabIndex = -1;
    this.current = index;
    const tile = this.tiles.get(index);
    if (tile) tile.tabIndex = 0;
  }

  /**
   * The order matters: the new current tile is set first, then scrolled into range, then built by
   * `draw`, and only then can it take the focus. The clamp also turns the infinite steps of Home
   * and End into the first and last icon.
   */
  private goTo(index: number): void {
    if (this.icons.length === 0) return;
    this.setCurrent(Math.max(0, Math.min(index, this.icons.length - 1)));
    const { columns, side, pitch } = this.measures();
    const top = Math.floor(this.current / columns) * pitch;
    const { scrollTop, clientHeight } = this.el;
    // Scrolls only as far as needed: a tile at 670 with a side of 63 in a view of 300 px gives 670
    // + 63 - 300 = 433 when it lies below.
    if (top < scrollTop) this.el.scrollTop = top;
    else if (top + side > scrollTop + clientHeight) this.el.scrollTop = top + side - clientHeight;
    this.draw();
    this.tiles.get(this.current)?.focus({ preventScroll: true });
  }

  private followKey(event: KeyboardEvent): void {
    const { columns } = this.measures();
    // At least 1, so that the page keys still move when less than a row is in sight.
    const rowsInSight = Math.max(1, Math.floor(this.el.clientHeight / this.measures().pitch));
    const steps: Partial<Record<string, number>> = {
      ArrowLeft: -1,
      ArrowRight: 1,
      ArrowUp: -columns,
      ArrowDown: columns,
      PageUp: -columns * rowsInSight,
      PageDown: columns * rowsInSight,
      Home: Number.NEGATIVE_INFINITY,
      End: Number.POSITIVE_INFINITY,
    };
    const step = steps[event.key];
    // Other keys pass on untouched, such as Enter, with which the browser clicks the focused tile.
    if (step === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    this.goTo(this.current + step);
  }
}
