import { contrastRatio, LOST_CONTRAST } from "../../base/color";
import type { RoleLooks } from "../../deck/components/learnedLooks";
import type {
  Frame,
  ShapeType,
  SlideElement,
  TextBoxStyle,
  TextElement,
  TextRole,
  Theme,
} from "../../deck/model/schemas";
import type { ChartStyleRules } from "../../deck/style/chartRules";
import { accentInk, accentTint, legibleTheme, paperOf } from "../../deck/themeOps";

/** The layouts' boxes hold no larger text. A theme learned from lecture slides has twice these sizes. */
const LARGEST_TITLE_SIZE = 24;
const LARGEST_BODY_SIZE = 14;

interface BuilderOptions {
  theme: Theme;
  /** The look of charts. */
  palette: ChartStyleRules;
  /** The text looks of the company's style. */
  textLooks?: RoleLooks;
}

/**
 * Collects the elements of one slide in drawing order. Their ids are readable and the same in every rendering, so
 * that edits can be carried over to the next one.
 */
export class ElementBuilder {
  readonly elements: SlideElement[] = [];
  readonly theme: Theme;
  readonly palette: ChartStyleRules;
  /** The accent, hardly visible: for boxes behind text. */
  readonly tint: string;
  /** Colour of words in the accent. */
  readonly accentInk: string;
  /** The bottom edge of the last table. */
  tableBottom: number | undefined;
  private readonly textLooks: RoleLooks;
  private readonly ids = new Set<string>();

  constructor({ theme, palette, textLooks = {} }: BuilderOptions) {
    this.theme = {
      ...legibleTheme(theme),
      titleSize: Math.min(theme.titleSize, LARGEST_TITLE_SIZE),
      bodySize: Math.min(theme.bodySize, LARGEST_BODY_SIZE),
    };
    this.palette = palette;
    this.textLooks = textLooks;
    this.tint = accentTint(theme.colors.accent, paperOf(theme));
    this.accentInk = accentInk(theme);
  }

  /** The name itself, or with "-2", "-3" and so on. */
  id(name: string): string {
    let id = name;
    for (let n = 2; this.ids.has(id); n++) id = `${name}-${n}`;
    this.ids.add(id);
    return id;
  }

  text(idName: string, role: TextRole, frame: Frame, text: string, style: TextBoxStyle, name?: string): void {
    const element: TextElement = {
      id: this.id(idName),
      kind: "text",
      role,
      ...(name !== undefined && { name }),
      ...frame,
      text,
      style: this.textStyle(role, style),
    };
    this.elements.push(element);
  }

  rect(idName: string, frame: Frame, fill: string, stroke = "transparent", shape: ShapeType = "rect"): void {
    const strokeWidth = stroke === "transparent" ? 0 : 0.75;
    this.elements.push({ id: this.id(idName), kind: "shape", shape, ...frame, fill, stroke, strokeWidth });
  }

  /** The layout's own settings override a learned look, except for capitals. */
  private textStyle(role: TextRole, style: TextBoxStyle): TextBoxStyle {
    const { fontHeading, fontBody, colors } = this.theme;
    const look = this.textLooks[role];
    const { color, fontFamily, lineHeight } = look ?? {};
    // A company's white titles stand on a band that these layouts don't have.
    const isSeen = color && contrastRatio(color, colors.background) >= LOST_CONTRAST;
    return {
      fontFamily: role === "title" ? fontHeading : fontBody,
      color: colors.text,
      ...(isSeen && { color }),
      ...(fontFamily && { fontFamily }),
      ...(lineHeight && { lineHeight }),
      ...style,
      ...(look && (role === "tracker" || role === "label") && { uppercase: look.uppercase === true }),
    };
  }
}
