// Finds the agenda on a slide, learns how a company marks the current section in it, and marks another one.
import type { IconElement, ShapeElement, SlideElement, TextElement, TextRole } from "../model/schemas";
import { richTextPlain } from "../richText";
import type { AgendaLook, AgendaRowLook } from "./agendaLook";
import { type Dim, dimOverlays } from "./dimming";
import { faded, isNoFill, luma } from "./elementColors";
import { boundingBox, center } from "./geometry";

/** Text that belongs to every slide, not to its content. */
export const CHROME_ROLES: readonly TextRole[] = ["title", "subtitle", "tracker", "source", "footer"];

export interface AgendaRow {
  label: TextElement;
  /** Number badge, disc or icon on the label's line. */
  markers: (ShapeElement | IconElement)[];
}

const HEADER_BOTTOM = 95;
/**
 * Splits shapes by area: below it one can be a marker, from it on a dimming panel.
 */
const LARGE_AREA = 6000;
const FADE = 0.6;

/** The agenda's rows from top to bottom. */
export function agendaRows(elements: readonly SlideElement[]): AgendaRow[] {
  // `filter` yields a new array, so sorting leaves the caller's order alone. A marker that fits
  // two labels is listed in both rows.
  return elements
    .filter(isRowLabel)
    .sort((a, b) => a.y - b.y || a.x - b.x)
    .map((label) => ({ label, markers: elements.filter((element) => isMarkerOf(element, label)) }));
}

/**
 * Learns the look of agenda rows from two agenda slides with different current sections; undefined when they look the
 * same.
 */
export function learnAgendaLook(
  slideA: readonly SlideElement[],
  slideB: readonly SlideElement[],
): AgendaLook | undefined {
  // A panel on either slide settles the look at once; row styles aren't compared then.
  const dim = findDimOverlay(slideA) ?? findDimOverlay(slideB);
  if (dim) return { dim };
  const rowsB = agendaRows(slideB);
  // Rows are paired by their wording, not their position. A section that is current on neither
  // slide looks the same on both and is skipped; the first pair that differs decides.
  for (const row of agendaRows(slideA)) {
    const name = normalizeLabel(row.label.text);
    const twin = rowsB.find(({ label }) => normalizeLabel(label.text) === name);
    if (!twin) continue;
    const [a, b] = [rowLook(row), rowLook(twin)];
    // Each side keeps its own values, so one can come out empty while the other doesn't, for
    // example when only one label has a colour. Hence the test of all four parts.
    const [ofA, ofB] = [lookDifference(a, b), lookDifference(b, a)];
    if (!ofA.label && !ofA.marker && !ofB.label && !ofB.marker) continue;
    return lookWeight(a) >= lookWeight(b) ? { current: ofA, other: ofB } : { current: ofB, other: ofA };
  }
  return undefined;
}

/** The slide with row `current`, counted from 1, marked as the current one. Without a look the others fade. */
export function restyleAgendaTracker(
  elements: readonly SlideElement[],
  current: number,
  look: AgendaLook | undefined,
  background: string,
): SlideElement[] {
  const rows = agendaRows(elements);
  if (current < 1 || current > rows.length) return [...elements];
  // An empty look counts as none, so the other rows still fade.
  const isLearned = Boolean(look?.dim || look?.current || look?.other);
  // Keyed by object identity: the rows hold the very elements of the input, so the pass below can
  // swap them where they stand and keep the order.
  const restyled = new Map<SlideElement, SlideElement>();
  for (const [i, { label, markers }] of rows.entries()) {
    const isCurrent = i === current - 1;
    const rowLook = (isCurrent ? look?.current : look?.other) ?? {};
    const fade = (color: string) => (isCurrent || isLearned ? color : faded(color, background, FADE));
    restyled.set(label, restyledLabel(label, rowLook, fade));
    for (const marker of markers) restyled.set(marker, restyledMarker(marker, rowLook, fade));
  }
  const marked = elements.map((element) => restyled.get(element) ?? element);
  if (!look?.dim) return marked;
  // Badges count towards a row's frame, so a panel covers them along with the label.
  const frames = rows.map(({ label, markers }) => boundingBox([label, ...markers]));
  // Thin shapes without words, lying or upright. They can widen a panel, so that it reaches over
  // dividers longer than the rows.
  const rules = elements.filter(
    (element) =>
      element.kind === "shape" &&
      element.layer !== "master" &&
      Math.min(element.w, element.h) <= 2.5 &&
      !element.text,
  );
  return [...marked, ...dimOverlays(frames, current, rules, look.dim)];
}

/** A label as it is compared: without markup, case and extra blanks. */
export function normalizeLabel(text: string): string {
  return richTextPlain(text).replace(/\s+/g, " ").trim().toLowerCase();
}

