// The slides on which a deck is planned: the storyline slide with the user's brief, and one slide of title and
// bullets for each planned slide.

import { plainCopy } from "../../base/plainCopy";
import { newSlide } from "./factories";
import {
  type Frame,
  SLIDE_HEIGHT,
  SLIDE_MARGINS,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  type TextBoxStyle,
  type TextElement,
  type Theme,
} from "./schemas";
import { isStorylineSlide } from "./slideReads";

/** One planned slide. */
export interface OutlineItem {
  title: string;
  bullets: string[];
  notes?: string;
  archetype?: string;
  section?: string;
  topic?: string;
  templateId?: string;
  kind?: string;
  level?: number;
}

/** Frames and chrome that planning slides take over from a company style. */
export interface PlanningFrames {
  title?: Frame & { style: TextBoxStyle };
  bullets?: Frame & { style: TextBoxStyle };
  /** Copied onto the slide first, in order. */
  chrome?: readonly SlideElement[];
  background?: string;
}

const TITLE_FRAME: Frame = { x: 48, y: 52, w: 864, h: 58 };
const GAP_BELOW_TITLE = 12;
const BODY_BOTTOM = 490;
const THICKEST_RULE = 3;
const THICKEST_UNDERLINE = 16;
const LEAST_RULE_WIDTH = 100;

export function newStorylineSlide(theme: Theme, frames: PlanningFrames = {}, brief = ""): Slide {
  const label = titleBox("label", "label", "Storyline", theme, frames);
  const style: TextBoxStyle = {
    ...(frames.bullets?.style ?? bodyStyle(theme)),
    bullets: false,
    // The user reads a long brief whole.
    autofit: "shrink",
    ...insetOf(label.style),
  };
  return planningSlide(frames, { kind: "storyline" }, label, {
    ...bodyBox(frames),
    role: "body",
    text: brief,
    style,
  });
}

export function newOutlineSlide(item: OutlineItem, theme: Theme, frames: PlanningFrames = {}): Slide {
  const title = titleBox("title", "title", item.title, theme, frames);
  const style: TextBoxStyle = {
    ...(frames.bullets?.style ?? { ...bodyStyle(theme), bullets: true }),
    ...insetOf(frames.title?.style),
  };
  const fields: Partial<Slide> = { notes: item.notes ?? "" };
  for (const key of ["archetype", "section", "topic", "templateId", "kind"] as const) {
    if (item[key]) fields[key] = item[key];
  }
  if (item.level !== undefined && item.level > 1) fields.level = item.level;
  return planningSlide(frames, fields, title, {
    ...bodyBox(frames),
    role: "bullets",
    text: item.bullets.join("\n"),
    style,
  });
}

/** Frames for title and body that keep clear of the slide's chrome. */
export function titleBodyFrames(
  title: Frame = TITLE_FRAME,
  chrome: readonly SlideElement[] = [],
): { title: Frame; body: Frame } {
  const master = chrome.filter((element) => element.layer === "master");
  const band = master.find((element) => isTitleBand(element, title));
  const { left, right } = freeSpan(title, master, band);
  // What a title merely touches, like the top of a watermark, isn't in its way.
  const besideTitle = master.filter(
    ({ x, y, h }) =>
      x > left + 40 &&
      x < right &&
      Math.min(y + h, title.y + title.h) - Math.max(y, title.y) > Math.min(h, title.h) / 4,
  );
  const end = Math.min(right, ...besideTitle.map(({ x }) => x - GAP_BELOW_TITLE));
  const top = belowRules(title, master) + GAP_BELOW_TITLE;
  const footers = master.filter(
    ({ kind, y, h }) => (kind === "text" || h > THICKEST_RULE) && y > Math.max(top + 60, 360),
  );
  const lowest = footers.some(({ kind }) => kind === "text") ? SLIDE_HEIGHT : BODY_BOTTOM;
  const bottom = Math.min(lowest, ...footers.map(({ y }) => y - 8));
  return {
    title: band
      ? { x: title.x, y: title.y, w: title.w, h: title.h }
      : { x: left, y: title.y, w: Math.max(60, end - left), h: title.h },
    body: { x: left, y: top, w: right - left, h: Math.max(60, bottom - top) },
  };
}

/** Whether a title stands on this band, which gives it its ground and its width. */
function isTitleBand({ kind, x, y, w, h }: SlideElement, title: Frame): boolean {
  const middle = title.y + title.h / 2;
  const isAround = x <= title.x + 20 && x + w >= title.x + title.w - 20 && y <= middle && y + h >= middle;
  return kind === "shape" && isAround && h < SLIDE_HEIGHT / 3;
}

