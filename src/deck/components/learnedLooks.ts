// Text looks that a company style has learned, laid over or under a text's own style.
import type { ShapeElement, TextBoxStyle, TextRole } from "../model/schemas";

export type RoleLooks = { [Role in TextRole]?: TextBoxStyle };
/** "label" for short labels, "card" for large shapes with text. */
export type ShapeTextClass = "label" | "card";
export type ShapeTextLooks = { [Class in ShapeTextClass]?: TextBoxStyle };

export function withRoleTextStyle(
  style: TextBoxStyle,
  role: TextRole,
  looks: RoleLooks | undefined,
): TextBoxStyle {
  const merged = withLook(style, looks?.[role]);
  // Tracker and label texts are drawn in capitals unless told otherwise, which a learned look never meant.
  if (role === "tracker" || role === "label") merged.uppercase ??= false;
  return merged;
}

export function withShapeTextStyle(
  style: TextBoxStyle | undefined,
  shape: ShapeElement,
  looks: ShapeTextLooks | undefined,
): TextBoxStyle | undefined {
  const textClass = shapeTextClass(shape);
  const look = textClass && looks?.[textClass];
  return look ? withLook(style ?? {}, look) : style;
}

export function shapeTextClass({ text, w, h }: ShapeElement): ShapeTextClass | undefined {
  const words = text?.trim() ?? "";
  if (words === "") return undefined;
  if (words.length <= 40 && !words.includes("\n")) return "label";
  return w * h >= 6000 ? "card" : undefined;
}

/** A style with a colour or font of its own keeps what it says; any other gives way to the look. */
function withLook(style: TextBoxStyle, look: TextBoxStyle | undefined): TextBoxStyle {
  const isOwn = style.color !== undefined || style.fontFamily !== undefined;
  if (!isOwn) return { ...style, ...look };
  // A glyph wins over the numbers or dashes that the style asks for.
  const glyph = style.bulletStyle && { bulletChar: undefined, bulletFont: undefined };
  return { ...look, ...glyph, ...style };
}
