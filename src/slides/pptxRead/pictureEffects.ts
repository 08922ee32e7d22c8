// Pictures that a presentation shows in other colours than their file has.
import { parseColor } from "../../base/color";
import { type XmlNode, xmlChild, xmlNumAttr } from "../geometry/ooxmlXml";
import { type OoxmlPalette, resolveColorChoices } from "./colors";

export interface PictureEffects {
  /** 0 to 1. */
  opacity?: number;
  isGrey?: boolean;
  /** The colours that replace black and white. */
  duotone?: [dark: string, light: string];
  /** Both from −1 to 1. */
  brightness?: number;
  contrast?: number;
}

/** Reads an a:blip; undefined if the picture has no effects. */
export function readPictureEffects(picture: XmlNode, palette: OoxmlPalette): PictureEffects | undefined {
  const share = (element: string, attribute: string) => {
    const value = xmlNumAttr(xmlChild(picture, element), attribute);
    return value === undefined ? undefined : value / 100_000;
  };
  const [dark, light] = resolveColorChoices(xmlChild(picture, "duotone"), palette);
  const effects: PictureEffects = {
    opacity: share("alphaModFix", "amt"),
    isGrey: xmlChild(picture, "grayscl") !== null || undefined,
    duotone: dark && light ? [dark, light] : undefined,
    brightness: share("lum", "bright"),
    contrast: share("lum", "contrast"),
  };
  return Object.values(effects).some((value) => value !== undefined) ? effects : undefined;
}

/** Changes what is drawn on a canvas. */
export function applyPictureEffects(
  pen: OffscreenCanvasRenderingContext2D,
  { opacity = 1, isGrey, duotone, brightness = 0, contrast = 0 }: PictureEffects,
) {
  const { width, height } = pen.canvas;
  const original = new OffscreenCanvas(width, height);
  original.getContext("2d")?.drawImage(pen.canvas, 0, 0);
  const paint = (operation: GlobalCompositeOperation, color: string) => {
    pen.globalCompositeOperation = operation;
    pen.fillStyle = color;
    pen.fillRect(0, 0, width, height);
  };
  pen.save();
  pen.resetTransform();
  pen.globalCompositeOperation = "copy";
  const contrastFactor = contrast > 0 ? 1 / Math.max(0.01, 1 - contrast) : 1 + contrast;
  pen.filter = `grayscale(${isGrey || duotone ? 1 : 0}) contrast(${contrastFactor})`;
  pen.drawImage(original, 0, 0);
  pen.filter = "none";
  if (brightness > 0) paint("lighter", grey(brightness));
  if (brightness < 0) paint("multiply", grey(1 + brightness));
  if (duotone) {
    // Every grey becomes that share of the way from the dark colour to the light one.
    paint("multiply", colorDistance(...duotone));
    paint("lighter", duotone[0]);
  }
  // The colours above cover everything: what was transparent becomes so again.
  pen.globalCompositeOperation = "destination-in";
  pen.globalAlpha = opacity;
  pen.drawImage(original, 0, 0);
  pen.restore();
}

function grey(share: number): string {
  const percent = `${share * 100}%`;
  return `rgb(${percent} ${percent} ${percent})`;
}

function colorDistance(dark: string, light: string): string {
  const [from, to] = [parseColor(dark), parseColor(light)];
  if (!from || !to) return "white";
  const channels = [to.red - from.red, to.green - from.green, to.blue - from.blue];
  return `rgb(${channels.map((channel) => Math.max(0, channel)).join(" ")})`;
}
