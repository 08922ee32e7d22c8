import { colorText, mixColor, parseColor } from "../../base/color";
import { hslToRgb, linearChannel, rgbToHsl } from "../../base/colorMeasures";
import { NAMED_COLOURS } from "../../base/colorNames";
import { type XmlNode, xmlAttr, xmlChild, xmlChildren, xmlLocalName, xmlNumAttr } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";

/** The colours and fonts of a slide master. */
export interface OoxmlPalette {
  /** "#RRGGBB" by the theme's names: dk1, lt1, dk2, lt2, accent1 to accent6, hlink, folHlink. */
  scheme: ReadonlyMap<string, string>;
  /** Maps the names that shapes use (bg1, tx1, …) to those of the theme. */
  clrMap: ReadonlyMap<string, string>;
  fonts: { major?: string; minor?: string };
  /** The colour that replaces `phClr` in theme styles. */
  ph?: string;
}

const USUAL_COLOR_MAP: readonly [string, string][] = [
  ["bg1", "lt1"],
  ["tx1", "dk1"],
  ["bg2", "lt2"],
  ["tx2", "dk2"],
];

/** Takes the root elements of a theme and of the master that uses it. */
export function readPalette(theme: XmlNode, master: XmlNode): OoxmlPalette {
  const elements = xmlChild(theme, "themeElements");
  const typeface = (name: string) =>
    xmlAttr(xmlChild(elements, "fontScheme", name, "latin"), "typeface") || undefined;
  return {
    scheme: readColorScheme(elements),
    clrMap: colorMap(xmlChild(master, "clrMap")) ?? new Map(USUAL_COLOR_MAP),
    fonts: { major: typeface("majorFont"), minor: typeface("minorFont") },
  };
}

function readColorScheme(owner: XmlNode): Map<string, string> {
  const scheme = new Map<string, string>();
  for (const entry of xmlChildren(xmlChild(owner, "clrScheme"))) {
    const color = entry.children.at(0);
    const hex = hexDigits(xmlAttr(color, "lastClr") ?? xmlAttr(color, "val"));
    if (hex) scheme.set(xmlLocalName(entry), `#${hex.toUpperCase()}`);
  }
  return scheme;
}

/** A chart that was pasted with the formatting of its source has the colours of that theme. */
export function chartPalette(
  palette: OoxmlPalette,
  chartPart: XmlNode,
  themeOverride: XmlNode,
): OoxmlPalette {
  return {
    ...palette,
    scheme: new Map([...palette.scheme, ...readColorScheme(themeOverride)]),
    clrMap: colorMap(xmlChild(chartPart, "clrMapOvr")) ?? palette.clrMap,
  };
}

/** A slide or a layout may map the names its own way. */
export function applyColorMapOverride(palette: OoxmlPalette, part: XmlNode): OoxmlPalette {
  const clrMap = colorMap(xmlChild(part, "clrMapOvr", "overrideClrMapping"));
  return clrMap ? { ...palette, clrMap } : palette;
}

/** The palette for reading a theme style: `reference` holds the colour that the shape passes to it. */
export function withPlaceholderColor(palette: OoxmlPalette, reference: XmlNode): OoxmlPalette {
  return { ...palette, ph: toOpaqueHex(resolveOoxmlColor(reference, palette)) };
}

/** The colour chosen inside the element: "#rrggbb", or the rgba form where it is translucent. */
export function resolveOoxmlColor(element: XmlNode, palette: OoxmlPalette): string | undefined {
  return resolveColorChoices(element, palette).at(0);
}

/** All colours of an element that names several. */
export function resolveColorChoices(element: XmlNode, palette: OoxmlPalette): (string | undefined)[] {
  return xmlChildren(element)
    .filter((child) => COLOR_CHOICES.includes(xmlLocalName(child)))
    .map((choice) => resolveChoice(choice, palette));
}

function resolveChoice(choice: XmlElement, palette: OoxmlPalette): string | undefined {
  const base = baseColor(choice, palette);
  const rgb = base && parseColor(`#${base}`);
  if (!rgb) return undefined;
  let channels: Channels = [rgb.red, rgb.green, rgb.blue];
  let alpha = 1;
  for (const modifier of xmlChildren(choice)) {
    const value = xmlNumAttr(modifier, "val") ?? 100_000;
    const share = value / 100_000;
    const name = xmlLocalName(modifier);
    if (name === "alpha") alpha = share;
    else if (name === "alphaMod") alpha *= share;
    else if (name === "alphaOff") alpha += share;
    else if (name === "hueOff") channels = turnHue(channels, value / 60_000 / 360);
    else channels = modifyColor(channels, name, share);
  }
  alpha = Math.min(1, Math.max(0, alpha));
  const [red, green, blue] = channels.map((channel) => Math.round(Math.min(255, Math.max(0, channel))));
  if (alpha < 1) return `rgba(${red},${green},${blue},${alpha.toFixed(2)})`;
  return colorText({ red, green, blue, alpha: 1 }).toLowerCase();
}

