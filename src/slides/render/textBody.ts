// The text of text boxes, shape labels and table cells. The in-place text editor draws its paragraphs with the same
// functions.

import { hasAmpleRoom } from "../../deck/components/textFit";
import {
  BULLET_GLYPHS,
  type BulletLine,
  bulletLevelStyle,
  hasBullets,
  LINE_SEPARATOR,
  MAX_BULLET_LEVEL,
  parseBulletLine,
  resolveBulletColor,
  showsNumbers,
} from "../../deck/model/bullets";
import type { ShapeElement, TextBoxStyle, TextElement, TextRole, Theme } from "../../deck/model/schemas";
import { isPlainRun, parseRichText, type RichTextRun } from "../../deck/richText";
import { resolveFontFamily } from "../fonts/fontNames";
import { shapePreset, shapeTextArea } from "../geometry/shapePresets";
import { shrinkToFit } from "./shrinkToFit";

export function renderTextElement(element: TextElement, theme: Theme): HTMLElement {
  const { text } = element;
  const style = withRoomForInset(element);
  const node = document.createElement("div");
  applyTextStyle(node, element, style, theme);
  const bulleted = hasBullets(element.role, style);
  if (bulleted) applyBulletStyle(node, style, theme);
  renderTextBody(node, text, bulleted);
  node.classList.toggle("pvr-empty", text.trim() === "");
  if (style.autofit === "shrink") shrinkToFit(node, element.w, element.h, hasAmpleRoom(element));
  return node;
}

/** Margins that are larger than their box would enlarge its ground. */
function withRoomForInset({ style, w, h }: TextElement): TextBoxStyle {
  if (!style.inset) return style;
  const [left, top, right, bottom] = style.inset;
  const across = Math.min(1, w / (left + right || 1));
  const down = Math.min(1, h / (top + bottom || 1));
  if (across === 1 && down === 1) return style;
  return { ...style, inset: [left * across, top * down, right * across, bottom * down] };
}

/** Puts a shape's label into its area for text, and returns the label. */
export function addShapeLabel(node: HTMLElement, shape: ShapeElement, theme: Theme): HTMLElement {
  const label = renderShapeLabel(shape, theme);
  const area = shapeTextArea(shape);
  if (!area) {
    node.append(label);
    return label;
  }
  const room = document.createElement("div");
  room.className = "pvr-shape-room";
  const [left, top, right, bottom] = area;
  const percent = (length: number, whole: number) => `${(100 * length) / whole}%`;
  Object.assign(room.style, {
    left: percent(left, shape.w),
    top: percent(top, shape.h),
    width: percent(right - left, shape.w),
    height: percent(bottom - top, shape.h),
  });
  room.append(label);
  node.append(room);
  return label;
}

/** Shapes that keep text off their outline by themselves leave no margin on top of that. */
export function labelInset(shape: ShapeElement): TextBoxStyle["inset"] {
  const hasRoom = shapeTextArea(shape) !== undefined && shapePreset(shape)?.name !== "roundRect";
  return hasRoom ? [0, 0, 0, 0] : undefined;
}

/** The label fills its parent: see `addShapeLabel`. */
export function renderShapeLabel(shape: ShapeElement, theme: Theme): HTMLElement {
  const node = document.createElement("div");
  node.className = "pvr-shape-label";
  const style: TextBoxStyle = {
    align: "center",
    valign: "middle",
    inset: labelInset(shape),
    ...shape.textStyle,
  };
  applyTextStyle(node, { role: "shape" }, style, theme);
  if (style.bullets) applyBulletStyle(node, style, theme);
  renderTextBody(node, shape.text ?? "", style.bullets === true);
  if (style.autofit === "shrink") {
    const [left, top, right, bottom] = shapeTextArea(shape) ?? [0, 0, shape.w, shape.h];
    const [w, h] = [right - left, bottom - top];
    shrinkToFit(node, w, h, hasAmpleRoom({ ...shape, shape: "rect", w, h }));
  }
  return node;
}