function isRowLabel(element: SlideElement): element is TextElement {
  if (element.kind !== "text" || element.layer === "master") return false;
  if (CHROME_ROLES.includes(element.role) || element.y <= HEADER_BOTTOM) return false;
  const label = normalizeLabel(element.text);
  // Rejects blank text, long paragraphs and bare numbers such as "3." or "12)"; "2031" passes,
  // having four digits.
  return label.length >= 1 && label.length <= 70 && !/^\d{1,2}[.)]?$/.test(label);
}

function isMarkerOf(element: SlideElement, label: TextElement): element is ShapeElement | IconElement {
  // The lower bound of 6 keeps divider lines out, the area keeps panels out. The allowed distance
  // of the centres grows with the label: 10 for a flat one, 34 for one 60 high.
  return (
    (element.kind === "shape" || element.kind === "icon") &&
    element.layer !== "master" &&
    element.w * element.h < LARGE_AREA &&
    Math.min(element.w, element.h) > 6 &&
    Math.abs(center(element).y - center(label).y) <= Math.max(10, label.h / 2 + 4) &&
    element.x < label.x + label.w
  );
}

/** A large panel of almost white glass. */
function findDimOverlay(elements: readonly SlideElement[]): Dim | undefined {
  for (const element of elements) {
    if (element.kind !== "shape" || element.w * element.h < LARGE_AREA) continue;
    const channels = /^\s*rgba\(\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*\)\s*$/.exec(
      element.fill,
    );
    if (!channels) continue;
    const [red, green, blue, alpha] = channels.slice(1).map(Number);
    // The panel is reported as pure white whatever its exact tint, such as 240 in each channel;
    // its alpha is kept as found.
    if (Math.min(red, green, blue) >= 235 && alpha < 0.95) return { color: "#ffffff", alpha };
  }
  return undefined;
}

function rowLook({ label, markers }: AgendaRow): AgendaRowLook {
  // The defaults make an unset weight equal to 400, and give the plain side an explicit value that
  // can later undo bold or italic.
  const { color, fontWeight = 400, italic = false } = label.style;
  const marker = markers.find(
    (element): element is ShapeElement =>
      element.kind === "shape" && ["ellipse", "rect", "roundRect"].includes(element.shape),
  );
  return {
    label: { color, fontWeight, italic },
    ...(marker && {
      marker: { fill: marker.fill, stroke: marker.stroke, color: marker.textStyle?.color },
    }),
  };
}

/** The settings of `look` that differ in `other`. */
function lookDifference(look: AgendaRowLook, other: AgendaRowLook): AgendaRowLook {
  const label = fieldDifference(look.label, other.label);
  const marker = fieldDifference(look.marker, other.marker);
  return { ...(label && { label }), ...(marker && { marker }) };
}

function fieldDifference<Fields extends object>(
  fields: Fields | undefined,
  other: Fields | undefined,
): Partial<Fields> | undefined {
  const difference: Partial<Fields> = { ...fields };
  let isEmpty = true;
  for (const key in difference) {
    // Undefined values must go: spread over a label's style later, they would wipe out its own
    // colour.
    if (difference[key] === undefined || difference[key] === other?.[key]) delete difference[key];
    else isEmpty = false;
  }
  return isEmpty ? undefined : difference;
}

/** Ranks rows by their emphasis: the current one is the strongest. */
function lookWeight({ label, marker }: AgendaRowLook): number {
  // Bold adds 2, a black fill 2 and black text 1. A bold black label without a filled marker gets
  // 3, its regular twin 1. On a tie the caller takes the first slide's row as the current one.
  const bold = (label?.fontWeight ?? 400) >= 600 ? 2 : 0;
  const fill = marker?.fill && !isNoFill(marker.fill) ? 2 * (1 - luma(marker.fill)) : 0;
  return bold + fill + (label?.color ? 1 - luma(label.color) : 0);
}

function restyledLabel(
  label: TextElement,
  look: AgendaRowLook,
  fade: (color: string) => string,
): TextElement {
  const style = { ...label.style, ...look.label };
  // Changes nothing once a look was learned, as `fade` then returns its input. A label without a
  // colour stays unfaded.
  if (style.color) style.color = fade(style.color);
  return { ...label, style };
}

function restyledMarker(
  marker: ShapeElement | IconElement,
  look: AgendaRowLook,
  fade: (color: string) => string,
): ShapeElement | IconElement {
  // Learned looks describe shapes only, so an icon keeps its colour unless its row fades.
  if (marker.kind === "icon") return { ...marker, color: fade(marker.color) };
  const { textStyle } = marker;
  // A text colour, learned or faded, is applied below only where the marker already has a text
  // style.
  const textColor = look.marker?.color ?? (textStyle?.color && fade(textStyle.color));
  return {
    ...marker,
    fill: look.marker?.fill ?? fade(marker.fill),
    stroke: look.marker?.stroke ?? fade(marker.stroke),
    ...(textStyle && textColor && { textStyle: { ...textStyle, color: textColor } }),
  };
}
