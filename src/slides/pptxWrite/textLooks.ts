// The default look of texts on a slide. Keep it in step with the style sheet of the slide renderer
// (render/slideStyles): files have no such sheet, so each text box carries all of it.

import { mixColor } from "../../base/color";
import { hasBullets } from "../../deck/model/bullets";
import type { ShapeElement, TextBoxStyle, TextElement, TextRole, Theme } from "../../deck/model/schemas";
import { resolveFontFamily } from "../fonts/fontNames";
import { labelInset } from "../render/textBody";

export interface TextLook {
  style: TextBoxStyle;
  /** Set in the theme's heading font, unless the style names one. */
  isHeading: boolean;
  cornerRadius: number;
  /** How the first paragraph differs. */
  lead?: { fontSize: number; color: string };
}

/** Letter spacing in ems. */
const ROLE_TRACKING: Partial<Record<TextRole, number>> = { label: 0.09, tracker: 0.06, title: -0.012 };
const CAPITALS_TRACKING = 0.06;

export function textElementLook({ role, style: own }: TextElement, theme: Theme): TextLook {
  const isCallout = role === "callout";
  const base = roleStyle(role, theme);
  const style: TextBoxStyle = { ...base, ...own, bullets: hasBullets(role, own) };
  style.fontWeight = drawnWeight(own, base);
  style.uppercase = own.uppercase ?? (role === "label" || role === "tracker");
  style.letterSpacing = own.letterSpacing ?? tracking(role, own) * (style.fontSize ?? 0);
  style.inset = own.inset ?? (isCallout ? [18, 14, 18, 14] : own.fill ? [12, 8, 12, 8] : [0, 0, 0, 0]);
  return {
    style,
    isHeading: role === "title" || isCallout || role === "label",
    cornerRadius: own.inset ? 0 : isCallout ? 10 : own.fill ? 8 : 0,
    lead: isCallout ? { fontSize: 16, color: theme.colors.accent } : undefined,
  };
}

export function shapeLabelLook(shape: ShapeElement, theme: Theme): TextLook {
  const own = shape.textStyle ?? {};
  const base: TextBoxStyle = {
    fontSize: 12,
    fontWeight: 600,
    color: theme.colors.text,
    lineHeight: 1.3,
    align: "center",
    valign: "middle",
    inset: labelInset(shape) ?? [8, 4, 8, 4],
  };
  const style: TextBoxStyle = { ...base, ...own, fontWeight: drawnWeight(own, base) };
  return { style, isHeading: false, cornerRadius: 0 };
}

/** The colour of text that sets none. */
export function bodyTextColor({ colors }: Theme): string {
  return mixColor("#ffffff", colors.text, 0.82);
}

function roleStyle(role: TextRole, theme: Theme): TextBoxStyle {
  const { text, muted, accent } = theme.colors;
  const body: TextBoxStyle = { fontSize: 12, fontWeight: 400, lineHeight: 1.5, color: bodyTextColor(theme) };
  switch (role) {
    case "title":
      return { ...body, fontSize: theme.titleSize, fontWeight: 600, lineHeight: 1.3, color: text };
    case "subtitle":
      return { ...body, fontSize: 14, lineHeight: 1.4, color: muted };
    case "body":
    case "bullets":
      return { ...body, fontSize: theme.bodySize };
    case "tracker":
      return { ...body, fontSize: 10.5, fontWeight: 600, color: muted };
    case "label":
      return { ...body, fontSize: 10.5, fontWeight: 700, color: muted };
    case "source":
    case "footer":
      return { ...body, fontSize: 9.5, color: muted };
    case "callout":
      return {
        ...body,
        fontSize: 11.5,
        valign: "middle",
        paraSpacing: 6,
        fill: mixColor("#ffffff", accent, 0.08),
      };
  }
}

/** A font name such as "Roboto Medium" brings a weight along. */
function drawnWeight(own: TextBoxStyle, base: TextBoxStyle): TextBoxStyle["fontWeight"] {
  const ownWeight = own.fontWeight === 400 ? undefined : own.fontWeight;
  const named = own.fontFamily ? resolveFontFamily(own.fontFamily).weight : undefined;
  return ownWeight ?? (named === undefined ? (own.fontWeight ?? base.fontWeight) : named >= 600 ? 700 : 400);
}

function tracking(role: TextRole, { uppercase }: TextBoxStyle): number {
  if (uppercase === false) return 0;
  return ROLE_TRACKING[role] ?? (uppercase ? CAPITALS_TRACKING : 0);
}