function applyTextStyle(
  node: HTMLElement,
  { role = "body" }: { role?: TextRole | "shape" },
  style: TextBoxStyle,
  theme: Theme,
) {
  const isHeading = role === "title" || role === "callout" || role === "label";
  const font = resolveFontFamily(style.fontFamily ?? (isHeading ? theme.fontHeading : theme.fontBody));
  const roleSize = { title: theme.titleSize, body: theme.bodySize, bullets: theme.bodySize }[role as string];
  const fontSize = style.fontSize ?? roleSize;
  const ownWeight = style.fontWeight === 400 ? undefined : style.fontWeight;
  const fontWeight = ownWeight ?? font.weight ?? style.fontWeight;
  const css = node.style;

  node.classList.add(
    "pvr-text",
    `pvr-role-${role}`,
    `is-${style.valign ?? (role === "callout" ? "middle" : "top")}`,
  );
  css.fontFamily = font.css;
  if (fontSize !== undefined) css.fontSize = `${fontSize}px`;
  if (fontWeight !== undefined) css.fontWeight = String(fontWeight);
  if (style.italic) css.fontStyle = "italic";
  if (style.color) css.color = style.color;
  if (style.align) css.textAlign = style.align;
  if (style.lineHeight) css.lineHeight = String(style.lineHeight);
  if (style.fill) {
    css.backgroundColor = style.fill;
    node.classList.add("pvr-filled");
  }
  if (style.inset) {
    const [left, top, right, bottom] = style.inset;
    css.padding = `${top}px ${right}px ${bottom}px ${left}px`;
    css.borderRadius = "0";
    css.overflow = "visible";
  }
  if (style.letterSpacing !== undefined) css.letterSpacing = `${style.letterSpacing}px`;
  if (style.paraSpacing) css.setProperty("--pvr-gap", `${style.paraSpacing}px`);
  if (style.spaceBefore) css.setProperty("--pvr-before", `${style.spaceBefore}px`);
  if (style.indent !== undefined) css.setProperty("--pvr-hang", `${style.indent}px`);
  if (style.hanging) css.setProperty("--pvr-hanging", `${style.hanging}px`);
  if (style.autofit === "resize") {
    Object.assign(css, { height: "auto", minHeight: "100%", overflow: "visible" });
  }
  if (style.wrap === false) {
    node.classList.add("pvr-nowrap");
    css.alignItems = { center: "center", right: "flex-end" }[style.align as string] ?? "flex-start";
  }
  if (style.vertical) {
    css.writingMode = "vertical-rl";
    if (style.vertical === "up") css.transform = "rotate(180deg)";
  }
  if (style.uppercase !== undefined) node.classList.add(style.uppercase ? "pvr-upper" : "pvr-nocaps");
}

/** Also called when the style of a drawn text changes: nothing of the former style stays. */
export function applyBulletStyle(node: HTMLElement, style: TextBoxStyle, theme: Theme) {
  const kind = style.bulletStyle ?? "circle";
  const isNumbered = showsNumbers(style, 0);
  const hasGlyphs =
    kind !== "none" && Boolean(style.bulletChar || style.levels?.some((level) => level.bulletChar));
  const set = (name: string, value: string | undefined) => {
    if (value === undefined) node.style.removeProperty(name);
    else node.style.setProperty(name, value);
  };
  const px = (value: number | undefined) => (value === undefined ? undefined : `${value}px`);

  node.dataset.bullet = hasGlyphs && !isNumbered ? "char" : kind;
  set("--pvr-count", style.firstNumber === undefined ? undefined : String(style.firstNumber - 1));
  set("--pvr-bullet", resolveBulletColor(style, theme));
  set("--pvr-ind0", px(style.bulletIndent));
  set("--pvr-drop", String(baselineDrop(node.style.fontFamily)));
  for (let level = 0; level <= MAX_BULLET_LEVEL; level++) {
    const look = bulletLevelStyle(style, level);
    const glyph = look.char ?? BULLET_GLYPHS[kind];
    set(`--pvr-ch${level}`, hasGlyphs && !showsNumbers(style, level) ? JSON.stringify(glyph) : undefined);
    set(`--pvr-room${level}`, isNumbered && !showsNumbers(style, level) ? "0px" : undefined);
    const font = look.font && resolveFontFamily(look.font).css;
    set(`--pvr-bf${level}`, font);
    set(`--pvr-bd${level}`, font && String(baselineDrop(font)));
    set(`--pvr-bs${level}`, look.size?.toString());
    if (level === 0) continue;
    const own = style.levels?.[level - 1];
    const bulletColor = own?.bulletColor;
    set(`--pvr-ind${level}`, px(own?.indent));
    set(`--pvr-hang${level}`, px(own?.hang));
    set(`--pvr-fs${level}`, px(own?.fontSize));
    set(`--pvr-tc${level}`, own?.color);
    set(`--pvr-bc${level}`, bulletColor && resolveBulletColor({ ...style, bulletColor }, theme));
  }
}

