import { createPause } from "../../base/pause";
import type { IconElement } from "../../deck/model/schemas";
import {
  hexToCssColor,
  type IconIndexEntry,
  type IconLibrary,
  type IconLibraryData,
  type IconRecord,
  type IconStyle,
  normalizeHexColor,
} from "./iconIds";

/** Data files, from the application root. */
const ICON_LIBRARY_FILES: Record<IconLibrary, string> = {
  tb: "icons/data/tabler.json",
  si: "icons/data/brands.json",
  fl: "icons/data/flags.json",
};
const ICON_INDEX_FILE = "icons/data/names.json";

export interface IconRenderOptions {
  library: IconLibrary;
  /** Null for libraries without styles. */
  style: IconStyle | null;
  /** A normalised hex colour; null for the colour of the text around the icon. */
  color: string | null;
}

declare global {
  /** Address of the icon data, if it isn't at the page's own root. */
  var __plovintaIconDataBase: string | undefined;
}

export function loadIconLibrary(library: IconLibrary): Promise<IconLibraryData> {
  return loadOnce<IconLibraryData>(ICON_LIBRARY_FILES[library]);
}

export function loadIconIndex(): Promise<IconIndexEntry[]> {
  return loadOnce<IconIndexEntry[]>(ICON_INDEX_FILE);
}

/** The record of a current or old name; rejects when the library can't be loaded. */
export async function findIcon(library: IconLibrary, name: string): Promise<IconRecord | null> {
  const { icons, aliases = {} } = await loadIconLibrary(library);
  const current = Object.hasOwn(aliases, name) ? aliases[name] : name;
  return icons.find((icon) => icon.n === current) ?? null;
}

const loads = new Map<string, Promise<unknown>>();

/** Keeps a file for the life of the page; a failed load is tried again at the next call. */
function loadOnce<Data>(file: string): Promise<Data> {
  let load = loads.get(file);
  if (!load) {
    load = fetchJson(file);
    loads.set(file, load);
    load.catch(() => loads.delete(file));
  }
  return load as Promise<Data>;
}

async function fetchJson(file: string): Promise<unknown> {
  const response = await fetch(iconDataFileUrl(file));
  if (!response.ok) throw new Error(`icon data ${file}: HTTP ${response.status}`);
  // A library has several megabytes. Without pauses, loading it would block the page.
  const pause = createPause();
  const bytes = await response.arrayBuffer();
  await pause();
  const text = new TextDecoder().decode(bytes);
  await pause();
  return JSON.parse(text);
}

export function iconDataFileUrl(file: string): string {
  const base = globalThis.__plovintaIconDataBase;
  return typeof base === "string" ? `${base.replace(/\/$/, "")}/${file}` : (extensionUrl(file) ?? `/${file}`);
}

/** The address that a browser extension gives its own file; undefined outside of one. */
function extensionUrl(file: string): string | undefined {
  const { chrome } = globalThis as { chrome?: { runtime?: { getURL?: (path: string) => string } } };
  const url = chrome?.runtime?.getURL?.(file);
  return url && url !== file ? url : undefined;
}

function iconViewBox(record: IconRecord): string {
  return record.v ?? "0 0 24 24";
}

export function hasFilledIcon(record: IconRecord): boolean {
  return record.f !== undefined;
}

/** Height by width. */
export function iconAspectRatio(record: IconRecord): number {
  const box = viewBoxNumbers(record);
  const [, , width, height] = box;
  return box.length === 4 && width && Number.isFinite(height) ? height! / width : 1;
}

/** Left, top, width and height; other lengths of list where the box is malformed. */
export function viewBoxNumbers(record: IconRecord): number[] {
  return iconViewBox(record).trim().split(/\s+/).map(Number);
}

export function iconRenderOptions(
  library: IconLibrary,
  element: Pick<IconElement, "color" | "iconStyle">,
): IconRenderOptions {
  return {
    library,
    style: library === "tb" ? (element.iconStyle ?? "outline") : null,
    color: normalizeHexColor(element.color),
  };
}

/** Markup for a page; a file of its own needs the SVG namespace added. */
export function iconSvgMarkup(record: IconRecord, options: IconRenderOptions): string {
  const attributes = Object.entries(iconAttributes(record, options))
    .map(([name, value]) => `${name}="${value.replaceAll('"', "&quot;")}"`)
    .join(" ");
  return `<svg ${attributes} aria-hidden="true" focusable="false">${iconBody(record, options)}</svg>`;
}

export function iconSvgElement(record: IconRecord, options: IconRenderOptions): SVGSVGElement {
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  svg.setAttribute("xmlns", "http://www.w3.org/2000/svg");
  for (const [name, value] of Object.entries(iconAttributes(record, options))) svg.setAttribute(name, value);
  svg.innerHTML = iconBody(record, options);
  return svg;
}

function iconBody(record: IconRecord, { style }: IconRenderOptions): string {
  return (style === "filled" && record.f) || record.o;
}

function iconAttributes(record: IconRecord, options: IconRenderOptions): Record<string, string> {
  const viewBox = iconViewBox(record);
  if (options.library === "fl") return { viewBox };
  const color = hexToCssColor(options.color) ?? "currentColor";
  if (options.library === "si") return { viewBox, fill: color };
  if (options.style === "filled" && record.f) return { viewBox, fill: color, stroke: "none" };
  return {
    viewBox,
    fill: "none",
    stroke: color,
    "stroke-width": "2",
    "stroke-linecap": "round",
    "stroke-linejoin": "round",
  };
}