/** The bottom of the title, or of a band or rule of the master that underlines it. */
function belowRules(title: Frame, master: readonly SlideElement[]): number {
  const bottom = title.y + title.h;
  const underlining = master.filter(
    ({ kind, x, y, w, h }) =>
      kind !== "text" &&
      w >= LEAST_RULE_WIDTH &&
      h <= THICKEST_UNDERLINE &&
      x < title.x + title.w &&
      x + w > title.x &&
      y > title.y + title.h / 2 &&
      y < bottom + 2 * GAP_BELOW_TITLE,
  );
  return Math.max(bottom, ...underlining.map(({ y, h }) => y + h));
}

/** Moves the two boxes of a storyline slide to where a new one has them. Other slides are returned unchanged. */
export function relaidStorylineSlide(slide: Slide): Slide {
  if (!isStorylineSlide(slide)) return slide;
  const label = textById(slide, "label");
  const notes = textById(slide, "notes");
  if (!label || !notes) return slide;
  // The label may have given way to a logo, the notes below it haven't.
  const isOnBand = slide.elements.some(
    (element) => element.layer === "master" && isTitleBand(element, label),
  );
  const w = isOnBand ? label.w : Math.max(label.x + label.w, notes.x + notes.w) - label.x;
  const frames = titleBodyFrames({ x: label.x, y: label.y, w, h: label.h }, slide.elements);
  const moved = isMoved(label, frames.title) || isMoved(notes, frames.body);
  if (!moved && !(label.style.inset && !notes.style.inset)) return slide;
  const style = { ...notes.style, ...insetOf(label.style) };
  const elements = slide.elements.map((element) => {
    if (element === label) return { ...label, ...frames.title };
    if (element === notes) return { ...notes, ...frames.body, style };
    return element;
  });
  return { ...slide, elements };
}

/** The width between the margins, or less if the title keeps clear of a side band, a picture or a narrower page. */
function freeSpan(
  title: Frame,
  master: readonly SlideElement[],
  band?: Frame,
): { left: number; right: number } {
  const isNarrowPage =
    band && band.x > SLIDE_MARGINS.left + 40 && band.x + band.w < SLIDE_WIDTH - SLIDE_MARGINS.right - 40;
  if (isNarrowPage) return { left: band.x, right: band.x + band.w };
  const margin = Math.min(title.x, SLIDE_MARGINS.left);
  const titleEnd = title.x + title.w;
  const drawings = master.filter(({ kind }) => kind !== "text");
  const panels = drawings.filter(({ h }) => h >= SLIDE_HEIGHT / 2);
  const pageBands = drawings.filter(({ x, w }) => x > margin + 40 && w >= SLIDE_WIDTH / 2);
  const isIndented = [...panels, ...pageBands].some(({ x, w }) => x < title.x && x + w > margin);
  const left = isIndented ? title.x : margin;
  const wanted = Math.max(SLIDE_WIDTH - left, titleEnd, left + SLIDE_WIDTH / 2);
  const rightPanels = panels.filter(({ x }) => x >= titleEnd).map(({ x }) => x - GAP_BELOW_TITLE);
  return { left, right: Math.max(left + 60, Math.min(wanted, SLIDE_WIDTH - margin, ...rightPanels)) };
}

function planningSlide(
  frames: PlanningFrames,
  fields: Partial<Slide>,
  title: TextElement,
  body: TextElement,
): Slide {
  const slide = newSlide({ status: "outline", ...fields });
  if (frames.background !== undefined) slide.background = frames.background;
  slide.elements = [...plainCopy(frames.chrome ?? []), title, body];
  return slide;
}

function titleBox(
  id: string,
  role: "label" | "title",
  text: string,
  theme: Theme,
  frames: PlanningFrames,
): TextElement {
  const style: TextBoxStyle = frames.title?.style ?? {
    fontFamily: theme.fontHeading,
    color: theme.colors.text,
    fontSize: theme.titleSize,
    fontWeight: 600,
    valign: "top",
    lineHeight: 1.25,
  };
  const { title } = titleBodyFrames(frames.title, frames.chrome);
  return { id, kind: "text", role, name: id, ...title, text, style: plainCopy(style) };
}

function bodyBox(frames: PlanningFrames): Omit<TextElement, "role" | "text" | "style"> {
  return { id: "notes", kind: "text", name: "notes", ...titleBodyFrames(frames.title, frames.chrome).body };
}

function bodyStyle(theme: Theme): TextBoxStyle {
  return {
    fontFamily: theme.fontBody,
    color: theme.colors.text,
    fontSize: theme.bodySize + 4,
    valign: "top",
    lineHeight: 1.45,
  };
}

function insetOf(style: TextBoxStyle | undefined): Pick<TextBoxStyle, "inset"> {
  return style?.inset ? { inset: [...style.inset] } : {};
}

function textById(slide: Slide, id: string): TextElement | undefined {
  return slide.elements.find(
    (element): element is TextElement => element.kind === "text" && element.id === id,
  );
}

function isMoved(element: Frame, frame: Frame): boolean {
  return Math.abs(element.x - frame.x) >= 1 || Math.abs(element.w - frame.w) >= 1;
}
