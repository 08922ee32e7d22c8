import { contrastRatio, mixColor, readableInk } from "../../base/color";
import type {
  IconElement,
  ShapeElement,
  ShapeType,
  TextBoxStyle,
  TextElement,
  TextRole,
  Theme,
} from "../../deck/model/schemas";
import { accentInk, isHexColor, legibleTheme, paperOf } from "../../deck/themeOps";

const WHITE = "#ffffff";
const NEUTRAL_TINT = "#f1f5f9";
/** The drawings' boxes hold no larger text, whatever size a company sets its bullets in. */
const LARGEST_BODY_SIZE = 20;
const LARGE_BODY_SIZE = 16;
const LEAST_TEXT_CONTRAST = 4.5;
/** A learned look fills in what a text leaves open, and was made for boxes of other sizes and purposes. */
const PLAIN_SETTING = {
  align: "left",
  fontWeight: 400,
  letterSpacing: 0,
  paraSpacing: 0,
  spaceBefore: 0,
  wrap: true,
  autofit: "shrink",
} as const;

type ShapeExtras = Partial<Pick<ShapeElement, "stroke" | "strokeWidth" | "dash" | "text" | "textStyle">>;

/** Makes the elements of built-in components in a theme's colours and fonts. */
export class ComponentPainter {
  readonly accent: string;
  /** The theme's first series colour. */
  readonly dark: string;
  readonly text: string;
  /** Colour of words and icons in the accent, on paper and tints. */
  readonly accentInk: string;
  readonly muted: string;
  readonly rule: string;
  /** The font size of body text. */
  readonly body: number;
  /** The fill of cards: white or, in a dark theme with light text, its background. */
  readonly paper: string;

  constructor(readonly theme: Theme) {
    const { accent, series, text, muted, rule } = legibleTheme(theme).colors;
    this.accent = accent;
    this.dark = series[0] ?? accent;
    this.text = text;
    // Greys of captions are too pale for the sentences on cards.
    this.muted = contrastRatio(muted, paperOf(theme)) >= LEAST_TEXT_CONTRAST ? muted : text;
    this.body = Math.min(theme.bodySize, LARGEST_BODY_SIZE);
    this.paper = paperOf(theme);
    this.rule = rule;
    this.accentInk = accentInk(theme);
  }

  /** The accent, or another colour, the share `amount` of the way to the paper. */
  tint(amount: number, color = this.accent, paper = this.paper): string {
    return isHexColor(color) ? mixColor(color, paper, amount).toLowerCase() : NEUTRAL_TINT;
  }

  /** A text box. */
  t(
    id: string,
    role: TextRole,
    x: number,
    y: number,
    w: number,
    h: number,
    text: string,
    style: TextBoxStyle = {},
  ): TextElement {
    const fontFamily = role === "title" ? this.theme.fontHeading : this.theme.fontBody;
    const base: TextBoxStyle = {
      ...PLAIN_SETTING,
      inset: [0, 0, 0, 0],
      fontFamily,
      color: this.text,
      lineHeight: 1.35,
      uppercase: false,
    };
    return { id, kind: "text", role, x, y, w, h, text, style: { ...base, ...style } };
  }

  /** A shape. */
  s(
    id: string,
    shape: ShapeType,
    x: number,
    y: number,
    w: number,
    h: number,
    fill: string,
    extra: ShapeExtras = {},
  ): ShapeElement {
    return { id, kind: "shape", shape, x, y, w, h, fill, stroke: "transparent", strokeWidth: 0, ...extra };
  }

  /** Colour of words on a strong fill: white, if it can be read there. */
  inkOn(fill: string): string {
    return readableInk(fill, [WHITE, this.text]);
  }

  /** The look of a shape's text. */
  label(color: string, size = this.body, weight: TextBoxStyle["fontWeight"] = 600): TextBoxStyle {
    return {
      ...PLAIN_SETTING,
      fontSize: size,
      fontWeight: weight,
      color,
      align: "center",
      inset: [0, 0, 0, 0],
      fontFamily: this.theme.fontBody,
    };
  }

  /** Small capitals, or beside the large text of a lecture, where they would look lost, a bold line in its size. */
  smallHeading(): TextBoxStyle {
    const isLarge = this.body >= LARGE_BODY_SIZE;
    const size = isLarge ? { fontSize: this.body } : { fontSize: 10.5, uppercase: true };
    return { ...size, fontWeight: 700, color: this.accentInk, valign: "middle" };
  }

  /** A label for pills and chips, which stays on one line even if they are made narrower. */
  chipLabel(size: number): TextBoxStyle {
    return { ...this.label(this.accentInk, size, 700), wrap: false };
  }

  icon(id: string, x: number, y: number, size: number, iconId: string, color: string): IconElement {
    return { id, kind: "icon", x, y, w: size, h: size, iconId, color };
  }

  /** The pale, thinly outlined box behind a tile's or panel's text. */
  panel(id: string, x: number, y: number, w: number, h: number): ShapeElement {
    return this.s(id, "roundRect", x, y, w, h, this.tint(0.93), { stroke: this.rule, strokeWidth: 0.75 });
  }
}
