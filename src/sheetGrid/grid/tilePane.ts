import { samePlain } from "../../base/plainCopy";
import type { Point, Rect } from "../../base/rect";
import { element } from "../../ui/element";
import type { CellStyle } from "../gridTypes";

/** A cell, a header or a resizer. Its box is in px from the corner of A1. */
export interface Tile extends Rect {
  key: string;
  className: string;
  text: string;
  style?: CellStyle;
  /** The row or column that a resizer belongs to. */
  line?: number;
}

/** Tiles are placed relative to an origin this near, as positions of many million px lose their last digits. */
const MAX_DISTANCE_PX = 50_000;

interface DrawnTile {
  tile: Tile;
  node: HTMLElement;
}

/**
 * A window onto some tiles. Scrolling shifts one layer and writes only the tiles that come into view, and an
 * element under a pressed pointer outlives a redraw.
 */
export class TilePane {
  readonly #pane: HTMLElement;
  readonly #layer = element("div", "pv-sheetgrid-layer");
  #drawn = new Map<string, DrawnTile>();
  /** The point of the sheet at the layer's corner. */
  #origin: Point = { x: 0, y: 0 };

  constructor(pane: HTMLElement) {
    this.#pane = pane;
    pane.append(this.#layer);
  }

  /** `inset` places the pane in the host; `corner` is the point of the sheet at its top left. */
  draw(inset: string, corner: Point, tiles: readonly Tile[]): void {
    const before = this.#drawn;
    const isFar = (axis: "x" | "y") => Math.abs(corner[axis] - this.#origin[axis]) > MAX_DISTANCE_PX;
    const [first] = tiles;
    // After a jump, the elements stay where they are and only take other texts.
    if (first && (isFar("x") || isFar("y") || !tiles.some(({ key }) => before.has(key)))) {
      this.#origin = { x: first.x, y: first.y };
    }
    const origin = this.#origin;
    this.#pane.style.inset = inset;
    this.#layer.style.translate = `${origin.x - corner.x}px ${origin.y - corner.y}px`;

    const keys = new Set(tiles.map(({ key }) => key));
    const spare = [...before].filter(([key]) => !keys.has(key)).map(([, drawn]) => drawn);
    let reused = 0;
    this.#drawn = new Map();
    for (const placed of tiles) {
      const tile = { ...placed, x: placed.x - origin.x, y: placed.y - origin.y };
      const old: DrawnTile | undefined = before.get(tile.key) ?? spare[reused++];
      const node = old?.node ?? this.#layer.appendChild(element("div"));
      paintTile(node, tile, old?.tile);
      this.#drawn.set(tile.key, { tile, node });
    }
    for (const { node } of spare.slice(reused)) node.remove();
  }
}

function paintTile(node: HTMLElement, tile: Tile, old: Tile | undefined): void {
  const { style } = node;
  if (tile.className !== old?.className) node.className = tile.className;
  if (tile.text !== old?.text) {
    if (node.firstChild instanceof Text) node.firstChild.data = tile.text;
    else node.textContent = tile.text;
  }
  if (tile.x !== old?.x) style.left = `${tile.x}px`;
  if (tile.y !== old?.y) style.top = `${tile.y}px`;
  if (tile.width !== old?.width) style.width = `${tile.width}px`;
  if (tile.height !== old?.height) style.height = `${tile.height}px`;
  if (tile.line !== old?.line) setData(node, "line", tile.line?.toString());
  if (samePlain(tile.style, old?.style)) return;
  const { bg = "", color = "", fontWeight = "", diagonal } = tile.style ?? {};
  Object.assign(style, { backgroundColor: bg, color, fontWeight });
  setData(node, "diagLower", diagonal?.[0]);
  setData(node, "diagUpper", diagonal?.[1]);
}

function setData({ dataset }: HTMLElement, name: string, value: string | undefined): void {
  if (value === undefined) delete dataset[name];
  else dataset[name] = value;
}