/** "#rrggbb" without the opacity; nothing for what isn't a colour of this reader. */
export function toOpaqueHex(color: string | undefined): string | undefined {
  if (!color || !/^(?:#[\da-f]{6}$|rgba?\()/i.test(color)) return undefined;
  const rgba = parseColor(color);
  return rgba ? colorText({ ...rgba, alpha: 1 }).toLowerCase() : undefined;
}

/** The share `t` of the way from a to b. */
export function blendHex(a: string, b: string, t: number): string {
  return mixColor(a, b, t).toLowerCase();
}

type Channels = [red: number, green: number, blue: number];

const COLOR_CHOICES = ["srgbClr", "schemeClr", "sysClr", "prstClr", "scrgbClr"];

/** The six digits before anything lightens or darkens them. */
function baseColor(choice: XmlElement, { scheme, clrMap, ph }: OoxmlPalette): string | undefined {
  const value = xmlAttr(choice, "val") ?? "";
  switch (xmlLocalName(choice)) {
    case "srgbClr":
      return hexDigits(value);
    case "sysClr":
      return hexDigits(xmlAttr(choice, "lastClr") ?? (value === "window" ? "FFFFFF" : "000000"));
    case "prstClr":
      return presetColor(value);
    case "scrgbClr":
      return ["r", "g", "b"].map((name) => hexByte((xmlNumAttr(choice, name) ?? 0) / 100_000)).join("");
    default:
      return hexDigits(value === "phClr" ? ph : scheme.get(clrMap.get(value) ?? value));
  }
}

/** Presets are the colours of web pages, some with a shortened name: "dkBlue", "medPurple". */
function presetColor(name: string): string {
  const shortened = name.toLowerCase().replace(/^dk/, "dark").replace(/^lt/, "light");
  const known = [shortened, shortened.replace(/^med/, "medium")].find((key) =>
    Object.hasOwn(NAMED_COLOURS, key),
  );
  return known ? NAMED_COLOURS[known] : "000000";
}

function modifyColor(channels: Channels, modifier: string, share: number): Channels {
  const [hue, saturation, luminance] = rgbToHsl(...channels);
  const change = (newSaturation: number, newLuminance: number) =>
    hslToRgb(hue, Math.min(1, Math.max(0, newSaturation)), Math.min(1, Math.max(0, newLuminance)));
  switch (modifier) {
    case "satMod":
      return change(saturation * share, luminance);
    case "satOff":
      return change(saturation + share, luminance);
    case "lumMod":
      return change(saturation, luminance * share);
    case "lumOff":
      return change(saturation, luminance + share);
    case "tint":
      return mixLight(channels, share, 1);
    case "shade":
      return mixLight(channels, share, 0);
    // Files that were once in the old format put these around shades, which then darken the stored values.
    case "gamma":
      return eachChannel(channels, (channel) => storedChannel(channel / 255));
    case "invGamma":
      return eachChannel(channels, (channel) => 255 * linearChannel(channel));
    default:
      return channels;
  }
}

function turnHue(channels: Channels, turns: number): Channels {
  const [hue, saturation, luminance] = rgbToHsl(...channels);
  return hslToRgb(hue + turns, saturation, luminance);
}

/** Tints and shades mix linear light with white or black, not the stored channel values. */
function mixLight(channels: Channels, share: number, ground: 0 | 1): Channels {
  return eachChannel(channels, (channel) =>
    storedChannel(Math.min(1, linearChannel(channel) * share + ground * (1 - share))),
  );
}

/** The reverse of `linearChannel`. */
function storedChannel(light: number): number {
  return 255 * (light <= 0.0031308 ? light * 12.92 : 1.055 * light ** (1 / 2.4) - 0.055);
}

function eachChannel([red, green, blue]: Channels, change: (channel: number) => number): Channels {
  const changed = (channel: number) => change(Math.min(255, Math.max(0, channel)));
  return [changed(red), changed(green), changed(blue)];
}

function colorMap(element: XmlElement | null): Map<string, string> | undefined {
  return element ? new Map(element.attributes) : undefined;
}

function hexDigits(text: string | undefined): string | undefined {
  const digits = text?.replace(/^#/, "");
  return digits && /^[\da-f]{6}$/i.test(digits) ? digits : undefined;
}

function hexByte(share: number): string {
  return Math.round(Math.min(1, Math.max(0, share)) * 255)
    .toString(16)
    .padStart(2, "0");
}