let measuring: CanvasRenderingContext2D | null;

/** How far a font's baseline lies below the middle of its line, in ems. */
function baselineDrop(fontFamily: string): number {
  measuring ??= document.createElement("canvas").getContext("2d");
  if (!measuring) return 0;
  measuring.font = `100px ${fontFamily}`;
  const { fontBoundingBoxAscent, fontBoundingBoxDescent } = measuring.measureText("");
  return (fontBoundingBoxAscent - fontBoundingBoxDescent) / 200;
}

/** Replaces a node's content with the paragraphs of a text, or with its bullets. */
export function renderTextBody(node: HTMLElement, text: string, bulleted: boolean) {
  const lines = text.split("\n");
  const paragraphs = bulleted
    ? lines
        .filter((line) => line.trim() !== "")
        .map(parseBulletLine)
        .map((line) => paragraphNode(parseRichText(line.text), line))
    : lines.map((line) => paragraphNode(parseRichText(line)));
  fillTextBody(node, paragraphs, bulleted);
}

export function fillTextBody(node: HTMLElement, paragraphs: readonly HTMLElement[], bulleted: boolean) {
  if (!bulleted) {
    node.replaceChildren(...paragraphs);
    return;
  }
  const list = document.createElement("ul");
  list.append(...paragraphs);
  node.replaceChildren(list);
}

/** The level, as wide blanks, and the bullet or number of a line in a cell, which are part of its text. */
export const WRITTEN_BULLET = /^(\u2003*)(\S|\d+\.)\t/u;

/** A paragraph, or an item of a list. */
export function paragraphNode(
  runs: readonly RichTextRun[],
  item?: Pick<BulletLine, "level" | "plain">,
): HTMLElement {
  const node = document.createElement(item ? "li" : "div");
  node.classList.toggle(item ? "nb" : "pvr-p", item?.plain ?? true);
  if (item && item.level > 0) node.dataset.lvl = String(item.level);
  const written = item ? undefined : WRITTEN_BULLET.exec(runs[0]?.text ?? "");
  if (written) node.style.setProperty("--pvr-written-level", String(written[1].length));
  appendRuns(node, runs);
  fitLineHeight(node, runs);
  return node;
}

/** A paragraph that is all of other sizes takes the largest of them, or its lines would be as high as the box's. */
function fitLineHeight(paragraph: HTMLElement, runs: readonly RichTextRun[]) {
  const sizes = runs.map((run) => run.size);
  if (sizes.every((size) => size !== undefined)) paragraph.style.fontSize = `${Math.max(...sizes)}px`;
}

/** Writes one paragraph. */
export function renderInlineRuns(node: HTMLElement, text: string) {
  node.replaceChildren();
  appendRuns(node, parseRichText(text));
}

function appendRuns(node: HTMLElement, runs: readonly RichTextRun[]) {
  for (const [i, run] of runs.entries()) {
    // A page gives no height to an empty line at the end of a paragraph: it takes one more break.
    const text =
      i === runs.length - 1 && run.text.endsWith(LINE_SEPARATOR) ? run.text + LINE_SEPARATOR : run.text;
    if (isPlainRun(run)) {
      appendLines(node, text);
    } else {
      const span = document.createElement("span");
      applyRunStyle(span, run);
      appendLines(span, text);
      node.append(span);
    }
  }
}

function applyRunStyle(span: HTMLElement, run: RichTextRun) {
  const css = span.style;
  const font = run.font ? resolveFontFamily(run.font) : undefined;
  if (font) css.fontFamily = font.css;
  if (run.bold) css.fontWeight = "700";
  else if (font?.weight) css.fontWeight = String(font.weight);
  if (run.italic) css.fontStyle = "italic";
  if (run.color) css.color = run.color;
  if (run.sup || run.sub) {
    css.verticalAlign = run.sup ? "super" : "sub";
    css.fontSize = "0.7em";
    css.lineHeight = "0";
  }
  if (run.size) css.fontSize = `${run.size}px`;
}

function appendLines(node: HTMLElement, text: string) {
  for (const [i, line] of text.split(LINE_SEPARATOR).entries()) {
    if (i > 0) node.append(document.createElement("br"));
    if (line) node.append(line);
  }
}
