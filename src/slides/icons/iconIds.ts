// The icons that people place on slides: their ids, data records and colours. The interface's own icons are
// a different set, in `ui/icons`.

export const ICON_LIBRARIES = ["tb", "si", "fl"] as const;

/** Line icons, brand logos and country flags. */
export type IconLibrary = (typeof ICON_LIBRARIES)[number];

/** A library and a name, such as "tb:home". */
export type IconId = `${IconLibrary}:${string}`;

export type IconStyle = "outline" | "filled";

export const ICON_CATEGORIES = [
  { id: "interface", label: "Interface" },
  { id: "text", label: "Text" },
  { id: "places", label: "Places" },
  { id: "tech", label: "Tech" },
  { id: "arrows", label: "Arrows" },
  { id: "media", label: "Media" },
  { id: "life", label: "Life" },
  { id: "documents", label: "Documents" },
  { id: "commerce", label: "Commerce" },
  { id: "people", label: "People" },
  { id: "brand", label: "Brands" },
  { id: "flag", label: "Flags" },
] as const;

export type IconCategory = (typeof ICON_CATEGORIES)[number]["id"];

/** One icon of a library file. */
export interface IconRecord {
  /** Name, unique in the library. */
  n: string;
  /** Display name. */
  d: string;
  /** SVG body: lines in "tb", one filled shape in "si", coloured artwork in "fl". */
  o: string;
  /** SVG body of the filled variant. */
  f?: string;
  /** View box, where it isn't "0 0 24 24". */
  v?: string;
  /** Search terms between spaces. */
  t?: string;
  c: IconCategory;
  /** The brand's own colour, "#rrggbb". */
  h?: string;
}

export interface IconLibraryData {
  /** Version of the set that the icons come from. */
  upstream: string;
  icons: IconRecord[];
  /** Current names by old ones. */
  aliases?: Record<string, string>;
}

/** One icon of any library, as the search sees it. */
export interface IconIndexEntry {
  i: IconId;
  d: string;
  c: IconCategory;
  t?: string;
}

/** The icon's data in the alternative text of its picture on a Google Slides page. */
export interface IconDescriptor {
  library: IconLibrary;
  name: string;
  style: IconStyle | null;
  color: string | null;
  nonce: string;
}

const ICON_NAME = /^[a-z0-9-]+$/;

export function makeIconId(library: IconLibrary, name: string): IconId {
  return `${library}:${name}`;
}

export function parseIconId(text: string): { library: IconLibrary; name: string } | null {
  const colon = text.indexOf(":");
  const library = text.slice(0, Math.max(colon, 0));
  const name = text.slice(colon + 1);
  return isIconLibrary(library) && ICON_NAME.test(name) ? { library, name } : null;
}

/** "#" and 6 or 8 lower-case digits, from a hex or rgb() colour; null for anything else, names included. */
export function normalizeHexColor(value: unknown): string | null {
  if (typeof value !== "string") return null;
  const text = value.trim().toLowerCase();
  const channels = /^rgba?\((.*)\)$/.exec(text)?.[1];
  if (channels !== undefined) return hexOfChannels(channels);
  const given = text.replace(/^#/, "");
  const digits = given.length === 3 || given.length === 4 ? given.replace(/./g, "$&$&") : given;
  if (!/^([0-9a-f]{6}|[0-9a-f]{8})$/.test(digits)) return null;
  return `#${digits.length === 8 && digits.endsWith("ff") ? digits.slice(0, 6) : digits}`;
}

function hexOfChannels(list: string): string | null {
  const [red, green, blue, alpha] = list.split(",").map((part) => (part.trim() ? Number(part) : Number.NaN));
  const rgb = [red, green, blue].map((channel) => channel ?? Number.NaN);
  if (!rgb.every(Number.isFinite)) return null;
  const opacity = alpha !== undefined && Number.isFinite(alpha) ? alpha : 1;
  return `#${[...rgb, ...(opacity >= 0.999 ? [] : [opacity * 255])].map(hexByte).join("")}`;
}

function hexByte(value: number): string {
  return Math.round(Math.min(255, Math.max(0, value)))
    .toString(16)
    .padStart(2, "0");
}

/** A normalised colour as CSS: rgba() where it has an alpha. */
export function hexToCssColor(hex: string | null | undefined): string | null {
  if (!hex) return null;
  if (hex.length < 9) return hex;
  const [red, green, blue, alpha] = [1, 3, 5, 7].map((start) => parseInt(hex.slice(start, start + 2), 16));
  return `rgba(${red},${green},${blue},${Number((alpha! / 255).toFixed(3))})`;
}

/** Reads "PlovintaIcon/1:library:name:style:colour:nonce". */
export function parseIconDescriptor(text: string | null | undefined): IconDescriptor | null {
  const fields = text?.split(":") ?? [];
  const [format = "", library = "", name = "", style = "", color = "", nonce = ""] = fields;
  if (fields.length !== 6 || !/^PlovintaIcon\/0*1$/.test(format)) return null;
  if (!isIconLibrary(library) || !ICON_NAME.test(name) || !/^[a-z0-9]{4}$/.test(nonce)) return null;
  const styleFits = library === "tb" ? style === "outline" || style === "filled" : style === "";
  const colorFits = library === "fl" ? color === "" : /^([0-9a-f]{6}|[0-9a-f]{8})$/.test(color);
  if (!styleFits || !colorFits) return null;
  return {
    library,
    name,
    style: library === "tb" ? (style as IconStyle) : null,
    color: normalizeHexColor(color),
    nonce,
  };
}

function isIconLibrary(text: string): text is IconLibrary {
  return (ICON_LIBRARIES as readonly string[]).includes(text);
}
