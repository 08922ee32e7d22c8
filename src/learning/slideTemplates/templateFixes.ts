// The agent's corrections of a template's slide.

import { clamp } from "../../base/clamp";
import { fieldsOf, listOf } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import { commentLines, PLACEHOLDER_TEXTS } from "../../composition/templates/placeholderTexts";
import { isComponentElement } from "../../composition/templates/templateParts";
import {
  type Frame,
  newId,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  TEXT_ROLES,
} from "../../deck/model/schemas";
import { isRuleLine } from "./similarity";
import { newPlaceholder } from "./visualPlaceholders";

/**
 * Raw fields from the agent's reply; each is checked for its type where it is used.
 */
type Fix = Record<string, unknown>;

/**
 * Counted before the fixes are checked, so an unusable one also takes a place.
 */
const MOST_FIXES = 12;
/**
 * In points. It also keeps x and y at least this far from the right and bottom edges, so an added
 * block has room for its least size.
 */
const LEAST_SIDE = 8;
/** Existing elements may be as flat as a rule. */
const LEAST_HEIGHT = 4;

/** Returns a changed copy. Fixes that can't be used, and those of the master's elements, are skipped. */
export function applyTemplateFixes(original: Slide, fixes: unknown): { slide: Slide; applied: number } {
  const slide = plainCopy(original);
  const added: SlideElement[] = [];
  // Removal waits until the loop is over. Taking an element out at once would shift the numbers by
  // which later fixes name theirs.
  const removed = new Set<SlideElement>();
  let changes = 0;
  for (const fix of listOf(fixes).slice(0, MOST_FIXES).map(fieldsOf)) {
    if (typeof fix.add === "string") {
      const element = addedElement(fix);
      if (element) added.push(element);
      continue;
    }
    // The numbers are those of describeTemplateLayout and start at 1, so 1 means elements[0]; a
    // number that is not on the list finds nothing.
    const element = typeof fix.element === "number" ? slide.elements[Math.round(fix.element) - 1] : undefined;
    if (!element || element.layer === "master") continue;
    if (fix.remove === true) removed.add(element);
    else changeElement(element, fix);
    changes++;
  }
  slide.elements = [...slide.elements.filter((element) => !removed.has(element)), ...added];
  return { slide, applied: changes + added.length };
}

function addedElement(fix: Fix): SlideElement | undefined {
  // A new block has no frame to fall back on, so all four numbers are needed.
  const { x, y, w, h } = givenFrame(fix, LEAST_SIDE);
  if (x === undefined || y === undefined || w === undefined || h === undefined) return undefined;
  // The position is kept and the size gives way: x 900 with w 300 becomes 60 wide on a 960 point
  // slide.
  const frame = { x, y, w: Math.min(w, SLIDE_WIDTH - x), h: Math.min(h, SLIDE_HEIGHT - y) };
  const box = { id: newId("el"), kind: "text", ...frame } as const;
  switch (fix.add) {
    case "chart":
    case "table":
      return newPlaceholder(fix.add, frame);
    case "bullets":
      return { ...box, role: "bullets", text: commentLines(), style: { fontSize: 12, bullets: true } };
    case "text":
      return { ...box, role: "body", text: PLACEHOLDER_TEXTS.body, style: { fontSize: 12 } };
    default:
      return undefined;
  }
}

function changeElement(element: SlideElement, fix: Fix): void {
  // A component's parts only fit together as they are, and a line's frame doesn't show where it runs.
  if (!isComponentElement(element) && !isRuleLine(element)) {
    // A missing x or y keeps the element's own, so a fix may move it without resizing it, or the
    // reverse.
    const { x = element.x, y = element.y, w, h } = givenFrame(fix, LEAST_HEIGHT);
    element.x = x;
    element.y = y;
    // The room left of the slide's width, but no more than w: at x 700, a w of 400 becomes 260.
    // The lower limit of 1 holds for an element that starts beyond the edge.
    if (w !== undefined) element.w = clamp(SLIDE_WIDTH - x, 1, w);
    if (h !== undefined) element.h = clamp(SLIDE_HEIGHT - y, 1, h);
  }
  const role = TEXT_ROLES.find((known) => known === fix.role);
  // Only text can change its role, and never to bullets. The text is replaced along with the role,
  // since each role has its own placeholder text.
  if (element.kind !== "text" || !role || role === "bullets") return;
  element.role = role;
  element.text = PLACEHOLDER_TEXTS[role];
}

function givenFrame(fix: Fix, leastHeight: number): Partial<Frame> {
  const within = (value: unknown, least: number, most: number) =>
    typeof value === "number" && Number.isFinite(value) ? clamp(value, least, most) : undefined;
  return {
    x: within(fix.x, 0, SLIDE_WIDTH - LEAST_SIDE),
    y: within(fix.y, 0, SLIDE_HEIGHT - LEAST_SIDE),
    w: within(fix.w, LEAST_SIDE, SLIDE_WIDTH),
    h: within(fix.h, leastHeight, SLIDE_HEIGHT),
  };
}
