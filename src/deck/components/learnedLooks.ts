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
  // Trackers and labels are drawn in capitals by default, which a learned look doesn't ask for.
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

/** A style with a colour or font of its own keeps it; otherwise the look replaces it. */
function withLook(style: TextBoxStyle, look: TextBoxStyle | undefined): TextBoxStyle {
  const isOwn = style.color !== undefined || style.fontFamily !== undefined;
  if (!isOwn) return { ...style, ...look };
  // A glyph replaces the numbers or dashes of the style.
  const glyph = style.bulletStyle && { bulletChar: undefined, bulletFont: undefined };
  return { ...look, ...glyph, ...style };
}
